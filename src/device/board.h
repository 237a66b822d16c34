#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <mutex>
#include <string>
#include <vector>

#include "device/bridge.h"
#include "device/protocol.h"

// The measurement board, command by command. The engine reads its stream through this; the rest of the
// program uses device.h, which holds the board connected. The messages are in protocol.h.
namespace device {

/// How long a read waits for bytes that do not come.
struct Patience {
    int emptyPolls = 10;                      // after so many polls without a byte the read fails
    const std::atomic<bool>* goOn = nullptr;  // once this is false, the first poll without a byte is enough
};

/// What the board tells of itself. Battery and temperatures are raw words, as in device.h.
struct Stat {
    float speed = 0;  // tacho pulses per second
    uint16_t battery = 0xFFFF;
    uint16_t tempInt = 0;
    uint16_t tempExt = 0;
};

/// The link to the measurement board. An operation that fails logs why and answers false; none is tried
/// again.
class Board {
public:
    void SetDescriptor(const std::string& descriptor);  // the USB device to open, at most 8 characters

    bool Open();
    void Close();
    bool IsOpen() const { return m_bridge; }

    // Bytes.

    bool Purge();         // drops what waits in the bridge
    bool FinishStream();  // reads until nothing more comes
    bool SetChunkSize(int size);
    bool Write(const uint8_t* bytes, int count);
    bool Read(uint8_t* bytes, int count, int& received);           // what is there, at most `count` bytes
    bool Read(uint8_t* bytes, int count, Patience patience = {});  // waits for all `count` bytes

    // Messages. In the ThreadSafe functions no other thread's command comes between a command and its answer.

    bool WriteCommand(const Message& command);
    bool ReadResponse(Message& answer, Patience patience = {});
    bool ThreadSafeCommand(const Message& command);
    bool ThreadSafeCommand(const Message& command, Message& answer, Patience patience = {});
    bool ThreadSafeCommandNoLog(const Message& command, Message& answer);
    bool CheckResponce(uint8_t code, const Message& answer, bool ans = true) const;

    // What the board can do.

    bool CheckLoader(bool& loader, Patience patience = {});  // tells whether the board runs its loader
    void SkipLoader();
    bool ReadSn();
    const std::string& Serial() const { return m_serial; }  // as ReadSn found it
    const std::vector<uint8_t>& Info() const { return m_info; }

    bool Setup(const StreamSetup& setup, StreamParam& param);  // for a measurement
    bool Setup(const StreamSetup& setup);                      // for the time when nothing measures
    bool StartTransfer();
    void StopTransfer();

    // Statistics, and the strobe: `strobe` is its frequency in Hz, 0 turns it off; `external` lets it flash
    // with the tacho. getStat asks for the statistics once, and doesn't set the speed in `stat`; from
    // startStat to stopStat the board sends them again and again.
    bool getStat(float strobe, Stat& stat);
    bool startStat(float strobe, bool external, uint8_t pulsesPerRevolution);
    bool readStat(Stat& stat);
    bool stopStat(float strobe, Stat& stat);

private:
    void Log(const char* text) const;
    void Log(const char* text, const uint8_t* bytes, int count) const;
    bool Fail(const char* text) const;
    bool Fail(const char* text, const std::string& detail) const;

    bool Exchange(const Message& command, Message& answer);  // fails also on a faulty answer
    bool SendSetup(const StreamSetup& setup, Message& answer);

    std::string m_descriptor = "RXC";
    Bridge* m_bridge = nullptr;  // null while closed
    std::mutex m_mutex;          // held while a command waits for its answer
    std::string m_serial;
    std::vector<uint8_t> m_info;
};

extern Board board;

}  // namespace device
