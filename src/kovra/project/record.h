#pragma once

#include "kovra/core/time.h"
#include "kovra/measure/recordsettings.h"
#include "kovra/measure/sensors.h"

// What describes a recording: its header, which also tells how to decode the data frames, and its tail. All
// intervals are in 100 ns ticks.
namespace kovra {

/// The signals of a recording as they were taken. The samples of each frame lie in packets of 8 for each AC
/// input, behind them the head that the board sends with every frame. The samples are corrected already, so
/// triggerDelay, acOrder and acFactors keep their defaults.
struct SignalSourceParam : Record<SignalSourceParam> {
    static const SignalSourceParam def;
    SignalSourceParam() { GetActualFiletime(startTime); }

    SignalSourceSettings settings;  // the inputs that are in the data, and their rate
    uint32_t format = 2;
    uint32_t packets_in_frame = 1024;
    uint32_t headByteCount = 16;
    uint32_t triggerDelay = 0;
    _FILETIME startTime;  // when the first frame began
    uint32_t acOrder[4] = {0, 1, 2, 3};
    ACSensorParam ac[4];
    DCSensorParam dc[4];
    TachoSensorParam tacho;
    float acFactors[4] = {1, 1, 1, 1};
    float integrationFactors[2] = {1, 1};
    uint32_t startTimeWord = 0;

    auto Fields() {
        return std::tie(settings, format, packets_in_frame, headByteCount, triggerDelay, startTime, acOrder,
                        ac, dc, tacho, acFactors, integrationFactors, startTimeWord);
    }

    uint32_t GetUsedAcCnt() const { return settings.GetUsedAcCnt(); }
    uint32_t GetUsedDcCnt() const { return settings.GetUsedDcCnt(); }
    uint32_t GetUsedTachoCnt() const { return settings.GetUsedTachoCnt(); }
    bool IsAcUsed(uint32_t channel) const { return channel < 4 && settings.acUsed[channel]; }
    bool IsDcUsed(uint32_t channel) const { return channel < 4 && settings.dcUsed[channel]; }
    bool IsTachoUsed(uint32_t channel) const { return channel == 0 && settings.tachoUsed; }
    uint32_t GetFsc() const { return settings.fs; }

    // 8 samples of 3 bytes for each AC input, and a byte with their 8 tacho bits.
    uint32_t GetPacketDataBytesCnt() const { return 24 * GetUsedAcCnt() + 1; }
    uint32_t GetFrameDataBytesCnt() const { return packets_in_frame * GetPacketDataBytesCnt(); }
    uint32_t GetFrameBytesCnt() const { return GetFrameDataBytesCnt() + headByteCount; }
    uint32_t GetFrameSamplesLen() const { return 8 * packets_in_frame; }  // samples of each input
    uint64_t GetFrameInterval() const;
    uint32_t GetFramesCnt(int seconds) const;
    uint32_t GetFramePreviewDataCnt() const;
    uint32_t GetFramePreviewBytesCnt() const;
};
inline const SignalSourceParam SignalSourceParam::def{};

struct RecordHeader : Record<RecordHeader> {
    static const RecordHeader def;

    SignalSourceSettings settings{.tachoUsed = 1};  // the inputs and the rate that the user chose
    SignalSourceParam param;
    RecordSettings recordSettings;      // ProjectRecorder::StartWriting copies them to usedRecordSettings
    RecordSettings usedRecordSettings;  // what the engine records by; the screens show and change them

    auto Fields() { return std::tie(settings, param, recordSettings, usedRecordSettings); }
};
inline const RecordHeader RecordHeader::def{};

/// Written when a recording begins, and anew when it ends.
struct RecordTail : Record<RecordTail> {
    static const RecordTail def;

    uint8_t trigsLost = 0;  // two pulses of the speed fell into one sample
    uint8_t reserved[6][4] = {};

    auto Fields() { return std::tie(trigsLost, reserved); }
};
inline constexpr RecordTail RecordTail::def{};

// How many values and bytes a preview frame has: a value for each tacho and DC input, the least and the
// greatest for each AC input.
uint32_t GetPreviewFrameDataLen(uint32_t tacho, uint32_t dc, uint32_t ac);
uint32_t GetPreviewFrameBytesLen(uint32_t tacho, uint32_t dc, uint32_t ac);

/// The time of a number of samples; 0 without a rate.
uint64_t GetFrameInterval(uint64_t fs, uint64_t samples);

}  // namespace kovra
