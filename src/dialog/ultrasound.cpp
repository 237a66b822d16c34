#include "dialog/ultrasound.h"

#include "wrapper/texts/texts.h"

namespace dialog {

void Ultrasound::DoMenu() {
    using enum instrument::UltrasoundParams;
    Row(ScaleMin, m_record.scaleMin, wrapper::int2str).Typed(UserEntryTypes::SignedInteger);
    Row(ScaleMax, m_record.scaleMax, wrapper::int2str).Typed(UserEntryTypes::SignedInteger);
}

}  // namespace dialog
