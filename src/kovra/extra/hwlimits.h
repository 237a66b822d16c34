#pragma once

#include <cfloat>
#include <cstdint>

namespace kovra {

/// Alarm limits, absolute and relative. A limit that is not set is FLT_MAX.
struct HwLimits {
    static const HwLimits def;

    struct Group {
        float veryHigh = FLT_MAX;
        float high = FLT_MAX;
        float low = FLT_MAX;
        float veryLow = FLT_MAX;
        uint32_t word = 0;
        uint8_t byte = 0;

        bool operator==(const Group&) const = default;

        /// Limits that are all 0 were never set up.
        bool IsAnyDefined() const {
            const bool allZero = veryHigh == 0 && high == 0 && low == 0 && veryLow == 0;
            return !allZero &&
                   (IsDefined(veryHigh) || IsDefined(high) || IsDefined(low) || IsDefined(veryLow));
        }
    };

    Group abs;
    Group rel{.veryLow = 0};

    bool operator==(const HwLimits&) const = default;

    bool IsAbsVeryHighDefined() const { return IsDefined(abs.veryHigh); }
    bool IsAbsHighDefined() const { return IsDefined(abs.high); }
    bool IsAbsLowDefined() const { return IsDefined(abs.low); }
    bool IsAbsVeryLowDefined() const { return IsDefined(abs.veryLow); }
    bool IsRelVeryHighDefined() const { return IsDefined(rel.veryHigh); }
    bool IsRelHighDefined() const { return IsDefined(rel.high); }
    bool IsRelLowDefined() const { return IsDefined(rel.low); }
    bool IsRelVeryLowDefined() const { return IsDefined(rel.veryLow); }
    bool IsAnyAbsLimitDefined() const { return abs.IsAnyDefined(); }
    bool IsAnyRelLimitDefined() const { return rel.IsAnyDefined(); }

private:
    static bool IsDefined(float limit) { return limit != FLT_MAX; }
};
inline constexpr HwLimits HwLimits::def{};

/// Switches a group of limits on and off. The limits themselves are the caller's.
class LimitsFamily {
public:
    void Enable(bool enabled) { m_enabled = enabled; }
    bool IsEnabled() const { return m_enabled; }

private:
    bool m_enabled = true;
};

}  // namespace kovra
