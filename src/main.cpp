#include <cstdio>
#include <unistd.h>

#include "base/application.h"
#include "base/paths.h"
#include "screen/program.h"
#ifdef ON_PC
#include "pc/instrument.h"
#endif

int main(int argc, char** argv) {
    if (!base::application::Init() || !base::paths::init()) return 1;
    {
#ifdef ON_PC
        pc::Instrument instrument;
        screen::RunProgram(argc, argv, [&instrument] { instrument.Show(); });
#else
        screen::RunProgram(argc, argv);
#endif
    }
    std::fflush(nullptr);
    _exit(0);  // the display library aborts in its exit handlers
}
