#pragma once

#include "kovra/core/fields.h"

namespace kovra {

/// The kind of machine that an AC input measures, for the limits of ISO 10816.
struct IsoSettings : Record<IsoSettings> {
    static const IsoSettings def;

    uint8_t group = 0;       // 1 to 4 of ISO 10816-3, else none
    uint8_t foundation = 0;  // 1 flexible, else rigid

    auto Fields() { return std::tie(group, foundation); }

    bool UseAlarms() const { return group >= 1 && group <= 4; }

    // The limits between the zones A to D, mm/s RMS.
    double GetBorderAB() const { return GetBorders()[0]; }
    double GetBorderBC() const { return GetBorders()[1]; }
    double GetBorderCD() const { return GetBorders()[2]; }

    uint8_t GetDataHeadByte() const { return static_cast<uint8_t>(group | foundation << 6); }
    void SetFromDataHeadByte(uint8_t byte) {
        foundation = byte >> 6 & 1;
        group = (byte & 0x3F) <= 4 ? byte & 0x3F : 0;
    }

private:
    const double* GetBorders() const {
        // A flexible foundation allows as much as the next larger machines on a rigid one.
        static constexpr double borders[][3] = {{1.4, 2.8, 4.5}, {2.3, 4.5, 7.1}, {3.5, 7.1, 11}};
        const bool large = group == 1 || group == 3;
        return borders[large + (foundation == 1)];
    }
};
inline constexpr IsoSettings IsoSettings::def{};

}  // namespace kovra
