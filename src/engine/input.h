#pragma once

#include <condition_variable>
#include <cstdint>
#include <memory>
#include <mutex>

#include "base/thread.h"
#include "device/device.h"
#include "device/protocol.h"
#include "engine/headcheck.h"

namespace engine {

/// Reads the raw frames of a run on a thread of its own, and keeps up to 511 of them for the engine.
class Input : public base::Thread {
public:
    struct Status {
        bool reading = false;
        bool notSetUp = false;  // the input was started without DoSetup
        bool error = false;     // nothing more will come
        int32_t level = 0;      // frames that wait
    };

    explicit Input(const device::StreamSetup& setup) : m_setup(setup) {}

    /// Prepares a run; Start begins it.
    bool DoSetup();
    void Stop() override;

    virtual bool IsLive() const { return false; }
    const device::StreamParam& GetParam() const { return m_param; }  // known after DoSetup

    /// Waits for the next frame. False when none will come, or when the length is not that of a frame.
    bool GetFrame(uint8_t* frame, int length);
    Status GetStatus() const;
    void Erase();  // drops the frames that wait

protected:
    // What a source of frames does.
    virtual bool OnSetup() = 0;  // fills in m_param
    virtual bool OnStart() { return true; }
    virtual bool IsFirstHead() const { return false; }  // the stream opens with a head
    virtual bool ReadStream(uint8_t* bytes, int count) = 0;
    virtual bool OnFrame(const uint8_t*, int) { return true; }
    virtual bool WaitIfFul() const { return false; }  // false: a full ring ends the reading

    const device::StreamSetup m_setup;
    device::StreamParam m_param;

private:
    void ThreadFunc() override;
    void AfterExec() override;
    bool ReadFrame();
    bool Fail(const char* text);

    static constexpr int slotCount = 512;
    static constexpr int fullLimit = slotCount - 1;  // one slot is being written

    uint8_t* Slot(int index) { return m_ring.get() + static_cast<size_t>(index) * m_frameLen; }

    int m_frameLen = 0;
    std::unique_ptr<uint8_t[]> m_ring;
    int m_write = 0;  // the slot for the next frame; only the reading thread uses it
    int m_read = 0;   // the slot of the oldest frame; only the engine uses it

    mutable std::mutex m_mutex;  // guards the status
    std::condition_variable m_changed;
    Status m_status;
};

/// The measurement board, which is held for as long as this lives.
class InputFtdi : public Input {
public:
    using Input::Input;
    ~InputFtdi() override { WaitForFinish(); }

    bool IsLive() const override { return true; }

protected:
    bool OnSetup() override { return device::board.Setup(m_setup, m_param); }
    bool OnStart() override;
    bool IsFirstHead() const override { return true; }
    bool ReadStream(uint8_t* bytes, int count) override;
    bool OnFrame(const uint8_t* frame, int length) override;

private:
    const device::CapturedBoard m_capture;
    HeadCheck m_headCheck{false};
    int m_headsLogged = 0;
};

}  // namespace engine
