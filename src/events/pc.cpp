#include "events/pc.h"

#include <fcntl.h>
#include <filesystem>
#include <fstream>
#include <linux/input.h>
#include <stdexcept>
#include <sys/eventfd.h>
#include <unistd.h>

#include "events/events.h"
#include "events/gpio.h"
#include "events/poller.h"

namespace events::pc {

using namespace std::chrono_literals;

// When nobody reads, keys are lost, as they are with a real keypad; the window must not wait for a reader.
Keypad::Keypad() {
    if (::pipe2(m_ends, O_CLOEXEC) == 0) ::fcntl(m_ends[1], F_SETFL, O_NONBLOCK);
}

Keypad::~Keypad() {
    ::close(m_ends[0]);
    ::close(m_ends[1]);
}

// The caller gets a copy. The end itself stays open: without a reader the next key would end the program.
int Keypad::Open() const {
    return ::fcntl(m_ends[0], F_DUPFD_CLOEXEC, 0);
}

void Keypad::Press(uint16_t code, Clock::time_point now) {
    if (!m_down.insert(code).second) return;
    Write(code, 1);
    m_repeating = code;
    m_next = now + 500ms;
}

void Keypad::Release(uint16_t code) {
    if (m_down.erase(code) == 0) return;
    Write(code, 0);
    m_repeating = 0;  // as the kernel does, whichever key was released
}

void Keypad::Repeat(Clock::time_point now) {
    if (m_repeating == 0 || now < m_next) return;
    Write(m_repeating, 2);
    m_next = std::max(m_next + 100ms, now);
}

void Keypad::Write(uint16_t code, int32_t value) {
    const input_event record = {.type = EV_KEY, .code = code, .value = value};
    [[maybe_unused]] const ssize_t lostWhenFull = ::write(m_ends[1], &record, sizeof record);
}

bool UseGpioFolder(const std::string& folder) {
    const auto write = [&](const std::string& name, const char* text) {
        return static_cast<bool>(std::ofstream(folder + "/" + name) << text << std::flush);
    };
    std::error_code failed;
    std::filesystem::create_directories(folder, failed);
    bool done = write("export", "") && write("unexport", "");
    for (const gpio::Pin& pin : gpio::pins) {
        const std::string line = "gpio" + std::to_string(pin.number);
        std::filesystem::create_directories(folder + "/" + line, failed);
        done = done && write(line + "/direction", "in") && write(line + "/edge", "none") &&
               write(line + "/active_low", "0") && write(line + "/value", "1");
    }
    gpio::root = folder;
    return done;
}

Cable::Cable() : m_fd(::eventfd(0, EFD_NONBLOCK | EFD_CLOEXEC)) {}

Cable::~Cable() {
    ::close(m_fd);
}

// The loop closes its descriptors when it stops, so it gets a copy: the cable may be plugged at any time.
bool Cable::Watch() const try {
    registerPoller(std::make_unique<PollerForEvent>(::fcntl(m_fd, F_DUPFD_CLOEXEC, 0), SOURCE_USB_PLUG));
    return true;
} catch (const std::runtime_error&) {
    return false;  // the log has the reason
}

void Cable::Plug(bool in) const {
    const int value = gpio::pin_fd_open_wr(gpio::pins[gpio::usbCable].number);
    gpio::pin_write_value(value, in ? gpio::LOW : gpio::HIGH);
    gpio::pin_fd_close(value);
    signal(m_fd);
}

}  // namespace events::pc
