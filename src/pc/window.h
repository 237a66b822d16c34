#pragma once

#include <atomic>
#include <cstdint>
#include <future>
#include <mutex>
#include <vector>

#include "base/thread.h"
#include "events/pc.h"
#include "pc/teststand.h"

union SDL_Event;
struct SDL_Window;

namespace pc {

/// The instrument's display and keys in a window of a PC, whose title tells of the machine. It has a thread
/// of its own, for the GUI thread sleeps in its event loop.
class Window : private base::Thread {
public:
    Window(events::pc::Keypad& keypad, events::pc::Cable& cable, device::SimBoard& board)
        : m_keypad(keypad), m_cable(cable), m_stand(board) {}
    ~Window() override;

    /// Shows the window. From then on the graphics, which start later, draw into memory. False on a PC
    /// without a screen.
    bool Open();

private:
    void ThreadFunc() override;
    void Process(const SDL_Event& event);
    bool Work(int key);  // does what the key does on the test stand; false for other keys
    void Show(SDL_Window* window);

    events::pc::Keypad& m_keypad;
    events::pc::Cable& m_cable;
    bool m_plugged = false;
    TestStand m_stand;
    std::promise<bool> m_opened;

    std::mutex m_mutex;
    std::vector<uint8_t> m_frame;       // the picture last flipped, guarded by the mutex
    std::atomic<bool> m_fresh = false;  // m_frame is not shown yet
};

}  // namespace pc
