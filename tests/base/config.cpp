#include "base/config.h"

#include <cfloat>
#include <gtest/gtest.h>
#include <unistd.h>

#include "files.h"

namespace {

using base::Config;

TEST(Config, KeepsWhatStandsInTheFile) {
    const struct {
        const char *read, *written;
    } files[] = {
        {"[a]\nx=1\n[b]\ny=2\n[a]\nz=3\n", "[a]\nx=1\nz=3\n[b]\ny=2\n"},
        {"[a]\nk = v\n", "[a]\nk = v\n"},
        {"[a]\nk=12", "[a]\nk=12\n"},
        {"[a]\r\nk=v\r\n\r\n", "[a]\nk=v\r\n"},
        {"\xEF\xBB\xBF[a]\nk=v\n", "[a]\nk=v\n"},
        {"[a]\nk=1\nk=2\nb=\n", "[a]\nb=\nk=2\n"},
        {"lost=1\n[a] ignored\n#k=v\n\n=v\n=a=b\nno value\n[]=5\n[b\n", "[a]\n=a=b\n"},
        {"", ""},
    };
    const TempFolder folder;
    for (const auto& file : files) {
        folder.Write("x.cfg", file.read);
        Config config;
        config.SetInt("old", "x", 1);
        EXPECT_TRUE(config.Read(folder.Path("x.cfg")));
        EXPECT_TRUE(config.Write(folder.Path("x.cfg")));
        EXPECT_EQ(folder.Read("x.cfg"), file.written);
    }

    // A line of more than 1,023 bytes is read as several lines.
    folder.Write("x.cfg", "[a]\nk=" + std::string(1100, 'v') + "\n");
    Config config;
    EXPECT_TRUE(config.Read(folder.Path("x.cfg")));
    EXPECT_EQ(config.GetValue("a", "k"), std::string(1021, 'v'));
}

TEST(Config, GettersLeaveDefaultsWhereNothingStands) {
    constexpr int missing = -2, empty = -1;
    const struct {
        const char* value;  // null: no such key
        int code, integer, boolean, byte;
        float real;
    } cases[] = {
        {nullptr, missing, 7, 1, 7, 7},    {"", empty, 7, 1, 7, FLT_MAX}, {"  ", empty, 7, 1, 7, FLT_MAX},
        {"abc", 0, 7, 1, 7, FLT_MAX},      {"1", 1, 1, 1, 1, 1},          {"2", 1, 2, 0, 2, 2},
        {"258.5 mm", 1, 258, 0, 2, 258.5},
    };
    for (const auto& expected : cases) {
        Config config;
        if (expected.value) config.SetStr("s", "k", expected.value);
        SCOPED_TRACE(expected.value ? expected.value : "missing");
        int32_t integer = 7;
        EXPECT_EQ(config.GetInt("s", "k", integer), expected.code);
        EXPECT_EQ(integer, expected.integer);
        uint32_t number = 7;
        EXPECT_EQ(config.GetUint("s", "k", number), expected.code);
        EXPECT_EQ(number, static_cast<uint32_t>(expected.integer));
        bool boolean = true;
        EXPECT_EQ(config.GetBool("s", "k", boolean), expected.code);
        EXPECT_EQ(boolean, expected.boolean == 1);
        uint8_t byte = 7;
        EXPECT_EQ(config.GetUchar("s", "k", byte), expected.code);
        EXPECT_EQ(byte, expected.byte);
        float real = 7;
        EXPECT_EQ(config.GetFloat("s", "k", real), expected.code);
        EXPECT_EQ(real, expected.real);
        double precise = 7;
        EXPECT_EQ(config.GetDouble("s", "k", precise), expected.code);
        EXPECT_EQ(precise, expected.real == FLT_MAX ? DBL_MAX : expected.real);
        std::string text = "7";
        config.GetStr("s", "k", text);
        EXPECT_EQ(text, expected.value ? expected.value : "7");
    }
}

TEST(Config, GetStrFitsIntoTheBuffer) {
    Config config;
    config.SetStr("s", "six", "abcdef");
    config.SetStr("s", "seven", "abcdefg");
    char text[9] = "old text";
    config.GetStr("s", "six", text, 0);
    EXPECT_STREQ(text, "old text");
    config.GetStr("s", "seven", text, 8);
    EXPECT_STREQ(text, "old tex");
    config.GetStr("s", "six", text, 8);
    EXPECT_EQ(std::string(text, 8), std::string("abcdef\0\0", 8));
}

TEST(Config, WritesValuesInTheirForm) {
    Config config;
    config.SetBool("s", "a", true);
    config.SetInt("s", "b", -5);
    config.SetUint("s", "c", 4'000'000'000);
    config.SetUchar("s", "d", 200);
    config.SetFloat("s", "e", 0.1f);
    config.SetFloat("s", "f", FLT_MAX);
    config.SetDouble("s", "g", 0.9876543);
    config.SetDouble("s", "h", DBL_MAX);
    config.GetValue("asked for", "x");
    config.AddSection("s");  // a second section `s` stays empty: values go into the first
    config.SetInt("cleared", "x", 1);
    config.ClearSection("cleared");
    config.SetInt("removed", "x", 1);
    config.RemoveSection("removed");
    config.EraseElement("s", "a");

    std::FILE* file = std::tmpfile();
    EXPECT_TRUE(config.Write(file));
    std::rewind(file);
    char text[200] = {};
    std::fread(text, 1, sizeof text - 1, file);
    std::fclose(file);
    EXPECT_STREQ(text,
                 "[s]\nb=-5\nc=4000000000\nd=200\ne=0.1\nf=\ng=0.987654\nh=\n[asked for]\n[s]\n[cleared]\n");
}

TEST(Config, AFileThatCannotBeReadIsNone) {
    const TempFolder folder;
    Config config;
    for (const char* name : {"missing", ""}) {  // "" is the folder, which opens but cannot be read
        config.SetInt("s", "k", 1);
        EXPECT_FALSE(config.Read(folder.Path(name)));
        EXPECT_EQ(config.GetValue("s", "k"), nullptr);
    }
}

/// Settings that tell whether they are whole: many keys of one value.
void Fill(Config& config, const std::string& value) {
    config.Clear();
    for (int key = 0; key < 2000; ++key)
        config.SetStr("s", "key" + std::to_string(key), value);
}

TEST(Config, AFullDiskLeavesTheOldFile) {
    const TempFolder folder;
    Config config;
    Fill(config, "old");
    ASSERT_TRUE(config.Write(folder.Path("x.cfg")));
    const std::string old = folder.Read("x.cfg");
    Fill(config, "new");
    for (rlim_t size : {0, 1, 5000}) {
        EXPECT_EQ(WithFullDisk(size, [&] { return config.Write(folder.Path("x.cfg")); }), 0);
        EXPECT_EQ(folder.Read("x.cfg"), old);
        EXPECT_EQ(folder.List(), "x.cfg");
    }
}

TEST(Config, AKilledProgramLeavesTheOldFileOrTheNew) {
    const TempFolder folder;
    const std::string path = folder.Path("x.cfg");
    Config config;
    std::set<std::string> whole;
    for (const char* value : {"one", "two"}) {
        Fill(config, value);
        ASSERT_TRUE(config.Write(path));
        whole.insert(folder.Read("x.cfg"));
    }
    for (int round = 0; round < 30; ++round) {
        const pid_t child = fork();
        if (child == 0) {
            for (;;) {
                for (const char* value : {"one", "two"}) {
                    Fill(config, value);
                    config.Write(path);
                }
            }
        }
        usleep(10'000 + round * 777);
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        EXPECT_TRUE(whole.contains(folder.Read("x.cfg")));
        EXPECT_TRUE(config.Read(path));
    }
}

}  // namespace
