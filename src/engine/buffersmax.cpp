#include "engine/buffersmax.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "base/exception.h"

namespace engine {

bool BufferSmax::Set(const Params& p) {
    if (!Check(p.blocks, true, true)) return false;
    m_params = p;
    m_sensors = {p.angle1, p.angle2};
    SetBlocks(p.blocks);
    m_samples1.SetLen(p.blocks.ns);
    m_samples2.SetLen(p.blocks.ns);
    m_average = mathm::AvgStat::create(p.blocks.series.avgs, p.averaging, kovra::DetectTypes::TrueZeroPeak);
    return true;
}

int BufferSmax::Store(int from, int count) {
    m_samples1.Write(m_params.blocks.in.signal->data + from, count, m_params.coef1);
    m_samples2.Write(m_params.blocks.in.signal2->data + from, count, m_params.coef2);
    return count;
}

int BufferSmax::Evaluate() {
    value = GetSmax();
    m_average->Process(value);
    return static_cast<int>(m_average->GetCount());
}

float BufferSmax::GetSmax() const {
    if (m_sensors.AreAtZero()) return std::numeric_limits<float>::infinity();
    if (!m_sensors.SeePlace()) throw base::ExceptionUnexpected();

    float greatest = 0;  // of the squared distances; infinite with the first missing sample
    for (int i = 0; i < m_samples1.Len(); ++i) {
        const auto [x, y] = m_sensors.GetPlace(m_samples1.Data()[i], m_samples2.Data()[i]);
        greatest = std::max(greatest, x * x + y * y);
    }
    return std::sqrt(greatest);
}

}  // namespace engine
