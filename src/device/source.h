#pragma once

#include <array>
#include <cstdint>
#include <functional>
#include <string>
#include <vector>

namespace device {

/// What the simulated board measures. Times are in seconds since the board was made.
class Source {
public:
    struct Sample {
        std::array<float, 4> channels = {};  // mV
        bool mark = false;                   // the shaft's mark passed the tacho
    };

    virtual ~Source() = default;

    virtual double Speed(double now) const = 0;  // Hz

    /// Sampling begins, at a rate in Hz. The tacho comes `lead` samples before the channels.
    virtual void Begin(double now, int fs, int lead) = 0;
    virtual std::array<Sample, 8> Next() = 0;
};

/// Signals that formulas give. Their time begins with the sampling.
class Formula : public Source {
public:
    using Channels = std::function<std::array<double, 4>(double time)>;  // mV
    using Turns = std::function<double(double time)>;  // how often the shaft has turned; whole at its mark

    explicit Formula(
        Channels channels, Turns turns = [](double) { return 0.; })
        : m_channels(std::move(channels)), m_turns(std::move(turns)) {}

    double Speed(double now) const override;
    void Begin(double now, int fs, int lead) override;
    std::array<Sample, 8> Next() override;

private:
    const Channels m_channels;
    const Turns m_turns;
    double m_begin = 0;
    int m_fs = 1;
    int m_lead = 0;
    int64_t m_index = 0;  // number of the next sample
    double m_wholeTurns = 0;
};

/// A real machine, played again and again: a file of 32-bit floats, two channels in turn, in g, 65,536
/// samples a second. The sensors give 100 mV/g.
class Recording : public Source {
public:
    /// The shaft turned at `speed` Hz; for 0 there are no marks. Throws base::Exception when the file
    /// cannot be played.
    explicit Recording(const std::string& path, double speed = 0);

    double Speed(double) const override { return m_speed; }
    void Begin(double now, int fs, int lead) override;
    std::array<Sample, 8> Next() override;

private:
    const double m_speed;
    std::array<std::vector<float>, 2> m_recorded;  // mV
    std::array<std::vector<float>, 2> m_played;    // m_recorded at the rate of the board
    size_t m_position = 0;
    double m_turns = 0;
    double m_step = 0;  // turns from sample to sample
};

}  // namespace device
