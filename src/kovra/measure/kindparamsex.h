#pragma once

#include "kovra/measure/kindparams.h"

// The parameters of kinds that only other instruments measure, and those of densities and minima and maxima.
namespace kovra {

/// Spectra of two channels.
struct Spec2Param : KindParam<Spec2Param> {
    static const Spec2Param def;

    float spec2_highpass = 10;
    float spec2_lowpass = 6400;
    uint8_t spec2_channel1 = 0;
    uint8_t spec2_channel2 = 1;
    int32_t spec2_lines = 1600;
    uint8_t spec2_avgByte = 1;
    uint8_t spec2_overlap = 0;
    SpecWindow spec2_window;
    Unit spec2_unit = Unit::g;
    uint32_t spec2_avg = 1;

    auto Fields() {
        return std::tie(spec2_highpass, spec2_lowpass, spec2_channel1, spec2_channel2, spec2_lines,
                        spec2_avgByte, spec2_overlap, spec2_window, spec2_unit, spec2_avg);
    }
    auto Averages() { return std::tie(spec2_avg, spec2_avgByte); }
    auto Processing() { return std::tie(spec2_window); }
    auto Decisive() const { return std::tie(spec2_lowpass, spec2_lines, spec2_unit); }
};
inline constexpr Spec2Param Spec2Param::def{};

/// DORN of two channels.
struct Dorn2Param : KindParam<Dorn2Param> {
    static const Dorn2Param def;

    float dorn2_highpass = 500;
    float dorn2_fs = 1024;
    uint8_t dorn2_channel1 = 0;
    uint8_t dorn2_channel2 = 1;
    int32_t dorn2_ns = 4096;
    Unit dorn2_unit = Unit::g;

    auto Fields() {
        return std::tie(dorn2_highpass, dorn2_fs, dorn2_channel1, dorn2_channel2, dorn2_ns, dorn2_unit);
    }
    auto Decisive() const { return std::tie(dorn2_fs, dorn2_unit); }
};
inline constexpr Dorn2Param Dorn2Param::def{};

/// Frequency response.
struct FrespParam : KindParam<FrespParam> {
    static const FrespParam def;

    uint8_t fresp_channel1 = 0;  // the excitation
    uint8_t fresp_channel2 = 1;  // the response
    float fresp_lowpass = 800;
    int32_t fresp_lines = 800;
    uint8_t fresp_avgByte = 4;
    uint8_t fresp_overlap = 0;
    FrespResult fresp_result = FrespResult::H1;
    SpecWindow fresp_window1;
    SpecWindow fresp_window2;
    uint32_t fresp_avg = 1;

    auto Fields() {
        return std::tie(fresp_channel1, fresp_channel2, fresp_lowpass, fresp_lines, fresp_avgByte,
                        fresp_overlap, fresp_result, fresp_window1, fresp_window2, fresp_avg);
    }
    auto Averages() { return std::tie(fresp_avg, fresp_avgByte); }
    auto Processing() { return std::tie(fresp_window1, fresp_window2); }
    auto Channels() { return std::tie(fresp_channel1, fresp_channel2); }
    auto Decisive() const { return std::tie(fresp_lowpass, fresp_result, fresp_lines); }
};
inline constexpr FrespParam FrespParam::def{};

/// Binary input.
struct BinaryParam : KindParam<BinaryParam> {
    static const BinaryParam def;

    uint8_t binary_channel = 0;

    auto Fields() { return std::tie(binary_channel); }
    auto Decisive() const { return std::tie(); }
};
inline constexpr BinaryParam BinaryParam::def{};

int BandsPerOctave(OctResolutions resolution);

/// Octave spectrum.
struct OctParam : KindParam<OctParam> {
    static const OctParam def;

    uint8_t oct_channel = 0;
    OctResolutions oct_resolution = OctResolutions::One;
    OctRanges oct_range = OctRanges::Fs65536;
    OctWeightings oct_weighting = OctWeightings::None;
    SpecAveragingTypes oct_avgType = SpecAveragingTypes::Linear;
    uint8_t oct_avgByte = 1;
    Unit oct_unit = Unit::Pascal;
    uint32_t oct_avg = 1;

    auto Fields() {
        return ListFields(oct_channel, Clamped{oct_resolution, 3}, Clamped{oct_range, 2},
                          Clamped{oct_weighting, 4}, Clamped{oct_avgType, 2}, oct_avgByte, oct_unit, oct_avg);
    }
    auto Averages() { return std::tie(oct_avg, oct_avgByte); }
    auto Decisive() const { return std::tie(oct_resolution, oct_range, oct_unit); }

    int BandsPerOctave() const { return kovra::BandsPerOctave(oct_resolution); }
    int Fsc() const;
    int Octaves() const { return 11; }
    int GetMinSamplesInDecade() const { return 8; }
    int InputLen() const { return 8192; }
    double GetBaseTime() const { return static_cast<double>(InputLen()) / Fsc(); }
};
inline constexpr OctParam OctParam::def{};

struct SoundLevelParam : KindParam<SoundLevelParam> {
    static const SoundLevelParam def;

    uint8_t sound_channel = 0;
    OctResolutions sound_resolution = OctResolutions::One;
    OctRanges sound_range = OctRanges::Fs65536;  // has no effect
    OctWeightings sound_weighting = OctWeightings::None;
    SpecAveragingTypes sound_avgType = SpecAveragingTypes::Linear;
    uint8_t sound_avgByte = 1;
    Unit sound_unit = Unit::Pascal;
    uint32_t sound_avg = 1;

    auto Fields() {
        return ListFields(sound_channel, Clamped{sound_resolution, 3}, Clamped{sound_range, 2},
                          Clamped{sound_weighting, 4}, Clamped{sound_avgType, 2}, sound_avgByte, sound_unit,
                          sound_avg);
    }
    auto Averages() { return std::tie(sound_avg, sound_avgByte); }
    auto Uncompared() { return std::tie(sound_range); }
    auto Decisive() const { return std::tie(sound_unit); }

    int BandsPerOctave() const { return kovra::BandsPerOctave(sound_resolution); }
    int Fsc() const { return 65536; }
    int Octaves() const { return 11; }
    int GetMinSamplesInDecade() const { return 64; }
    int InputLen() const { return 65536; }
    double GetBaseTime() const { return 1; }
};
inline constexpr SoundLevelParam SoundLevelParam::def{};

struct EquivalentSoundLevelParam : KindParam<EquivalentSoundLevelParam> {
    static const EquivalentSoundLevelParam def;

    uint8_t eqsound_channel = 0;
    OctResolutions eqsound_resolution = OctResolutions::One;
    OctWeightings eqsound_weighting = OctWeightings::None;
    SpecAveragingTypes eqsound_avgType = SpecAveragingTypes::Linear;
    uint8_t eqsound_avgByte = 1;
    int32_t eqsound_time = 1;  // s
    Unit eqsound_unit = Unit::Pascal;
    uint32_t eqsound_avg = 1;

    auto Fields() {
        return ListFields(eqsound_channel, Clamped{eqsound_resolution, 3}, Clamped{eqsound_weighting, 4},
                          Clamped{eqsound_avgType, 2}, eqsound_avgByte, eqsound_time, eqsound_unit,
                          eqsound_avg);
    }
    auto Averages() { return std::tie(eqsound_avg, eqsound_avgByte); }
    auto Decisive() const { return std::tie(eqsound_unit); }

    int BandsPerOctave() const { return kovra::BandsPerOctave(eqsound_resolution); }
    int Fsc() const { return 65536; }
    int Octaves() const { return 11; }
    int GetMinSamplesInDecade() const { return Samples(64); }
    int InputLen() const { return Samples(Fsc()); }
    double GetBaseTime() const { return eqsound_time; }

private:
    int Samples(int perSecond) const;
};
inline constexpr EquivalentSoundLevelParam EquivalentSoundLevelParam::def{};

/// Cepstrum.
struct CepsParam : KindParam<CepsParam> {
    static const CepsParam def;

    float ceps_highpass = 10;
    float ceps_lowpass = 1600;
    uint8_t ceps_channel = 0;
    int32_t ceps_lines = 1600;
    uint8_t ceps_avgByte = 1;
    uint8_t ceps_overlap = 0;
    SpecWindow ceps_window;
    Unit ceps_unit = Unit::mm_in_sec;
    uint32_t ceps_avg = 1;

    auto Fields() {
        return std::tie(ceps_highpass, ceps_lowpass, ceps_channel, ceps_lines, ceps_avgByte, ceps_overlap,
                        ceps_window, ceps_unit, ceps_avg);
    }
    auto Averages() { return std::tie(ceps_avg, ceps_avgByte); }
    auto Processing() { return std::tie(ceps_window); }
    auto Decisive() const { return std::tie(ceps_lowpass, ceps_lines, ceps_unit); }
};
inline constexpr CepsParam CepsParam::def{};

/// Orbit of single orders.
struct FOrbitParam : KindParam<FOrbitParam> {
    static const FOrbitParam def;

    uint8_t forbit_channel1 = 0;
    uint8_t forbit_channel2 = 1;
    uint8_t forbit_avgByte = 1;
    OrdersParam forbit_orders;
    Unit forbit_unit = Unit::g;
    SpecAveragingTypes forbit_avgType = SpecAveragingTypes::Linear;
    uint32_t forbit_avg = 1;

    auto Fields() {
        return std::tie(forbit_channel1, forbit_channel2, forbit_avgByte, forbit_orders, forbit_unit,
                        forbit_avgType, forbit_avg);
    }
    auto Averages() { return std::tie(forbit_avg, forbit_avgByte); }
    auto Decisive() const { return std::tie(forbit_orders, forbit_unit); }
};
inline constexpr FOrbitParam FOrbitParam::def{};

/// Spectrum over the orders of the speed.
struct OrdSpecParam : KindParam<OrdSpecParam> {
    static const OrdSpecParam def;

    uint8_t ordspec_channel = 0;
    uint8_t ordspec_avgByte = 1;
    Unit ordspec_unit = Unit::g;
    SpecAveragingTypes ordspec_avgType = SpecAveragingTypes::Linear;
    int32_t ordspec_lines = 400;
    float ordspec_ords = 25;  // the highest order
    float ordspec_lowpass = 3200;
    bool ordspec_fullSpec = false;
    uint8_t ordspec_channel2 = 1;  // for the full spectrum
    uint32_t ordspec_avg = 1;
    SpecWindow ordspec_window;

    auto Fields() {
        return std::tie(ordspec_channel, ordspec_avgByte, ordspec_unit, ordspec_avgType, ordspec_lines,
                        ordspec_ords, ordspec_lowpass, ordspec_fullSpec, ordspec_channel2, ordspec_avg,
                        ordspec_window);
    }
    auto Averages() { return std::tie(ordspec_avg, ordspec_avgByte); }
    auto Decisive() const {
        return std::tie(ordspec_unit, ordspec_ords, ordspec_lines, ordspec_lowpass, ordspec_fullSpec);
    }
};
inline constexpr OrdSpecParam OrdSpecParam::def{};

struct ThermoParam : KindParam<ThermoParam> {
    static const ThermoParam def;

    auto Fields() { return std::tie(); }
    auto Decisive() const { return std::tie(); }
};
inline constexpr ThermoParam ThermoParam::def{};

struct ImageParam : KindParam<ImageParam> {
    static const ImageParam def;

    auto Fields() { return std::tie(); }
    auto Decisive() const { return std::tie(); }
};
inline constexpr ImageParam ImageParam::def{};

/// Current analysis of a motor.
struct McaParam : KindParam<McaParam> {
    static const McaParam def;

    uint8_t mca_threeChannels = 1;
    uint8_t mca_channel1 = 0;
    uint8_t mca_channel2 = 1;  // used with three channels only
    uint8_t mca_channel3 = 2;  // used with three channels only
    uint16_t mca_numPolePairs = 1;
    uint16_t mca_numRotorBars = 0;
    float mca_lineFreq = -1;   // 0 or less: measured
    float mca_speedFreq = -1;  // 0 or less: measured

    auto Fields() {
        return std::tie(mca_threeChannels, mca_channel1, mca_channel2, mca_channel3, mca_numPolePairs,
                        mca_numRotorBars, mca_lineFreq, mca_speedFreq);
    }
    auto Decisive() const { return std::tie(); }
};
inline constexpr McaParam McaParam::def{};

/// How often the values of another kind fell into which band.
struct DensityParam : KindParam<DensityParam> {
    static const DensityParam def;

    uint32_t density_duration = 3600;  // s
    DensityInterval density_interval = DensityInterval::Octave;
    uint32_t density_bands = 5;  // bands in each interval

    auto Fields() { return std::tie(density_duration, density_interval, density_bands); }
    auto Decisive() const { return std::tie(density_interval, density_bands); }
};
inline constexpr DensityParam DensityParam::def{};

/// The extremes of another kind's results.
struct MinMaxParam : KindParam<MinMaxParam> {
    static const MinMaxParam def;

    uint32_t minmax_duration = 3600;  // s

    auto Fields() { return std::tie(minmax_duration); }
    auto Decisive() const { return std::tie(); }
};
inline constexpr MinMaxParam MinMaxParam::def{};

}  // namespace kovra
