#include "dialog/balancertrial.h"

#include "text/strings.h"
#include "wrapper/texts/captions.h"
#include "wrapper/texts/values.h"
#include "wrapper/texts/words.h"

namespace dialog {

void BalancerTrial::DoMenu() {
    wrapper::caption2str(text::Balancer.TrialWeight, 0, m_head.massUnit, m_caption);
    if (kovra::IsDefinedValue(m_recommended)) {
        m_note.Add("%s: ", text::Balancer.Recommended.c_str());
        wrapper::double2str(m_recommended, m_note);
        m_note.AddC(' ');
        wrapper::unit2str(m_head.massUnit, m_note);
    }
    Row(m_trial.amplitude, UserEntryTypes::UnsignedDecimal);

    m_position.caption(m_caption);
    m_position.value(m_trial.phase, m_value);
    wrapper::balangles2str(m_head.againstRotation, m_note);
    Row(m_trial.phase, UserEntryTypes::SignedDecimal, m_position.parse);
}

}  // namespace dialog
