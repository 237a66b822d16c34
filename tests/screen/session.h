#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <sys/resource.h>
#include <sys/types.h>
#include <vector>

#include "files.h"
#include "pc/instrument.h"
#include "screen/shared.h"

/// An instrument of its own, with everything that ships: the program can be run on it again and again, and
/// finds what it left the last time.
class Device {
public:
    Device();

    std::string Log() const;  // the log of all runs

    const TempFolder folder;  // holds "bin", "data" and the flash disk, "disk"
};

/// One run of the whole program, in a process of its own. The test is its user: it presses keys, moves the
/// cable, looks at the display and reads the log. The program doesn't pause, unless `prepare` wants it to.
///
/// Before a key, wait for what the user would see: a job has often changed its files before its box is gone,
/// and the box would take the key.
class Session {
public:
    /// `prepare` is called in the new process before the program starts.
    explicit Session(
        const Device& device, const std::function<void()>& prepare = [] {});
    ~Session();

    void Press(const std::vector<uint16_t>& codes);  // first waits until the program takes keys
    /// Waits until the program has done what the keys have led to, and shows it.
    bool IsReady() const;
    /// Chooses the item with this id in the menu that has been opened.
    void Choose(int id);
    /// Opens the menu of the screen and chooses the item with this id.
    void ChooseFromMenu(int id);
    /// From now on no file grows beyond this size, as on a disk that is full. RLIM_INFINITY makes room.
    void FillDisk(rlim_t size);
    void Plug(bool cable) { m_instrument.cable.Plug(cable); }

    /// Waits for something to happen. False when it doesn't.
    static bool Await(const std::function<bool()>& happened);

    /// Waits for this text in the log, behind the text found last.
    bool Logs(const std::string& text);
    /// Waits until the files from the disk are imported and the board is up, or has failed.
    bool HasStarted() { return Logs("Process hidden icons"); }

    /// Waits for a box with a frame of this colour to come up, or to go.
    bool ShowsBox(uint32_t color, bool shows = true) const;
    static constexpr uint32_t question = 0xFF9900;
    static constexpr uint32_t error = 0xFF0000;
    static constexpr uint32_t progress = 0x0096FF;

    uint32_t Pixel(int x, int y) const;               // 0xRRGGBB
    void SavePicture(const std::string& path) const;  // as a PPM file

    int End();  // waits for the end of the program and answers its exit code

    inline static int diskUsed = 500;  // thousandths of the flash disk in use, whatever the PC's disk has

private:
    struct Frame;

    const Device& m_device;
    size_t m_read;  // how much of the log has been searched
    pc::Instrument m_instrument;
    const Shared<Frame> m_frame;
    pid_t m_child;
};

/// For `prepare`: once `from` is true, the half second of gui::EarlyKeys lasts for an hour.
void StretchHalfSecond(const std::function<bool()>& from);

/// Waits for a box, answers it, and waits until it has gone: keys typed before that are lost.
void Answer(Session& session, uint32_t box, uint16_t answer);

/// Runs `test` with a display but without the program, in a process of its own. Answers what `test` answers,
/// and fails when it crashes.
int WithDisplay(const std::function<int()>& test);
