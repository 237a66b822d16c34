#pragma once

#include "engine/buffer.h"
#include "kovra/measure/Kovra_DataHead.h"

namespace engine {

/// The end of a chain: hands the results of its buffers over to the result store of a data cell. The engine
/// calls Reset and Process under its endpoint lock.
class Endpoint {
public:
    virtual ~Endpoint() = default;
    virtual void Reset() = 0;
    virtual bool Process() = 0;                   // once a frame
    virtual void setVeskoDefaultSpeed(double) {}  // Hz

    bool settling = true;  // the chain has not settled yet

protected:
    void SetHeadParams(const BufferParams& params);
    void SetHeadParams2(const BufferParams& first, const BufferParams& second);

    kovra::DataHead m_head;
};

}  // namespace engine
