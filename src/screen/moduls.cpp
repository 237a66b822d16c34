#include "screen/moduls.h"

#include "screen/analyzer.h"
#include "screen/balancer1.h"
#include "screen/info.h"
#include "screen/recorder1.h"
#include "screen/stroboscope.h"
#include "screen/ultrasound.h"
#include "screen/vesko.h"
#include "text/strings.h"

namespace screen {

using instrument::Modules;

namespace {

template <class T, auto... arguments>
std::unique_ptr<Screen> Make() {
    return std::make_unique<T>(arguments...);
}

}  // namespace

const std::array<Modul, 9> moduls = {{
    {"meter", Modules::Meter, &text::Moduls.Meter, Make<Vesko, true>},
    {"vesko", Modules::Vesko, &text::Moduls.Vesko, Make<Vesko, false>},
    {"strobo", Modules::Strobo, &text::Moduls.Strobo, Make<Stroboscope>},
    {"analyzer", Modules::Analyzer, &text::Moduls.Analyzer, Make<Analyzer>},
    {"route", Modules::Route, &text::Moduls.Route, Make<Analyzer>},
    {"balancer", Modules::Balancer, &text::Moduls.Balancer, Make<Balancer1>},
    {"recorder", Modules::Recorder, &text::Moduls.Recorder, Make<Recorder1>},
    {"runup", Modules::Runup, &text::Moduls.Runup, Make<Analyzer>},
    {"ultrasound", Modules::Ultrasound, &text::Moduls.Ultrasound, Make<Ultrasound>},
}};

const Factory createInfo = Make<Info>;

}  // namespace screen
