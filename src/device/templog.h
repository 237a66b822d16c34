#pragma once

#include <cstdint>

/// The history of the instrument's internal temperature, in "temperature.txt" of the log folder: one line for
/// each run of the program, with the lowest and highest values of the run and of all runs up to it.
namespace device::templog {

void start();  // without a file to write to, the program does without the history
void stop();

/// Takes each internal temperature that the board tells, as a raw word. One thread at a time.
void lg(uint16_t word);

}  // namespace device::templog
