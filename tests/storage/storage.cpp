#include "storage/storage.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <filesystem>
#include <functional>
#include <thread>

#include "base/exception.h"
#include "base/instrument.h"
#include "events/events.h"
#include "events/gpio.h"
#include "events/pc.h"
#include "host/pc.h"
#include "instrument/hardware.h"
#include "storage/flashtest.h"

namespace {

using namespace std::chrono_literals;

/// The PC's stand-in for the disk, which refuses as often as it is told to.
class Machine : public host::Pc {
public:
    Machine() : Pc([](const std::string&) {}) {}

    int Run(const std::vector<std::string>& argv, const std::string& appendTo) override {
        if (argv.front() == "mount" && refusedMounts > 0) return --refusedMounts, errno = 0, 32;
        if (argv.front() == "fsck.fat") {
            std::ofstream(appendTo) << argv.back() << " is clean";
            if (duringCheck) duringCheck();
        }
        if (argv.front() == "mount" && !content.empty())
            return Pc::Run({"mount", content, argv.back()}, appendTo);
        const int status = Pc::Run(argv, appendTo);
        if (argv.front() == "mount" && afterMount) afterMount();
        return status;
    }
    int Unmount(const std::string& dir) override {
        if (dir == "/proc") return 0;  // one test unmounts /proc, which must stay
        if (duringUnmount) duringUnmount();
        if (refusedUnmounts == 0) return Pc::Unmount(dir);
        --refusedUnmounts;
        errno = EBUSY;
        return -1;
    }

    std::atomic<int> refusedMounts = 0;
    std::atomic<int> refusedUnmounts = 0;
    std::function<void()> duringUnmount;
    std::function<void()> duringCheck;
    std::function<void()> afterMount;
    std::string content;  // a folder that is mounted in place of the device; empty for none
};

/// The disk, the cable and the storage thread, with the thread's seconds cut short.
class Storage : public Instrument {
protected:
    Storage() {
        folder.Write("flash.disk/file", "");
        events::pc::UseGpioFolder(folder.Path("gpio"));
        instrument::Hardware{
            .host = &machine,
            .openKeypad = [this] { return keypad.Open(); },
            .disk = {folder.Path("no disk"), folder.Path("flash.disk")},
            .mounted = folder.Path("flash"),
            .data = folder.Path("flash/rxb"),
            .diskSecond = 2,
        }
            .Use();
        EXPECT_TRUE(events::start());
    }
    ~Storage() override {
        storage::Stop();
        storage::Unlock();
        storage::Disable(false);
        events::stop();
        real.Use();
    }

    /// The storage::States until the thread sleeps again: "0 4 1" is start, mounting, ready.
    std::string States() {
        std::string states;
        const auto end = std::chrono::steady_clock::now() + 10s;
        while (std::chrono::steady_clock::now() < end) {
            for (const std::string& line : Logged()) {
                const std::string state = "0 StorageThread flash state ";
                if (line.starts_with(state))
                    states += (states.empty() ? "" : " ") + line.substr(state.size());
                if (line == "0 StorageThread blocked") return states;
            }
            std::this_thread::sleep_for(1ms);
        }
        return states + " and never sleeps";
    }

    std::string Start() {
        EXPECT_TRUE(storage::Init());
        return States();
    }

    /// Moves the cable and tells the thread, as the main menu does.
    std::string Plug(bool in) {
        cable.Plug(in);
        storage::SignalEvent();
        return States();
    }

    bool IsMounted() { return machine.IsMounted(storage::pathmnt); }
    bool HasPcTheDisk() const { return folder.Read("gpio/gpio52/value")[0] == '0'; }

    Machine machine;
    const instrument::Hardware real;
    events::pc::Keypad keypad;
    events::pc::Cable cable;
};

/// What a test of the disk says.
std::string Report(void (*test)(int), int number = 5) {
    try {
        test(number);
    } catch (const base::Exception& exception) {
        return exception.what();
    }
    return "nothing";
}

std::string PathOrReason() {
    try {
        return storage::GetPath();
    } catch (const storage::ExceptionStorageWaiting&) {
        return "waiting";
    } catch (const storage::ExceptionStoragePc&) {
        return "pc";
    } catch (const storage::ExceptionStorageError&) {
        return "error";
    }
}

TEST_F(Storage, FollowsTheCable) {
    folder.Write("flash.disk/old.REC", "");
    EXPECT_EQ(Start(), "0 4 1");
    EXPECT_EQ(storage::GetPath(), folder.Path("flash/rxb"));
    EXPECT_EQ(folder.Read("flash.disk/old.REC"), "-");
    EXPECT_EQ(folder.Read("flash.disk/file"), "");
    EXPECT_FALSE(HasPcTheDisk());
    events::Event event;
    while (events::get(event, 0) && event.source != events::SOURCE_FLASH) {
    }
    EXPECT_EQ(event.source, events::SOURCE_FLASH);

    EXPECT_EQ(Plug(true), "3 2");
    EXPECT_TRUE(HasPcTheDisk());
    EXPECT_FALSE(IsMounted());
    EXPECT_EQ(Plug(true), "2");
    EXPECT_EQ(Plug(false), "4 1");
    EXPECT_FALSE(HasPcTheDisk());

    storage::Stop();
    EXPECT_EQ(storage::GetState(), storage::STATE_END);
    EXPECT_FALSE(IsMounted());
}

TEST_F(Storage, TakesADiskThatIsMountedAlready) {
    std::filesystem::create_directory(folder.Path("flash.disk/rxb"));
    std::filesystem::create_directory_symlink(folder.Path("flash.disk"), storage::pathmnt);
    EXPECT_EQ(Start(), "0 1");
    EXPECT_EQ(Plug(true), "3 2");
}

TEST_F(Storage, EjectsTheDeviceThatSomebodyElseMounted) {
    storage::paths.clear();
    EXPECT_FALSE(storage::Mount());  // forgets the device of the last mount
    storage::pathmnt = "/proc";
    Logged();
    EXPECT_TRUE(storage::Umount());
    EXPECT_EQ(Logged()[2], "0 StorageThread eject proc");
}

TEST_F(Storage, KeepsALockedDisk) {
    Start();
    storage::Lock();
    EXPECT_EQ(Plug(true), "3");
    EXPECT_TRUE(IsMounted());
    storage::Unlock();
    EXPECT_EQ(States(), "3 2");
    EXPECT_FALSE(IsMounted());
}

TEST_F(Storage, IsNotUsedHalfWayToThePc) {
    Start();
    std::string path;
    machine.duringUnmount = [&] {
        storage::Lock();  // this lock comes too late, and must not wait
        path = PathOrReason();
    };
    EXPECT_EQ(Plug(true), "3 2");
    EXPECT_EQ(path, "waiting");
    EXPECT_EQ(PathOrReason(), "pc");
    cable.Plug(false);
    EXPECT_EQ(PathOrReason(), "waiting");  // the thread has not seen yet that the cable is out
    machine.duringUnmount = nullptr;
}

TEST_F(Storage, IsLockedByTheFirstGuard) {
    {
        const storage::Locked outer;
        { const storage::Locked inner; }
        EXPECT_TRUE(storage::IsLocked());
    }
    EXPECT_FALSE(storage::IsLocked());
}

TEST_F(Storage, TriesAgainWhatFails) {
    machine.refusedMounts = 2;
    EXPECT_EQ(Start(), "0 4 4 4 1");
    machine.refusedUnmounts = 2;
    EXPECT_EQ(Plug(true), "3 3 3 3 3 2");
    EXPECT_TRUE(HasPcTheDisk());
}

TEST_F(Storage, TellsWhyADiskIsNotMounted) {
    machine.refusedMounts = 1;
    EXPECT_FALSE(storage::Mount());
    EXPECT_EQ(std::ranges::count(Logged(), "3 StorageThread mount error (exit status 32)"), 1);
}

TEST_F(Storage, NeverGivesAMountedDiskToThePc) {
    Start();
    EXPECT_TRUE(storage::Eject());
    EXPECT_FALSE(HasPcTheDisk());

    std::filesystem::remove(folder.Path("flash.disk/rxb"));
    machine.refusedUnmounts = 1;
    EXPECT_EQ(Plug(true), "3 3 3 2");
    EXPECT_FALSE(IsMounted());

    // A disk without room for the data folder does not stay mounted.
    storage::Stop();
    storage::pathdata = folder.Path("flash/missing/rxb");
    EXPECT_FALSE(storage::Mount());
    EXPECT_FALSE(IsMounted());
}

TEST_F(Storage, TellsWhyThereIsNoPath) {
    cable.Plug(true);
    const char* const reasons[] = {"waiting", "", "pc", "pc", "waiting", "error", "error", "error"};
    for (int state = storage::STATE_START; state <= storage::STATE_END; ++state) {
        storage::SetState(storage::States(state));
        EXPECT_EQ(PathOrReason(), state == storage::STATE_READY ? storage::pathdata : reasons[state]);
    }
    folder.Write("flash/rxb/file", "");
    EXPECT_EQ(PathOrReason(), storage::pathdata);
}

TEST_F(Storage, TestsTheDiskInTwoSteps) {
    Start();
    const std::string data = storage::GetPath();
    storage::Disable(true);
    cable.Plug(false);
    storage::SignalEvent();

    EXPECT_EQ(Report(storage::TestFlashWr), "Wr OK\n" + data +
                                                "\nn = 5\n file opened\n file written\n file opened"
                                                "\n file verified\numount cnt = 0");
    EXPECT_TRUE(HasPcTheDisk());
    EXPECT_EQ(folder.Read("flash.disk/rxb/testflash5").size(), 25600 * 1024);

    EXPECT_EQ(Report(storage::TestFlashRd),
              "Rd OK\n\nn = 5" + data + "/testflash5\n file opened\n file read");
    EXPECT_TRUE(IsMounted());

    // Nobody has told the thread of all this: it looks for itself as soon as it may.
    const Lines lines = Logged();
    EXPECT_EQ(std::ranges::count(lines, "0 StorageThread unblocked"), 0);
    storage::Umount();
    storage::Disable(false);
    EXPECT_EQ(States(), "4 1");
}

TEST_F(Storage, TestsFindADamagedDisk) {
    ASSERT_TRUE(storage::Mount());
    machine.refusedUnmounts = 3;
    EXPECT_TRUE(Report(storage::TestFlashWr).ends_with("umount cnt = 3"));

    std::fstream(folder.Path("flash.disk/rxb/testflash5")).seekp(256 * 1024 + 1024 + 7).put('x');
    EXPECT_EQ(Report(storage::TestFlashRd),
              "TestFlash: Error while reading\n\nn = 5" + storage::pathdata +
                  "/testflash5\n file opened\n0\n"
                  "TEST FLASH ERROR! FILE CORRUPTED!\ni = 1\nn= 5\nc = \x06\nj = 7\nv[j] = x\n");
    std::filesystem::resize_file(folder.Path("flash.disk/rxb/testflash5"), 1024 + 10);
    EXPECT_NE(Report(storage::TestFlashRd).find("\ns = 10\nfeof = 1\nferror = 0\n"), std::string::npos);
    EXPECT_TRUE(Report(storage::TestFlashRd, 6).ends_with("\nFile could not be opened\nSystem Error 2"));

    machine.refusedUnmounts = 100;
    EXPECT_EQ(Report(storage::TestFlashWr), "TestFlash: Error while verification\nCannot unmount");
    EXPECT_EQ(machine.refusedUnmounts, 90);
    EXPECT_FALSE(HasPcTheDisk());
    machine.refusedUnmounts = 0;

    EXPECT_EQ(WithFullDisk(1'000'000,
                           [] {
                               return Report(storage::TestFlashWr) ==
                                      "TestFlash: Error while writing\nWriting error\nSystem Error " +
                                          std::to_string(EFBIG);
                           }),
              1);
}

/// The first sector of a disk has a mark while it is mounted. FAT32 keeps it in another place.
TEST_F(Storage, ChecksADiskThatWasPulled) {
    const auto sector = [](char tables, size_t mark) {
        std::string bytes(512, 0);
        bytes[0x16] = tables;
        if (mark) bytes[mark] = 1;
        return bytes;
    };
    const struct {
        std::string disk;
        int checks;  // a second check ends what the first one leaves
    } disks[] = {
        {sector(0, 0x41), 2}, {sector(0, 0x25), 0}, {sector(0, 0), 0},
        {sector(8, 0x25), 2}, {sector(8, 0x41), 0}, {sector(8, 0x41).substr(0, 100), 0},
    };
    machine.content = folder.Path("flash.disk");
    int checks = 0;
    machine.duringCheck = [&] {
        ++checks;
        EXPECT_FALSE(IsMounted());
        EXPECT_TRUE(storage::IsChecking());
    };
    storage::paths = {folder.Path("device")};
    for (const auto& [disk, expected] : disks) {
        folder.Write("device", disk);
        checks = 0;
        EXPECT_TRUE(storage::Mount());  // whatever fsck.fat says, which cannot be run here
        EXPECT_EQ(checks, expected);
        EXPECT_FALSE(storage::IsChecking());
        storage::Umount();
    }
}

TEST_F(Storage, RestoresFilesBeforeAnybodyReads) {
    folder.Write("flash.disk/rxb/place/saved", "");
    folder.Write("flash.disk/rxb/place/saved.bck", "old");
    std::string path;
    machine.afterMount = [&] { path = PathOrReason(); };
    ASSERT_TRUE(storage::Mount());
    EXPECT_EQ(path, "waiting");
    EXPECT_EQ(folder.Read("flash/rxb/place/saved"), "old");
    EXPECT_EQ(folder.Read("flash/rxb/place/saved.bck"), "-");

    folder.Write("data/log/fsck0001.tmp", "");  // the output of a check that was cut off
    EXPECT_EQ(Start(), "0 1");
    EXPECT_EQ(folder.Read("data/log/fsck0001.tmp"), "-");
}

/// Each start gives the disk to the PC, unless somebody still uses what a crash has left mounted.
TEST_F(Storage, KeepsWhatACrashLeftMounted) {
    for (const bool isUsed : {false, true}) {
        events::gpio::pins[events::gpio::flashDisk].value = events::gpio::LOW;
        std::filesystem::create_directory_symlink(folder.Path("flash.disk"), storage::pathmnt);
        machine.refusedUnmounts = isUsed;
        storage::Release();
        events::gpio::create();
        EXPECT_EQ(IsMounted(), isUsed);
        EXPECT_EQ(HasPcTheDisk(), !isUsed);
    }
}

TEST_F(Storage, RepairsOnlyADiskThatNobodyUses) {
    ASSERT_TRUE(storage::Mount());
    Logged();
    storage::fsck();
    EXPECT_EQ(Logged(), Lines{"3 StorageThread fsck needs a disk that is not mounted"});

    storage::Umount();
    Logged();
    storage::fsck();
    const Lines lines = Logged();
    ASSERT_EQ(lines.size(), 4);
    EXPECT_EQ(lines[0], "0 StorageThread fsck.fat -a " + folder.Path("flash.disk"));
    EXPECT_TRUE(lines[3].ends_with("flash.disk is clean"));
    EXPECT_EQ(folder.List().find("fsck"), std::string::npos);
}

}  // namespace
