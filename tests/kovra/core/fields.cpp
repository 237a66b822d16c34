#include "kovra/core/fields.h"

#include <gtest/gtest.h>

#include "files.h"

namespace kovra {
namespace {

enum class Color { Red, Green, Blue };

struct Inner : Record<Inner> {
    static const Inner def;

    uint16_t number = 7;
    bool flag = true;

    auto Fields() { return std::tie(number, flag); }
    bool operator==(const Inner& other) const { return EqualFields(other); }
};
inline constexpr Inner Inner::def{};

/// A record with a field of each kind.
struct Outer : Record<Outer> {
    static const Outer def;

    int32_t number = -1;
    Color color = Color::Blue;
    _FILETIME time = {1, 2};
    char name[4] = "abc";
    Inner inner;
    std::optional<Inner> maybe = Inner{};
    Inner pair[2];
    std::vector<float> values = {1};
    std::string text = "ab";
    std::wstring wide = L"\x142";
    wchar_t fixed[64] = L"x";
    uint32_t old = 0;

    auto Fields() {
        return ListFields(number, Clamped{color, 2}, time, name, inner, maybe, pair, values, text, wide,
                          EndedText{fixed}, Retired{old});
    }
};
const Outer Outer::def;

using Bytes = std::vector<uint8_t>;

template <class R>
Bytes Written(R& record) {
    Bytes bytes(record.SizeOf());
    StreamMem stream;
    EXPECT_TRUE(stream.Open(bytes.data(), bytes.size()));
    EXPECT_TRUE(record.Serialize(stream));
    return bytes;
}

/// NoError, or why the record could not be read.
template <class R>
Ret Read(R& record, Bytes bytes) {
    StreamMem stream;
    stream.Open(bytes.data(), bytes.size());
    return record.Deserialize(stream) ? Ret::NoError : stream.Error();
}

TEST(Fields, LieInTheFileOneBehindTheOther) {
    const Bytes inner = {7, 0, 0, 0, 7, 0, 1};
    Bytes expected = {0,    0,    0,    0,                 // the size, which is set below
                      0xFF, 0xFF, 0xFF, 0xFF, 2, 0, 0, 0,  // number, color
                      1,    0,    0,    0,    2, 0, 0, 0,  // time
                      'a',  'b',  'c',  0};                // name
    const auto add = [&](const Bytes& bytes) { expected.insert(expected.end(), bytes.begin(), bytes.end()); };
    add(inner);
    add({1});
    for (int i = 0; i < 3; ++i)
        add(inner);
    add({1, 0, 0, 0, 0, 0, 0x80, 0x3F});  // values
    add({2, 0, 0, 0, 'a', 'b'});          // text
    add({2, 0, 0, 0, 0x42, 1});           // wide
    add({4, 0, 0, 0, 'x', 0, 0, 0});      // fixed
    add({4, 0, 0, 0});                    // old
    expected[0] = static_cast<uint8_t>(expected.size());

    EXPECT_EQ(Written(Outer::def), expected);
    Outer read;
    read.text = "other";
    EXPECT_EQ(Read(read, expected), Ret::NoError);
    EXPECT_TRUE(read.EqualFields(Outer::def));
    EXPECT_EQ(read.old, 4u);
}

TEST(Fields, ComeBackAsWritten) {
    Outer record;
    record.number = 5;
    record.color = static_cast<Color>(3);  // no color that files may hold
    record.inner.number = 300;
    record.maybe.reset();
    record.pair[1].flag = false;
    record.values = {1.5f, -2, 3};
    record.wide = L"dva";
    std::wmemset(record.fixed, L'\x1F600', 64);  // its terminator is lost
    Outer read;
    ASSERT_EQ(Read(read, Written(record)), Ret::NoError);
    EXPECT_EQ(read.color, Color::Red);
    EXPECT_EQ(std::wstring(read.fixed), std::wstring(63, L'\x1F600'));
    EXPECT_FALSE(read.EqualFields(record));
    record.color = Color::Red;
    record.fixed[63] = 0;
    EXPECT_TRUE(read.EqualFields(record));

    // An empty text leaves the default, an empty vector does not.
    record.text.clear();
    record.values.clear();
    ASSERT_EQ(Read(read, Written(record)), Ret::NoError);
    EXPECT_EQ(read.text, "ab");
    EXPECT_TRUE(read.values.empty());
}

TEST(Fields, AFileCutInsideARecordIsDamaged) {
    const Bytes whole = Written(Outer::def);
    for (size_t size = 1; size < whole.size(); ++size) {
        Outer read;
        const Ret expected = size >= whole.size() - 4 ? Ret::Read : Ret::StructSizeError;  // `old` is cut
        EXPECT_EQ(Read(read, Bytes(whole.begin(), whole.begin() + size)), expected) << size;
    }
}

TEST(Fields, AShorterRecordKeepsTheDefaultsOfWhatItLacks) {
    Outer record;
    record.number = 5;
    record.color = Color::Green;
    record.time = {};
    record.name[0] = 0;
    record.inner.number = 8;
    record.pair[0].number = record.pair[1].number = 9;
    record.text = "cd";
    record.wide = L"e";
    record.fixed[0] = 0;
    Bytes bytes = Written(record);

    // Each size that ends behind a field is one that an older program may have written.
    const std::vector<size_t> ends = {4, 8, 12, 20, 24, 31, 32, 39, 46, 53, 57, 61, 67, 73, 77, 81};
    ASSERT_EQ(ends.back(), bytes.size());
    for (size_t size = 0; size <= bytes.size(); ++size) {
        bytes[0] = static_cast<uint8_t>(size);
        Outer read;
        const bool whole = std::find(ends.begin(), ends.end(), size) != ends.end();
        EXPECT_EQ(Read(read, bytes), whole ? Ret::NoError : Ret::StructSizeError) << size;
        if (!whole) continue;
        EXPECT_EQ(read.number, size < 8 ? -1 : 5) << size;
        EXPECT_EQ(read.color, size < 12 ? Color::Blue : Color::Green) << size;
        EXPECT_EQ(read.inner.number, size < 31 ? 7 : 8) << size;
        EXPECT_EQ(read.maybe.has_value(), size >= 32) << size;
        EXPECT_EQ(read.pair[0].number, size < 46 ? 7 : 9) << size;
        EXPECT_EQ(read.pair[1].number, size < 53 ? 7 : 9) << size;
        EXPECT_EQ(read.values.size(), size < 57 ? 0u : 1u) << size;
        EXPECT_EQ(read.text, size < 67 ? "ab" : "cd") << size;
        EXPECT_EQ(read.wide, size < 73 ? L"\x142" : L"e") << size;
    }
}

TEST(Fields, ALongerRecordIsSkippedToItsEnd) {
    const TempFolder folder;
    const std::string path = folder.Path("file");
    const Bytes longer = {10, 0, 0, 0, 8, 0, 2, 'n', 'e', 'w'};
    StreamFileBuffered file;
    ASSERT_TRUE(file.OpenForWritingTrunc(path.c_str()));
    ASSERT_TRUE(file.WriteBuf(longer.data(), 10) && Inner::def.Serialize(file));
    ASSERT_TRUE(file.WriteBuf(longer.data(), 8) && file.Close());  // cut within a field of a newer program

    ASSERT_TRUE(file.OpenForReading(path.c_str()));
    Inner read;
    EXPECT_TRUE(read.Deserialize(file));
    EXPECT_EQ(read.number, 8);
    EXPECT_TRUE(read.flag);
    EXPECT_TRUE(read.Deserialize(file));
    EXPECT_EQ(read.number, 7);
    EXPECT_TRUE(read.Deserialize(file));
    EXPECT_FALSE(read.Deserialize(file));
    EXPECT_EQ(file.Error(), Ret::Eof);
}

TEST(Fields, ADamagedCountAsksForNoMemory) {
    Bytes bytes = Written(Outer::def);
    for (size_t count : {53, 61, 67}) {
        Bytes damaged = bytes;
        std::fill_n(damaged.begin() + count, 4, 0xFF);
        Outer read;
        EXPECT_EQ(Read(read, damaged), Ret::StructSizeError) << count;
        EXPECT_LT(read.values.capacity() + read.text.capacity() + read.wide.capacity(), 100u);
    }
}

struct Named : Record<Named> {
    static const Named def;

    wchar_t name[64] = L"default";
    uint8_t next = 0;

    auto Fields() { return ListFields(EndedText{name}, next); }
};
const Named Named::def;

TEST(Fields, WideTextsOfAnyLengthAreReadToTheirEnd) {
    const std::pair<uint32_t, size_t> cases[] = {{0, 0}, {3, 0}, {6, 1}, {252, 63}, {255, 63}, {400, 63}};
    for (auto [size, length] : cases) {
        Bytes bytes(8 + size, 0);
        for (uint32_t i = 0; i < size; i += 4)
            bytes[8 + i] = 'x';
        bytes.push_back(42);
        const uint32_t head[2] = {static_cast<uint32_t>(bytes.size()), size};
        std::memcpy(bytes.data(), head, sizeof head);
        Named read;
        EXPECT_EQ(Read(read, bytes), Ret::NoError) << size;
        EXPECT_EQ(read.name, std::wstring(length, L'x')) << size;
        EXPECT_EQ(read.next, 42) << size;

        bytes.erase(bytes.end() - 2, bytes.end());  // cut in the text, maybe behind what the array holds
        EXPECT_EQ(Read(read, bytes), Ret::StructSizeError) << size;
    }
}

/// Keeps its count twice, as old programs read a byte only.
struct Averaged : Record<Averaged> {
    static const Averaged def;

    uint8_t old = 1;
    uint32_t count = 0;

    auto Fields() { return std::tie(old, count); }
    void BeforeWrite() { old = static_cast<uint8_t>(std::min(count, 255u)); }
    void AfterRead() {
        if (count == 0) count = old;
    }
};
inline constexpr Averaged Averaged::def{.count = 300};

struct Holder : Record<Holder> {
    static const Holder def;

    Averaged averaged = Averaged::def;
    uint32_t old = 0;

    auto Fields() { return ListFields(averaged, Retired{old}); }
};
inline constexpr Holder Holder::def{};

TEST(Fields, OldFormsAreKeptUpToDate) {
    EXPECT_EQ(Written(Holder::def)[8], 255) << "constants cannot change, but are written right";
    Holder holder;
    holder.averaged.count = 5;
    Written(holder);
    EXPECT_EQ(holder.averaged.old, 5);

    Averaged read;
    EXPECT_EQ(Read(read, {5, 0, 0, 0, 8}), Ret::NoError);
    EXPECT_EQ(read.count, 300u) << "a missing field has its default";
    EXPECT_EQ(Read(read, {9, 0, 0, 0, 8, 0, 0, 0, 0}), Ret::NoError);
    EXPECT_EQ(read.count, 8u);
}

TEST(Fields, RetiredRecordsOfAnyContentAreSkipped) {
    const Bytes averaged = {9, 0, 0, 0, 1, 1, 0, 0, 0};
    const auto with = [&](Bytes old) {
        Bytes bytes = {static_cast<uint8_t>(13 + old.size()), 0, 0, 0};
        bytes.insert(bytes.end(), averaged.begin(), averaged.end());
        bytes.insert(bytes.end(), old.begin(), old.end());
        return bytes;
    };
    Holder read;
    EXPECT_EQ(Read(read, with({})), Ret::NoError);
    EXPECT_EQ(Read(read, with({0, 0, 0, 0})), Ret::NoError);
    EXPECT_EQ(Read(read, with({7, 0, 0, 0, 1, 2, 3})), Ret::NoError);
    EXPECT_EQ(read.old, 7u);
    EXPECT_EQ(Read(read, with({3, 0, 0, 0})), Ret::Read);
}

TEST(Serializer, FailsWhenTheRecordIsNotAsLongAsAnnounced) {
    char buffer[20];
    StreamMem stream;
    stream.Open(buffer, sizeof buffer);
    Serializer out;
    EXPECT_TRUE(out.Begin(stream, 9) && out.WriteItem(1));
    EXPECT_FALSE(out.End());
    EXPECT_EQ(stream.Error(), Ret::StructSizeError);
}

}  // namespace
}  // namespace kovra
