#include "kovra/core/stream.h"

#include <cerrno>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include "files.h"
#include "kovra/core/fields.h"

namespace kovra {
namespace {

template <class File>
class StreamFiles : public testing::Test {
protected:
    TempFolder folder;
    const std::string path = folder.Path("file");
};
using Files = testing::Types<StreamFile, StreamFileBuffered>;
TYPED_TEST_SUITE(StreamFiles, Files);

TYPED_TEST(StreamFiles, OpenAsTheirNamesTell) {
    this->folder.Write("file", "old text");
    TypeParam file;
    ASSERT_TRUE(file.OpenForWritingTrunc(this->path.c_str()));
    EXPECT_TRUE(file.WriteBuf("0123", 4));
    ASSERT_TRUE(file.OpenForWritingAppend(this->path.c_str()));
    EXPECT_EQ(file.Tell(), 4);
    ASSERT_TRUE(file.SeekFromSet(1));
    ASSERT_TRUE(file.OpenForWritingAppend(this->path.c_str()));  // closes the file that was open
    EXPECT_TRUE(file.WriteBuf("45", 2));
    EXPECT_EQ(file.Tell(), 6);
    EXPECT_EQ(file.Commit(), 0);
    EXPECT_EQ(this->folder.Read("file"), "012345");

    EXPECT_TRUE(file.Close());
    EXPECT_TRUE(file.Close());
    EXPECT_FALSE(file.CheckDscr());
    std::filesystem::remove(this->path);
    for (auto open : {&TypeParam::OpenForReading, &TypeParam::OpenForReadingWriting}) {
        TypeParam missing;
        EXPECT_FALSE((missing.*open)(this->path.c_str()));
        EXPECT_EQ(missing.Error(), Ret::FileDescriptor);
        EXPECT_LT(missing.Tell(), 0);
    }
}

TYPED_TEST(StreamFiles, MoveAndTurnBetweenReadingAndWriting) {
    this->folder.Write("file", "0123456789");
    TypeParam file;
    ASSERT_TRUE(file.OpenForReadingWriting(this->path.c_str()));
    char got[3] = {};
    EXPECT_TRUE(file.ReadBuf(got, 2));
    EXPECT_TRUE(file.WriteBuf("ab", 2));
    EXPECT_TRUE(file.ReadBuf(got, 2));
    EXPECT_STREQ(got, "45");
    EXPECT_TRUE(file.SeekFromCur(-1) && file.WriteBuf("c", 1));
    EXPECT_TRUE(file.SeekFromEnd(-2) && file.ReadBuf(got, 1));
    EXPECT_EQ(file.Tell(), 9);
    EXPECT_TRUE(file.Rewind() && file.WriteBuf("d", 1));

    EXPECT_FALSE(file.SeekFromSet(-1));
    EXPECT_FALSE(file.SeekFromCur(-2));
    EXPECT_EQ(file.Error(), Ret::Read);
    EXPECT_EQ(file.Tell(), 1);

    EXPECT_TRUE(file.Truncate(9));
    EXPECT_EQ(file.Len(), 9);
    EXPECT_TRUE(file.Close());
    EXPECT_EQ(file.Error(), Ret::Read) << "the latest failure stays";
    EXPECT_EQ(this->folder.Read("file"), "d1ab4c678");
}

TYPED_TEST(StreamFiles, ReadOnWhenTheFileHasGrown) {
    this->folder.Write("file", "01");
    TypeParam reader;
    ASSERT_TRUE(reader.OpenForReading(this->path.c_str()));
    char got[4] = {};
    EXPECT_FALSE(reader.ReadBuf(got, 3));
    EXPECT_EQ(reader.Error(), Ret::Eof);
    EXPECT_EQ(reader.Tell(), 2);

    TypeParam writer;
    ASSERT_TRUE(writer.OpenForWritingAppend(this->path.c_str()) && writer.WriteBuf("23", 2) &&
                writer.Close());
    EXPECT_TRUE(reader.SeekFromSet(2) && reader.ReadBuf(got, 2));
    EXPECT_STREQ(got, "23");
}

TYPED_TEST(StreamFiles, TellThatTheDiskIsFull) {
    TypeParam file;
    ASSERT_TRUE(file.OpenForReadingWriting("/dev/full"));
    const bool written = file.WriteBuf("0123", 4);
    EXPECT_FALSE(file.Close() && written);
    EXPECT_EQ(file.Error(), Ret::Write);
    EXPECT_TRUE(file.Close()) << "is closed all the same";
}

TEST(StreamFileBuffered, NeverForgetsWhatItCouldNotWrite) {
    const TempFolder folder;
    StreamFileBuffered committed;
    ASSERT_TRUE(committed.OpenForReadingWriting("/dev/full") && committed.WriteBuf("0123", 4));
    EXPECT_NE(committed.Commit(), 0);
    EXPECT_FALSE(committed.Close());
    EXPECT_EQ(committed.Error(), Ret::Write);
    EXPECT_TRUE(committed.OpenForReading(folder.Path().c_str()) && committed.Close()) << "another file";

    StreamFileBuffered reopened;
    ASSERT_TRUE(reopened.OpenForReadingWriting("/dev/full") && reopened.WriteBuf("0123", 4));
    EXPECT_TRUE(reopened.OpenForReading(folder.Path().c_str()));
    EXPECT_EQ(reopened.Error(), Ret::Write);

    char got;
    EXPECT_FALSE(reopened.ReadBuf(&got, 1)) << "a folder has no bytes";
    EXPECT_TRUE(reopened.Close()) << "nothing was to be written";
    EXPECT_EQ(reopened.Error(), Ret::Read);
}

using StreamFileOnly = StreamFiles<StreamFile>;

TEST_F(StreamFileOnly, ASeekThatEndsElsewhereFails) {
    StreamFile file;
    ASSERT_TRUE(file.OpenForReading("/dev/null"));
    EXPECT_FALSE(file.SeekFromSet(5));
    EXPECT_EQ(file.Error(), Ret::Read);
}

TEST_F(StreamFileOnly, AWriteThatFitsInPartFailsWithItsOwnCause) {
    const int cause = WithFullDisk(6, [this] {
        StreamFile file;
        file.OpenForWriting(path.c_str());
        errno = EEXIST;
        return file.WriteBuf("0123456789", 10) || file.Error() != Ret::Write ? 0 : errno;
    });
    EXPECT_EQ(cause, EFBIG);
    EXPECT_EQ(folder.Read("file"), "012345");
}

TEST_F(StreamFileOnly, AFailedCloseNeverClosesAnotherFile) {
    const int descriptor = dup(0);
    close(descriptor);
    StreamFile file;
    ASSERT_TRUE(file.OpenForWriting(path.c_str()));  // gets the descriptor that is free again
    close(descriptor);
    EXPECT_FALSE(file.Close());
    EXPECT_EQ(file.Error(), Ret::SystError);
    const int other = dup(0);
    ASSERT_EQ(other, descriptor);
    EXPECT_TRUE(file.Close());
    EXPECT_NE(fcntl(other, F_GETFD), -1);
    close(other);
}

TEST(StreamMem, StaysInItsBuffer) {
    char buffer[8] = "abcdef";
    char got[8] = {};
    StreamMem stream;
    EXPECT_FALSE(stream.Open(buffer, 0));
    EXPECT_EQ(stream.Error(), Ret::FileDescriptor);
    EXPECT_FALSE(stream.ReadBuf(got, 1));
    EXPECT_EQ(stream.Error(), Ret::Write);

    ASSERT_TRUE(stream.Open(buffer, 6));
    EXPECT_TRUE(stream.SeekFromEnd(-2) && stream.WriteBuf("X", 1));
    EXPECT_FALSE(stream.WriteBuf("YZ", 2));
    EXPECT_EQ(stream.Error(), Ret::Eof);
    EXPECT_STREQ(buffer, "abcdXY");
    EXPECT_EQ(stream.Tell(), 6);
    EXPECT_TRUE(stream.Rewind() && stream.ReadBuf(got, 2) && stream.SeekFromCur(2));
    EXPECT_FALSE(stream.ReadBuf(got, 4));
    EXPECT_STREQ(got, "XY");
    EXPECT_TRUE(stream.Truncate(3));
    EXPECT_EQ(stream.Tell(), 3);
    EXPECT_EQ(stream.Len(), 6);
    EXPECT_FALSE(stream.SetIndex(-1));
    EXPECT_EQ(stream.Tell(), 6);
}

struct Weight : Record<Weight> {
    static const Weight def;

    uint8_t number = 0;

    auto Fields() { return std::tie(number); }
    bool operator==(const Weight& other) const { return EqualFields(other); }
};
inline constexpr Weight Weight::def{};

TEST(StreamMem, HoldsNestedVectors) {
    const auto weight = [](uint8_t number) { return Weight{.number = number}; };
    using Weights = std::vector<std::vector<std::vector<Weight>>>;
    uint8_t buffer[43];
    StreamMem stream;
    ASSERT_TRUE(stream.Open(buffer, sizeof buffer));
    EXPECT_TRUE(stream.WriteStructVector(Weights{{{weight(1), weight(2)}, {}}, {}, {{weight(3)}}}));
    EXPECT_EQ(stream.Tell(), 43);

    Weights read;
    EXPECT_TRUE(stream.Rewind() && stream.ReadStructVector(read));
    EXPECT_EQ(read, (Weights{{{weight(1), weight(2)}, {}}, {}, {{weight(3)}}}));
    ASSERT_TRUE(stream.Open(buffer, 42));
    EXPECT_FALSE(stream.ReadStructVector(read));
    EXPECT_EQ(read, (Weights{{{weight(1), weight(2)}, {}}, {}, {{}}}));

    uint32_t numbers[] = {2, 1, 7, 0};
    std::vector<std::vector<uint32_t>> raw;
    EXPECT_TRUE(stream.Open(numbers, sizeof numbers) && stream.ReadVector(raw));
    EXPECT_EQ(raw, (std::vector<std::vector<uint32_t>>{{7}, {}}));
}

}  // namespace
}  // namespace kovra
