#pragma once

#include <vector>

#include "engine/meas.h"
#include "engine/speed.h"
#include "kovra/measure/datacelltypeparam.h"
#include "kovra/project/interface.h"

// Which speed of the machine the measurements of a place go by, the first that there is:
//
// 1. The tacho's. Once it has given a speed in a run, its 0 is a standstill.
// 2. For a machine with a variable speed: the one that was detected or typed. Then 3 and 4 don't count.
// 3. The place's own. Only the condition diagnosis and the limits go by it.
// 4. When there is a condition diagnosis: the one that is detected or typed at each start.
//
// The VESKO and meter screens know the first and the last.

/// Finds the running speed of a machine without a tacho: measures a spectrum and lets the user choose among
/// its strongest lines, or type the speed in.
///
///     if (speeddetection::start(params, speed) && engine::Engine::getInstance()) ...
///     if (speeddetection::isRunning()) speeddetection::process(speed);  // when the engine has ended
namespace wrapper::speeddetection {

// The machine of the current screen: how its speed is found, and the speed that was found.
inline kovra::VariableSpeed variableSpeedType = kovra::variableSpeed_None;
inline engine::Speed variableSpeedVal;

/// The user may leave the speed undefined. To be set before speedEntry; start sets it by the definitions.
inline bool enableUnknown = true;

/// Starts the measurement that finds the speed, on a channel that one of the definitions uses. When none can
/// run, the user is told why and asked for the speed. False when there is neither an engine nor a speed.
bool start(const std::vector<kovra::DataCellTypeParam>& params, engine::Speed& speed);

/// For the user who stops the detection: process then asks for no speed, even if the engine has ended before.
void cancel();

/// Gives up a detection that is running. Whoever has started it calls this when he goes, for whatever reason.
void stop();

bool isRunning();   // from start to process
bool isMeasured();  // the spectrum is there; after the engine has ended

/// Lets the user choose, after the engine has ended. False without a speed.
bool process(engine::Speed& speed);

/// Asks for the speed.
bool speedEntry(engine::Speed& speed);

}  // namespace wrapper::speeddetection
