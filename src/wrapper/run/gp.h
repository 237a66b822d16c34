#pragma once

#include "kovra/measure/graphproperties.h"

/// How a graph is drawn until the user changes it.
namespace wrapper::gp {

void SetDefaults(kovra::GraphProperties& properties);

}  // namespace wrapper::gp
