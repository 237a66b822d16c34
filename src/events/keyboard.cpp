#include "events/keyboard.h"

#include <chrono>
#include <fcntl.h>
#include <linux/input.h>
#include <poll.h>
#include <span>
#include <stdexcept>
#include <sys/ioctl.h>
#include <unistd.h>

#include "base/check.h"
#include "base/lg.h"

namespace events {

namespace {

const std::string SZ_INPUT_EVENT = "/dev/input/event";
constexpr const char* keyboard = txtSources[SOURCE_KEYBOARD];

using Bitmap = std::array<uint8_t, KEY_CNT / 8>;

/// What the device reports of a kind of events; kind 0 asks for the kinds themselves.
Bitmap Capabilities(int fd, const std::string& path, int kind) {
    Bitmap bits = {};
    base::checkIoctl(fd, path.c_str(), ::ioctl(fd, EVIOCGBIT(kind, bits.size()), bits.data()));
    return bits;
}

bool Has(const Bitmap& bits, int bit) {
    return bits[bit / 8] >> bit % 8 & 1;
}

bool HasEnterKey(int fd, const std::string& path) try {
    return Has(Capabilities(fd, path, 0), EV_KEY) && Has(Capabilities(fd, path, EV_KEY), KEY_ENTER);
} catch (const std::runtime_error&) {
    return false;
}

int OpenDevice() {
    // Without a keypad the path ends in -1, and can't be opened.
    const std::string path = SZ_INPUT_EVENT + std::to_string(findKeyboard());
    const int fd = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (fd < 0) return fd;

    unsigned repeat[2] = {500, 100};  // ms until the first autorepeat, and between the others
    try {
        base::checkIoctl(fd, keyboard, ::ioctl(fd, EVIOCSREP, repeat));
    } catch (const std::runtime_error&) {
        ::close(fd);
        throw;
    }
    ::ioctl(fd, EVIOCGREP, repeat);
    base::lg::text(base::lg::trace, "%s delay = %dms, repeat=%dms", keyboard, repeat[0], repeat[1]);
    return fd;
}

}  // namespace

std::function<int()> openKeypad = OpenDevice;

int findKeyboard() try {
    for (int number = 0;; ++number) {
        const std::string path = SZ_INPUT_EVENT + std::to_string(number);
        const int fd = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
        base::checkOpen(fd, path.c_str());
        const bool found = HasEnterKey(fd, path);
        base::checkClose(fd, path.c_str(), ::close(fd));
        if (found) {
            base::lg::text(base::lg::trace, "keyboard found %s", path.c_str());
            return number;
        }
    }
} catch (const std::runtime_error&) {
    base::lg::text(base::lg::error, "keyboard not found");
    return -1;
}

PollerForKeyboard::PollerForKeyboard(int fd) : Poller(POLLIN, fd, SOURCE_KEYBOARD) {
    m_last = {.source = SOURCE_KEYBOARD, .fd = fd, .type = EV_KEY};
}

void PollerForKeyboard::process(Event& event) {
    std::array<input_event, 128> records;
    const ssize_t size = ::read(m_fd, records.data(), sizeof records);
    // These throw at the end of the device, after a failure, and for a part of a record.
    if (size == 0) base::checkRead(m_fd, name(), size, sizeof records);
    if (size < 0 || size % sizeof(input_event) != 0) base::checkRead(m_fd, name(), size, sizeof(input_event));

    event.source = SOURCE_OTHER;
    m_last.code = 0;
    const auto now = std::chrono::steady_clock::now().time_since_epoch();
    m_last.time = std::chrono::duration_cast<std::chrono::milliseconds>(now).count();
    for (const input_event& record : std::span(records).first(size / sizeof(input_event))) {
        if (record.type != EV_KEY) continue;
        // Within one read, a record that equals the key record before it is dropped.
        if (record.code == m_last.code && record.value == m_last.value) continue;
        m_last.code = record.code;
        m_last.value = record.value;
        if (record.value == 0 || record.value == 1) m_last.repeat = 0;
        if (record.value == 2) ++m_last.repeat;
        if (event.source == SOURCE_OTHER) {
            event = m_last;
            resetPowerManagement();
        } else {
            eventsBuf.push_back(m_last);
        }
    }
}

}  // namespace events
