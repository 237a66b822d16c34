#include "engine/frame.h"

#include <algorithm>
#include <cmath>

#include "engine/sample.h"

namespace engine {

bool Frame::Set(int samples) {
    ns = samples;
    for (auto& channel : ac)
        channel.SetLen(samples);
    rawTacho.SetLen(samples);
    tacho.SetLen(samples);
    speeds.SetLen(samples);
    trigger.SetLen(samples);
    return true;
}

void Frame::CopyDataTo(Frame& other) const {
    other = *this;
}

bool Frame::CompareData(const Frame& other) const {
    const auto isNear = [](double step) {
        return [step](float a, float b) { return std::abs(a - b) <= step; };
    };
    return ns == other.ns && overload == other.overload && icpError == other.icpError &&
           icpErrors == other.icpErrors && overloads == other.overloads &&
           std::ranges::equal(rawTacho, other.rawTacho) && std::ranges::equal(dc, other.dc, isNear(dcStep)) &&
           std::ranges::equal(ac, other.ac, [&](const auto& a, const auto& b) {
               return std::ranges::equal(a, b, isNear(acStep));
           });
}

}  // namespace engine
