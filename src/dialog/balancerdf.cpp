#include "dialog/balancerdf.h"

#include "text/strings.h"
#include "wrapper/texts/captions.h"
#include "wrapper/texts/words.h"

namespace dialog {

void BalancerDf::DoMenu() {
    using enum UserEntryTypes;
    using text::Balancer;

    const int points = static_cast<int>(m_factors.size());
    for (auto& [point, factor] : m_factors) {
        wrapper::dfcaption2str(Balancer.DFA, m_trialPlane, point, points, m_caption);
        Row(factor.amplitude, UnsignedDecimal);
        wrapper::dfcaption2str(Balancer.DFP, m_trialPlane, point, points, "°", m_caption);
        wrapper::balangles2str(m_head.againstRotation, m_note);
        Row(factor.phase, SignedDecimal);
    }
    SelectMissing();
}

}  // namespace dialog
