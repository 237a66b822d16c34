#pragma once

#include <array>
#include <cstdint>
#include <limits>

#include "base/lg.h"
#include "engine/frame.h"
#include "engine/pin.h"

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

    // Hz, when the series began, or as soon as it was known. A series that ends because the machine stops has
    // the last speed before that.
    double speed = 0;

    // Fields of the head that no buffer sets.
    uint32_t word1 = 0;
    uint32_t word2 = 0;
    double x0 = 0;
};

/// The streams that a buffer reads, in step with each other, and the AC channels that they come from. Buffers
/// of one signal leave the second one out.
struct Inputs {
    const PinSignal* signal = nullptr;
    const PinSignal* signal2 = nullptr;
    const PinTrig* trig = nullptr;
    const PinTrig* tacho = nullptr;  // null for overall values
    int ch = 0;
    int ch2 = 0;

    bool operator==(const Inputs&) const = default;
};

/// How many averages make a result, and what they wait for.
struct Series {
    int avgs = 1;
    bool trigger = false;      // the series begins with a trigger mark; else at once
    bool triggerEach = false;  // each average begins with a trigger mark, too

    bool operator==(const Series&) const = default;
};

/// The stage of a chain that turns pins into a result: a block of samples or a value, averaged over a series.
///
/// Every class has a record `Params` of its input pins and settings, which compares field by field. `Set`
/// checks them and prepares the buffer; `IsEq` tells whether a new chain can share it. After `Reset` a buffer
/// rests until `Retrig`; `Process` runs once a frame. The results are public members; they stay until the
/// next ones are ready.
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
    void Retrig();

    const Frame* frame = nullptr;  // the engine's; set when the buffer joins a chain
    BufferParams params;
    BufferParams params2;   // those of the second signal, in buffers that have one
    bool ready = false;     // this frame brought a new result
    bool complete = false;  // the series has all its averages

protected:
    // Checks for Set, which log what is wrong.
    static bool Check(const PinSignal* pin, const char* name, base::lg::Place place = {});
    static bool Check(const PinTrig* pin, const char* name, base::lg::Place place = {});
    static bool Check(const Inputs& inputs, bool two, bool tacho, base::lg::Place place = {});

    // Steps of Process.

    /// Begins a frame: answers how many samples there are, or -1 when the inputs are out of step.
    int Begin(const Inputs& inputs, base::lg::Place place = {});
    void Stamp();  // takes time and speed of the series from this frame

    // A result is marked only with errors in its own samples. CountKept is told how many samples the buffer
    // has just stored; TakeErrors marks the result with the errors in the last `samples` of them.
    static constexpr double ALL = std::numeric_limits<double>::infinity();
    void CountKept(int samples);
    void TakeErrors(double samples);
    void ForgetErrors();

    /// Announces a result of so many averages. True when the trigger is to be armed again.
    bool Finish(const Series& series, int averages);

private:
    struct Error {
        bool now = false;   // the frame at hand has the error
        double kept = ALL;  // samples that were kept since the last error
    };
    void FindErrors(const PinSignal& signal, int ch, const PinTrig& trig, Error* errors) const;

    std::array<Error, 4> m_errors;  // supply and overload of the first signal, then of the second
};

}  // namespace engine
