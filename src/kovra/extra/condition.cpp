#include "kovra/extra/condition.h"

namespace kovra {

bool ConditionParam::ConditionOccursStatic(double value) const {
    switch (m_type) {
        case Always:
            return true;
        case AtMost:
            return value <= m_limit1;
        case AtLeast:
            return value >= m_limit1;
        case Between:
            return value >= m_limit1 && value <= m_limit2;
    }
    return false;
}

bool ConditionParam::ConditionOccursBinary(uint8_t value) const {
    if (m_type == AtMost) return value == 0;
    if (m_type == AtLeast) return value != 0;
    return ConditionOccursStatic(value);
}

bool Condition::IsConditionAbleType(DataType type) {
    return IsOneOf(type, DataType::Stat, DataType::Speed, DataType::Aps, DataType::EnvStat, DataType::Dc,
                   DataType::Smax, DataType::Binary, DataType::ComplexSmax);
}

}  // namespace kovra
