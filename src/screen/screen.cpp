#include "screen/screen.h"

#include <cerrno>
#include <cstring>

#include "graphic/painter.h"
#include "gui/desktop.h"
#include "gui/keys.h"
#include "gui/messagebox.h"
#include "kovra/core/Kovra_Filesystem.h"
#include "storage/storage.h"
#include "text/strings.h"
#include "wrapper/texts/words.h"

namespace screen {

using gui::Messagebox;
namespace color = graphic::color;

bool Screen::ProcessEvent(const events::Event& event) {
    if (gui::IsPress(event)) gui::keydown(event.code);
    return event.source == events::SOURCE_KEYBOARD;
}

// --- Layout ---

void Screen::CreateClientCanvas() {
    const graphic::Region client = gui::desktop::Client();
    CreateCanvas(client.x1, client.y1, client.Width(), client.Height(), true);
}

void Screen::FillBackground() {
    graphic::Painter painter(GetCanvas());
    painter.SetColor(color::graphBckg);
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

std::string Screen::GetStorage() {
    for (int patience = 15;;) {  // s; until then a disk is mounted, or it never is
        try {
            return storage::GetPath();
        } catch (const storage::ExceptionStorageWaiting&) {
            if (POWEROFF || patience-- == 0) throw;
            storage::WaitSecond();
        } catch (const storage::ExceptionStoragePc&) {
            Messagebox::Show(color::err, Messagebox::Ok, text::Common.DisconnectUsbCable);
            if (POWEROFF) throw;
        } catch (const storage::ExceptionStorage&) {
            Messagebox::Show(color::err, Messagebox::Ok, "flash error!!!");
            throw;
        }
    }
}

bool Screen::prepareDirectory(const std::string& path) {
    if (kovra::create_dir_inoexist(nullptr, path)) return true;
    const std::vector<std::string> details = {path, std::strerror(errno)};
    Messagebox::Show(color::err, Messagebox::Ok, "Error while creating directory", &details);
    return false;
}

// --- Errors ---

static std::string Describe(kovra::Ret code) {
    text::formaterex out(64);
    wrapper::interfaceerror2str(code, out);
    return out.Finish();
}

void Screen::InterfaceError(kovra::Ret code) {
    Messagebox::Show(color::err, Messagebox::Ok, Describe(code));
}

void Screen::InterfaceError(const std::string& text, kovra::Ret code) {
    Messagebox::Show2(color::err, Messagebox::Ok, text, Describe(code));
}

void Screen::InternalError(const std::string& text) {
    Messagebox::Show2(color::err, Messagebox::Ok, text, text::RecorderError.InternalError);
}

}  // namespace screen
