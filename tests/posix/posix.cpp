#include "posix/posix.h"

#include <fcntl.h>
#include <gtest/gtest.h>
#include <sys/stat.h>

#include "files.h"

namespace {

TEST(Posix, TellsTimesOfFiles) {
    const TempFolder folder;
    folder.Write("file", "");
    const std::string path = folder.Path("file");
    const timespec times[] = {{}, {1'700'000'000, 123'000'000}};
    ASSERT_EQ(utimensat(AT_FDCWD, path.c_str(), times, 0), 0);
    EXPECT_EQ(posix::mtime(path.c_str()).tv_sec, 1'700'000'000);
    EXPECT_EQ(posix::mtime(path.c_str()).tv_nsec, 123'000'000);
    const timespec none = posix::mtime("/nowhere");
    EXPECT_EQ(none.tv_sec, 0);
    EXPECT_EQ(none.tv_nsec, 0);
}

TEST(Posix, TellsSizesOfVolumes) {
    posix::VolumeInfo info = {.total = 7};
    EXPECT_FALSE(posix::getVolumeInfo("/nowhere", info));
    EXPECT_EQ(info.total, 7);

    EXPECT_TRUE(posix::getVolumeInfo("/", info));
    EXPECT_GT(info.total, 0);
    EXPECT_DOUBLE_EQ(info.free + info.used, info.total);
    EXPECT_DOUBLE_EQ(info.freePercent + info.usedPercent, 100);

    EXPECT_TRUE(posix::getVolumeInfo("/proc", info));  // a volume without a size
    EXPECT_EQ(info.freePercent, 0);
    EXPECT_EQ(info.usedPercent, 0);
}

}  // namespace
