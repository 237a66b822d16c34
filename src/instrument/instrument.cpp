#include "instrument/instrument.h"

#include <algorithm>

#include "instrument/configfile.h"
#include "utils/number.h"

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
    const auto hasDecimalComma = [&file](const auto& number) {
        const char* value = file.GetValue(number.first, number.second);
        return value && utils::HasDecimalComma(value);
    };
    return file.Read(path) && file.SharesSection(cfg) &&
           std::ranges::none_of(cfg.GetNumberKeys(), hasDecimalComma);
}

}  // namespace instrument
