#include "gui/keys.h"

#include "gui/hooks.h"
#include "gui/temperaturebox.h"

namespace gui {

void keydown(int code) {
    if (code == key::Lamp) hooks.toggleLamp();
    if (code == key::Thermometer && !Temperaturebox::isShown) Temperaturebox().DoModal();
}

}  // namespace gui
