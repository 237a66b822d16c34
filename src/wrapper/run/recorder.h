#pragma once

#include <string>

#include "engine/recorderreport.h"

namespace wrapper {

/// Why a recording ended.
const std::string& recErrMsg(engine::RecorderStat status);

}  // namespace wrapper
