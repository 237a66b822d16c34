#pragma once

#include <tuple>

#include "kovra/core/filetime.h"
#include "kovra/measure/enums.h"

namespace kovra {

/// The head of every measured result: whose it is, when and at what speed it was measured, and what went
/// wrong. In files it is a packed block of 131 bytes, whose fields stand in this order.
struct DataHead {
    static constexpr uint32_t PACKED_SIZE = 131;

    uint32_t id = 0;  // the data cell's number
    _FILETIME time;
    _FILETIME initial_time;  // saved like `time`, but stays when Trend::Sort sets times apart
    TrigEnum trigger = TrigEnum::Freerun;
    uint8_t avgByte = 0;  // averages done, up to 255
    int32_t zeroIndex = 0;
    uint8_t hasDefinition = 0;  // 1: the measurement definition follows in the file
    uint8_t hasSensor1 = 0;     // 1: the first sensor's record follows in the file
    uint8_t hasSensor2 = 0;     // 1: the second sensor's record follows in the file
    uint32_t reserved1 = 0;
    uint32_t reserved2 = 0;
    uint8_t reserved3 = 0;
    double speed = 0;            // Hz
    uint32_t result = 0;         // 13 in results that this program measured, 0 in entered ones
    uint32_t valueCount = 0;     // the number of the first signal's values
    uint32_t dataByteCount = 0;  // the bytes of all values, behind the head and the records
    uint32_t status = 0;
    uint32_t buffer1 = 0;  // 0 in results of this program
    uint32_t buffer2 = 0;  // 0 in results of this program
    double x0 = 0;         // abscissa of the first value
    uint8_t reserved4 = 0;
    uint32_t reserved5 = 0;
    uint8_t layout = 0;  // 1 in DORN results, but for the oldest
    uint32_t avg = 0;    // averages done
    uint32_t reserved6 = 0;
    uint32_t reserved7 = 0;
    uint32_t reserved8 = 0;
    uint8_t flags = 0;
    uint8_t reserved9[23] = {};
    uint32_t trailing = 1;

    auto Fields() {
        return std::tie(id, time, initial_time, trigger, avgByte, zeroIndex, hasDefinition, hasSensor1,
                        hasSensor2, reserved1, reserved2, reserved3, speed, result, valueCount, dataByteCount,
                        status, buffer1, buffer2, x0, reserved4, reserved5, layout, avg, reserved6, reserved7,
                        reserved8, flags, reserved9, trailing);
    }

    void CopyTo(void* packed) const;
    void CopyFrom(const void* packed);

    /// Whether phase angles count against the rotation.
    bool GetAnglesAgainstRotation() const { return flags & 1; }
    void SetAnglesAgainsRotation(bool against) { flags = static_cast<uint8_t>((flags & ~1) | against); }

    // The bits of the status word. OVERLOAD[0] and ICP_ERROR[0] stand for the first channel of the
    // measurement, whichever input that is.
    static constexpr uint32_t OVERLOAD[] = {0x1, 0x2, 0x10};
    static constexpr uint32_t ICP_ERROR[] = {0x4, 0x8, 0x20};
    static constexpr uint32_t OVERLOADS = OVERLOAD[0] | OVERLOAD[1] | OVERLOAD[2];
    static constexpr uint32_t ICP_ERRORS = ICP_ERROR[0] | ICP_ERROR[1] | ICP_ERROR[2];
    static constexpr uint32_t LOSPEED = 0x80;
    static constexpr uint32_t HISPEED = 0x100;
    static constexpr uint32_t UNSTABLE_AMPLITUDE = 0x200;
    static constexpr uint32_t UNSTABLE_PHASE = 0x400;
    static constexpr uint32_t UNSTABLE_SPEED = 0x800;
    static constexpr uint32_t LINE_FREQ_ERR = 0x1000;
    static constexpr uint32_t UNSTABLE_LINE_FREQ = 0x4000;
    static constexpr uint32_t STREAM_ERR = 0x8000;
    static constexpr uint32_t END_OF_REC = 0x10000;

    static constexpr bool IsOverload(uint32_t channel, uint32_t status) {
        return channel < 3 && status & OVERLOAD[channel];
    }
    static constexpr bool IsIcpError(uint32_t channel, uint32_t status) {
        return channel < 3 && status & ICP_ERROR[channel];
    }
    static constexpr bool IsOverload(uint32_t status) { return status & OVERLOADS; }
    static constexpr bool IsIcpError(uint32_t status) { return status & ICP_ERRORS; }
    static constexpr bool IsError(bool ignoreIcp, bool ignoreOverload, uint32_t status) {
        return status & ~((ignoreIcp ? ICP_ERRORS : 0) | (ignoreOverload ? OVERLOADS : 0));
    }
    static constexpr bool IsLospeed(uint32_t status) { return status & LOSPEED; }
    static constexpr bool IsHispeed(uint32_t status) { return status & HISPEED; }
    static constexpr bool IsUnstableAmplitude(uint32_t status) { return status & UNSTABLE_AMPLITUDE; }
    static constexpr bool IsUnstablePhase(uint32_t status) { return status & UNSTABLE_PHASE; }
    static constexpr bool IsUnstableSpeed(uint32_t status) { return status & UNSTABLE_SPEED; }
    static constexpr bool IsLineFreqErr(uint32_t status) { return status & LINE_FREQ_ERR; }
    static constexpr bool IsUnstableLineFreq(uint32_t status) { return status & UNSTABLE_LINE_FREQ; }
    static constexpr bool IsStreamErr(uint32_t status) { return status & STREAM_ERR; }
    static constexpr bool IsEndOfRec(uint32_t status) { return status & END_OF_REC; }
};

}  // namespace kovra
