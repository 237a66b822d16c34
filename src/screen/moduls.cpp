#include "screen/moduls.h"

#include "screen/info.h"
#include "text/strings.h"

namespace screen {

using instrument::Modules;

const std::array<Modul, 9> moduls = {{
    {"meter", Modules::Meter, &text::Moduls.Meter, nullptr},
    {"vesko", Modules::Vesko, &text::Moduls.Vesko, nullptr},
    {"strobo", Modules::Strobo, &text::Moduls.Strobo, nullptr},
    {"analyzer", Modules::Analyzer, &text::Moduls.Analyzer, nullptr},
    {"route", Modules::Route, &text::Moduls.Route, nullptr},
    {"balancer", Modules::Balancer, &text::Moduls.Balancer, nullptr},
    {"recorder", Modules::Recorder, &text::Moduls.Recorder, nullptr},
    {"runup", Modules::Runup, &text::Moduls.Runup, nullptr},
    {"ultrasound", Modules::Ultrasound, &text::Moduls.Ultrasound, nullptr},
}};

const Factory createInfo = []() -> std::unique_ptr<Screen> { return std::make_unique<Info>(); };
const Factory createGame = nullptr;

}  // namespace screen
