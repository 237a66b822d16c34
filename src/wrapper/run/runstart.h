#pragma once

#include <functional>
#include <mutex>
#include <string>
#include <vector>

#include "wrapper/run/meas.h"

namespace wrapper {

/// Tells the user why a run does not start. An empty title stands for a general one, such as "Error".
using ShowFailure = std::function<void(const std::string& title, const Lines& lines)>;
void ShowStartFailure(const std::string& title, const Lines& lines);  // in a message box

/// The start of a run, step by step. A step that fails has told the user why and answers false; the caller
/// then returns, and the engine goes with this object.
///
///     wrapper::RunStart start(setup);
///     if (!start.Check() || !start.Prepare(meas) || !start.Create() || !start.Register(meas)) return;
///     start.Launch();
class RunStart {
public:
    /// The setup names trigger and tacho; it must live as long as this object.
    explicit RunStart(engine::Setup& setup, ShowFailure show = ShowStartFailure)
        : m_setup(setup), m_show(std::move(show)) {}
    ~RunStart();
    RunStart(const RunStart&) = delete;
    RunStart& operator=(const RunStart&) = delete;

    bool Check();                      // checks trigger and tacho, with preMeases
    bool Prepare(engine::Meas& meas);  // prepares a definition, with prepareMeas

    /// Completes the setup with postMeases and creates the engine. `failure` is shown when the engine cannot
    /// begin. When there is an engine already, this is false and the user is told nothing.
    bool Create(const std::string& failure = "engine begin initialization");

    bool Register(engine::Meas& meas, const std::string& failure = "register meas");

    /// The engine between Create and Launch, for what this class doesn't set, such as the default speed.
    engine::Engine& GetEngine() { return *m_engine; }

    /// Ends the initialisation; Launch does so unless the caller did.
    bool End(const std::string& failure = "engine end initialization");
    bool Launch();  // starts the thread: from now on the engine lives until DestroyEngine

    /// All steps but the launch, for stores that need nothing special.
    bool SetUp(const std::vector<engine::Meas*>& meases,
               const std::string& beginFailure = "engine begin initialization");

    bool Fail(const std::string& title, const Lines& lines);  // for steps of the caller's; always false

private:
    engine::Setup& m_setup;
    const ShowFailure m_show;
    engine::Engine* m_engine = nullptr;  // null before Create and after Launch
    bool m_ended = false;
};

/// A setup with the instrument's trigger and tacho.
engine::Setup GetRunSetup();

/// Whether a run was launched less than half a second ago and the last key has come twice. Its first press
/// may have led to the run, so the second one is not to stop it.
bool HasJustLaunched();

/// Ends a run, if there is one. What went wrong in it is shown as a measurement error, and so is a broken
/// run: one that has ended though nobody stopped it.
void DestroyEngine(bool isBroken = false);

/// While the answer lives, the results of a run stand still. Locks nothing without an engine.
[[nodiscard]] std::unique_lock<std::mutex> LockResults();

}  // namespace wrapper
