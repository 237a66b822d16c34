#include "kovra/project/balancing.h"

// Tests the computation with a rotor that answers masses as the theory says.
namespace kovra {
namespace {

/// The vibration of a rotor by plane, in the units of the job.
struct Rotor {
    Complex unbalance[2] = {Polar(8, 40), Polar(5, -100)};
    Complex influence[2][2] = {{Polar(400, 10), Polar(150, 70)},
                               {Polar(-120, 30), Polar(300, -20)}};  // per kg
    Complex masses[2] = {};                                          // kg

    Complex operator[](int plane) const {
        return unbalance[plane] + influence[0][plane] * masses[0] + influence[1][plane] * masses[1];
    }
};

/// How the trial masses are treated, and where their influence comes from.
struct Way {
    int planes;
    int keep;  // the trial masses that stay, as bits like BalancerHead::keepTrials
    bool keepTemporarily;
    int typed;  // the plane whose influence is typed in, from 1; 0 for none
};

/// Somebody who balances the rotor and does with the masses what the instrument says.
class Balancing : public Job {
public:
    Balancing(const BalancerHead& head, Rotor& rotor) : Job(head), m_rotor(rotor) {}

    void MeasureRun(int run) {
        for (int plane = 0; plane < GetHead().GetPlanesCnt(); ++plane)
            Measure(run, plane, m_rotor[plane]);
        EXPECT_TRUE(IsRunCompleted(run)) << run;
        EXPECT_EQ(GetLastRun(), run + 1);
    }

    void TrialRun(int plane, bool keepTemporarily) {
        SetTrial(plane, 10 + plane, 30 * plane);  // grams
        m_rotor.masses[plane] += Polar(0.010 + 0.001 * plane, 30 * plane);
        MeasureRun(plane + 1);
        FollowTrialInfo(plane + 1, keepTemporarily);
    }

    /// Types the influence in, in place of a trial run. Another job on the same machine has measured it.
    void TypeInfluence(int trial) {
        Rotor same;
        Balancing other(GetHead(), same);
        other.MeasureRun(0);
        for (int plane = 0; plane < 2; ++plane)
            other.TrialRun(plane, false);
        for (int plane = 0; plane < 2; ++plane) {
            double amplitude, phase;
            ASSERT_TRUE(other.GetDynamicFactor_mm_per_sec_per_kg(trial, plane, amplitude, phase));
            ASSERT_TRUE(SetDynamicFactor_mm_per_sec_per_kg(trial, plane, {}, amplitude, phase));
        }
        EXPECT_EQ(GetTrialInfo(trial + 1)[trial], NoTrialInfo);
        FollowTrialInfo(trial + 1, false);
    }

    void FollowTrialInfo(int run, bool keepTemporarily) {
        const std::vector<TrialInfo> info = GetTrialInfo(run);
        for (int plane = 0; plane < GetHead().GetPlanesCnt(); ++plane) {
            if (info[plane] == AskToKeepTrial) SetTemporarilyKeepTrial(keepTemporarily);
            if (info[plane] == RemoveTrial || (info[plane] == AskToKeepTrial && !keepTemporarily))
                m_rotor.masses[plane] = 0;
        }
    }

    void Correct(int run) {
        for (int plane = 0; plane < GetHead().GetPlanesCnt(); ++plane) {
            Result result;
            ASSERT_TRUE(GetResult(run, plane, result));
            m_rotor.masses[plane] += Polar(result.mass / 1000, result.angle);
        }
    }

private:
    Rotor& m_rotor;
};

class OneCorrection : public testing::TestWithParam<Way> {};

TEST_P(OneCorrection, TakesTheVibrationAway) {
    const Way way = GetParam();
    for (const Unit& unit : {Unit::mm_in_sec, Unit::micron}) {
        BalancerHead head = MakeHead(way.planes);
        head.keepTrials = static_cast<uint8_t>(way.keep);
        head.amplitudeUnit = unit;
        head.valueType = ValueTypes::PeakPeak;
        head.againstRotation = head.removal = unit == Unit::micron;
        Rotor rotor;
        Balancing job(head, rotor);
        job.MeasureRun(0);
        job.SetTemporarilyKeepTrial(way.keepTemporarily);
        for (int plane = 0; plane < way.planes; ++plane)
            plane + 1 == way.typed ? job.TypeInfluence(plane) : job.TrialRun(plane, way.keepTemporarily);
        job.Correct(way.planes);
        job.MeasureRun(way.planes + 1);

        for (int plane = 0; plane < way.planes; ++plane) {
            double initial, percent;
            ASSERT_TRUE(job.GetEffect(way.planes + 1, plane, initial, percent));
            EXPECT_NEAR(initial, std::abs(rotor.unbalance[plane]), 1e-9);
            EXPECT_GT(percent, 99);
            EXPECT_NEAR(percent, 100, 1e-6);

            ProjectBalancer::Result total;
            job.GetTotalMass(plane, total);
            EXPECT_EQ(total.mass < 0, head.removal);
            EXPECT_LT(std::abs(Polar(total.mass / 1000, total.angle) - rotor.masses[plane]), 1e-9);
        }
    }
}

INSTANTIATE_TEST_SUITE_P(Balancing, OneCorrection,
                         testing::Values(Way{1, 0}, Way{1, 1}, Way{2, 0}, Way{2, 1}, Way{2, 2}, Way{2, 3},
                                         Way{2, 0, true}, Way{2, 2, true}, Way{2, 0, false, 2},
                                         Way{2, 1, false, 2}, Way{2, 2, true, 2}, Way{2, 0, false, 1},
                                         Way{2, 1, false, 1}, Way{2, 2, true, 1}),
                         [](const auto& info) {
                             const Way& way = info.param;
                             return std::to_string(way.planes) + "Planes" + std::to_string(way.keep) +
                                    "Kept" + (way.keepTemporarily ? "Temporarily" : "") +
                                    (way.typed ? "Typed" + std::to_string(way.typed) : "");
                         });

// The influences are known from an earlier job.
TEST(Balancing, WithoutTrialRuns) {
    Rotor first;
    Balancing known(MakeHead(2), first);
    known.MeasureRun(0);
    known.TrialRun(0, false);
    known.TrialRun(1, false);

    Rotor rotor;
    rotor.unbalance[0] = Polar(12, 170);
    Balancing job(MakeHead(2), rotor);
    job.MeasureRun(0);
    for (int trial = 0; trial < 2; ++trial) {
        for (int plane = 0; plane < 2; ++plane) {
            double amplitude, phase;
            known.GetDynamicFactor_mm_per_sec_per_kg(trial, plane, amplitude, phase);
            job.SetDynamicFactor_mm_per_sec_per_kg(trial, plane, {}, amplitude, phase);
        }
        EXPECT_TRUE(job.AllPlanesDefinedByDf(trial + 1));
    }
    job.Correct(2);
    EXPECT_LT(std::abs(rotor[0]) + std::abs(rotor[1]), 1e-9);

    rotor.unbalance[1] += Polar(2, 0);  // something came loose
    job.Measure(3, 0, rotor[0] + 0.01);
    EXPECT_EQ(job.Errors(3, 0), 0);
    EXPECT_FALSE(job.IsRunCompleted(3));
    job.MeasureRun(3);
    job.Correct(3);
    EXPECT_LT(std::abs(rotor[0]) + std::abs(rotor[1]), 1e-9);
}

// One point could not be measured again; what the other one has told still counts.
TEST(Balancing, OneInfluenceTyped) {
    Rotor rotor;
    Balancing job(MakeHead(2), rotor);
    job.MeasureRun(0);
    job.TrialRun(0, false);
    job.TrialRun(1, false);
    double amplitude, phase;
    ASSERT_TRUE(job.GetDynamicFactor_mm_per_sec_per_kg(1, 0, amplitude, phase));
    job.SetAps(2, 0, {}, false, DBL_MAX, DBL_MAX, DBL_MAX);
    EXPECT_FALSE(job.IsRunCompleted(2));
    EXPECT_TRUE(job.IsDynamicFactorDefined(1, 1));

    job.SetDynamicFactor_mm_per_sec_per_kg(1, 0, {}, amplitude, phase);
    EXPECT_TRUE(job.AllPlanesDefinedByDf(2));
    job.Correct(2);
    EXPECT_LT(std::abs(rotor[0]) + std::abs(rotor[1]), 1e-9);
}

TEST(Balancing, OnePlane) {
    Job job(1);
    job.Measure(0, 0, 10);
    job.SetTrial(0, 10, 0);
    job.Measure(1, 0, 20);
    const BalancerData& data = *job.GetData(1, 0);
    EXPECT_NEAR(data.mass, 0.01, 1e-12);
    EXPECT_EQ(data.massUnit, Unit::kilo_gram);
    EXPECT_EQ(data.angle, 180);
    EXPECT_NEAR(data.dynamicFactor.amplitude, 1000, 1e-9);
    EXPECT_EQ(data.dynamicFactor.phase, 0);

    BalancerHead head = job.GetHead();
    head.keepTrials = 1;
    job.SetHead(&head);
    EXPECT_NEAR(data.mass, 0.02, 1e-12);
    double mass;
    EXPECT_TRUE(job.GetRemainingMassKg(1, 0, mass));
    EXPECT_NEAR(mass, 0.01, 1e-12);
    job.CalculateResult(1, true);
    EXPECT_NEAR(data.mass, 0.01, 1e-12);
}

TEST(Balancing, PlanesThatActAlike) {
    Job job(2);
    const Complex changes[] = {Polar(300, 20), Polar(200, 70)};  // per kg in either plane
    for (int run = 0; run < 3; ++run) {
        if (run > 0) job.SetTrial(run - 1, run * 10, 0);
        for (int plane = 0; plane < 2; ++plane)
            job.Measure(run, plane, 4. + changes[plane] * (0.01 * run));
    }
    for (int plane = 0; plane < 2; ++plane) {
        EXPECT_EQ(job.Errors(2, plane), BalancerErrorDynamicFactor);
        EXPECT_FALSE(job.GetData(2, plane)->HasResult());
    }
}

TEST(Balancing, TrialMassesThatChangeLittle) {
    // the change in percent, and whether it is an error or a warning
    const double cases[][3] = {{0, 8, 0}, {0.5, 8, 0}, {15, 0, 8}, {25, 0, 0}};
    for (const auto& [percent, errors, warnings] : cases) {
        Job job(1);
        job.Measure(0, 0, 10);
        job.SetTrial(0, 10, 0);
        job.Measure(1, 0, 10 + percent / 10);
        EXPECT_EQ(job.Errors(1, 0), errors) << percent;
        EXPECT_EQ(job.Warnings(1, 0), warnings) << percent;
        EXPECT_EQ(job.IsRunCompleted(1), errors == 0) << percent;
        EXPECT_EQ(job.GetData(1, 0)->dynamicFactor.IsValid(), errors == 0) << percent;
        double effect;
        EXPECT_TRUE(job.GetTrialWeightEffect(1, 0, effect));
        EXPECT_NEAR(effect, percent, 1e-9);

        job.WarningsToErrors(1);
        EXPECT_EQ(job.IsRunCompleted(1), percent == 25) << percent;
        EXPECT_EQ(job.GetRuns(), percent == 25 ? 3 : 2) << percent;
    }
}

TEST(Balancing, MissingValues) {
    struct {
        double amplitude, phase, speed;
        int errors;
    } const cases[] = {
        {5, 0, 1515, 0},
        {5, 0, 1582.5, BalancerErrorSpeedChange},
        {5, 0, DBL_MAX, BalancerErrorSpeed},
        {5, 0, 0.5, BalancerErrorSpeed},
        {5, DBL_MAX, 1500, BalancerErrorPhase},
        {0, 0, 1500, BalancerErrorAmplitude},
        {DBL_MAX, DBL_MAX, 1500, BalancerErrorAmplitude | BalancerErrorPhase},
    };
    for (const auto& [amplitude, phase, speed, errors] : cases) {
        Job job(1);
        job.Measure(0, 0, 10);
        job.SetTrial(0, 10, 0);
        job.SetAps(1, 0, {}, true, amplitude, phase, speed);
        EXPECT_EQ(job.Errors(1, 0), errors) << errors;
        EXPECT_EQ(job.GetData(1, 0)->HasResult(), errors == 0) << errors;
    }
    Job job(1);
    job.Measure(0, 0, 10);
    job.Measure(1, 0, 20);
    EXPECT_EQ(job.Errors(1, 0), BalancerErrorTrial);
}

// What is left of a good balance has no steady phase.
class Still : public testing::TestWithParam<int> {
protected:
    static constexpr double none = GetUndefinedValue();

    Still() {
        BalancerHead head = MakeHead(planes);
        head.valueType = ValueTypes::PeakPeak;
        head.rotorMass = 100;
        head.radius1 = 250;
        job.SetHead(&head);
        job.MeasureRun(0);  // vibrations of 8 and 5 mm/s
        for (int plane = 0; plane < planes; ++plane)
            job.TrialRun(plane, false);
        job.Correct(planes);
    }

    void Read(int run, int plane, double amplitude, double phase = none, double speed = rpm) {
        job.SetAps(run, plane, {}, false, amplitude, phase, speed);
    }

    const int planes = GetParam();
    const int corrected = planes + 1;  // the first correction run
    Rotor rotor;
    Balancing job{MakeHead(planes), rotor};
};

TEST_P(Still, NeedsNoPhase) {
    for (int plane = 0; plane < planes; ++plane)
        Read(corrected, plane, 0.399);
    ASSERT_TRUE(job.IsRunCompleted(corrected));
    ASSERT_EQ(job.GetLastRun(), corrected + 1);
    BalancingVector vectors;
    job.GetBalancingVector(vectors);
    for (int plane = 0; plane < planes; ++plane) {
        const BalancerData& data = *job.GetData(corrected, plane);
        EXPECT_TRUE(job.IsDefinedDataPlane(corrected, plane));
        EXPECT_EQ(data.mass, 0);
        EXPECT_EQ(data.angle, 0);
        double initial, percent, quality, unbalance;
        ASSERT_TRUE(job.GetEffect(corrected, plane, initial, percent));
        EXPECT_NEAR(percent, 100 - 39.9 / initial, 1e-9);
        ASSERT_EQ(vectors.planes[plane].size(), size_t(corrected + 1));
        EXPECT_EQ(vectors.planes[plane].back(), Complex());

        // A kilogram makes 400 mm/s. With two planes nobody knows how the vibrations add up.
        EXPECT_TRUE(job.GetQuality(corrected, plane, quality, unbalance));
        EXPECT_EQ(IsDefinedValue(quality), planes == 1);
        if (planes == 1) {
            EXPECT_NEAR(unbalance, 250 * 0.399 / 400, 1e-9);
        }
        EXPECT_TRUE(job.GetTotalQuality(corrected, quality, unbalance));
        EXPECT_EQ(IsDefinedValue(unbalance), planes == 1);
    }

    rotor.unbalance[0] += Polar(2, 0);  // something came loose
    job.MeasureRun(corrected + 1);
    job.Correct(corrected + 1);
    EXPECT_LT(std::abs(rotor[0]), 1e-9);
    ProjectBalancer::Result total;
    job.GetTotalMass(0, total);
    EXPECT_LT(std::abs(Polar(total.mass / 1000, total.angle) - rotor.masses[0]), 1e-9);
}

TEST_P(Still, IsOnlyWhatHardlyVibrates) {
    Read(corrected, 0, 0.401);
    EXPECT_EQ(job.Errors(corrected, 0), BalancerErrorPhase);
    Read(corrected, 0, 0.399, none, 1600);
    EXPECT_EQ(job.Errors(corrected, 0), BalancerErrorSpeedChange);
    Read(corrected, 0, 0, none);
    EXPECT_EQ(job.Errors(corrected, 0), BalancerErrorAmplitude);
    Read(planes, 0, 0.401);
    EXPECT_EQ(job.Errors(planes, 0) & BalancerErrorPhase, BalancerErrorPhase);
    if (planes == 2) {  // a trial run tells how its weight acts on each point, also on a quiet one
        Read(planes, 1, 0.251);
        EXPECT_EQ(job.Errors(planes, 1) & BalancerErrorPhase, BalancerErrorPhase);
        Read(planes, 1, 0.249);
        EXPECT_EQ(job.Errors(planes, 1) & BalancerErrorPhase, 0);
    }
    Read(0, 0, 0.399);
    EXPECT_EQ(job.Errors(0, 0), BalancerErrorPhase);
}

INSTANTIATE_TEST_SUITE_P(Balancing, Still, testing::Values(1, 2),
                         [](const auto& info) { return std::to_string(info.param) + "Planes"; });

TEST(StillPoint, IsBalancedByItsTrialWeight) {
    for (const bool stays : {false, true}) {
        BalancerHead head = MakeHead(1);
        head.keepTrials = stays;
        Job job(head);
        job.Measure(0, 0, 10);
        job.SetTrial(0, 15, 60);
        job.SetAps(1, 0, {}, false, 0.1, GetUndefinedValue(), rpm);
        ASSERT_TRUE(job.IsRunCompleted(1));
        ProjectBalancer::Result result;
        job.GetResult(1, 0, result);
        EXPECT_NEAR(result.mass, stays ? 0 : 15, 1e-9);
        EXPECT_NEAR(result.angle, stays ? 0 : 60, 1e-9);
    }
}

// Displacements grow when the speed falls: in micrometres both amplitudes would be judged otherwise.
TEST(StillPoint, StaysWhatItWasWhenItWasMeasured) {
    for (const bool still : {true, false}) {
        Rotor rotor;
        Balancing job(MakeHead(2), rotor);
        job.MeasureRun(0);
        job.TrialRun(0, false);
        job.TrialRun(1, false);
        job.SetAps(3, 0, {}, false, still ? 0.39 : 0.41, DBL_MAX, still ? 1430 : 1570);
        EXPECT_EQ(job.Errors(3, 0), still ? 0 : BalancerErrorPhase);

        BalancerHead head = job.GetHead();
        head.amplitudeUnit = Unit::micron;
        job.SetHead(&head);
        std::string file(10000, '\0');
        StreamMem stream;
        stream.Open(file.data(), file.size());
        ASSERT_EQ(job.Serialize(stream), Ret::NoError);
        file.resize(stream.Tell());
        stream.Open(file.data(), file.size());
        ASSERT_EQ(job.Deserialize(stream), Ret::NoError);
        EXPECT_EQ(job.Errors(3, 0), still ? 0 : BalancerErrorPhase);

        // The other point has a phase, and so there is something to correct.
        job.SetAps(3, 1, {}, false, 10, 30, 1500);
        EXPECT_EQ(job.IsRunCompleted(3), still);
        if (!still) continue;
        EXPECT_GT(job.GetData(3, 0)->mass, 0);
        EXPECT_GT(job.GetData(3, 1)->mass, 0);
        double quality, unbalance;
        EXPECT_TRUE(job.GetQuality(3, 1, quality, unbalance));
        EXPECT_FALSE(IsDefinedValue(unbalance));
    }
}

}  // namespace
}  // namespace kovra
