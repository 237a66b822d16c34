#pragma once

#include <compare>
#include <cstdint>

namespace kovra {

/// A time stamp: 100 ns ticks since 1601-01-01 UTC, as files and the PC software hold it. 0 means not set.
/// Arithmetic and conversions are in kovra/core/time.h.
struct _FILETIME {
    uint32_t low = 0;
    uint32_t high = 0;

    constexpr uint64_t Ticks() const { return uint64_t{high} << 32 | low; }
    static constexpr _FILETIME FromTicks(uint64_t ticks) {
        return {static_cast<uint32_t>(ticks), static_cast<uint32_t>(ticks >> 32)};
    }

    friend constexpr bool operator==(const _FILETIME& a, const _FILETIME& b) = default;
    friend constexpr auto operator<=>(const _FILETIME& a, const _FILETIME& b) {
        return a.Ticks() <=> b.Ticks();
    }
};

}  // namespace kovra
