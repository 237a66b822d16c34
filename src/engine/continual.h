#pragma once

#include <string>

#include "kovra/core/stream.h"

namespace kovra {
struct kovra_item;
}

namespace engine {

struct Meas;

/// Saves each result of a data cell as soon as it has all its averages, while a machine runs up or down. The
/// file is like any other result file of the cell, and what it holds already stays.
class Continual {
public:
    static constexpr uint32_t spaceMax = 1000000000;  // bytes for all results of a run
    static constexpr uint32_t cntMax = 694444;        // results of a run, of all cells together

    // Called on the screen's thread. The result and the item must outlive the saving.
    bool start(Meas* meas, const std::string& path, kovra::kovra_item* item);
    /// Ends the saving. Afterwards the result is new only if it was due to be saved and could not be.
    bool stop();

    // Called by the engine, under its endpoint lock.

    /// Answers how many bytes save will write, 0 without a new result.
    bool prepareSave(uint32_t& size);
    bool save(uint32_t& count);  // adds 1 to `count` for a saved result

    /// Makes the last saved result a new one of a second later; false when there is none.
    bool repeat();

    /// No more averages will come: a cell without a result saves the one that it has begun.
    void endRun() { m_isRunOver = true; }

    /// The bytes that saving may still take; 5 % of the disk stay free.
    bool getAvail(uint32_t& bytes) const { return getAvail(m_path, bytes); }
    static bool getAvail(const std::string& path, uint32_t& bytes);

private:
    bool IsDue() const;

    Meas* m_meas = nullptr;
    kovra::kovra_item* m_item = nullptr;
    std::string m_path;
    kovra::StreamFileBuffered m_stream;
    bool m_isFirst = true;  // no result of this run is saved yet; the first brings definition and sensors
    bool m_isRunOver = false;
};

}  // namespace engine
