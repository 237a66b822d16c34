#pragma once

#include "kovra/measure/graphproperties.h"

namespace wrapper::gp {

void SetDefaults(kovra::GraphProperties& properties);

}  // namespace wrapper::gp
