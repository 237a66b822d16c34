#include "device/device.h"

#include <algorithm>
#include <atomic>
#include <mutex>
#include <utility>

#include "base/lg.h"
#include "base/thread.h"
#include "device/templog.h"
#include "events/events.h"
#include "events/gpio.h"

namespace device {
namespace {

/// A value that threads share.
template <class T>
class Cell {
public:
    explicit Cell(T value = {}) : m_value(std::move(value)) {}

    T Get() const {
        const std::lock_guard lock(m_mutex);
        return m_value;
    }
    T Set(T value) {  // answers the old value
        const std::lock_guard lock(m_mutex);
        return std::exchange(m_value, std::move(value));
    }

private:
    mutable std::mutex m_mutex;
    T m_value;
};

enum Mode { MODE_OFF = 1, MODE_STROBO = 2, MODE_EXTERNAL_STROBO = 3 };

std::atomic<bool> fError = false;
std::atomic<bool> fCapture = false;
std::atomic<bool> fLoader = false;
std::atomic<bool> fInitialized = false;
std::atomic<bool> fSkipLoader = false;  // skipLoader was called
std::atomic<bool> fSetup = true;        // the board does not have its setup yet

Cell<std::string> serial;
Cell<std::vector<uint8_t>> info;
Cell<int> intervalSeconds(60);
Cell<StreamSetup> setup;
Cell<double> ppr;
Cell<Mode> mode(MODE_OFF);
Cell<float> strobo;
Cell<double> speed;
Cell<bool> tempOn;
Cell<uint16_t> battery(0xFFFF);
Cell<uint16_t> tempInt;
Cell<uint16_t> tempExt;

std::vector<BatteryValue> batteryValues;

constexpr int loaderPolls = 20;  // polls for which a new connection waits for its first answer: 5 s

void Log(const char* text) {
    base::lg::text(base::lg::trace, "DeviceThread %s", text);
}

bool Fail(const char* what) {
    base::lg::text(base::lg::error, "DeviceThread error %s", what);
    return false;
}

/// Nothing old is shown of a board that is gone.
void ForgetValues() {
    SetBattery(0xFFFF);
    tempInt.Set(0);
    tempExt.Set(0);
}

/// Keeps the board connected and serves it.
class DeviceThread : public base::ThreadWithCond {
public:
    ~DeviceThread() override { WaitForFinish(); }

private:
    void ThreadFunc() override;

    // Each answers false when the board has to be connected anew.
    bool Connect();
    bool Serve();
    bool Poll();
    bool Watch();

    void ReadWishes();
    bool IsWatching() const { return m_mode != MODE_OFF || m_tempOn; }
    void Publish() const;

    // What the rest of the program wants, as ReadWishes found it.
    Mode m_mode = MODE_OFF;
    float m_strobo = 0;  // Hz, 0 for off
    bool m_tempOn = false;
    uint8_t m_ppr = 1;

    Stat m_stat;
};

void DeviceThread::ThreadFunc() {
    Log("begin");
    m_cond.Reset();  // what was asked for up to now is done in any case
    fSetup = true;
    if (board.IsOpen()) board.StopTransfer();  // a measurement may have left it sending
    while (m_run) {
        if ((board.IsOpen() || Connect()) && Serve()) {
            fError = false;
            if (board.IsOpen()) m_cond.WaitWithTimeout(intervalSeconds.Get());
        } else {
            fError = true;
            fInitialized = false;
            board.Close();
            ForgetValues();
            SleepWhileRun(1000 * timeScale);
        }
    }
    Log("end");
}

bool DeviceThread::Connect() {
    Log("connecting");
    events::gpio::pin_write(events::gpio::board, events::gpio::LOW);
    board.SetDescriptor("RXC");
    if (!board.Open() || !board.Purge()) return false;

    Log("check loader");
    bool isLoader = false;
    if (!board.CheckLoader(isLoader, {.emptyPolls = loaderPolls, .goOn = &m_run})) return false;
    fLoader = isLoader;
    if (!isLoader) {
        if (!board.ReadSn()) {
            board.StopTransfer();  // a killed program may have left the board sending
            return false;
        }
        serial.Set(board.Serial());
        info.Set(board.Info());
        base::lg::bytes(base::lg::trace, board.Info().data(), board.Info().size(), "info: ");
    }
    Log(isLoader ? "LOADER" : "INITIALIZED");
    fSetup = true;
    fError = false;
    fInitialized = true;
    return true;
}

bool DeviceThread::Serve() {
    if (fLoader) {
        if (fSkipLoader.exchange(false)) {
            board.SkipLoader();
            board.Close();
        }
        return true;
    }
    ReadWishes();
    return IsWatching() ? Watch() : Poll();
}

/// Asks the board once how it is.
bool DeviceThread::Poll() {
    // A setup that the board refuses must not cut the link. A link that is broken shows with getStat.
    if (fSetup.exchange(false) && !board.Setup(setup.Get())) Fail("setup");
    if (!board.getStat(0, m_stat)) return Fail("get stat");
    Publish();
    return true;
}

/// Lets the board tell how it is, again and again, for as long as somebody wants the strobe or the
/// temperatures.
bool DeviceThread::Watch() {
    std::pair<int, float> told;  // what the board does now
    while (m_run && IsWatching()) {
        if (const std::pair<int, float> wish(m_mode, m_strobo); told != wish) {
            if (!board.startStat(m_strobo, m_mode == MODE_EXTERNAL_STROBO, m_ppr)) return Fail("start stat");
            told = wish;
        }
        if (!board.readStat(m_stat)) return Fail("read stat");
        Publish();
        ReadWishes();
    }
    // The strobe goes off also when the thread has to stop: no measurement shall run with it.
    if (!board.stopStat(0, m_stat)) return Fail("read stat");
    Publish();
    return true;
}

void DeviceThread::ReadWishes() {
    m_mode = mode.Get();
    m_strobo = m_mode == MODE_STROBO ? strobo.Get() : 0;
    m_tempOn = tempOn.Get();
    m_ppr = std::max<uint8_t>(static_cast<unsigned>(ppr.Get()), 1);
}

void DeviceThread::Publish() const {
    SetSpeed(m_stat.speed);
    SetBattery(m_stat.battery);
    SetTemp(m_stat.tempInt, m_stat.tempExt);
}

DeviceThread thr;

}  // namespace

bool Start() {
    Log("starting");
    if (!thr.Start()) return Fail("start");
    Log("started");
    return true;
}

void Stop() {
    StopThread();
    WaitForFinish();
}

void StopThread() {
    Log("stopping");
    thr.Stop();
}

void WaitForFinish() {
    thr.WaitForFinish();
    board.Close();
    ForgetValues();
    fInitialized = false;
    Log("stopped");
}

void CaptureBoard() {
    Log("capturing");
    fCapture = true;
    thr.WaitForFinish();
    Log("captured");
}

void ReleaseBoard() {
    if (!fCapture) return;
    Log("releasing");
    fCapture = false;
    if (!thr.Start()) Fail("start");
    events::resetPowerManagement();
    Log("released");
}

bool isCaptured() {
    return fCapture;
}

bool IsError() {
    return fError;
}

bool isLoader() {
    return fLoader;
}

bool isInitialized() {
    return fInitialized;
}

void skipLoader() {
    fInitialized = false;
    fError = false;
    fSkipLoader = true;
    thr.Signal();
}

std::string GetSerial() {
    return serial.Get();
}

void GetSerial(std::string& text) {
    text = serial.Get();
}

std::vector<uint8_t> GetInfo() {
    return info.Get();
}

uint32_t GetFwVersion() {
    const std::vector<uint8_t> block = info.Get();
    return block.empty() ? 0 : Endian32(&block[9]) & 0xFFFFFF;
}

uint16_t GetBattery() {
    return battery.Get();
}

uint16_t GetTempInt() {
    return tempInt.Get();
}

uint16_t GetTempExt() {
    return tempExt.Get();
}

double GetSpeed() {
    return speed.Get();
}

void SetBattery(uint16_t word) {
    if (battery.Set(word) != word) events::signalBattery();
}

void SetTemp(uint16_t internal, uint16_t external) {
    templog::lg(internal);
    tempInt.Set(internal);
    tempExt.Set(external);
}

void SetSpeed(double pulsesPerSecond) {
    speed.Set(pulsesPerSecond);
}

void SetBatteryInterval(int seconds) {
    intervalSeconds.Set(seconds);
    thr.Signal();
}

void TurnOnTemp() {
    Log("temperature on");
    tempExt.Set(0);  // the last temperature may be that of another machine
    tempOn.Set(true);
    thr.Signal();
}

void TurnOffTemp() {
    Log("temperature off");
    tempOn.Set(false);
    thr.Signal();
}

void Setup(const StreamSetup& streamSetup, double pulsesPerRevolution) {
    Log("setup");
    setup.Set(streamSetup);
    ppr.Set(pulsesPerRevolution);
    fSetup = true;
    thr.Signal();
}

void ModeOff() {
    Log("mode off");
    mode.Set(MODE_OFF);
    thr.Signal();
}

void ModeStrobo(float frequency) {
    Log("mode strobo");
    events::gpio::pin_write(events::gpio::lamp, events::gpio::HIGH);
    strobo.Set(frequency);
    mode.Set(MODE_STROBO);
    thr.Signal();
}

void ModeExternalStrobo() {
    Log("mode external strobo");
    events::gpio::pin_write(events::gpio::lamp, events::gpio::HIGH);
    speed.Set(0);
    mode.Set(MODE_EXTERNAL_STROBO);
    thr.Signal();
}

void Light() {
    if (mode.Get() == MODE_OFF) events::Light();
}

bool IsSleepEnabled() {
    return mode.Get() == MODE_OFF && !tempOn.Get() && !fCapture;
}

void setBatteryValues(std::vector<BatteryValue> values) {
    batteryValues = std::move(values);
    events::signalBattery();
}

bool hasBatteryValues() {
    return !batteryValues.empty();
}

double BatteryVolts(uint16_t word) {
    constexpr double full = static_cast<float>(maxBatteryVolts);
    return (word & 0x7FFF) == 0x7FFF ? maxBatteryVolts : word / 65536.0 * full;
}

int BatteryPercent(double volts) {
    if (batteryValues.empty()) return 0;
    for (size_t i = batteryValues.size(); i-- > 0;) {
        if (batteryValues[i].volts <= volts) return batteryValues[i].percent;
    }
    return -1;
}

TachoThResult autoTachoTh(double& level, double& minimum, double& maximum, std::atomic<uint16_t>& watchTime) {
    constexpr uint32_t fwWithTime = 0x160602;
    if (GetFwVersion() < fwWithTime) watchTime = 1000;
    const uint16_t time = watchTime;

    Message command;
    SetCommand(command, CMD_DETECT_TH, 12);
    command[3] = 8;
    command[4] = time >> 8;
    command[5] = time & 0xFF;
    SetChSum(command);

    // The answer comes when the watch time is over, at the latest 5 s after.
    const int polls = (std::chrono::milliseconds(time) + std::chrono::seconds(5)) / pollTime + 1;
    Message answer;
    if (!board.ThreadSafeCommand(command, answer, {.emptyPolls = polls})) return TACHO_TH_NO_ANSWER;
    if (answer[1] == ANS_SWING) return TACHO_TH_SMALL_SWING;
    if (!CheckResponse(command, answer)) return TACHO_TH_BAD_ANSWER;
    level = Endian16(&answer[6]) / 6553.0;
    minimum = Endian16(&answer[10]) / 409.6;
    maximum = Endian16(&answer[8]) / 409.6;
    return TACHO_TH_OK;
}

}  // namespace device
