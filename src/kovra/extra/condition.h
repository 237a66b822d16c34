#pragma once

#include "kovra/project/interface.h"

// Conditions on the value of another data cell, kept for other programs.
namespace kovra {

struct ConditionParam : Record<ConditionParam> {
    static const ConditionParam def;

    // A condition of any other type never holds.
    enum Type : int32_t { Always = 0, AtMost = 1, AtLeast = 2, Between = 4 };

    std::wstring m_text;
    double m_limit1 = 0;
    Type m_type = Always;
    double m_limit2 = GetUndefinedValue();

    auto Fields() { return std::tie(m_text, m_limit1, m_type, m_limit2); }

    bool ConditionOccursStatic(double value) const;
    bool ConditionOccursBinary(uint8_t value) const;  // AtMost means 0, AtLeast anything else
};
inline constinit const ConditionParam ConditionParam::def{};

struct Condition : Record<Condition> {
    static const Condition def;
    Condition() { SetDefaultDatacell(m_item); }

    kovra_item m_item;  // the data cell that has the value
    ConditionParam m_param;

    auto Fields() { return std::tie(m_item, m_param); }

    static bool IsConditionAbleType(DataType type);
};
inline const Condition Condition::def{};

}  // namespace kovra
