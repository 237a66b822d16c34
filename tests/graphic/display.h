#pragma once

#include <cstdio>
#include <cstdlib>
#include <gtest/gtest.h>
#include <unistd.h>

#include "base/paths.h"
#include "graphic/canvas.h"
#include "graphic/fonts.h"

#ifdef __SANITIZE_ADDRESS__
#include <sanitizer/lsan_interface.h>

// The display library never frees some of its memory.
extern "C" const char* __lsan_default_suppressions() {
    return "leak:libdirectfb\nleak:libdirect-\nleak:libfusion\n";
}
extern "C" const char* __lsan_default_options() {
    return "print_suppressions=0";
}
#endif

/// The main of a test program that draws. The display is a piece of memory, 240 pixels wide and 320 high.
inline int RunTestsWithDisplay(int argc, char** argv) {
    testing::InitGoogleTest(&argc, argv);
    if (GTEST_FLAG_GET(list_tests)) return RUN_ALL_TESTS();

    setenv("DFBARGS", "system=dummy,mode=240x320,quiet", 1);
    base::paths::fontsdir = "/usr/share/fonts/truetype/dejavu";
    int result = 1;
    if (graphic::start(argc, argv) && graphic::canvas::createprimary() && graphic::fonts::init()) {
        result = RUN_ALL_TESTS();
    } else {
        std::fputs("The graphics do not start.\n", stderr);
    }
    graphic::fonts::close();
    graphic::canvas::releaseprimary();
    graphic::stop();
#ifdef __SANITIZE_ADDRESS__
    __lsan_do_leak_check();
#endif
    std::fflush(nullptr);
    _exit(result);  // the display library aborts in its exit handlers
}
