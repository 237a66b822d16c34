#pragma once

#include <map>

#include "kovra/core/fields.h"
#include "kovra/measure/enums.h"

// How often values of each size occur, counted in logarithmic bands.
namespace kovra {

/// The number of values in each band.
using DensityHistogram = std::map<int32_t, uint32_t>;

uint64_t DensityHistogramTotal(const DensityHistogram& histogram);

/// A histogram in a file: the number of bands, and the index and count of each.
struct DensityBands {
    DensityHistogram& histogram;

    uint32_t Size() const { return static_cast<uint32_t>(4 + 8 * histogram.size()); }
    bool Write(Serializer& out) const;
    bool Read(Deserializer& in) const;
};

struct DensityContainer : Record<DensityContainer> {
    static const DensityContainer def;

    DensityInterval interval = DensityInterval::Octave;
    uint32_t bands = 5;  // bands per interval
    uint32_t zeros = 0;
    DensityHistogram positive;
    DensityHistogram negative;  // counts negative values by their magnitude

    auto Fields() {
        return ListFields(interval, bands, zeros, DensityBands{positive}, DensityBands{negative});
    }

    uint64_t Total() const;
    void Reset();
    static constexpr uint32_t GetSharedMemoryAllocLen(uint32_t n) { return 800 * n + 24; }
};
inline const DensityContainer DensityContainer::def{};

/// Translates between positive values and their bands.
class DensityCodec {
public:
    DensityCodec() = default;
    DensityCodec(DensityInterval interval, uint32_t bands);
    explicit DensityCodec(const DensityContainer& container)
        : DensityCodec(container.interval, container.bands) {}

    int32_t ValueToBandIndex(double value) const;
    double BandIndexToValue(int32_t band) const;  // the lower edge of the band

private:
    double m_step = 0;  // the width of a band in decades
};

/// Counts values into a container.
class DensityCalculator {
public:
    explicit DensityCalculator(DensityContainer& container) : m_container(container), m_codec(container) {}

    void AddValue(double value);

private:
    DensityContainer& m_container;
    DensityCodec m_codec;
};

}  // namespace kovra
