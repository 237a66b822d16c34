#include "graphic/display.h"
#include "pictures.h"

int main(int argc, char** argv) {
    TakeGalleryFolder(argc, argv);
    return RunTestsWithDisplay(argc, argv);
}
