#pragma once

#include <cstdint>
#include <string>

#include "kovra/core/unit.h"
#include "kovra/measure/speclines.h"
#include "text/formater.h"

// Numbers and physical values as the instrument shows them. The functions that end in 2str append to the
// caller's text and answer whether the whole text still fits. Frequencies and speeds come in Hz and are shown
// in the units of the global settings.
namespace wrapper {

inline constinit const std::string UNKNOWN = "???";  // for what is no value of its enumeration
inline constinit const std::string UNDEF = "-";      // for a number that is not set

// --- Numbers ---

/// The rule that nearly all numbers follow: `precision` significant digits, and exponents in steps of three
/// from ten million on. `trim` takes zeros at the end away. Numbers below 0.1 have three decimals, unless
/// `smallDigits` keeps their significant digits. Numbers below 0.001 get an exponent with `tinyExponent`;
/// without it, `trim` makes them 0.
bool double2str(double value, int precision, bool trim, bool tinyExponent, bool smallDigits,
                text::formater& out);
bool double2str(double value, text::formater& out);                // three significant digits, trimmed
bool double2str(double value, int decimals, text::formater& out);  // 0 stands for three significant digits
/// Writes a number with as many decimals as getUnitPrecision says, or with three significant digits for 0.
bool double2str(double value, const kovra::Unit& unit, text::formater& out);
/// Writes a number with as many decimals as getUnitPrecision says, without any for 0.
bool double2str_fix(double value, const kovra::Unit& unit, text::formater& out);
int getUnitPrecision(const kovra::Unit& unit);  // decimals of a vibration in this unit, 0 for other units

bool int2str(int value, text::formater& out);
bool cursor2str(double value, text::formater& out);
bool range2str(double value, text::formater& out);

// --- Between other texts ---

bool AddSpace(text::formater& out);       // nothing at the beginning of the text
bool AddCommaSpace(text::formater& out);  // nothing at the beginning of the text
bool AddDash(text::formater& out);

// --- Units ---

bool unit2str(const kovra::Unit& unit, text::formater& out);
bool unitid2str(kovra::UnitIdEnum id, text::formater& out);
bool sensitivityunit2str(const kovra::Unit& unit, text::formater& out);
bool offsetunit2str(text::formater& out);

// --- Speeds, frequencies and angles ---

bool rev2str(double speed, text::formater& out);
double str2rev(const char* text);
bool freq2str(double frequency, text::formater& out);     // 0 reads as none
bool freqnum2str(double frequency, text::formater& out);  // 0 reads as a number
bool psfreq2str(double frequency, text::formater& out);   // 0 reads as the speed
double str2freq(const char* text);
bool phase2str(double degrees, text::formater& out);

// --- Measurement definitions; channels count from 0 ---

bool channel2str(int channel, text::formater& out);
bool channels2str(const uint8_t* first, const uint8_t* second, text::formater& out);  // null for none
bool avg2str(uint32_t count, text::formater& out);
bool avgnum2str(uint32_t count, text::formater& out);
bool overlap2str(int percent, text::formater& out);
bool orders2str(const kovra::OrdersParam& orders, text::formater& out);
bool specwindowshift2str(float ms, text::formater& out);
bool specwindowlength2str(float ms, text::formater& out);

// --- Recordings; lengths in minutes ---

bool reclength2str(float minutes, text::formater& out);
bool reclengthsec2str(float minutes, text::formater& out);  // shown in seconds
bool recpretrig2str(float minutes, text::formater& out);
bool recpretrigsec2str(float minutes, text::formater& out);  // shown in seconds

// --- Sensors and triggers ---

bool sensitivity2str(double sensitivity, text::formater& out);
bool angle2str(float degrees, text::formater& out);
bool angle2str_short(float degrees, text::formater& out);  // "-" for an angle that is not set
bool settling2str(uint32_t seconds, text::formater& out);
bool pretrig2str(int percent, text::formater& out);
bool thchannel2str(int channel, text::formater& out);
bool amplthlevel2str(float level, text::formater& out);
bool tachothlevel2str(float level, text::formater& out);

// --- The balancer's rotor; values come in the unit that is shown ---

bool rotormass2str(double mass, text::formater& out);
bool rotorradius2str(double radius, text::formater& out);
bool rotorradius22str(double radius, text::formater& out);  // for the second plane: 0 reads "as plane 1"
bool rotorspeed2str(double speed, text::formater& out);
bool qualitygrade2str(double grade, text::formater& out);
bool quality2str(double quality, text::formater& out);

}  // namespace wrapper
