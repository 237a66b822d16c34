#include "screen/session.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <csignal>
#include <fcntl.h>
#include <gtest/gtest.h>
#include <optional>
#include <poll.h>
#include <set>
#include <sstream>
#include <sys/ioctl.h>
#include <sys/statvfs.h>
#include <sys/wait.h>
#include <thread>

#include "base/application.h"
#include "base/paths.h"
#include "device/device.h"
#include "graphic/canvas.h"
#include "graphic/display.h"
#include "graphic/picture.h"
#include "gui/keys.h"
#include "gui/threadbox.h"
#include "screen/program.h"
#include "shipped.h"
#include "storage/storage.h"

namespace fs = std::filesystem;

namespace {

constexpr int width = 240;
constexpr int height = 320;

void UseDisplayInMemory() {
    setenv("DFBARGS", "system=dummy,mode=240x320,quiet", 1);
}

[[noreturn]] void ExitWith(int code) {
    std::fflush(nullptr);
    _exit(code);
}

}  // namespace

// Replaces the system's statvfs: the disk is as full as a test wants it.
extern "C" int statvfs(const char*, struct statvfs* volume) noexcept {
    *volume = {};
    volume->f_frsize = 1'000'000;
    volume->f_blocks = 1000;
    volume->f_bfree = volume->f_bavail = 1000 - Session::diskUsed;
    return 0;
}

/// Whether the program waits for events. Null in its other threads, and in the test.
static thread_local std::atomic<bool>* isWaiting = nullptr;

// Replaces the system's poll: notes when the program waits for events.
extern "C" int poll(pollfd* fds, nfds_t count, int timeout) {
    const timespec time = {timeout / 1000, timeout % 1000 * 1'000'000};
    if (!isWaiting || timeout >= 0) return ppoll(fds, count, timeout < 0 ? nullptr : &time, nullptr);
    if (const int ready = poll(fds, count, 0); ready != 0) return ready;
    *isWaiting = true;
    const int ready = ppoll(fds, count, nullptr, nullptr);
    *isWaiting = false;
    return ready;
}

/// The picture shown, in memory that both processes see.
struct Session::Frame {
    using Pixels = uint32_t[width * height];

    Pixels pixels[2] = {};  // one picture is taken while the test looks at the other
    std::atomic<int> current = 0;
    std::atomic<bool> hasMenu = false;  // the first screen that takes keys has been shown
    std::atomic<bool> isWaiting = false;

    void Take(graphic::Surface* shown) {
        const graphic::Filter filter(shown);
        Pixels& next = pixels[1 - current];
        for (int y = 0; y < height; y++)
            for (int x = 0; x < width; x++)
                next[y * width + x] = filter.GetColor(x, y);
        current = 1 - current;
        hasMenu = hasMenu || gui::Window::focused;
    }
    const Pixels& Get() const { return pixels[current]; }
};

Device::Device() {
    fs::create_directory(folder.Path("bin"));
    for (const char* shipped : {"fonts", "had", "iir", "pictures", "templ"})
        fs::create_directory_symlink(Shipped(shipped), folder.Path("bin/") + shipped);
    fs::copy(Shipped("language"), folder.Path("bin/language"));
    base::paths::init(folder.Path("bin/kovra"));
}

std::string Device::Log() const {
    std::set<std::string> names;
    for (const auto& entry : fs::directory_iterator(folder.Path("data/log")))
        if (std::isdigit(entry.path().filename().string()[0])) names.insert(entry.path().filename());
    std::string text;
    for (const std::string& name : names)
        text += folder.Read("data/log/" + name);
    return text;
}

Session::Session(const Device& device, const std::function<void()>& prepare)
    : m_device(device), m_read(device.Log().size()) {
    m_child = fork();
    if (m_child != 0) return;

    dup2(open(device.folder.Path("output").c_str(), O_WRONLY | O_CREAT | O_TRUNC, 0600), STDOUT_FILENO);
    std::signal(SIGXFSZ, SIG_IGN);
    UseDisplayInMemory();
    graphic::canvas::onFlip = [this](graphic::Surface* shown) {
        // On a busy machine a box would wait for the board, and take the keys that are for the menu.
        if (gui::Window::focused && !m_frame->hasMenu)
            Await([] { return device::isInitialized() || device::IsError(); });
        m_frame->Take(shown);
    };
    screen::startPause = screen::endPause = {};
    storage::second = 10;
    gui::keysWait = std::chrono::minutes(1);
    gui::EarlyKeys::unseen = {};
    isWaiting = &m_frame->isWaiting;
    prepare();
    base::application::Init();
    screen::RunProgram(0, nullptr, [this] { m_instrument.cable.Watch(); });
#ifdef __SANITIZE_ADDRESS__
    __lsan_do_leak_check();
#endif
    ExitWith(0);
}

Session::~Session() {
    if (m_child == 0) return;
    int status = 0;
    if (waitpid(m_child, &status, WNOHANG) != 0) {
        ADD_FAILURE() << "the program has ended by itself: " << status;
        return;
    }
    kill(m_child, SIGKILL);
    End();
}

bool Session::Await(const std::function<bool()>& happened) {
    for (int i = 0; i < 3000; i++) {
        if (happened()) return true;
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    }
    return false;
}

void Session::Press(const std::vector<uint16_t>& codes) {
    Await([this] { return m_frame->hasMenu.load(); });
    for (const uint16_t code : codes) {
        m_instrument.keypad.Press(code);
        m_instrument.keypad.Release(code);
    }
}

bool Session::IsReady() const {
    const int keypad = m_instrument.keypad.Open();
    const bool isReady = Await([&] {
        int unread = 0;
        return ioctl(keypad, FIONREAD, &unread) == 0 && unread == 0 && m_frame->isWaiting;
    });
    close(keypad);
    return isReady;
}

void Session::Choose(int id) {
    ASSERT_TRUE(Logs("menu:"));
    std::istringstream offered(m_device.Log().substr(m_read));  // ids in the order in which DOWN selects them
    std::vector<uint16_t> keys;
    for (int item = 0; offered >> item && item != id;)
        keys.push_back(gui::key::Down);
    ASSERT_TRUE(offered) << "no item " << id;
    keys.push_back(gui::key::Enter);
    Press(keys);
}

void Session::ChooseFromMenu(int id) {
    Press({gui::key::F2});
    Choose(id);
}

void Session::FillDisk(rlim_t size) {
    const rlimit limit{size, RLIM_INFINITY};
    ASSERT_EQ(prlimit(m_child, RLIMIT_FSIZE, &limit, nullptr), 0);
}

bool Session::Logs(const std::string& text) {
    return Await([&] {
        const std::string log = m_device.Log();
        const size_t found = log.find(text, m_read);
        if (found == log.npos) return false;
        m_read = found + text.size();
        return true;
    });
}

bool Session::ShowsBox(uint32_t color, bool shows) const {
    return Await([&] { return (Pixel(8, 159) == color) == shows; });
}

uint32_t Session::Pixel(int x, int y) const {
    return m_frame->Get()[y * width + x];
}

void Session::SavePicture(const std::string& path) const {
    std::ofstream file(path, std::ios::binary);
    file << "P6 " << width << " " << height << " 255\n";
    for (const uint32_t pixel : m_frame->Get())
        file.put(pixel >> 16).put(pixel >> 8).put(pixel);
}

int Session::End() {
    int status = -1;
    const bool ended = Await([&] { return waitpid(m_child, &status, WNOHANG) == m_child; });
    if (!ended) return -1;
    m_child = 0;
    return WIFEXITED(status) ? WEXITSTATUS(status) : -1;
}

void StretchHalfSecond(const std::function<bool()>& from) {
    graphic::canvas::onFlip = [from, show = graphic::canvas::onFlip](graphic::Surface* shown) {
        if (from()) gui::EarlyKeys::unseen = std::chrono::hours(1);
        show(shown);
    };
}

void Answer(Session& session, uint32_t box, uint16_t answer) {
    ASSERT_TRUE(session.ShowsBox(box));
    session.Press({answer});
    ASSERT_TRUE(session.ShowsBox(box, false));
}

int WithDisplay(const std::function<int()>& test) {
    const Shared<std::optional<int>> answer;
    const pid_t child = fork();
    if (child == 0) {
        UseDisplayInMemory();
        base::paths::fontsdir = Shipped("fonts");
        const bool started =
            graphic::start(0, nullptr) && graphic::canvas::createprimary() && graphic::fonts::init();
        if (started) *answer = test();
        ExitWith(0);
    }
    waitpid(child, nullptr, 0);
    EXPECT_TRUE(answer->has_value()) << "it has crashed, or had no display";
    return answer->value_or(-1);
}
