#include "device/board.h"

#include <algorithm>
#include <bit>
#include <thread>

#include "base/lg.h"

namespace device {

using namespace std::chrono_literals;

Board board;

namespace {

constexpr int chunkUnit = 64;
constexpr auto settleTime = 1s;  // the board needs so long to end its stream or its loader
constexpr auto drainTime = 2s;   // after this FinishStream gives up, even if the board streams on
constexpr int drainReads = 10000;

constexpr uint8_t serialBegin = 3, serialEnd = 12, infoEnd = 61;  // in the answer to CMD_SN

// Flags of CMD_EXTENSIONS.
constexpr uint8_t continuous = 0x01;
constexpr uint8_t strobeOn = 0x40;
constexpr uint8_t strobeExternal = 0x80;

constexpr float tachoClock = 12582912;  // Hz

Message MakeCommand(uint8_t code) {
    Message command;
    SetCommand(command, code, lastEmpty);
    SetChSum(command);
    return command;
}

Message MakeStatCommand(uint8_t flags, float strobe, uint8_t pulsesPerRevolution = 0) {
    Message command;
    SetCommand(command, CMD_EXTENSIONS, lastFull);
    command[4] = flags;
    const auto frequency = std::bit_cast<uint32_t>(strobe);
    for (int i = 0; i < 4; ++i)
        command[5 + i] = frequency >> (24 - 8 * i);
    command[9] = pulsesPerRevolution;
    SetChSum(command);
    return command;
}

void DecodeStat(const Message& answer, Stat& stat) {
    stat.battery = Endian16(&answer[18]);
    stat.tempInt = Endian16(&answer[26]);
    stat.tempExt = Endian16(&answer[28]);
}

void DecodeSpeed(const Message& answer, Stat& stat) {
    const uint32_t period = Endian32(&answer[30]);
    stat.speed = period == 0 ? 0 : tachoClock / period;
}

}  // namespace

void Board::SetDescriptor(const std::string& descriptor) {
    m_descriptor = descriptor.substr(0, 8);
}

bool Board::Open() {
    Log("openning...");
    if (m_bridge) return Fail("already allocated");

    m_bridge = bridge;
    const char* failed = m_bridge->open(m_descriptor);
    if (!failed) {
        Log("set chunk size...");
        if (!m_bridge->setChunk(65536)) failed = "chunk size not set";
    }
    if (failed) {
        Fail(failed, m_bridge->errorText());
        m_bridge->close();
        m_bridge = nullptr;
        return false;
    }
    Log("opened");
    return true;
}

void Board::Close() {
    if (!m_bridge) return;
    Log("closing...");
    m_bridge->close();
    m_bridge = nullptr;
    Log("closed");
}

bool Board::Purge() {
    if (!m_bridge) return Fail("device unavailable");
    Log("purging...");
    m_bridge->purge();
    Log("purged");
    return true;
}

bool Board::FinishStream() {
    Log("finishing stream...");
    const auto end = std::chrono::steady_clock::now() + Scaled(drainTime);
    Message rest;
    for (int reads = 1, received = 0; reads <= drainReads; ++reads) {
        if (!Read(rest.data(), rest.size(), received)) {
            Log("read data problem while finishing stream");
            return false;
        }
        // What was under way when the bridge was purged may come after one empty poll.
        if ((received == 0 && reads > 1) || std::chrono::steady_clock::now() > end) break;
    }
    Log("stream finished");
    return true;
}

bool Board::SetChunkSize(int size) {
    if (!m_bridge) return Fail("device unavailable");
    return m_bridge->setChunk(std::max(size / chunkUnit, 1) * chunkUnit) ||
           Fail("chunk size not set", m_bridge->errorText());
}

bool Board::Write(const uint8_t* bytes, int count) {
    if (!m_bridge) return Fail("device unavailable");
    const int written = m_bridge->write(bytes, count);
    if (written < 0) return Fail("writing", m_bridge->errorText());
    return written == count || Fail("writing data timeout", std::to_string(written) + " returned");
}

bool Board::Read(uint8_t* bytes, int count, int& received) {
    received = 0;
    if (!m_bridge) return Fail("device unavailable");
    received = m_bridge->read(bytes, count);
    return received >= 0 || Fail("reading", m_bridge->errorText());
}

bool Board::Read(uint8_t* bytes, int count, Patience patience) {
    if (!m_bridge) return Fail("device unavailable");
    for (int total = 0, received; total < count; total += received) {
        if (!Read(bytes + total, count - total, received)) return false;
        if (received > 0) continue;
        const bool isAborted = patience.goOn && !*patience.goOn;
        if (--patience.emptyPolls > 0 && !isAborted) continue;
        return Fail(isAborted ? "reading data abort" : "reading data timeout",
                    std::to_string(total) + " returned");
    }
    return true;
}

bool Board::WriteCommand(const Message& command) {
    Log("writing command", command.data(), command.size());
    if (!Write(command.data(), command.size())) return false;
    Log("command ok");
    return true;
}

bool Board::ReadResponse(Message& answer, Patience patience) {
    Log("reading response");
    if (!Read(answer.data(), answer.size(), patience)) return false;
    Log("response ok", answer.data(), answer.size());
    return true;
}

bool Board::ThreadSafeCommand(const Message& command) {
    const std::lock_guard lock(m_mutex);
    return WriteCommand(command);
}

bool Board::ThreadSafeCommand(const Message& command, Message& answer, Patience patience) {
    const std::lock_guard lock(m_mutex);
    return WriteCommand(command) && ReadResponse(answer, patience);
}

bool Board::ThreadSafeCommandNoLog(const Message& command, Message& answer) {
    const std::lock_guard lock(m_mutex);
    return Write(command.data(), command.size()) && Read(answer.data(), answer.size());
}

bool Board::CheckResponce(uint8_t code, const Message& answer, bool ans) const {
    const std::string fault = FindFault(code, answer, ans);
    if (!fault.empty())
        base::lg::text(base::lg::error, "Board %s response error: %s", m_descriptor.c_str(), fault.c_str());
    return fault.empty();
}

bool Board::CheckLoader(bool& loader, Patience patience) {
    Message answer;
    if (!ThreadSafeCommand(MakeCommand(CMD_CHECK_LOADER), answer, patience)) return false;
    if (!CheckResponce(CMD_CHECK_LOADER, answer, false)) return false;
    loader = answer[1] == CMD_CHECK_LOADER;
    return true;
}

void Board::SkipLoader() {
    Log("skip loader");
    WriteCommand(MakeCommand(CMD_SKIP_LOADER));  // the next connection shows whether it worked
    std::this_thread::sleep_for(Scaled(settleTime));
    Purge();
    FinishStream();
    Log("loader skiped");
}

bool Board::ReadSn() {
    Log("reading serial");
    Message answer;
    if (!Exchange(MakeCommand(CMD_SN), answer)) return false;
    m_serial.assign(answer.begin() + serialBegin, answer.begin() + serialEnd);
    m_info.assign(answer.begin() + serialBegin, answer.begin() + infoEnd);
    Log("serial number", &answer[serialBegin], serialEnd - serialBegin);
    return true;
}

bool Board::Setup(const StreamSetup& setup, StreamParam& param) {
    Message answer;
    if (!SendSetup(setup, answer)) return false;
    param = {
        .fsc = setup.fsc,
        .trigDelay = GetTrigDelay(setup.fsc),
        .chon = setup.chon,
        .icp = setup.icp,
        .order = GetAcOrder(answer),
        .calAc = GetCalAc(answer),
        .calInt1 = GetCalInt1(answer),
        .calInt2 = GetCalInt2(answer),
        .waitIcp = GetWaitIcp(setup.chon, setup.icp, answer),
        .frameLen = GetFrameLen(GetPacketCnt(), GetAcUsedCnt(setup.chon)),
        .packets_in_frame = GetPacketCnt(),
        .highPassOff = setup.highPassOff,
    };
    Log("setup ok");
    return true;
}

bool Board::Setup(const StreamSetup& setup) {
    Message answer;
    if (!SendSetup(setup, answer) || !Exchange(MakeCommand(CMD_STOP_DATA), answer)) return false;
    Log("setup ok");
    return true;
}

bool Board::StartTransfer() {
    Log("starting transfer");
    return WriteCommand(MakeCommand(CMD_START_DATA));
}

void Board::StopTransfer() {
    Log("stoping transfer");
    WriteCommand(MakeCommand(CMD_STOP_DATA));  // a board that is gone shows at the next exchange
    std::this_thread::sleep_for(Scaled(settleTime));
    Purge();
    FinishStream();
    SetChunkSize(chunkUnit);
    Log("transfer stopped");
}

bool Board::getStat(float strobe, Stat& stat) {
    const Message command = MakeStatCommand(strobe == 0 ? 0 : strobeOn, strobe);
    Message answer;
    if (!ThreadSafeCommandNoLog(command, answer) || !CheckResponce(CMD_EXTENSIONS, answer)) return false;
    DecodeStat(answer, stat);
    return true;
}

bool Board::startStat(float strobe, bool external, uint8_t pulsesPerRevolution) {
    if (external)
        return ThreadSafeCommand(MakeStatCommand(continuous | strobeExternal, 0, pulsesPerRevolution));
    return ThreadSafeCommand(strobe > 0 ? MakeStatCommand(continuous | strobeOn, strobe)
                                        : MakeStatCommand(continuous, 0));
}

bool Board::readStat(Stat& stat) {
    Message answer;
    if (!Read(answer.data(), answer.size()) || !CheckResponce(CMD_EXTENSIONS, answer, false)) return false;
    DecodeStat(answer, stat);
    DecodeSpeed(answer, stat);
    return true;
}

bool Board::stopStat(float strobe, Stat& stat) {
    const bool done =
        ThreadSafeCommand(MakeStatCommand(strobe == 0 ? 0 : strobeOn, strobe)) && readStat(stat);
    StopTransfer();
    return done;
}

void Board::Log(const char* text) const {
    base::lg::text(base::lg::trace, "Board %s %s", m_descriptor.c_str(), text);
}

void Board::Log(const char* text, const uint8_t* bytes, int count) const {
    base::lg::bytes(base::lg::trace, bytes, count, "Board %s %s", m_descriptor.c_str(), text);
}

bool Board::Fail(const char* text) const {
    base::lg::text(base::lg::error, "Board %s error - %s", m_descriptor.c_str(), text);
    return false;
}

bool Board::Fail(const char* text, const std::string& detail) const {
    base::lg::text(base::lg::error, "Board %s error - %s (%s)", m_descriptor.c_str(), text, detail.c_str());
    return false;
}

bool Board::Exchange(const Message& command, Message& answer) {
    return ThreadSafeCommand(command, answer) && CheckResponce(command[0], answer);
}

bool Board::SendSetup(const StreamSetup& setup, Message& answer) {
    Log("sending setup");
    Message command;
    SetCommand(command, CMD_SETUP, lastFull);
    if (!SetFsc(command, setup.fsc)) {
        base::lg::text(base::lg::error, "Board %s error set fsc (%d)", m_descriptor.c_str(), setup.fsc);
        return false;
    }
    if (!SetTh1(command, setup.th1, setup.edge)) {
        base::lg::text(base::lg::error, "Board %s error set th1 (%g, %d)", m_descriptor.c_str(), setup.th1,
                       setup.edge);
        return false;
    }
    SetChannels(command, setup.chon, setup.icp);
    SetHp12(command, setup.highPassOff);
    SetHp34(command, setup.highPassOff);
    SetChSum(command);
    return Exchange(command, answer);
}

}  // namespace device
