#include "instrument/instrument.h"

#include "instrument/configfile.h"

namespace instrument {

void init() {
    ReadConfig();
    InitSensors();
    InitGlobal();
    InitModules();
    WriteConfig();
}

}  // namespace instrument
