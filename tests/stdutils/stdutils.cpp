#include "stdutils/stdutils.h"

#include <cerrno>
#include <gtest/gtest.h>

#include "files.h"

namespace {

using namespace stdutils;

TEST(StdUtils, MakesFileNamesOfTexts) {
    const std::pair<const char*, const char*> names[] = {
        {"a/b:c?", "a_b_c_"},
        {"\\/:?\"<>|*", "_________"},
        {"Pump 1.csv", "Pump 1.csv"},
        {".", "_"},
        {"..", "__"},
        {"...", "___"},
        {"Pump\t1. ", "Pump_1__"},
        {"\x1B$B Pumpe \xFC\xF6 č ポ 🔧 \xE3\x83", "_$B Pumpe __ č ポ 🔧 __"},
        {"\xEB\xB3\xED\xB3\xBF", "_____"},  // "лінії" in its code page
        {"\xC0\xAF \xF8\xED\xA0\x80 \xF4\x90\x80\x80 \x80", "__ ____ ____ _"},
        {"", ""},
    };
    for (const auto& [text, expected] : names) {
        std::string name = text;
        stringToFileName(name);
        EXPECT_EQ(name, expected);
    }
    std::string text = " a b\t\r\n ";
    stringTrimR(text);
    EXPECT_EQ(text, " a b");
    text = "\n";
    stringTrimR(text);
    EXPECT_EQ(text, "");
}

TEST(StdUtils, TellsWhyAFileFails) {
    const TempFolder folder;
    std::pair<std::string, int> told;
    report = [&](const std::string& path) { told = {path, errno}; };
    std::ofstream file;
    const std::string missing = folder.Path("no/file");
    EXPECT_FALSE(ofstreamOpen(file, missing.c_str()));
    EXPECT_EQ(told, std::pair(missing, ENOENT));

    const std::string path = folder.Path("file");
    EXPECT_TRUE(ofstreamOpen(file, path.c_str()));
    file << "text";
    EXPECT_TRUE(ofstreamCheckWr(file, path.c_str()));
    file.close();

    ASSERT_TRUE(ofstreamOpen(file, "/dev/full"));
    file << "a text that waits in the buffer";
    EXPECT_FALSE(ofstreamCheckWr(file, "/dev/full"));
    EXPECT_EQ(told, std::pair(std::string("/dev/full"), ENOSPC));
    report = nullptr;
}

}  // namespace
