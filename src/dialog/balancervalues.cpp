#include "dialog/balancervalues.h"

#include "text/strings.h"
#include "wrapper/texts/captions.h"

namespace dialog {

void BalancerValues::DoMenu() {
    using enum UserEntryTypes;
    using text::Common;

    for (auto& [point, value] : m_values) {
        const int number = m_values.size() > 1 ? point + 1 : 0;
        wrapper::caption2str(Common.Amplitude, number, m_head.amplitudeUnit, m_head.GetValueType(),
                             m_caption);
        Row(value.amplitude, UnsignedDecimal);
        wrapper::caption2str(Common.Phase, number, "°", m_caption);
        Row(value.phase, SignedDecimal);
        wrapper::caption2str(Common.Speed, number, m_head.speedUnit, m_caption);
        Row(value.speed, UnsignedDecimal);
    }
    SelectMissing();
}

}  // namespace dialog
