#pragma once

#include <gtest/gtest.h>
#include <string>

#include "base/instrument.h"
#include "wrapper/texts/texts.h"

/// What a function of the namespace wrapper appends to a text: SHOWN(freq2str, 50).
#define SHOWN(function, ...) Shown([&](text::formater& out) { return wrapper::function(__VA_ARGS__, out); })

template <class Append>
std::string Shown(Append append) {
    text::formaterex out(200);
    EXPECT_TRUE(append(out));
    return out.Finish();
}

struct ShownCase {
    std::string shown;
    std::string expected;
};

inline void ExpectShown(std::initializer_list<ShownCase> cases) {
    for (const ShownCase& each : cases)
        EXPECT_EQ(each.shown, each.expected);
}

/// For texts that follow the global settings.
class ChosenSettings : public Instrument {
protected:
    ~ChosenSettings() override { Set({}); }

    static void Set(const instrument::GlobalSettings& settings) { instrument::SetGlobal(settings, false); }
};
