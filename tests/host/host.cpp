#include "host/host.h"

#include <cerrno>
#include <gtest/gtest.h>

#include "files.h"
#include "host/pc.h"

TEST(Host, RunsAProgramWithoutAShell) {
    const TempFolder folder;
    host::Host machine;

    errno = EPERM;
    EXPECT_EQ(machine.Run({"sh", "-c", "exit 3"}), 3);
    EXPECT_EQ(errno, 0);
    EXPECT_EQ(machine.Run({"sh", "-c", "kill -9 $$"}), -1);
    errno = 0;
    EXPECT_EQ(machine.Run({"no-such-program"}), -1);
    EXPECT_EQ(errno, ENOENT);

    const std::string output = folder.Path("out put");
    EXPECT_EQ(machine.Run({"echo", "$HOME; exit 1", "*"}, output), 0);
    EXPECT_EQ(machine.Run({"sh", "-c", "echo error >&2"}, output), 0);
    EXPECT_EQ(folder.Read("out put"), "$HOME; exit 1 *\nerror\n");
    EXPECT_EQ(machine.Run({"true"}, folder.Path("missing/file")), -1);
}

TEST(Host, KnowsWhatIsMounted) {
    const TempFolder folder;
    host::Host machine;
    EXPECT_TRUE(machine.IsMounted("/proc"));
    EXPECT_FALSE(machine.IsMounted(folder.Path()));
    EXPECT_FALSE(machine.IsMounted(folder.Path("missing")));
    EXPECT_EQ(machine.Unmount(folder.Path()), -1);
}

TEST(HostPc, MountsAFolderAndOnlyTellsOfOtherCommands) {
    const TempFolder folder;
    folder.Write("flash.disk/rxb/file", "content");
    const std::string disk = folder.Path("flash.disk");
    const std::string mountPoint = folder.Path("flash");
    std::string told;
    host::Pc pc([&](const std::string& command) { told += command + "\n"; });

    EXPECT_FALSE(pc.IsMounted(mountPoint));
    EXPECT_EQ(pc.Run({"mount", "-t", "vfat", "-o", "utf8,noatime", disk, mountPoint}), 0);
    EXPECT_TRUE(pc.IsMounted(mountPoint));
    EXPECT_EQ(folder.Read("flash/rxb/file"), "content");
    EXPECT_NE(pc.Run({"mount", disk, mountPoint}), 0) << "mounted already";
    EXPECT_EQ(pc.Unmount(mountPoint), 0);
    EXPECT_FALSE(pc.IsMounted(mountPoint));
    EXPECT_EQ(pc.Unmount(mountPoint), -1);
    EXPECT_EQ(folder.Read("flash.disk/rxb/file"), "content");
    EXPECT_EQ(told, "");

    EXPECT_EQ(pc.Run({"eject", disk}), 0);
    EXPECT_EQ(pc.Run({"hwclock", "-w"}), 0);
    EXPECT_NE(pc.Run({"rm", "-r", disk}), 0) << "an update must not count as installed";
    EXPECT_EQ(told, "eject " + disk + "\nhwclock -w\nrm -r " + disk + "\n");
    EXPECT_EQ(folder.Read("flash.disk/rxb/file"), "content");
}
