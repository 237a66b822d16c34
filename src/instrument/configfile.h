#pragma once

#include <string>

#include "base/config.h"
#include "instrument/global.h"
#include "instrument/modules.h"
#include "kovra/core/string.h"
#include "kovra/measure/triggerparam.h"

// The file that keeps the settings. Only the files of this folder use it.
namespace instrument {

/// What stands in the file, with all changes since it was read.
extern base::Config cfg;

void ReadConfig();
void WriteConfig();  // does nothing for a file that is there but could not be read

// Steps of the start: each loads its sections and saves them back, which adds missing keys to the file and
// replaces nonsense in it.
void InitSensors();
void InitGlobal();
void InitModules();

// Load single sections from `cfg`, and save them to it.
void LoadSensors();
void SaveSensors();
void SaveStrobo(const StroboSettings& settings);
void SaveVesko(const kovra::VeskoParam& settings);
void SaveUltrasound(const UltrasoundSettings& settings, const kovra::ACSensorParam& sensor);

/// A section that a record is loaded from, or saved to.
class Section {
public:
    Section(std::string name, bool save) : m_name(std::move(name)), m_save(save) {}

    // A missing key leaves the field as it is, and so does a value that is empty or nonsense where a number
    // belongs. A real number that is not set is saved as empty.

    void Key(const char* key, bool& value) const;
    void Key(const char* key, int32_t& value) const;
    void Key(const char* key, uint32_t& value) const;
    void Key(const char* key, uint8_t& value) const;
    void Key(const char* key, float& value) const;
    void Key(const char* key, double& value) const;
    void Key(const char* key, std::string& value) const;
    void Key(const char* key, kovra::Unit& value) const;  // a unit is saved as JSON

    /// A text that is too long leaves the field as it is.
    template <size_t size>
    void Key(const char* key, char (&value)[size]) const {
        std::string text = value;
        Key(key, text);
        if (text.size() < size) kovra::copy_string(value, size, text.c_str());
    }

    /// A choice; what is beyond the last one is read as the first.
    template <class Choice>
    void Key(const char* key, Choice& value, Choice last) const {
        auto number = static_cast<uint32_t>(value);
        Key(key, number);
        if (!m_save) value = number > static_cast<uint32_t>(last) ? Choice{} : static_cast<Choice>(number);
    }

private:
    template <class T>
    using Get = int (base::Config::*)(const std::string& section, const std::string& key, T& target);
    template <class T>
    using Set = void (base::Config::*)(const std::string& section, const std::string& key, T value);

    template <class T>
    void Exchange(const char* key, T& value, Get<T> get, Set<T> set) const;

    std::string m_name;
    bool m_save;
};

// The keys of each record.
void Keys(const Section& section, GlobalSettings& settings);
void Keys(const Section& section, kovra::ACSensorParam& sensor);
void Keys(const Section& section, kovra::DCSensorParam& sensor);
void Keys(const Section& section, kovra::TachoSensorParam& sensor);
void Keys(const Section& section, kovra::TriggerParam& trigger);
void Keys(const Section& section, kovra::BalancerHead& head);
void Keys(const Section& section, kovra::VeskoParam& settings);
void Keys(const Section& section, StroboSettings& settings);
void Keys(const Section& section, UltrasoundSettings& settings);

template <class Record>
void Load(const std::string& section, Record& record) {
    Keys(Section(section, false), record);
}

template <class Record>
void Save(const std::string& section, Record record) {
    Keys(Section(section, true), record);
}

template <class Record>
void LoadAndSave(const std::string& section, Record& record) {
    Load(section, record);
    Save(section, record);
}

/// The path of the profile, which is another file of settings. The configuration file keeps this path, so
/// instrument::init must have run before.
namespace configuration {

using instrument::cfg;  // with a copy of its own, saving would undo what others have changed
extern std::string profilepath;
void load();
void save();
void setdef();  // sets the path of a file in the data folder

}  // namespace configuration

/// Settings in a file that the caller chooses.
namespace profile {

inline base::Config cfg;
inline bool load(const std::string& path) {
    return cfg.Read(path);
}
inline bool save(const std::string& path) {
    return cfg.Write(path);
}

}  // namespace profile

}  // namespace instrument
