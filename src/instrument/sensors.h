#pragma once

#include <array>
#include <vector>

#include "base/eqflags.h"
#include "kovra/project/measplaceparam.h"

// The sensors on the instrument's inputs, and when its measurements start. New measuring places and every
// measurement take them from here. Channels count from 0. The setters keep what they are given in the
// configuration file; all of it is for the GUI thread.
namespace instrument {

/// The measuring place that new ones are made from. It has four AC and four DC sensors, of which the
/// instrument uses as many as it has inputs.
kovra::MeasPlaceParam& GetMp();

int GetAcCnt();
int GetDcCnt();
int GetTachoCnt();

// Null for a channel that the instrument doesn't have.
kovra::ACSensorParam* GetAc(int channel);
kovra::DCSensorParam* GetDc(int channel);
kovra::TachoSensorParam* GetTacho();
kovra::TriggerParam* GetTrig();

std::vector<kovra::ACSensorParam> GetAcs();
std::vector<kovra::DCSensorParam> GetDcs();
std::vector<kovra::TachoSensorParam> GetTachos();

void SetAc(int channel, const kovra::ACSensorParam& sensor);
void SetDc(int channel, const kovra::DCSensorParam& sensor);
void SetTacho(const kovra::TachoSensorParam& sensor);
void SetTrig(const kovra::TriggerParam& trigger);

// These serve a dialog that edits the sensors of all channels as one. The flag of a property has the number
// that the property has in pelta::ParamsAc or pelta::ParamsDc.

void GetAcEq(base::EqFlags& flags);  // which properties all channels share
void GetDcEq(base::EqFlags& flags);
void SetAllAc(const kovra::ACSensorParam& sensor, const base::EqFlags& flags);  // only what was entered
void SetAllDc(const kovra::DCSensorParam& sensor, const base::EqFlags& flags);

/// Lends an AC channel to a module that brings a sensor of its own. Meanwhile the configuration file keeps
/// the user's sensor, whatever is set; at the end the channel has it again.
class LentAc {
public:
    explicit LentAc(int channel);
    ~LentAc();
    LentAc(const LentAc&) = delete;
    LentAc& operator=(const LentAc&) = delete;

private:
    const int m_channel;
    const kovra::ACSensorParam m_sensor;  // the sensor that the user has set
};

/// Tells for each channel whether its sensor has been compared with that of a measuring place.
using SensorChecks = std::array<bool, 4>;
SensorChecks& GetAcChecks();
SensorChecks& GetDcChecks();

/// Forgets which axes of the sensors the inputs carry, and that the sensors were compared. All else stays.
void resetSensorsNames();

uint32_t GetSettlingProlongation();  // s, added to the settling time of each measurement
void SetSettlingProlongation(uint32_t seconds);

/// Lets the board supply the sensors while nothing measures.
void setupHw();

}  // namespace instrument
