#include "wrapper/run/runstate.h"

#include "engine/engine.h"

namespace wrapper {

RunState GetRunState() {
    using engine::Engine;
    const Engine* const engine = Engine::getInstance();
    if (!engine) return RunState::None;
    if (Engine::waiting) return RunState::Starting;
    if (engine->m_exec) return RunState::Measuring;
    // Saving tells by itself why it ended.
    const int32_t saving = engine->m_status.continualState;
    const bool isSaved = saving != Engine::Status::NONE && saving != Engine::Status::SAVING;
    return engine->m_isBroken && !isSaved ? RunState::Broken : RunState::Ended;
}

}  // namespace wrapper
