#pragma once

#include <string>

#include "engine/recorderreport.h"

namespace wrapper {

/// Why a recording failed. Not to be asked for Ok.
const std::string& recErrMsg(engine::RecorderStat status);

}  // namespace wrapper
