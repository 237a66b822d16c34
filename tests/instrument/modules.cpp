#include "instrument/modules.h"

#include "base/instrument.h"
#include "instrument/global.h"
#include "instrument/instrument.h"
#include "kovra/core/stream.h"
#include "wrapper/texts/exceptions.h"

namespace {

using namespace instrument;

TEST(Strobo, IsCheckedAndRepaired) {
    StroboSettings settings = {.source = StroboSources(2), .rpm = 100};
    pelta::ErrorList errors;
    EXPECT_FALSE(CheckStrobo(settings, errors));
    ASSERT_EQ(errors.size(), 1);
    EXPECT_TRUE(errors[0].id == 0 && errors[0].code == pelta::Errors::InvalidValue);
    EXPECT_EQ(RepairStrobo(settings).size(), 1);
    EXPECT_TRUE(settings.source == StroboSources::User && settings.rpm == 100);
}

class ModuleSettings : public Instrument {};

TEST_F(ModuleSettings, GiveNewBalancingJobsTheUserSUnits) {
    instrument::init();
    kovra::BalancerHead expected;
    for (const bool imperial : {false, true}) {
        expected.SetDefaultUnits(imperial);
        expected.againstRotation = imperial;
        GlobalSettings settings;
        settings.units = kovra::ImperialMetric{imperial};
        settings.anglesAgainstRotation = imperial;
        SetGlobal(settings, false);
        EXPECT_EQ(GetBalancerHead(), expected);
    }
}

TEST_F(ModuleSettings, HaveAnAccessCodeThatOnlyTheFileChanges) {
    instrument::init();
    EXPECT_EQ(GetAccessCode(), "302");
    SetStrobo({});
    EXPECT_EQ(folder.Read("data/rxb.cfg").find("access code"), std::string::npos);
    folder.Write("data/rxb.cfg", "[Info]\naccess code=123\n");
    instrument::init();
    EXPECT_EQ(GetAccessCode(), "123");
}

TEST_F(ModuleSettings, AlwaysHaveTemplates) {
    std::string shown;
    wrapper::ShowException = [&](const std::string& caption, const std::exception&) { shown += caption; };
    const std::string file = "data/templ/meas_templates";
    const auto write = [&](const std::vector<std::string>& names) {
        kovra::MeasTemplates templates;
        for (const std::string& name : names)
            templates.AddItem({.name = name});
        kovra::StreamFileBuffered out;
        return out.OpenForWritingTrunc(folder.Path(file).c_str()) && templates.Serialize(out);
    };

    EXPECT_EQ(GetMeasTemplates().Count(), 15);
    std::filesystem::create_directories(folder.Path("data/templ"));
    ASSERT_TRUE(write({"mine", "yours"}));
    EXPECT_EQ(GetMeasTemplates().Count(), 15) << "read once";
    InitMeasTemplates();
    EXPECT_EQ(GetMeasTemplates().Count(), 2);
    ASSERT_TRUE(write({}));
    InitMeasTemplates();
    EXPECT_EQ(GetMeasTemplates().Count(), 15);
    EXPECT_EQ(shown, "");

    ASSERT_TRUE(write({"mine", "yours"}));
    const std::string whole = folder.Read(file);
    for (const std::string& damaged : {std::string(), whole.substr(0, whole.size() - 1)}) {
        folder.Write(file, damaged);
        shown = "";
        InitMeasTemplates();
        EXPECT_EQ(GetMeasTemplates().Count(), 15);
        EXPECT_EQ(shown, "Error while loading meas_templates");
    }
    wrapper::ShowException = [](const std::string&, const std::exception&) {};
}

}  // namespace
