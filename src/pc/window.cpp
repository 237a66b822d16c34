#include "pc/window.h"

#include <SDL.h>
#include <algorithm>
#include <cstdlib>
#include <linux/input-event-codes.h>
#include <string_view>
#include <utility>

#include "base/lg.h"
#include "events/events.h"
#include "graphic/canvas.h"
#include "graphic/picture.h"

namespace pc {

namespace {

constexpr int width = 240;
constexpr int height = 320;
constexpr int scale = 2;

constexpr SDL_Keycode cableKey = SDLK_F12;

constexpr struct {
    SDL_Keycode key;
    uint16_t code;
} keys[] = {
    {SDLK_F1, KEY_F1},
    {SDLK_F2, KEY_F2},
    {SDLK_F3, KEY_F3},
    {SDLK_F4, KEY_F4},
    {SDLK_F5, KEY_F5},  // the lamp
    {SDLK_F6, KEY_F6},  // the thermometer
    {SDLK_RETURN, KEY_ENTER},
    {SDLK_TAB, KEY_TAB},
    {SDLK_UP, KEY_UP},
    {SDLK_DOWN, KEY_DOWN},
    {SDLK_LEFT, KEY_LEFT},
    {SDLK_RIGHT, KEY_RIGHT},
    // The keypad lacks these two, but they help whoever types on a PC.
    {SDLK_BACKSPACE, KEY_BACKSPACE},
    {SDLK_DELETE, KEY_DELETE},
};

/// Keys that type a character, by rows of the keyboard: the codes of a row follow each other.
constexpr struct {
    std::string_view characters;
    uint16_t first;
} rows[] = {
    {"1234567890", KEY_1}, {"qwertyuiop", KEY_Q}, {"asdfghjkl", KEY_A}, {"zxcvbnm", KEY_Z},
    {" ", KEY_SPACE},      {".", KEY_DOT},        {"-", KEY_KPMINUS},
};

/// The numeric keypad's keys from SDLK_KP_MINUS on, as keys of the main keyboard.
constexpr std::string_view numericKeypad = "-+\r1234567890.";

/// What keys do on the test stand.
constexpr struct {
    SDL_Keycode key;
    void (*work)(TestStand&);
} works[] = {
    {SDLK_F7, [](TestStand& stand) { stand.Switch(); }},
    {SDLK_F8, [](TestStand& stand) { stand.ChangePlane(); }},
    {SDLK_F9, [](TestStand& stand) { stand.Mount(); }},
    {SDLK_F10, [](TestStand& stand) { stand.TakeOff(); }},
    {SDLK_PAGEUP, [](TestStand& stand) { stand.Add(1); }},
    {SDLK_PAGEDOWN, [](TestStand& stand) { stand.Add(-1); }},
    {SDLK_HOME, [](TestStand& stand) { stand.Turn(5); }},
    {SDLK_END, [](TestStand& stand) { stand.Turn(-5); }},
};

/// The Linux code of a key, or 0.
uint16_t LinuxCode(SDL_Keycode key) {
    if (key >= SDLK_KP_MINUS && key <= SDLK_KP_PERIOD) key = numericKeypad[key - SDLK_KP_MINUS];
    for (const auto& entry : keys) {
        if (entry.key == key) return entry.code;
    }
    for (const auto& row : rows) {
        const size_t place = key < 128 ? row.characters.find(static_cast<char>(key)) : row.characters.npos;
        if (place != row.characters.npos) return row.first + place;
    }
    return 0;
}

}  // namespace

Window::~Window() {
    graphic::canvas::onFlip = nullptr;
    WaitForFinish();
}

bool Window::Open() {
    setenv("DFBARGS", "system=dummy,mode=240x320,quiet", 0);
    setenv("XDG_RUNTIME_DIR", "/", 0);  // else the search for a display complains where there is none
    m_frame.resize(4 * width * height);
    graphic::canvas::onFlip = [this](graphic::Surface* shown) {
        const graphic::Filter pixels(shown);
        const std::lock_guard lock(m_mutex);
        for (int y = 0; y < std::min(height, pixels.GetHeight()); y++) {
            std::copy_n(pixels.GetRow(y), 4 * std::min(width, pixels.GetWidth()), &m_frame[4 * width * y]);
        }
        m_fresh = true;
    };
    return Start() && m_opened.get_future().get();
}

void Window::ThreadFunc() {
    SDL_SetHint(SDL_HINT_NO_SIGNAL_HANDLERS, "1");  // Ctrl+C ends the program at once
    SDL_Window* window = nullptr;
    // Without a screen SDL takes a driver that shows nothing.
    if (SDL_Init(SDL_INIT_VIDEO) == 0 && SDL_GetCurrentVideoDriver() != std::string_view("offscreen")) {
        const std::string_view driver = SDL_GetCurrentVideoDriver();
        // X11 does without acceleration, which takes 90 MB. Wayland needs it, and gets OpenGL from the start:
        // where SDL only misses that later, it may crash.
        if (driver == "x11") SDL_SetHint(SDL_HINT_FRAMEBUFFER_ACCELERATION, "0");
        const uint32_t flags = driver == "wayland" ? SDL_WINDOW_OPENGL : 0;
        window = SDL_CreateWindow("kovra", SDL_WINDOWPOS_CENTERED, SDL_WINDOWPOS_CENTERED, scale * width,
                                  scale * height, flags);
    }
    const bool isOpen = window && SDL_GetWindowSurface(window);
    if (!isOpen) base::lg::text(base::lg::error, "pc::Window: there is no screen");
    m_opened.set_value(isOpen);

    bool isChanged = true;  // the title is not up to date
    while (isOpen && m_run) {
        if (std::exchange(isChanged, false)) SDL_SetWindowTitle(window, m_stand.Describe().c_str());
        // The keypad's autorepeat needs a look at the clock between the events.
        SDL_Event event;
        for (int more = SDL_WaitEventTimeout(&event, 20); more; more = SDL_PollEvent(&event)) {
            Process(event);
            isChanged |= event.type == SDL_KEYDOWN && Work(event.key.keysym.sym);
        }
        m_keypad.Repeat();
        if (m_fresh.exchange(false)) Show(window);
    }
    SDL_Quit();
    SDL_TLSCleanup();  // what SDL keeps for a thread that it didn't start
}

void Window::Process(const SDL_Event& event) {
    const SDL_Keycode key = event.key.keysym.sym;
    switch (event.type) {
        case SDL_QUIT:
            events::signalPowerOffReq();
            break;
        case SDL_WINDOWEVENT:
            m_fresh = true;
            break;
        case SDL_KEYDOWN:
            if (const uint16_t code = LinuxCode(key)) m_keypad.Press(code);
            if (key == cableKey && !event.key.repeat) m_cable.Plug(m_plugged = !m_plugged);
            break;
        case SDL_KEYUP:
            if (const uint16_t code = LinuxCode(key)) m_keypad.Release(code);
            break;
    }
}

bool Window::Work(int key) {
    const auto found = std::ranges::find(works, key, [](const auto& entry) { return entry.key; });
    if (found == std::end(works)) return false;
    found->work(m_stand);
    return true;
}

void Window::Show(SDL_Window* window) {
    const std::lock_guard lock(m_mutex);
    SDL_Surface* frame = SDL_CreateRGBSurfaceWithFormatFrom(m_frame.data(), width, height, 32, 4 * width,
                                                            SDL_PIXELFORMAT_XRGB8888);
    SDL_BlitScaled(frame, nullptr, SDL_GetWindowSurface(window), nullptr);
    SDL_FreeSurface(frame);
    SDL_UpdateWindowSurface(window);
}

}  // namespace pc
