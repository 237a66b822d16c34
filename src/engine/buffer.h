#pragma once

#include <cstdint>

#include "engine/frame.h"

namespace engine {

/// What the head of a result says about how it came about.
struct BufferParams {
    kovra::_FILETIME time;  // when the series began
    bool icpError = false;
    bool overload = false;
    bool highSpeed = false;
    bool lowSpeed = false;
    int32_t averages = 0;         // done so far
    int32_t triggeredSample = 0;  // see Trigger::GetTriggeredSample
    double speed = 0;             // Hz, when the series began
    uint32_t word1 = 0;
    uint32_t word2 = 0;
    double x0 = 0;
};

/// The stage of a chain that turns pins into a result: a block of samples or a value, averaged over a series.
///
/// Every class has a record `Params` of its input pins and settings, which compares field by field. `Set`
/// checks them and allocates everything; `IsEq` tells whether a new chain can share the buffer. After `Reset`
/// a buffer rests until `Retrig`; `Process` runs once a frame and allocates nothing.
class Buffer {
public:
    enum Kind {
        TIME = 1,
        SPEC = 2,
        WIDEBAND = 3,
        SPEED = 4,
        DC = 5,
        DORN = 6,
        ORDA = 7,
        PSHIFT = 8,
        TEMPERATURE = 9,
        SMAX = 10
    };

    virtual ~Buffer() = default;
    virtual Kind Type() const = 0;
    virtual void Reset() = 0;
    virtual bool Process() = 0;
    virtual bool IsWaitingTrig() const = 0;

    /// Begins a new series when the last one is complete; one in progress goes on.
    virtual void Retrig();

    const Frame* frame = nullptr;  // the engine's, set together with the buffer
    BufferParams params;
    bool ready = false;     // this frame brought a new result
    bool complete = false;  // the series has all its averages

protected:
    void Stamp();  // the series begins with this frame
    void CollectErrors(int channel);
};

/// A buffer with two signals.
class Buffer2 : public Buffer {
public:
    void Retrig() override;

    BufferParams params2;  // of the second one
};

}  // namespace engine
