#include "gui/gallery.h"

#include <cstdio>
#include <fstream>
#include <gtest/gtest.h>
#include <sstream>

#include "base/paths.h"
#include "device/device.h"
#include "files.h"
#include "graphic/bmp.h"
#include "graphic/canvas.h"
#include "gui/desktop.h"
#include "gui/stage.h"
#include "gui/symbols.h"
#include "longertexts.h"
#include "storage/storage.h"
#include "text/stringmanager.h"

namespace {

/// As seen from the test program; without pictures the widgets do without.
constexpr const char* PICTURES = "../instrument/bin/pictures";

struct Entry {
    std::string name;
    Exhibit::Show show;
};

std::vector<Entry>& Exhibits() {
    static std::vector<Entry> all;
    return all;
}

void TakePicture(const std::string& name) {
    graphic::Bmp bmp;
    EXPECT_TRUE(graphic::dump(graphic::canvas::getprimary(), bmp));
    if (galleryFolder.empty()) return;
    std::ofstream file(galleryFolder + "/" + name + ".bmp", std::ios::binary);
    EXPECT_TRUE(graphic::save(file, bmp));
}

TEST(Gallery, Draws) {
    const TempFolder folder;
    device::setBatteryValues({{0, 70}});
    device::SetBattery(0x8000);
    storage::SetState(storage::STATE_READY);
    base::paths::picturedir = std::filesystem::read_symlink("/proc/self/exe").parent_path() / PICTURES;
    base::paths::battery = base::paths::picturedir + "/battery";
    text::_strmanager.RegisterSections();
    gui::symbols::init(1);

    for (const bool longer : {false, true}) {
        if (longer) LengthenTexts(folder);
        for (const bool light : {false, true}) {
            light ? graphic::color::setWhite() : graphic::color::setBlack();
            ASSERT_TRUE(gui::desktop::init());
            for (const Entry& entry : Exhibits()) {
                const std::string name = entry.name + (light ? "_light" : "_dark") + (longer ? "_long" : "");
                Stage::Run(entry.show, [&name] { TakePicture(name); });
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
