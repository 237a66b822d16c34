#include "mathm/specwindow.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace mathm {
namespace {

using kovra::SpecWindows;

/// 1 from `start` to `start` + `count`, else 0.
void Transient(std::vector<float>& coefs, int start, int count) {
    for (int i = 0; i < static_cast<int>(coefs.size()); ++i)
        coefs[i] = i >= start && int64_t{i} - start <= count;
}

/// 0 before `start`, 1 there, and then each weight is the one before it times `decay`.
void Exponential(std::vector<float>& coefs, int start, double decay) {
    double weight = start < 0 ? std::pow(decay, -static_cast<double>(start)) : 1;
    for (int i = 0; i < static_cast<int>(coefs.size()); ++i) {
        coefs[i] = i < start ? 0 : static_cast<float>(weight);
        // Where the weights get too small for a float, the last one goes on.
        if (i >= start && static_cast<float>(weight * decay) > 0) weight *= decay;
    }
}

/// A sum of cosines over the block, symmetric to its middle.
void Cosines(std::vector<float>& coefs, std::initializer_list<double> factors) {
    const size_t last = coefs.size() - 1;
    const double step = 2 * std::numbers::pi / std::max<size_t>(last, 1);
    for (size_t i = 0; i <= last / 2; ++i) {
        double sum = 0;
        int k = 0;
        for (const double factor : factors)
            sum += factor * std::cos(step * i * k++);
        coefs[i] = coefs[last - i] = static_cast<float>(sum);
    }
}

}  // namespace

bool SpecWindow::Set(const kovra::SpecWindow& param, int length, int trig, double deltaT) {
    m_param = param;
    m_trig = trig;
    m_deltaT = deltaT;
    m_coefs.assign(std::max(length, 0), 1);
    if (length < 1) return false;

    const auto start = [&] { return kovra::SpecWindow::miliseconds2index(param.shift, deltaT, trig); };
    const auto count = [&] { return kovra::SpecWindow::miliseconds2index(param.length, deltaT, 0); };
    switch (param.type) {
        case SpecWindows::Rectangular:
            break;
        case SpecWindows::Transient:
            Transient(m_coefs, start(), count());
            break;
        case SpecWindows::Exponential:
            Exponential(m_coefs, start(), kovra::SpecWindow::GetExpWindowCoef(count()));
            break;
        case SpecWindows::FlatTop:
            Cosines(m_coefs, {1, -1.93, 1.29, -0.388, 0.0322});
            break;
        default:
            Cosines(m_coefs, {1, -1});  // Hanning
    }
    return true;
}

bool SpecWindow::IsEq(const kovra::SpecWindow& param, int length, int trig, double deltaT) const {
    return m_param == param && Len() == length && m_trig == trig && m_deltaT == deltaT;
}

bool SpecWindow::SetAsHanning(int length) {
    if (length >= 1 && Len() == length && m_param.type == SpecWindows::Hanning) return true;
    return Set({.type = SpecWindows::Hanning}, length, 0, 0);
}

bool SpecWindow::Process(const float* in, float* out, size_t length) const {
    if (length != m_coefs.size()) return false;
    for (size_t i = 0; i < length; ++i)
        out[i] = in[i] * m_coefs[i];
    return true;
}

}  // namespace mathm
