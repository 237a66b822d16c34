#include "wrapper/texts/values.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <cstdlib>

#include "instrument/global.h"
#include "kovra/core/values.h"
#include "kovra/measure/sensors.h"
#include "text/strings.h"

namespace wrapper {

using kovra::Unit;
using text::formater;

namespace {

/// How double2str writes a number. Each text follows one of the rules below.
struct Rule {
    int precision;
    bool trim = true;
    bool tinyExponent = false;
    bool smallDigits = false;
};

constexpr Rule standard = {.precision = 3, .tinyExponent = true, .smallDigits = true};
constexpr Rule cursor = {.precision = 4, .tinyExponent = true, .smallDigits = true};
constexpr Rule setting = {.precision = 3};
constexpr Rule window = {.precision = 2};
constexpr Rule sensor = {.precision = 5};
constexpr Rule untrimmed = {.precision = 3, .trim = false};

bool Number(double value, const Rule& rule, formater& out) {
    return double2str(value, rule.precision, rule.trim, rule.tinyExponent, rule.smallDigits, out);
}

bool Decimals(double value, int decimals, bool trim, formater& out) {
    if (!std::isfinite(value)) return out.AddStr(UNDEF);
    const bool fits = out.Add("%.*f", std::max(decimals, 0), value);
    if (trim && decimals > 0) {
        out.TrimUnsafe('0');
        out.TrimUnsafe('.');
    }
    return fits;
}

constexpr double secondsPerMinute = 60;

}  // namespace

bool double2str(double value, int precision, bool trim, bool tinyExponent, bool smallDigits, formater& out) {
    const double magnitude = std::fabs(value);
    if (!std::isfinite(value) || kovra::IsUndefinedValue(magnitude)) return out.AddStr(UNDEF);
    if (magnitude < DBL_MIN) return out.AddStr("0");

    const int digits = std::max(precision, 1);
    const int exponent = static_cast<int>(std::floor(std::log10(magnitude)));
    const int decimals = digits - 1 - exponent;  // for so many significant digits

    if (exponent >= 7 || (exponent < -3 && tinyExponent)) {
        const int shown = 3 * static_cast<int>(std::floor(exponent / 3.0));
        Decimals(value / std::pow(10.0, shown), decimals + shown, trim, out);
        return out.Add("e%+03d", shown);
    }
    if (exponent < -3) return trim ? out.AddStr("0") : Decimals(value, digits, false, out);
    return Decimals(value, exponent >= -1 || smallDigits ? decimals : 3, trim, out);
}

bool double2str(double value, formater& out) {
    return Number(value, standard, out);
}

bool double2str(double value, int decimals, formater& out) {
    return decimals ? Decimals(value, decimals, false, out) : Number(value, untrimmed, out);
}

bool double2str(double value, const Unit& unit, formater& out) {
    return double2str(value, getUnitPrecision(unit), out);
}

bool double2str_fix(double value, const Unit& unit, formater& out) {
    return Decimals(value, getUnitPrecision(unit), false, out);
}

int getUnitPrecision(const Unit& unit) {
    if (unit == Unit::inch_in_sec) return 3;
    if (unit == Unit::g || unit == Unit::mil) return 2;
    if (unit == Unit::m_in_sec2 || unit == Unit::mm_in_sec || unit == Unit::micron) return 1;
    return 0;
}

bool int2str(int value, formater& out) {
    return out.Add("%d", value);
}

bool cursor2str(double value, formater& out) {
    return Number(value, cursor, out);
}

bool range2str(double value, formater& out) {
    return Number(value, standard, out);
}

bool AddSpace(formater& out) {
    return out.AddStr(out.Length() > 0 ? " " : "");
}

bool AddCommaSpace(formater& out) {
    return out.AddStr(out.Length() > 0 ? ", " : "");
}

bool AddDash(formater& out) {
    return out.AddStr("-");
}

bool unit2str(const Unit& unit, formater& out) {
    return out.AddStr(unit.GetTextW());
}

bool unitid2str(kovra::UnitIdEnum id, formater& out) {
    return out.AddStr(Unit::GetDefinitionById(id).ascii);
}

bool sensitivityunit2str(const Unit& unit, formater& out) {
    out.AddStr("mV / ");
    return unit2str(unit, out);
}

bool offsetunit2str(formater& out) {
    return out.AddStr("mV");
}

bool rev2str(double speed, formater& out) {
    if (!kovra::IsDefinedNotZero(speed)) return out.AddStr(UNDEF);
    return Number(speed * instrument::GetSpeedUnitCoef(), standard, out);
}

double str2rev(const char* text) {
    return std::strtod(text, nullptr) / instrument::GetSpeedUnitCoef();
}

bool freq2str(double frequency, formater& out) {
    return frequency == 0 ? out.AddStr(text::MeasDlg.FminNone) : freqnum2str(frequency, out);
}

bool freqnum2str(double frequency, formater& out) {
    return Number(frequency * instrument::GetFreqUnitCoef(), standard, out);
}

bool psfreq2str(double frequency, formater& out) {
    return frequency == 0 ? out.AddStr(text::MeasDlg.ResolutionSpeed) : freqnum2str(frequency, out);
}

double str2freq(const char* text) {
    return std::strtod(text, nullptr) / instrument::GetFreqUnitCoef();
}

bool phase2str(double degrees, formater& out) {
    if (!std::isfinite(degrees) || kovra::IsUndefinedValue(degrees)) return out.AddStr(UNDEF);
    return out.Add("%+.1f", instrument::recalcPhaseByRange(degrees));
}

bool channel2str(int channel, formater& out) {
    return int2str(channel + 1, out);
}

bool channels2str(const uint8_t* first, const uint8_t* second, formater& out) {
    if (first) channel2str(*first, out);
    if (second) {
        out.AddStr(",");
        channel2str(*second, out);
    }
    return out.AddStr("");
}

bool avg2str(uint32_t count, formater& out) {
    return count < 2 ? out.AddStr(text::MeasDlg.AvgOff) : out.Add("%u", count);
}

bool avgnum2str(uint32_t count, formater& out) {
    return out.Add("%u", std::max(count, 1u));
}

bool overlap2str(int percent, formater& out) {
    return out.Add("%d%%", percent);
}

bool orders2str(const kovra::OrdersParam& orders, formater& out) {
    return out.Add("%s1-%d", orders.half ? "1/2," : "", orders.highest);
}

bool specwindowshift2str(float ms, formater& out) {
    return Number(ms, window, out);
}

bool specwindowlength2str(float ms, formater& out) {
    return Number(ms, window, out);
}

bool reclength2str(float minutes, formater& out) {
    if (minutes == 0) return out.AddStr(text::Recorder.RequiredTimeManuallyStopped);
    return Number(minutes, setting, out);
}

bool reclengthsec2str(float minutes, formater& out) {
    return minutes == 0 ? reclength2str(minutes, out) : Number(minutes * secondsPerMinute, setting, out);
}

bool recpretrig2str(float minutes, formater& out) {
    return Number(minutes, setting, out);
}

bool recpretrigsec2str(float minutes, formater& out) {
    return Number(minutes * secondsPerMinute, setting, out);
}

bool sensitivity2str(double sensitivity, formater& out) {
    return Number(sensitivity, sensor, out);
}

bool angle2str(float degrees, formater& out) {
    if (!kovra::IsSensorAngleDefined(degrees)) return out.AddStr(text::SensorDlg.PositionUndef);
    return Number(degrees, setting, out);
}

bool angle2str_short(float degrees, formater& out) {
    return kovra::IsSensorAngleDefined(degrees) ? angle2str(degrees, out) : out.AddStr(UNDEF);
}

bool settling2str(uint32_t seconds, formater& out) {
    return out.Add("%u", seconds);
}

bool pretrig2str(int percent, formater& out) {
    return int2str(percent, out);
}

bool thchannel2str(int channel, formater& out) {
    return channel2str(channel, out);
}

bool amplthlevel2str(float level, formater& out) {
    return Number(level, standard, out);
}

bool tachothlevel2str(float level, formater& out) {
    return Number(level, standard, out);
}

bool rotormass2str(double mass, formater& out) {
    return mass < DBL_MIN ? out.AddStr(UNDEF) : Number(mass, standard, out);
}

bool rotorradius2str(double radius, formater& out) {
    return radius < DBL_MIN ? out.AddStr(UNDEF) : Number(radius, standard, out);
}

bool rotorradius22str(double radius, formater& out) {
    return radius < DBL_MIN ? out.AddStr(text::Balancer.asplane1) : Number(radius, standard, out);
}

bool rotorspeed2str(double speed, formater& out) {
    return speed == 0 ? out.AddStr(text::Balancer.sameasbalancingspeed) : Number(speed, standard, out);
}

bool qualitygrade2str(double grade, formater& out) {
    if (grade < DBL_MIN || !kovra::IsDefinedValue(grade)) return out.AddStr(UNDEF);
    out.AddStr("G ");
    return Number(grade, standard, out);
}

bool quality2str(double quality, formater& out) {
    return Number(quality, standard, out);
}

}  // namespace wrapper
