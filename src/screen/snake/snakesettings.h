#pragma once

#include <json/value.h>
#include <string>
#include <vector>

#include "screen/snake/param.h"
#include "screen/snake/snake.h"
#include "text/strings.h"

// What the snake game keeps: its settings and the best players.
namespace screen {

class Snake::Speed : public param::IntParam {
public:
    using IntParam::IsValidValue;

    Speed() : IntParam(normal) {}

    std::string Name() const override { return text::Snake.Speed; }
    std::vector<std::unique_ptr<Param>> Menu() const override;
    bool EnablesUserEntry() const override { return false; }
    bool IsValidValue(const int& value) const override { return value >= 1 && value <= 8; }
    std::unique_ptr<Param> Clone() const override { return std::make_unique<Speed>(*this); }
    std::string Tag() const override { return "Speed"; }
    void FromJson(const Json::Value& json) override;

private:
    static constexpr int normal = 4;
};

class Snake::Maze : public param::EnumParam {
public:
    using EnumParam::IsValidValue;

    std::string Name() const override { return text::Snake.Maze; }
    std::vector<std::unique_ptr<Param>> Menu() const override;
    bool EnablesUserEntry() const override { return false; }
    bool IsValidValue(const int& value) const override { return value >= 0 && value < int(_tags.size()); }
    std::string ToString() const override;
    std::unique_ptr<Param> Clone() const override { return std::make_unique<Maze>(*this); }
    std::string Tag() const override { return "Maze"; }
    const std::vector<std::string>& GetValuesStrings() const override { return _tags; }

private:
    static const std::vector<std::string> _tags;
};

/// How everything looks: a folder of pictures, which ships with the program or lies on the flash disk.
class Snake::Skin : public param::Param {
public:
    explicit Skin(std::string name = _factorySkins[0], bool user = false)
        : m_user(user), m_name(std::move(name)) {}

    std::string Name() const override { return text::Snake.Skin; }
    std::vector<std::unique_ptr<Param>> Menu() const override;
    bool EnablesUserEntry() const override { return false; }
    bool IsValidValue(const Param* other) const override { return dynamic_cast<const Skin*>(other); }
    int GetEditType() const override { return param::NoEdit; }
    bool IsEq(const Param* other) const override;
    std::string ToString() const override;
    void FromString(const std::string& text) override { m_name = text; }
    std::unique_ptr<Param> Clone() const override { return std::make_unique<Skin>(*this); }
    void Assign(const Param* other) override;
    std::string Tag() const override { return "Skin"; }
    void FromJson(const Json::Value& json) override;
    Json::Value ToJson() const override;
    std::string ToCfgString() const override { return (m_user ? "user/" : "factory/") + m_name; }

    /// The folder of the pictures. For a skin on the flash disk this waits for the disk, and throws when it
    /// doesn't come.
    std::string GetFolder() const;

private:
    static const std::vector<std::string> _factorySkins;

    bool m_user;  // the skin lies on the flash disk
    std::string m_name;
};

class Snake::Settings : public param::Structure {
public:
    using Structure::AllParams;

    std::string Name() const override { return "Settings"; }
    std::unique_ptr<Param> Clone() const override { return std::make_unique<Settings>(*this); }
    std::string Tag() const override { return "Settings"; }
    std::vector<const Param*> AllParams() const override { return {&m_speed, &m_maze, &m_skin}; }

    // Load and Save show the user what fails. What cannot be read keeps its default.
    void Load();
    void Save() const;

    Speed m_speed;
    Maze m_maze;
    Skin m_skin;
};

/// The best players with these settings. One file holds the tables for all skins, mazes and speeds.
class Snake::HighScore {
public:
    struct Record {
        std::string name;
        int score = 0;
    };

    explicit HighScore(const Settings& settings);

    // Load and Add show the user what fails.
    void Load();
    void Add(const Record& record);

    bool IsGood(int score) const { return score > 0 && FindPlace(score) < places; }
    const std::vector<Record>& GetRecords() const { return m_records; }  // the best first

private:
    static constexpr size_t places = 5;

    size_t FindPlace(int score) const;
    void Save();

    const std::vector<std::string> m_keys;  // the way to the table, from the outermost object of the file on
    Json::Value m_file{Json::objectValue};
    bool m_isDamaged = false;  // the file cannot be read
    std::vector<Record> m_records;
};

/// A file of the game that all skins share.
std::string GetSnakeFile(const std::string& name);

}  // namespace screen
