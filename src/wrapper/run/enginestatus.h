#pragma once

#include "engine/engine.h"
#include "graphic/painter.h"

namespace wrapper {

/// What the engine is doing, in a few words beside a blinking square.
class EngineStatus {
public:
    void setRunning(bool running) { m_running = running; }  // an engine runs for the owner
    void setDone(bool done) { m_done = done; }              // the results of the last run are complete

    /// To be called regularly while the engine runs, under its endpoint lock: the square blinks with the
    /// calls.
    void setStatus(const engine::Engine::Status& status);

    /// Draws the status with the top right corner at x, y; the prefix may be null. False without a status.
    bool drawRightTop(graphic::Painter& painter, int x, int y, const char* prefix) const;

    int m_period = 1;  // calls of setStatus between two changes of the square

private:
    bool m_running = false;
    bool m_done = false;
    engine::Engine::Status m_status;
    bool m_blink = false;
    int m_counter = 0;
};

}  // namespace wrapper
