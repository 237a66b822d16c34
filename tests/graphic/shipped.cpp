#include "shipped.h"

#include <gtest/gtest.h>

#include "graphic/picture.h"

namespace {

/// Every picture that the program loads by its name. The screens do without a missing one, so nobody else
/// would notice.
TEST(ShippedFiles, HoldAllPictures) {
    std::vector<std::string> names = {"StartScreen.bmp", "connected.png"};
    for (const char* module :
         {"meter", "vesko", "strobo", "analyzer", "route", "balancer", "recorder", "runup", "ultrasound"}) {
        for (const char* end : {".png", "_active.png"})
            names.push_back(std::string("icons/icon_") + module + end);
    }
    for (int level = 0; level <= 4; ++level)
        names.push_back("battery/battery_" + std::to_string(level) + ".png");
    for (const char* name :
         {"unbalance.bmp", "looseness.bmp", "misalignment.bmp", "other.bmp", "motor.bmp", "bearing.bmp",
          "thermo.bmp", "displ_rms.png", "displ_peak.png", "displ_peak2.png", "motor32.bmp", "bearing32.bmp"})
        names.push_back(std::string("vesko/") + name);
    for (const char* machine : {"01", "02"}) {
        for (const char* side : {"left", "right"}) {
            for (const char* run : {"init", "trial/plane1", "correction"}) {
                for (const char* frame : {"anim/200x200/2.png", "movie/200x200/8.png"})
                    names.push_back(std::string("balancer/") + machine + "/" + side + "/plane1/" + run + "/" +
                                    frame);
            }
        }
    }
    for (std::string& name : names)
        name = "pictures/" + name;

    for (const char* name :
         {"bosskey", "help", "skin/had/sprites", "skin/train/sprites", "skin/blocks/sprites"})
        names.push_back("had/" + std::string(name) + ".png");

    for (const std::string& name : names)
        EXPECT_TRUE(graphic::Picture().Load(Shipped(name))) << name;
}

TEST(ShippedFiles, HoldFontsLanguageAndFilters) {
    for (const char* name : {"fonts/DejaVuSans.ttf", "fonts/chn.ttf", "language/eng.txt", "iir/lp.txt",
                             "iir/hp.txt", "iir/ihp.txt", "iir/iihp.txt"}) {
        std::error_code error;
        EXPECT_GT(std::filesystem::file_size(Shipped(name), error), 100) << name;
        EXPECT_FALSE(error) << name;
    }
}

}  // namespace
