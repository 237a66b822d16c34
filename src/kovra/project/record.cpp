#include "kovra/project/record.h"

namespace kovra {

uint64_t SignalSourceParam::GetFrameInterval() const {
    return kovra::GetFrameInterval(settings.fs, uint64_t{8} * packets_in_frame);
}

uint32_t SignalSourceParam::GetFramesCnt(int seconds) const {
    const uint32_t samples = GetFrameSamplesLen();
    return samples == 0 ? 0 : settings.fs * static_cast<uint32_t>(seconds) / samples;
}

uint32_t SignalSourceParam::GetFramePreviewDataCnt() const {
    return GetPreviewFrameDataLen(GetUsedTachoCnt(), GetUsedDcCnt(), GetUsedAcCnt());
}

uint32_t SignalSourceParam::GetFramePreviewBytesCnt() const {
    return GetPreviewFrameBytesLen(GetUsedTachoCnt(), GetUsedDcCnt(), GetUsedAcCnt());
}

uint32_t GetPreviewFrameDataLen(uint32_t tacho, uint32_t dc, uint32_t ac) {
    return tacho + dc + 2 * ac;
}

uint32_t GetPreviewFrameBytesLen(uint32_t tacho, uint32_t dc, uint32_t ac) {
    return static_cast<uint32_t>(GetPreviewFrameDataLen(tacho, dc, ac) * sizeof(float));
}

uint64_t GetFrameInterval(uint64_t fs, uint64_t samples) {
    return fs == 0 ? 0 : samples * INTERVAL_SEC / fs;
}

}  // namespace kovra
