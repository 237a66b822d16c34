#pragma once

#include "kovra/measure/Kovra_GraphProperties.h"

namespace wrapper::gp {

void SetDefaults(kovra::GraphProperties& properties);

}  // namespace wrapper::gp
