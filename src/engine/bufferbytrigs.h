#pragma once

#include <array>
#include <vector>

#include "containers/signal.h"
#include "engine/buffer.h"
#include "engine/trigger.h"
#include "mathm/avg.h"

namespace engine {

/// Collects whole revolutions of a signal. Throws base::ExceptionLowSpeed and base::ExceptionHighSpeed.
class BufferByTrigs {
public:
    struct Limits {
        int revolutions = 0;  // revolutions of a block
        int length = 0;       // samples of a revolution; 0 follows the marks
        int least = 0;        // samples: after a shorter revolution the speed is too high
        int most = 0;         // samples: after so many without a mark the speed is too low
    };
    void Set(const Limits& limits);
    void Reset();

    /// Adds samples, of which only the first can be marked. Answers how many it took.
    int Add(const float* samples, int count, bool mark);

    bool IsRunning() const { return m_marks.Len() > 0; }  // the first mark was seen
    bool IsFull() const { return m_marks.Len() > static_cast<uint32_t>(m_limits.revolutions); }
    void SawPulse() { m_sinceMark = 0; }  // the shaft turns, though this pulse begins no block

    const std::vector<float>& Samples() const { return m_samples; }

    /// The sample that each revolution begins with.
    const containers::Signal<int>& Marks() const { return m_marks; }

private:
    Limits m_limits;
    int m_sinceMark = 0;
    std::vector<float> m_samples;
    containers::Signal<int> m_marks;
};

/// How a signal is cut into revolutions.
struct Revolutions {
    Inputs in;
    double fsc = 0;  // Hz, sampling rate
    double flp = 0;  // Hz, where the signal's filter ends
    int L0 = 0;      // revolutions that are analysed together
    double minSpeedHz = 0;
    Series series;
    bool anglesAgainstRotation = false;

    bool operator==(const Revolutions&) const = default;
};

/// The base of the buffers that analyse a signal by revolutions of the shaft. A speed that they cannot work
/// with ends the series without a result.
class BufferRevolutions : public Buffer {
public:
    void Reset() override;
    bool Process() override;
    bool IsWaitingTrig() const override { return !m_trigger.IsTriggered(); }

protected:
    static bool Check(const Revolutions& revolutions, bool two, base::lg::Place place = {});

    /// Only every `pulsesPerBlock`-th pulse of the tacho can begin a block. Revolutions have `length`
    /// samples; 0 follows the tacho.
    void SetRevolutions(const Revolutions& revolutions, int pulsesPerBlock, int length);

    /// The collectors hold a block. Answers how many averages are done.
    virtual int Evaluate() = 0;
    virtual void SetUndefined() = 0;  // sets all results to FLT_MAX
    virtual mathm::AvgCount& GetCount() = 0;

    std::array<BufferByTrigs, 2> m_collectors;  // by signal

private:
    int Take(int from, int count);
    void Rearm();
    void EmptyCollectors();
    void EndWithout(bool& speedError);

    Revolutions m_revolutions;
    Trigger m_trigger;
    int m_pulsesPerBlock = 1;
    int m_pulses = 0;    // pulses since the last one that may begin a block
    double m_speed = 0;  // Hz, the last speed that was known in this series
};

}  // namespace engine
