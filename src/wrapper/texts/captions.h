#pragma once

#include <string>

#include "instrument/global.h"
#include "instrument/modules.h"
#include "kovra/measure/ids.h"
#include "text/formater.h"

// What the rows of the dialogs are called.
namespace wrapper {

// --- Settings, with their unit; the lines of validation errors begin with them ---

bool measparam2str(pelta::ParamsMeas param, text::formater& out);
bool veskoparam2str(pelta::ParamsMeas param, text::formater& out);
bool gpparam2str(pelta::ParamsGp param, text::formater& out);
bool acparam2str(pelta::ParamsAc param, text::formater& out);
bool dcparam2str(pelta::ParamsDc param, text::formater& out);
bool tachoparam2str(pelta::ParamsTacho param, text::formater& out);
bool triggerparam2str(pelta::ParamsTrigger param, text::formater& out);
bool globalparam2str(instrument::GlobalParams param, text::formater& out);
bool stroboparam2str(instrument::StroboParams param, text::formater& out);
bool ultrasoundparam2str(instrument::UltrasoundParams param, text::formater& out);
bool balparam2str(pelta::ParamsBalancer param, text::formater& out);
bool balparamunits2str(pelta::ParamsBalancerUnits param, text::formater& out);
bool rotorparam2str(pelta::ParamsRotor param, text::formater& out);

// --- Others: "name 2 [mm/s RMS]"; the number is left out when it is 0 ---

bool caption2str(const std::string& name, int number, text::formater& out);
bool caption2str(const std::string& name, int number, const std::string& unit, text::formater& out);
bool caption2str(const std::string& name, int number, const kovra::Unit& unit, text::formater& out);
bool caption2str(const std::string& name, int number, const kovra::Unit& unit, const kovra::ValueTypes& type,
                 text::formater& out);

/// A level in the unit of the sensor on an AC channel: "name [g]".
bool levelcaption2str(const std::string& name, int channel, text::formater& out);

/// The influence of a plane on a measuring point, as "name12" when there is more than one plane. Planes and
/// points count from 0.
bool dfcaption2str(const std::string& name, int plane, int point, int planes, text::formater& out);
bool dfcaption2str(const std::string& name, int plane, int point, int planes, const std::string& unit,
                   text::formater& out);

}  // namespace wrapper
