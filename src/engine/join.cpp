#include "engine/continual.h"
#include "engine/endpoint.h"
#include "engine/endpointvesko.h"
#include "engine/engine.h"
#include "engine/filter.h"
#include "engine/recorder.h"
#include "mathm/fir.h"
#include "wrapper/texts/triggers.h"

namespace engine {

namespace {

using base::lg::FailedCall;
using base::lg::NullPointer;
using base::lg::Place;

constexpr double dcBlockerMemory = 8;  // s until an overload has left the DC blocker: five time constants

/// The delay of the filter that changes the rate by 2 or 3, in samples of the higher rate.
int GetFirDelay(int factor) {
    return static_cast<int>(mathm::GetFirTaps(factor).size() / 2);
}

/// The node with these settings: one that there is already, or a new one. Null when it cannot be set up.
template <class Node, class Base>
Node* FindOrMake(std::vector<std::unique_ptr<Base>>& nodes, const typename Node::Params& params,
                 const char* call, Place place) {
    for (const auto& node : nodes) {
        if (auto* same = dynamic_cast<Node*>(node.get()); same && same->IsEq(params)) return same;
    }
    auto node = std::make_unique<Node>();
    if (!node->Set(params)) {
        FailedCall(call, place);
        return nullptr;
    }
    Node* const made = node.get();
    nodes.push_back(std::move(node));
    return made;
}

template <class Node, class Pin>
bool AddFilter(std::vector<std::unique_ptr<Filter>>& filters, const typename Node::Params& params,
               const char* call, const Pin*& out, Place place = {}) {
    if (!params.in) return NullPointer("pinIn", place);
    const Node* filter = FindOrMake<Node>(filters, params, call, place);
    return filter && (filter->GetOutput(out) || FailedCall("filter->GetOutput(pinOut)", place));
}

template <class Point, class T, class Pin>
bool AddStartPoint(std::vector<std::unique_ptr<Point>>& points, const containers::Signal<T>& array,
                   const Pin*& out, Place place = {}) {
    for (const auto& point : points) {
        if (point->IsEq(array.Data(), array.Len())) return point->GetOutput(out);
    }
    auto point = std::make_unique<Point>();
    if (!point->Set(array.Data(), array.Len())) return FailedCall("x->Set(data, datalen)", place);
    if (!point->GetOutput(out)) return FailedCall("x->GetOutput(pinOut)", place);
    points.push_back(std::move(point));
    return true;
}

}  // namespace

bool Engine::JoinStartPointSignal(int channel, const PinSignal*& out) {
    if (channel < 0) return FailedCall("channel >= 0");
    if (channel >= static_cast<int>(m_frame.ac.size())) return FailedCall("channel < device::AC_CNT");
    if (!m_setup.stream.chon[channel]) return FailedCall("m_setup.stream.chon[channel]");
    if (!AddStartPoint(m_startpointsSignal, m_frame.ac[channel], out)) return false;
    // A new point stands last; the others have this time already.
    if (m_setup.stream.highPassOff) m_startpointsSignal.back()->initSeconds = dcBlockerMemory;
    return true;
}

bool Engine::JoinStartPointTrig(const PinTrig*& out) {
    return AddStartPoint(m_startpointsTrig, m_frame.trigger, out);
}

bool Engine::JoinStartPointTacho(const PinTrig*& out) {
    return AddStartPoint(m_startpointsTrig, m_frame.tacho, out);
}

bool Engine::JoinLp(double fs, double lp, const PinSignal* in, const PinSignal*& out) {
    if (!in) return NullPointer("pinSignalIn");
    if (!(fs > 0)) return FailedCall("fs > 0.0");
    if (lp == 0 || lp >= fs / 2.5) {  // the band of the stream ends there anyway
        out = in;
        return true;
    }
    return AddFilter<FilterLp>(m_filters, {in, fs, lp}, "x->Set(pinSignalIn, fs, lp)", out);
}

bool Engine::JoinHp(double fs, double hp, const PinSignal* in, const PinSignal*& out) {
    if (!in) return NullPointer("pinSignalIn");
    if (!(fs > 0)) return FailedCall("fs > 0.0");
    if (hp == 0) {
        out = in;
        return true;
    }
    return AddFilter<FilterHp>(m_filters, {in, fs, hp}, "x->Set(pinSignalIn, fs, hp)", out);
}

/// Without a high-pass the integral would drift away and never settle.
bool Engine::JoinHpi(double fs, double hp, const PinSignal* in, const PinSignal*& out) {
    if (!in) return NullPointer("pinSignalIn");
    if (!(fs > 0)) return FailedCall("fs > 0.0");
    return AddFilter<FilterHpi>(m_filters, {in, fs, hp == 0 ? 1 : hp}, "x->Set(pinSignalIn, fs, hp)", out);
}

bool Engine::JoinHpii(double fs, double hp, const PinSignal* in, const PinSignal*& out) {
    if (!in) return NullPointer("pinSignalIn");
    if (!(fs > 0)) return FailedCall("fs > 0.0");
    return AddFilter<FilterHpii>(m_filters, {in, fs, std::max(hp, 1.)}, "x->Set(pinSignalIn, fs, hp)", out);
}

bool Engine::JoinHpAndI(double fs, double hp, int integrations, const PinSignal* in, const PinSignal*& out) {
    switch (integrations) {
        case 0:
            return JoinHp(fs, hp, in, out);
        case 1:
            return JoinHpi(fs, hp, in, out);
        case 2:
            return JoinHpii(fs, hp, in, out);
    }
    return FailedCall("(i >= 0) && (i <= 2)");
}

bool Engine::JoinEnveloper(double fs, const PinSignal* in, const PinSignal*& out) {
    return AddFilter<Enveloper>(m_filters, {in, fs}, "x->Set(pinSignalIn, fs)", out);
}

bool Engine::JoinTrigDelay(int count, const PinTrig* in, const PinTrig*& out) {
    return AddFilter<TrigDelayer>(m_filters, {in, count}, "x->Set(pinTrigIn, count)", out);
}

bool Engine::JoinDecimatorTrig(const PinTrig* in, int factor, const PinTrig*& out) {
    return AddFilter<DecimatorTrig>(m_filters, {in, factor}, "x->Set(pinTrigIn, factor)", out);
}

bool Engine::JoinFirDecimator(const PinSignal* in, int factor, const PinSignal*& out) {
    return AddFilter<FirDecimator>(m_filters, {in, factor}, "x->Set(pinSignalIn, factor)", out);
}

bool Engine::JoinFirInterpolator(const PinSignal* in, int factor, const PinSignal*& out) {
    return AddFilter<FirInterpolator>(m_filters, {in, factor}, "x->Set(pinSignalIn, factor)", out);
}

bool Engine::JoinDecimation(int fs1, int fs2, const PinSignal* signal, const PinTrig* trig,
                            const PinTrig* tacho, const PinSignal*& signalOut, const PinTrig*& trigOut,
                            const PinTrig*& tachoOut) {
    signalOut = signal;
    trigOut = trig;
    tachoOut = tacho;
    std::vector<int> factors;
    if (!kovra::GetDecimation(fs1, fs2, factors))
        return FailedCall("kovra::GetDecimation(fs1, fs2, factors)");
    for (const int factor : factors) {
        fs1 /= factor;
        if (signalOut && !JoinFirDecimator(signalOut, factor, signalOut))
            return FailedCall("JoinFirDecimator(pinSignalOut, factor, pinSignalOut)");
        // A mark stays with the sample of the filtered signal that it belongs to.
        for (const PinTrig** pin : {&trigOut, &tachoOut}) {
            if (!*pin) continue;
            if (!JoinTrigDelay(GetFirDelay(factor), *pin, *pin))
                return FailedCall("JoinTrigDelay(trigDelay, pinTrigOut, pinTrigOut)");
            if (!JoinDecimatorTrig(*pin, factor, *pin))
                return FailedCall("JoinDecimatorTrig(pinTrigOut, factor, pinTrigOut)");
        }
    }
    return fs1 == fs2 || FailedCall("fs1 == fs2");
}

bool Engine::JoinDecimationInterpolation(int fs1, int fs2, const PinSignal* signal, const PinTrig* trig,
                                         const PinTrig* tacho, const PinSignal*& signalOut,
                                         const PinTrig*& trigOut, const PinTrig*& tachoOut) {
    signalOut = signal;
    trigOut = trig;
    tachoOut = tacho;
    std::vector<int> factors;
    if (!kovra::GetDecimation(fs1, fs2, factors))
        return FailedCall("kovra::GetDecimation(fs, fs2, decimFactors)");

    int fs = fs1;
    int ratio = 1;
    int delay = 0;  // samples at fs1
    for (const int factor : factors) {
        fs /= factor;
        if (signalOut && !JoinFirDecimator(signalOut, factor, signalOut))
            return FailedCall("JoinFirDecimator(pinSignalOut, factor, pinSignalOut)");
        delay += ratio * GetFirDelay(factor);
        ratio *= factor;
    }
    if (fs != fs2) return FailedCall("fs == fs2");

    int raised = 1;
    for (auto factor = factors.rbegin(); factor != factors.rend(); ++factor) {
        if (signalOut && !JoinFirInterpolator(signalOut, *factor, signalOut))
            return FailedCall("JoinFirInterpolator(pinSignalOut, factor, pinSignalOut)");
        raised *= *factor;
        delay += ratio * GetFirDelay(*factor) / raised;
    }
    for (const PinTrig** pin : {&trigOut, &tachoOut}) {
        if (delay > 0 && *pin && !JoinTrigDelay(delay, *pin, *pin))
            return FailedCall("JoinTrigDelay(totalTrigDelay, pinTrigOut, pinTrigOut)");
    }
    return true;
}

template <class Node>
bool Engine::JoinBuffer(const typename Node::Params& params, Node*& out, Place place) {
    out = FindOrMake<Node>(m_buffers, params, "x->Set(...)", place);
    if (out) out->frame = &m_frame;
    return out;
}

Series Engine::MakeSeries(int avgs) const {
    return {avgs, wrapper::istrig(m_setup.trig), wrapper::istrigavg(m_setup.trig)};
}

Blocks Engine::MakeBlocks(const Inputs& inputs, int ns, int avgs) const {
    return {inputs, ns, MakeSeries(avgs), m_setup.trig.pretrig};
}

bool Engine::JoinTimeBuffer(int ch, int ns, int avgs, double coef, const PinSignal* signal,
                            const PinTrig* trig, const PinTrig* tacho, BufferTime*& out) {
    const Inputs inputs = {.signal = signal, .trig = trig, .tacho = tacho, .ch = ch};
    return JoinBuffer({MakeBlocks(inputs, ns, avgs), static_cast<float>(coef)}, out);
}

bool Engine::JoinSpecWindow(const kovra::SpecWindow& param, int ns, double deltaT,
                            const mathm::SpecWindow*& out) {
    // Transient and exponential windows are placed relative to the trigger.
    const int trig = wrapper::istrig(m_setup.trig)
                         ? static_cast<int>(Trigger::GetPretrigLen(m_setup.trig.pretrig, ns))
                         : 0;
    for (const auto& window : m_specWindows) {
        if (!window->IsEq(param, ns, trig, deltaT)) continue;
        out = window.get();
        return true;
    }
    auto window = std::make_unique<mathm::SpecWindow>();
    if (!window->Set(param, ns, trig, deltaT)) return FailedCall("x->Set(param, len, trig, deltaT)");
    out = window.get();
    m_specWindows.push_back(std::move(window));
    return true;
}

bool Engine::JoinSpecBuffer(int ch, int ns, int lines, int overlap, int avgs,
                            kovra::SpecAveragingTypes averaging, bool timeSynchronous, double coef,
                            const kovra::SpecWindow& window, double deltaT, const PinSignal* signal,
                            const PinTrig* trig, const PinTrig* tacho, BufferSpec*& out) {
    if (ns <= 0) return FailedCall("ns > 0");
    const Inputs inputs = {.signal = signal, .trig = trig, .tacho = tacho, .ch = ch};
    BufferSpec::Params params = {
        .blocks = MakeBlocks(inputs, ns, avgs),
        .lines = lines,
        .overlap = overlap,
        .averaging = averaging,
        .timeSynchro = timeSynchronous,
        .coef = static_cast<float>(coef),
        .anglesAgainstRotation = m_anglesAgainstRotation,
    };
    return JoinSpecWindow(window, ns, deltaT, params.window) && JoinBuffer(params, out);
}

bool Engine::JoinWidebandBuffer(int ch, int ns, int avgs, kovra::StatAveragingTypes averaging, double coef,
                                const PinSignal* signal, const PinTrig* trig, BufferWideband*& out) {
    const Inputs inputs = {.signal = signal, .trig = trig, .ch = ch};
    return JoinBuffer({MakeBlocks(inputs, ns, avgs), averaging, static_cast<float>(coef)}, out);
}

bool Engine::JoinSpeedBuffer(int avgs, kovra::StatAveragingTypes averaging, double coef, const PinTrig* trig,
                             BufferSpeed*& out) {
    return JoinBuffer({trig, 0, MakeSeries(avgs), averaging, static_cast<float>(coef)}, out);
}

bool Engine::JoinDcBuffer(int ch, int avgs, kovra::StatAveragingTypes averaging, double coef, double offset,
                          const PinTrig* trig, BufferDc*& out) {
    return JoinBuffer(
        {trig, ch, MakeSeries(avgs), averaging, static_cast<float>(coef), static_cast<float>(offset)}, out);
}

bool Engine::JoinTemperatureBuffer(int ch, int avgs, kovra::StatAveragingTypes averaging, double coef,
                                   double offset, const PinTrig* trig, BufferTemperature*& out) {
    return JoinBuffer(
        {trig, ch, MakeSeries(avgs), averaging, static_cast<float>(coef), static_cast<float>(offset)}, out);
}

bool Engine::JoinDornBuffer(double fs, double dornFs, int ch, int ns, double coef, const PinSignal* signal,
                            const PinTrig* trig, const PinTrig* tacho, BufferDorn*& out) {
    const Inputs inputs = {.signal = signal, .trig = trig, .tacho = tacho, .ch = ch};
    return JoinBuffer({MakeBlocks(inputs, ns, 1), fs, dornFs, static_cast<float>(coef)}, out);
}

bool Engine::JoinOrdaBuffer(const PinSignal* signal, const PinTrig* trig, const PinTrig* tacho, double fsc,
                            double flp, int l0, double /*userSpeed*/, int ch, int avgs,
                            kovra::SpecAveragingTypes averaging, float coef, int integrations,
                            BufferOrda*& out) {
    const Inputs inputs = {.signal = signal, .trig = trig, .tacho = tacho, .ch = ch};
    return JoinBuffer(
        {{inputs, fsc, flp, l0, m_setup.tacho.minSpeed, MakeSeries(avgs), m_anglesAgainstRotation},
         averaging,
         coef,
         integrations},
        out);
}

bool Engine::JoinPshiftBuffer(const PinSignal* signal1, const PinSignal* signal2, const PinTrig* trig,
                              const PinTrig* tacho, double fsc, double flp, int l0, double userSpeed, int ch1,
                              int ch2, int avgs, float coef1, int integrations1, float coef2,
                              int integrations2, BufferPshift*& out) {
    const Inputs inputs = {signal1, signal2, trig, tacho, ch1, ch2};
    return JoinBuffer(
        {{inputs, fsc, flp, l0, m_setup.tacho.minSpeed, MakeSeries(avgs), m_anglesAgainstRotation},
         userSpeed,
         coef1,
         integrations1,
         coef2,
         integrations2},
        out);
}

bool Engine::JoinSmaxBuffer(const PinSignal* signal1, const PinSignal* signal2, const PinTrig* trig,
                            const PinTrig* tacho, int ch1, int ch2, int ns, int avgs,
                            kovra::StatAveragingTypes averaging, float coef1, float coef2, float angle1,
                            float angle2, BufferSmax*& out) {
    const Inputs inputs = {signal1, signal2, trig, tacho, ch1, ch2};
    return JoinBuffer({MakeBlocks(inputs, ns, avgs), averaging, coef1, coef2, angle1, angle2}, out);
}

/// Results tell what they were triggered by.
template <class Node, class... Sources>
bool Engine::JoinEndpoint(Meas* meas, Sources... sources) {
    if (!meas) return NullPointer("data");
    meas->GetHead().trigger = m_setup.trig.source;
    auto endpoint = std::make_unique<Node>();
    endpoint->anglesAgainstRotation = m_anglesAgainstRotation;
    if (!endpoint->Set(sources..., meas)) return FailedCall("x->Set(..., data)");
    m_endpoints.push_back(std::move(endpoint));
    return true;
}

bool Engine::JoinTimeEndpoint(BufferTime* buffer, Meas* meas) {
    return JoinEndpoint<EndpointTime>(meas, buffer);
}

bool Engine::JoinSpecEndpoint(BufferSpec* buffer, Meas* meas) {
    return JoinEndpoint<EndpointSpec>(meas, buffer);
}

bool Engine::JoinWidebandEndpoint(BufferWideband* buffer, kovra::DetectTypes detect, Meas* meas) {
    return JoinEndpoint<EndpointWideband>(meas, buffer, detect);
}

bool Engine::JoinUltrasoundEndpoint(BufferWideband* buffer, Meas* meas) {
    return JoinEndpoint<EndpointUltrasound>(meas, buffer);
}

bool Engine::JoinOrbitEndpoint(BufferTime* buffer1, BufferTime* buffer2, Meas* meas) {
    return JoinEndpoint<EndpointOrbit>(meas, buffer1, buffer2);
}

bool Engine::JoinSpeedEndpoint(BufferSpeed* buffer, Meas* meas) {
    return JoinEndpoint<EndpointSpeed>(meas, buffer);
}

bool Engine::JoinDcEndpoint(BufferDc* buffer, Meas* meas) {
    return JoinEndpoint<EndpointDc>(meas, buffer);
}

bool Engine::JoinGapsEndpoint(BufferDc* buffer1, BufferDc* buffer2, Meas* meas) {
    return JoinEndpoint<EndpointGaps>(meas, buffer1, buffer2);
}

bool Engine::JoinTemperatureEndpoint(BufferTemperature* buffer, Meas* meas) {
    return JoinEndpoint<EndpointTemperature>(meas, buffer);
}

bool Engine::JoinDornEndpoint(BufferDorn* buffer, Meas* meas) {
    return JoinEndpoint<EndpointDorn>(meas, buffer);
}

bool Engine::JoinOrdaEndpoint(BufferOrda* buffer, Meas* meas) {
    return JoinEndpoint<EndpointOrda>(meas, buffer);
}

bool Engine::JoinApsEndpoint(BufferOrda* buffer, Meas* meas) {
    return JoinEndpoint<EndpointAps>(meas, buffer);
}

bool Engine::JoinPshiftEndpoint(BufferPshift* buffer, Meas* meas) {
    return JoinEndpoint<EndpointPshift>(meas, buffer);
}

bool Engine::JoinSmaxEndpoint(BufferSmax* buffer, Meas* meas) {
    return JoinEndpoint<EndpointSmax>(meas, buffer);
}

bool Engine::JoinVeskoEndpoint(BufferWideband* velocity, BufferWideband* acceleration, BufferSpec* spectrum,
                               BufferOrda* orders, BufferTemperature* temperature, Meas* meas) {
    return JoinEndpoint<EndpointVesko>(meas, velocity, acceleration, spectrum, orders, temperature);
}

bool Engine::JoinRecordEndpoint(Recorder* recorder, Meas* meas) {
    return JoinEndpoint<EndpointRecord>(meas, recorder);
}

bool Engine::JoinRecorder(const std::string& directory, const kovra::RecordParam& param, Recorder*& out) {
    const int fs = static_cast<int>(param.signalSettings.fs);
    FrameData data = {.head = m_frame.head.data()};
    const PinSignal* signal = nullptr;
    const PinTrig* trig = nullptr;
    const PinTrig* tacho = nullptr;
    if (!JoinStartPointTacho(tacho)) return FailedCall("JoinStartPointTacho(pinTacho)");
    if (!JoinDecimation(m_setup.stream.fsc, fs, nullptr, nullptr, tacho, signal, trig, tacho))
        return FailedCall(
            "JoinDecimation(m_setup.stream.fsc, recordParam.signalSettings.fs, pinSignal, pinTrig, "
            "pinTacho, pinSignal, pinTrig, pinTacho)");
    data.tachos = tacho;
    data.datalen = tacho->datalen;
    for (int i = 0; i < 4; ++i) {
        if (param.signalSettings.dcUsed[i]) data.dcs[i] = &m_frame.dc[i];
        if (!param.signalSettings.acUsed[i]) continue;
        const PinTrig* none = nullptr;
        if (!JoinStartPointSignal(i, signal)) return FailedCall("JoinStartPointSignal(i, pinSignal)");
        if (!JoinDecimation(m_setup.stream.fsc, fs, signal, nullptr, nullptr, signal, none, none))
            return FailedCall(
                "JoinDecimation(m_setup.stream.fsc, recordParam.signalSettings.fs, pinSignal, NULL, "
                "NULL, pinSignal, pinTrig, pinTacho)");
        data.acs[i] = signal;
    }
    if (param.signalSettings.tachoUsed) data.speeds = m_frame.speeds.Data();

    auto recorder = std::make_unique<Recorder>();
    recorder->init(directory, param, data);
    out = recorder.get();
    m_recorders.push_back(std::move(recorder));
    return true;
}

/// The first one that joins tells how much room there is on the disk.
bool Engine::JoinContinual(Continual* continual) {
    if (!continual) return NullPointer("continual");
    if (m_continuals.empty()) {
        m_status.continualState = Status::SAVING;
        if (!continual->getAvail(m_status.continualAvail))
            return FailedCall("continual->getAvail(continualAvail)");
    }
    m_continuals.push_back(continual);
    return true;
}

}  // namespace engine
