#pragma once

#include <memory>
#include <vector>

#include "kovra/project/interface.h"

// The tree of a project: all items in the order in which they are shown, each followed by everything below
// it, the root first. Walkers give parts of it:
//
//     for (EnumeratorChildren child(tree, position); child.IsOk(); child.Next()) Show(child.Current());
namespace kovra {

using ItemTree = std::vector<std::unique_ptr<kovra_item>>;

class Enumerator {
public:
    virtual ~Enumerator() = default;

    virtual bool IsOk() const = 0;
    virtual void Next() = 0;

    uint32_t Index() const { return m_index; }
    kovra_item* Current() const { return m_tree[m_index].get(); }

    /// Walks to the end and answers the position there.
    uint32_t End();

protected:
    Enumerator(const ItemTree& tree, uint32_t start);

    bool IsInside() const { return m_start && m_index < m_tree.size(); }

    const ItemTree& m_tree;
    uint32_t m_index;
    const kovra_item* m_start;  // null for a position behind the tree
};

/// An item and everything below it.
class EnumeratorItems : public Enumerator {
public:
    EnumeratorItems(const ItemTree& tree, uint32_t start) : Enumerator(tree, start) {}

    bool IsOk() const override;
    void Next() override { ++m_index; }
};

/// The items right below an item.
class EnumeratorChildren : public Enumerator {
public:
    EnumeratorChildren(const ItemTree& tree, uint32_t start) : Enumerator(tree, start) { ++m_index; }

    bool IsOk() const override;
    void Next() override;
};

/// The items of the same parent that follow an item.
class EnumeratorSiblings : public Enumerator {
public:
    EnumeratorSiblings(const ItemTree& tree, uint32_t start) : Enumerator(tree, start) { Next(); }

    bool IsOk() const override;
    void Next() final;
};

}  // namespace kovra
