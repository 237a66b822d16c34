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

bool StoreAgain() {
    WriteConfig();
    return IsStored();
}

bool IsConfig(const std::string& path) {
    base::Config file;
    return file.Read(path) && file.SharesSection(cfg);
}

}  // namespace instrument
