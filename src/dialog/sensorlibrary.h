#pragma once

#include <string>

#include "base/paths.h"
#include "kovra/measure/sensors.h"

namespace dialog {

/// The sensors that the user has given names, for AC and DC inputs alike. They lie in a file, which every
/// change writes. The user is told of what goes wrong with it.
class SensorLibrary {
public:
    /// Answers what is wrong with the file, and has no sensors then. A missing file is nothing wrong.
    std::string Read(const std::string& file = base::paths::getSensorsJson());

    const std::map<std::string, kovra::CommonSensorParam>& Get() const { return m_list.sensors; }
    bool Has(const char* name) const { return Get().contains(name); }
    /// Exactly like this, as far as sensors of its kind go: one for DC inputs has no supply.
    template <class Sensor>
    bool Holds(const Sensor& sensor) const;

    /// Gives a sensor the properties that stand under its name. False when there are none, or when the user,
    /// who is asked before something changes, does not want them.
    template <class Sensor>
    bool LoadSensor(Sensor& sensor, bool ask) const;

    /// Asks before it changes a sensor of that name, which keeps what inputs of this kind don't have.
    template <class Sensor>
    void SaveSensor(const Sensor& sensor);
    void DeleteSensor(const std::string& name);

private:
    void Write();

    kovra::SensorsList m_list;
    bool m_unreadable = false;  // the file; it is kept beside the one that is written next
};

}  // namespace dialog
