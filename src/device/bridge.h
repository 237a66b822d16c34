#pragma once

#include <chrono>
#include <cstdint>
#include <string>

namespace device {

/// The USB bridge that the measurement board sits behind, with the calls that Board makes of it.
class Bridge {
public:
    virtual ~Bridge() = default;

    virtual const char* open(const std::string& descriptor) = 0;  // answers null, or what failed
    virtual void close() = 0;                                     // is called after a failed open, too

    /// Answers how many bytes were taken, below 0 for an error.
    virtual int write(const uint8_t* bytes, int count) = 0;

    /// Answers how many bytes came; 0 when none came within pollTime, below 0 for an error.
    virtual int read(uint8_t* bytes, int count) = 0;

    virtual void purge() = 0;             // drops what waits in either direction
    virtual bool setChunk(int size) = 0;  // how much the bridge hands over at a time
    virtual std::string errorText() = 0;  // tells why the last call failed
};

/// The bridge in use: the real one, until a PC or a test puts a simulated board in its place. To be set
/// before device::Start, which connects to the board.
extern Bridge* bridge;

inline constexpr std::chrono::milliseconds pollTime{255};  // how long a read waits for data

/// How long a second lasts for everything that waits for the board, and for the simulated board itself. At
/// 0.1 it all runs ten times as fast.
inline double timeScale = 1;

inline std::chrono::duration<double> Scaled(std::chrono::duration<double> time) {
    return time * timeScale;
}

}  // namespace device
