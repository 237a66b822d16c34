#include "kovra/extra/balancer.h"

#include "files.h"
#include "kovra/measure/records.h"

namespace kovra::Balancer {
namespace {

/// A job with values in three runs, a trial weight in each plane and a result.
Project FilledProject(const Head& head = Head::def) {
    Project project(head);
    for (uint32_t run = 0; run < 3; ++run) {
        for (uint32_t point = 0; point < head.points; ++point)
            project.SetValue(run, point, {.amplitude = 1. + run, .phase = 10, .speed = 25});
    }
    for (uint32_t plane = 0; plane < head.planes; ++plane)
        project.SetTrialByPlane(plane, 5, 90);
    project.SetResult(2, {{{.mass = 3, .angle = 45}}}, {{{.amplitude = 0.5, .phase = 1}}},
                      {{.pairs = {{.key = 2, .values = {4}}}}});
    return project;
}

TEST(Balancer, Records) {
    EXPECT_EQ(Head::def.SizeOf(), 155u);
    Head head;
    head.channels = {4, 5};
    const FileBytes file = RecordBytes(7, 8);
    ASSERT_EQ(Read(head, file), Ret::NoError);
    EXPECT_EQ(head.planes, 7u);
    EXPECT_EQ(head.points, 8u);
    EXPECT_TRUE(head.channels.empty() && head.removeTrials.empty() && head.keepTemporarily.empty());
    EXPECT_EQ(head.settings[2], 4u);

    Residual residual{.amplitude = 2, .phase = 30};
    EXPECT_EQ(Written(residual), RecordBytes(2., 30.));

    Sensitivity sensitivity{.pairs = {{.key = 2, .values = {4, 5}}}};
    const FileBytes pair = RecordBytes(2.f, 2, 4., 5.);
    EXPECT_EQ(Written(sensitivity), RecordBytes(1, pair));
    Sensitivity read;
    ASSERT_EQ(Read(read, RecordBytes(3, pair)), Ret::NoError);
    ASSERT_EQ(read.pairs.size(), 3u);
    EXPECT_EQ(read.pairs[0], sensitivity.pairs[0]);
    EXPECT_EQ(read.pairs[2], SensitivityPair::def);
    EXPECT_EQ(Read(read, RecordBytes(~0u)), Ret::StructSizeError);
    ReadDamaged(sensitivity, [](Sensitivity&) {});
}

TEST(Balancer, File) {
    TempFolder folder;
    Project project;
    EXPECT_EQ(project.Save(), Ret::FileNotSpecified);
    ASSERT_EQ(project.SaveAs(folder.Path("job")), Ret::NoError);
    EXPECT_EQ(folder.Read("job/script").size(), 203u);
    EXPECT_EQ(project.SaveAs(folder.Path("job")), Ret::ItemExists);

    project = FilledProject();
    project.SetError(5);
    ASSERT_EQ(project.SaveAs(folder.Path("full")), Ret::NoError);
    Project read;
    ASSERT_EQ(read.Open(folder.Path("full")), Ret::NoError);
    EXPECT_TRUE(read.IsEqual(project));
    EXPECT_EQ(read.GetError(), 5u);
    EXPECT_EQ(read.GetResidual(2, 0, 0, ValueTypes::Rms).amplitude, 0.5);

    ASSERT_EQ(Project(Head{.points = 300}).SaveAs(folder.Path("wide")), Ret::NoError);
    EXPECT_EQ(read.Open(folder.Path("wide")), Ret::NoError);

    // The file ends inside the second run's value.
    const std::string file = folder.Read("full/script");
    folder.Write("full/script", file.substr(0, 4 + 155 + 8 + 4 + 2 * (4 + 28) - 1));
    ASSERT_EQ(read.Open(folder.Path("full")), Ret::NoError);
    EXPECT_TRUE(read.HasRunAllValues(0));
    EXPECT_FALSE(read.HasRunAnyValues(1));
    EXPECT_EQ(read.GetNormsCnt(2), 0u);

    for (const size_t count : {4 + 4, 4 + 8}) {  // where the file counts planes and points
        std::string damaged = file;
        damaged[count + 3] = '\x7F';
        folder.Write("full/script", damaged);
        EXPECT_EQ(read.Open(folder.Path("full")), Ret::StructSizeError);
        EXPECT_TRUE(read.IsEqual(Project()));
    }

    folder.Write("full/script", "\2" + file.substr(1));
    EXPECT_EQ(read.Open(folder.Path("full")), Ret::BadVersion);
    EXPECT_TRUE(read.IsEqual(Project()));
    EXPECT_EQ(read.Open(folder.Path("none")), Ret::FileDescriptor);
    EXPECT_EQ(read.Save(), Ret::FileNotSpecified);
}

TEST(Balancer, Groups) {
    Head head;
    const auto groups = [&head](std::vector<int32_t> channels) {
        head.channels = std::move(channels);
        const Project project(head);
        std::vector<uint32_t> ends;
        uint32_t first, end;
        for (bool more = project.FirstGroup(first, end); more; more = project.NextGroup(first, end))
            ends.push_back(end);
        return ends;
    };
    using Ends = std::vector<uint32_t>;
    EXPECT_EQ(groups({}), Ends());
    EXPECT_EQ(groups({0, 1, 0, 1}), Ends({2, 4}));
    EXPECT_EQ(groups({0, -1, -1, 0}), Ends({3, 4}));

    const Project project(head);
    uint32_t first, end;
    project.FitGroup(3, first, end);
    EXPECT_EQ(first, 3u);
    EXPECT_TRUE(project.RotateGroup(first, end));
    EXPECT_EQ(first, 0u);
    EXPECT_FALSE(project.RotateGroup(first, end));
}

TEST(Balancer, ReferenceRuns) {
    Head head;
    head.planes = 3;
    head.removeTrials = {1, 0, 1};
    EXPECT_EQ(Project(head).GetInitRun(2), 0u);
    EXPECT_EQ(Project(head).GetInitRun(3), 2u);
    EXPECT_EQ(Project(head).GetInitRun(0), 0u);
    head.removeTrials = {0, 1};
    EXPECT_EQ(Project(head).GetInitRun(2), 1u);
    EXPECT_EQ(Project(head).GetInitRun(3), 1u);
    EXPECT_TRUE(Project(head).GetRemoveTrialByRun(0));
    EXPECT_FALSE(Project(head).GetRemoveTrialByRun(1));
}

TEST(Balancer, Checks) {
    struct {
        Value reference, trial;
        uint32_t errors, warnings;
    } const cases[] = {
        {{{}, 1, 0, 10}, {{}, 1.005, 0, 10}, BalancerErrorTrialEffect, 0},
        {{{}, 1, 0, 10}, {{}, 1.1, 0, 10.5}, 0, BalancerErrorTrialEffect},
        {{{}, 1, 0, 10}, {{}, 1.5, 0, 9.5}, 0, 0},
        {{{}, 1, 0, 10}, {{}, 1.5, 0, 10.6}, BalancerErrorSpeedChange, 0},
        {{{}, 1, 0, 0.005}, {{}, 1.5, 0, 10}, BalancerErrorSpeed, 0},
        {{{}, 1, 0, 10}, {{}, 1.5, DBL_MAX, 10}, BalancerErrorPhase, 0},
        {{{}, 1, 0, 10}, {{}, 0, 0, 10}, BalancerErrorAmplitude, 0},
        {{{}, 1, 0, 10}, {{}, DBL_MAX, 0, 10}, BalancerErrorValues, 0},
    };
    for (const auto& [reference, trial, errors, warnings] : cases) {
        Project project;
        project.SetValue(0, 0, reference);
        project.SetValue(1, 0, trial);
        project.SetTrialByRun(1, 5, 0);
        project.CheckErrors(1, false);
        EXPECT_EQ(project.GetError(), errors) << trial.amplitude;
        EXPECT_EQ(project.GetWarning(), warnings) << trial.amplitude;
    }
    Project project;
    project.SetTrialByRun(0, 5, 0);
    project.SetTrialByPlane(1, 5, 0);
    EXPECT_TRUE(project.IsEqual(Project()));
    project.CheckErrorsIncludeTrials(5);
    EXPECT_EQ(project.GetError(), unsigned(BalancerErrorValues | BalancerErrorTrial));
}

TEST(Balancer, ValueTypes) {
    EXPECT_DOUBLE_EQ(FilledProject().GetValue(0, 0, ValueTypes::ZeroPeak).amplitude, 1.4142135623730951);
    Head head;
    head.valueType = ValueTypes::PeakPeak;
    const Project project = FilledProject(head);
    EXPECT_DOUBLE_EQ(project.GetValue(0, 0, ValueTypes::ZeroPeak).amplitude, 2.8284271247461903);
    EXPECT_DOUBLE_EQ(project.GetSensitivity(2, 0, ValueTypes::Rms).pairs[0].values[0],
                     4 * 2.8284271247461903);
    EXPECT_EQ(project.GetValue(7, 7, ValueTypes::Rms).amplitude, DBL_MAX);
}

TEST(Balancer, NewHead) {
    bool vibration, speed, mass, converted;
    Head two;
    two.planes = 2;
    Project project = FilledProject();
    EXPECT_TRUE(project.IsDataEraseNeeded(two));
    project.SetHead(two, vibration, speed, mass, converted);
    EXPECT_FALSE(project.HasData());
    EXPECT_EQ(project.GetPointsCnt(), 2u);
    EXPECT_EQ(project.GetTrialByPlane(0).mass, DBL_MAX);

    two.ResizePointsAndPlanes();
    project = FilledProject(two);
    two.removeTrials[0] = 0;
    EXPECT_EQ(project.GetRecalcTrialRun(two), 1);
    project.SetHead(two, vibration, speed, mass, converted);
    EXPECT_EQ(project.GetNumOfRuns(), 2u);

    // Other units. A value without a speed cannot be integrated, nor does it get a speed.
    project = FilledProject();
    Head units;
    units.speedUnit = Unit::RPM;
    units.massUnit = Unit::kilo_gram;
    units.vibrationUnit = Unit::micron;
    project.SetHead(units, vibration, speed, mass, converted);
    EXPECT_TRUE(vibration && speed && mass && converted);
    EXPECT_DOUBLE_EQ(project.GetValueRms(0, 0).speed, 1500);
    EXPECT_DOUBLE_EQ(project.GetResult(2, 0, 0).mass, 0.003);
    EXPECT_NEAR(project.GetValueRms(0, 0).amplitude, 1000 / (2 * 3.14159265 * 25), 1e-6);
    EXPECT_NEAR(project.GetSensitivity(2, 0, ValueTypes::Rms).pairs[0].values[0],
                4000 / (2 * 3.14159265 * 25), 1e-6);

    project.SetValue(0, 0, {.amplitude = 1});
    units.vibrationUnit = Unit::mm_in_sec;
    units.speedUnit = Unit::herz;
    units.massUnit = Unit::mm;
    project.SetHead(units, vibration, speed, mass, converted);
    EXPECT_TRUE(vibration && speed);
    EXPECT_FALSE(mass || converted);
    EXPECT_EQ(project.GetHead().vibrationUnit, Unit::micron);
    EXPECT_EQ(project.GetHead().massUnit, Unit::kilo_gram);
    EXPECT_EQ(project.GetValueRms(0, 0).amplitude, 1);
    EXPECT_EQ(project.GetValueRms(0, 0).speed, DBL_MAX);
    EXPECT_DOUBLE_EQ(project.GetValueRms(1, 0).speed, 25);
}

TEST(Balancer, OldHead) {
    BalancerHead old;
    old.speedUnit = Unit::CPM;
    old.againstRotation = true;
    Head head;
    head.FromOldHead(old);
    BalancerHead again = BalancerHead::def;
    head.ToOldHead(again);
    EXPECT_EQ(again, old);
}

}  // namespace
}  // namespace kovra::Balancer
