#include <gtest/gtest.h>
#include <sys/ioctl.h>
#include <thread>

#include "events/loop.h"
#include "gui/blockingbox.h"
#include "gui/dialog.h"
#include "gui/editbox.h"
#include "gui/keys.h"
#include "gui/messagebox.h"
#include "gui/seldlg.h"
#include "gui/stage.h"
#include "gui/threadbox.h"
#include "storage/storage.h"

namespace {

namespace key = gui::key;
using gui::Messagebox;

TEST(Messagebox, Answers) {
    constexpr int OPEN = 0;  // the key is no answer
    const struct {
        Messagebox::Styles style;
        int enter, f1, f2, f3;
    } styles[] = {
        {Messagebox::Ok, 1, 2, OPEN, 1},
        {Messagebox::NoYes, 1, 2, OPEN, 1},
        {Messagebox::CancelOk, 1, 2, OPEN, 1},
        {Messagebox::YesNo, 1, 1, OPEN, 2},
        {Messagebox::CancelContinue, 1, 2, OPEN, 1},
        {Messagebox::Custom, OPEN, 1, OPEN, 3},
    };
    for (const auto& row : styles) {
        const std::pair<uint16_t, int> keys[] = {{key::Enter, row.enter},
                                                 {key::F1, row.f1},
                                                 {key::F2, row.f2},
                                                 {key::F3, row.f3},
                                                 {key::Down, OPEN}};
        for (const auto& [code, result] : keys) {
            Messagebox box;
            box.Set({}, row.style, "question");
            box.m_f1 = "one";
            box.m_f3 = "three";  // F2 has no label
            Stage::Run([&, code = code, result = result] {
                Press({code});
                EXPECT_EQ(box.DoModal(), result) << "style " << row.style << ", key " << code;
            });
        }
    }
}

/// An error can have any text.
TEST(Messagebox, HasRoomForLongTexts) {
    std::string text;
    for (int i = 0; i < 300; i++)
        text += "word ";
    const std::vector<std::string> lines(3, text);
    for (const std::string& heading : {text, std::string("heading"), std::string()}) {
        Messagebox box;
        box.Set({}, Messagebox::Ok, heading, &lines);
        Stage::Run(
            [&] {
                Press(std::vector<uint16_t>(200, key::Down));
                box.DoModal();
            },
            [&box] { EXPECT_LE(box.GetRegion().Height(), gui::desktop::clientheight()); });
    }
}

TEST(Messagebox, KeysPressedMeanwhileAnswerNothingElse) {
    Stage::Run([] {
        Press({key::F3, key::F3});
        EXPECT_EQ(Messagebox::Show({}, Messagebox::NoYes, "first"), 1);
        EXPECT_EQ(Messagebox::Show({}, Messagebox::NoYes, "second"), 0);
    });
}

TEST_F(Loop, MessageboxCountsDown) {
    struct Counting : Messagebox {
        bool ProcessEvent(const events::Event& event) override {
            if (event.source == events::SOURCE_TIMER) ticks++;
            return Messagebox::ProcessEvent(event);
        }
        int ticks = 0;
    } box;
    box.Set({}, Messagebox::YesNo, "off?");
    box.m_countdown = 1;
    box.m_timeoutResult = 9;
    EXPECT_EQ(box.DoModal(), 9);
    EXPECT_EQ(box.ticks, 2);
}

class Job : public base::ProcessThread {
public:
    explicit Job(std::function<void()> work) : m_work(std::move(work)) {}
    ~Job() override { WaitForFinish(); }
    bool Start() override { return m_work && ProcessThread::Start(); }

private:
    void ThreadFunc() override { m_work(); }

    const std::function<void()> m_work;  // none: the thread cannot start
};

TEST_F(Loop, ThreadboxEndsWithItsThread) {
    /// Runs a job over a screen that answers messages.
    struct Screen : gui::Window {
        Screen(std::function<void()> answer, Job& job) : answer(answer), job(job) {}
        bool ProcessEvent(const events::Event& event) override {
            if (event.source == events::SOURCE_FLASH) {
                gui::Threadbox(job).DoModal();
                Quit(0);
            }
            if (event.source == events::SOURCE_TIMER_MAIN && dynamic_cast<Messagebox*>(focused)) {
                answer();
                answers++;
            }
            return true;
        }
        const std::function<void()> answer;
        Job& job;
        int answers = 0;
    };
    Job quick([] {});
    Job failing([] { throw std::runtime_error("no disk"); });
    Job impossible(nullptr);
    const std::pair<Job*, bool> cases[] = {{&quick, false}, {&failing, true}, {&impossible, true}};
    for (const auto& [job, asks] : cases) {
        Screen screen([this] { Type({{key::Enter, 1}}); }, *job);
        events::signalFlash();
        screen.DoModal();
        EXPECT_EQ(screen.answers > 0, asks);
        EXPECT_FALSE(job->m_running);
        EXPECT_EQ(job->m_ok, !asks);
    }
}

TEST_F(Loop, BoxesOfJobsCloseAtOnce) {
    using namespace std::chrono_literals;
    const auto start = std::chrono::steady_clock::now();
    for (int i = 0; i < 5; i++) {
        Job job([] {});
        gui::Threadbox(job).DoModal();
    }
    EXPECT_LT(std::chrono::steady_clock::now() - start, 1s);  // the main timer ticks once a second

    for (const gui::Appears box : {gui::Appears::AtOnce, gui::Appears::AtTick, gui::Appears::Late}) {
        Job job([] { errno = ENOSPC; });
        errno = 0;
        EXPECT_TRUE(gui::RunJob(job, box));
        EXPECT_EQ(errno, ENOSPC);
    }

    int looks = 0;
    EXPECT_EQ(gui::WaitFor("disk", 1h, [&looks] { return ++looks == 3; }), gui::Waited::Happened);
    EXPECT_EQ(gui::WaitFor("disk", 50ms, [] { return false; }), gui::Waited::TooLong);
    Type({{key::F1, 1}});
    EXPECT_EQ(gui::WaitFor("disk", 1h, [] { return false; }), gui::Waited::Left);
}

/// A screen on which something comes up by itself while the user types.
class Interrupted : public Loop {
protected:
    static constexpr std::chrono::milliseconds unseen{1000};

    Interrupted() { gui::Window::unseen = unseen; }
    ~Interrupted() override {
        gui::Window::unseen = m_unseen;
        gui::Window::POWEROFF = false;
    }

    /// Opens `dialog` at a key, and has something come up over it.
    void Run(const std::function<void()>& comeUp, const std::function<void()>& dialog) {
        struct Screen : gui::Window {
            Screen(const std::function<void()>& comeUp, const std::function<void()>& dialog)
                : comeUp(comeUp), dialog(dialog) {}
            bool ProcessEvent(const events::Event& event) override {
                if (event.source == events::SOURCE_FLASH) comeUp();
                if (event.source == events::SOURCE_BATTERY) Quit(0);
                if (event.source == events::SOURCE_TIMER_MAIN && ++seconds == 20) POWEROFF = true;
                if (gui::IsPress(event) && ++keys == 1) {
                    events::signalFlash();
                    dialog();
                    events::signalBattery();
                }
                return true;
            }
            const std::function<void()>& comeUp;
            const std::function<void()>& dialog;
            int keys = 0;
            int seconds = 0;  // the user would wait for ever
        } screen(comeUp, dialog);
        Type({{key::F2, 1}, {key::F2, 0}});
        screen.DoModal();
        EXPECT_EQ(screen.keys, 1) << "the rest was not for the screen";
    }

    /// The same with the box of a job.
    void Run(Job& job, const std::function<void()>& dialog) {
        Run([&job] { gui::RunJob(job); }, dialog);
    }

    /// The user types, and the program takes note.
    void TypeAndWait(const std::vector<Record>& records) const {
        Type(records);
        for (int left = 1; left;) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            ioctl(keypad[0], FIONREAD, &left);
        }
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    }

    /// Each key pressed once.
    static std::vector<Record> Taps(const std::vector<uint16_t>& codes) {
        std::vector<Record> records;
        for (const uint16_t code : codes)
            records.insert(records.end(), {{code, 1}, {code, 0}});
        return records;
    }

    struct Press {
        double pause;  // before it, as a part of `unseen`
        uint16_t code;
        double held = 0;  // likewise
    };

    /// The user types on while the program runs.
    void TypeOn(const std::vector<Press>& presses) {
        m_user = std::jthread([this, presses] {
            for (const Press& press : presses) {
                std::this_thread::sleep_for(press.pause * unseen);
                Type({{press.code, 1}});
                std::this_thread::sleep_for(press.held * unseen);
                if (press.held > 0) Type({{press.code, 2}});
                Type({{press.code, 0}});
            }
        });
    }

private:
    const std::chrono::milliseconds m_unseen = gui::Window::unseen;
    std::jthread m_user;
};

TEST_F(Interrupted, DialogGetsWhatWasTyped) {
    // A held 1 is a point; however long it is held.
    const std::vector<Record> number = {{key::Lamp, 1},  {key::Lamp, 0},  {key::Tab, 1}, {key::Tab, 2},
                                        {key::Enter, 1}, {key::Enter, 0}, {key::F3, 1},  {key::F3, 0},
                                        {key::F3, 1},    {key::F3, 0}};
    gui::Editbox box;
    box.Set("limit", gui::Editbox::UnsignedDecimal);
    int result = -1;
    const auto enter = [&] { result = box.DoModal(); };
    Job job([&] { TypeAndWait(number); });
    Run(job, enter);
    EXPECT_EQ(box.GetText(), "7.5");
    EXPECT_EQ(result, 1);

    // A message about the job is confirmed by who can have seen it.
    std::jthread user;
    Job failing([&] {
        TypeAndWait(number);
        user = std::jthread([&] {
            std::this_thread::sleep_for(unseen / 4);
            TypeAndWait({{key::Enter, 1}, {key::Enter, 0}});
            EXPECT_TRUE(dynamic_cast<Messagebox*>(gui::Window::focused));
            std::this_thread::sleep_for(2 * unseen);
            Type({{key::F3, 1}, {key::F3, 0}});
        });
        throw std::runtime_error("no disk");
    });
    box.SetText("");
    Run(failing, enter);
    EXPECT_EQ(box.GetText(), "7.5");

    // Letters know how long the user has paused.
    Job slow([&] {
        TypeAndWait({{key::Up, 1}, {key::Up, 0}});
        std::this_thread::sleep_for(std::chrono::milliseconds(1100));
        TypeAndWait({{key::Up, 1}, {key::Up, 0}, {key::Up, 1}, {key::Up, 0}, {key::F3, 1}});
    });
    box.Set("name", gui::Editbox::Text);
    box.SetText("");
    Run(slow, enter);
    EXPECT_EQ(box.GetText(), "ab");
}

TEST_F(Interrupted, KeysAnswerNothingThatCameLater) {
    /// Asks at each key.
    struct Form : gui::Box {
        void OnBegin() override { CreateBox(50); }
        bool ProcessEvent(const events::Event& event) override {
            if (event.source == events::SOURCE_TIMER_MAIN && !answers.empty()) Quit(1);
            if (!gui::IsPress(event)) return event.source == events::SOURCE_KEYBOARD;
            Messagebox box;
            box.Set({}, Messagebox::NoYes, "delete?");
            box.m_countdown = 0;
            box.m_timeoutResult = 5;
            answers.push_back(box.DoModal());
            return true;
        }
        std::vector<int> answers;
    } form;
    Job job([&] { TypeAndWait({{key::Enter, 1}, {key::Enter, 0}, {key::Enter, 1}, {key::Enter, 0}}); });
    Run(job, [&] { form.DoModal(); });
    EXPECT_EQ(form.answers, std::vector{5});
}

/// Who answers a question knows what comes next, and types at once.
TEST_F(Interrupted, EntriesAfterAnAnswerGetEachKey) {
    struct Screen : gui::Window {
        bool ProcessEvent(const events::Event& event) override {
            if (event.source == events::SOURCE_TIMER_MAIN && ++seconds == 10) POWEROFF = true;
            if (event.source != events::SOURCE_FLASH) return true;
            Messagebox::Show({}, Messagebox::Ok, "enter the speed");
            box.Set("speed", gui::Editbox::UnsignedDecimal);
            box.DoModal();
            Quit(0);
            return true;
        }
        gui::Editbox box;
        int seconds = 0;
    } screen;
    events::signalFlash();
    const std::jthread user([this] {
        std::this_thread::sleep_for(2 * unseen);
        for (const uint16_t code : {key::F3, key::Lamp, key::F3}) {
            Type({{code, 1}, {code, 0}});
            std::this_thread::sleep_for(unseen / 4);
        }
    });
    screen.DoModal();
    EXPECT_EQ(screen.box.GetText(), "7");
}

/// An entry that a waiting key opens gets the keys after it: half a number is worse than none.
TEST_F(Interrupted, EntriesOpenedMeanwhileGetTheRest) {
    struct Form : gui::Box {
        void OnBegin() override { CreateBox(50); }
        bool ProcessEvent(const events::Event& event) override {
            if (!gui::IsPress(event)) return event.source == events::SOURCE_KEYBOARD;
            entry.Set("limit", gui::Editbox::UnsignedDecimal);
            entry.DoModal();
            Quit(1);
            return true;
        }
        gui::Editbox entry;
    } form;
    Job job([&] { TypeAndWait({{key::Enter, 1}, {key::Enter, 0}, {key::Lamp, 1}, {key::Lamp, 0}}); });
    std::jthread user;
    Run(job, [&] {
        user = std::jthread([this] {
            std::this_thread::sleep_for(2 * unseen);
            TypeAndWait({{key::Enter, 1}, {key::Enter, 0}, {key::F3, 1}, {key::F3, 0}});
        });
        form.DoModal();
    });
    EXPECT_EQ(form.entry.GetText(), "75");
}

/// Settings with three numbers. The second one can be chosen, too.
class Numbers : public gui::Dialog {
public:
    std::vector<uint8_t> values = {0, 0, 0};

private:
    void DoMenu() override {
        for (size_t i = 0; i < values.size(); i++)
            Add(i, &values[i]);
    }
    void DoSubmenu(const MenuItem& row) override {
        if (row.m_id == 1) AddSub<uint8_t>("none", 0);
        AddSubEntry("", UserEntryTypes::UnsignedInteger);
    }
};

// The keypad's digits.
constexpr uint16_t one = key::Tab, two = key::Up, three = key::F4, five = key::Enter, six = key::Right,
                   seven = key::Lamp, eight = key::Down, nine = key::Thermometer;

/// Each key acts where it would have without the box, and none on the screen.
TEST_F(Interrupted, KeysGoOnThroughEntriesAndLists) {
    std::vector<uint16_t> keys = {key::Enter, seven, key::F3};
    keys.insert(keys.end(), {key::Down, key::Enter, key::Down, key::Enter, five, key::F3});  // in the list
    keys.insert(keys.end(), {key::Down, key::Enter, eight, key::F3, key::F3});
    keys.insert(keys.end(), {key::F2, key::Enter});  // the dialog has closed
    Job job([&] { TypeAndWait(Taps(keys)); });
    Numbers dialog;
    int result = -1;
    Run(job, [&] { result = dialog.DoModal(); });
    EXPECT_EQ(dialog.values, (std::vector<uint8_t>{7, 5, 8}));
    EXPECT_EQ(result, 1);
}

/// Who types on behind a refused number changes no other one, and confirms nothing that he hasn't read.
TEST_F(Interrupted, KeysEndAtAMessage) {
    Job job([&] {
        TypeAndWait(Taps({key::Enter, nine, nine, nine, key::F3, key::Down, key::Enter, five, key::F3}));
        TypeOn({{.25, key::F3}, {.25, key::Enter}, {.25, six}, {2, key::F3}, {.25, key::F3}});
    });
    Numbers dialog;
    Run(job, [&] { dialog.DoModal(); });
    EXPECT_EQ(dialog.values, (std::vector<uint8_t>{0, 0, 0}));
}

/// A key that is to close a message before it can be read confirms nothing else.
TEST_F(Interrupted, NobodyConfirmsHalfANumber) {
    for (const uint16_t closing : {key::F1, key::F3, key::Enter}) {
        Job failing([&] {
            TypeAndWait(Taps({seven}));
            TypeOn({{.25, one}, {.25, closing}, {.1, two}, {2, key::F3}, {.25, six}, {.1, key::F3}});
            throw std::runtime_error("no disk");
        });
        gui::Editbox limit;
        limit.Set("limit", gui::Editbox::UnsignedDecimal);
        Run(failing, [&] { limit.DoModal(); });
        EXPECT_EQ(limit.GetText(), "716") << "key " << closing;
    }
}

/// An entry that comes up over another one gets nothing of that one's number.
TEST_F(Interrupted, NumbersEndWhereTheyBegan) {
    const struct {
        std::vector<Press> typed;  // before the user looks
        std::vector<Press> after;
        std::string limit;
    } cases[] = {
        {{{.25, five}, {.5, one, 1.2}, {.5, six}, {.5, key::F3}, {.5, key::F3}}, {}, "5.6"},
        {{{.25, five}, {.25, key::F1}, {.3, one}, {.3, two}, {.3, six}, {.3, seven}},
         {{.25, six}, {.1, key::F3}},
         "56"},
    };
    for (const auto& [typed, after, expected] : cases) {
        gui::Editbox limit;
        gui::Editbox value;
        const auto ask = [&, &typed = typed, &after = after] {
            std::vector<Press> presses = typed;
            presses.insert(presses.end(), {{2, three}, {.1, key::F3}});
            presses.insert(presses.end(), after.begin(), after.end());
            TypeOn(presses);
            value.Set("value", gui::Editbox::UnsignedDecimal);
            value.DoModal();
        };
        limit.Set("limit", gui::Editbox::UnsignedDecimal);
        Run(ask, [&] { limit.DoModal(); });
        EXPECT_EQ(value.GetText(), "3");
        EXPECT_EQ(limit.GetText(), expected);
    }
}

/// The key of the digit 5 is Enter, too.
TEST_F(Interrupted, DigitsAnswerNothing) {
    int question = 0, choice = 0;
    const std::function<void()> windows[] = {
        [&] { question = Messagebox::Show({}, Messagebox::NoYes, "delete?"); },
        [&] {
            gui::SelDlg list("speed");
            list.AddItem(gui::createListItemText("50 Hz"));
            choice = list.DoModal();
        },
    };
    for (const auto& show : windows) {
        gui::Editbox limit;
        const auto ask = [&] {
            TypeOn({{.25, seven}, {.25, five}, {.3, five}, {.3, five}, {.3, five}, {.3, five}, {2, key::F1}});
            show();
            Type(Taps({key::F3}));
        };
        limit.Set("limit", gui::Editbox::UnsignedDecimal);
        Run(ask, [&] { limit.DoModal(); });
        EXPECT_EQ(limit.GetText(), "7");
    }
    EXPECT_EQ(question, 2) << "no";
    EXPECT_EQ(choice, 0);
}

/// What has been seen takes its keys, whatever else is typed.
TEST_F(Interrupted, AJobIsCancelledWhileTheUserTypes) {
    Job job([&job] {
        while (job.m_run)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
    });
    job.m_cancelable = true;
    gui::Editbox limit;
    const auto load = [&] {
        TypeOn({{2, seven}, {.25, key::F1}, {.5, five}, {.1, key::F3}});
        gui::RunJob(job);
    };
    limit.Set("limit", gui::Editbox::UnsignedDecimal);
    Run(load, [&] { limit.DoModal(); });
    EXPECT_EQ(limit.GetText(), "75");
}

TEST(Blockingbox, EndsWhenTheDiskIsBack) {
    struct Box : gui::Blockingbox {
        bool ProcessEvent(const events::Event& event) override {
            if (event.code == key::Lamp) storage::SetState(storage::STATE_READY);
            return Blockingbox::ProcessEvent(event);
        }
    };
    storage::SetState(storage::STATE_PC);
    int left = -1;
    Stage::Run([&] {
        Send({{events::SOURCE_FLASH}});
        Press({key::Enter, key::Lamp, key::Enter});
        EXPECT_EQ(Box().DoModal(), 1);
        left = events::eventsBuf.size();
    });
    EXPECT_EQ(left, 2);

    // Or when it does not come, though the PC has given it back.
    const std::vector<events::Event> seconds(11, {events::SOURCE_TIMER_MAIN});
    for (const auto reached : {storage::STATE_PC, storage::STATE_MOUNTING}) {
        storage::SetState(reached);
        Stage::Run([&] {
            Send(seconds);
            EXPECT_EQ(gui::Blockingbox().DoModal(), 0);
            EXPECT_EQ(gui::Window::POWEROFF, reached == storage::STATE_PC);  // which is how the test ends
        });
    }
    storage::SetState(storage::STATE_START);
}

}  // namespace
