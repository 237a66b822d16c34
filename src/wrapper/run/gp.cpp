#include "wrapper/run/gp.h"

namespace wrapper::gp {

void SetDefaults(kovra::GraphProperties& properties) {
    properties = kovra::GraphProperties::def;
}

}  // namespace wrapper::gp
