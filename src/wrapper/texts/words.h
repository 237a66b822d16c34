#pragma once

#include <cstdint>
#include <string>

#include "instrument/global.h"
#include "instrument/modules.h"
#include "kovra/core/ret.h"
#include "kovra/measure/enums.h"
#include "kovra/measure/meastemplate.h"
#include "kovra/measure/ranges.h"
#include "kovra/project/balancerrecords.h"
#include "text/formater.h"

// The choices of the settings, in the language of the user. What is no choice reads "???".
namespace wrapper {

// --- Measurement definitions ---

bool meastype2str(kovra::DataType type, text::formater& out);
bool manualentry2str(kovra::RXC_Subtype subtype, text::formater& out);
bool detect2str(kovra::DetectTypes type, text::formater& out);
bool dorndetect2str(kovra::DornDetectType type, text::formater& out);
bool valuetype2str(kovra::ValueTypes type, text::formater& out);  // undefined: that of the global settings
bool specwindow2str(kovra::SpecWindows window, text::formater& out);
bool specAvgType2str(kovra::SpecAveragingTypes type, text::formater& out);
bool specAvgTypeEx2str(kovra::SpecAveragingTypesEx type, text::formater& out);
bool statAvgType2str(kovra::StatAveragingTypes type, text::formater& out);
bool statAvgType2str(uint32_t type, text::formater& out);
bool resolutionbyspeed2str(uint32_t revolutions, text::formater& out);
bool resolutionbyfreq2str(uint32_t revolutions, text::formater& out);
bool resolutionbyindex2str(uint8_t index, text::formater& out);  // see kovra::GetApsSpeedLineByIndex
bool rectrig2str(kovra::RXC_RecorderTrigger trigger, text::formater& out);
bool alarms2str(kovra::Alarms alarms, text::formater& out);

std::string subtype2str(kovra::RXC_Subtype subtype);  // the name of a factory template
std::string measTemplate2str(const kovra::MeasTemplate& measTemplate);

// --- Graphs ---

bool scale2str(kovra::GraphScale scale, text::formater& out);
bool metric2str(kovra::AxeMetrics metric, text::formater& out);
bool cursortime2str(kovra::GraphTimeCursor cursor, text::formater& out);
bool cursorspec2str(kovra::GraphSpecCursor cursor, text::formater& out);
bool orbitview2str(kovra::GraphViewOrbit view, text::formater& out);
bool graphlines2str(kovra::GraphLines lines, text::formater& out);

// --- Triggers and inputs; channels count from 0 ---

bool retrig2str(kovra::TrigModeEnum mode, text::formater& out);
bool runupmode2str(kovra::RunupModeEnum mode, text::formater& out);
bool trig2str(kovra::TrigEnum source, text::formater& out);
bool edge2str(kovra::Edges edge, text::formater& out);
bool gap2str(int channel, text::formater& out);  // the DC channel that measures an AC sensor's gap
bool ac2str(uint32_t channel, text::formater& out);
bool dc2str(uint32_t channel, text::formater& out);
bool tacho2str(uint32_t channel, text::formater& out);  // there is one only, without a number

// --- The instrument ---

bool yesno2str(bool value, text::formater& out);
bool onoff2str(bool value, text::formater& out);
bool im2str(kovra::ImperialMetric system, text::formater& out);
bool background2str(instrument::Backgrounds background, text::formater& out);
bool phaserange2str(instrument::PhaseRanges range, text::formater& out);
bool dateformat2str(text::DateFormats format, text::formater& out);
bool anglescounting2str(bool againstRotation, text::formater& out);
bool sleep2str(int minutes, text::formater& out);  // until the instrument switches itself off
bool language2str(const std::string& language, text::formater& out);
bool strobosource2str(instrument::StroboSources source, text::formater& out);
const std::string& modul2str(instrument::Modules module);

// --- The balancer; planes and points count from 0 ---

bool balplanes2str(int count, text::formater& out);
bool balmachine2str(kovra::BalancerMachine machine, text::formater& out);
bool ballook2str(kovra::BalancerLook look, text::formater& out);
bool balrotation2str(kovra::BalancerRotation rotation, text::formater& out);
bool balmode2str(kovra::BalancerStopMode mode, text::formater& out);
bool balangles2str(bool againstRotation, text::formater& out);  // how angles count
bool balweights2str(bool remove, text::formater& out);
bool balblades2str(uint8_t count, text::formater& out);
bool balcomponents2str(uint8_t count, text::formater& out);  // for the second plane: 0 reads "as plane 1"
bool balPlane2str(int plane, text::formater& out);
bool balPoint2str(int point, text::formater& out);

// --- Errors ---

bool errortype2str(pelta::Errors error, text::formater& out);  // nothing for what is no error
bool interfaceerror2str(kovra::Ret code, text::formater& out);
bool syserror2str(const char* text, text::formater& out);  // with errno behind it

// Why something failed. To be asked right after it, while errno still tells.

/// A full disk or a name that is too long, which the user can do something about; empty for all else.
std::string GetCurableReason();
/// The curable reason, else the system's own words.
std::string GetSystemReason();
/// The curable reason where the system is to blame, else the text of the code.
std::string GetReason(kovra::Ret code);

}  // namespace wrapper
