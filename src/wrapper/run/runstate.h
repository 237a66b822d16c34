#pragma once

namespace wrapper {

/// Where a run stands, in the order in which it gets there.
enum class RunState {
    None,      // there is no engine
    Starting,  // the engine's thread has not begun
    Measuring,
    Ended,   // everything is measured or saved, or somebody has stopped it
    Broken,  // the run ended too early: the board has gone, or the engine has failed
};

/// To be asked before the results are read: those of a run that is over are then the last ones.
RunState GetRunState();

/// True from the begin of the engine's thread until DestroyEngine, so also when the run has ended.
inline bool HasRunBegun() {
    return GetRunState() >= RunState::Measuring;
}

}  // namespace wrapper
