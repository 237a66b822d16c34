#include "screen/program.h"

#include <cstdio>
#include <thread>
#include <unistd.h>

#include "base/application.h"
#include "base/brand.h"
#include "base/lg.h"
#include "base/paths.h"
#include "device/device.h"
#include "device/templog.h"
#include "events/events.h"
#include "graphic/canvas.h"
#include "graphic/fonts.h"
#include "graphic/painter.h"
#include "gui/blockingbox.h"
#include "gui/desktop.h"
#include "instrument/instrument.h"
#include "mathm/iircoefreader.h"
#include "mathm/neon.h"
#include "screen/connect.h"
#include "screen/importfiles.h"
#include "screen/main.h"
#include "screen/update.h"
#include "storage/storage.h"
#include "text/text.h"

namespace screen {

namespace {

void Log(const char* text) {
    base::lg::text(base::lg::trace, "%s", text);
}

/// Ends the process when a step of the start has failed. Threads may run already, so nothing is taken down.
void Need(bool done, const char* step, base::lg::Place place = {}) {
    if (done) return;
    base::lg::FailedCall(step, place);
    std::fflush(nullptr);
    _exit(1);
}

void StartScreen() {
    graphic::Picture picture;
    if (!picture.Load(base::paths::getPicture(base::paths::startScreenName))) return;
    const graphic::Rectangle display = graphic::Area(graphic::canvas::getprimary());
    picture.Shrink(display.w, display.h);
    graphic::Painter(graphic::canvas::getprimary()).DrawPicture(0, 0, picture);
    graphic::canvas::flipprimary();
}

void Start(int argc, char** argv, const std::function<void()>& onEvents) {
    Need(base::lg::start(base::lg::trace, base::paths::logdir), "base::lg::start()");
    Log("Log begin");
    base::lg::text(base::lg::trace, "Version: %s", base::application::getVersion());
    base::lg::text(base::lg::trace, "Built: %s %s", base::application::getBuiltDate(),
                   base::application::getBuiltTime());
    Connect();
    device::templog::start();
    Need(neon::init(), "neon::init()");
    base::brand::init();
    mathm::SetIirCoefPaths(base::paths::iirfilelp, base::paths::iirfilehp, base::paths::iirfilehpi,
                           base::paths::iirfilehpii);
    storage::Release();
    Need(events::start(), "events::start()");
    onEvents();

    Need(graphic::start(argc, argv), "graphic::start()");
    Need(graphic::canvas::createprimary(), "graphic::canvas::createprimary()");
    Log("main: initializing fonts");
    Need(graphic::fonts::init(), "graphic::fonts::init()");
    StartScreen();

    Need(text::init(), "text::init()");
    instrument::init();
    Need(device::Start(), "device::Start()");
    Log("main: initializing desktop");
    LoadBattery();  // an error is shown later, when the disk is there: it may bring another table
    Need(gui::desktop::init(), "gui::desktop::init()");
    Log("main: initializing storage");
    Need(storage::Init(), "storage::Init()");
    std::this_thread::sleep_for(startPause);
    Log("init complete");
}

void Stop() {
    const bool hasUpdate = !base::application::updatepath.empty();
    if (!hasUpdate) {
        gui::desktop::setfunc("", "", "");
        gui::Window::ToScreen();  // without the windows that were open
        gui::desktop::poweroffscreen();
        std::this_thread::sleep_for(endPause);
    }
    device::Stop();
    gui::Blockingbox::DestroyIcon();
    gui::desktop::close();
    graphic::fonts::close();
    graphic::canvas::releaseprimary();
    // Only an update needs the terminal back. The display library can crash when it is stopped: it doesn't
    // wait for its own thread.
    if (hasUpdate) graphic::stop();
    text::close();
    instrument::close();
    update();  // while the disk is still mounted
    storage::Stop();
    events::stop();
    device::templog::stop();
    Log("Log end");
    base::lg::stop();
}

}  // namespace

void RunProgram(int argc, char** argv, const std::function<void()>& onEvents) {
    Start(argc, argv, onEvents);
    Main().DoModal();
    Stop();
}

}  // namespace screen
