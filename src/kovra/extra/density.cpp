#include "kovra/extra/density.h"

#include <cmath>
#include <limits>

namespace kovra {

uint64_t DensityHistogramTotal(const DensityHistogram& histogram) {
    uint64_t total = 0;
    for (const auto& [band, count] : histogram)
        total += count;
    return total;
}

bool DensityBands::Write(Serializer& out) const {
    return out.WriteItem(static_cast<uint32_t>(histogram.size())) &&
           std::all_of(histogram.begin(), histogram.end(), [&](const auto& band) {
               return out.WriteItem(band.first) && out.WriteItem(band.second);
           });
}

bool DensityBands::Read(Deserializer& in) const {
    histogram.clear();
    uint32_t size = 0;
    bool inside = true;
    if (!in.ReadItem(size)) return false;
    for (; size > 0; --size) {
        int32_t band = 0;
        uint32_t count = 0;
        if (!in.IsInside(inside)) return false;
        if (!inside) break;
        if (!in.ReadItem(band) || !in.ReadItem(count)) return false;
        histogram[band] = count;
    }
    return true;
}

uint64_t DensityContainer::Total() const {
    return zeros + DensityHistogramTotal(positive) + DensityHistogramTotal(negative);
}

void DensityContainer::Reset() {
    zeros = 0;
    positive.clear();
    negative.clear();
}

DensityCodec::DensityCodec(DensityInterval interval, uint32_t bands) {
    const double ratio = std::max(static_cast<uint32_t>(interval), 2u);
    m_step = std::log10(std::pow(ratio, 1.0 / std::max(bands, 1u)));
}

int32_t DensityCodec::ValueToBandIndex(double value) const {
    using Index = std::numeric_limits<int32_t>;
    return static_cast<int32_t>(
        std::clamp<double>(std::floor(std::log10(value) / m_step), Index::min(), Index::max()));
}

double DensityCodec::BandIndexToValue(int32_t band) const {
    return std::pow(10, band * m_step);
}

void DensityCalculator::AddValue(double value) {
    if (std::abs(value) < 1e-32)
        ++m_container.zeros;
    else if (value > 0)
        ++m_container.positive[m_codec.ValueToBandIndex(value)];
    else if (value < 0)
        ++m_container.negative[m_codec.ValueToBandIndex(-value)];
}

}  // namespace kovra
