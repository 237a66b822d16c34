#pragma once

#include "engine/buffer.h"
#include "engine/ring.h"
#include "engine/trigger.h"

namespace engine {

/// How a signal is cut into blocks.
struct Blocks {
    Inputs in;
    int ns = 0;  // samples of a block
    Series series;
    int pretrig = 0;  // percentage of a block that lies before the trigger; below 0: a delay after it

    bool operator==(const Blocks&) const = default;
};

/// The base of all buffers that collect blocks of samples. They keep the newest samples of one block in
/// rings; this class says which of the incoming samples are to be kept, and when they make a block.
class BufferBlock : public Buffer {
public:
    void Reset() override;
    bool Process() override;
    bool IsWaitingTrig() const override { return !m_trigger.IsTriggered(); }

protected:
    static bool Check(const Blocks& blocks, bool two, bool tacho, base::lg::Place place = {});

    /// `marksPerSample`: see Trigger.
    void SetBlocks(const Blocks& blocks, int marksPerSample = 1);

    /// Writes samples of the frame into the rings; answers how many were written there.
    virtual int Store(int from, int count) = 0;

    /// How many samples of the frame it takes to write so many.
    virtual int SamplesFor(int written) const { return written; }

    /// The rings hold a block. Answers how many averages are done.
    virtual int Evaluate() = 0;

    virtual void Restart() {}                        // begins the averaging anew
    virtual bool IsAtStart() const { return true; }  // the next average is the first of a series

    int m_overlap = 0;  // samples that a block shares with the one before it

private:
    int Take(int from, int count);
    int Keep(int from, int count);

    Blocks m_blocks;
    Trigger m_trigger;
    int m_count = 0;  // samples of the next block that the rings hold
};

}  // namespace engine
