#pragma once

#include <cfloat>
#include <cmath>

namespace mathm {

/// Two sensors that look at a shaft, each along its own direction, and where they see it.
class ShaftSensors {
public:
    ShaftSensors() = default;  // sensors that see nothing

    /// The angles of the sensors in degrees; either may be unset, see kovra::IsSensorAngleDefined.
    ShaftSensors(float angle1, float angle2);

    /// Two sensors at 0 degrees don't see the shaft's place, but a measurement may begin with them.
    bool AreAtZero() const { return m_atZero; }

    /// Whether the shaft's place follows from both distances. Sensors on one line see the same, so the second
    /// one must be at least 30 degrees off the line of the first.
    bool SeePlace() const { return m_seePlace; }

    struct Place {
        float x = FLT_MAX;
        float y = FLT_MAX;
    };

    /// The place for the distances that the sensors measure. A missing distance is FLT_MAX, and so is a place
    /// that doesn't follow.
    Place GetPlace(float distance1, float distance2) const {
        const bool known = m_seePlace && std::abs(distance1) < FLT_MAX && std::abs(distance2) < FLT_MAX;
        return {.x = known ? distance2 * m_cos1 - distance1 * m_cos2 : FLT_MAX,
                .y = known ? distance1 * m_sin2 - distance2 * m_sin1 : FLT_MAX};
    }

private:
    bool m_atZero = true;
    bool m_seePlace = false;
    // Sine and cosine of each sensor's angle, divided by the sine of the angle between them.
    float m_sin1 = 0;
    float m_cos1 = 0;
    float m_sin2 = 0;
    float m_cos2 = 0;
};

}  // namespace mathm
