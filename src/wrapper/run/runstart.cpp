#include "wrapper/run/runstart.h"

#include <algorithm>
#include <stdexcept>

#include "gui/earlykeys.h"
#include "gui/messagebox.h"
#include "instrument/sensors.h"
#include "text/strings.h"
#include "wrapper/texts/exceptions.h"

namespace wrapper {

static gui::EarlyKeys::Clock::time_point freshUntil;

void ShowStartFailure(const std::string& title, const Lines& lines) {
    gui::ShowError(title.empty() ? std::string(text::Common.Error) : title, lines);
}

RunStart::~RunStart() {
    if (m_engine) DestroyEngine();
}

bool RunStart::Fail(const std::string& title, const Lines& lines) {
    m_show(title, lines);
    return false;
}

bool RunStart::Check() {
    std::string title;
    Lines lines;
    return preMeases(m_setup, title, lines) || Fail(title, lines);
}

bool RunStart::Prepare(engine::Meas& meas) {
    Lines lines;
    return prepareMeas(meas, m_setup, lines) || Fail("", lines);
}

bool RunStart::Create(const std::string& failure) {
    std::string title;
    Lines lines;
    if (!postMeases(m_setup, title, lines)) return Fail(title, lines);
    m_engine = engine::Engine::createInstance();
    if (!m_engine) return false;
    return m_engine->BeginInitialization(m_setup) || Fail("", {failure});
}

bool RunStart::Register(engine::Meas& meas, const std::string& failure) {
    return registerMeas(meas, *m_engine) || Fail("", {failure});
}

bool RunStart::End(const std::string& failure) {
    m_ended = m_engine->EndInitialization();
    return m_ended || Fail("", {failure});
}

bool RunStart::Launch() {
    if (!m_ended && !End()) return false;
    if (!m_engine->Start()) return Fail("", {"engine start"});
    m_engine = nullptr;
    freshUntil = gui::EarlyKeys::Clock::now() + gui::EarlyKeys::unseen;
    return true;
}

bool RunStart::SetUp(const std::vector<engine::Meas*>& meases, const std::string& beginFailure) {
    const auto prepare = [this](engine::Meas* meas) { return Prepare(*meas); };
    const auto add = [this](engine::Meas* meas) { return Register(*meas); };
    return Check() && std::ranges::all_of(meases, prepare) && Create(beginFailure) &&
           std::ranges::all_of(meases, add) && End();
}

bool HasJustLaunched() {
    return gui::EarlyKeys::IsTwice() && gui::EarlyKeys::Clock::now() < freshUntil;
}

engine::Setup GetRunSetup() {
    engine::Setup setup;
    setup.trig = *instrument::GetTrig();
    setup.tacho = *instrument::GetTacho();
    return setup;
}

void DestroyEngine(bool isBroken) {
    try {
        engine::Engine::destroyInstance();
        if (isBroken) throw std::runtime_error(text::Messages.BoardStopped);
    } catch (const std::exception& exception) {
        ShowException(text::Messages.MeasurementError, exception);
    }
}

std::unique_lock<std::mutex> LockResults() {
    engine::Engine* const engine = engine::Engine::getInstance();
    return engine ? engine->LockEndpoints() : std::unique_lock<std::mutex>();
}

}  // namespace wrapper
