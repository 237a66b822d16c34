#include "kovra/project/reference.h"

#include "files.h"
#include "kovra/measure/definitions.h"
#include "kovra/measure/records.h"
#include "kovra/measure/sensors.h"

namespace kovra {
namespace {

class ReferenceTest : public testing::Test {
protected:
    bool Open(const FileBytes& content) {
        folder.Write("references", std::string(content.begin(), content.end()));
        return file.Open(folder.Path("references"));
    }

    /// Where the reference of a data cell begins, -1 for none.
    int64_t Find(uint32_t id) {
        Stream* stream = nullptr;
        return file.Stream_GetRef(id, stream) ? stream->Tell() : -1;
    }

    TempFolder folder;
    ReferenceFile file;
};

TEST_F(ReferenceTest, WhatIsWrittenIsFoundAgain) {
    const std::string path = folder.Path("references");
    const DataCellTypeParam overall = Define(DataType::Stat);
    const DataCellTypeParam spectrum = Define(DataType::Spec);
    std::vector<float> lines(spectrum.GetOutDataLen());
    lines[3] = 2.5f;
    const _FILETIME time = _FILETIME::FromTicks(1234);

    Stream* stream = nullptr;
    ASSERT_TRUE(file.Create(path));
    ASSERT_TRUE(file.Stream_PushRef(9, stream));
    ASSERT_TRUE(ReferenceSpectrum::SaveFloat(*stream, lines, time, 25, &spectrum));
    ASSERT_TRUE(file.Stream_PushRef(2, stream));
    ASSERT_TRUE(ReferenceValue::Save(*stream, 7.5, time, 25, &overall));
    EXPECT_FALSE(file.Stream_PushRef(9, stream));
    ASSERT_TRUE(file.Finish());
    EXPECT_FALSE(file.Stream_GetRef(2, stream));

    ASSERT_TRUE(file.Open(path));
    ReferenceValue value;
    ASSERT_TRUE(file.Stream_GetRef(2, stream));
    ASSERT_TRUE(value.Load(*stream, nullptr));
    EXPECT_EQ(value.value, 7.5);
    EXPECT_EQ(value.head.time, time);
    ReferenceSpectrum found;
    ASSERT_TRUE(file.Stream_GetRef(9, stream));
    ASSERT_TRUE(found.LoadFloat(*stream, nullptr));
    EXPECT_TRUE(found.definition == spectrum);
    EXPECT_EQ(found.values, std::vector<double>(lines.begin(), lines.end()));
    EXPECT_FALSE(file.Stream_GetRef(3, stream));
    file.Close();
    EXPECT_FALSE(file.Stream_GetRef(9, stream));
}

TEST_F(ReferenceTest, Directory) {
    const auto entry = [](int id, int64_t position) { return Bytes(id, position); };
    EXPECT_TRUE(Open(Bytes(int64_t{8}, entry(3, 5), entry(4, 6), entry(3, 7))));
    EXPECT_EQ(Find(3), 7);  // the last entry for an id counts
    EXPECT_EQ(Find(4), 6);
    EXPECT_EQ(Find(5), -1);

    EXPECT_TRUE(Open(Bytes(int64_t{8})));
    EXPECT_TRUE(Open(Bytes(int64_t{1000}, entry(3, 5))));
    EXPECT_EQ(Find(3), -1);

    EXPECT_FALSE(Open(Bytes(int64_t{8}, entry(3, 5), 4)));  // cut off
    EXPECT_EQ(Find(3), -1);
    EXPECT_FALSE(Open(Bytes(int64_t{-8}, entry(3, 5))));
    EXPECT_TRUE(Open(Bytes(int64_t{8}, entry(3, -5))));
    EXPECT_EQ(Find(3), -1);
    EXPECT_FALSE(Open(Bytes(4)));
    EXPECT_FALSE(file.Open(folder.Path("missing")));
}

TEST(ReferenceSpectrum, LoadsBlocks) {
    const DataCellTypeParam spectrum = Define(DataType::Spec);
    const DataCellTypeParam speed = Define(DataType::Speed);
    const struct {
        const char* what;
        uint32_t count;
        bool sensor;
        const DataCellTypeParam* definition;
        bool loads;
    } cases[] = {
        {"plain", 2, false, &spectrum, true},
        {"with a sensor, which is skipped", 2, true, &spectrum, true},
        {"empty", 0, false, &spectrum, true},
        {"a count beyond the file", 3, false, &spectrum, false},
        {"a count for all memory", UINT32_MAX, false, &spectrum, false},
        {"no definition at all", 2, false, nullptr, false},
        {"a sensor of a kind without", 2, true, &speed, false},
    };
    for (const auto& c : cases) {
        DataHead head;
        head.hasSensor1 = c.sensor;
        head.valueCount = c.count;
        FileBytes block(DataHead::PACKED_SIZE);
        head.CopyTo(block.data());
        if (c.sensor) block = Bytes(block, Written(ACSensorParam::def));
        block = Bytes(block, 1.5, 2.5);

        StreamMem stream;
        stream.Open(block.data(), block.size());
        ReferenceSpectrum reference;
        reference.values = {9};
        EXPECT_EQ(reference.Load(stream, c.definition), c.loads) << c.what;
        const double values[] = {1.5, 2.5};
        EXPECT_EQ(reference.values, std::vector(values, values + (c.loads ? c.count : 0))) << c.what;
    }
}

}  // namespace
}  // namespace kovra
