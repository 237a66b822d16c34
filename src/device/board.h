#pragma once

#include <array>
#include <atomic>
#include <cstdint>
#include <mutex>
#include <string>
#include <vector>

#include "device/bridge.h"
#include "device/protocol.h"

// The measurement board, command by command. What holds it connected, and what the rest of the program calls,
// is in device.h; the messages are in protocol.h.
namespace device {

/// How long a read waits for bytes that do not come.
struct Patience {
    int emptyPolls = 10;                      // the last one ends the read
    const std::atomic<bool>* goOn = nullptr;  // with false here, the first one does
};

/// What the board tells of itself.
struct Stat {
    float speed = 0;  // tacho pulses per second
    uint16_t battery = 0xFFFF;
    uint16_t tempInt = 0;
    uint16_t tempExt = 0;
};

/// The link to the measurement board. Every operation logs its steps and its failures, and answers false when
/// it failed; none is repeated.
class Board {
public:
    void SetDescriptor(const std::string& descriptor);  // of the USB device to open, at most 8 characters

    bool Open();
    void Close();
    bool IsOpen() const { return m_bridge; }

    // Bytes.

    bool Purge();         // drops what waits in the bridge
    bool FinishStream();  // reads until nothing more comes
    bool SetChunkSize(int size);
    bool Write(const uint8_t* bytes, int count);
    bool Read(uint8_t* bytes, int count, int& received);           // what is there
    bool Read(uint8_t* bytes, int count, Patience patience = {});  // all of it

    // Messages. A command and its answer are one exchange, whichever threads use the board.

    bool WriteCommand(const Message& command);
    bool ReadResponse(Message& answer, Patience patience = {});
    bool ThreadSafeCommand(const Message& command);
    bool ThreadSafeCommand(const Message& command, Message& answer, Patience patience = {});
    bool ThreadSafeCommandNoLog(const Message& command, Message& answer);
    bool CheckResponce(uint8_t code, const Message& answer, bool ans = true) const;

    // What the board can do.

    bool CheckLoader(bool& loader, Patience patience = {});  // it runs its loader, not its application
    void SkipLoader();
    bool ReadSn();
    const std::string& Serial() const { return m_serial; }  // as last read
    const std::vector<uint8_t>& Info() const { return m_info; }

    bool Setup(const StreamSetup& setup, StreamParam& param);  // for a run
    bool Setup(const StreamSetup& setup);                      // for the time between
    bool StartTransfer();
    void StopTransfer();

    // Statistics, with the strobe at a frequency in Hz or, for 0, off. Once, where the speed stays as it was;
    // or again and again from startStat to stopStat.
    bool getStat(float strobe, Stat& stat);
    bool startStat(float strobe, bool external, uint8_t pulsesPerRevolution);  // external: by the tacho
    bool readStat(Stat& stat);
    bool stopStat(float strobe, Stat& stat);

private:
    void Log(const char* text) const;
    void Log(const char* text, const uint8_t* bytes, int count) const;
    bool Fail(const char* text) const;
    bool Fail(const char* text, const std::string& detail) const;

    bool Exchange(const Message& command, Message& answer);  // with all checks
    bool SendSetup(const StreamSetup& setup, Message& answer);

    std::string m_descriptor = "RXC";
    Bridge* m_bridge = nullptr;  // while open
    std::mutex m_mutex;          // held for one exchange
    std::string m_serial;
    std::vector<uint8_t> m_info;
};

extern Board board;

}  // namespace device
