#include "device/simboard.h"

#include <algorithm>
#include <cmath>

namespace device {
namespace {

constexpr double statPeriod = 0.25;  // s

// The tacho signal, in volts.
constexpr double tachoLow = 0.8;
constexpr double tachoHigh = 8;

constexpr double tachoClock = 12582912;  // Hz
constexpr double tachoSlowest = 0.01;    // Hz

void PutWord(uint8_t* bytes, double value) {
    const long word = std::lround(value);
    bytes[0] = word >> 8;
    bytes[1] = word;
}

double BatteryWord(double volts) {
    return volts / 8.55 * 65536;
}

double TemperatureWord(double celsius) {
    return (celsius + 273.15) / 0.02;
}

double DcWord(double millivolts) {
    return millivolts / 6025 * 8192;
}

uint8_t* PutSample(uint8_t* bytes, float millivolts) {
    constexpr float full = 1 << 23;
    const auto raw = static_cast<int32_t>(std::clamp(millivolts / 1725 * (1 << 20), -full, full - 1));
    bytes[0] = raw;
    bytes[1] = raw >> 8;
    bytes[2] = raw >> 16;
    return bytes + 3;
}

}  // namespace

SimBoard::SimBoard(const Settings& settings)
    : m_settings(settings), m_machine(settings.machine), m_inLoader(settings.loader) {}

SimBoard::Settings SimBoard::Get() const {
    const std::lock_guard lock(m_mutex);
    return m_settings;
}

void SimBoard::Set(const Settings& settings) {
    const std::lock_guard lock(m_mutex);
    m_settings = settings;
    m_machine.Set(settings.machine, Now());
    if (settings.silent) m_due = never;
}

void SimBoard::Play(std::unique_ptr<Source> source) {
    const std::lock_guard lock(m_mutex);
    m_played = std::move(source);
    const bool isStreaming = m_work == &SimBoard::SendFrame && m_due != never;
    if (isStreaming) BeginSource();
}

bool SimBoard::IsPlaying() const {
    const std::lock_guard lock(m_mutex);
    return m_played != nullptr;
}

void SimBoard::Plug(bool in) {
    const std::lock_guard lock(m_mutex);
    m_plugged = in;
    m_inLoader = m_settings.loader;
    m_output.clear();
    m_taken = 0;
    m_due = never;
    m_unplugged.notify_all();
}

const char* SimBoard::open(const std::string& descriptor) {
    const std::lock_guard lock(m_mutex);
    return m_plugged && descriptor == "RXC" ? nullptr : "ftdi not opened";
}

int SimBoard::write(const uint8_t* bytes, int count) {
    const std::lock_guard lock(m_mutex);
    if (!m_plugged) return -1;
    Message command;
    if (m_settings.silent || count != static_cast<int>(command.size())) return count;
    std::copy_n(bytes, count, command.begin());
    const int last = command[2];
    if (last < count && command[last] == ChSum(bytes, last)) Obey(command);
    return count;
}

int SimBoard::read(uint8_t* bytes, int count) {
    std::unique_lock lock(m_mutex);
    const double end = Now() + std::chrono::duration<double>(pollTime).count();
    while (m_plugged) {
        Work();
        if (const int there = std::min<int>(count, m_output.size() - m_taken); there > 0) {
            std::copy_n(m_output.begin() + m_taken, there, bytes);
            m_taken += there;
            return there;
        }
        const double now = Now();
        if (now >= end) return 0;
        m_unplugged.wait_for(lock, Scaled(std::chrono::duration<double>(std::min(end, m_due) - now)));
    }
    return -1;
}

void SimBoard::purge() {
    const std::lock_guard lock(m_mutex);
    m_taken = m_output.size();
}

double SimBoard::Now() const {
    return std::chrono::duration<double>(std::chrono::steady_clock::now() - m_start).count() / timeScale;
}

void SimBoard::Plan(void (SimBoard::*work)(), double in, double period) {
    m_work = work;
    m_due = Now() + in;
    m_period = period;
}

/// A reader who is late gets all that he missed, piece by piece.
void SimBoard::Work() {
    if (m_taken < m_output.size() || Now() < m_due) return;
    m_due += m_period;
    (this->*m_work)();
}

uint8_t* SimBoard::Extend(int count) {
    m_output.erase(m_output.begin(), m_output.begin() + m_taken);
    m_taken = 0;
    m_output.resize(m_output.size() + count);
    return m_output.data() + m_output.size() - count;
}

void SimBoard::BeginSource() {
    GetSource().Begin(Now(), FS_POSSIBLE[m_rate], TRIG_DELAYS[m_rate] - 1);
}

void SimBoard::Obey(const Message& command) {
    const uint8_t code = command[0];
    if (m_inLoader && code != CMD_CHECK_LOADER && code != CMD_SKIP_LOADER) return;
    switch (code) {
        case CMD_CHECK_LOADER:
            return Answer({code, m_inLoader ? code : uint8_t{0}}, lastEmpty);
        case CMD_SKIP_LOADER:
            m_inLoader = false;
            return;
        case CMD_SN:
            return SendIdentity();
        case CMD_SETUP:
            return Configure(command);
        case CMD_STOP_DATA:
            m_due = never;
            return Answer({code, code}, lastEmpty);
        case CMD_START_DATA: {
            const double period = 8.0 * GetPacketCnt() / FS_POSSIBLE[m_rate];
            BeginSource();
            PutHead(Extend(headLen));
            return Plan(&SimBoard::SendFrame, period, period);
        }
        case CMD_EXTENSIONS:
            if (command[4] & 1) return Plan(&SimBoard::SendStatistics, statPeriod, statPeriod);
            m_due = never;
            return SendStatistics();
        case CMD_DETECT_TH:
            return Plan(&SimBoard::SendThreshold, (command[4] << 8 | command[5]) / 1000.0);
    }
}

void SimBoard::Answer(Message answer, int last) {
    answer[2] = last;
    answer[last] = ChSum(answer.data(), last) ^ (m_settings.wrongSum ? 0xFF : 0);
    std::ranges::copy(answer, Extend(answer.size()));
}

void SimBoard::SendIdentity() {
    Message answer = {CMD_SN, CMD_SN, 0, 'S', 'I', 'M', '0', '0', '0', '0', '0', '1'};
    answer[13] = m_settings.firmware >> 16;
    answer[14] = m_settings.firmware >> 8;
    answer[15] = m_settings.firmware;
    Answer(answer, lastFull);
}

void SimBoard::Configure(const Message& command) {
    m_rate = std::ranges::find(MASK_FS, command[3] & ~0x03) - MASK_FS.begin();
    m_slots.clear();
    for (int shift = 6; shift >= 0; shift -= 2) {
        const int channel = m_settings.order >> shift & 3;
        if (command[4] & MASK_CHUSED[channel]) m_slots.push_back(channel);
    }

    Message answer = {CMD_SETUP, CMD_SETUP};
    for (int i = 0; i < 4; ++i)
        answer[4] |= m_settings.openIcp[i] ? 0 : MASK_ICP[i];
    answer[6] = m_settings.order;
    for (int i = 0; i < 6; ++i)  // calibration factors of 1
        PutWord(&answer[13 + 4 * i], 0x3F80);
    Answer(answer, lastFull);
}

void SimBoard::SendStatistics() {
    Message answer = {CMD_EXTENSIONS, CMD_EXTENSIONS};
    PutWord(&answer[18], BatteryWord(m_settings.battery));
    PutWord(&answer[26], TemperatureWord(m_settings.tempInt));
    PutWord(&answer[28], TemperatureWord(m_settings.tempExt));
    if (const double speed = GetSource().Speed(Now()); speed > tachoSlowest) {
        const auto period = static_cast<uint32_t>(tachoClock / speed);
        PutWord(&answer[30], period >> 16);
        PutWord(&answer[32], period & 0xFFFF);
    }
    Answer(answer, lastFull);
}

void SimBoard::SendThreshold() {
    const bool isTurning = GetSource().Speed(Now()) > tachoSlowest;
    Message answer = {CMD_DETECT_TH, isTurning ? CMD_DETECT_TH : ANS_SWING};
    PutWord(&answer[6], (tachoLow + tachoHigh) / 2 * 6553);
    PutWord(&answer[8], tachoHigh * 409.6);
    PutWord(&answer[10], tachoLow * 409.6);
    Answer(answer, 12);
}

/// Writes the head that closes a frame.
void SimBoard::PutHead(uint8_t* head) {
    std::copy_n("RXC", 3, head);
    head[3] = m_counter;
    for (int i = 0; i < 4; ++i)
        head[6] |= m_settings.openIcp[i] ? MASK_CHUSED[i] : 0;
    if (m_counter % 2 == 0) {
        for (int i = 0; i < 4; ++i)
            PutWord(head + 7 + 2 * i, DcWord(m_settings.dc[i]));
    } else {
        PutWord(head + 7, BatteryWord(m_settings.battery));
        PutWord(head + 9, TemperatureWord(m_settings.tempExt));
        PutWord(head + 11, TemperatureWord(m_settings.tempInt));
    }
    head[15] = ChSum(head, 15);
    ++m_counter;
}

void SimBoard::SendFrame() {
    uint8_t* out = Extend(GetFrameLen(GetPacketCnt(), m_slots.size()));
    for (int i = 0; i < GetPacketCnt(); ++i) {
        uint8_t tacho = 0;
        uint8_t mask = 1;
        for (const Source::Sample& sample : GetSource().Next()) {
            for (const int channel : m_slots)
                out = PutSample(out, sample.channels[channel]);
            if (sample.mark) tacho |= mask;
            mask <<= 1;
        }
        *out++ = tacho;
    }
    PutHead(out);
    if (m_settings.losesFrames && m_counter % 4 == 0) m_taken = m_output.size();
}

}  // namespace device
