#include <gtest/gtest.h>
#include <sys/ioctl.h>
#include <thread>

#include "events/loop.h"
#include "gui/blockingbox.h"
#include "gui/editbox.h"
#include "gui/keys.h"
#include "gui/messagebox.h"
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
    static constexpr std::chrono::milliseconds unseen{500};

    Interrupted() { gui::Window::unseen = unseen; }
    ~Interrupted() override {
        gui::Window::unseen = m_unseen;
        gui::Window::POWEROFF = false;
    }

    /// Opens `dialog` at a key, and has the job's box come up over it.
    void Run(Job& job, const std::function<void()>& dialog) {
        struct Screen : gui::Window {
            Screen(Job& job, const std::function<void()>& dialog) : job(job), dialog(dialog) {}
            bool ProcessEvent(const events::Event& event) override {
                if (event.source == events::SOURCE_FLASH) gui::RunJob(job);
                if (event.source == events::SOURCE_BATTERY) Quit(0);
                if (event.source == events::SOURCE_TIMER_MAIN && ++seconds == 20) POWEROFF = true;
                if (gui::IsPress(event) && ++keys == 1) {
                    events::signalFlash();
                    dialog();
                    events::signalBattery();
                }
                return true;
            }
            Job& job;
            const std::function<void()>& dialog;
            int keys = 0;
            int seconds = 0;  // the user would wait for ever
        } screen(job, dialog);
        Type({{key::F2, 1}, {key::F2, 0}});
        screen.DoModal();
        EXPECT_EQ(screen.keys, 1) << "the rest was not for the screen";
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

private:
    const std::chrono::milliseconds m_unseen = gui::Window::unseen;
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
