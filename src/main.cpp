#include <cstdio>
#include <unistd.h>

#include "base/application.h"
#include "base/paths.h"
#include "screen/program.h"
#ifdef ON_PC
#include <cstdlib>

#include "base/exception.h"
#include "pc/instrument.h"

/// A recording to measure, and its speed in 1/min, may be named.
static bool Play(device::SimBoard& board, int argc, char** argv) {
    if (argc < 2 || argv[1][0] == '-') return true;
    try {
        board.Play(std::make_unique<device::Recording>(argv[1], argc > 2 ? std::atof(argv[2]) / 60 : 0));
    } catch (const base::Exception& exception) {
        std::fprintf(stderr, "%s\n", exception.what());
        return false;
    }
    return true;
}
#endif

int main(int argc, char** argv) {
    if (!base::application::Init() || !base::paths::init()) return 1;
    {
#ifdef ON_PC
        pc::Instrument instrument;
        if (!Play(instrument.board, argc, argv)) return 1;
        screen::RunProgram(argc, argv, [&instrument] { instrument.Show(); });
#else
        screen::RunProgram(argc, argv);
#endif
    }
    std::fflush(nullptr);
    _exit(0);  // the display library aborts in its exit handlers
}
