#include "screen/flashtest.h"

#include <cstdlib>

#include "gui/keys.h"
#include "gui/lines.h"
#include "gui/messagebox.h"
#include "storage/flashtest.h"
#include "wrapper/texts/exceptions.h"

namespace screen {

namespace {

/// A test ends with an exception in any case: its text is the report, which begins with `passed` when all
/// went well.
void Run(void (*test)(int), int number, const std::string& name, const std::string& passed) try {
    test(number);
} catch (const std::exception& exception) {
    std::vector<std::string> report = gui::SplitTextToLines(exception.what());
    if (report.front() != passed) return wrapper::ShowException(name + " Error", exception);
    report.erase(report.begin());
    gui::Messagebox::Show(graphic::color::wrn, gui::Messagebox::Ok, name + " Ok", &report);
}

}  // namespace

void TestFlash::OnBegin() {
    CreateClientCanvas();
    OnRefresh();
}

bool TestFlash::ProcessEvent(const events::Event& event) {
    if (gui::IsPress(event)) {
        switch (event.code) {
            case gui::key::F1:
                Quit(0);
                break;
            case gui::key::F2:
                m_size = std::rand() % 200;
                Run(storage::TestFlashWr, m_size, "Test Flash Wr", "Wr OK");
                break;
            case gui::key::F3:
                Run(storage::TestFlashRd, m_size, "Test Flash Rd", "Rd OK");
                break;
        }
    }
    return event.source == events::SOURCE_KEYBOARD;
}

}  // namespace screen
