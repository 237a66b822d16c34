#include "base/eqflags.h"

#include <algorithm>

namespace base {

void EqFlags::Init(uint32_t count) {
    m_flags.assign(count, EqFlag::NotUsed);
}

void EqFlags::Set(uint32_t index, EqFlag flag) {
    if (index < m_flags.size()) m_flags[index] = flag;
}

void EqFlags::SetEq(uint32_t index, bool equal) {
    if (!equal)
        Set(index, EqFlag::Hidden);
    else if (!IsUsed(index))
        Set(index, EqFlag::Equal);
}

void EqFlags::SetEntered(uint32_t index) {
    Set(index, EqFlag::Entered);
}

void EqFlags::SetAllEntered() {
    std::fill(m_flags.begin(), m_flags.end(), EqFlag::Entered);
}

EqFlag EqFlags::Get(uint32_t index) const {
    return index < m_flags.size() ? m_flags[index] : EqFlag::NotUsed;
}

bool EqFlags::IsHidden(uint32_t index) const {
    return index >= m_flags.size() || m_flags[index] == EqFlag::Hidden;
}

bool EqFlags::IsEntered(uint32_t index) const {
    return Get(index) == EqFlag::Entered;
}

bool EqFlags::IsUsed(uint32_t index) const {
    return Get(index) != EqFlag::NotUsed;
}

bool EqFlags::IsAnyEntered() const {
    return std::count(m_flags.begin(), m_flags.end(), EqFlag::Entered) > 0;
}

bool EqFlags::IsAllFlag() const {
    return std::count(m_flags.begin(), m_flags.end(), EqFlag::NotUsed) == 0;
}

bool EqFlags::IsAnyFlag() const {
    return std::any_of(m_flags.begin(), m_flags.end(), [](EqFlag flag) { return flag != EqFlag::NotUsed; });
}

}  // namespace base
