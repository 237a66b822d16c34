#include <gtest/gtest.h>
#include <thread>

#include "events/loop.h"
#include "gui/blockingbox.h"
#include "gui/dialog.h"
#include "gui/editbox.h"
#include "gui/interrupted.h"
#include "gui/keys.h"
#include "gui/messagebox.h"
#include "gui/seldlg.h"
#include "gui/stage.h"
#include "gui/threadbox.h"
#include "storage/storage.h"

namespace {

namespace key = gui::key;
using gui::Messagebox;

/// Where the user types a limit.
struct NumberBox : gui::Editbox {
    NumberBox() { Set("limit", UnsignedDecimal); }
};

/// Settings that do something at the first key, and close then.
class Form : public gui::Box {
public:
    explicit Form(std::function<void()> act) : m_act(std::move(act)) {}

    void OnBegin() override { CreateBox(50); }
    bool ProcessEvent(const events::Event& event) override {
        if (!gui::IsPress(event)) return event.source == events::SOURCE_KEYBOARD;
        m_act();
        Quit(1);
        return true;
    }

private:
    const std::function<void()> m_act;
};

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

TEST_F(Loop, ThreadboxEndsWithItsThread) {
    /// A screen that runs a job, and answers messages about it.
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

TEST_F(Interrupted, DialogGetsWhatWasTyped) {
    // The second key is a 1 that is held, which types a point.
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

    // Only a key that comes when the user can have read the job's message confirms it.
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

    // After a pause the same key begins the next letter.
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
    /// Settings that ask at each key.
    struct Asking : gui::Box {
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
    } asking;
    Job job([&] { TypeAndWait({{key::Enter, 1}, {key::Enter, 0}, {key::Enter, 1}, {key::Enter, 0}}); });
    Run(job, [&] { asking.DoModal(); });
    EXPECT_EQ(asking.answers, std::vector{5});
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
    NumberBox limit;
    Form form([&] { limit.DoModal(); });
    Job job([&] { TypeAndWait({{key::Enter, 1}, {key::Enter, 0}, {key::Lamp, 1}, {key::Lamp, 0}}); });
    std::jthread user;
    Run(job, [&] {
        user = std::jthread([this] {
            std::this_thread::sleep_for(2 * unseen);
            TypeAndWait({{key::Enter, 1}, {key::Enter, 0}, {key::F3, 1}, {key::F3, 0}});
        });
        form.DoModal();
    });
    EXPECT_EQ(limit.GetText(), "75");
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
        NumberBox limit;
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
        NumberBox limit;
        NumberBox value;
        const auto ask = [&, &typed = typed, &after = after] {
            std::vector<Press> presses = typed;
            presses.insert(presses.end(), {{2, three}, {.1, key::F3}});
            presses.insert(presses.end(), after.begin(), after.end());
            TypeOn(presses);
            value.DoModal();
        };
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
        NumberBox limit;
        const auto ask = [&] {
            TypeOn({{.25, seven}, {.25, five}, {.3, five}, {.3, five}, {.3, five}, {.3, five}, {2, key::F1}});
            show();
            Type(Taps({key::F3}));
        };
        Run(ask, [&] { limit.DoModal(); });
        EXPECT_EQ(limit.GetText(), "7");
    }
    EXPECT_EQ(question, 2) << "no";
    EXPECT_EQ(choice, 0);
}

/// The first 5, typed behind a box, opens a question. The next ones are digits, and don't confirm the
/// question as Enter would.
TEST_F(Interrupted, DigitsAnswerNothingThatAKeyBehindABoxHasOpened) {
    int answer = 0;
    Form form([&] { answer = Messagebox::Show({}, Messagebox::NoYes, "delete?"); });
    Job job([&] {
        TypeAndWait(Taps({five}));
        TypeOn({{.3, five}, {.3, five}, {.3, five}, {.3, five}, {.3, five}, {2, key::F1}});
    });
    Run(job, [&] { form.DoModal(); });
    EXPECT_EQ(answer, 2) << "no";
}

/// A screen has no entry that hasty keys could be meant for, so it soon takes them, though the user makes no
/// pause.
TEST_F(Interrupted, AScreenThatAKeyBehindABoxHasOpenedTakesKeysSoon) {
    struct Notes : gui::Window {
        bool ProcessEvent(const events::Event& event) override {
            if (gui::IsPress(event) && event.code == key::Down) ++lines;
            if (gui::IsPress(event) && event.code == key::F1) Quit(0);
            return event.source == events::SOURCE_KEYBOARD;
        }
        int lines = 0;
    } notes;
    Form form([&] { notes.DoModal(); });
    Job job([&] {
        TypeAndWait(Taps({key::Enter}));
        std::vector<Press> presses(10, {.3, key::Down});
        presses.push_back({2, key::F1});
        TypeOn(presses);
    });
    Run(job, [&] { form.DoModal(); });
    EXPECT_GT(notes.lines, 0);
}

/// The user presses F3 all the time. A question that follows on something else closes by itself.
TEST_F(Interrupted, NobodyAnswersWithoutAPause) {
    const auto work = [](const std::function<void()>& function) {
        Job job(function);
        gui::RunJob(job);
    };
    const struct {
        const char* before;
        std::function<void()> show;
    } cases[] = {
        {"message", [] { gui::Refuse("no"); }},
        {"message that closes by itself",
         [] {
             Messagebox box;
             box.Set({}, Messagebox::Custom, "wait");
             box.m_countdown = 0;
             box.DoModal();
         }},
        {"job", [&] { work([] {}); }},
        {"error of a job", [&] { work([] { throw std::runtime_error("no disk"); }); }},
        {"entry",
         [] {
             gui::Editbox box;
             box.SetText("5");
             box.DoModal();
         }},
        {"list after a message",
         [] {
             gui::Refuse("no");
             gui::SelDlg list("speed");
             list.AddItem(gui::createListItemText("50 Hz"));
             list.DoModal();
         }},
    };
    /// Shows something and then a question, at a key or by itself.
    struct Screen : gui::Window {
        Screen(const std::function<void()>& show, bool isCalled) : show(show), isCalled(isCalled) {}
        bool ProcessEvent(const events::Event& event) override {
            if (isCalled ? !gui::IsPress(event) : event.source != events::SOURCE_FLASH) return true;
            gui::EarlyKeys::unseen = {};
            show();
            gui::EarlyKeys::unseen = std::chrono::hours(1);
            Messagebox question;
            question.Set({}, Messagebox::NoYes, "delete?");
            question.m_countdown = 0;
            question.m_timeoutResult = 5;
            answer = question.DoModal();
            Quit(0);
            return true;
        }
        const std::function<void()>& show;
        const bool isCalled;
        int answer = 0;
    };
    for (const bool isCalled : {false, true}) {
        for (const auto& [before, show] : cases) {
            Screen screen(show, isCalled);
            std::jthread user([this](const std::stop_token& stop) {
                while (!stop.stop_requested()) {
                    Type(Taps({key::F3}));
                    std::this_thread::sleep_for(std::chrono::milliseconds(20));
                }
            });
            if (!isCalled) events::signalFlash();
            screen.DoModal();
            EXPECT_EQ(screen.answer, 5) << before << (isCalled ? ", at a key" : "");
        }
    }
}

/// A key that is pressed once too often doesn't answer the question that it has opened.
TEST_F(Interrupted, AKeyDoesNotAnswerWhatItHasOpened) {
    /// Shows a box at a key. It closes by itself after 4 s.
    struct Screen : gui::Window {
        Screen(Messagebox::Styles style, double work) : work(work) { box.Set({}, style, "delete?"); }
        bool ProcessEvent(const events::Event& event) override {
            if (!gui::IsPress(event)) return true;
            std::this_thread::sleep_for(work * unseen);
            box.m_countdown = 3;
            box.m_timeoutResult = 5;
            Quit(box.DoModal());
            return true;
        }
        const double work;  // how long the box takes to come up, as a part of `unseen`
        Messagebox box;
    };
    const std::vector<Press> hammered(8, {.4, key::F3});
    const struct {
        const char* name;
        Messagebox::Styles style;
        std::vector<Press> presses;
        int answer;
        double work = 0;
    } cases[] = {
        {"again and again", Messagebox::NoYes, hammered, 5},
        {"again, and after a pause", Messagebox::NoYes, {{.4, key::F3}, {1.5, key::F3}}, 1},
        {"held, and after a pause", Messagebox::NoYes, {{.4, key::F3, .4}, {.8, key::F3}}, 1},
        {"another key", Messagebox::NoYes, {{.1, key::F3}, {.1, key::F1}}, 2},
        {"another key before it", Messagebox::NoYes, {{.1, key::Down}, {.1, key::F3}}, 1},
        {"a message closes", Messagebox::Ok, hammered, 1},
        {"another key on a message", Messagebox::Ok, {{.2, key::F1}}, 5},
        {"while the program works", Messagebox::NoYes, {{.4, key::F3}}, 5, 1.2},
    };
    for (const auto& [name, style, presses, answer, work] : cases) {
        Screen screen(style, work);
        Type(Taps({key::F3}));
        TypeOn(presses);
        EXPECT_EQ(screen.DoModal(), answer) << name;
        TypeOn({});  // waits until all keys are typed
        events::throwKeyboardMessages();
    }
}

/// Who presses F3 again and again sees the box that it closes.
TEST_F(Interrupted, F3ClosesAMessageHoweverOftenItIsPressed) {
    std::atomic<bool> isClosed = false;
    int presses = 0;
    NumberBox limit;
    std::jthread user;
    const auto fail = [&] {
        Type(Taps({seven}));
        user = std::jthread([&] {
            for (const double pause : {.3, .8, .5, .3, .8, .5, .3, .8, .5, .3, .8, .5}) {
                std::this_thread::sleep_for(pause * unseen);
                if (isClosed) break;
                Type(Taps({key::F3}));
                ++presses;
            }
            Type(Taps({six, key::F3}));
        });
        gui::ShowError("no disk");
        isClosed = true;
    };
    Run(fail, [&] { limit.DoModal(); });
    user.join();
    EXPECT_LT(presses, 12);
    EXPECT_EQ(limit.GetText(), "76");
}

/// The box of a job covers a question before it can be read. An F3 that is meant for one of them answers
/// neither; only F1, after a pause, is the answer.
TEST_F(Interrupted, ABoxOverABox) {
    std::jthread user;
    int boxes = 0;
    int answer = 0;
    const auto comeUp = [&] {
        if (boxes++) {
            Job job([&] {
                TypeAndWait(Taps({one}));
                std::this_thread::sleep_for(1.2 * unseen);
                TypeOn({{.25, key::F3}, {2, key::F1}, {.25, six}, {.1, key::F3}});
            });
            gui::RunJob(job);
            return;
        }
        user = std::jthread([this] {
            TypeAndWait(Taps({seven, key::F3}));
            events::signalFlash();
        });
        answer = Messagebox::Show({}, Messagebox::NoYes, "delete?");
    };
    NumberBox limit;
    Run(comeUp, [&] { limit.DoModal(); });
    EXPECT_EQ(answer, 2) << "no";
    EXPECT_EQ(limit.GetText(), "76");
}

/// A job covers a question. An F3 that comes then answers the question only if the user has read it before.
TEST_F(Interrupted, AJobOverAQuestion) {
    for (const bool isRead : {false, true}) {
        std::jthread user;
        int boxes = 0;
        int answer = 0;
        const auto comeUp = [&] {
            if (boxes++) {
                Job job([&] {
                    if (isRead) {
                        TypeAndWait(Taps({key::F3}));
                        TypeOn({{2, key::F1}, {.25, six}, {.1, key::F3}});
                        return;
                    }
                    std::this_thread::sleep_for(1.2 * unseen);
                    TypeOn({{1.5, key::F3}, {.25, key::F3}, {2, key::F1}, {.25, six}, {.1, key::F3}});
                    throw std::runtime_error("no disk");
                });
                gui::RunJob(job);
                return;
            }
            user = std::jthread([&] {
                if (isRead) std::this_thread::sleep_for(1.5 * unseen);
                events::signalFlash();
            });
            answer = Messagebox::Show({}, Messagebox::NoYes, "delete?");
        };
        NumberBox limit;
        Run(comeUp, [&] { limit.DoModal(); });
        EXPECT_EQ(answer, isRead ? 1 : 2);
    }
}

/// The user has seen the job's box, so F1 cancels the job, though he types a number meanwhile.
TEST_F(Interrupted, AJobIsCancelledWhileTheUserTypes) {
    Job job([&job] {
        while (job.m_run)
            std::this_thread::sleep_for(std::chrono::milliseconds(10));
    });
    job.m_cancelable = true;
    NumberBox limit;
    const auto load = [&] {
        TypeOn({{2, seven}, {.25, key::F1}, {.5, five}, {.1, key::F3}});
        gui::RunJob(job);
    };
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

    // The box also ends when the PC has given the disk back, but the disk doesn't come.
    const std::vector<events::Event> seconds(11, {events::SOURCE_TIMER_MAIN});
    for (const auto reached : {storage::STATE_PC, storage::STATE_MOUNTING}) {
        storage::SetState(reached);
        Stage::Run([&] {
            Send(seconds);
            EXPECT_EQ(gui::Blockingbox().DoModal(), 0);
            // While the PC has the disk, only the end of the test closes the box.
            EXPECT_EQ(gui::Window::POWEROFF, reached == storage::STATE_PC);
        });
    }
    storage::SetState(storage::STATE_START);
}

}  // namespace
