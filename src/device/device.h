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
void Stop();           // StopThread, then WaitForFinish
void StopThread();     // tells the thread to stop, and does not wait
void WaitForFinish();  // waits for the thread and closes the board

/// Takes the board away from the thread, for a measurement. The board stays open; ReleaseBoard gives it back.
void CaptureBoard();
void ReleaseBoard();  // does nothing when the board is not captured
bool isCaptured();

/// Captures the board for as long as this object lives; does nothing where the board is captured already.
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
bool isInitialized();  // the board is connected and answers; it may run its loader
void skipLoader();     // starts the board's application

// What the board is; empty until it was connected.

std::string GetSerial();  // nine characters
void GetSerial(std::string& serial);
std::vector<uint8_t> GetInfo();
uint32_t GetFwVersion();

// What the board measures by itself. Battery and temperatures are raw words, see BatteryVolts and
// engine::frame2temperature; they are forgotten with the connection.

uint16_t GetBattery();  // 0xFFFF: not read yet
uint16_t GetTempInt();  // 0: not read yet
uint16_t GetTempExt();  // 0: not read yet
double GetSpeed();      // tacho pulses per second; measured while strobe or thermometer is on

// Called by whoever has the board: its thread, or a measurement, which finds battery and temperatures in its
// stream, but no speed.
void SetBattery(uint16_t word);
void SetTemp(uint16_t internal, uint16_t external);
void SetSpeed(double speed);

void SetBatteryInterval(int seconds);  // between two polls of the board
void TurnOnTemp();                     // reads the temperatures continuously
void TurnOffTemp();

/// Sets the inputs up for the time when nothing measures: sensor supplies and tacho threshold.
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

/// The values are in order of rising voltage. To be called before other threads read them.
void setBatteryValues(std::vector<BatteryValue> values);
bool hasBatteryValues();
inline constexpr double maxBatteryVolts = 8.55;  // the voltage of the board's highest word
double BatteryVolts(uint16_t word);
int BatteryPercent(double volts);  // -1 below the lowest value; 0 when there are no values

enum TachoThResult {
    TACHO_TH_OK = 0,
    TACHO_TH_NO_ANSWER = 1,
    TACHO_TH_SMALL_SWING = 2,
    TACHO_TH_BAD_ANSWER = 3
};

/// Lets the board find a threshold in the middle of its tacho signal, and the signal's extremes, all in
/// volts. The board must be captured. `watchTime` is how long it watches the signal, in ms; old firmware
/// knows only one time, which is written back at once, for another thread that shows the progress.
TachoThResult autoTachoTh(double& level, double& minimum, double& maximum, std::atomic<uint16_t>& watchTime);

}  // namespace device
