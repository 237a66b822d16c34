#include "instrument/modules.h"

#include "base/instrument.h"
#include "instrument/global.h"
#include "instrument/instrument.h"
#include "kovra/core/Kovra_Stream.h"

namespace {

using namespace instrument;

TEST(Strobo, IsCheckedAndRepaired) {
    StroboSettings settings = {.source = StroboSources(2), .rpm = 100};
    pelta::ErrorList errors;
    EXPECT_FALSE(CheckStrobo(settings, errors));
    ASSERT_EQ(errors.size(), 1);
    EXPECT_TRUE(errors[0].id == 0 && errors[0].code == pelta::Errors::InvalidValue);
    RepairStrobo(settings);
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
    EXPECT_EQ(folder.Read("data/rxb.cfg").find("Info"), std::string::npos);
    folder.Write("data/rxb.cfg", "[Info]\naccess code=123\n");
    instrument::init();
    EXPECT_EQ(GetAccessCode(), "123");
}

/// Each file is looked at in a process of its own, since the templates are read once.
TEST_F(ModuleSettings, AlwaysHaveTemplates) {
    const auto load = [](bool expectFault, size_t count) {
        std::string shown;
        showException = [&](const std::string& caption, const std::exception&) { shown = caption; };
        const bool ok = GetMeasTemplates().Count() == count && GetMeasTemplates().Count() == count &&
                        shown == (expectFault ? "Error while loading meas_templates" : "");
        _exit(ok ? 0 : 1);
    };
    const auto expectLoaded = [&](bool fault, size_t count) {
        EXPECT_EXIT(load(fault, count), testing::ExitedWithCode(0), "");
    };
    const std::string file = "data/templ/meas_templates";

    expectLoaded(false, 15);
    folder.Write(file, "");
    expectLoaded(true, 15);

    kovra::MeasTemplates templates;
    const auto write = [&] {
        kovra::StreamFileBuffered out;
        return out.OpenForWritingTrunc(folder.Path(file).c_str()) && templates.Serialize(out);
    };
    ASSERT_TRUE(write());
    expectLoaded(false, 15);
    templates.AddItem({.name = "mine"});
    templates.AddItem({.name = "yours"});
    ASSERT_TRUE(write());
    expectLoaded(false, 2);
    const std::string whole = folder.Read(file);
    folder.Write(file, whole.substr(0, whole.size() - 1));
    expectLoaded(true, 15);
}

}  // namespace
