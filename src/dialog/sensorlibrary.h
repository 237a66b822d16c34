#pragma once

#include <string>

#include "base/paths.h"
#include "kovra/measure/sensors.h"

namespace dialog {

/// The sensors that the user has given names, for AC and DC inputs alike. They lie in a file, which every
/// change writes. The user is told when that fails.
class SensorLibrary {
public:
    /// Answers what is wrong with the file, and has no sensors then. A missing file is nothing wrong.
    std::string Read(const std::string& file = base::paths::getSensorsJson());

    const std::map<std::string, kovra::CommonSensorParam>& Get() const { return m_list.sensors; }
    bool Has(const char* name) const { return Get().contains(name); }
    /// Whether the library has this very sensor. Only what its kind of input knows is compared: DC inputs
    /// have no supply.
    template <class Sensor>
    bool Holds(const Sensor& sensor) const;

    /// Gives a sensor the properties that stand under its name. False when there are none, or when the user
    /// does not want them: with `ask` he is asked before something changes.
    template <class Sensor>
    bool LoadSensor(Sensor& sensor, bool ask) const;

    /// Asks before it replaces a sensor of the same name. What only the other kind of input has stays as it
    /// was: the offset of DC inputs, or the supply of AC inputs.
    template <class Sensor>
    void SaveSensor(const Sensor& sensor);
    void DeleteSensor(const std::string& name);

private:
    void Write();

    kovra::SensorsList m_list;
    bool m_unreadable = false;  // the file can't be read: the next writing keeps it as ".bad"
};

}  // namespace dialog
