#include "wrapper/report/balreport.h"

#include <cctype>
#include <cstdlib>

#include "base/instrument.h"
#include "kovra/project/balancing.h"
#include "shipped.h"

namespace wrapper {
namespace {

using kovra::BalancerHead;
using kovra::ProjectBalancer;
using Rows = std::vector<std::pair<std::string, std::string>>;

/// What a word processor shows for the escapes of a report. All else stays.
std::string Decode(const std::string& rtf) {
    std::string text;
    for (size_t i = 0; i < rtf.size();) {
        const bool escape = rtf[i] == '\\' && rtf[i + 1] == 'u' && std::isdigit(rtf[i + 2]);
        if (!escape) {
            text += rtf[i++];
            continue;
        }
        const int code = std::atoi(rtf.substr(i + 2, 5).c_str());
        i = rtf.find('?', i) + 1;
        if (code < 0x80) {
            text += static_cast<char>(code);
            continue;
        }
        if (code >= 0x800) text += static_cast<char>(0xE0 | code >> 12);
        text += static_cast<char>(code >= 0x800 ? 0x80 | (code >> 6 & 0x3F) : 0xC0 | code >> 6);
        text += static_cast<char>(0x80 | (code & 0x3F));
    }
    return text;
}

class BalReport : public Instrument {
protected:
    /// A job whose first correction leaves a tenth of the vibration, the second a 20th, the third a 30th. A
    /// gram changes the vibration of its plane by 1 mm/s and that of the other one by 0.2 mm/s.
    void Balance(ProjectBalancer& job, BalancerHead head, const std::string& name = "Fan",
                 int corrections = 1) {
        using kovra::Complex;
        const int planes = head.GetPlanesCnt();
        ASSERT_EQ(ProjectBalancer::New(folder.Path(), name, head), kovra::Ret::NoError);
        ASSERT_EQ(job.Open(folder.Path(), name), kovra::Ret::NoError);
        const auto measure = [&](int run, Complex mass1, Complex mass2, double rest) {
            const Complex vibration[] = {Complex(0, 10) * rest + mass1 + 0.2 * mass2,
                                         Complex(5, 0) * rest + 0.2 * mass1 + mass2};
            if (job.GetRuns() <= run) job.AddRun();
            for (int plane = 0; plane < planes; plane++)
                job.SetAps(run, plane, {}, false, std::abs(vibration[plane]),
                           std::arg(vibration[plane]) * 180 / M_PI, 1500);
        };
        measure(0, 0, 0, 1);
        for (int plane = 0; plane < planes; plane++) {
            job.SetTrial(plane, 10, 0);
            measure(plane + 1, plane == 0 ? 10 : 0, plane == 1 ? 10 : 0, 1);
        }
        for (int correction = 1; correction <= corrections; correction++)
            measure(planes + correction, 0, 0, 0.1 / correction);
        ASSERT_EQ(job.GetLastCompletedRun(), planes + corrections);
    }

    static void Expect(const ProjectBalancer& job, const Rows& rows) {
        for (const auto& [placeholder, expected] : rows) {
            std::string text = "$&" + placeholder + "&&";
            balreport(text, job);
            EXPECT_EQ(Decode(text), expected) << placeholder;
        }
    }
};

TEST_F(BalReport, TellsAJobInOnePlane) {
    BalancerHead head;
    head.rotorMass = 100;
    head.radius1 = 250;
    head.qualityGrade = 6.3;
    ProjectBalancer job;
    Balance(job, head);
    job.AddRun();
    Expect(job, {
                    {"CAPTION", "Balancing Report"},
                    {"NAME_VAL", "Fan"},
                    {"PLANES_VAL", "1"},
                    {"SPEED_VAL", "1500 RPM"},
                    {"OPERATING_SPEED_VAL", "same as balancing speed"},
                    {"ROTOR_MASS_VAL", "100 kg"},
                    {"CORRECTION_RADIUS", "Correction Radius"},
                    {"CORRECTION_RADIUS_VAL", "250 mm"},
                    {"QUALITY_GRADE", "Quality Grade, Perm. Unbalance"},
                    {"QUALITY_GRADE_VAL", "G 6.3, 4.01 g⋅m"},
                    {"REMOVE_TRIAL_VAL", "yes"},
                    {"BLADES_VAL", "not used"},
                    {"DF1", "DF (measured)"},
                    {"DF1_VAL", "1000, +0.0 °"},
                    {"RUN 0 0", "10 mm/s RMS, +90.0°"},
                    {"RUN   1   0 ", "14.1 mm/s RMS, +45.0°"},
                    {"RUN 3 0", "Not used"},
                    {"RUN 5 0", "Not used"},
                    {"RUN", "Not used"},
                    {"TRIAL_MASS", "Trial Weight"},
                    {"TRIAL_MASS_VAL 0", "10 g, +0.0 °"},
                    {"DF2_VAL 7", "-"},
                    {"TRIAL_RUN", "Trial Run"},
                    {"QUALITY_VAL 0 0", ""},
                    {"QUALITY_VAL 1 0", "2.5 g⋅m, 3.93 ⇒ in tolerance"},
                    {"QUALITY_VAL_TOTAL 1", "2.5 g⋅m, 3.93 ⇒ in tolerance"},
                    {"CORRECTION_MASS", "Correction Weight 1"},
                    {"MASS 1 0", "10 g, -90.0°"},
                    {"MASS 2 0", "1 g, -90.0°"},
                    {"MASS 5 0", ""},
                    {"TEST_RUN", "Correction Run 1, Effect"},
                    {"EFFECT 2 0", "1 mm/s RMS, +90.0°, 90%"},
                    {"EFFECT 3 0", "Not used"},
                    {"TRIM_MASS", ""},
                    {"TRIM_MASS 1", "Correction Weight 2"},
                    {"TRIM_RUN 1", "Correction Run 2, Effect"},
                    {"PLANE", ""},
                    {"PLANE 2", "Plane 2"},
                    {"POINT 2", "Point B"},
                    {"UNKNOWN 1", ""},
                    {"", ""},
                });
}

TEST_F(BalReport, TellsAJobInTwoPlanes) {
    BalancerHead head;
    head.machine = kovra::BalancerMachine::Undefined2;
    head.amplitudeUnit = kovra::Unit::inch_in_sec;
    head.speedUnit = kovra::Unit::CPM;
    head.massUnit = kovra::Unit::ounce;
    head.unbalanceUnit = kovra::Unit::ouncemeter;
    head.rotorMass = 45.359237;
    head.rotorMassUnit = kovra::Unit::pound;
    head.radius1 = 254;
    head.radius2 = 127;
    head.radiusUnit = kovra::Unit::inch;
    head.operatingSpeed = 50;
    head.blades1 = 12;
    head.blades2 = 1;
    ProjectBalancer job;
    Balance(job, head);
    job.SetResultAnglesDegrees(2, 1, 150, 180);
    job.SetAps(3, 1, {}, false, 1, 0, 1500);
    Expect(job, {
                    {"SPEED_VAL", "1500 CPM"},
                    {"OPERATING_SPEED_VAL", "3000 CPM"},
                    {"ROTOR_MASS_VAL", "100 lb"},
                    {"CORRECTION_RADIUS 2", "Correction Radius (Plane 2)"},
                    {"CORRECTION_RADIUS_VAL 1", "10 in"},
                    {"CORRECTION_RADIUS_VAL 2", "5 in"},
                    {"QUALITY_GRADE_VAL", "-, - oz⋅m"},
                    {"REMOVE_TRIAL_VAL", "yes (Plane 1), yes (Plane 2)"},
                    {"BLADES_VAL", "12 (Plane 1), not used (Plane 2)"},
                    {"DF2 0 1", "DF12 (measured)"},
                    {"DF2_VAL 0 1", "179, +0.0 °"},
                    {"TRIAL_MASS 2", "Trial Weight (Plane 2)"},
                    {"TRIAL_MASS_VAL 1", "10 oz, +0.0 °"},
                    {"TRIAL_RUN 2", "Trial Run 2"},
                    {"MASS 2 0", "(8.61 oz, Component 10), (2.08 oz, Component 11)"},
                    {"MASS 2 1", "(4.17 oz, +150.0°), (1.6 oz, +180.0°)"},
                    {"EFFECT 3 1", "1 ips RMS, +0.0°, 80%"},
                    {"QUALITY_VAL 3 1", "0.135 oz⋅m, 53"},
                });

    head = job.GetHead();
    head.keepTrials = 2;
    job.SetHead(&head);
    Expect(job, {{"REMOVE_TRIAL_VAL", "yes (Plane 1), no (Plane 2)"}});
}

// Who goes home after the trial run reads in the report what he has to mount.
TEST_F(BalReport, NamesWeightsBeforeSomethingIsMeasuredWithThem) {
    kovra::Job job(1);
    job.Measure(0, 0, 10);
    Expect(job, {{"TRIAL_MASS_VAL 0", "- g, +0.0 °"}, {"MASS 1 0", ""}});
    job.SetTrial(0, 10, 0);
    Expect(job, {{"TRIAL_MASS_VAL 0", "10 g, +0.0 °"}, {"MASS 1 0", ""}});
    job.Measure(1, 0, 20);
    Expect(job, {{"MASS 1 0", "10 g, +180.0°"}, {"MASS 2 0", ""}});
    job.Measure(2, 0, 1, 1400);  // at the wrong speed
    Expect(job, {{"MASS 1 0", "10 g, +180.0°"}, {"EFFECT 2 0", "Not used"}});
}

TEST_F(BalReport, AWeightOfZeroHasNoPlace) {
    const struct {
        const char* name;
        uint8_t blades;
        bool splits, removal;
        std::string first, second;  // corrections
    } cases[] = {
        {"added", 0, false, false, "10 g, +180.0°", "0 g"},
        {"removed", 0, false, true, "-10 g, +0.0°", "0 g"},
        {"at components", 12, false, false, "(10 g, Component 7), (0 g)", "0 g"},
        {"at chosen angles", 0, true, false, "(10 g, +180.0°), (0 g)", "0 g"},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        BalancerHead head;
        head.blades1 = c.blades;
        head.removal = c.removal;
        kovra::Job job(head);
        job.Measure(0, 0, 10);
        job.SetTrial(0, 10, 0);
        job.Measure(1, 0, 20);
        for (const int run : {2, 3})  // nothing is left to correct
            job.SetAps(run, 0, {}, false, 0.1, kovra::GetUndefinedValue(), 1500);
        for (const int run : {1, 2})
            if (c.splits) job.SetResultAnglesDegrees(run, 0, 180, 90);
        Expect(job, {{"MASS 1 0", c.first}, {"MASS 2 0", c.second}});
    }
}

TEST_F(BalReport, TellsOfARotorThatHasNoPhaseAnyMore) {
    for (const int planes : {1, 2}) {
        BalancerHead head;
        head.machine = planes == 1 ? head.machine : kovra::BalancerMachine::Undefined2;
        head.radius1 = 250;
        head.rotorMass = 100;
        ProjectBalancer job;
        Balance(job, head, std::to_string(planes));
        const std::string run = std::to_string(planes + 1);
        for (int plane = 0; plane < planes; ++plane)
            job.SetAps(planes + 1, plane, {}, false, 0.1, kovra::GetUndefinedValue(), 1500);
        Expect(job, {{"RUN " + run + " 0", "0.1 mm/s RMS, -"},
                     {"EFFECT " + run + " 0", "0.1 mm/s RMS, -, 99%"},
                     {"QUALITY_VAL " + run + " 0", planes == 1 ? "0.025 g⋅m, 0.0393" : "-"},
                     {"QUALITY_VAL_TOTAL " + run, planes == 1 ? "0.025 g⋅m, 0.0393" : "-"}});
    }
}

TEST_F(BalReport, ReplacesWhatIsWholeAndEncodesEveryCharacter) {
    const kovra::Job job(1);
    const struct {
        std::string text, expected;
    } cases[] = {
        {"{\\b $&PLANE 2&&}", "{\\b \\u80?\\u108?\\u97?\\u110?\\u101?\\u32?\\u50?}"},
        {"$&NOTHING&&$&TRIM_MASS&&$&PLANES_VAL&&.", "\\u49?."},
        {"$&PLANES_VAL&& $&PLANES_VAL", "\\u49? $&PLANES_VAL"},
        {"no end $&", "no end $&"},
        {"", ""},
    };
    for (auto [text, expected] : cases) {
        balreport(text, job);
        EXPECT_EQ(text, expected);
    }
    std::string text = "$&QUALITY&&, $&QUALITY&&, $&QUALITY&&";
    balreport(text, job);
    EXPECT_EQ(Decode(text), "Init. Unbalance&Quality, Res. Unbalance&Quality, Res. Unbalance&Quality");
}

TEST_F(BalReport, KeepsEveryNameReadable) {
    const std::pair<std::string, std::string> cases[] = {
        {"Lüfter Вал 轴", "Lüfter Вал 轴"},
        {"\xFF"
         "a\xC3",
         "?a?"},  // no UTF-8
        {std::string(250, 'x'), std::string(250, 'x')},
    };
    for (const auto& [name, expected] : cases) {
        ProjectBalancer job;
        Balance(job, BalancerHead(), name);
        Expect(job, {{"NAME_VAL&&$&PLANES_VAL", expected + "1"}});
    }
    ProjectBalancer job;
    Balance(job, BalancerHead(), "\U0001F600");
    std::string text = "$&NAME_VAL&&";
    balreport(text, job);
    EXPECT_EQ(text, "\\u55357?\\u56832?");
}

TEST_F(BalReport, EmbedsThePictureOfAPlane) {
    ProjectBalancer job;
    Balance(job, BalancerHead());
    std::string pictures[] = {"$&VECTOR 1&&", "$&VECTOR 3&&", "$&VECTOR&&"};
    for (std::string& picture : pictures)
        balreport(picture, job);
    const std::string& picture = pictures[0];
    const std::string head = "{\\*\\shppict{\\pict\\pngblip\\picwgoal5760\\pichgoal5760\r\n89504e47";
    EXPECT_EQ(picture.substr(0, head.size()), head);
    EXPECT_EQ(picture[head.size() - 8 + 128], '\r');
    const size_t second = picture.find(
        "}}{\\nonshppict{\\pict\\wmetafile8\\picw10160\\pich10160\\picwgoal5760\\pichgoal5760\r\n"
        "0100090000033");
    ASSERT_NE(second, picture.npos);
    EXPECT_GT(second, 2 * 3 * 384 * 384u);
    EXPECT_GT(picture.size() - second, 2 * 3 * 384 * 384u);
    EXPECT_EQ(picture.substr(picture.size() - 2), "}}");
    EXPECT_LT(picture.find("cc0000cc0000"), second);                // a red line, red first
    EXPECT_NE(picture.find("0000cc0000cc", second), picture.npos);  // the same line, blue first
    EXPECT_EQ(pictures[1].find("0000cc0000cc"), picture.npos);
    EXPECT_EQ(pictures[1], pictures[2]);
}

TEST_F(BalReport, TakesTheTemplateOfTheDataFolderFirst) {
    ProjectBalancer job;
    Balance(job, BalancerHead(), "Fan");
    const auto write = [&] {
        std::vector<std::string> errors;
        const bool written = balreport(errors, job, folder.Path("flash"));
        EXPECT_EQ(written, errors.empty());
        return errors;
    };
    const Lines missing = {"Open template error", folder.Path("bin/templ/bal1_templ.rtf"),
                           "No such file or directory"};
    EXPECT_EQ(write(), missing);
    EXPECT_EQ(Logged().back(),
              "3 balreport error open template path: \"" + missing[1] + "\" error: " + missing[2]);

    std::filesystem::create_directories(folder.Path("flash"));
    folder.Write("bin/templ/bal1_templ.rtf", "program's\r\n\n");
    EXPECT_EQ(write(), Lines());
    EXPECT_EQ(folder.Read("flash/report/Fan.rtf"), "program's\r\n\n");
    folder.Write("data/templ/bal1_templ.rtf", "$&NAME&&");
    EXPECT_EQ(write(), Lines());
    EXPECT_EQ(Decode(folder.Read("flash/report/Fan.rtf")), "Name");

    std::filesystem::remove(folder.Path("data/templ/bal1_templ.rtf"));
    std::filesystem::create_directory(folder.Path("data/templ/bal1_templ.rtf"));
    EXPECT_EQ(write(),
              (Lines{"Read template error", folder.Path("data/templ/bal1_templ.rtf"), "Is a directory"}));
    std::filesystem::remove(folder.Path("data/templ/bal1_templ.rtf"));

    EXPECT_EQ(WithFullDisk(4, [&] { return write().at(0) == "Write report error"; }), 1);
    std::filesystem::create_symlink("/dev/full", folder.Path("flash/report/Fan.rtf.tmp"));
    EXPECT_EQ(write(),
              (Lines{"Write report error", folder.Path("flash/report/Fan.rtf"), "Not enough space"}));
    EXPECT_EQ(Decode(folder.Read("flash/report/Fan.rtf")), "Name");  // the old report
    std::filesystem::remove_all(folder.Path("flash"));
    folder.Write("flash/report", "");
    const Lines inTheWay = {"Open report error", folder.Path("flash/report/Fan.rtf"), "File exists"};
    EXPECT_EQ(write(), inTheWay);
}

TEST_F(BalReport, ShippedTemplatesTellEverything) {
    for (const int planes : {1, 2}) {
        BalancerHead head;
        if (planes == 2) head.machine = kovra::BalancerMachine::Undefined2;
        ProjectBalancer job;
        Balance(job, head, std::to_string(planes));
        base::paths::bindir = Shipped("");
        std::vector<std::string> errors;
        ASSERT_TRUE(balreport(errors, job, folder.Path()));
        const std::string report = folder.Read("report/" + std::to_string(planes) + ".rtf");
        EXPECT_EQ(report.find("&&"), report.npos);
        const std::string text = Decode(report);
        for (const char* value :
             {"1500 RPM", "10 mm/s RMS, +90.0°", "10 g, +0.0 °", ", 90%", "\\pict", "Angles with rotation"})
            EXPECT_NE(text.find(value), text.npos) << value;
    }
}

// One plane may have more than its half of the unbalance. The display judges the whole rotor, too.
TEST_F(BalReport, ShippedTemplatesJudgeTheWholeRotor) {
    BalancerHead head;
    head.machine = kovra::BalancerMachine::Undefined2;
    head.rotorMass = 100;
    head.radius1 = 250;
    head.qualityGrade = 0.7;
    ProjectBalancer job;
    Balance(job, head);
    double quality, unbalance;
    job.GetQuality(3, 0, quality, unbalance);
    EXPECT_GT(quality, head.qualityGrade);
    base::paths::bindir = Shipped("");
    std::vector<std::string> errors;
    ASSERT_TRUE(balreport(errors, job, folder.Path()));
    const std::string text = Decode(folder.Read("report/Fan.rtf"));
    EXPECT_NE(text.find("0.402 g⋅m, 0.631 ⇒ in tolerance"), text.npos);
    EXPECT_NE(text.find("out of tolerance"), text.npos);
    EXPECT_EQ(text.find("out of tolerance"), text.rfind("out of tolerance"));  // only the initial run
}

TEST_F(BalReport, ShippedTemplatesEndWithTheLastRun) {
    const struct {
        int corrections;
        std::string caption, value, verdict;  // of the last block
    } cases[] = {
        {2, "3", "Not used", ""},
        {3, "3", "0.333 mm/s RMS, +90.0°, 96.7%", "out of tolerance"},
        {4, "4", "0.25 mm/s RMS, +90.0°, 97.5%", "in tolerance"},
        {6, "6", "0.167 mm/s RMS, +90.0°, 98.3%", "in tolerance"},
    };
    base::paths::bindir = Shipped("");
    for (const int planes : {1, 2}) {
        for (const auto& expected : cases) {
            SCOPED_TRACE(std::to_string(planes) + " planes, " + expected.caption);
            BalancerHead head;
            head.machine = planes == 1 ? head.machine : kovra::BalancerMachine::Undefined2;
            head.rotorMass = 100;
            head.radius1 = 250;
            head.qualityGrade = planes == 1 ? 0.115 : 0.18;
            head.againstRotation = true;
            const std::string name = std::to_string(planes) + std::to_string(expected.corrections);
            ProjectBalancer job;
            Balance(job, head, name, expected.corrections);
            std::vector<std::string> errors;
            ASSERT_TRUE(balreport(errors, job, folder.Path()));
            const std::string text = Decode(folder.Read("report/" + name + ".rtf"));
            const size_t weight = text.rfind("Correction Weight ");
            const size_t run = text.find("Correction Run " + expected.caption + ", Effect", weight);
            EXPECT_EQ(text.substr(weight + 18, 1), expected.caption);
            ASSERT_NE(run, text.npos);
            EXPECT_EQ(text.find("Correction Run", run + 1), text.npos);
            EXPECT_NE(text.find(" " + expected.value + "\\cell", run), text.npos);
            EXPECT_EQ(text.find("tolerance", run) != text.npos, !expected.verdict.empty());
            EXPECT_NE(text.find(expected.verdict, run), text.npos);
            EXPECT_NE(text.find("Angles against rotation"), text.npos);
        }
    }
}

}  // namespace
}  // namespace wrapper
