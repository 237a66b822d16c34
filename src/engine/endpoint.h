#pragma once

#include "engine/bufferdorn.h"
#include "engine/bufferorda.h"
#include "engine/bufferpshift.h"
#include "engine/buffersmax.h"
#include "engine/bufferspec.h"
#include "engine/buffertime.h"
#include "engine/buffervalue.h"
#include "engine/bufferwideband.h"
#include "engine/meas.h"

namespace engine {

class Recorder;

/// The end of a chain: hands the results of its buffers over to the result store of a data cell. The engine
/// calls Reset and Process under its endpoint lock.
class Endpoint {
public:
    virtual ~Endpoint() = default;
    virtual void Reset();
    virtual bool Process() = 0;                   // once a frame
    virtual void End() {}                         // the run is over
    virtual void setVeskoDefaultSpeed(double) {}  // Hz

    bool settling = true;                // the chain has not settled yet
    bool anglesAgainstRotation = false;  // the setting that the run began with

protected:
    // Failures are logged as those of one source, whatever file an endpoint stands in.
    static bool Failed(const char* call, base::lg::Place place = {});
    static bool NullPointer(const char* name, base::lg::Place place = {});

    /// Checks how many signals and marks the store has (below 0: any number will do), and copies its head.
    bool Bind(Meas* data, int samples, int trigs, base::lg::Place place = {});

    /// Fills the head with what the buffers say about a result; `second` is about the second signal.
    void SetHeadParams(const BufferParams& first, const BufferParams& second);

    /// Hands the head over to the store. Once the chain has settled, the result there counts as new.
    void Deliver(bool complete = true);

    // What a store holds is finite, or FLT_MAX.
    void SetValue(int signal, float value);
    void SetSignal(int signal, const float* values, size_t count);
    void SetMarks(const std::vector<uint8_t>& marks);

    Meas* m_data = nullptr;
    kovra::DataHead m_head;
};

/// An endpoint of one buffer. The kinds of results differ in the signals that they have, and in what they
/// take from the buffer.
template <class Source, int samples, int trigs>
class EndpointOf : public Endpoint {
public:
    bool Set(const Source* buf, Meas* data) {
        if (!buf) return NullPointer("buf");
        if (!Bind(data, samples, trigs)) return false;
        m_buf = buf;
        return true;
    }
    bool Process() override {
        if (!m_buf->ready) return true;
        SetHeadParams(m_buf->params, m_buf->params2);
        Take();
        Deliver(m_buf->complete);
        return true;
    }

protected:
    virtual void Take() = 0;

    const Source* m_buf = nullptr;
};

/// An endpoint of two buffers of a kind, which have their results in the same frame.
template <class Source, int samples, int trigs>
class EndpointOfTwo : public Endpoint {
public:
    bool Set(const Source* buf1, const Source* buf2, Meas* data) {
        if (!buf1) return NullPointer("buf1");
        if (!buf2) return NullPointer("buf2");
        if (!Bind(data, samples, trigs)) return false;
        m_buf1 = buf1;
        m_buf2 = buf2;
        return true;
    }
    bool Process() override {
        if (!m_buf1->ready) return true;
        if (!m_buf2->ready) return Failed("m_buf2->ready");
        SetHeadParams(m_buf1->params, m_buf2->params);
        Take();
        Deliver(m_buf1->complete && m_buf2->complete);
        return true;
    }

protected:
    virtual void Take() = 0;

    const Source* m_buf1 = nullptr;
    const Source* m_buf2 = nullptr;
};

// The kinds of results. A comment tells which signals the store gets.

class EndpointWideband : public EndpointOf<BufferWideband, 1, 0> {
public:
    bool Set(const BufferWideband* buf, kovra::DetectTypes detect, Meas* data) {
        m_detect = detect;
        return EndpointOf::Set(buf, data);
    }

private:
    void Take() override;
    kovra::DetectTypes m_detect = kovra::DetectTypes::Rms;
};

/// The level of the peak in dB, and the crest factor.
class EndpointUltrasound : public EndpointOf<BufferWideband, 2, 0> {
    void Take() override;
};

class EndpointTime : public EndpointOf<BufferTime, 1, 1> {
    void Take() override;
};

class EndpointOrbit : public EndpointOfTwo<BufferTime, 2, 1> {
    void Take() override;
};

/// Amplitudes, phases, and the last block.
class EndpointSpec : public EndpointOf<BufferSpec, 3, 0> {
    void Take() override;
};

/// The only value of a buffer.
template <class Source>
class EndpointValue : public EndpointOf<Source, 1, 0> {
    void Take() override { this->SetValue(0, this->m_buf->value); }
};
using EndpointSpeed = EndpointValue<BufferSpeed>;
using EndpointDc = EndpointValue<BufferDc>;
using EndpointSmax = EndpointValue<BufferSmax>;

/// What two probes say about the centre line of a shaft.
class EndpointGaps : public EndpointOfTwo<BufferDc, 2, -1> {
    void Take() override;
};

class EndpointTemperature : public EndpointOf<BufferTemperature, 1, -1> {
public:
    bool Set(const BufferTemperature* buf, Meas* data);
    void Reset() override;

private:
    void Take() override;
};

/// The compressed signal, scaled to the RMS value or the peak that it had before the compression.
class EndpointDorn : public EndpointOf<BufferDorn, 1, 1> {
    void Take() override;
};

/// Amplitudes and phases of all orders.
class EndpointOrda : public EndpointOf<BufferOrda, 5, 1> {
    void Take() override;
};

/// Amplitude and phase at the running speed.
class EndpointAps : public EndpointOf<BufferOrda, 2, 0> {
    void Take() override;
};

/// Ratio, phase shift and coherence.
class EndpointPshift : public EndpointOf<BufferPshift, 3, 0> {
    void Take() override;
};

/// Shows how a recording goes on, in every frame.
class EndpointRecord : public Endpoint {
public:
    bool Set(const Recorder* recorder, Meas* data);
    bool Process() override;
    void End() override;

private:
    const Recorder* m_recorder = nullptr;
};

}  // namespace engine
