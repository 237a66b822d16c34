#include "device/protocol.h"

#include <algorithm>
#include <bit>
#include <cstdio>
#include <functional>
#include <numeric>

#include "base/lg.h"

namespace device {
namespace {

constexpr int samplesPerPacket = 8;
constexpr int bytesPerSample = 3;
constexpr int packetsPerFrame = 1024;

/// The place of a rate in the tables, or -1.
int FsIndex(int fs) {
    const auto found = std::ranges::find(FS_POSSIBLE, fs);
    return found == FS_POSSIBLE.end() ? -1 : found - FS_POSSIBLE.begin();
}

void SetBit(uint8_t& byte, uint8_t mask, bool on) {
    byte = on ? byte | mask : byte & ~mask;
}

}  // namespace

void SetCommand(Message& message, uint8_t code, int last) {
    message = {code, 0xFF, static_cast<uint8_t>(last)};
}

void SetChSum(Message& message) {
    message[message[2]] = ChSum(message.data(), message[2]);
}

uint8_t ChSum(const uint8_t* bytes, int count) {
    return std::accumulate(bytes + 1, bytes + std::max(count, 1), bytes[0], std::bit_xor());
}

bool SetFsc(Message& message, int fs) {
    const int index = FsIndex(fs);
    if (index < 0) return false;
    message[3] |= MASK_FS[index];
    return true;
}

void SetHp12(Message& message, bool highPassOff) {
    SetBit(message[3], 0x02, highPassOff);
}

void SetHp34(Message& message, bool highPassOff) {
    SetBit(message[3], 0x01, highPassOff);
}

void SetChannels(Message& message, const Channels& chon, const Channels& icp) {
    message[4] = 0;
    for (size_t i = 0; i < chon.size(); ++i) {
        if (chon[i]) message[4] |= MASK_CHUSED[i] | (icp[i] ? MASK_ICP[i] : 0);
    }
}

bool SetTh1(Message& message, double th1, TresholdEdges edge) {
    if (!(th1 >= 0 && th1 <= 10) || edge > TH_EDGE_1) return false;
    // The lowest bit is the edge, so the least threshold is 2.
    message[7] = std::max(static_cast<uint8_t>(th1 / 10 * 255), uint8_t{2});
    SetBit(message[7], 0x01, edge == TH_EDGE_0);
    return true;
}

std::string FindFault(uint8_t code, const Message& answer, bool ans) {
    char text[64];
    if (answer[0] != code) {
        std::snprintf(text, sizeof text, "code=%02x, %02x expected", answer[0], code);
        return text;
    }
    const int last = answer[2];
    if (last > lastFull) return "length field";
    if (const uint8_t sum = ChSum(answer.data(), last); answer[last] != sum) {
        std::snprintf(text, sizeof text, "xor1=%02x, xor2=%02x", answer[last], sum);
        return text;
    }
    return ans && answer[1] != answer[0] ? "ans field" : "";
}

bool CheckResponse(const Message& command, const Message& answer) {
    const std::string fault = FindFault(command[0], answer, true);
    if (!fault.empty()) base::lg::text(base::lg::error, "response error: %s", fault.c_str());
    return fault.empty();
}

std::array<int32_t, 4> GetAcOrder(const Message& answer) {
    const int slots = answer[6];
    return {slots >> 6 & 3, slots >> 4 & 3, slots >> 2 & 3, slots & 3};
}

std::array<double, 4> GetCalAc(const Message& answer) {
    return {Endian(&answer[13]), Endian(&answer[17]), Endian(&answer[21]), Endian(&answer[25])};
}

double GetCalInt1(const Message& answer) {
    return Endian(&answer[29]);
}

double GetCalInt2(const Message& answer) {
    return Endian(&answer[33]);
}

bool GetWaitIcp(const Channels& chon, const Channels& icp, const Message& answer) {
    for (size_t i = 0; i < chon.size(); ++i) {
        if (chon[i] && icp[i] && !(answer[4] & MASK_ICP[i])) return true;
    }
    return false;
}

uint16_t Endian16(const uint8_t* bytes) {
    return bytes[0] << 8 | bytes[1];
}

uint32_t Endian32(const uint8_t* bytes) {
    return uint32_t{Endian16(bytes)} << 16 | Endian16(bytes + 2);
}

double Endian(const uint8_t* bytes) {
    return std::bit_cast<float>(Endian32(bytes));
}

int GetTrigDelay(int fs) {
    const int index = FsIndex(fs);
    return index < 0 ? 0 : TRIG_DELAYS[index];
}

int GetPacketCnt() {
    return packetsPerFrame;
}

int GetAcUsedCnt(const Channels& chon) {
    return std::ranges::count(chon, true);
}

int GetFrameLen(int packets, int channels) {
    return packets * (channels * samplesPerPacket * bytesPerSample + 1) + headLen;
}

int GetPacketsPerFrame(int fs) {
    if (FsIndex(fs) >= 0) return packetsPerFrame;
    // Halving the rate halves the frame, which still lasts a quarter of a second.
    const bool isHalved = fs > 0 && fs < FS_POSSIBLE[0] && std::has_single_bit(static_cast<unsigned>(fs));
    return isHalved ? fs / (FS_POSSIBLE[0] / packetsPerFrame) : BAD;
}

int GetFramesPerSecond(int fs, int packets) {
    const int samples = samplesPerPacket * packets;
    return packets <= 0 || fs < samples || fs % samples != 0 ? BAD : fs / samples;
}

int GetDataBytesPerFrame(int packets, int channels) {
    return packets == BAD ? BAD : GetFrameLen(packets, channels);
}

}  // namespace device
