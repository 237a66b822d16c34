#include "graphic/display.h"

int main(int argc, char** argv) {
    return RunTestsWithDisplay(argc, argv);
}
