#pragma once

#include <json/forwards.h>
#include <string>

#include "kovra/core/ret.h"

// The file on the flash disk by which the PC software knows the instrument.
namespace kovra {

struct InfoAbout {
    std::string type;
    std::string sn;  // serial number
    std::string fw;  // version of this program

    bool operator==(const InfoAbout&) const = default;
    void FromJson(const Json::Value& json);  // what is missing or of another type stays as it is
    void ToJson(Json::Value& json) const;
};

struct InfoHardware {
    int acChannelsOnBoard = 0;
    int dcChannelsOnBoard = 0;
    int boards = 0;
    int mpx = 0;  // multiplexers

    bool operator==(const InfoHardware&) const = default;
    void FromJson(const Json::Value& json);
    void ToJson(Json::Value& json) const;
};

struct Info {
    static const std::string filename;

    InfoAbout about;
    InfoHardware hardware;

    bool operator==(const Info&) const = default;
    void FromJson(const Json::Value& json);
    void ToJson(Json::Value& json) const;

    Ret ReadFromJson(const std::string& path);
    Ret WriteToJson(const std::string& path) const;

    /// Writes the file only when its content would change, to spare the disk.
    Ret Update(const std::string& path) const;
    Ret UpdateOnFlash(const std::string& root) const;
};
inline const std::string Info::filename = "info";

}  // namespace kovra
