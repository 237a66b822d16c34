#include "kovra/measure/graphproperties.h"

namespace kovra {

std::pair<Unit, Unit> GraphProperties::GetFrfUnits(FrfFormats format, const Unit& a, const Unit& b,
                                                   const GraphPropertiesGlobals& globals) {
    using Globals = GraphPropertiesGlobals;
    using Getter = Unit (Globals::*)() const;
    static constexpr Getter table[][2] = {
        {&Globals::U1, &Globals::U2}, {&Globals::U1, &Globals::U3}, {&Globals::U1, &Globals::U4},
        {&Globals::U2, &Globals::U1}, {&Globals::U3, &Globals::U1}, {&Globals::U4, &Globals::U1},
    };
    const size_t row = static_cast<uint32_t>(format) - 1;
    if (row >= std::size(table)) return {a, b};
    return {(globals.*table[row][0])(), (globals.*table[row][1])()};
}

}  // namespace kovra
