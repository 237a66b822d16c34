#pragma once

#include <cstdint>
#include <cstdio>
#include <list>
#include <map>
#include <set>
#include <string>
#include <utility>

namespace base {

/// An INI file in memory. Nothing is trimmed: names, keys and values are what stands in the file.
///
/// A getter leaves its target as it is when the key is missing, so a caller fills a record with its defaults
/// and then lets the file speak. A section that is asked for is created when it is missing.
class Config {
public:
    struct Section {
        std::string name;
        std::map<std::string, std::string> values;
    };

    Config() = default;
    Config(const Config&) = delete;
    Config& operator=(const Config&) = delete;

    /// False, and nothing is held, when the file cannot be opened or read to its end.
    bool Read(const std::string& path);
    bool Read(std::FILE* file);

    /// Replaces the file. When this fails, the file has either the old content or the new.
    bool Write(const std::string& path) const;
    bool Write(std::FILE* file) const;

    /// Whether any section that holds values here exists in `other`, too.
    bool SharesSection(const Config& other) const;

    Section& GetSection(const std::string& name);
    void AddSection(const std::string& name);
    const char* GetValue(const std::string& section, const std::string& key);  // null: the key is missing

    // The getters of numbers answer how many items were read; -1 for an empty value, -2 for a missing key.

    [[gnu::format(scanf, 4, 5)]] int GetFmt(const std::string& section, const std::string& key,
                                            const char* format, ...);
    int GetBool(const std::string& section, const std::string& key, bool& target);
    int GetInt(const std::string& section, const std::string& key, int32_t& target);
    int GetUint(const std::string& section, const std::string& key, uint32_t& target);
    int GetUchar(const std::string& section, const std::string& key, uint8_t& target);

    // A value that is no number gives FLT_MAX or DBL_MAX.
    int GetFloat(const std::string& section, const std::string& key, float& target);
    int GetDouble(const std::string& section, const std::string& key, double& target);

    /// Section and key of each number that was asked for, whether the file had it or not.
    const std::set<std::pair<std::string, std::string>>& GetNumberKeys() const { return m_numberKeys; }

    void GetStr(const std::string& section, const std::string& key, std::string& target);
    /// A value longer than capacity - 2 counts as missing.
    void GetStr(const std::string& section, const std::string& key, char* target, int capacity);

    void SetValue(const std::string& section, const std::string& key, const std::string& value);
    [[gnu::format(printf, 4, 5)]] bool SetFmt(const std::string& section, const std::string& key,
                                              const char* format, ...);
    void SetBool(const std::string& section, const std::string& key, bool value);
    void SetInt(const std::string& section, const std::string& key, int32_t value);
    void SetUint(const std::string& section, const std::string& key, uint32_t value);
    void SetUchar(const std::string& section, const std::string& key, uint8_t value);
    void SetFloat(const std::string& section, const std::string& key, float value);
    void SetDouble(const std::string& section, const std::string& key, double value);
    void SetStr(const std::string& section, const std::string& key, const std::string& value);

    // Several sections can have the same name: these functions act on all of them.

    void EraseElement(const std::string& section, const std::string& key);
    void ClearSection(const std::string& name);  // the empty section stays in its place
    void RemoveSection(const std::string& name);
    void Clear();

private:
    std::string Text() const;

    std::list<Section> m_sections;  // in the order in which they were added
    std::set<std::pair<std::string, std::string>> m_numberKeys;
};

}  // namespace base
