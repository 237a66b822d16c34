#include "kovra/measure/semaphorecalculator.h"

#include <cmath>

namespace kovra {

void SemaphoreCalculator::Init(const DataCellTypeParam* definition, const IsoSettings* iso) {
    m_borders.clear();
    if (!definition || !iso || !iso->UseAlarms() || !definition->IsoLimitsEnabled()) return;

    double k, q;
    if (!Unit::GetRelation(&Unit::mm_in_sec, &definition->stat.stat_unit, k, q)) return;
    k *= GetDetectTypeCoef(DetectTypes::Rms, definition->stat.stat_detect);
    for (double border : {iso->GetBorderAB(), iso->GetBorderBC(), iso->GetBorderCD()})
        m_borders.push_back(q + border * k);
}

void SemaphoreCalculator::Calculate(double value, SemaphoreValue& zone, float& border) const {
    border = 0;
    if (m_borders.empty()) return;

    zone = SemaphoreValue::A;
    for (double limit : m_borders) {
        if (!(std::abs(value) > limit)) break;
        zone = SemaphoreValue(static_cast<int32_t>(zone) + 1);
        border = static_cast<float>(limit);
    }
}

}  // namespace kovra
