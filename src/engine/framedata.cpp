#include "engine/framedata.h"

#include <algorithm>

#include "base/lg.h"
#include "device/protocol.h"
#include "engine/headcheck.h"
#include "engine/sample.h"
#include "kovra/project/record.h"

namespace engine {

bool verify(const FrameData& frameData, const kovra::SignalSourceParam& param) {
    using base::lg::FailedCall;
    const int datalen = frameData.datalen;
    if (datalen <= 0) return FailedCall("frameData.datalen > 0");
    if (datalen % 8 != 0) return FailedCall("frameData.datalen % 8 == 0");

    const PinTrig* tachos = frameData.tachos;
    if (!tachos) return FailedCall("frameData.tachos != NULL");
    if (!tachos->data) return FailedCall("frameData.tachos->data != NULL");
    if (tachos->datalen != datalen) return FailedCall("frameData.tachos->datalen == frameData.datalen");
    if (tachos->readylen != datalen) return FailedCall("frameData.tachos->readylen == frameData.datalen");

    for (size_t i = 0; i < frameData.acs.size(); ++i) {
        if (!param.IsAcUsed(i)) continue;
        const PinSignal* ac = frameData.acs[i];
        if (!ac) return FailedCall("frameData.acs[i] != NULL");
        if (!ac->data) return FailedCall("frameData.acs[i]->data != NULL");
        if (ac->datalen != datalen) return FailedCall("frameData.acs[i]->datalen == frameData.datalen");
        if (ac->readylen != datalen) return FailedCall("frameData.acs[i]->readylen == frameData.datalen");
    }
    for (size_t i = 0; i < frameData.dcs.size(); ++i) {
        if (param.IsDcUsed(i) && !frameData.dcs[i]) return FailedCall("frameData.dcs[i] != NULL");
    }
    if (param.IsTachoUsed(0) && !frameData.speeds) return FailedCall("frameData.speeds[i] != NULL");
    if (datalen / 8 != static_cast<int>(param.packets_in_frame))
        return FailedCall("(frameData.datalen / 8) == (int)param.packets_in_frame");
    return true;
}

bool code(const FrameData& frameData, const kovra::SignalSourceParam& param, uint8_t counter,
          containers::Signal<uint8_t>& frame) {
    std::array<const float*, 4> channels;
    int count = 0;
    for (size_t i = 0; i < frameData.acs.size(); ++i) {
        if (param.IsAcUsed(i)) channels[count++] = frameData.acs[i]->data;
    }
    frame.SetLen(device::GetFrameLen(frameData.datalen / packetSamples, count));

    uint8_t* out = CodePackets({channels.data(), static_cast<size_t>(count)}, frameData.tachos->data,
                               frameData.datalen, frame.Data());
    std::copy_n(frameData.head, headLen, out);
    out[3] = counter;
    out[headLen - 1] = device::ChSum(out, headLen - 1);
    return true;
}

}  // namespace engine
