#pragma once

#include <vector>

#include "kovra/measure/datacelltypeparam.h"
#include "kovra/measure/isosettings.h"

namespace kovra {

/// The severity zones A to D of ISO 10816.
enum class SemaphoreValue : int32_t { A = 1, B = 2, C = 3, D = 4 };

/// Sorts the values of a data cell into the zones of its machine.
class SemaphoreCalculator {
public:
    /// Both may be null. Without a machine, or for a definition that the zones don't hold for, the calculator
    /// is inactive.
    void Init(const DataCellTypeParam* definition, const IsoSettings* iso);

    /// Answers the zone and the border below it, 0 for zone A. An inactive calculator leaves the zone alone.
    void Calculate(double value, SemaphoreValue& zone, float& border) const;

    /// The borders between the zones, in unit and detection of the data cell; none when inactive.
    const std::vector<double>& GetLimits() const { return m_borders; }

private:
    std::vector<double> m_borders;
};

}  // namespace kovra
