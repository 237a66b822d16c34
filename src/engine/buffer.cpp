#include "engine/buffer.h"

#include <algorithm>
#include <string>

namespace engine {

using base::lg::FailedCall;

namespace {

template <class Pin>
bool CheckPin(const Pin* pin, const std::string& name, base::lg::Place place) {
    if (!pin) return base::lg::NullPointer(name.c_str(), place);
    return pin->IsInitialized() || FailedCall((name + "->IsInitialized()").c_str(), place);
}

}  // namespace

bool Buffer::Check(const PinSignal* pin, const char* name, base::lg::Place place) {
    return CheckPin(pin, name, place);
}

bool Buffer::Check(const PinTrig* pin, const char* name, base::lg::Place place) {
    return CheckPin(pin, name, place);
}

bool Buffer::Check(const Inputs& in, bool two, bool tacho, base::lg::Place place) {
    const std::string signal = two ? "pinSignal1" : "pinSignal";
    if (!Check(in.signal, signal.c_str(), place) || (two && !Check(in.signal2, "pinSignal2", place)) ||
        !Check(in.trig, "pinTrig", place) || (tacho && !Check(in.tacho, "pinTacho", place)))
        return false;
    if (in.signal->datalen != in.trig->datalen)
        return FailedCall((signal + "->datalen == pinTrig->datalen").c_str(), place);
    if (tacho && in.signal->datalen != in.tacho->datalen)
        return FailedCall((signal + "->datalen == pinTacho->datalen").c_str(), place);
    return true;
}

int Buffer::Begin(const Inputs& in, base::lg::Place place) {
    ready = false;
    const int count = in.signal->readylen;
    const auto outOfStep = [&](const char* other) {
        const std::string signal = in.signal2 ? "m_pinSignalIn1" : "m_pinSignalIn";
        FailedCall((signal + "->readylen == " + other + "->readylen").c_str(), place);
        return -1;
    };
    if (in.signal2 && in.signal2->readylen != count) return outOfStep("m_pinSignalIn2");
    if (in.tacho && in.tacho->readylen != count) return outOfStep("m_pinTachoIn");
    if (in.trig->readylen != count) return outOfStep("m_pinTrigIn");

    FindErrors(*in.signal, in.ch, *in.trig, &m_errors[0]);
    if (in.signal2) FindErrors(*in.signal2, in.ch2, *in.trig, &m_errors[2]);
    return count;
}

void Buffer::FindErrors(const PinSignal& signal, int ch, const PinTrig& trig, Error* errors) const {
    // Decimators remember twice the time by which they delay a signal and its marks.
    const double seconds = std::max(signal.initSeconds, frame->initSeconds[ch]) + 2. * trig.delay / frame->fs;
    errors[0].now = frame->icpErrors[ch] || frame->sinceIcpError[ch] <= seconds;
    errors[1].now = frame->overloads[ch] || frame->sinceOverload[ch] <= seconds;
}

void Buffer::CountKept(int samples) {
    for (Error& error : m_errors)
        error.kept = error.now ? 0 : error.kept + samples;
}

void Buffer::TakeErrors(double samples) {
    bool* const results[] = {&params.icpError, &params.overload, &params2.icpError, &params2.overload};
    for (size_t i = 0; i < m_errors.size(); ++i)
        *results[i] |= m_errors[i].kept < samples;
}

void Buffer::ForgetErrors() {
    for (Error& error : m_errors)
        error.kept = ALL;
}

void Buffer::Stamp() {
    params.time = frame->time;
    params.speed = frame->speed;
}

bool Buffer::Finish(const Series& series, int averages) {
    params.averages = averages;
    // A slow shaft may have had no speed yet when the series began.
    if (params.speed == 0) params.speed = frame->speeds.Element(frame->ns - 1);
    ready = true;
    complete = averages >= series.avgs;
    return complete || series.triggerEach;
}

void Buffer::Retrig() {
    if (!complete) return;
    complete = false;
    params.icpError = params.overload = params.highSpeed = params.lowSpeed = false;
    Stamp();
    params2 = params;
}

}  // namespace engine
