#pragma once

#include <array>
#include <cstdint>
#include <string>

// What the measurement board is told and what it answers: messages of a fixed size with a check byte. Numbers
// in them are big-endian.
namespace device {

/// A command or an answer: its code, the code again when the board accepted it (0xFF in a command), the index
/// n of the check byte, the payload from byte 3 to n - 1, and the check byte.
using Message = std::array<uint8_t, 62>;

using Channels = std::array<bool, 4>;  // a switch for each AC channel

// Commands. Where there is a payload, a comment names it.
inline constexpr uint8_t CMD_STOP_DATA = 0x00;
inline constexpr uint8_t CMD_PING = 0x04;
inline constexpr uint8_t CMD_SETUP = 0x05;       // rate, high-pass, channels, supplies and tacho threshold
inline constexpr uint8_t CMD_EXTENSIONS = 0x09;  // strobe and statistics
inline constexpr uint8_t CMD_DETECT_TH = 0x0A;   // time to watch the tacho signal for
inline constexpr uint8_t CMD_RESET_USB = 0xA5;
inline constexpr uint8_t CMD_SKIP_LOADER = 0xB4;
inline constexpr uint8_t CMD_RESET_SYSTEM = 0xB5;
inline constexpr uint8_t CMD_CHECK_LOADER = 0xBE;
inline constexpr uint8_t CMD_SN = 0xCA;
inline constexpr uint8_t CMD_START_DATA = 0xDE;

inline constexpr uint8_t ANS_ANS = 0xFF;
inline constexpr uint8_t ANS_ERR = 0xEE;
inline constexpr uint8_t ANS_SWING = 0xE0;  // to CMD_DETECT_TH: the signal swings too little for a threshold

// Index of the check byte.
inline constexpr int lastEmpty = 3;  // a message without payload
inline constexpr int lastFull = 61;

// One value for each sampling rate.
inline constexpr std::array FS_POSSIBLE = {32768, 65536, 196608};  // Hz
inline constexpr std::array<uint8_t, 3> MASK_FS = {0x00, 0x48, 0x90};
inline constexpr std::array TRIG_DELAYS = {12, 9, 5};  // 1 + the samples by which the tacho comes early

// One bit for each AC channel.
inline constexpr std::array<uint8_t, 4> MASK_ICP = {0x08, 0x04, 0x02, 0x01};
inline constexpr std::array<uint8_t, 4> MASK_CHUSED = {0x80, 0x40, 0x20, 0x10};

// The tacho bit of each sample in a packet.
inline constexpr std::array<uint8_t, 8> MASK_TRIG = {0x01, 0x02, 0x04, 0x08, 0x10, 0x20, 0x40, 0x80};

enum TresholdEdges : uint32_t { TH_EDGE_0 = 0, TH_EDGE_1 = 1 };

/// What a measurement asks of the board.
struct StreamSetup {
    int32_t fsc = FS_POSSIBLE[0];  // Hz
    Channels chon = {};
    Channels icp = {};  // channels whose sensors the board supplies
    // Turns the inputs' own high-pass off, for measurements that begin at 0 Hz. The engine's codec then takes
    // out only the DC.
    bool highPassOff = false;
    double th1 = 5;  // tacho threshold, 0-10 V
    TresholdEdges edge = TH_EDGE_1;
    bool unpaced = false;  // a generated signal comes as fast as it can; the board knows nothing of this

    bool operator==(const StreamSetup&) const = default;
};

inline constexpr int headLen = 16;  // bytes at the end of each frame, behind the packets

/// What the board answered: how to read its stream.
struct StreamParam {
    int32_t fsc = 0;
    int32_t trigDelay = 0;  // see TRIG_DELAYS
    Channels chon = {};
    Channels icp = {};
    std::array<int32_t, 4> order = {};  // the channel in each slot of a packet
    std::array<double, 4> calAc = {};
    double calInt1 = 0;
    double calInt2 = 0;
    bool waitIcp = false;  // a sensor supply is not ready yet
    int32_t frameLen = 0;  // bytes
    int32_t packets_in_frame = 0;
    bool highPassOff = false;  // as in StreamSetup
};

// Commands.

void SetCommand(Message& message, uint8_t code, int last);
void SetChSum(Message& message);
uint8_t ChSum(const uint8_t* bytes, int count);

// The payload of CMD_SETUP; false for a value that the board does not know.
bool SetFsc(Message& message, int fs);
void SetHp12(Message& message, bool highPassOff);  // for channels 1 and 2
void SetHp34(Message& message, bool highPassOff);
void SetChannels(Message& message, const Channels& chon, const Channels& icp);
bool SetTh1(Message& message, double th1, TresholdEdges edge);

// Answers.

/// What is wrong with an answer, empty when nothing is. `ans`: the board must have accepted the command.
std::string FindFault(uint8_t code, const Message& answer, bool ans);
bool CheckResponse(const Message& command, const Message& answer);  // logs the fault; false when there is one

std::array<int32_t, 4> GetAcOrder(const Message& answer);
std::array<double, 4> GetCalAc(const Message& answer);
double GetCalInt1(const Message& answer);
double GetCalInt2(const Message& answer);
bool GetWaitIcp(const Channels& chon, const Channels& icp, const Message& answer);

uint16_t Endian16(const uint8_t* bytes);
uint32_t Endian32(const uint8_t* bytes);
double Endian(const uint8_t* bytes);  // a float of 4 bytes

// The stream: frames of packets, a packet holding eight samples of each used channel.

inline constexpr int BAD = -1;  // the answer for a rate that has no frames

int GetTrigDelay(int fs);  // 0 for an unknown rate
int GetPacketCnt();
int GetAcUsedCnt(const Channels& chon);
int GetFrameLen(int packets, int channels);  // bytes
int GetPacketsPerFrame(int fs);              // also for the rates of decimated recordings
int GetFramesPerSecond(int fs, int packets);
int GetDataBytesPerFrame(int packets, int channels);

}  // namespace device
