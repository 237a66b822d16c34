#include "device/source.h"

#include <algorithm>
#include <cmath>
#include <fstream>
#include <numbers>

#include "base/exception.h"
#include "mathm/fir.h"
#include "mathm/neon.h"

namespace device {

namespace {

constexpr int recordedRate = 65536;  // Hz
constexpr float sensitivity = 100;   // mV/g
constexpr int seam = 6400;           // samples

/// Joins the end of a signal to its beginning. What fades out and what fades in keep the same power together.
std::vector<float> MakeLoop(const std::vector<float>& signal) {
    std::vector<float> loop(signal.begin() + seam, signal.end());
    for (int i = 0; i < seam; ++i) {
        const double part = std::numbers::pi / 2 * i / seam;
        float& sample = loop[loop.size() - seam + i];
        sample = static_cast<float>(sample * std::cos(part) + signal[i] * std::sin(part));
    }
    return loop;
}

/// Changes the rate of a signal, with the filters that the engine does it with.
std::vector<float> Resample(const std::vector<float>& signal, int fs) {
    if (fs == recordedRate) return signal;
    const int length = static_cast<int>(signal.size());
    std::vector<float> out(static_cast<int64_t>(length) * fs / recordedRate);
    const auto run = [&](auto filter, int factor) {
        filter.Set(mathm::GetFirTaps(factor), factor, length);
        filter.Process(signal.data(), out.data());  // fills the filter's memory with the end of the loop
        filter.Process(signal.data(), out.data());
    };
    if (fs > recordedRate)
        run(neon::FirInterpolator(), fs / recordedRate);
    else
        run(neon::FirDecimator(), recordedRate / fs);
    return out;
}

}  // namespace

double Formula::Speed(double now) const {
    constexpr double span = 0.1;  // s
    const double time = std::max(now - m_begin, span);
    return (m_turns(time) - m_turns(time - span)) / span;
}

void Formula::Begin(double now, int fs, int lead) {
    m_begin = now;
    m_fs = fs;
    m_lead = lead;
    m_index = 0;
    m_wholeTurns = std::floor(m_turns(static_cast<double>(lead) / fs));
}

std::array<Source::Sample, 8> Formula::Next() {
    std::array<Sample, 8> samples;
    for (Sample& sample : samples) {
        const std::array<double, 4> values = m_channels(static_cast<double>(m_index) / m_fs);
        for (size_t i = 0; i < values.size(); ++i)
            sample.channels[i] = static_cast<float>(values[i]);
        const double turns = std::floor(m_turns(static_cast<double>(m_index + m_lead) / m_fs));
        sample.mark = turns > m_wholeTurns;
        m_wholeTurns = turns;
        ++m_index;
    }
    return samples;
}

Recording::Recording(const std::string& path, double speed) : m_speed(speed) {
    std::ifstream file(path, std::ios::binary);
    float sample[2];
    while (file.read(reinterpret_cast<char*>(sample), sizeof sample)) {
        for (size_t i = 0; i < m_recorded.size(); ++i)
            m_recorded[i].push_back(sample[i] * sensitivity);
    }
    // The filters that change the rate need a length that is a multiple of their factor.
    const size_t length = m_recorded[0].size() / 8 * 8;
    if (length < 4 * seam) throw base::Exception("no recording of a machine: " + path);
    for (std::vector<float>& signal : m_recorded) {
        signal.resize(length);
        signal = MakeLoop(signal);
    }
}

void Recording::Begin(double, int fs, int) {
    for (size_t i = 0; i < m_recorded.size(); ++i)
        m_played[i] = Resample(m_recorded[i], fs);
    m_position = 0;
    m_turns = 0;
    m_step = m_speed / fs;
}

std::array<Source::Sample, 8> Recording::Next() {
    std::array<Sample, 8> samples;
    for (Sample& sample : samples) {
        for (size_t i = 0; i < m_played.size(); ++i)
            sample.channels[i] = m_played[i][m_position];
        if (++m_position == m_played[0].size()) m_position = 0;
        m_turns += m_step;
        sample.mark = m_turns >= 1;
        if (sample.mark) m_turns -= 1;
    }
    return samples;
}

}  // namespace device
