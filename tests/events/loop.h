#pragma once

#include <fcntl.h>
#include <gtest/gtest.h>
#include <linux/input.h>
#include <unistd.h>
#include <vector>

#include "events/events.h"
#include "events/keyboard.h"
#include "events/pc.h"
#include "files.h"

/// A running event loop, with a keypad and GPIO lines of the test's own.
class Loop : public testing::Test {
protected:
    Loop() {
        events::pc::UseGpioFolder(lines.Path());
        if (pipe2(keypad, O_CLOEXEC) != 0) abort();
        events::openKeypad = [this] { return fcntl(keypad[0], F_DUPFD, 0); };
        EXPECT_TRUE(events::start());
    }
    ~Loop() override {
        EXPECT_TRUE(events::stop());
        events::eventsBuf.clear();
        close(keypad[0]);
        close(keypad[1]);
    }

    struct Record {
        uint16_t code;
        int32_t value;
        uint16_t type = EV_KEY;
    };

    /// Lets the keypad deliver these records in one piece.
    void Type(const std::vector<Record>& records) const {
        std::vector<input_event> events;
        for (const Record& record : records)
            events.push_back({.type = record.type, .code = record.code, .value = record.value});
        const ssize_t size = events.size() * sizeof(input_event);
        EXPECT_EQ(write(keypad[1], events.data(), size), size);
    }

    /// The sources of all events that are there now, without the ticks of the main timer.
    static std::vector<events::Sources> Pending() {
        std::vector<events::Sources> sources;
        for (events::Event event; events::get(event, 0) && sources.size() < 100;)
            if (event.source != events::SOURCE_TIMER_MAIN) sources.push_back(event.source);
        return sources;
    }

    const TempFolder lines;
    int keypad[2];
};

using SourceList = std::vector<events::Sources>;
