#pragma once

#include <regex>

#include "base/instrument.h"

/// Logged lines about failed checks, made shorter: "ns > 0 in Set, engine/buffer".
inline Lines FailedChecks(Lines logged) {
    static const std::regex check(
        "3 ERROR (?:IN FUNCCALL (.*) ret = false .*|NULLPTR (.*) -) "
        "function: (\\w+) file: (\\S+) line: \\d+");
    for (std::string& line : logged)
        line = std::regex_replace(line, check, "$1$2 in $3, $4");
    return logged;
}
