#pragma once

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <iterator>
#include <sstream>
#include <string>
#include <vector>

#include "device/link.h"
#include "gui/desktop.h"
#include "instrument/global.h"
#include "instrument/instrument.h"
#include "mathm/iircoefreader.h"
#include "screen/screen.h"
#include "shipped.h"
#include "texts.h"

/// The board and the desktop for a test that reads what a single screen says. To be made in WithDisplay.
class Bench : public Link {
public:
    explicit Bench(device::Formula::Channels sensors) {
        mathm::SetIirCoefPaths(Shipped("iir/lp.txt"), Shipped("iir/hp.txt"), Shipped("iir/ihp.txt"),
                               Shipped("iir/iihp.txt"));
        instrument::init();
        instrument::SetGlobal({.speedUnit = kovra::Unit::RPM.id}, false);
        gui::desktop::init();
        gui::EarlyKeys::unseen = {};
        sim.Play(std::make_unique<device::Formula>(sensors, [](double time) { return 25 * time; }));
        EXPECT_TRUE(device::Start() && Await([] { return device::isInitialized(); }));
    }

    struct Step {
        uint16_t key;
        const char* words;  // what the screen says after the key
    };

    /// Presses the keys, as long as each leads to its words.
    static void Follow(screen::Screen& screen, const std::vector<Step>& steps) {
        for (const auto& [code, words] : steps) {
            screen.Event({.source = events::SOURCE_KEYBOARD, .code = code, .value = 1});
            std::string shown;
            const bool tells = Await([&] {
                screen.Event({.source = events::SOURCE_TIMER_MAIN});
                for (events::Event event; events::get(event, 0);)
                    screen.Event(event);
                shown.clear();
                for (const std::string& text : GetTexts(screen.GetCanvas(), [&] { screen.OnRefresh(); }))
                    shown += text + " ";
                return Tells(shown, words);
            });
            ASSERT_TRUE(tells) << words << "\nis not in\n" << shown;
        }
    }

    using Link::sim;

private:
    /// Whether `shown` has the expected words one after the other. Numbers may differ by 4 %.
    static bool Tells(const std::string& shown, const std::string& expected) {
        std::istringstream shownWords(shown), expectedWords(expected);
        using Words = std::istream_iterator<std::string>;
        const std::vector<std::string> all(Words(shownWords), {}), some(Words(expectedWords), {});
        const auto isLike = [](const std::string& word, const std::string& right) {
            char *end, *rightEnd;
            const double value = std::strtod(word.c_str(), &end);
            const double rightValue = std::strtod(right.c_str(), &rightEnd);
            const bool areNumbers = !*end && !*rightEnd;
            return areNumbers ? std::abs(value - rightValue) <= 0.04 * std::abs(rightValue) : word == right;
        };
        return std::search(all.begin(), all.end(), some.begin(), some.end(), isLike) != all.end();
    }

    void TestBody() override {}
};
