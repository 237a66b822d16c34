#pragma once

#include <functional>
#include <string>
#include <sys/time.h>
#include <vector>

#include "device/bridge.h"
#include "events/gpio.h"
#include "events/keyboard.h"
#include "host/host.h"
#include "kovra/core/time.h"
#include "storage/storage.h"

namespace instrument {

/// Where the program meets the machine underneath, but for the display (see main.cpp). Each place is a
/// variable of the layer that uses it. At first they hold what the instrument needs; a PC and tests put
/// something else there:
///
///     instrument::Hardware{.host = &machine, .board = &board}.Use();
///
/// What is not named stays as it is. A `Hardware` that was made before remembers the old values, and its
/// Use puts them back.
struct Hardware {
    host::Host* host = host::current;  // runs other programs, mounts
    std::function<int(const timeval&)> setClock = kovra::setSystemClock;
    std::function<int()> openKeypad = events::openKeypad;
    std::string gpio = events::gpio::root;           // the folder of the GPIO files
    device::Bridge* board = device::bridge;          // the way to the measurement board
    std::vector<std::string> disk = storage::paths;  // what the flash disk may be called
    std::string mounted = storage::pathmnt;          // where the flash disk is mounted
    std::string data = storage::pathdata;            // the data folder on the flash disk
    int diskSecond = storage::second;                // ms that the disk is given to settle after each step

    /// To be called before anything starts that uses these variables.
    void Use() const {
        host::current = host;
        kovra::setSystemClock = setClock;
        events::openKeypad = openKeypad;
        events::gpio::root = gpio;
        device::bridge = board;
        storage::paths = disk;
        storage::pathmnt = mounted;
        storage::pathdata = data;
        storage::second = diskSecond;
    }
};

}  // namespace instrument
