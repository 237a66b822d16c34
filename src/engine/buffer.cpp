#include "engine/buffer.h"

namespace engine {

void Buffer::Stamp() {
    params.time = frame->time;
    params.speed = frame->speed;
}

void Buffer::CollectErrors(int channel) {
    params.icpError |= frame->icpErrors[channel];
    params.overload |= frame->overloads[channel];
}

void Buffer::Retrig() {
    if (!complete) return;
    complete = false;
    params.icpError = params.overload = params.highSpeed = params.lowSpeed = false;
    Stamp();
}

void Buffer2::Retrig() {
    if (!complete) return;
    Buffer::Retrig();
    params2 = params;
}

}  // namespace engine
