#include "engine/filter.h"

#include <algorithm>
#include <cmath>
#include <sstream>

#include "mathm/fir.h"
#include "mathm/iircoefreader.h"

namespace engine {
namespace {

using base::lg::FailedCall;
using base::lg::NullPointer;

constexpr double designRate = 65536;  // Hz, of the design files

struct Design {
    Filter::Kind kind;
    const char* name;
    const std::string& path;
    int integrals;
};
const Design designs[] = {
    {Filter::LP, "LP", mathm::pathLp, 0},
    {Filter::HP, "HP", mathm::pathHp, 0},
    {Filter::HPI, "HPI", mathm::pathHpi, 1},
    {Filter::HPII, "HPII", mathm::pathHpii, 2},
};

const Design& GetDesign(Filter::Kind kind) {
    return *std::ranges::find(designs, kind, &Design::kind);
}

/// "LP: fs = 65536, fcut = 1000, pinIn = 3, pinOut = 7"
template <class Pin, class... Settings>
std::string Describe(const char* name, const Pin& in, const Pin& out, const Settings&... settings) {
    std::ostringstream text;
    text << name << ": ";
    ((text << settings.first << " = " << settings.second << ", "), ...);
    text << "pinIn = " << static_cast<uint32_t>(in.id) << ", pinOut = " << static_cast<uint32_t>(out.id);
    return text.str();
}

/// Puts together the marks of `factor` samples each; true when there were two in one group. It is faster with
/// a factor that the compiler knows.
template <class Factor>
bool JoinMarks(const uint8_t* in, uint8_t* out, int count, Factor factor) {
    uint8_t merged = 0;
    for (int i = 0; i < count; ++i) {
        uint8_t mark = 0;
        for (int j = 0; j < factor; ++j) {
            const uint8_t next = in[factor * i + j];
            merged |= (mark != 0) & (next != 0);
            mark |= next;
        }
        out[i] = mark;
    }
    return merged;
}

bool JoinMarks(const uint8_t* in, uint8_t* out, int count, int factor) {
    if (factor == 2) return JoinMarks(in, out, count, std::integral_constant<int, 2>());
    if (factor == 3) return JoinMarks(in, out, count, std::integral_constant<int, 3>());
    return JoinMarks<int>(in, out, count, factor);
}

}  // namespace

template <class Pin, class T>
bool FilterTo<Pin, T>::GetOutput(const Pin*& pin) const {
    pin = &m_pinOut;
    return pin->IsInitialized() ||
           FailedCall(std::is_same_v<Pin, PinSignal> ? "pinSignal->IsInitialized()" : "pin->IsInitialized()");
}

template <class Pin, class T>
void FilterTo<Pin, T>::SetOutput(int length) {
    m_out.assign(length, 0);
    m_pinOut.data = m_out.data();
    m_pinOut.datalen = length;
    m_pinOut.readylen = 0;
}

template class FilterTo<PinSignal, float>;
template class FilterTo<PinTrig, uint8_t>;

bool FilterIir::Set(const Params& params) {
    if (!params.in) return NullPointer("pinSignal");
    if (!(params.fs > 0)) return FailedCall("fs > 0.0");
    if (!(params.fcut < params.fs)) return FailedCall("fcut < fs");
    if (!OnSet(params.fs, params.fcut)) return FailedCall("OnSet(fs, fcut)");
    m_params = params;
    SetCalibration(1);
    SetOutput(params.in->datalen);
    // What an overload leaves in the filter fades later than the filter settles: it begins far above what is
    // measured, and each integration makes it last longer.
    const double memory = GetInitSeconds() * (1.5 + 0.75 * GetIntegrals());
    // What comes out of a high-pass filter has nothing left of the DC blocker's slow decay.
    m_pinOut.initSeconds = std::max(m_kind == LP ? params.in->initSeconds : leastSettling, memory);
    return true;
}

bool FilterIir::OnSet(double fs, double fcut) {
    return m_iir.SetCoef(GetDesign(m_kind).path, fcut * (designRate / fs));
}

void FilterIir::SetCalibration(double factor) {
    m_iir.SetGain(std::pow(designRate / m_params.fs, GetIntegrals()) * factor);
}

void FilterIir::SetCalInt1(float factor) {
    if (GetIntegrals() == 1) SetCalibration(factor);
}

void FilterIir::SetCalInt2(float factor) {
    if (GetIntegrals() == 2) SetCalibration(factor);
}

int FilterIir::GetIntegrals() const {
    return GetDesign(m_kind).integrals;
}

bool FilterIir::Process() {
    m_pinOut.readylen = m_params.in->readylen;
    m_iir.Process(m_params.in->data, m_out.data(), m_pinOut.readylen);
    return true;
}

std::string FilterIir::Description() const {
    return Describe(GetDesign(m_kind).name, *m_params.in, m_pinOut, std::pair("fs", m_params.fs),
                    std::pair("fcut", m_params.fcut));
}

bool TrigDelayer::Set(const Params& params) {
    if (!params.in) return NullPointer("pin");
    if (params.count < 0) return FailedCall("m_filter.Set(cnt)");
    m_params = params;
    m_pinOut.Init(*params.in);
    m_pinOut.delay += params.count * m_pinOut.numerator / m_pinOut.denominator;
    SetOutput(params.in->datalen + params.count);  // the marks that wait stand behind those of the frame
    m_pinOut.datalen = params.in->datalen;
    return true;
}

void TrigDelayer::Reset() {
    TrigFilter::Reset();
    std::ranges::fill(m_out, 0);
}

bool TrigDelayer::Process() {
    std::copy_n(m_out.begin() + m_pinOut.readylen, m_params.count, m_out.begin());
    m_pinOut.readylen = m_params.in->readylen;
    std::copy_n(m_params.in->data, m_pinOut.readylen, m_out.begin() + m_params.count);
    return true;
}

std::string TrigDelayer::Description() const {
    return Describe("TRIG DELAY", *m_params.in, m_pinOut, std::pair("cnt", m_params.count));
}

bool DecimatorTrig::Set(const Params& params) {
    if (!params.in) return NullPointer("pin");
    if (params.in->datalen <= 0) return FailedCall("pin->datalen > 0");
    if (params.factor < 1 || params.in->datalen % params.factor != 0)
        return FailedCall("pin->datalen % factor == 0");
    m_params = params;
    m_pinOut.Init(*params.in);
    if (m_pinOut.denominator % params.factor == 0)
        m_pinOut.denominator /= params.factor;
    else
        m_pinOut.numerator *= params.factor;
    SetOutput(params.in->datalen / params.factor);
    return true;
}

bool DecimatorTrig::Process() {
    return ProcessBlock(*m_params.in, [this](const uint8_t* in, uint8_t* out) {
        if (JoinMarks(in, out, m_pinOut.datalen, m_params.factor)) m_pinOut.merged = true;
    });
}

std::string DecimatorTrig::Description() const {
    return Describe("TRIG DECIMATOR", *m_params.in, m_pinOut, std::pair("factor", m_params.factor));
}

template <class Kernel>
bool FilterFir<Kernel>::Set(const Params& params) {
    constexpr bool isDecimator = std::is_same_v<Kernel, neon::FirDecimator>;
    if (!params.in) return NullPointer("pinSignal");
    const int length = params.in->datalen;
    if (length <= 0) return FailedCall("pinSignal->datalen > 0");
    if (isDecimator && (params.factor < 1 || length % params.factor != 0))
        return FailedCall("pinSignal->datalen % factor == 0");
    const auto taps = mathm::GetFirTaps(params.factor);
    if (taps.empty()) return FailedCall("m_filter.Set(pinSignal->datalen, factor)");
    m_params = params;
    m_filter.Set(taps, params.factor, length);
    SetOutput(isDecimator ? length / params.factor : length * params.factor);
    m_pinOut.initSeconds = std::max(params.in->initSeconds, GetInitSeconds());
    return true;
}

template <class Kernel>
bool FilterFir<Kernel>::Process() {
    return ProcessBlock(*m_params.in, [this](const float* in, float* out) { m_filter.Process(in, out); });
}

template <>
Filter::Kind FirDecimator::Type() const {
    return FIR_DECIMATOR;
}

template <>
Filter::Kind FirInterpolator::Type() const {
    return FIR_INTERPOLATOR;
}

template <class Kernel>
std::string FilterFir<Kernel>::Description() const {
    return Describe(Type() == FIR_DECIMATOR ? "SIGNAL DECIMATOR" : "SIGNAL INTERPOLATOR", *m_params.in,
                    m_pinOut, std::pair("factor", m_params.factor));
}

template class FilterFir<neon::FirDecimator>;
template class FilterFir<neon::FirInterpolator>;

bool Enveloper::Set(const Params& params) {
    constexpr double decayRate = 212.7659574468085;  // 1/s: the time constant is 4.7 ms
    if (!params.in) return NullPointer("pinSignal");
    if (params.in->datalen <= 0) return FailedCall("pinSignal->datalen > 0");
    if (params.in->datalen % 2 != 0) return FailedCall("pinSignal->datalen % 2 == 0");
    m_params = params;
    m_held = 0;
    m_decay = static_cast<float>(std::exp(-decayRate / static_cast<float>(params.fs)));
    SetOutput(params.in->datalen);
    m_pinOut.initSeconds = std::max(params.in->initSeconds, GetInitSeconds());
    return true;
}

bool Enveloper::Process() {
    return ProcessBlock(*m_params.in, [this](const float* in, float* out) {
        float held = m_held;
        const float decay = m_decay;
        for (int i = 0; i < m_pinOut.datalen; ++i) {
            const float decayed = held * decay;
            held = in[i] > held ? in[i] : decayed;
            out[i] = held;
        }
        m_held = held;
    });
}

std::string Enveloper::Description() const {
    return Describe("ENVELOPE", *m_params.in, m_pinOut, std::pair("fs", m_params.fs));
}

}  // namespace engine
