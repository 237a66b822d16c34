#pragma once

#include <utility>
#include <vector>

#include "kovra/core/longprocesslistener.h"

namespace kovra {

/// Remembers the progress of a file job, and can cancel it.
class Listener : public ILongProcessListener {
public:
    void DoneChanged() override {
        steps.emplace_back(m_currentFile, m_done);
        if (steps.size() == abortAfter) m_abort = true;
    }

    std::vector<std::pair<int64_t, int64_t>> steps;  // bytes of the current file, and of all finished ones
    size_t abortAfter = 0;                           // steps; 0 for never
};

}  // namespace kovra
