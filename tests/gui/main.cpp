#include "graphic/display.h"
#include "gui/gallery.h"

int main(int argc, char** argv) {
    TakeGalleryFolder(argc, argv);
    return RunTestsWithDisplay(argc, argv);
}
