#pragma once

#include <exception>
#include <string>
#include <vector>

// The USB flash disk, which the instrument shares with a PC: without a USB cable the instrument works on it,
// with one the PC has it. A thread follows the cable and tells each state with the event SOURCE_FLASH.
namespace storage {

enum States {
    STATE_START = 0,
    STATE_READY = 1,       // the data folder is there
    STATE_PC = 2,          // the PC has the disk
    STATE_PC_PENDING = 3,  // the PC waits for the disk
    STATE_MOUNTING = 4,    // the thread tries to mount the disk until that succeeds
    STATE_ERR1 = 5,        // never entered
    STATE_ERR2 = 6,        // never entered
    STATE_END = 7,         // the thread has ended
};

/// Why there is no data folder.
class ExceptionStorage : public std::exception {};
/// The disk is being mounted or moved: ask again in a second.
class ExceptionStorageWaiting : public ExceptionStorage {};
/// The PC has the disk: the USB cable must be taken out.
class ExceptionStoragePc : public ExceptionStorage {};
class ExceptionStorageError : public ExceptionStorage {};

// --- For the program ---

/// Unmounts what a run that crashed has left mounted. To be called before events::start, which takes the disk
/// away from the instrument.
void Release();

bool Init();  // starts the thread; false when that fails
bool Stop();  // ends the thread, which unmounts the disk

// The two steps of Stop.
void StopThread();
void WaitForFinish();

/// The data folder on the disk; throws an ExceptionStorage when the disk is not here.
std::string GetPath();
States GetState();
void SetState(States state);
std::string GetFailure();  // why the disk could not be mounted the last time
bool IsChecking();         // a check of the disk is under way, which can take minutes

/// Whether the thread has done at least once what the cable asks for. As long as mounting fails it has not.
bool IsInitialized();

// The instrument keeps a locked disk, whatever the cable does. A disk that is already on its way to the PC
// still goes there: Lock doesn't wait for it, and until it has arrived GetPath tells to wait.
void Lock();
void Unlock();
bool IsLocked();

/// Wakes the thread to look at the cable, which has moved.
void SignalEvent();

/// Lets the thread sleep while somebody else mounts and unmounts the disk. Afterwards it catches up.
void Disable(bool disable);
bool IsDisabled();

/// Locks the disk as long as it lives. Within another Locked it changes nothing.
class Locked {
public:
    Locked() : m_first(!IsLocked()) { Lock(); }
    ~Locked() {
        if (m_first) Unlock();
    }
    Locked(const Locked&) = delete;
    Locked& operator=(const Locked&) = delete;

private:
    const bool m_first;
};

/// Disables the thread as long as it lives. Within another Disabled it changes nothing.
class Disabled {
public:
    Disabled() : m_first(!IsDisabled()) { Disable(true); }
    ~Disabled() {
        if (m_first) Disable(false);
    }
    Disabled(const Disabled&) = delete;
    Disabled& operator=(const Disabled&) = delete;

private:
    const bool m_first;
};

// --- Single steps, for the thread and for tests of the disk ---

bool IsMounted();  // the disk is mounted and has its data folder
bool Mount();      // one attempt; a disk that was not unmounted properly is checked before
bool Umount();
bool Eject();    // gives the disk to the PC; one that is still mounted stays, which is no failure
bool Uneject();  // takes the disk back from the PC
void WaitSecond();

/// Checks and repairs the file system of the disk that was mounted last; the outcome is in the log.
void fsck();

// --- Where the disk is; to be set before Init ---

inline std::string pathmnt = "/mnt/flash";
inline std::string pathdata = "/mnt/flash/rxb";
inline std::vector<std::string> paths = {"/dev/sda1", "/dev/sda", "/dev/sdb1", "/dev/sdb"};
inline int second = 1000;  // ms; what the disk is given to settle after each step

}  // namespace storage
