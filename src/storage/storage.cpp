#include "storage/storage.h"

#include <algorithm>
#include <atomic>
#include <cerrno>
#include <chrono>
#include <cstring>
#include <fcntl.h>
#include <fstream>
#include <iterator>
#include <memory>
#include <mntent.h>
#include <mutex>
#include <thread>
#include <unistd.h>

#include "base/lg.h"
#include "base/path.h"
#include "base/paths.h"
#include "base/thread.h"
#include "events/events.h"
#include "events/gpio.h"
#include "host/host.h"
#include "kovra/core/filesystem.h"
#include "kovra/core/replacefile.h"
#include "wrapper/files/fileutils.h"

namespace storage {

namespace {

using base::lg::error;
using base::lg::text;
using base::lg::trace;

std::mutex stateMutex;
States states = STATE_START;
std::string failure;  // why the disk could not be mounted the last time

std::atomic<bool> fLocked = false;
std::atomic<bool> fDisabled = false;
std::atomic<bool> fInitialized = false;
std::atomic<bool> fChecking = false;

std::mutex pcMutex;     // guards isMoving, and lets no move to the PC begin after Lock
bool isMoving = false;  // the disk is on its way to the PC, or is being checked and mounted
std::mutex diskMutex;   // held by whoever mounts, unmounts or repairs the disk
std::string padev;      // the device mounted last, empty when it is not known

class StorageThread : public base::ThreadWithCond {
public:
    ~StorageThread() override { WaitForFinish(); }

protected:
    void ThreadFunc() override;

private:
    void Sleep();
};

StorageThread thr;

void StoreState(States state) {
    const std::lock_guard lock(stateMutex);
    states = state;
}

/// Whether the disk is mounted, with or without a data folder. While it is, the PC must not have it.
bool IsFileSystemMounted() {
    return host::current->IsMounted(pathmnt);
}

int Run(const std::vector<std::string>& argv, const std::string& appendTo = "") {
    std::string command;
    for (const std::string& argument : argv)
        command += (command.empty() ? "" : " ") + argument;
    text(trace, "StorageThread %s", command.c_str());
    return host::current->Run(argv, appendTo);
}

/// Why `Run` has failed, to be asked at once.
std::string Reason(int status) {
    return errno != 0 ? std::strerror(errno) : "exit status " + std::to_string(status);
}

void EjectDevice() {
    if (const int status = Run({"eject", padev}); status != 0) {
        text(error, "StorageThread eject error (%s)", Reason(status).c_str());
        return;
    }
    WaitSecond();
    text(trace, "StorageThread eject ok");
}

/// The device that is mounted, to be asked when this program did not mount it.
std::string FindMountedDevice() {
    const std::unique_ptr<FILE, int (*)(FILE*)> mounts(setmntent("/proc/self/mounts", "re"), endmntent);
    char buffer[4096];
    std::string device;
    for (mntent entry; mounts && getmntent_r(mounts.get(), &entry, buffer, sizeof buffer);)
        if (entry.mnt_dir == pathmnt) device = entry.mnt_fsname;  // the last mount covers earlier ones
    return device;
}

bool IsCablePlugged() {
    auto level = events::gpio::HIGH;
    return events::gpio::pin_read(events::gpio::usbCable, level) && level == events::gpio::LOW;
}

/// What is to be done without a cable; false to try again soon.
bool TakeFromPc() {
    text(trace, "StorageThread usb unpluged");
    if (!IsMounted()) {
        SetState(STATE_MOUNTING);
        Uneject();
        WaitSecond();
        if (!Mount()) return false;
    }
    SetState(STATE_READY);
    return true;
}

void SetMoving(bool moving) {
    const std::lock_guard lock(pcMutex);
    isMoving = moving;
}

/// False when the disk is locked.
bool BeginMoveToPc() {
    const std::lock_guard lock(pcMutex);
    isMoving = !fLocked;
    return isMoving;
}

bool MoveToPc() {
    if (!IsFileSystemMounted()) {
        text(trace, "StorageThread usb pluged - unmounted");
        SetState(STATE_PC);
        WaitSecond();
        Eject();
        return true;
    }
    text(trace, "StorageThread usb pluged - mounted");
    SetState(STATE_PC_PENDING);
    if (!Umount()) {
        SetState(STATE_PC_PENDING);
        return false;
    }
    WaitSecond();
    Eject();
    SetState(STATE_PC);
    return true;
}

/// What is to be done with a cable; false to try again soon.
bool GiveToPc() {
    if (!BeginMoveToPc()) {
        text(trace, "StorageThread usb pluged but locked");
        SetState(STATE_PC_PENDING);
        return true;
    }
    const bool done = MoveToPc();
    SetMoving(false);
    return done;
}

void StorageThread::ThreadFunc() {
    text(trace, "StorageThread begin");
    // Moving the cable wakes the thread several times. One look at it answers all earlier wake-ups, so they
    // are dropped first.
    for (m_cond.Reset(); m_run; m_cond.Reset()) {
        if (IsCablePlugged() ? GiveToPc() : TakeFromPc()) {
            Sleep();
        } else {
            WaitSecond();
        }
    }
    fInitialized = true;
    if (IsFileSystemMounted()) Umount();
    text(trace, "StorageThread end");
    StoreState(STATE_END);
}

void StorageThread::Sleep() {
    fInitialized = true;
    text(trace, "StorageThread blocked");
    m_cond.Wait();
    WaitSecond();
    text(trace, "StorageThread unblocked");
}

}  // namespace

bool Init() {
    text(trace, "StorageThread starting");
    SetState(STATE_START);
    fInitialized = false;
    wrapper::clear_dir_files(base::paths::logdir, ".tmp");  // the output of a check that was cut off
    if (!thr.Start()) return base::lg::FailedCall("thr.Start()");
    text(trace, "StorageThread started");
    return true;
}

void Release() {
    if (!IsFileSystemMounted() || Umount()) return;
    // The disk is still in use. events::start sets each line to its value, and this one leaves the disk here.
    events::gpio::pins[events::gpio::flashDisk].value = events::gpio::HIGH;
}

bool Stop() {
    StopThread();
    WaitForFinish();
    return true;
}

void StopThread() {
    text(trace, "StorageThread stopping");
    thr.Stop();
}

void WaitForFinish() {
    thr.WaitForFinish();
    text(trace, "StorageThread stopped");
}

std::string GetPath() {
    {
        const std::lock_guard lock(pcMutex);
        if (isMoving) throw ExceptionStorageWaiting();
    }
    if (IsMounted()) return pathdata;
    switch (GetState()) {
        case STATE_READY:
            return pathdata;
        case STATE_START:
        case STATE_MOUNTING:
            throw ExceptionStorageWaiting();
        case STATE_PC:
        case STATE_PC_PENDING:
            if (IsCablePlugged()) throw ExceptionStoragePc();
            throw ExceptionStorageWaiting();  // the thread is about to take the disk back
        default:
            throw ExceptionStorageError();
    }
}

States GetState() {
    const std::lock_guard lock(stateMutex);
    return states;
}

std::string GetFailure() {
    const std::lock_guard lock(stateMutex);
    return failure;
}

void SetState(States state) {
    text(trace, "StorageThread flash state %d", state);
    StoreState(state);
    events::signalFlash();
}

bool IsInitialized() {
    return fInitialized;
}

void Lock() {
    const std::lock_guard lock(pcMutex);
    fLocked = true;
}

void Unlock() {
    fLocked = false;
    SignalEvent();
}

bool IsLocked() {
    return fLocked;
}

bool IsDisabled() {
    return fDisabled;
}

void SignalEvent() {
    if (!fDisabled) thr.Signal();
}

void Disable(bool disable) {
    fDisabled = disable;
    SignalEvent();
}

bool IsMounted() {
    return kovra::exists_path(pathdata);
}

bool IsChecking() {
    return fChecking;
}

static bool FailMount(const std::string& why) {
    const std::lock_guard lock(stateMutex);
    failure = why;
    return false;
}

/// Whether a disk has the mark that it carries from its mounting until it is unmounted properly.
static bool IsMarked(const std::string& device) {
    // O_EXCL refuses a disk that somebody has mounted: it is marked too, and must not be repaired.
    const int fd = open(device.c_str(), O_RDONLY | O_EXCL | O_CLOEXEC);
    if (fd < 0) return false;
    uint8_t sector[512] = {};
    const bool isRead = pread(fd, sector, sizeof sector, 0) == sizeof sector;
    close(fd);
    // FAT32 has no 16-bit size of its tables, and more fields before the mark.
    const bool isFat32 = sector[0x16] == 0 && sector[0x17] == 0;
    return isRead && (sector[isFat32 ? 0x41 : 0x25] & 1);
}

/// Checks and repairs the file system. The caller holds diskMutex, and the disk is not mounted.
static void Repair() {
    const std::string path = base::path::indexedPath(base::paths::logdir + "/fsck", ".tmp");
    text(trace, "StorageThread fsck results %d", Run({"fsck.fat", "-a", padev}, path));

    std::ifstream file(path);
    if (!file) {
        text(error, "Error while logging fsck output: %s", std::strerror(errno));
        return;
    }
    const std::string output(std::istreambuf_iterator<char>(file), {});
    text(trace, "StorageThread fsck output\n%s", output.c_str());
    wrapper::delete_file(path);
}

static bool MountDevice() {
    const int status = Run({"mount", "-t", "vfat", "-o", "utf8,noatime", padev, pathmnt});
    if (status != 0) {
        text(error, "StorageThread mount error (%s)", Reason(status).c_str());
    } else {
        text(trace, "StorageThread mount ok");
        if (!IsMounted()) {
            text(trace, "Creating rxb directory");
            kovra::create_dir(nullptr, pathdata);  // whether it is there is asked below
        }
    }
    if (IsMounted()) {
        text(trace, "StorageThread flash mounted (%s)", padev.c_str());
        wrapper::clear_dir_files(pathmnt, ".REC");
        if (!kovra::RestoreBackups(pathdata))
            text(error, "StorageThread: a file could not be restored from its backup");
        return true;
    }
    // A disk without a data folder is of no use, and in the way of the next attempt.
    if (IsFileSystemMounted()) host::current->Unmount(pathmnt);
    text(error, "StorageThread flash umounted");
    return FailMount("Mounting " + padev + ": error " + std::to_string(status));
}

bool Mount() {
    const std::lock_guard lock(diskMutex);
    const auto found = std::ranges::find_if(paths, kovra::exists_path);
    padev = found == paths.end() ? "" : *found;
    if (padev.empty()) {
        text(trace, "StorageThread flash not connected yet");
        return FailMount("Flash disk not found");
    }

    SetMoving(true);  // nobody may read before the files are whole
    fChecking = IsMarked(padev);
    if (fChecking) {
        Repair();
        // A folder that was renamed when the power failed can have two names. The first check only takes the
        // content from one of them, and the kernel stops all writing to a disk where it finds such a folder.
        // The second check deletes it.
        Repair();
    }
    const bool done = MountDevice();
    fChecking = false;
    SetMoving(false);
    return done;
}

bool Umount() {
    const std::lock_guard lock(diskMutex);
    if (padev.empty()) padev = FindMountedDevice();

    text(trace, "StorageThread flash umount");
    const bool done = host::current->Unmount(pathmnt) == 0;
    if (!done) {
        text(error, "StorageThread flash umount error (%s)", std::strerror(errno));
    } else {
        text(trace, "StorageThread flash umount ok");
        if (!padev.empty()) EjectDevice();
    }
    if (!done || IsFileSystemMounted()) {
        text(error, "StorageThread flash mounted");
        return false;
    }
    text(trace, "StorageThread flash umounted");
    return true;
}

bool Eject() {
    return IsFileSystemMounted() || events::gpio::pin_write(events::gpio::flashDisk, events::gpio::LOW);
}

bool Uneject() {
    return events::gpio::pin_write(events::gpio::flashDisk, events::gpio::HIGH);
}

void fsck() {
    const std::lock_guard lock(diskMutex);
    if (padev.empty() || IsFileSystemMounted()) {
        text(error, "StorageThread fsck needs a disk that is not mounted");
        return;
    }
    Repair();
}

void WaitSecond() {
    std::this_thread::sleep_for(std::chrono::milliseconds(second));
}

}  // namespace storage
