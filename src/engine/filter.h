#pragma once

#include <string>
#include <vector>

#include "engine/pin.h"
#include "mathm/iir.h"
#include "mathm/neon.h"

namespace engine {

/// A stage of a chain that turns one pin into another of the same kind.
///
/// Every class has a record `Params` of its input pin and settings, which compares field by field. `Set`
/// checks them and allocates everything; `IsEq` tells whether a new chain can share the filter; `GetOutput`
/// hands out its pin. `Process` runs once a frame, over the whole frame, and only computes.
class Filter {
public:
    enum Kind {
        LP = 1,
        HP = 2,
        HPI = 3,   // a high-pass that integrates once
        HPII = 4,  // a high-pass that integrates twice
        TRIG_DELAY = 6,
        TRIG_DECIMATOR = 8,
        FIR_DECIMATOR = 9,
        FIR_INTERPOLATOR = 10,
        ENVELOPE = 11
    };

    virtual ~Filter() = default;
    virtual Kind Type() const = 0;
    virtual void Reset() = 0;  // empties the output; what a signal filter remembers stays
    virtual bool Process() = 0;
    virtual void SetCalInt1(float) {}  // the board's correction of one integration
    virtual void SetCalInt2(float) {}  // the board's correction of two integrations
    virtual int GetIntegrals() const { return 0; }
    virtual double GetInitSeconds() const { return leastSettling; }  // until the filter has settled
    virtual std::string Description() const = 0;
    virtual int GetTrigDelay() const { return 0; }  // how late its marks come, in samples of the frame
};

/// A filter with an output array of its own.
template <class Pin, class T>
class FilterTo : public Filter {
public:
    void Reset() override { m_pinOut.readylen = 0; }
    bool GetOutput(const Pin*& pin) const;

protected:
    void SetOutput(int length);

    /// For filters that need whole frames: calls compute(in, out) when the input has a frame.
    template <class Compute>
    bool ProcessBlock(const Pin& in, Compute compute) {
        m_pinOut.readylen = 0;
        if (in.readylen == 0) return true;
        if (in.readylen != in.datalen)
            return base::lg::FailedCall("m_pinIn->readylen == m_pinIn->datalen", {.function = "Process"});
        compute(in.data, m_out.data());
        m_pinOut.readylen = m_pinOut.datalen;
        return true;
    }

    std::vector<T> m_out;
    Pin m_pinOut;
};
using SignalFilter = FilterTo<PinSignal, float>;
using TrigFilter = FilterTo<PinTrig, uint8_t>;

/// A low-pass or high-pass filter with the coefficients of a design file, see mathm/iircoefreader.h.
class FilterIir : public SignalFilter {
public:
    struct Params {
        const PinSignal* in;
        double fs;  // Hz
        double fcut;
        bool operator==(const Params&) const = default;
    };
    bool Set(const Params& params);
    bool IsEq(const Params& params) const { return params == m_params; }

    Kind Type() const override { return m_kind; }
    bool Process() override;
    void SetCalInt1(float factor) override;
    void SetCalInt2(float factor) override;
    int GetIntegrals() const override;
    double GetInitSeconds() const override { return 3 / m_params.fcut; }
    std::string Description() const override;

protected:
    explicit FilterIir(Kind kind) : m_kind(kind) {}

private:
    bool OnSet(double fs, double fcut);
    void SetCalibration(double factor);

    const Kind m_kind;
    Params m_params = {};
    mathm::Iir m_iir;
};

struct FilterLp : FilterIir {
    FilterLp() : FilterIir(LP) {}
};
struct FilterHp : FilterIir {
    FilterHp() : FilterIir(HP) {}
};
struct FilterHpi : FilterIir {
    FilterHpi() : FilterIir(HPI) {}
};
struct FilterHpii : FilterIir {
    FilterHpii() : FilterIir(HPII) {}
};

/// Delays marks as much as a filter beside it delays the signal.
class TrigDelayer : public TrigFilter {
public:
    struct Params {
        const PinTrig* in;
        int count;  // samples
        bool operator==(const Params&) const = default;
    };
    bool Set(const Params& params);
    bool IsEq(const Params& params) const { return params == m_params; }

    Kind Type() const override { return TRIG_DELAY; }
    void Reset() override;
    bool Process() override;
    std::string Description() const override;
    int GetTrigDelay() const override { return m_pinOut.delay; }

private:
    Params m_params = {};
};

/// Keeps the marks in step with a decimated signal.
class DecimatorTrig : public TrigFilter {
public:
    struct Params {
        const PinTrig* in;
        int factor;
        bool operator==(const Params&) const = default;
    };
    bool Set(const Params& params);
    bool IsEq(const Params& params) const { return params == m_params; }

    Kind Type() const override { return TRIG_DECIMATOR; }
    bool Process() override;
    std::string Description() const override;
    int GetTrigDelay() const override { return m_pinOut.delay; }

private:
    Params m_params = {};
};

/// Lowers the sampling rate by 2 or 3, or raises it.
template <class Kernel>
class FilterFir : public SignalFilter {
public:
    struct Params {
        const PinSignal* in;
        int factor;
        bool operator==(const Params&) const = default;
    };
    bool Set(const Params& params);
    bool IsEq(const Params& params) const { return params == m_params; }

    Kind Type() const override;
    bool Process() override;
    std::string Description() const override;

private:
    Params m_params = {};
    Kernel m_filter;
};
using FirDecimator = FilterFir<neon::FirDecimator>;
using FirInterpolator = FilterFir<neon::FirInterpolator>;

/// Follows the peaks of a signal.
class Enveloper : public SignalFilter {
public:
    struct Params {
        const PinSignal* in;
        double fs;  // Hz
        bool operator==(const Params&) const = default;
    };
    bool Set(const Params& params);
    bool IsEq(const Params& params) const { return params == m_params; }

    Kind Type() const override { return ENVELOPE; }
    bool Process() override;
    std::string Description() const override;

private:
    Params m_params = {};
    float m_held = 0;
    float m_decay = 0;  // factor from sample to sample
};

}  // namespace engine
