#include "dialog/strobo.h"

#include "wrapper/run/checks.h"
#include "wrapper/texts/texts.h"

namespace dialog {

void Strobo::DoMenu() {
    using enum instrument::StroboSources;
    Row(instrument::StroboParams::Source, m_record.source, wrapper::strobosource2str).Choices({User, Tacho});
}

bool Strobo::Check(Lines& errors) const {
    return wrapper::CheckStrobo(m_record, errors);
}

void Strobo::Repair() {
    instrument::RepairStrobo(m_record);
}

}  // namespace dialog
