#pragma once

#include <cstring>
#include <functional>
#include <gtest/gtest.h>
#include <string>

/// A picture of the widgets. Each is drawn in both themes, in English and with words half as long again. With
/// `test_gui --gallery <folder>`, or `test_dialog`, the pictures are written there, for people to look at.
struct Exhibit {
    using Show = std::function<void()>;

    /// `show` runs a window over a screen. The picture is taken when it has got the keys of
    /// Press().
    Exhibit(std::string name, Show show);
};

inline std::string galleryFolder;  // empty for none

/// For the main of a test program that has exhibits.
inline void TakeGalleryFolder(int argc, char** argv) {
    if (argc != 3 || std::strcmp(argv[1], "--gallery") != 0) return;
    galleryFolder = argv[2];
    GTEST_FLAG_SET(filter, "Gallery.*");
}
