#include "kovra/project/projectbalancer.h"

#include "files.h"
#include "kovra/measure/records.h"
#include "kovra/project/balancing.h"

namespace kovra {
namespace {

/// A job in one or two planes, balanced up to its first correction run.
Job BalancedJob(int planes) {
    Job job(planes);
    for (int run = 0; run <= planes + 1; ++run) {
        const bool trial = run > 0 && run <= planes;
        if (trial) job.SetTrial(run - 1, 10, 0);
        for (int plane = 0; plane < planes; ++plane) {
            const double turn = !trial ? 0 : plane == run - 1 ? 40 : 15;
            job.Measure(run, plane, Polar(run > planes ? 1 : 10, turn));
        }
    }
    EXPECT_EQ(job.GetLastCompletedRun(), planes + 1);
    return job;
}

std::string Runs(const ProjectBalancer& job) {
    std::string text;
    for (int run = 0; run < job.GetRuns(); ++run) {
        const BalancerData& data = *job.GetData(run, 0);
        text += (run ? " " : "") + std::to_string(int(data.runType)) + "/" + std::to_string(data.runNumber);
    }
    return text;
}

TEST(ProjectBalancer, Runs) {
    EXPECT_EQ(Runs(BalancedJob(1)), "0/1 0/2 0/3 1/1");
    Job job = BalancedJob(2);
    EXPECT_EQ(Runs(job), "0/1 0/2 0/2 0/3 1/1");
    EXPECT_EQ(job.GetData(4, 1)->plane, 1);
    EXPECT_FALSE(job.AddRun());

    // Calls for a run or a plane that doesn't exist change nothing.
    EXPECT_FALSE(job.SetAps(1, 2, {}, true, 1, 1, 1));
    EXPECT_FALSE(job.SetDynamicFactor_mm_per_sec_per_kg(-1, 0, {}, 1, 1));
    EXPECT_FALSE(job.SetDynamicFactor_mm_per_sec_per_kg(0, 2, {}, 1, 1));
    job.ClearPlane(1, 2);
    job.SetTrial(2, 1, 1);
    EXPECT_EQ(job.GetRuns(), 5);

    job.ClearPlane(3, 1);
    EXPECT_EQ(job.GetRuns(), 4);
    job.SetTrial(1, 20, 0);
    EXPECT_EQ(job.GetRuns(), 3);
    EXPECT_FALSE(job.HasRunData(2));
    job.Measure(0, 0, 10);
    EXPECT_EQ(job.GetRuns(), 2);
    EXPECT_FALSE(job.HasRunData(1));
    EXPECT_FALSE(job.IsDefinedTrialByPlane(0));
}

TEST(ProjectBalancer, TrialInfo) {
    using Infos = std::vector<ProjectBalancer::TrialInfo>;
    using enum ProjectBalancer::TrialInfo;
    struct {
        int planes;
        uint8_t keep;
        bool temporarily;
        Infos first, second;  // what to do with the weights after each trial run
    } const cases[] = {
        {1, 0, false, {RemoveTrial}, {NoTrialInfo}},
        {1, 1, false, {KeepTrial}, {NoTrialInfo}},
        {2, 0, false, {AskToKeepTrial, NoTrialInfo}, {NoTrialInfo, RemoveTrial}},
        {2, 0, true, {AskToKeepTrial, NoTrialInfo}, {RemoveTrial, RemoveTrial}},
        {2, 1, false, {KeepTrial, NoTrialInfo}, {KeepTrial, RemoveTrial}},
        {2, 2, true, {AskToKeepTrial, NoTrialInfo}, {RemoveTrial, KeepTrial}},
    };
    for (const auto& [planes, keep, temporarily, first, second] : cases) {
        Job job = BalancedJob(planes);
        BalancerHead head = job.GetHead();
        head.keepTrials = keep;
        head.keepTrialTemporarily = temporarily;
        job.SetHead(&head);
        EXPECT_EQ(job.GetTrialInfo(1), first);
        job.AddRun();
        for (int plane = 0; planes == 2 && plane < 2; ++plane)
            job.Measure(2, plane, Polar(10, plane ? 50 : 80));
        EXPECT_EQ(job.GetTrialInfo(2), second);
        EXPECT_EQ(job.GetTrialInfo(0), Infos(planes, NoTrialInfo));
    }
}

TEST(ProjectBalancer, ErrorsMarkValues) {
    struct {
        uint8_t bits;
        const char* marked;  // amplitude, phase, speed, dynamic factor
    } const cases[] = {{0, ""},     {0x01, "apsd"}, {0x02, "s"}, {0x04, "apsd"}, {0x08, "aps"},
                       {0x10, "s"}, {0x20, "d"},    {0x40, "p"}, {0x80, "a"}};
    Job job(1);
    const auto marked = [&job](int run) {
        bool a, p, s, d;
        job.GetErrors(run, 0, a, p, s, d);
        return std::string(a ? "a" : "") + (p ? "p" : "") + (s ? "s" : "") + (d ? "d" : "");
    };
    for (const auto& [bits, text] : cases) {
        job.GetEditableData(0, 0)->errors = bits;
        EXPECT_EQ(marked(0), text) << int(bits);
    }
    EXPECT_EQ(marked(1), "apsd");
    EXPECT_EQ(job.Errors(1, 0), 255);
    EXPECT_EQ(job.Warnings(1, 0), 255);
}

TEST(ProjectBalancer, ChangedSettings) {
    struct {
        const char* name;
        void (*change)(BalancerHead&);
        int recalculated;
        int runs;
    } const cases[] = {
        {"quality", [](BalancerHead& head) { head.qualityGrade = 2.5; }, -1, 5},
        {"planes", [](BalancerHead& head) { head.machine = BalancerMachine::Undefined1; }, -1, 0},
        {"speed", [](BalancerHead& head) { head.balancingSpeed = 30; }, -1, 0},
        {"kept in plane 1", [](BalancerHead& head) { head.keepTrials = 1; }, 1, 2},
        {"kept for a while", [](BalancerHead& head) { head.keepTrialTemporarily = true; }, 1, 2},
        {"kept in plane 2", [](BalancerHead& head) { head.keepTrials = 2; }, 2, 3},
        {"components", [](BalancerHead& head) { head.blades1 = 8; }, -1, 5},
    };
    for (const auto& [name, change, recalculated, runs] : cases) {
        Job job = BalancedJob(2);
        job.SetResultBlades(2, 0, 1, 2);
        BalancerHead head = job.GetHead();
        change(head);
        EXPECT_EQ(job.IsDataEraseNeeded(&head), runs == 0) << name;
        EXPECT_EQ(job.GetRecalcTrialRun(&head), recalculated) << name;
        EXPECT_TRUE(job.SetHead(&head));
        EXPECT_EQ(job.GetRuns(), runs) << name;
        EXPECT_EQ(job.GetHead(), head) << name;
        EXPECT_EQ(job.GetPlanesParams(1) == nullptr, head.GetPlanesCnt() == 1) << name;
        EXPECT_EQ(job.IsResultBladesDefined(2, 0), runs == 5 && head.blades1 == 0) << name;
    }

    Job job(1);
    job.SetAnglesAgainstRotation(true);
    EXPECT_TRUE(job.GetHead().againstRotation);
    job.SetTrial(0, 10, 0);
    job.SetAnglesAgainstRotation(false);
    EXPECT_TRUE(job.GetHead().againstRotation);
}

TEST(ProjectBalancer, Planes) {
    Job job(2);
    EXPECT_EQ(job.GetPlaneChannel(1), 1);
    EXPECT_EQ(job.GetPlaneChannel(2), 0);
    EXPECT_EQ(job.GetActivePlanesCnt(), 2);
    const BalancerPlane planes[] = {{.index = 0, .channel = 2}, {.index = 1, .channel = 2}};
    EXPECT_TRUE(job.SetPlanesParams(planes));
    EXPECT_EQ(job.GetActivePlanesCnt(), 1);
    EXPECT_EQ(job.GetPlanesParams(1)->index, 1);
    EXPECT_FALSE(job.SetPlanesParams(nullptr));

    BalancerHead head = job.GetHead();
    head.rotation = BalancerRotation::Cw;
    head.blades2 = 3;
    job.SetHead(&head);
    EXPECT_EQ(job.GetPlaneChannel(1), 2);
    EXPECT_EQ(job.GetResultRotation(0), BalancerRotation::Cw);
    EXPECT_EQ(job.GetResultRotation(1), BalancerRotation::Ccw);
    EXPECT_FALSE(job.IsBladesUsed(0));
    EXPECT_TRUE(job.IsBladesUsed());
    EXPECT_EQ(job.GetBladesExtremes(1)[1]->Check(4), 4);
}

class ProjectBalancerFiles : public testing::Test {
protected:
    /// The file of a job after its first correction.
    std::string Balanced(const std::string& name, int planes) {
        EXPECT_EQ(ProjectBalancer::New(folder.Path(), name, MakeHead(planes)), Ret::NoError);
        Job job = BalancedJob(planes);
        std::string file(4 + 308 + planes * 5 + job.GetRuns() * planes * 271, '\0');
        StreamMem out;
        out.Open(file.data(), file.size());
        EXPECT_EQ(job.Serialize(out), Ret::NoError);
        EXPECT_EQ(out.Tell(), int64_t(file.size()));
        folder.Write(name, file);
        return file;
    }

    TempFolder folder;
};

TEST_F(ProjectBalancerFiles, SaveAndOpen) {
    Balanced("fan", 2);
    ProjectBalancer project;
    ASSERT_EQ(project.Open(folder.Path(), "fan"), Ret::NoError);
    EXPECT_TRUE(project.IsOpened());
    EXPECT_EQ(Runs(project), "0/1 0/2 0/2 0/3 1/1");
    project.SetResultAnglesDegrees(2, 1, 10, 80);
    ASSERT_EQ(project.Save(), Ret::NoError);
    ProjectBalancer again;
    ASSERT_EQ(again.Open(folder.Path(), "fan"), Ret::NoError);
    EXPECT_TRUE(again.IsEqual(project));
    EXPECT_TRUE(again.IsResultAnglesDefined(2, 1));
    EXPECT_EQ(again.GetPlanesParams(1)->index, 1);

    EXPECT_EQ(WithFullDisk(1000, [&] { return again.Save(); }), int(Ret::Write));
    EXPECT_EQ(again.Open(folder.Path(), "fan"), Ret::NoError);
    EXPECT_TRUE(again.IsEqual(project));
    EXPECT_EQ(folder.List(), "fan");

    EXPECT_EQ(again.Open(folder.Path(), "none"), Ret::FileDescriptor);
    EXPECT_FALSE(again.IsOpened());
    EXPECT_EQ(again.Save(), Ret::FileNotSpecified);
}

TEST_F(ProjectBalancerFiles, ListOperations) {
    const std::string root = folder.Path();
    Balanced("fan", 2);
    EXPECT_TRUE(ProjectBalancer::HasData(root, "fan"));
    EXPECT_EQ(ProjectBalancer::New(root, "fan", BalancerHead::def), Ret::ItemExists);
    EXPECT_EQ(ProjectBalancer::New(root, "a/b", BalancerHead::def), Ret::InvalidName);
    EXPECT_EQ(ProjectBalancer::Copy(root, "../fan", "fan"), Ret::InvalidName);
    EXPECT_EQ(ProjectBalancer::Copy(root, "fan", "fan"), Ret::ItemExists);
    EXPECT_EQ(ProjectBalancer::Copy(root, "copy", "none"), Ret::FileDescriptor);

    ASSERT_EQ(ProjectBalancer::Copy(root, "copy", "fan"), Ret::NoError);
    EXPECT_FALSE(ProjectBalancer::HasData(root, "copy"));
    EXPECT_EQ(folder.Read("copy").size(), 4u + 308 + 2 * 5);
    EXPECT_TRUE(ProjectBalancer::HasData(root, "fan"));
    EXPECT_EQ(ProjectBalancer::Clear(root, "fan"), Ret::NoError);
    EXPECT_FALSE(ProjectBalancer::HasData(root, "fan"));
    EXPECT_EQ(ProjectBalancer::Delete(root, "fan"), Ret::NoError);
    folder.Write("New folder/of a PC", "");
    EXPECT_EQ(ProjectBalancer::Delete(root, "New folder"), Ret::Write);
    EXPECT_EQ(folder.List(), "New folder New folder/of a PC copy");
}

TEST_F(ProjectBalancerFiles, OtherVersions) {
    std::string file = Balanced("fan", 1);
    const std::pair<char, Ret> cases[] = {
        {2, Ret::BadVersionConvertable}, {3, Ret::NoError}, {4, Ret::NoError}, {5, Ret::BadVersion}};
    for (const auto& [version, ret] : cases) {
        file[0] = version;
        folder.Write("fan", file);
        ProjectBalancer project;
        EXPECT_EQ(project.Open(folder.Path(), "fan"), ret) << int(version);
    }
}

// A file may be cut off anywhere. When only whole records of its runs are missing, the runs that are complete
// are read, and the next run goes behind them. Otherwise the file is refused.
TEST_F(ProjectBalancerFiles, CutOff) {
    const std::string file = Balanced("fan", 2);
    const size_t runs = 4 + 308 + 2 * 5;
    for (size_t size = 0; size < file.size(); ++size) {
        StreamMem in;
        std::string part = file.substr(0, size);
        in.Open(part.data(), part.size());
        ProjectBalancer project;
        const Ret ret = project.Deserialize(in);
        const bool whole = size >= runs && (size - runs) % 271 == 0;
        ASSERT_EQ(ret == Ret::NoError, whole) << size;
        ASSERT_EQ(project.IsOpened(), whole) << size;
        ASSERT_EQ(project.GetRuns(), whole ? int((size - runs) / 271 / 2) : 0) << size;
        if (whole) {
            project.AddRun();
            for (int run = 0; run < project.GetRuns(); ++run)
                ASSERT_EQ(project.GetData(run, 1)->plane, 1) << size;
        }
    }
}

TEST_F(ProjectBalancerFiles, Damaged) {
    const std::string file = Balanced("fan", 2);
    for (size_t i = 0; i < file.size() * 2; ++i) {
        std::string damaged = file;
        damaged[i / 2] ^= static_cast<char>(i % 2 ? 0x80 : 0xff);
        StreamMem in;
        in.Open(damaged.data(), damaged.size());
        ProjectBalancer project;
        if (project.Deserialize(in) != Ret::NoError) continue;
        for (int plane = 0; plane < 2; ++plane) {
            double quality, unbalance;
            ProjectBalancer::Result result;
            project.GetTotalMass(plane, result);
            project.GetResult(2, plane, result);
            project.GetQuality(2, plane, quality, unbalance);
        }
        project.AddRun();
    }
}

TEST_F(ProjectBalancerFiles, RunsBehindAnIncompleteOneAreDropped) {
    std::string file = Balanced("fan", 1);
    file[4 + 308 + 5 + 271 + 4] = 1;  // an error in run 1
    folder.Write("fan", file);
    ProjectBalancer project;
    ASSERT_EQ(project.Open(folder.Path(), "fan"), Ret::NoError);
    EXPECT_EQ(project.GetRuns(), 2);
}

// What the results look like to the user.

class Results : public testing::Test {
protected:
    /// Fills in values for which the trial run gives this correction.
    void Corrected(double grams, double angle) {
        job.Measure(0, 0, -Polar(grams, angle));
        job.SetTrial(0, 1, 0);
        job.Measure(1, 0, 1. - Polar(grams, angle));
    }
    void Change(std::function<void(BalancerHead&)> change) {
        BalancerHead head = job.GetHead();
        change(head);
        job.SetHead(&head);
    }
    ProjectBalancer::Result Get() {
        ProjectBalancer::Result result;
        EXPECT_TRUE(job.GetResult(1, 0, result));
        return result;
    }

    Job job = Job(1);
};

TEST_F(Results, AddedOrRemoved) {
    Corrected(10, 30);
    EXPECT_NEAR(Get().mass, 10, 1e-9);
    EXPECT_NEAR(Get().angle, 30, 1e-9);
    Change([](BalancerHead& head) { head.removal = true; });
    EXPECT_NEAR(Get().mass, -10, 1e-9);
    EXPECT_NEAR(Get().angle, -150, 1e-9);

    job.GetEditableData(1, 0)->errors = 1;
    ProjectBalancer::Result result;
    EXPECT_FALSE(job.GetResult(1, 0, result));
    EXPECT_EQ(result.mass, DBL_MAX);
}

TEST_F(Results, OntoComponents) {
    Change([](BalancerHead& head) { head.blades1 = 6; });
    Corrected(10, 30);
    ProjectBalancer::Result result = Get();
    EXPECT_EQ(result.kind, result.Blades);
    EXPECT_EQ(result.firstBlade, 1);
    EXPECT_EQ(result.secondBlade, 2);
    EXPECT_NEAR(result.firstMass, 5.7735, 1e-4);
    EXPECT_NEAR(result.secondMass, 5.7735, 1e-4);

    job.SetResultBlades(1, 0, 5, 1);
    result = Get();
    EXPECT_EQ(result.firstBlade, 6);
    EXPECT_EQ(result.secondBlade, 2);
    EXPECT_LT(std::abs(Polar(result.firstMass, 300) + Polar(result.secondMass, 60) - Polar(10, 30)), 1e-9);

    job.SetResultBlades(1, 0, 1, 4);  // two components opposite each other
    result = Get();
    EXPECT_EQ(result.firstMass, DBL_MAX);
    EXPECT_EQ(result.secondMass, DBL_MAX);

    // the angle, and the components beside it
    const double cases[][3] = {{350, 6, 1}, {-10, 6, 1}, {0, 1, 2}, {-1e-20, 1, 2}, {719, 6, 1}};
    for (const auto& [angle, first, second] : cases) {
        int blades[2];
        double masses[2];
        ProjectBalancer::SplitToBlades(angle, 1, 6, blades[0], blades[1], masses[0], masses[1]);
        EXPECT_EQ(blades[0], first) << angle;
        EXPECT_EQ(blades[1], second) << angle;
    }

    for (int count = 3; count <= 255; ++count) {
        for (int blade = 0; blade <= count; ++blade) {
            int blades[2];
            double masses[2];
            ProjectBalancer::SplitToBlades(blade * 360. / count, -10, count, blades[0], blades[1], masses[0],
                                           masses[1]);
            EXPECT_TRUE(masses[0] == 0 || masses[1] == 0) << blade << " of " << count;
            EXPECT_NEAR(masses[0] + masses[1], -10, 1e-9);
        }
    }
}

TEST_F(Results, OntoAngles) {
    Corrected(10, 45);
    job.SetResultAnglesDegrees(1, 0, 0, 90);
    ProjectBalancer::Result result = Get();
    EXPECT_EQ(result.kind, result.Angles);
    EXPECT_NEAR(result.firstMass, 7.0711, 1e-4);
    EXPECT_NEAR(result.secondMass, 7.0711, 1e-4);
    job.SetResultAnglesDegrees(1, 0, 45, 300);
    EXPECT_EQ(Get().secondMass, 0);
    job.SetResultAnglesDegrees(1, 0, 0, 180);
    result = Get();
    EXPECT_EQ(result.firstMass, DBL_MAX);
    EXPECT_EQ(result.secondMass, DBL_MAX);
    EXPECT_NEAR(result.mass, 10, 1e-9);
}

TEST_F(Results, Quality) {
    Corrected(5, 0);
    double quality, unbalance, mass, speed;
    EXPECT_TRUE(job.GetQuality(1, 0, quality, unbalance));
    EXPECT_EQ(unbalance, DBL_MAX);  // an unbalance needs a radius
    EXPECT_FALSE(job.GetRecomendedTrial(mass, 0));
    EXPECT_EQ(job.GetMaxQuality(), DBL_MAX);
    EXPECT_EQ(job.GetPermissibleUnbalance(0, 0), DBL_MAX);

    Change([](BalancerHead& head) { head.radius1 = 200; });
    EXPECT_TRUE(job.GetQuality(1, 0, quality, unbalance));
    EXPECT_NEAR(unbalance, 1, 1e-9);
    EXPECT_EQ(quality, DBL_MAX);

    Change([](BalancerHead& head) {
        head.rotorMass = 100;
        head.qualityGrade = 6.3;
        head.operatingSpeed = 50;
    });
    EXPECT_TRUE(job.GetQuality(1, 0, quality, unbalance));
    EXPECT_NEAR(quality, 3.14159, 1e-5);
    EXPECT_TRUE(job.GetTotalQuality(1, quality, unbalance));
    EXPECT_NEAR(quality, 3.14159, 1e-5);
    EXPECT_FALSE(job.GetQuality(0, 0, quality, unbalance) || job.GetTotalQuality(0, quality, unbalance));
    EXPECT_NEAR(job.GetPermissibleUnbalance(-1, 0), 2.00535, 1e-5);
    EXPECT_TRUE(job.GetRecomendedTrial(mass, 0));
    EXPECT_NEAR(mass, 80.214, 1e-3);

    // Without an operating speed the speed of the run counts, and without a run the job's balancing speed.
    Change([](BalancerHead& head) { head.operatingSpeed = 0; });
    job.Measure(1, 0, 1. - 5, rpm * 0.98);
    EXPECT_TRUE(job.GetOperatingSpeed_hz(1, 0, speed));
    EXPECT_NEAR(speed, 24.5, 1e-9);
    EXPECT_TRUE(job.GetOperatingSpeed_hz(7, 0, speed));
    EXPECT_NEAR(speed, 25, 1e-9);
}

TEST_F(Results, QualityOfPlanes) {
    BalancerHead head = MakeHead(2);
    head.radius1 = 200;
    head.rotorMass = 100;
    head.qualityGrade = 6.3;
    head.operatingSpeed = 50;
    Job two(head);
    double mass;
    EXPECT_TRUE(two.GetRecomendedTrial(mass, 1));
    EXPECT_NEAR(mass, 40.107, 1e-3);
    for (int run = 0; run < 3; ++run) {
        if (run > 0) two.SetTrial(run - 1, 10, 0);
        two.Measure(run, 0, run == 1 ? 20 : run == 2 ? 12 : 10);
        two.Measure(run, 1, run == 2 ? 20 : run == 1 ? 12 : 10);
    }
    // 25/3 g at 200 mm in each plane, which carries 50 kg.
    double quality, unbalance;
    for (int plane = 0; plane < 2; ++plane) {
        ASSERT_TRUE(two.GetQuality(2, plane, quality, unbalance));
        EXPECT_NEAR(unbalance, 5. / 3, 1e-9);
        EXPECT_NEAR(quality, 10.47198, 1e-5);
    }
    ASSERT_TRUE(two.GetTotalQuality(2, quality, unbalance));
    EXPECT_NEAR(unbalance, 10. / 3, 1e-9);
    EXPECT_NEAR(quality, 10.47198, 1e-5);

    head = two.GetHead();
    head.rotorMass = GetUndefinedValue();
    two.SetHead(&head);
    EXPECT_TRUE(two.GetQuality(2, 0, quality, unbalance));
    EXPECT_EQ(quality, DBL_MAX);
}

TEST_F(Results, EffectAndVectors) {
    job.Measure(0, 0, 10);
    job.SetTrial(0, 10, 0);
    job.Measure(1, 0, 20);
    job.Measure(2, 0, Polar(2, 90));
    double initial, percent;
    EXPECT_FALSE(job.GetEffect(1, 0, initial, percent));
    EXPECT_TRUE(job.GetEffect(2, 0, initial, percent));
    EXPECT_NEAR(initial, 10, 1e-9);
    EXPECT_NEAR(percent, 80, 1e-9);

    BalancingVector vector;
    job.GetBalancingVector(vector);
    ASSERT_EQ(vector.planes.size(), 1u);
    ASSERT_EQ(vector.planes[0].size(), 3u);
    EXPECT_LT(std::abs(vector.planes[0][2] - Complex(0, 2)), 1e-9);
    EXPECT_EQ(vector.GetAmplMax(), 20);
    EXPECT_EQ(job.GetTotalMaxAmpl(), 20);
    job.SetAps(1, 0, {}, true, 5, DBL_MAX, rpm);
    job.GetBalancingVector(vector);
    EXPECT_EQ(vector.planes[0].size(), 1u);
}

}  // namespace
}  // namespace kovra
