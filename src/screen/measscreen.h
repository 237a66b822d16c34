#pragma once

#include "kovra/core/ret.h"
#include "screen/screen.h"

namespace screen {

/// A screen that measures by itself. F3 and Enter start a run and stop it; between two runs F1 leaves the
/// screen and F2 opens its menu. The destructor of a screen ends its run, since the engine writes into its
/// members.
class MeasScreen : public Screen {
public:
    bool ProcessEvent(const events::Event& event) override;
    void OnFocus() override;
    bool UseMenuTrigger() const override { return false; }  // these screens set the trigger themselves

protected:
    virtual bool CanStart() const { return true; }
    virtual void startMeas() = 0;
    virtual void refreshMeas() = 0;  // shows the results so far; called once more at the end
    /// Called when the engine has gone. The user already knows that a run was broken.
    virtual void EndMeas(bool isBroken) = 0;

    virtual bool IsRefreshTime(const events::Event& event) const;
    virtual void OnMenuUsed() {}
    virtual void ProcessKey(const events::Event& event);  // gets the keys that this class doesn't use

    /// Saves what the screen works on. After a failure this is tried again before the user leaves.
    virtual kovra::Ret SaveProject() { return kovra::Ret::NoError; }
    kovra::Ret m_saved = kovra::Ret::NoError;  // what the last try to save has answered

private:
    bool CanLeave();
    void ProcessTick();
};

}  // namespace screen
