#include "engine/engine.h"

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <fstream>
#include <numbers>
#include <stdexcept>

#include "base/exception.h"
#include "base/lg.h"
#include "base/paths.h"
#include "engine/continual.h"
#include "engine/endpoint.h"
#include "engine/filter.h"
#include "engine/inputmath.h"
#include "engine/recorder.h"
#include "host/host.h"
#include "instrument/global.h"
#include "kovra/core/time.h"
#include "kovra/project/record.h"
#include "mathm/clamp.h"
#include "mathm/neon.h"
#include "mathm/specwindow.h"
#include "wrapper/texts/triggers.h"

namespace engine {

namespace {

constexpr int rawSamples = 8192;        // samples of a channel in a frame of the board
constexpr int fastRawFrames = 3;        // frames of the board in one of the engine, at the fast rate
constexpr double waitSeconds = 2;       // until the user is told that the engine waits
constexpr double icpSettling = 5;       // s of extra settling, when a sensor's supply was just switched on
constexpr double highPassSettling = 4;  // s of extra settling, when the codec takes the DC out

std::unique_ptr<Engine> instance;

template <class... Values>
void Log(const char* format, Values... values) {
    base::lg::text(base::lg::trace, format, values...);
}

void LogError(const char* text) {
    base::lg::text(base::lg::error, "%s", text);
}

bool LogImpossible(base::lg::Place place = {}) {
    base::lg::text(base::lg::error, "ERROR ZERO 0 - function: %s file: %s line: %d", place.function,
                   base::lg::SourceName(place.file).c_str(), place.line);
    return false;
}

/// Keeps what the kernel knows about a broken stream.
void SaveKernelMessages() {
    if (host::current->Run({"dmesg"}, base::paths::logdir + "/dmesg") != 0)
        LogError("Engine: no kernel messages");
}

}  // namespace

Engine* Engine::createInstance() {
    Log("Engine: create instance");
    if (instance) {
        LogError("Engine: error create instance (multiple instances)");
        return nullptr;
    }
    instance.reset(new Engine);
    return instance.get();
}

Engine* Engine::getInstance() {
    return instance.get();
}

void Engine::destroyInstance() {
    if (!instance) return;
    instance->WaitForFinish();
    const std::string error = instance->m_error;
    instance.reset();
    if (!error.empty()) throw std::runtime_error(error);
}

Engine::Engine() {
    waiting = true;
}

Engine::~Engine() {
    Log("Engine: closing");
    WaitForFinish();
    Log("Engine: closed");
}

bool Engine::BeginInitialization(const Setup& setup) {
    PinSignal::count = PinTrig::count = 0;
    m_setup = setup;
    m_anglesAgainstRotation = instrument::GetGlobal().anglesAgainstRotation;
    m_status.settling = true;
    m_status.speedDetection = setup.speedDetection;
    m_status.settleSeconds = m_status.settleRemaining = 0;
    return m_frame.Set(kovra::isFastFs(setup.stream.fsc) ? fastRawFrames * rawSamples : rawSamples);
}

bool Engine::EndInitialization() {
    if (m_useVeskoSpeed) {
        for (const auto& endpoint : m_endpoints)
            endpoint->setVeskoDefaultSpeed(m_defaultSpeed);
    }
    Log("Engine: filters");
    for (const auto& filter : m_filters)
        Log("%s", filter->Description().c_str());
    return true;
}

void Engine::Failed(const std::string& text) {
    base::lg::text(base::lg::error, "Engine: ended by an exception: %s", text.c_str());
    m_error = text.empty() ? "unexpected exception" : text;
}

void Engine::ThreadFunc() {
    waiting = false;
    neon::flushDenormals();
    Log("Engine: started");
    const auto step = [this](bool done, const char* what) {
        if (done) Log("Engine: %s", what);
        return done && m_run;
    };
    bool goesOn = true;
    try {
        if (step(InitInput(), "input setuped") && step(InitChain(), "chain initialized") &&
            step(m_input->Start(), "input started") && step(ResetChain(), "chain started")) {
            StartRecorders();
            while (m_run && goesOn)
                goesOn = ProcessFrame();
        }
    } catch (...) {
        Failed(base::CaughtText());
    }
    m_isBroken = m_run || !goesOn;
    for (const auto& recorder : m_recorders)
        recorder->stop();
    {
        const auto lock = LockEndpoints();
        for (const auto& endpoint : m_endpoints)
            endpoint->End();
        for (Continual* continual : m_continuals)
            continual->endRun();
        ProcessContinuals();  // what fails stands in the status
    }
    if (m_input) {
        Log("Engine: stop input (Run=%d)", m_run.load());
        m_input->WaitForFinish();
    }
    Log("Engine: finished");
}

bool Engine::InitInput() {
    using kovra::TrigEnum;
    {
        const auto lock = LockEndpoints();
        const TrigEnum source = m_setup.trig.source;
        m_status.settling = true;
        m_status.manualTrigSource = source == TrigEnum::Manual || source == TrigEnum::ManualSequential;
        m_status.manualRunup = m_setup.runup && m_setup.trig.runupMode == kovra::RunupModeEnum::Manual;
    }
    if (m_setup.inputPath.empty()) {
        m_input = std::make_unique<InputFtdi>(m_setup.stream);
    } else {
        std::ifstream file(m_setup.inputPath);
        double frequency, rms, phase;
        if (!(file >> frequency >> rms >> phase))
            return base::lg::FailedCall("file >> frequency >> rms >> phase");
        m_input = std::make_unique<InputMath>(m_setup, frequency, rms * std::numbers::sqrt2, phase);
    }
    return m_input->DoSetup();
}

bool Engine::InitChain() {
    m_param = m_input->GetParam();
    for (const auto& filter : m_filters) {
        filter->SetCalInt1(static_cast<float>(m_param.calInt1));
        filter->SetCalInt2(static_cast<float>(m_param.calInt2));
    }
    const auto lock = LockEndpoints();
    for (const auto& endpoint : m_endpoints) {
        endpoint->settling = true;
        endpoint->Reset();
    }
    return true;
}

/// Begins to measure, or begins anew when the engine is too far behind.
bool Engine::ResetChain() {
    kovra::GetActualSystemFiletime(m_frame.time);
    m_frame.speed = 0;
    if (!m_codec.Set(&m_raw, &m_frame, m_param, m_setup, m_input->IsLive()))
        return base::lg::FailedCall("codec.Set(&raw, &m_frame, param, m_setup, input->IsLive())");

    double seconds = leastSettling;
    int64_t delay = 0;  // samples
    for (const auto& filter : m_filters) {
        seconds = std::max(seconds, filter->GetInitSeconds());
        delay = std::max<int64_t>(delay, 8 * filter->GetTrigDelay());
    }
    Log("init seconds (iir) %g", seconds);
    seconds = std::max(seconds, m_codec.GetInitSeconds());
    Log("init seconds (codec) %g", seconds);
    const double supply = m_input->IsLive() && m_param.waitIcp ? icpSettling : 0;
    seconds += supply > 0 ? supply : m_input->IsLive() && m_param.highPassOff ? highPassSettling : 0;
    Log("init seconds (extra time) %g", seconds);

    m_frameSpan = m_frame.ns * kovra::INTERVAL_SEC / m_param.fsc;
    const auto countFrames = [this](double time) {
        return std::max<int64_t>(1, mathm::ToInt<int32_t>(time * kovra::INTERVAL_SEC / m_frameSpan));
    };
    m_fadeLen = countFrames(seconds) * m_frame.ns;
    m_fadePosition = 0;
    m_supplyFrames = mathm::ToInt<int64_t>(supply * kovra::INTERVAL_SEC / m_frameSpan);
    seconds += m_setup.prolongation;
    Log("init seconds (prolongation) %g", seconds);
    m_settleFrames = std::max(countFrames(seconds), delay / m_frame.ns + 1);
    const double settling = static_cast<double>(m_settleFrames * m_frameSpan) / kovra::INTERVAL_SEC;
    Log("init seconds (fir) %g", settling);

    m_lag = 0;
    {
        const auto lock = LockEndpoints();
        m_status.lagSeconds = 0;
        m_status.settling = true;
        m_status.settleSeconds = m_status.settleRemaining = mathm::ToInt<uint32_t>(settling);
    }
    m_rearmFrames = std::max<int>(2, waitSeconds * kovra::INTERVAL_SEC / m_frameSpan);
    m_waitTrigFrames = m_waitRetrigFrames = 0;
    m_allDone = false;
    m_fresh = true;

    for (const auto& filter : m_filters)
        filter->Reset();
    for (const auto& buffer : m_buffers)
        buffer->Reset();
    m_manualTrig = m_manualInFrame = false;
    return true;
}

void Engine::StartRecorders() {
    kovra::SignalSourceParam source;
    source.settings.fs = m_param.fsc;
    source.settings.highpassOff = m_setup.stream.highPassOff;
    source.packets_in_frame = m_frame.ns / 8;
    source.triggerDelay = m_param.trigDelay;
    source.startTime = m_frame.time + m_settleFrames * m_frameSpan;  // when the first recorded frame begins
    for (size_t i = 0; i < 4; ++i) {
        const bool hasAc = i < m_setup.acs.size();
        const bool hasDc = i < m_setup.dcs.size();
        source.settings.acUsed[i] = hasAc && m_param.chon[i];
        source.settings.dcUsed[i] = hasDc;
        if (hasAc) source.ac[i] = m_setup.acs[i];
        if (hasDc) source.dc[i] = m_setup.dcs[i];
        source.acOrder[i] = m_param.order[i];
        source.acFactors[i] = static_cast<float>(m_param.calAc[i]);
    }
    source.settings.tachoUsed = !m_setup.tachos.empty();
    if (!m_setup.tachos.empty()) source.tacho = m_setup.tachos[0];
    source.integrationFactors[0] = static_cast<float>(m_param.calInt1);
    source.integrationFactors[1] = static_cast<float>(m_param.calInt2);
    for (const auto& recorder : m_recorders)
        recorder->start(source);
}

bool Engine::ProcessFrame() {
    if (!m_input->GetFrame(m_raw.Data(), m_raw.Len())) {
        SaveKernelMessages();
        LogError("Engine: stream not received");
        return false;
    }
    const bool isManual = m_manualTrig.exchange(false);
    m_manualInFrame |= isManual;
    if (!m_codec.Decode(isManual, m_useVeskoSpeed || m_hasTacho ? 0 : m_defaultSpeed)) {
        SaveKernelMessages();
        LogError("Engine: stream ERROR");
        return false;
    }
    if (!m_codec.IsFrameFull()) return true;

    FadeIn();
    const int waitingFrames = m_input->GetStatus().level;
    for (const auto& filter : m_filters)
        filter->Process();  // what fails is in the log
    bool isOk = true;
    if (m_settleFrames > 0)
        Settle();
    else
        isOk = Measure(waitingFrames);

    m_manualInFrame = false;
    kovra::AddSpanToFiletime(m_frame.time, m_frameSpan);
    if (m_resetRequest) {
        m_resetRequest = false;
        m_input->Erase();
        if (!ResetChain()) return base::lg::FailedCall("resetChain()");
    }
    return isOk;
}

/// Filters settle sooner when the signal does not begin with a jump.
void Engine::FadeIn() {
    const int count = std::min<int64_t>(m_frame.ns, m_fadeLen - m_fadePosition);
    const double step = 2 * std::numbers::pi / (2 * m_fadeLen - 1);
    for (int i = 0; i < count; ++i) {
        const auto weight = static_cast<float>(0.5 * (1 - std::cos(step * m_fadePosition++)));
        for (auto& channel : m_frame.ac)
            channel.Data()[i] *= weight;
    }
}

void Engine::Settle() {
    if (m_supplyFrames > 0) {  // a sensor may well be beyond its range until it is ready
        --m_supplyFrames;
        m_frame.icpErrors = m_frame.overloads = {};
    }
    if (--m_settleFrames == 0) {
        m_allDone = false;
        m_waitTrigFrames = m_waitRetrigFrames = 0;
        m_fresh = true;
    }
    const bool isSettling = m_settleFrames > 0;
    const auto lock = LockEndpoints();
    m_status.settling = isSettling;
    m_status.settleRemaining = m_settleFrames * m_frameSpan / kovra::INTERVAL_SEC;
    for (const auto& endpoint : m_endpoints) {
        endpoint->settling = isSettling;
        endpoint->Process();
    }
}

bool Engine::Measure(int waitingFrames) {
    m_hasTacho |= m_frame.speeds.Element(0) > 0;
    bool isRecording = false;
    for (const auto& recorder : m_recorders) {
        recorder->process(m_frame);
        isRecording |= recorder->IsRecording();
    }

    m_waitTrigFrames = std::min(m_waitTrigFrames + 1, m_rearmFrames);
    m_waitRetrigFrames = std::min(m_waitRetrigFrames + 1, m_rearmFrames);
    const bool isTriggered =
        !wrapper::istrig(m_setup.trig) || std::ranges::find(m_frame.trigger, 1) != m_frame.trigger.end();
    if (isTriggered) m_waitTrigFrames = 0;
    bool isDue = true;
    if (!m_fresh && !GetRetrigDue(isDue)) return false;
    if (isDue) Retrig(isTriggered);

    const bool hasBuffers = !m_buffers.empty();
    bool allWaiting = hasBuffers;
    bool allDone = hasBuffers;
    for (const auto& buffer : m_buffers) {
        buffer->Process();
        allDone &= buffer->complete;
        allWaiting &= buffer->IsWaitingTrig();
    }
    const bool endsByItself = !m_setup.runup && m_setup.trig.mode == kovra::TrigModeEnum::Single;
    const bool isFinished = !hasBuffers || (endsByItself && allDone && !m_fresh);
    if (!allWaiting) m_waitTrigFrames = 0;
    if (!allDone) m_waitRetrigFrames = 0;
    m_lag = static_cast<int>(int64_t{waitingFrames} * rawSamples / m_param.fsc);

    bool isOk;
    {
        const auto lock = LockEndpoints();
        for (const auto& endpoint : m_endpoints)
            endpoint->Process();
        m_allDone = allDone;
        m_status.lagSeconds = m_lag;
        m_status.waitTrig = !isFinished && allWaiting && m_waitTrigFrames >= m_rearmFrames;
        m_status.waitRetrig = !isFinished && allDone && m_waitRetrigFrames >= m_rearmFrames;
        isOk = ProcessContinuals();
    }
    if (isFinished && !isRecording) Stop();
    return isOk;
}

/// Finds out whether buffers that have their results shall measure again. False for a setting that doesn't
/// exist.
bool Engine::GetRetrigDue(bool& isDue) const {
    const kovra::TriggerParam& trig = m_setup.trig;
    if (!m_setup.runup) {
        isDue = trig.mode == kovra::TrigModeEnum::Retrig;
        return isDue || trig.mode == kovra::TrigModeEnum::Single || LogImpossible();
    }
    const bool isSpeedChanged = std::abs(m_frame.speed - m_speedReference) >= trig.speedChange;
    const bool isTimeOver = m_frame.time - m_timeReference >=
                            mathm::ToInt<int64_t>(double{trig.timeChange} * kovra::INTERVAL_SEC);
    isDue = m_allDone;
    switch (trig.runupMode) {
        case kovra::RunupModeEnum::Asap:
        case kovra::RunupModeEnum::AsapAll:
            return true;
        case kovra::RunupModeEnum::Manual:
            isDue &= m_manualInFrame;
            return true;
        case kovra::RunupModeEnum::Speed:
            isDue &= isSpeedChanged;
            return true;
        case kovra::RunupModeEnum::Time:
            isDue &= isTimeOver;
            return true;
        case kovra::RunupModeEnum::TimeOrSpeed:
            isDue &= isSpeedChanged || isTimeOver;
            return true;
    }
    return LogImpossible();
}

void Engine::Retrig(bool isTriggered) {
    if (m_lag >= 1) {
        m_resetRequest = m_allDone && m_recorders.empty();
        return;
    }
    m_waitRetrigFrames = 0;
    if (!isTriggered) return;
    m_fresh = m_allDone = false;
    m_speedReference = m_frame.speed;
    m_timeReference = m_frame.time;
    for (const auto& buffer : m_buffers)
        buffer->Retrig();
}

bool Engine::EndContinuals(Status::Saving state, int level, const std::string& text) {
    m_status.continualState = state;
    base::lg::text(level, "runup saving: %s", text.c_str());
    return false;
}

/// Saves the new results of a run-up. To be called with the endpoints locked.
bool Engine::ProcessContinuals() {
    if (m_continuals.empty()) return true;
    if (m_status.continualState != Status::SAVING) return false;

    uint32_t space = 0;
    if (!m_continuals[0]->getAvail(space))
        return EndContinuals(Status::WRITE_FAILED, base::lg::error, "error get avail");
    m_status.continualAvail = std::min(m_status.continualAvail, space);

    uint64_t needed = 0;
    for (Continual* continual : m_continuals) {
        uint32_t size = 0;
        if (!continual->prepareSave(size))
            return EndContinuals(Status::PREPARE_FAILED, base::lg::error, "error prepare saving");
        needed += size;
    }
    if (m_status.continualAvail < needed) {
        m_status.continualAvail = 0;
        return EndContinuals(Status::NO_SPACE, base::lg::trace, "error space");
    }
    m_status.continualAvail -= needed;

    for (Continual* continual : m_continuals) {
        if (!continual->save(m_status.continualCount))
            return EndContinuals(Status::WRITE_FAILED, base::lg::error, "error write");
        if (m_status.continualCount >= Continual::cntMax)
            return EndContinuals(Status::TOO_MANY, base::lg::trace,
                                 "error too many values (" + std::to_string(m_status.continualCount) + "/" +
                                     std::to_string(Continual::cntMax) + ")");
    }
    return true;
}

bool Engine::fullfill(uint32_t count) {
    const auto lock = LockEndpoints();
    if (!m_allDone) return true;
    while (m_status.continualState == Status::SAVING && m_status.continualCount < count) {
        bool hasResult = false;
        for (Continual* continual : m_continuals)
            hasResult |= continual->repeat();
        if (!hasResult) return true;
        ProcessContinuals();
        if (m_status.continualCount % 10 == 0) std::printf("fullfill cnt = %u\n", m_status.continualCount);
    }
    if (m_status.continualState == Status::SAVING) m_status.continualState = Status::TOO_MANY;
    return false;
}

}  // namespace engine
