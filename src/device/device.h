#pragma once

#include <atomic>
#include <cstdint>
#include <string>
#include <vector>

#include "device/board.h"

// The measurement board as the rest of the program sees it. A thread keeps the board connected and, while no
// measurement holds it, asks for its battery, temperatures and tacho speed and drives the strobe. Everything
// here may be called by any thread, unless it says otherwise.
namespace device {

bool Start();
void Stop();           // waits for the thread and closes the board
void StopThread();     // the first half of it, which does not wait
void WaitForFinish();  // the second half

/// Takes the board away from the thread, for a measurement; it stays open. To be given back afterwards.
void CaptureBoard();
void ReleaseBoard();  // does nothing when it is not captured
bool isCaptured();

/// Holds the board as long as it lives. Within another one it changes nothing.
class CapturedBoard {
public:
    CapturedBoard() : m_first(!isCaptured()) {
        if (m_first) CaptureBoard();
    }
    ~CapturedBoard() {
        if (m_first) ReleaseBoard();
    }
    CapturedBoard(const CapturedBoard&) = delete;
    CapturedBoard& operator=(const CapturedBoard&) = delete;

private:
    const bool m_first;
};

bool IsError();        // the last connection, command or poll failed
bool isLoader();       // the board runs its loader, which takes new firmware
bool isInitialized();  // the board is connected and has told what it is
void skipLoader();     // starts the board's application

// What the board is; empty until it was connected.

std::string GetSerial();  // nine characters
void GetSerial(std::string& serial);
std::vector<uint8_t> GetInfo();
uint32_t GetFwVersion();

// What it measures for itself. Raw words, see BatteryVolts and engine::frame2temperature. They are forgotten
// with the connection.

uint16_t GetBattery();  // 0xFFFF: not read yet
uint16_t GetTempInt();  // 0: likewise
uint16_t GetTempExt();
double GetSpeed();  // tacho pulses per second

// A measurement takes them from its stream and hands them on.
void SetBattery(uint16_t word);
void SetTemp(uint16_t internal, uint16_t external);
void SetSpeed(double speed);

void SetBatteryInterval(int seconds);  // between two polls
void TurnOnTemp();                     // reads the temperatures continuously
void TurnOffTemp();

/// The inputs while nothing measures: sensor supplies and tacho threshold.
void Setup(const StreamSetup& setup, double pulsesPerRevolution);

// The strobe. It and the lamp are one light.

void ModeOff();
void ModeStrobo(float frequency);  // Hz
void ModeExternalStrobo();         // flashes with the tacho
void Light();                      // toggles the lamp, unless the strobe is on

/// Nobody needs the board right now: the instrument may switch itself off.
bool IsSleepEnabled();

// The battery's charge.

struct BatteryValue {
    double volts;
    int32_t percent;
};
void setBatteryValues(std::vector<BatteryValue> values);  // by rising voltage; before others read them
bool hasBatteryValues();
inline constexpr double maxBatteryVolts = 8.55;  // the board's highest word
double BatteryVolts(uint16_t word);
int BatteryPercent(double volts);  // -1 below all values, 0 without any

/// Lets the board find a threshold (in volts) in the middle of its tacho signal, whose extremes it answers
/// too. The board must be captured. `time` is how long it watches the signal, in ms; old firmware only knows
/// one time, which is then written back; others may watch it for their progress.
enum TachoThResult {
    TACHO_TH_OK = 0,
    TACHO_TH_NO_ANSWER = 1,
    TACHO_TH_SMALL_SWING = 2,
    TACHO_TH_BAD_ANSWER = 3
};
TachoThResult autoTachoTh(double& level, double& minimum, double& maximum, std::atomic<uint16_t>& time);

}  // namespace device
