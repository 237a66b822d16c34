#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <string>

// The instrument's ten GPIO lines, reached through the files of the kernel's sysfs interface.
namespace events::gpio {

enum HighLow : int32_t { LOW = 0, HIGH = 1 };
enum InOut : int32_t { INPUT = 0, OUTPUT = 1 };

// Lines by their index in the table of pins.
inline constexpr int lamp = 0;        // LOW lights it
inline constexpr int board = 1;       // set LOW before each attempt to connect to the measurement board
inline constexpr int boardPower = 3;  // HIGH is on
inline constexpr int flashDisk = 5;   // HIGH attaches the disk to the instrument, LOW to the PC
inline constexpr int boardLink = 6;   // HIGH selects the external link, LOW the internal one
inline constexpr int display = 7;     // LOW is on
inline constexpr int usbCable = 9;    // the only input: LOW while a cable is plugged in

struct Pin {
    unsigned number;  // the kernel's number of the line
    int fd;           // the descriptor of its value file, -1 while closed
    InOut direction;
    std::atomic<HighLow> value;  // as last written or read
};
extern std::array<Pin, 10> pins;

/// The folder of the GPIO files.
extern std::string root;

/// Sets all lines up, or none.
bool create();
bool destroy();

bool pin_write(int index, HighLow level);
bool pin_toggle(int index);
bool pin_read(int index, HighLow& level);  // the level of an input now
bool pin_get(int index, HighLow& level);   // the level last written or read
int pin_getfd(int index);
bool pin_setdir(int index, InOut direction);
int pin_cnt();

// The steps of the functions above, by the kernel's number of the line or by descriptor.
bool pin_export(unsigned number);
bool pin_unexport(unsigned number);
bool pin_set_direction(unsigned number, const char* direction);  // "in"; "high" and "low" make an output
bool pin_set_edge(unsigned number, const char* edge);
bool pin_set_active_low(unsigned number, bool activeLow);
int pin_fd_open_rd(unsigned number);
int pin_fd_open_wr(unsigned number);
void pin_fd_close(int fd);
bool pin_write_value(int fd, HighLow level);
bool pin_read_value(int fd, HighLow& level);

}  // namespace events::gpio
