#include <cstdio>
#include <cstdlib>
#include <unistd.h>

#include "base/application.h"
#include "base/paths.h"
#include "screen/program.h"
#ifdef ON_PC
#include "base/exception.h"
#include "pc/instrument.h"

/// The command line may name a recording to measure, and its speed in 1/min. What begins with "-" is for the
/// display library.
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
#else
#include "base/directory.h"
#include "storage/storage.h"

/// What the program needs of the system around it.
static void Prepare() {
    base::directory::create(storage::pathmnt);
    // Without these the display library looks for a window system, and crashes on a kernel without terminals.
    // Left to itself it opens the next free terminal, where the system starts a login that hangs up the
    // program; nobody takes the twelfth.
    const auto exists = [](const char* path) { return access(path, F_OK) == 0; };
    setenv("DFBARGS",
           exists("/dev/tty12")  ? "system=fbdev,vt-num=12"
           : exists("/dev/tty0") ? "system=fbdev"
                                 : "system=fbdev,no-vt",
           0);
}
#endif

int main(int argc, char** argv) {
    base::application::builtDate = __DATE__;
    base::application::builtTime = __TIME__;
    if (!base::application::Init() || !base::paths::init()) return 1;
    {
#ifdef ON_PC
        pc::Instrument instrument;
        if (!Play(instrument.board, argc, argv)) return 1;
        screen::RunProgram(argc, argv, [&instrument] { instrument.Show(); });
#else
        Prepare();
        screen::RunProgram(argc, argv);
#endif
    }
    std::fflush(nullptr);
    _exit(0);  // the display library aborts in its exit handlers
}
