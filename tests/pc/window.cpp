#include "pc/window.h"

#include <SDL.h>
#include <gtest/gtest.h>
#include <linux/input-event-codes.h>
#include <thread>

#include "events/events.h"
#include "events/gpio.h"
#include "events/keyboard.h"
#include "files.h"

namespace {

/// The next event that is no tick of the clock.
events::Event next() {
    events::Event event;
    do {
        events::get(event, -1);
    } while (event.source == events::SOURCE_TIMER_MAIN);
    return event;
}

void type(SDL_Keycode key, uint32_t kind) {
    SDL_Event event = {};
    event.type = kind;
    event.key.keysym.sym = key;
    SDL_PushEvent(&event);
}

TEST(Window, IsKeypadCableAndSwitch) {
    setenv("SDL_VIDEODRIVER", "dummy", 1);
    unsetenv("DISPLAY");  // else SDL looks for a session bus, whose library leaks where there is none
    const TempFolder lines;
    events::pc::UseGpioFolder(lines.Path());
    events::pc::Keypad keypad;
    events::pc::Cable cable;
    events::openKeypad = [&] { return keypad.Open(); };
    ASSERT_TRUE(events::start());
    ASSERT_TRUE(cable.Watch());
    device::SimBoard board;
    pc::Window window(keypad, cable, board);
    ASSERT_TRUE(window.Open());

    constexpr struct {
        SDL_Keycode key;
        uint16_t code;
    } keys[] = {{SDLK_F1, 59},       {SDLK_F2, 60},      {SDLK_F3, 61},      {SDLK_F4, 62},
                {SDLK_F5, 63},       {SDLK_F6, 64},      {SDLK_TAB, 15},     {SDLK_RETURN, 28},
                {SDLK_UP, 103},      {SDLK_DOWN, 108},   {SDLK_LEFT, 105},   {SDLK_RIGHT, 106},
                {SDLK_z, KEY_Z},     {SDLK_0, KEY_0},    {SDLK_9, KEY_9},    {SDLK_KP_MINUS, KEY_KPMINUS},
                {SDLK_KP_ENTER, 28}, {SDLK_KP_1, KEY_1}, {SDLK_KP_0, KEY_0}, {SDLK_KP_PERIOD, KEY_DOT}};
    for (const auto& [key, code] : keys) {
        for (const int value : {1, 0}) {
            type(key, value ? SDL_KEYDOWN : SDL_KEYUP);
            const events::Event event = next();
            EXPECT_EQ(event.source, events::SOURCE_KEYBOARD);
            EXPECT_EQ(event.code, code);
            EXPECT_EQ(event.value, value);
        }
    }

    for (const auto level : {events::gpio::LOW, events::gpio::HIGH}) {
        type(SDLK_F12, SDL_KEYDOWN);
        EXPECT_EQ(next().source, events::SOURCE_USB_PLUG);
        events::gpio::HighLow now;
        EXPECT_TRUE(events::gpio::pin_read(events::gpio::usbCable, now));
        EXPECT_EQ(now, level);
    }

    // Puts a weight of 22 g at 90 degrees in the second plane, while the machine runs down.
    const std::complex<double> before = board.Get().machine.unbalance[1];
    for (const SDL_Keycode key : {SDLK_F7, SDLK_F8, SDLK_PAGEUP, SDLK_PAGEUP})
        type(key, SDL_KEYDOWN);
    for (int degrees = 0; degrees < 90; degrees += 5)
        type(SDLK_HOME, SDL_KEYDOWN);
    type(SDLK_F9, SDL_KEYDOWN);
    const auto untilUnbalanceIs = [&](std::complex<double> unbalance) {
        while (std::abs(board.Get().machine.unbalance[1] - unbalance) > 1e-9)
            std::this_thread::yield();
    };
    untilUnbalanceIs(before + std::complex(0., 0.22));
    EXPECT_FALSE(board.Get().machine.running);
    type(SDLK_F10, SDL_KEYDOWN);
    untilUnbalanceIs(before);

    SDL_Event close = {.type = SDL_QUIT};
    SDL_PushEvent(&close);
    EXPECT_EQ(next().source, events::SOURCE_POWEROFF_REQ);
    EXPECT_TRUE(events::stop());
}

}  // namespace
