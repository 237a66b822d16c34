#include "gui/keys.h"

#include "device/device.h"
#include "gui/temperaturebox.h"

namespace gui {

void keydown(int code) {
    if (code == key::Lamp) device::Light();
    if (code == key::Thermometer && !Temperaturebox::isShown) Temperaturebox().DoModal();
}

}  // namespace gui
