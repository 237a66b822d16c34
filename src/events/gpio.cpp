#include "events/gpio.h"

#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <unistd.h>

#include "base/lg.h"

namespace events::gpio {

std::array<Pin, 10> pins = {{
    {175, -1, OUTPUT, HIGH},
    {54, -1, OUTPUT, HIGH},
    {93, -1, OUTPUT, HIGH},
    {63, -1, OUTPUT, HIGH},
    {53, -1, OUTPUT, HIGH},
    {52, -1, OUTPUT, LOW},
    {50, -1, OUTPUT, LOW},
    {48, -1, OUTPUT, LOW},
    {166, -1, OUTPUT, HIGH},
    {132, -1, INPUT, HIGH},
}};

std::string root = "/sys/class/gpio";

namespace {

using base::lg::FailedCall;
using base::lg::FailedValue;
using base::lg::Place;

std::string PinFile(unsigned number, const char* name) {
    return root + "/gpio" + std::to_string(number) + "/" + name;
}

int OpenToWrite(const std::string& path) {
    return ::open(path.c_str(), O_WRONLY | O_CLOEXEC);
}

/// Writes a setting of a line, with its final zero byte.
bool WriteSetting(unsigned number, const char* name, const char* text, Place caller = {}) {
    const int fd = OpenToWrite(PinFile(number, name));
    if (fd < 0) return FailedValue("fd", fd, caller);
    const bool done = ::write(fd, text, std::strlen(text) + 1) > 0 || FailedCall("s > 0", caller);
    ::close(fd);
    return done;
}

void Release(Pin& pin) {
    pin_fd_close(pin.fd);
    pin.fd = -1;
    pin_unexport(pin.number);
}

/// The pin of the index. When there is none, the log says so, and the result is null.
Pin* FindPin(const char* operation, int index) {
    if (index >= 0 && index < pin_cnt()) return &pins[index];
    base::lg::text(base::lg::error, "Pin %s Error %d: unknown index", operation, index);
    return nullptr;
}

/// The pin of the index, if it has this direction. Else the log says what is wrong, and the result is null.
Pin* FindPin(const char* operation, int index, InOut direction) {
    Pin* pin = FindPin(operation, index);
    if (!pin || pin->direction == direction) return pin;
    base::lg::text(base::lg::error, "Pin %s Error %d: %s pin", operation, index,
                   pin->direction == INPUT ? "input" : "output");
    return nullptr;
}

bool Drive(Pin& pin, int index, HighLow level) {
    if (!pin_write_value(pin.fd, level)) {
        base::lg::text(base::lg::error, "Pin Write Error %d: writing error %d %s", index, errno,
                       std::strerror(errno));
        return false;
    }
    pin.value = level;
    return true;
}

}  // namespace

bool create() {
    for (int i = 0; i < pin_cnt(); ++i) {
        if (pin_setdir(i, pins[i].direction)) continue;
        destroy();
        base::lg::text(base::lg::error, "gpio not created");
        return false;
    }
    base::lg::text(base::lg::trace, "gpio created");
    return true;
}

bool destroy() {
    for (Pin& pin : pins)
        Release(pin);
    return true;
}

bool pin_write(int index, HighLow level) {
    Pin* pin = FindPin("Write", index, OUTPUT);
    return pin && Drive(*pin, index, level);
}

bool pin_toggle(int index) {
    Pin* pin = FindPin("Write", index, OUTPUT);
    return pin && Drive(*pin, index, pin->value == HIGH ? LOW : HIGH);
}

bool pin_read(int index, HighLow& level) {
    Pin* pin = FindPin("Read", index, INPUT);
    if (!pin) return false;
    if (!pin_read_value(pin->fd, level)) {
        base::lg::text(base::lg::error, "Pin Read Error %d: reading error %d %s", index, errno,
                       std::strerror(errno));
        return false;
    }
    pin->value = level;
    return true;
}

bool pin_get(int index, HighLow& level) {
    const Pin* pin = FindPin("Get", index);
    if (pin) level = pin->value;
    return pin;
}

int pin_getfd(int index) {
    return index >= 0 && index < pin_cnt() ? pins[index].fd : -1;
}

bool pin_setdir(int index, InOut direction) {
    Pin* pin = FindPin("Setdir", index);
    if (!pin) return false;
    pin->direction = direction;
    Release(*pin);
    if (!pin_export(pin->number)) return FailedCall("pin_export(pins[i].num)");
    if (direction == OUTPUT) {
        if (!pin_set_direction(pin->number, pin->value == HIGH ? "high" : "low"))
            return FailedCall("pin_set_direction(pins[i].num, pins[i].value == HIGH ? \"high\" : \"low\")");
        pin->fd = pin_fd_open_wr(pin->number);
    } else {
        if (!pin_set_direction(pin->number, "in"))
            return FailedCall("pin_set_direction(pins[i].num, \"in\")");
        pin_set_edge(pin->number, "both");  // a failure costs only the reports of changes
        pin->fd = pin_fd_open_rd(pin->number);
    }
    if (pin->fd < 0) return FailedValue("pins[i].fd", pin->fd);

    HighLow level = pin->value;
    if (direction == OUTPUT) {
        pin_write_value(pin->fd, level);  // may fail: "high" or "low" has set the level already
    } else if (pin_read_value(pin->fd, level)) {
        pin->value = level;
    }
    return true;
}

int pin_cnt() {
    return pins.size();
}

bool pin_export(unsigned number) {
    const int fd = OpenToWrite(root + "/export");
    if (fd < 0) return FailedValue("fd", fd);
    const std::string text = std::to_string(number);
    const ssize_t written = ::write(fd, text.data(), text.size());
    const bool done = written == ssize(text) || FailedCall("s == len");
    ::close(fd);
    return done;
}

bool pin_unexport(unsigned number) {
    const int fd = OpenToWrite(root + "/unexport");
    if (fd < 0) return FailedValue("fd", fd);
    const std::string text = std::to_string(number);
    const ssize_t written = ::write(fd, text.data(), text.size());
    // The kernel refuses a line that was not exported, which is as good.
    const bool done = written < 0 || written == ssize(text) || FailedCall("(s < 0) || (s == len)");
    ::close(fd);
    return done;
}

bool pin_set_direction(unsigned number, const char* direction) {
    return WriteSetting(number, "direction", direction);
}

bool pin_set_edge(unsigned number, const char* edge) {
    return WriteSetting(number, "edge", edge);
}

bool pin_set_active_low(unsigned number, bool activeLow) {
    return WriteSetting(number, "active_low", activeLow ? "1" : "0");
}

int pin_fd_open_rd(unsigned number) {
    return ::open(PinFile(number, "value").c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
}

int pin_fd_open_wr(unsigned number) {
    return OpenToWrite(PinFile(number, "value"));
}

void pin_fd_close(int fd) {
    if (fd >= 0) ::close(fd);
}

// Values are read and written at offset 0, since threads that share a descriptor would move its position.

bool pin_write_value(int fd, HighLow level) {
    return ::pwrite(fd, level == HIGH ? "1" : "0", 2, 0) > 0;
}

bool pin_read_value(int fd, HighLow& level) {
    char value = 0;
    if (::pread(fd, &value, 1, 0) <= 0) return false;
    level = value == '1' ? HIGH : LOW;
    return true;
}

}  // namespace events::gpio
