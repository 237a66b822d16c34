#include "mathm/shaftsensors.h"

#include <numbers>

#include "kovra/measure/sensors.h"

namespace mathm {

ShaftSensors::ShaftSensors(float angle1, float angle2) : m_atZero(angle1 == 0 && angle2 == 0) {
    if (!kovra::IsSensorAngleDefined(angle1) || !kovra::IsSensorAngleDefined(angle2)) return;
    constexpr double radians = std::numbers::pi / 180;
    constexpr double sin30 = 0.5 - 1e-6;  // exactly 30 degrees are enough, however they are rounded
    const double between = std::sin((double{angle1} - angle2) * radians);
    m_seePlace = std::abs(between) >= sin30;
    if (!m_seePlace) return;
    m_sin1 = static_cast<float>(std::sin(angle1 * radians) / between);
    m_cos1 = static_cast<float>(std::cos(angle1 * radians) / between);
    m_sin2 = static_cast<float>(std::sin(angle2 * radians) / between);
    m_cos2 = static_cast<float>(std::cos(angle2 * radians) / between);
}

}  // namespace mathm
