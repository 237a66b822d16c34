#include <filesystem>

#include "base/config.h"
#include "base/instrument.h"
#include "instrument/configfile.h"
#include "instrument/global.h"
#include "instrument/instrument.h"
#include "instrument/modules.h"
#include "instrument/sensors.h"
#include "kovra/measure/datacelltypeparam.h"
#include "text/stringmanager.h"
#include "text/strings.h"
#include "text/text.h"

namespace {

using namespace instrument;
using kovra::Unit;
using Id = GlobalParams;

class Settings : public Instrument {
protected:
    ~Settings() override {
        std::filesystem::remove(base::paths::cfgfile);
        instrument::init();  // the defaults, for the next test
    }

    std::string Value(const std::string& section, const std::string& key) {
        base::Config file;
        file.Read(base::paths::cfgfile);
        const char* value = file.GetValue(section, key);
        return value ? value : "-";
    }
};

TEST_F(Settings, BeginWithAWholeFile) {
    const std::string acUnit = "unit code page=0\nunit id=8\nunit prefix=4\nunit user=\n";
    const std::string ac = "angle=\ndc gap channel=255\nicp=1\nname=\nsensitivity=100\n" + acUnit;
    const std::string dc =
        "angle=\nname=\noffset=0\nsensitivity=1\n"
        "unit code page=0\nunit id=12\nunit prefix=5\nunit user=\n";
    instrument::init();
    EXPECT_EQ(folder.Read("data/rxb.cfg"),
              "[Sensors]\nsettling prolongation=0\n[AC1]\n" + ac + "[AC2]\n" + ac + "[AC3]\n" + ac +
                  "[DC1]\n" + dc + "[DC2]\n" + dc + "[DC3]\n" + dc +
                  "[Tacho1]\nmin speed=0.5\npulses per rotation=1\ntrig th=6\n"
                  "[Trigger]\nampl tacho hysteresis=1\nampl trig channel=0\nampl trig level=1\n"
                  "external trig edge=0\nexternal trig level=6\nmode=1\npretrig=0\nrunup mode=3\nsource=0\n"
                  "speed change [s]=1\ntime change [Hz]=1\nuse ampl tacho=0\n"
                  "[Global]\nadavanced=0\nangles counting=0\nbackground=0\ncheck off route sensors=0\n"
                  "check route sensors=1\ndate format=0\nfreq unit=13\nlanguage=eng\nphase range=0\n"
                  "poweroff=30\nroute autoforward=0\nroute autosave=1\nscreenshots=0\nspeed unit=13\n"
                  "units=0\nval type=3\n"
                  "[Balancer]\n"
                  "[Strobo]\nrpm=1500\nsource=0\n"
                  "[Vesko]\nacc fmin=500\nacc multiplier=1\nalarms=5\nchannel=0\nfmin=10\nvel multiplier=1\n"
                  "[Ultrasound]\nscale-max=120\nscale-min=0\n"
                  "[Ultrasound Sensor]\nangle=\ndc gap channel=255\nicp=0\nname=\nsensitivity=200\n"
                  "unit code page=0\nunit id=20\nunit prefix=4\nunit user=\n");
    EXPECT_TRUE(instrument::IsConfig(base::paths::cfgfile));
}

TEST_F(Settings, KeepEveryReadableKeyOfADamagedFile) {
    const std::string name128(128, 'n');
    const struct {
        std::string section, key, found, kept;
    } rows[] = {
        {"AC1", "sensitivity", "98.5", "98.5"},
        {"AC1", "sensitivity", "?", "100"},
        {"AC1", "sensitivity", "", "100"},
        {"AC1", "sensitivity", "nan", "100"},
        {"AC1", "sensitivity", "1e99", "100"},
        {"AC1", "icp", "?", "1"},
        {"AC1", "angle", "-45", "-45"},
        {"AC1", "angle", "1000", ""},
        {"AC1", "angle", "?", ""},
        {"AC2", "name", name128, name128},
        {"AC2", "name", name128 + "n", ""},
        {"AC3", "unit user", "nineteen characters", "nineteen characters"},
        {"AC3", "unit user", "twenty characters...", ""},
        {"DC3", "name", "proximity", "proximity"},
        {"Trigger", "mode", "2", "0"},
        {"Trigger", "runup mode", "5", "5"},
        {"Trigger", "runup mode", "6", "0"},
        {"Trigger", "source", "-1", "0"},
        {"Trigger", "external trig edge", "2", "0"},
        {"Global", "language", "eng_x.txt", "eng"},
        {"Global", "val type", "4", "0"},
        {"Global", "speed unit", "15", "15"},
        {"Global", "speed unit", "8", "13"},
        {"Global", "freq unit", "999", "13"},
        {"Global", "poweroff", "35791394", "35791394"},
        {"Global", "poweroff", "35791395", "30"},
        {"Global", "poweroff", "-1", "30"},
        {"Global", "adavanced", "7", "7"},
        {"Global", "save data dialog", "1", "1"},
        {"Balancer", "speed", "5", "5"},  // JSON, but not of a unit
        {"Strobo", "source", "7", "0"},
        {"Strobo", "rpm", "?", "1500"},
        {"Vesko", "alarms", "6", "0"},
        {"Info", "access code", "123", "123"},  // a key that init() doesn't know stays as it is
    };
    for (const auto& [section, key, found, kept] : rows) {
        SCOPED_TRACE(section + " " + key + " " + found);
        folder.Write("data/rxb.cfg", "\xFF\x01=\n[\n=5\n[" + section + "]\n\x02\n" + key + "=" + found +
                                         "\n[Ultrasound]\nscale-max=90\nscale-m");
        instrument::init();
        EXPECT_EQ(Value(section, key), kept);
        EXPECT_EQ(Value("Ultrasound", "scale-max"), "90");
        EXPECT_EQ(GetBalancerHead().speedUnit, Unit::RPM);
    }
}

TEST_F(Settings, TellWhichValuesAreNoNumbers) {
    folder.Write("data/rxb.cfg",
                 "[AC1]\nangle=\nsensitivity=?\n[Tacho1]\nmin speed=slow\n[Global]\npoweroff=never\n");
    Logged();
    instrument::init();
    const Lines lines = Logged();
    ASSERT_GE(lines.size(), 3);
    EXPECT_EQ(lines[0], "3 [AC1] sensitivity is no number: ?");
    EXPECT_EQ(lines[1], "3 [Tacho1] min speed is no number: slow");
    EXPECT_EQ(lines[2], "3 [Global] poweroff is no number: never");
}

TEST_F(Settings, DoNotMindTheLineEndsOfAPc) {
    folder.Write("data/rxb.cfg",
                 "[AC1]\r\nangle=\r\nname=A 1\r\nsensitivity=50\r\n\r\n"
                 "[Global]\r\nlanguage=deu\r\npoweroff=5\r\n[Info]\r\naccess code=123\r\n");
    instrument::init();
    EXPECT_EQ(*GetAc(0), (kovra::ACSensorParam{.sensitivity = 50, .name = "A 1"}));
    EXPECT_EQ(GetGlobal(), (GlobalSettings{.language = "deu", .poweroff = 5}));
    EXPECT_EQ(GetAccessCode(), "123");
}

TEST_F(Settings, KeepANameOnItsLine) {
    instrument::init();
    SetAc(0, {.name = "my\nsensitivity=5\n[AC2]"});
    instrument::init();
    EXPECT_EQ(*GetAc(0), (kovra::ACSensorParam{.name = "my sensitivity=5 [AC2]"}));
    EXPECT_EQ(*GetAc(1), kovra::ACSensorParam::def);
}

TEST_F(Settings, TakeTheOldSaveQuestionOver) {
    folder.Write("data/rxb.cfg", "[Global]\nadavanced=2\nsave data dialog=0\n");
    instrument::init();
    EXPECT_EQ(GetGlobal().advanced, advancedNoSaveQuestion | advancedContinueQuestion);
    EXPECT_EQ(Value("Global", "adavanced"), "3");
    EXPECT_EQ(Value("Global", "save data dialog"), "-");
}

TEST_F(Settings, AreThereAtTheNextStart) {
    instrument::init();
    const GlobalSettings global = {
        .routeAutosave = false,
        .routeAutoforward = true,
        .checkRouteSensors = false,
        .checkOffRouteSensors = true,
        .language = "deu",
        .units = kovra::ImperialMetric::Imperial,
        .valType = kovra::ValueTypes::PeakPeak,
        .speedUnit = Unit::RPM.id,
        .freqUnit = Unit::CPM.id,
        .phaseRange = PhaseRanges::From0To360,
        .dateFormat = text::DateFormats::MonthDayYear,
        .screenshots = true,
        .poweroff = 0,
        .background = Backgrounds::White,
        .advanced = 3,
        .anglesAgainstRotation = true,
    };
    SetGlobal(global, false);

    kovra::ACSensorParam ac = {
        .icp = false, .sensitivity = 10.5, .angle = 90, .gapChannel = 1, .name = "1,5 m"};
    ac.unit.SetUser("2,5 bananas");
    kovra::DCSensorParam dc = {.sensitivity = 2, .offset = -3.5, .angle = 45, .unit = Unit::mm, .name = "D"};
    SetAc(1, ac);
    SetDc(2, dc);
    const kovra::TachoSensorParam tacho = {.threshold = 2.5, .pulsesPerRotation = 3, .minSpeed = 1.5};
    SetTacho(tacho);
    const kovra::TriggerParam trigger = {.mode = kovra::TrigModeEnum::Single,
                                         .source = kovra::TrigEnum::Amplitude,
                                         .pretrig = -25,
                                         .amplLevel = 2,
                                         .amplChannel = 1,
                                         .runupMode = kovra::RunupModeEnum::TimeOrSpeed,
                                         .speedChange = 3,
                                         .timeChange = 4,
                                         .externalEdge = kovra::Edges::Falling,
                                         .externalLevel = 5,
                                         .useAmplTacho = true,
                                         .amplTachoHysteresis = 6};
    SetTrig(trigger);
    SetSettlingProlongation(7);

    kovra::BalancerHead head;
    head.SetDefaultUnits(true);
    head.speedUnit = Unit::CPS;
    head.rotorMass = 8;
    SetBalancerHead(head);
    SetStrobo({.source = StroboSources::Tacho, .rpm = 3000});
    const kovra::VeskoParam vesko = {.vesko_channel = 2,
                                     .vesko_alarms = kovra::Alarms::R24,
                                     .vesko_velHighpass = 2,
                                     .vesko_velLimitCoef = 3,
                                     .vesko_accHighpass = 5000,
                                     .vesko_accLimitCoef = 4};
    SetVesko(vesko);
    SetUltrasound({.scaleMin = -20, .scaleMax = 80}, ac);

    instrument::init();
    EXPECT_EQ(GetGlobal(), global);
    EXPECT_EQ(*GetAc(1), ac);
    EXPECT_EQ(*GetAc(0), kovra::ACSensorParam::def);
    EXPECT_EQ(*GetDc(2), dc);
    EXPECT_EQ(*GetTacho(), tacho);
    EXPECT_EQ(*GetTrig(), trigger);
    EXPECT_EQ(GetSettlingProlongation(), 7);

    head.rotorMass = 0;           // only the units are kept
    head.againstRotation = true;  // as the global settings say
    EXPECT_EQ(GetBalancerHead(), head);
    StroboSettings strobo;
    LoadStrobo(strobo);
    EXPECT_TRUE(strobo.source == StroboSources::Tacho && strobo.rpm == 3000);
    kovra::VeskoParam veskoRead;
    LoadVesko(veskoRead);
    EXPECT_EQ(veskoRead, vesko);
    UltrasoundSettings ultrasound;
    kovra::ACSensorParam sensor;
    LoadUltrasound(ultrasound, sensor);
    EXPECT_TRUE(ultrasound.scaleMin == -20 && ultrasound.scaleMax == 80);
    EXPECT_EQ(sensor, ac);
    EXPECT_TRUE(instrument::IsConfig(base::paths::cfgfile));
}

TEST_F(Settings, NameAProfile) {
    folder.Write("data/rxb.cfg", "[Profile]\npath=/mine\r\n");
    instrument::init();
    configuration::load();
    EXPECT_EQ(configuration::profilepath, "/mine");
    configuration::profilepath = "/yours";
    SetSettlingProlongation(8);
    configuration::save();
    EXPECT_EQ(Value("Profile", "path") + Value("Sensors", "settling prolongation"), "/yours8");
    configuration::setdef();
    EXPECT_EQ(configuration::profilepath, folder.Path("data/profile.cfg"));

    profile::cfg.SetInt("a", "b", 1);
    EXPECT_TRUE(profile::save(configuration::profilepath));
    EXPECT_EQ(folder.Read("data/profile.cfg"), "[a]\nb=1\n");
    EXPECT_FALSE(profile::load("/missing"));
    EXPECT_TRUE(profile::load(configuration::profilepath));
    EXPECT_STREQ(profile::cfg.GetValue("a", "b"), "1");
}

TEST_F(Settings, StayOnAFullDisk) {
    instrument::init();
    SetSettlingProlongation(5);
    const std::string old = folder.Read("data/rxb.cfg");
    Logged();
    EXPECT_TRUE(instrument::IsStored());
    const auto setAnother = [] {
        SetSettlingProlongation(6);
        return instrument::IsStored() || errno != EFBIG ? 0 : GetSettlingProlongation();
    };
    EXPECT_EQ(WithFullDisk(old.size() - 1, setAnother), 6);
    EXPECT_EQ(folder.Read("data/rxb.cfg"), old);
    const Lines lines = Logged();
    ASSERT_EQ(lines.size(), 2);
    EXPECT_EQ(lines[0], "0 set settling prolongation 6 sec");
    EXPECT_TRUE(lines[1].starts_with("3 ERROR IN FUNCCALL cfg.Write(path) ret = false errno = 27"));
}

TEST_F(Settings, DoNotReplaceAFileThatCannotBeRead) {
    std::filesystem::create_symlink("/proc/self/mem", base::paths::cfgfile);  // reading it fails
    instrument::init();
    SetSettlingProlongation(6);
    EXPECT_TRUE(std::filesystem::is_symlink(base::paths::cfgfile));
    EXPECT_EQ(GetAc(0)->sensitivity, 100);
    EXPECT_TRUE(Logged().back().ends_with("/data/rxb.cfg was not readable and is left alone"));

    std::filesystem::remove(base::paths::cfgfile);
    folder.Write("data/rxb.cfg", "[AC1]\nsensitivity=50\n");
    instrument::init();
    SetSettlingProlongation(6);
    EXPECT_EQ(Value("AC1", "sensitivity"), "50");
    EXPECT_EQ(Value("Sensors", "settling prolongation"), "6");
}

TEST_F(Settings, ApplyAtOnce) {
    std::vector<Backgrounds> backgrounds;
    setBackground = [&](Backgrounds background) { backgrounds.push_back(background); };
    for (const std::string language : {"eng", "deu"})
        folder.Write("bin/language/" + language + ".txt", "[Func]\nOk=" + language + "\n");
    text::init();
    instrument::init();
    EXPECT_EQ(text::Func.Ok, "eng");

    GlobalSettings settings = GetGlobal();
    settings.speedUnit = Unit::RPM.id;
    settings.freqUnit = Unit::g.id;
    settings.units = kovra::ImperialMetric::Imperial;
    settings.background = Backgrounds::White;
    text::Func.Ok = "";
    SetGlobal(settings, false);
    EXPECT_EQ(text::Func.Ok, "");
    EXPECT_EQ(backgrounds, (std::vector{Backgrounds::Black, Backgrounds::White}));
    EXPECT_TRUE(GetSpeedUnit() == Unit::RPM && GetSpeedUnitCoef() == 60);
    EXPECT_STREQ(GetSpeedUnitText(), "RPM");
    EXPECT_TRUE(GetFreqUnit() == Unit::herz && GetFreqUnitCoef() == 1);
    EXPECT_EQ(GetGlobal().freqUnit, Unit::herz.id);
    EXPECT_EQ(GetGlobal().speedUnit, Unit::RPM.id);
    EXPECT_TRUE(GetVelUnit() == Unit::inch_in_sec && GetDisplUnit() == Unit::mil && GetAccUnit() == Unit::g);

    kovra::DataCellTypeParam definition;
    definition.SetType(kovra::DataType::Speed, kovra::ImperialMetric::Both, true);
    EXPECT_EQ(definition.GetUnit(), Unit::RPM);
    settings.speedUnit = Unit::CPS.id;
    SetGlobal(settings, true);
    EXPECT_EQ(text::Func.Ok, "eng");
    EXPECT_TRUE(IsSpeedUnitCP());
    definition = {};
    definition.SetType(kovra::DataType::Speed, kovra::ImperialMetric::Both, true);
    EXPECT_EQ(definition.GetUnit(), Unit::CPS);

    settings.language = "deu";
    settings.phaseRange = PhaseRanges::From0To360;
    EXPECT_EQ(recalcPhaseByRange(-90), -90);
    SetGlobal(settings, false);
    EXPECT_EQ(text::Func.Ok, "deu");
    EXPECT_TRUE(recalcPhaseByRange(-90) == 270 && recalcPhaseByRange(0) == 0);

    setBackground = [](Backgrounds) {};
    text::_strmanager.SetDefaults();
}

TEST(GlobalSettings, AreCheckedAndRepaired) {
    using pelta::Errors;
    GlobalSettings settings;
    pelta::ErrorList errors;
    EXPECT_TRUE(CheckGlobal(settings, errors));

    settings.phaseRange = PhaseRanges(2);
    settings.dateFormat = text::DateFormats(3);
    settings.units = kovra::ImperialMetric::Both;
    settings.freqUnit = 15;
    settings.speedUnit = Unit::CPM.id;
    settings.poweroff = 35791395;
    settings.background = Backgrounds(2);
    EXPECT_FALSE(CheckGlobal(settings, errors));
    const std::pair<Id, Errors> expected[] = {
        {Id::PhaseRange, Errors::InvalidValue}, {Id::DateFormat, Errors::InvalidValue},
        {Id::Units, Errors::InvalidValue},      {Id::FreqUnit, Errors::InvalidValue},
        {Id::PowerOff, Errors::MustBeLessOrEq}, {Id::Background, Errors::InvalidValue}};
    ASSERT_EQ(errors.size(), std::size(expected));
    for (size_t i = 0; i < errors.size(); ++i)
        EXPECT_EQ(std::pair(Id{errors[i].id}, errors[i].code), expected[i]);
    EXPECT_EQ(std::get<pelta::ErrorDetailLimitInt>(errors[4].detail).value, 35791394);

    EXPECT_EQ(RepairGlobal(settings).size(), std::size(expected));
    EXPECT_EQ(settings, (GlobalSettings{.speedUnit = Unit::CPM.id}));
}

TEST(Modules, AreNumbered) {
    EXPECT_TRUE(SetModul(Modules::Ultrasound));
    EXPECT_FALSE(SetModul(Modules(10)));
    EXPECT_EQ(GetModul(), Modules::Ultrasound);
    EXPECT_TRUE(SetModul(Modules::None));
}

}  // namespace
