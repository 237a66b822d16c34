#include "screen/startpicture.h"

#include <gtest/gtest.h>

#include "screen/session.h"

namespace {

std::string FromHex(const std::string& digits) {
    std::string bytes;
    for (size_t i = 0; i < digits.size(); i += 2)
        bytes += static_cast<char>(std::stoi(digits.substr(i, 2), nullptr, 16));
    return bytes;
}

/// A GIF of 3 x 2 pixels. Over a damaged one the picture library can crash.
const std::string gif = FromHex(
    "47494638396103000200a20000000000ff0000ffffff00ff000909090000ff00000000000021f90401000000002c000000"
    "000300020082000000ff0000ffffff00ff000909090000ff000000000000030418532094003b");

/// A JPEG of 8 x 16 pixels in several passes, with restarts, and with 0xFF among the pixels.
const std::string jpeg = FromHex(
    "ffd8ffe000104a46494600010100000100010000ffdb0043002016181c1814201c1a1c24222026305034302c2c3062464a"
    "3a5074667a787266706e8090b89c8088ae8a6e70a0daa2aebec4ced0ce7c9ae2f2e0c8f0b8cacec6ffc2000b0800100008"
    "01011100ffc40014000100000000000000000000000000000001ffdd00040001ffda00080101000000013fffd03fffc400"
    "161000030000000000000000000000000000001122ffda00080101000105023fffd073ffc4001910000203010000000000"
    "00000000000000001202212231ffda0008010100063f025cd9ffd08af4ffc4001a10010100030101000000000000000000"
    "0001110021415171ffda0008010100013f21ec093efc99ffd0d9604e9116f6dcffda0008010100000010ff00ffd0ff00ff"
    "c4001a100101010100030000000000000000000001112131516171ffda0008010100013f10079a03b40134168788e0ea55"
    "ffd00897b75bf4362fd66997ffd9");

/// The JPEG with itself as a preview, as cameras write it.
const std::string photo = [] {
    std::string preview = std::string("\0\0Exif\0\0", 8) + jpeg;
    preview[0] = static_cast<char>(preview.size() >> 8);
    preview[1] = static_cast<char>(preview.size());
    return jpeg.substr(0, 20) + "\xFF\xE1" + preview + jpeg.substr(20);
}();

/// The most memory that this process has had, in KB.
long GetMemory() {
    rusage usage = {};
    getrusage(RUSAGE_SELF, &usage);
    return usage.ru_maxrss;
}

// Each picture is read in a process of its own, since the picture library might crash.
TEST(StartPicture, IsWhole) {
    const TempFolder folder;
    const auto isPicture = [&folder](const std::string& content) {
        folder.Write("picture", content);
        return WithDisplay([&] {
            const long before = GetMemory();
            const bool is = screen::IsPicture(folder.Path("picture"));
            return GetMemory() - before < 50'000 ? is : 2;
        });
    };
    for (const std::string& whole : {jpeg, photo}) {
        EXPECT_EQ(isPicture(whole), 1);
        EXPECT_EQ(isPicture(whole + "more"), 1);
        for (size_t size = 1; size < whole.size(); size += 1 + whole.size() / 10)
            EXPECT_EQ(isPicture(whole.substr(0, size)), 0) << size << " of " << whole.size();
        const std::string half = whole.substr(0, whole.size() / 2);
        EXPECT_EQ(isPicture(half + std::string(half.size(), '\0')), 0) << "the other one may be zeros";
    }

    EXPECT_EQ(isPicture(gif), 0);

    // 8000 x 6000 pixels, and 20,481 x 1.
    for (const char* size : {"\x17\x70\x1F\x40", "\0\x01\x50\x01"}) {
        std::string large = photo;
        EXPECT_EQ(isPicture(large.replace(large.rfind("\xFF\xC2") + 5, 4, size, 4)), 0);
        EXPECT_EQ(isPicture(large.insert(20, 1, '\0')), 0) << "behind a byte that belongs to no block";
    }
}

}  // namespace
