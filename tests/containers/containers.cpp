#include <gtest/gtest.h>

#include "containers/list.h"
#include "containers/signal.h"

namespace {

using containers::List;
using containers::Signal;

TEST(Signal, TakesMemoryOnlyToGrow) {
    Signal<int> signal;
    std::vector<int> moved;
    const int* data = nullptr;
    for (int i = 1; i <= 33; ++i) {
        signal.push_back(i);
        if (signal.Data() != data) moved.push_back(i);
        data = signal.Data();
    }
    EXPECT_EQ(moved, (std::vector<int>{1, 9, 17, 33}));

    signal.SetLen(3);
    EXPECT_EQ(signal.BufLen(), 3 * sizeof(int));
    EXPECT_EQ(signal.Element(2), 3);
    signal.SetLen(64);
    EXPECT_EQ(signal.Data(), data);
    signal.SetLen(65);
    EXPECT_EQ(signal.Len(), 65u);

    Signal<std::string> texts;
    for (int i = 0; i < 8; ++i)
        texts.push_back("a text that is too long to be kept within the string");
    texts.push_back(texts.Element(0));
    EXPECT_EQ(texts.Element(8), texts.Element(0));
}

TEST(Containers, CheckTheIndex) {
    Signal<float> signal;
    signal.push_back(1.5f);
    EXPECT_THROW(signal.Element(1), base::ExceptionIndex);

    List<int> list;
    EXPECT_THROW(list.at(0), base::ExceptionIndex);
    list.resize(2);
    list.at(1) = 5;
    const List<int> copy = list;
    list.resize(3);
    EXPECT_EQ(list.at(1), 0) << "contents are not kept";
    EXPECT_EQ(copy.at(1), 5);
    try {
        copy.at(2);
        FAIL();
    } catch (const base::ExceptionIndex& error) {
        const std::string text = error.what();
        EXPECT_TRUE(
            text.starts_with("unexpected exception occured (bad index - 2/2) in containers/list at line "))
            << text;
    }
}

}  // namespace
