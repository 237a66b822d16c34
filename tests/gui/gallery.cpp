#include "gui/gallery.h"

#include <gtest/gtest.h>

#include "base/paths.h"
#include "device/device.h"
#include "files.h"
#include "gui/stage.h"
#include "gui/symbols.h"
#include "instrument/global.h"
#include "longertexts.h"
#include "shipped.h"
#include "storage/storage.h"
#include "text/stringmanager.h"

namespace {

struct Entry {
    std::string name;
    Exhibit::Show show;
};

std::vector<Entry>& Exhibits() {
    static std::vector<Entry> all;
    return all;
}

void TakePicture(const std::string& exhibit, bool light, bool longer) {
    SavePicture(graphic::canvas::getprimary(),
                exhibit + (light ? "_light" : "_dark") + (longer ? "_long" : ""));
    if (!light && !longer) CompareScreen(exhibit);
}

TEST(Gallery, Draws) {
    const TempFolder folder;
    device::setBatteryValues({{0, 70}});
    device::SetBattery(0x8000);
    storage::SetState(storage::STATE_READY);
    base::paths::picturedir = Shipped("pictures");
    base::paths::battery = base::paths::picturedir + "/battery";
    text::_strmanager.RegisterSections();
    ASSERT_TRUE(text::_strmanager.Load(Shipped("language/eng.txt").c_str(), true));
    instrument::SetSpeedUnit();  // as when the program starts
    gui::symbols::init(1);

    for (const bool longer : {false, true}) {
        if (longer) LengthenTexts(folder);
        for (const bool light : {false, true}) {
            light ? graphic::color::setWhite() : graphic::color::setBlack();
            ASSERT_TRUE(gui::desktop::init());
            for (const Entry& entry : Exhibits()) {
                Stage::Run(entry.show, [&] { TakePicture(entry.name, light, longer); });
            }
            gui::desktop::close();
        }
    }
    text::_strmanager.SetDefaults();
    graphic::color::setBlack();
    device::setBatteryValues({});
    device::SetBattery(0xFFFF);
    storage::SetState(storage::STATE_START);
}

}  // namespace

Exhibit::Exhibit(std::string name, Show show) {
    Exhibits().push_back({std::move(name), std::move(show)});
}
