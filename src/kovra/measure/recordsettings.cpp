#include "kovra/measure/recordsettings.h"

#include <algorithm>
#include <cmath>

#include "kovra/core/time.h"

namespace kovra {

namespace {

uint32_t CountUsed(const uint8_t (&used)[4]) {
    return static_cast<uint32_t>(4 - std::ranges::count(used, 0));
}

}  // namespace

uint32_t SignalSourceSettings::GetUsedAcCnt() const {
    return CountUsed(acUsed);
}

uint32_t SignalSourceSettings::GetUsedDcCnt() const {
    return CountUsed(dcUsed);
}

uint32_t SignalSourceSettings::GetBytesPerSeconds() const {
    // Each sample takes one bit for the pulses and 3 bytes for each AC input. Each frame takes 4 bytes for
    // each value of its preview, and a head, which is counted with 144.
    const uint32_t framesPerSecond = fs > 65536 ? 24 : fs == 65536 ? 8 : 4;
    const uint32_t previewBytes = 4 * (GetUsedTachoCnt() + GetUsedDcCnt() + 2 * GetUsedAcCnt());
    return fs / 8 + 3 * fs * GetUsedAcCnt() + (previewBytes + 144) * framesPerSecond;
}

int64_t RecordSettings::GetDemandedInterval() const {
    return static_cast<int64_t>(length * (60.f * INTERVAL_SEC));
}

uint64_t GetMinutesInterval(double minutes) {
    // Lengths are kept as float minutes: 17 s come back as 16.99999.
    const double seconds = std::trunc(minutes * 60 + 0.005);
    return seconds > 0 ? static_cast<uint64_t>(std::min<double>(seconds, UINT32_MAX)) * INTERVAL_SEC : 0;
}

}  // namespace kovra
