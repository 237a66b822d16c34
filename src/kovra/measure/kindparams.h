#pragma once

#include "kovra/core/unit.h"
#include "kovra/measure/recordsettings.h"
#include "kovra/measure/speclines.h"
#include "kovra/measure/upgrades.h"

// The parameters of the kinds that the instrument measures. Those of the others are in kindparamsex.h.
//
// Channels count from 0, frequencies are in Hz, overlaps in percent.
namespace kovra {

/// What the parameter records of all kinds share: the care for older programs, and comparing. Besides its
/// fields a record may list
///
///     auto Averages();        // its number of averages, and the byte that older programs keep it in
///     auto Resolution();      // its revolutions, and the index that older programs keep instead
///     auto Uncompared();      // fields without an effect, which no comparison looks at
///     auto Processing();      // fields that change the values, but not their sort
///     auto Channels();        // its inputs, which IsZebTolerable leaves out
///     auto Decisive() const;  // what results of one trend have in common; everything when it is missing
template <class R>
struct KindParam : Record<R> {
    void BeforeWrite() {
        if constexpr (requires(R & record) { record.Averages(); }) {
            auto [count, oldByte] = Self().Averages();
            oldByte = convertAvgTypeToByte(count);
        }
        if constexpr (requires(R & record) { record.Resolution(); }) {
            auto [revolutions, index] = Self().Resolution();
            index = GetResolutionIndexByRevs(revolutions);
        }
    }

    void AfterRead() {
        if constexpr (requires(R & record) { record.Averages(); }) {
            auto [count, oldByte] = Self().Averages();
            avgCheckObsoleteAfterDeser(count, oldByte);
        }
        if constexpr (requires(R & record) { record.Resolution(); }) {
            auto [revolutions, index] = Self().Resolution();
            revolutionsCheckObsoleteAfterDeser(revolutions, index);
            // Where the file has neither revolutions nor an index, the default holds.
            if (revolutions == 0) revolutions = std::get<0>(R().Resolution());
        }
    }

    /// The old byte of the averages counts, too: with several averages a new definition differs from itself
    /// read back. Whether results go together, IsTolerable tells.
    friend bool operator==(const R& a, const R& b) {
        return EqualBut(a, b, [](R&) { return std::tie(); });
    }

    /// Whether both are equal but for what Processing lists.
    bool IsDataTolerable(const R& other) const {
        return EqualBut(Self(), other, [](R& record) { return record.Processing(); });
    }

    /// Whether both are equal but for the channels.
    bool IsZebTolerable(const R& other) const requires requires(R& record) { record.Channels(); }
    {
        return EqualBut(Self(), other, [](R& record) { return record.Channels(); });
    }

    /// Whether results measured with either may stand in one trend.
    static bool IsTolerable(const R& a, const R& b) {
        if constexpr (requires { a.Decisive(); })
            return a == b || a.Decisive() == b.Decisive();
        else
            return a == b;
    }

    auto Uncompared() { return std::tie(); }
    auto Processing() { return std::tie(); }

protected:
    /// Compares all fields but those that `ignored` answers.
    template <class Ignored>
    static bool EqualBut(R a, R b, Ignored ignored) {
        R blank;
        for (R* record : {&a, &b}) {
            ignored(*record) = ignored(blank);
            record->Uncompared() = blank.Uncompared();
        }
        return a.EqualFields(b);
    }

private:
    R& Self() { return static_cast<R&>(*this); }
    const R& Self() const { return static_cast<const R&>(*this); }
};

/// The number of revolutions, which counts as 0 where an older program wrote none.
struct Revolutions {
    uint32_t& value;

    uint32_t Size() const { return 4; }
    bool Write(Serializer& out) const { return out.WriteItem(value); }
    bool Read(Deserializer& in) const {
        value = 0;
        return in.ReadItem(value);
    }
    friend bool operator==(const Revolutions& a, const Revolutions& b) { return a.value == b.value; }
};

/// Overall value.
struct StatParam : KindParam<StatParam> {
    static const StatParam def;

    DetectTypes stat_detect = DetectTypes::Rms;
    float stat_highpass = 10;
    float stat_lowpass = 1000;
    uint8_t stat_channel = 0;
    int32_t stat_ns = 4096;
    uint8_t stat_avgByte = 1;
    Unit stat_unit = Unit::mm_in_sec;
    bool stat_speedControled = false;
    uint32_t stat_deleted = 0;
    StatAveragingTypes stat_avgType = StatAveragingTypes::Linear;
    uint32_t stat_avg = 1;

    auto Fields() {
        return ListFields(stat_detect, stat_highpass, stat_lowpass, stat_channel, stat_ns, stat_avgByte,
                          stat_unit, stat_speedControled, Retired{stat_deleted}, stat_avgType, stat_avg);
    }
    auto Averages() { return std::tie(stat_avg, stat_avgByte); }
    auto Decisive() const { return std::tie(stat_detect, stat_lowpass, stat_unit, stat_speedControled); }
};
inline constexpr StatParam StatParam::def{};

/// Time waveform.
struct TimeParam : KindParam<TimeParam> {
    static const TimeParam def;

    float time_highpass = 10;
    float time_lowpass = 1000;
    uint8_t time_channel = 0;
    int32_t time_ns = 4096;
    uint8_t time_avgByte = 1;
    Unit time_unit = Unit::mm_in_sec;
    bool time_speedControled = false;
    uint32_t time_avg = 1;

    auto Fields() {
        return std::tie(time_highpass, time_lowpass, time_channel, time_ns, time_avgByte, time_unit,
                        time_speedControled, time_avg);
    }
    auto Averages() { return std::tie(time_avg, time_avgByte); }
    auto Decisive() const { return std::tie(time_lowpass, time_unit, time_speedControled); }
};
inline constexpr TimeParam TimeParam::def{};

struct OrbitParam : KindParam<OrbitParam> {
    static const OrbitParam def;

    float orbit_lowpass = 1000;
    uint8_t orbit_channel1 = 0;
    uint8_t orbit_channel2 = 1;
    int32_t orbit_ns = 4096;
    uint8_t orbit_avgByte = 1;
    Unit orbit_unit = Unit::micron;
    bool orbit_speedControled = false;
    float orbit_highpass = 0;  // 0 for none
    uint32_t orbit_avg = 1;

    auto Fields() {
        return std::tie(orbit_lowpass, orbit_channel1, orbit_channel2, orbit_ns, orbit_avgByte, orbit_unit,
                        orbit_speedControled, orbit_highpass, orbit_avg);
    }
    auto Averages() { return std::tie(orbit_avg, orbit_avgByte); }
    auto Decisive() const {
        return std::tie(orbit_lowpass, orbit_highpass, orbit_unit, orbit_speedControled);
    }
};
inline constexpr OrbitParam OrbitParam::def{};

/// Spectrum: of one channel, zoomed into a part of the band, or the full one of two channels.
struct SpecParam : KindParam<SpecParam> {
    static const SpecParam def;

    float spec_highpass = 10;
    float spec_lowpass = 1600;  // for a zoom, the width of its band
    uint8_t spec_channel = 0;
    int32_t spec_lines = 1600;
    uint8_t spec_avgByte = 1;
    uint8_t spec_overlap = 0;
    SpecWindow spec_window;
    Unit spec_unit = Unit::mm_in_sec;
    SpecAveragingTypesEx spec_avgType = SpecAveragingTypesEx::Linear;
    bool spec_trueZoom = false;  // without a meaning for a full spectrum
    float spec_freqCenter = 6400;
    bool spec_fullSpec = false;
    uint8_t spec_channel2 = 1;
    SpecWindow spec_window2;
    uint32_t spec_avg = 1;

    auto Fields() {
        return std::tie(spec_highpass, spec_lowpass, spec_channel, spec_lines, spec_avgByte, spec_overlap,
                        spec_window, spec_unit, spec_avgType, spec_trueZoom, spec_freqCenter, spec_fullSpec,
                        spec_channel2, spec_window2, spec_avg);
    }
    auto Averages() { return std::tie(spec_avg, spec_avgByte); }
    auto Processing() { return std::tie(spec_window); }
    auto Decisive() const {
        const bool zoom = spec_trueZoom && !spec_fullSpec;
        return std::tuple(spec_lowpass, spec_lines, spec_unit, spec_fullSpec, zoom,
                          zoom ? spec_freqCenter : 0);
    }

    // The band of the spectrum: its lowest and highest frequency, and for a zoom its centre, moved to where
    // the whole band can be measured.
    double GetRepairedCenterFreq() const;
    double GetF1() const;
    double GetF2() const;
    static double GetRepairedCenterFreq(bool zoom, double fmax, double center, int lines);
    static double GetF1(bool fullSpec, bool zoom, double fmax, double center, int lines);
    static double GetF2(bool fullSpec, bool zoom, double fmax, double center, int lines);
};
inline constexpr SpecParam SpecParam::def{};

struct SpeedParam : KindParam<SpeedParam> {
    static const SpeedParam def;
    static inline Unit unitOfNew = Unit::RPM;  // the user's choice, which DataCellTypeParam::SetType takes

    uint8_t speed_channel = 0;
    uint8_t speed_avgByte = 1;
    Unit speed_unit = Unit::RPM;
    uint32_t speed_deleted = 0;
    StatAveragingTypes speed_avgType = StatAveragingTypes::Linear;
    uint32_t speed_avg = 1;

    auto Fields() {
        return ListFields(speed_channel, speed_avgByte, speed_unit, Retired{speed_deleted}, speed_avgType,
                          speed_avg);
    }
    auto Averages() { return std::tie(speed_avg, speed_avgByte); }
    auto Decisive() const { return std::tie(speed_unit); }
};
inline constexpr SpeedParam SpeedParam::def{};

struct DornParam : KindParam<DornParam> {
    static const DornParam def;

    float dorn_highpass = 500;
    float dorn_fs = 1024;
    uint8_t dorn_channel = 0;
    int32_t dorn_ns = 4096;
    Unit dorn_unit = Unit::g;
    DornDetectType dorn_detect = DornDetectType::Rms;

    auto Fields() { return std::tie(dorn_highpass, dorn_fs, dorn_channel, dorn_ns, dorn_unit, dorn_detect); }
    auto Decisive() const { return std::tie(dorn_fs, dorn_unit); }
};
inline constexpr DornParam DornParam::def{};

/// Orders of the speed.
struct OrdaParam : KindParam<OrdaParam> {
    static const OrdaParam def;

    uint32_t orda_word = 3;
    uint8_t orda_channel = 0;
    uint8_t orda_avgByte = 1;
    OrdersParam orda_orders;
    Unit orda_unit = Unit::g;
    SpecAveragingTypes orda_avgType = SpecAveragingTypes::Linear;
    uint32_t orda_avg = 1;
    uint32_t orda_revolutions = 4;  // not used: a block has 4 revolutions, or 8 with the order 1/2

    auto Fields() {
        return std::tie(orda_word, orda_channel, orda_avgByte, orda_orders, orda_unit, orda_avgType, orda_avg,
                        orda_revolutions);
    }
    auto Averages() { return std::tie(orda_avg, orda_avgByte); }
    auto Uncompared() { return std::tie(orda_word); }
    auto Channels() { return std::tie(orda_channel); }
    auto Decisive() const { return std::tie(orda_orders, orda_unit); }
};
inline constexpr OrdaParam OrdaParam::def{};

/// Amplitude and phase at one order of the speed.
struct ApsParam : KindParam<ApsParam> {
    static const ApsParam def;

    uint32_t aps_word = 3;
    uint8_t aps_channel = 0;
    uint8_t aps_avgByte = 1;
    Unit aps_unit = Unit::g;
    uint8_t aps_resolutionIndex = 255;
    SpecAveragingTypes aps_avgType = SpecAveragingTypes::Linear;
    uint32_t aps_avg = 1;
    float aps_order = 1;
    uint32_t aps_revolutions = 4;  // revolutions in one block
    double aps_freq = 0;           // 0 follows the speed

    auto Fields() {
        return ListFields(aps_word, aps_channel, aps_avgByte, aps_unit, aps_resolutionIndex, aps_avgType,
                          aps_avg, aps_order, Revolutions{aps_revolutions}, aps_freq);
    }
    auto Averages() { return std::tie(aps_avg, aps_avgByte); }
    auto Resolution() { return std::tie(aps_revolutions, aps_resolutionIndex); }
    auto Uncompared() { return std::tie(aps_word, aps_resolutionIndex); }
    auto Channels() { return std::tie(aps_channel); }
    auto Decisive() const { return std::tie(aps_unit, aps_order, aps_freq); }
};
inline constexpr ApsParam ApsParam::def{};

/// Overall value of the envelope.
struct EnvStatParam : KindParam<EnvStatParam> {
    static const EnvStatParam def;

    DetectTypes estat_detect = DetectTypes::Rms;
    float estat_preEnvHighpass = 500;
    float estat_preEnvLowpass = 25600;
    uint8_t estat_channel = 0;
    int32_t estat_ns = 4096;
    Unit estat_unit = Unit::g;
    uint8_t estat_avgByte = 1;
    uint32_t estat_deleted = 0;
    StatAveragingTypes estat_avgType = StatAveragingTypes::Linear;
    uint32_t estat_avg = 1;

    auto Fields() {
        return ListFields(estat_detect, estat_preEnvHighpass, estat_preEnvLowpass, estat_channel, estat_ns,
                          estat_unit, estat_avgByte, Retired{estat_deleted}, estat_avgType, estat_avg);
    }
    auto Averages() { return std::tie(estat_avg, estat_avgByte); }
    auto Decisive() const { return std::tie(estat_detect, estat_preEnvLowpass, estat_unit); }
};
inline constexpr EnvStatParam EnvStatParam::def{};

/// Spectrum of the envelope.
struct EnvSpecParam : KindParam<EnvSpecParam> {
    static const EnvSpecParam def;

    float espec_preEnvHighpass = 500;
    float espec_preEnvLowpass = 25600;
    float espec_postEnvHighpass = 0;
    float espec_postEnvLowpass = 1600;
    uint8_t espec_channel = 0;
    int32_t espec_lines = 1600;
    SpecWindow espec_window;
    Unit espec_unit = Unit::g;
    uint8_t espec_avgByte = 1;
    uint8_t espec_overlap = 0;
    SpecAveragingTypes espec_avgType = SpecAveragingTypes::Linear;
    uint32_t espec_avg = 1;

    auto Fields() {
        return std::tie(espec_preEnvHighpass, espec_preEnvLowpass, espec_postEnvHighpass,
                        espec_postEnvLowpass, espec_channel, espec_lines, espec_window, espec_unit,
                        espec_avgByte, espec_overlap, espec_avgType, espec_avg);
    }
    auto Averages() { return std::tie(espec_avg, espec_avgByte); }
    auto Decisive() const {
        return std::tie(espec_preEnvLowpass, espec_postEnvLowpass, espec_lines, espec_unit);
    }
};
inline constexpr EnvSpecParam EnvSpecParam::def{};

/// Time waveform of the envelope.
struct EnvTimeParam : KindParam<EnvTimeParam> {
    static const EnvTimeParam def;

    float etime_preEnvHighpass = 500;
    float etime_preEnvLowpass = 25600;
    uint8_t etime_channel = 0;
    int32_t etime_ns = 4096;
    Unit etime_unit = Unit::g;

    auto Fields() {
        return std::tie(etime_preEnvHighpass, etime_preEnvLowpass, etime_channel, etime_ns, etime_unit);
    }
    auto Decisive() const { return std::tie(etime_preEnvLowpass, etime_unit); }
};
inline constexpr EnvTimeParam EnvTimeParam::def{};

/// DC value. Its channel is a DC input.
struct DcParam : KindParam<DcParam> {
    static const DcParam def;

    uint8_t dc_channel = 0;
    uint8_t dc_avgByte = 1;
    Unit dc_unit = Unit::mV;
    uint32_t dc_deleted = 0;
    StatAveragingTypes dc_avgType = StatAveragingTypes::Linear;
    uint32_t dc_avg = 1;

    auto Fields() {
        return ListFields(dc_channel, dc_avgByte, dc_unit, Retired{dc_deleted}, dc_avgType, dc_avg);
    }
    auto Averages() { return std::tie(dc_avg, dc_avgByte); }
    auto Decisive() const { return std::tie(dc_unit); }
};
inline constexpr DcParam DcParam::def{};

/// Centre line of a shaft. Its channels are DC inputs.
struct GapsParam : KindParam<GapsParam> {
    static const GapsParam def;

    uint8_t gaps_channel1 = 0;
    uint8_t gaps_channel2 = 1;
    uint8_t gaps_avgByte = 1;
    Unit gaps_unit = Unit::micron;
    uint32_t gaps_avg = 1;

    auto Fields() { return std::tie(gaps_channel1, gaps_channel2, gaps_avgByte, gaps_unit, gaps_avg); }
    auto Averages() { return std::tie(gaps_avg, gaps_avgByte); }
    auto Decisive() const { return std::tie(gaps_unit); }
};
inline constexpr GapsParam GapsParam::def{};

/// Largest deflection of a shaft, for DataType::Smax and ComplexSmax.
struct SmaxParam : KindParam<SmaxParam> {
    static const SmaxParam def;

    float smax_lowpass = 1000;
    uint8_t smax_channel1 = 0;
    uint8_t smax_channel2 = 1;
    int32_t smax_ns = 4096;
    uint8_t smax_avgByte = 1;
    Unit smax_unit = Unit::micron;
    bool smax_speedControled = false;
    uint32_t smax_deleted = 0;
    union {  // one number under three names; GCC allows reading another one than was written
        uint32_t smax_avgTypeMask = 0;
        StatAveragingTypes smax_statAvgType;
        SpecAveragingTypes smax_specAvgType;  // for ComplexSmax
    };
    float smax_highpass = 0;  // 0 for none
    uint32_t smax_avg = 1;

    auto Fields() {
        return ListFields(smax_lowpass, smax_channel1, smax_channel2, smax_ns, smax_avgByte, smax_unit,
                          smax_speedControled, Retired{smax_deleted}, smax_avgTypeMask, smax_highpass,
                          smax_avg);
    }
    auto Averages() { return std::tie(smax_avg, smax_avgByte); }
    auto Decisive() const { return std::tie(smax_lowpass, smax_highpass, smax_unit, smax_speedControled); }
};
inline constexpr SmaxParam SmaxParam::def{};

/// Condition diagnosis.
struct VeskoParam : KindParam<VeskoParam> {
    static const VeskoParam def;

    uint8_t vesko_channel = 0;
    Alarms vesko_alarms = Alarms::None;
    float vesko_velHighpass = 10;
    float vesko_velLimitCoef = 1;
    float vesko_accHighpass = 500;
    float vesko_accLimitCoef = 1;

    auto Fields() {
        return std::tie(vesko_channel, vesko_alarms, vesko_velHighpass, vesko_velLimitCoef, vesko_accHighpass,
                        vesko_accLimitCoef);
    }
};
inline constexpr VeskoParam VeskoParam::def{};

/// Phase between two channels.
struct PhaseShiftParam : KindParam<PhaseShiftParam> {
    static const PhaseShiftParam def;

    uint8_t pshift_channel1 = 0;
    uint8_t pshift_channel2 = 1;
    uint8_t pshift_avgByte = 0;
    uint8_t pshift_resolutionIndex = 0;
    double pshift_freq = 0;  // 0 follows the speed
    uint32_t pshift_avg = 1;
    float pshift_order = 1;           // without a meaning for a fixed frequency
    uint32_t pshift_revolutions = 4;  // revolutions in one block

    auto Fields() {
        return ListFields(pshift_channel1, pshift_channel2, pshift_avgByte, pshift_resolutionIndex,
                          pshift_freq, pshift_avg, pshift_order, Revolutions{pshift_revolutions});
    }
    auto Averages() { return std::tie(pshift_avg, pshift_avgByte); }
    auto Resolution() { return std::tie(pshift_revolutions, pshift_resolutionIndex); }
    auto Uncompared() { return std::tie(pshift_resolutionIndex); }
    auto Decisive() const { return std::tuple(pshift_freq, pshift_freq > 0 ? 0 : pshift_order); }

    bool IsDataTolerable(const PhaseShiftParam& other) const {
        return *this == other || (pshift_freq > 0 && EqualBut(*this, other, [](PhaseShiftParam& record) {
                                      return std::tie(record.pshift_order);
                                  }));
    }
};
inline constexpr PhaseShiftParam PhaseShiftParam::def{};

/// Raw recording.
struct RecordParam : KindParam<RecordParam> {
    static const RecordParam def;

    SignalSourceSettings signalSettings;
    RecordSettings recordSettings;

    auto Fields() { return std::tie(signalSettings, recordSettings); }
    auto Decisive() const { return std::tie(); }
};
inline constexpr RecordParam RecordParam::def{};

}  // namespace kovra
