#include "base/stream.h"

#include <gtest/gtest.h>

namespace {

using Bytes = std::vector<uint8_t>;

TEST(MemoryStream, KeepsValuesInTheirNativeBytes) {
    base::MemoryOutput out;
    base::write(out, -2.0);
    base::write(out, uint8_t{7});
    EXPECT_EQ(out.bytes, (Bytes{0, 0, 0, 0, 0, 0, 0, 0xC0, 7}));

    base::MemoryInput in(out.bytes);
    double number = 0;
    uint8_t byte = 0;
    base::read(in, number);
    base::read(in, byte);
    EXPECT_TRUE(in.ok);
    EXPECT_EQ(number, -2.0);
    EXPECT_EQ(byte, 7);
}

TEST(MemoryStream, StaysFailedWhenItEndsTooEarly) {
    base::MemoryInput in({1, 2, 3, 4});
    double number = 5;
    base::read(in, number);
    EXPECT_FALSE(in.ok);
    EXPECT_EQ(number, 5);

    in = base::MemoryInput({1, 2, 3});
    uint8_t data[4] = {};
    in.read(data, 4);
    EXPECT_EQ(Bytes(data, data + 4), (Bytes{1, 2, 3, 0})) << "what there was";

    base::MemoryOutput out;
    out.ok = false;
    base::write(out, 1.0);
    EXPECT_TRUE(out.bytes.empty());
}

}  // namespace
