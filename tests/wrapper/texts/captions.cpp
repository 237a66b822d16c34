#include "wrapper/texts/captions.h"

#include "kovra/measure/definitions.h"
#include "shown.h"

namespace {

using kovra::DataCellTypeParam;
using kovra::DataType;
using kovra::Define;
using kovra::Unit;

TEST(Captions, TellTheUnitAndThePlane) {
    using namespace wrapper;
    ExpectShown({
        {SHOWN(measparam2str, pelta::ParamsMeas::DataType), "Type"},
        {SHOWN(measparam2str, pelta::ParamsMeas::SpecFmax), "Fmax [Hz]"},
        {SHOWN(measparam2str, pelta::ParamsMeas::DornFs), "DORN FS [Hz]"},
        {SHOWN(measparam2str, pelta::ParamsMeas::RecordFs), "Fs [Hz]"},
        {SHOWN(measparam2str, pelta::ParamsMeas::RecordLengthSeconds), "Length [seconds]"},
        {SHOWN(measparam2str, pelta::ParamsMeas::RecordTriggerLevel), "Ampl Trig Level"},
        {SHOWN(measparam2str, pelta::ParamsMeas::PretriggerNone), "Pretrig"},
        {SHOWN(measparam2str, pelta::ParamsMeas::StatAvgTypeMask), "Averaging"},
        {SHOWN(measparam2str, pelta::ParamsMeas::AccLimitCoef), "Acc Limits Multiplier"},
        {SHOWN(measparam2str, pelta::ParamsMeas::WindowLength), "   Length [ms]"},
        {SHOWN(measparam2str, pelta::ParamsMeas::InputUsed), "???"},
        {SHOWN(veskoparam2str, pelta::ParamsMeas::ChannelAc), "Channel"},
        {SHOWN(veskoparam2str, pelta::ParamsMeas::VelFmin), "Vel fmin [Hz]"},
        {SHOWN(gpparam2str, pelta::ParamsGp::SpecCursor), "Cursor"},
        {SHOWN(gpparam2str, pelta::ParamsGp::PeaksList), "Peaks List"},
        {SHOWN(acparam2str, pelta::ParamsAc::GapChannel), "DC gap channel"},
        {SHOWN(dcparam2str, pelta::ParamsDc::Position), "Position[°]"},
        {SHOWN(tachoparam2str, pelta::ParamsTacho::MinSpeed), "Min Speed [Hz]"},
        {SHOWN(tachoparam2str, pelta::ParamsTacho(3)), ""},
        {SHOWN(tachoparam2str, pelta::ParamsTacho(-1)), ""},
        {SHOWN(triggerparam2str, pelta::ParamsTrigger::TimeChange), "Time Change [s]"},
        {SHOWN(triggerparam2str, pelta::ParamsTrigger::AmplTachoHysteresis), "Ampl Tacho Hysteresis"},
        {SHOWN(globalparam2str, instrument::GlobalParams::PowerOff), "Power Off [minutes]"},
        {SHOWN(globalparam2str, instrument::GlobalParams::AnglesCounting), "Angles Counting"},
        {SHOWN(stroboparam2str, instrument::StroboParams::Source), "Source"},
        {SHOWN(stroboparam2str, instrument::StroboParams(1)), "???"},
        {SHOWN(ultrasoundparam2str, instrument::UltrasoundParams::ScaleMax), "Scale - maximum"},
        {SHOWN(balparam2str, pelta::ParamsBalancer::RotationPlane1), "Rotation (Plane 1)"},
        {SHOWN(balparam2str, pelta::ParamsBalancer::ComponentsPlane2), "Components (Plane 2)"},
        {SHOWN(balparam2str, pelta::ParamsBalancer::Resolution), "Resolution"},
        {SHOWN(balparamunits2str, pelta::ParamsBalancerUnits::Unbalance), "Unbalance"},
        {SHOWN(rotorparam2str, pelta::ParamsRotor::RotorMass), "Rotor Mass [kg]"},
        {SHOWN(rotorparam2str, pelta::ParamsRotor::RadiusPlane2), "Correction Radius [mm] (Plane 2)"},
        {SHOWN(rotorparam2str, pelta::ParamsRotor::OperatingSpeed), "Operating Speed"},

        {SHOWN(caption2str, "Run", 0), "Run"},
        {SHOWN(caption2str, "Run", 2, std::string("g")), "Run 2 [g]"},
        {SHOWN(caption2str, "Amplitude", 2, Unit::mm_in_sec, kovra::ValueTypes::Rms),
         "Amplitude 2 [mm/s RMS]"},
        {SHOWN(dfcaption2str, "DFA", 0, 1, 2), "DFA12"},
        {SHOWN(dfcaption2str, "DFA", 0, 0, 1, "g"), "DFA [g]"},
    });
}

TEST(MeasurementTitle, TellsWhatIsMeasuredAndHow) {
    DataCellTypeParam overall = Define(DataType::Stat);
    overall.stat.stat_highpass = 10;
    overall.stat.stat_lowpass = 1000;
    overall.stat.stat_unit = Unit::mm_in_sec;
    EXPECT_EQ(SHOWN(meas2str, overall, true), "RMS; ch1; 10-1000Hz; mm/s");
    EXPECT_EQ(SHOWN(meas2str, overall, false), "RMS; ch1; 10-1000Hz");
    overall.subtype = kovra::RXC_Subtype::ManualEntry;
    EXPECT_EQ(SHOWN(meas2str, overall, true), "Manual Entry; mm/s");

    DataCellTypeParam envelope = Define(DataType::EnvSpec);
    envelope.espec.espec_preEnvHighpass = 500;
    envelope.espec.espec_preEnvLowpass = 25600;
    envelope.espec.espec_postEnvLowpass = 400;
    EXPECT_EQ(SHOWN(meas2str, envelope, false), "G-DEMOD SPECTRUM; ch1; 500-25600Hz; 400Hz");

    DataCellTypeParam dorn = Define(DataType::Dorn);
    dorn.dorn.dorn_channel = 2;
    dorn.dorn.dorn_fs = 2048;
    EXPECT_EQ(SHOWN(meas2str, dorn, false), "DORN RMS; ch3; 2048Hz");

    DataCellTypeParam shift = Define(DataType::PhaseShift);
    shift.pshift.pshift_channel2 = 1;
    shift.pshift.pshift_freq = 0;
    EXPECT_EQ(SHOWN(meas2str, shift, false), "PSHIFT; ch1,2; speed");
    shift.pshift.pshift_freq = 50;
    EXPECT_EQ(SHOWN(meas2str, shift, false), "PSHIFT; ch1,2; 50Hz");

    EXPECT_EQ(SHOWN(meas2str, Define(DataType::Speed), false), "SPEED");
    EXPECT_EQ(SHOWN(meas2str, Define(DataType::Density), false),
              "???; 10-1000Hz");  // the band of the overall value that it condenses
}

TEST(SensorTexts, TellTheSensor) {
    kovra::ACSensorParam ac;
    EXPECT_EQ(SHOWN(acsensor2str, ac), "100 mV / g; ICP on");
    ac.angle = 45;
    EXPECT_EQ(SHOWN(acsensor2str, ac), "100 mV / g; ICP on; 45°");
    const kovra::DCSensorParam dc = {.sensitivity = 7.874f, .offset = -2.5, .angle = 0, .unit = Unit::mm};
    EXPECT_EQ(SHOWN(dcsensor2str, dc), "7.874 mV / mm; -2.5 mV; 0°");

    using enum kovra::SensorFlags;
    ExpectShown({
        {SHOWN(sensorname2str, "ACC1", None), "ACC1"},
        {SHOWN(sensorname2str, "ACC1", B), "ACC1 B"},
        {SHOWN(sensorname2str, "ACC1", X), "ACC1 triax X"},
        {SHOWN(sensorname2str, "Triax7", Y), "Triax7 Y"},
        {SHOWN(sensorname2str, "ACC1", kovra::SensorFlags(6)), "ACC1"},
        {SHOWN(sensorname2str, "", X), "undef"},
        {SHOWN(sensorname2str, nullptr, None), "undef"},
        {SHOWN(sensorcaption2str, "", X), ""},
    });
}

}  // namespace
