#pragma once

#include <atomic>
#include <chrono>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

#include "base/lg.h"
#include "base/paths.h"
#include "device/device.h"
#include "device/simboard.h"
#include "device/templog.h"
#include "events/loop.h"
#include "files.h"

/// A simulated board that remembers the commands it was sent.
class SpiedBoard : public device::SimBoard {
public:
    int write(const uint8_t* bytes, int count) override {
        {
            const std::lock_guard lock(m_spyMutex);
            m_commands.emplace_back(bytes, bytes + count);
        }
        // A board that still streams sends what is due before it answers. The simulated one makes it only
        // when it is read.
        if (bytes[0] == device::CMD_SN) read(nullptr, 0);
        return SimBoard::write(bytes, count);
    }

    using Command = std::vector<uint8_t>;

    /// The commands sent since the last call.
    std::vector<Command> Commands() {
        const std::lock_guard lock(m_spyMutex);
        return std::exchange(m_commands, {});
    }

    std::vector<int> Codes() {
        std::vector<int> codes;
        for (const Command& command : Commands())
            codes.push_back(command[0]);
        return codes;
    }

private:
    std::mutex m_spyMutex;
    std::vector<Command> m_commands;
};

/// The board's thread with a simulated board, in a world that runs ten times as fast.
class Link : public Loop {
protected:
    Link() {
        base::paths::init(folder.Path("bin/kovra"));
        base::lg::start(0, base::paths::logdir);
        device::bridge = &sim;
        device::timeScale = 0.1;
        device::templog::start();
    }
    ~Link() override {
        device::ModeOff();
        device::TurnOffTemp();
        device::SetBatteryInterval(60);
        device::Stop();
        device::SetBattery(0xFFFF);  // as if nothing was ever read
        device::SetTemp(0, 0);
        device::SetSpeed(0);
        device::templog::stop();
        base::lg::stop();
        device::timeScale = 1;
    }

    /// Waits for something to happen, 20 s at most.
    static bool Await(const std::function<bool()>& happened) {
        for (int i = 0; i < 2000; ++i) {
            if (happened()) return true;
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
        }
        return false;
    }

    static double Seconds(const std::function<void()>& function) {
        const auto start = std::chrono::steady_clock::now();
        function();
        return std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count();
    }

    TempFolder folder;
    SpiedBoard sim;
};
