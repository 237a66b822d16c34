#include "base/brand.h"

#include "instrument.h"

namespace {

using namespace base;

class Brand : public Instrument {
protected:
    Brand() {
        brand::onColor = [this](uint8_t r, uint8_t, uint8_t) { red = r; };
        brand::init("");
    }
    ~Brand() override {
        brand::onColor = [](uint8_t, uint8_t, uint8_t) {};
        brand::init("");
    }

    int red = 0;
};

TEST_F(Brand, HasItsOwnAppearance) {
    const struct {
        std::string file, name, pictures, prefix, language;
        bool partner, hidesHad;
        int red;
    } cases[] = {
        {"ZU\n", "ZU", "_zu", "ZU", "/languagebrand/zu/english_zu.txt", true, false, 25},
        {" WMT rest", "WMT", "_wmt", "WMT", "/languagebrand/wmt/english_wmt.txt", true, true, 112},
        {"LumboEx", "LumboEx", "_lumboex", "", "", false, false, 25},
        {"zu", "zu", "", "", "", false, false, 25},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.file);
        folder.Write(paths::getBrand(), c.file);
        EXPECT_TRUE(brand::init());
        EXPECT_EQ(brand::getBrandName(), c.name);
        EXPECT_EQ(paths::picturedirBrand, c.pictures.empty() ? "" : paths::picturedir + c.pictures);
        EXPECT_EQ(brand::getSnPrefix(), c.prefix);
        EXPECT_EQ(brand::getBrandLangPath("english"), c.language.empty() ? "" : paths::bindir + c.language);
        EXPECT_EQ(brand::getBrandLangPath("../english"), "");
        EXPECT_EQ(brand::isWhiteMainScreenEnabled(), c.partner);
        EXPECT_EQ(brand::isRouteCreationEnabled(), !c.partner);
        EXPECT_EQ(brand::HideHad(), c.hidesHad);
        EXPECT_EQ(red, c.red);
    }
}

TEST_F(Brand, StaysWithoutAFile) {
    EXPECT_TRUE(brand::init());
    EXPECT_EQ(brand::getBrandName(), "");
    EXPECT_EQ(Logged().back(), "0 base::brand::init: lumbo");

    brand::init("WMT");
    EXPECT_TRUE(brand::init());
    EXPECT_EQ(brand::getBrandName(), "WMT");
    folder.Write(paths::getBrand(), "\n");
    EXPECT_TRUE(brand::init());
    EXPECT_EQ(brand::getBrandName(), "WMT");
}

}  // namespace
