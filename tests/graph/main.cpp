#include <cstring>

#include "graph/gallery.h"
#include "graphic/display.h"

int main(int argc, char** argv) {
    if (argc == 3 && std::strcmp(argv[1], "--gallery") == 0) {
        galleryFolder = argv[2];
        GTEST_FLAG_SET(filter, "Gallery.*");
    }
    return RunTestsWithDisplay(argc, argv);
}
