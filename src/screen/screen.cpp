#include "screen/screen.h"

#include "graphic/painter.h"
#include "gui/desktop.h"
#include "gui/keys.h"
#include "gui/threadbox.h"
#include "kovra/core/filesystem.h"
#include "storage/storage.h"
#include "text/strings.h"
#include "wrapper/run/runstart.h"
#include "wrapper/run/runstate.h"
#include "wrapper/texts/words.h"

namespace screen {

bool Screen::ProcessEvent(const events::Event& event) {
    if (gui::IsPress(event)) gui::keydown(event.code);
    return event.source == events::SOURCE_KEYBOARD;
}

// --- The begin and the end of a run ---

bool Screen::MayStart() {
    return wrapper::GetRunState() == wrapper::RunState::None && IsEndSeen() && !gui::EarlyKeys::IsTwice();
}

bool Screen::MayStop() {
    return wrapper::HasRunBegun() && !wrapper::HasJustLaunched();
}

using Clock = gui::EarlyKeys::Clock;
static constexpr auto whenUncovered = Clock::time_point::max();
static Clock::time_point endSeenAt;

void Screen::ShowEnd() {
    endSeenAt = focused && focused != this ? whenUncovered : Clock::now() + gui::EarlyKeys::unseen;
}

/// The screen that asks lies on top. If the end of a run is still covered, the run was one of a screen below,
/// and there is nothing to wait for.
bool Screen::IsEndSeen() {
    return endSeenAt == whenUncovered || Clock::now() >= endSeenAt;
}

void Screen::OnCovered() {
    if (!IsEndSeen()) endSeenAt = whenUncovered;
}

void Screen::OnTopMost() {
    if (Clock::now() < endSeenAt) ShowEnd();
}

// --- Layout ---

void Screen::CreateClientCanvas() {
    const graphic::Region client = gui::desktop::Client();
    CreateCanvas(client.x1, client.y1, client.Width(), client.Height(), true);
}

void Screen::FillBackground() {
    graphic::Painter painter(GetCanvas());
    painter.SetColor(graphic::color::graphBckg);
    painter.FillRectangle(0, 0, GetRegion().Width(), GetRegion().Height());
}

void Screen::createRegions(unsigned count, int height) {
    const int right = GetRegion().Width() - m_border - 1;
    int top = m_border;
    for (unsigned i = 0; i < count; i++) {
        m_regions.push_back({m_border, top, right, top + height - 1});
        top += height;
    }
    m_client = {m_border, top, right, GetRegion().Height() - m_border - 1};
}

// --- The flash disk ---

static bool isDiskComing() {
    try {
        storage::GetPath();
    } catch (const storage::ExceptionStorageWaiting&) {
        return true;
    } catch (const storage::ExceptionStorage&) {
        // Waiting doesn't help.
    }
    return false;
}

std::string Screen::GetStorage() {
    using namespace std::chrono_literals;
    for (;;) {
        try {
            return storage::GetPath();
        } catch (const storage::ExceptionStorageWaiting&) {
            const auto waited =
                gui::WaitFor(text::Common.WaitingForDisk, 15s, [] { return !isDiskComing(); });
            if (waited == gui::Waited::TooLong && storage::IsChecking()) continue;
            if (waited == gui::Waited::TooLong) gui::ShowError("flash error!!!", {storage::GetFailure()});
            if (waited != gui::Waited::Happened) throw;
        } catch (const storage::ExceptionStoragePc&) {
            gui::ShowError(text::Common.DisconnectUsbCable);
            if (POWEROFF) throw;
        } catch (const storage::ExceptionStorage&) {
            gui::ShowError("flash error!!!");
            throw;
        }
    }
}

bool Screen::prepareDirectory(const std::string& path) {
    if (kovra::create_dir_inoexist(nullptr, path)) return true;
    gui::ShowError(text::Common.ErrorWhileCreatingDirectory, {path, wrapper::GetSystemReason()});
    return false;
}

// --- Errors ---

void Screen::InterfaceError(kovra::Ret code) {
    gui::ShowError(wrapper::GetReason(code));
}

void Screen::InterfaceError(const std::string& text, kovra::Ret code) {
    gui::ShowError(text, {wrapper::GetReason(code)});
}

void Screen::InternalError(const std::string& text) {
    gui::ShowError(text, {text::RecorderError.InternalError});
}

}  // namespace screen
