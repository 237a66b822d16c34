#include "engine/input.h"

#include <algorithm>
#include <new>

#include "base/lg.h"

namespace engine {

namespace {

constexpr int headsToLog = 2;

void Log(const char* text) {
    base::lg::text(base::lg::trace, "input %s", text);
}

}  // namespace

bool Input::Fail(const char* text) {
    base::lg::text(base::lg::error, "input %s", text);
    const std::lock_guard lock(m_mutex);
    m_status.error = true;
    return false;
}

bool Input::DoSetup() {
    if (m_running) {
        base::lg::text(base::lg::error, "input setup error already running");
        return false;
    }
    m_ring.reset();
    m_write = m_read = m_frameLen = 0;
    m_status = {};
    if (!OnSetup()) return Fail("setup error setup");
    m_ring.reset(new (std::nothrow) uint8_t[static_cast<size_t>(slotCount) * m_param.frameLen]);
    if (!m_ring) return Fail("setup error alloc frames");
    m_frameLen = m_param.frameLen;
    base::lg::text(base::lg::trace, "input setup ok: framelen = %d (0x%02x)", m_frameLen, m_frameLen);
    return true;
}

void Input::Stop() {
    Thread::Stop();
    const std::lock_guard lock(m_mutex);  // else a wait that is just beginning would miss the news
    m_changed.notify_all();
}

void Input::ThreadFunc() {
    {
        const std::lock_guard lock(m_mutex);
        m_status.notSetUp = !m_ring || m_frameLen == 0;
        m_status.reading = !m_status.notSetUp;
        if (m_status.notSetUp) {
            base::lg::text(base::lg::error, "input reading start error not set up");
            return;
        }
    }
    Log("reading started");
    if (!OnStart()) {
        Fail("reading start error");
    } else {
        uint8_t head[headLen];
        bool goesOn = !IsFirstHead() || ReadStream(head, headLen) || Fail("reading first head error");
        while (goesOn && m_run)
            goesOn = ReadFrame();
        Log("reading stopped");
    }
    const std::lock_guard lock(m_mutex);
    m_status.reading = false;
    Log("reading finished");
}

/// Whoever waits for a frame learns that there will be none.
void Input::AfterExec() {
    const std::lock_guard lock(m_mutex);
    m_changed.notify_all();
}

bool Input::ReadFrame() {
    uint8_t* const frame = Slot(m_write);
    if (!ReadStream(frame, m_frameLen)) return Fail("reading error");
    if (!OnFrame(frame, m_frameLen)) return Fail("frame error");
    m_write = (m_write + 1) % slotCount;

    std::unique_lock lock(m_mutex);
    ++m_status.level;
    m_changed.notify_all();
    if (m_status.level < fullLimit) return true;
    if (WaitIfFul()) {
        m_changed.wait(lock, [this] { return m_status.level < fullLimit || !m_run; });
        return true;
    }
    lock.unlock();
    return Fail("reading full buffer");
}

bool Input::GetFrame(uint8_t* frame, int length) {
    if (length != m_frameLen) {
        base::lg::text(base::lg::error, "input reading getframe len error");
        return false;
    }
    {
        std::unique_lock lock(m_mutex);
        m_changed.wait(lock, [this] { return m_status.level > 0 || !m_exec; });
        if (m_status.level == 0) {
            Log("reading getframe empty");
            return false;
        }
    }
    std::copy_n(Slot(m_read), length, frame);
    m_read = (m_read + 1) % slotCount;
    const std::lock_guard lock(m_mutex);
    --m_status.level;
    m_changed.notify_all();
    return true;
}

Input::Status Input::GetStatus() const {
    const std::lock_guard lock(m_mutex);
    return m_status;
}

void Input::Erase() {
    const std::lock_guard lock(m_mutex);
    m_read = (m_read + m_status.level) % slotCount;
    m_status.level = 0;
    m_changed.notify_all();
}

bool InputFtdi::OnStart() {
    m_headsLogged = 0;
    return device::board.SetChunkSize(m_param.frameLen) && device::board.StartTransfer();
}

bool InputFtdi::ReadStream(uint8_t* bytes, int count) {
    return device::board.Read(bytes, count, {.goOn = &m_run});
}

/// Logs the heads of the first frames, and takes battery and temperatures from the heads that have them.
bool InputFtdi::OnFrame(const uint8_t* frame, int length) {
    const uint8_t* const head = frame + length - headLen;
    if (!m_headCheck.check(head)) return false;
    const bool isLogged = m_headsLogged < headsToLog;
    if (isLogged) base::lg::bytes(base::lg::trace, head, headLen, "FTDI head %d: ", ++m_headsLogged);
    if (!IsAlternateHead(head)) return true;

    const uint16_t battery = device::Endian16(head + 7);
    if (isLogged) {
        const double volts = device::BatteryVolts(battery);
        base::lg::text(base::lg::trace, "FTDI battery: %g V, %d %%", volts, device::BatteryPercent(volts));
    }
    device::SetBattery(battery);
    device::SetTemp(device::Endian16(head + 11), device::Endian16(head + 9));
    return true;
}

}  // namespace engine
