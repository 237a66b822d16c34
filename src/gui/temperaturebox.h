#pragma once

#include <cfloat>

#include "gui/box.h"

namespace gui {

/// Shows what the external thermometer reads. F3 keeps the reading for the caller, F1 drops it.
class Temperaturebox : public Box {
public:
    Temperaturebox() { m_kind = Kind::Question; }  // a double press opens it and doesn't close it again

    bool ProcessEvent(const events::Event& event) override;
    void OnBegin() override;
    void OnEnd() override;
    void OnFocus() override;
    void OnRefresh() override;

    float m_temperature = FLT_MAX;  // in °C; FLT_MAX for none

    inline static bool isShown = false;

protected:
    Use GetUse(uint16_t code) const override;
};

}  // namespace gui
