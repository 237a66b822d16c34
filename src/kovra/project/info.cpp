#include "kovra/project/info.h"

#include <utility>

#include "kovra/core/fileutils.h"
#include "kovra/core/json.h"
#include "kovra/measure/extras.h"

namespace kovra {

namespace {

template <class Part, class T>
using Members = std::pair<const char*, T Part::*>[];

constexpr Members<InfoAbout, std::string> aboutMembers = {
    {"Type", &InfoAbout::type},
    {"SN", &InfoAbout::sn},
    {"FW", &InfoAbout::fw},
};
constexpr Members<InfoHardware, int> hardwareMembers = {
    {"AcChannelsOnBoard", &InfoHardware::acChannelsOnBoard},
    {"DcChannelsOnBoard", &InfoHardware::dcChannelsOnBoard},
    {"Boards", &InfoHardware::boards},
    {"Mpx", &InfoHardware::mpx},
};

}  // namespace

void InfoAbout::FromJson(const Json::Value& json) {
    for (const auto& [name, member] : aboutMembers)
        Json::FromJson(Ex::TakeValue(json, name), this->*member);
}

void InfoAbout::ToJson(Json::Value& json) const {
    for (const auto& [name, member] : aboutMembers)
        json[name] = this->*member;
}

void InfoHardware::FromJson(const Json::Value& json) {
    for (const auto& [name, member] : hardwareMembers)
        Json::FromJson(Ex::TakeValue(json, name), this->*member);
}

void InfoHardware::ToJson(Json::Value& json) const {
    for (const auto& [name, member] : hardwareMembers)
        json[name] = this->*member;
}

void Info::FromJson(const Json::Value& json) {
    about.FromJson(Ex::TakeValue(json, "About"));
    hardware.FromJson(Ex::TakeValue(json, "Hardware"));
}

void Info::ToJson(Json::Value& json) const {
    about.ToJson(json["About"]);
    hardware.ToJson(json["Hardware"]);
}

Ret Info::ReadFromJson(const std::string& path) {
    *this = {};
    Json::Value json;
    const Ret ret = JsonReaderEx().Read(path, json, true);
    if (ret == Ret::NoError) FromJson(json);
    return ret;
}

Ret Info::WriteToJson(const std::string& path) const {
    Json::Value json;
    ToJson(json);
    return JsonWriterEx().Write(path, json);
}

Ret Info::Update(const std::string& path) const {
    Info present;
    present.ReadFromJson(path);  // what cannot be read is written anew
    return present == *this ? Ret::NoError : WriteToJson(path);
}

Ret Info::UpdateOnFlash(const std::string& root) const {
    return Update(AppendPath(root, filename));
}

}  // namespace kovra
