#pragma once

#include <array>
#include <chrono>
#include <condition_variable>
#include <cstdint>
#include <limits>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "device/bridge.h"
#include "device/machine.h"
#include "device/protocol.h"

namespace device {

/// A measurement board without the instrument, in the place of the USB bridge. It obeys the commands and
/// streams what it measures, at the pace of the real one:
///
///     static device::SimBoard board;
///     device::bridge = &board;
class SimBoard : public Bridge {
public:
    struct Settings {
        Machine::Settings machine = {};
        std::array<double, 4> dc = {5000, 2500, 1000, 0};  // mV
        double battery = 7.7;                              // V
        double tempInt = 31;                               // degrees Celsius
        double tempExt = 25;
        uint32_t firmware = 0x160602;
        uint8_t order = 0x1B;  // the channel in each slot of a packet, two bits each: 0, 1, 2, 3

        // What can be wrong.
        bool loader = false;       // when it is plugged in, it waits in its loader
        bool silent = false;       // it neither hears nor says anything
        bool wrongSum = false;     // its answers have wrong check bytes
        bool losesFrames = false;  // each fourth frame is missing
        Channels openIcp = {};     // channels whose sensor takes no supply
    };

    SimBoard() : SimBoard(Settings()) {}
    explicit SimBoard(const Settings& settings);

    // What happens to the board; from any thread.
    Settings Get() const;
    void Set(const Settings& settings);
    void Plug(bool in);

    /// Measures `source` in place of the machine of its settings; null: that machine again.
    void Play(std::unique_ptr<Source> source);
    bool IsPlaying() const;

    const char* open(const std::string& descriptor) override;
    void close() override {}
    int write(const uint8_t* bytes, int count) override;
    int read(uint8_t* bytes, int count) override;
    void purge() override;
    bool setChunk(int) override { return true; }
    std::string errorText() override { return "no simulated board plugged in"; }

private:
    static constexpr double never = std::numeric_limits<double>::infinity();

    double Now() const;  // s
    Source& GetSource() { return m_played ? *m_played : m_machine; }
    void BeginSource();

    // What the board does by itself: `work` after `in` seconds, then every `period`.
    void Plan(void (SimBoard::*work)(), double in, double period = never);
    void Work();

    uint8_t* Extend(int count);  // makes the output so many bytes longer, and answers where they begin

    void Obey(const Message& command);
    void Answer(Message answer, int last);
    void SendIdentity();
    void Configure(const Message& command);
    void SendStatistics();
    void SendThreshold();
    void SendFrame();
    void PutHead(uint8_t* head);

    const std::chrono::steady_clock::time_point m_start = std::chrono::steady_clock::now();

    mutable std::mutex m_mutex;  // guards everything below
    std::condition_variable m_unplugged;
    Settings m_settings;
    Machine m_machine;
    std::unique_ptr<Source> m_played;  // measured in the machine's place, unless null
    bool m_plugged = true;
    bool m_inLoader;

    std::vector<uint8_t> m_output;
    size_t m_taken = 0;  // bytes of the output that were read

    void (SimBoard::*m_work)() = nullptr;
    double m_due = never;
    double m_period = never;

    // The stream of frames.
    int m_rate = 0;            // index in FS_POSSIBLE
    std::vector<int> m_slots;  // the channel in each slot of a packet
    uint8_t m_counter = 0;
};

}  // namespace device
