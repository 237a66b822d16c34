#pragma once

#include <string>

#include "kovra/measure/kindparams.h"
#include "kovra/measure/meastemplate.h"
#include "kovra/measure/ranges.h"
#include "kovra/measure/sensors.h"
#include "kovra/project/balancerrecords.h"

// What single modules keep in the configuration file, and the measurement templates. A module loads its
// settings when it opens and works with its own copy. All of it is for the GUI thread.
namespace instrument {

// Balancer.

/// What new balancing jobs start from: the defaults with the units of the last one.
kovra::BalancerHead GetBalancerHead();
void SetBalancerHead(const kovra::BalancerHead& head);  // keeps only the units

// Stroboscope.

enum class StroboSources : uint32_t { User = 0, Tacho = 1 };

struct StroboSettings {
    static const StroboSettings def;

    StroboSources source = StroboSources::User;
    double rpm = 1500;
};
inline constexpr StroboSettings StroboSettings::def{};

enum class StroboParams : int32_t { Source = 0 };

void LoadStrobo(StroboSettings& settings);
void SetStrobo(const StroboSettings& settings);
bool CheckStrobo(const StroboSettings& settings, pelta::ErrorList& list);
pelta::ErrorList RepairStrobo(StroboSettings& settings);  // answers the errors

// Machine diagnosis.

void LoadVesko(kovra::VeskoParam& settings);
void SetVesko(const kovra::VeskoParam& settings);

// Ultrasound.

/// The scale on which the level is shown, in dB.
struct UltrasoundSettings {
    int32_t scaleMin = 0;
    int32_t scaleMax = 120;
};

enum class UltrasoundParams : int32_t { ScaleMin = 0, ScaleMax = 1 };

void LoadUltrasound(UltrasoundSettings& settings, kovra::ACSensorParam& sensor);
void SetUltrasound(const UltrasoundSettings& settings, const kovra::ACSensorParam& sensor);

// Information.

/// The digits, 0 to 3, that open the development page of the information screen. They are changed in the file
/// only, by hand.
std::string GetAccessCode();

// Measurement templates.

/// The templates of the templates file or, without it, the program's own. The file is read at the first call.
const kovra::MeasTemplates& GetMeasTemplates();
void InitMeasTemplates();  // reads the templates file again

}  // namespace instrument
