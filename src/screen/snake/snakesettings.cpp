#include "screen/snake/snakesettings.h"

#include <algorithm>
#include <cstdio>

#include "base/exception.h"
#include "base/paths.h"
#include "kovra/core/filesystem.h"
#include "kovra/core/json.h"
#include "storage/storage.h"
#include "wrapper/files/fileutils.h"
#include "wrapper/texts/exceptions.h"

namespace screen {

using param::Param;

namespace {

std::string BinDir() {
    return base::paths::bindir + "/had";
}
std::string BinSkinDir() {
    return BinDir() + "/skin";
}
std::string FlashSkinDir(const std::string& storage) {
    return storage + "/had/skin";
}
std::string DataDir() {
    return base::paths::datadir + "/had";
}
std::string CfgPath() {
    return DataDir() + "/settings.json";
}
std::string ScorePath() {
    return DataDir() + "/score.json";
}

/// Reads a JSON object. A missing file gives an empty one.
void Read(const std::string& path, Json::Value& object) {
    kovra::JsonReaderEx reader;
    Json::Value json(Json::objectValue);
    const kovra::Ret code = reader.Read(path, json, false);
    if (!reader.GetMessage().empty()) throw base::Exception(reader.GetMessage());
    wrapper::CheckRet(code);
    if (!json.isObject()) wrapper::CheckRet(kovra::Ret::CompatibilityError);
    object.swap(json);
}

void Write(const std::string& path, const Json::Value& object) {
    wrapper::create_dir_inoexist(DataDir());  // without the folder the writing fails
    wrapper::CheckRet(kovra::JsonWriterEx().Write(path, object));
}

/// Makes a parameter for each value from `first` to `last`.
template <class T>
std::vector<std::unique_ptr<Param>> Enumerate(int first, int last) {
    std::vector<std::unique_ptr<Param>> menu;
    for (int value = first; value <= last; value++) {
        auto param = std::make_unique<T>();
        param->m_value = value;
        menu.push_back(std::move(param));
    }
    return menu;
}

}  // namespace

std::string GetSnakeFile(const std::string& name) {
    return BinDir() + "/" + name;
}

// --- Speed and maze ---

std::vector<std::unique_ptr<Param>> Snake::Speed::Menu() const {
    return Enumerate<Speed>(1, 8);
}

void Snake::Speed::FromJson(const Json::Value& json) {
    IntParam::FromJson(json);
    if (!IsValidValue(m_value)) m_value = normal;
}

const std::vector<std::string> Snake::Maze::_tags = {"no maze", "box",  "tunnel", "corners",
                                                     "spiral",  "room", "cross",  "fences"};

std::vector<std::unique_ptr<Param>> Snake::Maze::Menu() const {
    return Enumerate<Maze>(0, _tags.size() - 1);
}

std::string Snake::Maze::ToString() const {
    const auto& text = text::Snake;
    const std::string* names[] = {&text.MazeNoMaze, &text.MazeBox,  &text.MazeTunnel, &text.MazeCorners,
                                  &text.MazeSpiral, &text.MazeRoom, &text.MazeCross,  &text.MazeFences};
    return IsValidValue(m_value) ? *names[m_value] : "???";
}

// --- Skins ---

const std::vector<std::string> Snake::Skin::_factorySkins = {"had", "train", "blocks"};

std::vector<std::unique_ptr<Param>> Snake::Skin::Menu() const {
    std::vector<std::unique_ptr<Param>> menu;
    for (const std::string& name : _factorySkins)
        menu.push_back(std::make_unique<Skin>(name));
    try {
        kovra::DirectoryIterator folder(FlashSkinDir(storage::GetPath()));
        while (folder.Next()) {
            if (folder.IsItemDirectory()) menu.push_back(std::make_unique<Skin>(folder.ItemName(), true));
        }
    } catch (const storage::ExceptionStorage&) {
        // Without the disk there are only the skins of the program.
    }
    return menu;
}

bool Snake::Skin::IsEq(const Param* other) const {
    const auto* skin = dynamic_cast<const Skin*>(other);
    return skin && skin->m_user == m_user && skin->m_name == m_name;
}

std::string Snake::Skin::ToString() const {
    const std::pair<const char*, const std::string*> names[] = {{"had", &text::Snake.SkinHad},
                                                                {"train", &text::Snake.SkinTrain},
                                                                {"blocks", &text::Snake.SkinBlocks}};
    for (const auto& [name, text] : names) {
        if (!m_user && m_name == name) return *text;
    }
    return m_name;
}

void Snake::Skin::Assign(const Param* other) {
    if (const auto* skin = dynamic_cast<const Skin*>(other)) *this = *skin;
}

void Snake::Skin::FromJson(const Json::Value& json) {
    if (!json.isObject()) return;
    Json::FromJson(json["user"], m_user);
    Json::FromJson(json["name"], m_name);
}

Json::Value Snake::Skin::ToJson() const {
    Json::Value json;
    json["user"] = m_user;
    json["name"] = m_name;
    return json;
}

std::string Snake::Skin::GetFolder() const {
    return (m_user ? FlashSkinDir(GetStorage()) : BinSkinDir()) + "/" + m_name;
}

// --- The settings together ---

void Snake::Settings::Load() try {
    Json::Value file(Json::objectValue);
    Read(CfgPath(), file);
    FromJson(file[Tag()]);
} catch (const std::exception& error) {
    wrapper::ShowException(text::Snake.ErrLoadingCfg, error);
}

void Snake::Settings::Save() const try {
    Json::Value file;
    file[Tag()] = ToJson();
    Write(CfgPath(), file);
} catch (const std::exception& error) {
    wrapper::ShowException(text::Snake.ErrSavingCfg, error);
}

// --- The best players ---

Snake::HighScore::HighScore(const Settings& settings)
    : m_keys{settings.m_skin.ToCfgString(), settings.m_maze.ToCfgString(), settings.m_speed.ToString()} {}

void Snake::HighScore::Load() try {
    m_isDamaged = true;
    Read(ScorePath(), m_file);
    m_isDamaged = false;

    const Json::Value* table = &m_file;
    for (const std::string& key : m_keys) {
        if (!table->isObject()) return;
        table = &std::as_const(*table)[key];
    }
    if (!table->isArray()) return;
    for (const Json::Value& element : *table) {
        Record record;
        if (!element.isObject() || !Json::FromJson(element["name"], record.name) || record.name.empty())
            continue;
        Json::FromJson(element["score"], record.score);
        m_records.push_back(record);
    }
    std::stable_sort(m_records.begin(), m_records.end(),
                     [](const Record& a, const Record& b) { return a.score > b.score; });
    m_records.resize(std::min(m_records.size(), places));
} catch (const std::exception& error) {
    wrapper::ShowException(text::Snake.ErrLoadingScore, error);
}

size_t Snake::HighScore::FindPlace(int score) const {
    return std::find_if(m_records.begin(), m_records.end(),
                        [score](const Record& record) { return record.score < score; }) -
           m_records.begin();
}

void Snake::HighScore::Add(const Record& record) {
    m_records.insert(m_records.begin() + FindPlace(record.score), record);
    m_records.resize(std::min(m_records.size(), places));
    try {
        Save();
    } catch (const std::exception& error) {
        wrapper::ShowException(text::Snake.ErrSavingScore, error);
    }
}

void Snake::HighScore::Save() {
    Json::Value* table = &m_file;
    for (const std::string& key : m_keys) {
        if (!table->isObject()) *table = Json::objectValue;
        table = &(*table)[key];
    }
    *table = Json::arrayValue;
    for (const Record& record : m_records) {
        Json::Value element;
        element["name"] = record.name;
        element["score"] = record.score;
        table->append(element);
    }

    if (m_isDamaged) {  // somebody may still mend it
        const std::string path = ScorePath();
        if (std::rename(path.c_str(), (path + ".bad").c_str()) != 0) wrapper::CheckRet(kovra::Ret::Write);
        m_isDamaged = false;
    }
    Write(ScorePath(), m_file);
}

}  // namespace screen
