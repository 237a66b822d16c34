#include "kovra/extra/marks.h"

#include <algorithm>
#include <stdexcept>

namespace kovra {

void MarksFamily::PushPair(const Mark& first, const Mark& second) {
    m_marks.insert(m_marks.end(), {first, second});
    const auto count = static_cast<uint32_t>(m_marks.size());
    m_pairs.emplace_back(count - 2, count - 1);
}

Mark& MarksFamily::GetMark(MarkId id) {
    const auto found =
        std::find_if(m_marks.begin(), m_marks.end(), [id](const Mark& mark) { return mark.m_id == id; });
    if (found == m_marks.end()) throw std::out_of_range("no mark of this id");
    return *found;
}

void MarksFamily::clear() {
    m_marks.clear();
    m_pairs.clear();
}

}  // namespace kovra
