#include "gui/treebox.h"

#include <gtest/gtest.h>

#include "kovra/project/interface.h"

namespace {

using kovra::kovra_item;

TEST(Treebox, FindsItsItems) {
    gui::Treebox box;
    EXPECT_EQ(box.GetSelTreeItem(), nullptr);
    EXPECT_EQ(box.GetSelId(), 0u);

    kovra_item items[3];
    for (kovra_item& item : items) {
        item.id = 10 + (&item - items);
        item.name[0] = 'a' + (&item - items);
        box.Add(&item, 4, false);
    }
    box.SetSelId(12);
    box.SetSelId(13);
    EXPECT_EQ(box.GetSelTreeItem(), &items[2]);
    EXPECT_EQ(box.GetSelName(), "c");
    box.SetSelName("b");
    EXPECT_EQ(box.GetSelId(), 11u);
}

}  // namespace
