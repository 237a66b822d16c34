#include "engine/buffersmax.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <limits>
#include <numbers>

#include "base/exception.h"
#include "kovra/measure/Kovra_Sensors.h"

namespace engine {

bool BufferSmax::Set(const Params& p) {
    if (!Check(p.blocks, true, true)) return false;
    m_params = p;
    SetBlocks(p.blocks);
    m_samples1.SetLen(p.blocks.ns);
    m_samples2.SetLen(p.blocks.ns);
    m_average = mathm::AvgStat::create(p.blocks.series.avgs, p.averaging, kovra::DetectTypes::TrueZeroPeak);
    return true;
}

int BufferSmax::Store(int from, int count) {
    m_samples1.Write(m_params.blocks.in.signal->data + from, count, m_params.coef1);
    m_samples2.Write(m_params.blocks.in.signal2->data + from, count, m_params.coef2);
    return count;
}

int BufferSmax::Evaluate() {
    value = GetSmax();
    m_average->Process(value);
    return static_cast<int>(m_average->GetCount());
}

float BufferSmax::GetSmax() const {
    constexpr float infinite = std::numeric_limits<float>::infinity();
    const float angle1 = m_params.angle1, angle2 = m_params.angle2;
    if (angle1 == 0 && angle2 == 0) return infinite;  // nobody has typed them in

    constexpr double radians = std::numbers::pi / 180;
    const double between = std::sin((angle1 - angle2) * radians);
    constexpr double sin30 = 0.5 - 1e-6;  // sensors exactly 30 degrees apart are fine
    if (!kovra::IsSensorAngleDefined(angle1) || !kovra::IsSensorAngleDefined(angle2) ||
        std::abs(between) < sin30)
        throw base::ExceptionUnexpected(SOURCE);

    // Along the shaft's two axes: x = a2 c1 - a1 c2, y = a1 s2 - a2 s1.
    const auto c1 = static_cast<float>(std::cos(angle1 * radians) / between);
    const auto c2 = static_cast<float>(std::cos(angle2 * radians) / between);
    const auto s1 = static_cast<float>(std::sin(angle1 * radians) / between);
    const auto s2 = static_cast<float>(std::sin(angle2 * radians) / between);
    float greatest = 0;
    bool known = true;
    for (int i = 0; i < m_samples1.Len(); ++i) {
        const float a1 = m_samples1.Data()[i], a2 = m_samples2.Data()[i];
        const float x = a2 * c1 - a1 * c2;
        const float y = a1 * s2 - a2 * s1;
        greatest = std::max(greatest, x * x + y * y);
        known &= a1 < FLT_MAX && a2 < FLT_MAX;
    }
    return known ? std::sqrt(greatest) : infinite;
}

}  // namespace engine
