#include "kovra/project/tree.h"

namespace kovra {

Enumerator::Enumerator(const ItemTree& tree, uint32_t start)
    : m_tree(tree), m_index(start), m_start(start < tree.size() ? tree[start].get() : nullptr) {}

uint32_t Enumerator::End() {
    while (IsOk())
        Next();
    return m_index;
}

bool EnumeratorItems::IsOk() const {
    return IsInside() && (Current() == m_start || Current()->data.level > m_start->data.level);
}

bool EnumeratorChildren::IsOk() const {
    return IsInside() && Current()->parentId == m_start->id;
}

void EnumeratorChildren::Next() {
    do {
        ++m_index;
    } while (IsInside() && Current()->parentId != m_start->id && Current()->data.level > m_start->data.level);
}

bool EnumeratorSiblings::IsOk() const {
    return IsInside() && Current()->parentId == m_start->parentId;
}

void EnumeratorSiblings::Next() {
    do {
        ++m_index;
    } while (IsInside() && Current()->parentId != m_start->parentId &&
             Current()->data.level >= m_start->data.level);
}

}  // namespace kovra
