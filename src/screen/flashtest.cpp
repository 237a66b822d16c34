#include "screen/flashtest.h"

#include <cstdlib>
#include <utility>

#include "base/exception.h"
#include "base/lg.h"
#include "graphic/fonts.h"
#include "gui/keys.h"
#include "gui/lines.h"
#include "gui/messagebox.h"
#include "storage/flashtest.h"
#include "text/strings.h"
#include "wrapper/texts/exceptions.h"

namespace screen {

namespace {

using Lines = std::vector<std::string>;

/// A test ends with an exception in any case: its text is the report, which begins with `passed` when all
/// went well. Answers that report, and throws any other.
Lines Pass(void (*test)(int), int number, const std::string& passed) {
    Lines report;
    try {
        test(number);
    } catch (const std::exception& exception) {
        report = gui::SplitTextToLines(exception.what());
        if (report.front() != passed) throw;
    }
    return report;
}

void Run(void (*test)(int), int number, const std::string& name, const std::string& passed) try {
    Lines report = Pass(test, number, passed);
    report.erase(report.begin());
    gui::Messagebox::Show(graphic::color::wrn, gui::Messagebox::Ok, name + " Ok", &report);
} catch (const std::exception& exception) {
    wrapper::ShowException(name + " Error", exception);
}

}  // namespace

void TestFlash::OnBegin() {
    CreateClientCanvas();
    OnRefresh();
}

void TestFlash::OnRefresh() {
    FillBackground();
    if (!m_loop.m_running) return;
    const std::string text = m_loop.m_run ? std::to_string(m_count) : text::Common.Closing;
    graphic::Painter painter(GetCanvas());
    painter.SetColor(graphic::color::graphFrg);
    painter.SetFont(graphic::fonts::get(3));
    painter.TextCC(GetRegion().Width() / 2, GetRegion().Height() / 2, text.c_str());
}

bool TestFlash::ProcessEvent(const events::Event& event) {
    if (event.source == events::SOURCE_TIMER_MAIN) return ProcessTick();
    if (gui::IsPress(event)) ProcessKey(event.code);
    return event.source == events::SOURCE_KEYBOARD;
}

void TestFlash::ProcessKey(uint16_t code) {
    if (m_loop.m_running) {
        if (code == gui::key::F1) m_loop.Stop();
        return OnRefresh();
    }
    switch (code) {
        case gui::key::F1:
            Quit(0);
            break;
        case gui::key::F2:
            m_number = std::rand() % 200;
            Run(storage::TestFlashWr, m_number, "Test Flash Wr", "Wr OK");
            break;
        case gui::key::F3:
            Run(storage::TestFlashRd, m_number, "Test Flash Rd", "Rd OK");
            break;
        case gui::key::Enter:
            if (!m_loop.Start()) gui::ShowError(text::Common.Error);
            break;
    }
}

/// Shows how far the loop is, or how it has ended.
bool TestFlash::ProcessTick() {
    if (!m_loop.m_running) return false;
    const bool ended = !m_loop.m_exec;
    if (ended) m_loop.WaitForFinish();
    OnRefresh();
    if (!ended) return false;

    const std::string error = std::exchange(m_loop.m_error, "");
    const Lines details = std::exchange(m_loop.m_details, {});
    gui::Messagebox::Show(graphic::color::wrn, gui::Messagebox::Ok, error.empty() ? "Test Flash Ok" : error,
                          &details);
    return error.empty();
}

/// A test that is stopped while the PC has the disk takes it back first.
void TestFlash::TestLoop() {
    for (int i = 0; m_loop.m_run;) {
        base::lg::text(base::lg::trace, "TestFlash::TestLoop 1 %d", i);
        m_count = i;
        m_number = std::rand() % 200;
        try {
            Pass(storage::TestFlashWr, m_number, "Wr OK");
            m_loop.SleepWhileRun(10 * storage::second);
            Pass(storage::TestFlashRd, m_number, "Rd OK");
        } catch (const std::exception& exception) {
            storage::DeleteTestFile(m_number);
            throw base::Exception("Test Flash Error", exception);
        }
        storage::DeleteTestFile(m_number);
        base::lg::text(base::lg::trace, "TestFlash::TestLoop 2 %d", ++i);
    }
}

}  // namespace screen
