#include <tuple>
#include <type_traits>

#include "kovra/core/time.h"
#include "kovra/measure/datacelltypeparam.h"

namespace kovra {

namespace {

using enum DataType;

/// The one of the fields that lies in the record of the active kind; null when none does.
template <class T, class... Records>
const T* Find(const DataCellTypeParam& param, T Records::*... fields) {
    return DataCellTypeParam::WithRecord(
        param.GetActiveType(), [&]<class R>(R DataCellTypeParam::*record) -> const T* {
            if constexpr ((std::is_same_v<R, Records> || ...))
                return &(param.*record.*std::get<T R::*>(std::tuple(fields...)));
            else
                return nullptr;
        });
}

}  // namespace

const uint32_t* DataCellTypeParam::GetDurationAddr() const {
    return type == Density ? &density.density_duration : type == MinMax ? &minmax.minmax_duration : nullptr;
}

const DensityInterval* DataCellTypeParam::GetDensityIntervalAddr() const {
    return type == Density ? &density.density_interval : nullptr;
}

const uint32_t* DataCellTypeParam::GetBandsPerIntervalAddr() const {
    return type == Density ? &density.density_bands : nullptr;
}

const bool* DataCellTypeParam::GetFullSpecAddr() const {
    return Find(*this, &SpecParam::spec_fullSpec, &OrdSpecParam::ordspec_fullSpec);
}

const DetectTypes* DataCellTypeParam::GetDetectAddr() const {
    if (IsManualEntry()) return nullptr;
    return Find(*this, &StatParam::stat_detect, &EnvStatParam::estat_detect);
}

const Unit* DataCellTypeParam::GetUnitAddr() const {
    return Find(*this, &StatParam::stat_unit, &TimeParam::time_unit, &OrbitParam::orbit_unit,
                &SpecParam::spec_unit, &Spec2Param::spec2_unit, &SpeedParam::speed_unit,
                &DornParam::dorn_unit, &Dorn2Param::dorn2_unit, &OrdaParam::orda_unit, &ApsParam::aps_unit,
                &EnvStatParam::estat_unit, &EnvSpecParam::espec_unit, &EnvTimeParam::etime_unit,
                &DcParam::dc_unit, &GapsParam::gaps_unit, &SmaxParam::smax_unit, &OctParam::oct_unit,
                &SoundLevelParam::sound_unit, &EquivalentSoundLevelParam::eqsound_unit, &CepsParam::ceps_unit,
                &FOrbitParam::forbit_unit, &OrdSpecParam::ordspec_unit);
}

const bool* DataCellTypeParam::GetSpeedControledAddr() const {
    return Find(*this, &StatParam::stat_speedControled, &TimeParam::time_speedControled,
                &OrbitParam::orbit_speedControled, &SmaxParam::smax_speedControled);
}

const SpecAveragingTypes* DataCellTypeParam::GetSpecAvgTypeAddr() const {
    if (GetActiveType() == Smax) return nullptr;
    return Find(*this, &OrdaParam::orda_avgType, &ApsParam::aps_avgType, &EnvSpecParam::espec_avgType,
                &OctParam::oct_avgType, &SoundLevelParam::sound_avgType,
                &EquivalentSoundLevelParam::eqsound_avgType, &FOrbitParam::forbit_avgType,
                &OrdSpecParam::ordspec_avgType, &SmaxParam::smax_specAvgType);
}

const SpecAveragingTypesEx* DataCellTypeParam::GetSpecAvgTypeExAddr() const {
    return Find(*this, &SpecParam::spec_avgType);
}

const StatAveragingTypes* DataCellTypeParam::GetStatAvgTypeAddr() const {
    if (GetActiveType() == ComplexSmax) return nullptr;
    return Find(*this, &StatParam::stat_avgType, &SpeedParam::speed_avgType, &EnvStatParam::estat_avgType,
                &DcParam::dc_avgType, &SmaxParam::smax_statAvgType);
}

const uint32_t* DataCellTypeParam::GetAvgAddr() const {
    return Find(*this, &StatParam::stat_avg, &TimeParam::time_avg, &OrbitParam::orbit_avg,
                &SpecParam::spec_avg, &Spec2Param::spec2_avg, &SpeedParam::speed_avg, &OrdaParam::orda_avg,
                &ApsParam::aps_avg, &FrespParam::fresp_avg, &EnvStatParam::estat_avg,
                &EnvSpecParam::espec_avg, &DcParam::dc_avg, &GapsParam::gaps_avg, &SmaxParam::smax_avg,
                &OctParam::oct_avg, &SoundLevelParam::sound_avg, &EquivalentSoundLevelParam::eqsound_avg,
                &CepsParam::ceps_avg, &PhaseShiftParam::pshift_avg, &FOrbitParam::forbit_avg,
                &OrdSpecParam::ordspec_avg);
}

const int32_t* DataCellTypeParam::GetNsAddr() const {
    return Find(*this, &StatParam::stat_ns, &TimeParam::time_ns, &OrbitParam::orbit_ns, &DornParam::dorn_ns,
                &Dorn2Param::dorn2_ns, &EnvStatParam::estat_ns, &EnvTimeParam::etime_ns, &SmaxParam::smax_ns);
}

const int32_t* DataCellTypeParam::GetLinesAddr() const {
    return Find(*this, &SpecParam::spec_lines, &Spec2Param::spec2_lines, &FrespParam::fresp_lines,
                &EnvSpecParam::espec_lines, &CepsParam::ceps_lines, &OrdSpecParam::ordspec_lines);
}

const uint8_t* DataCellTypeParam::GetMca3ChAddr() const {
    return Find(*this, &McaParam::mca_threeChannels);
}

const uint8_t* DataCellTypeParam::GetChannel1Addr() const {
    if (type == Stat && IsManualEntry()) return nullptr;
    return Find(*this, &StatParam::stat_channel, &TimeParam::time_channel, &OrbitParam::orbit_channel1,
                &SpecParam::spec_channel, &Spec2Param::spec2_channel1, &SpeedParam::speed_channel,
                &DornParam::dorn_channel, &Dorn2Param::dorn2_channel1, &OrdaParam::orda_channel,
                &ApsParam::aps_channel, &FrespParam::fresp_channel1, &EnvStatParam::estat_channel,
                &EnvSpecParam::espec_channel, &EnvTimeParam::etime_channel, &DcParam::dc_channel,
                &GapsParam::gaps_channel1, &SmaxParam::smax_channel1, &BinaryParam::binary_channel,
                &OctParam::oct_channel, &SoundLevelParam::sound_channel,
                &EquivalentSoundLevelParam::eqsound_channel, &CepsParam::ceps_channel,
                &VeskoParam::vesko_channel, &PhaseShiftParam::pshift_channel1, &FOrbitParam::forbit_channel1,
                &OrdSpecParam::ordspec_channel, &McaParam::mca_channel1);
}

const uint8_t* DataCellTypeParam::GetChannel2Addr() const {
    const bool* fullSpec = GetFullSpecAddr();
    const uint8_t* threeChannels = GetMca3ChAddr();
    if ((fullSpec && !*fullSpec) || (threeChannels && !*threeChannels)) return nullptr;
    return Find(*this, &OrbitParam::orbit_channel2, &SpecParam::spec_channel2, &Spec2Param::spec2_channel2,
                &Dorn2Param::dorn2_channel2, &FrespParam::fresp_channel2, &GapsParam::gaps_channel2,
                &SmaxParam::smax_channel2, &PhaseShiftParam::pshift_channel2, &FOrbitParam::forbit_channel2,
                &OrdSpecParam::ordspec_channel2, &McaParam::mca_channel2);
}

const uint8_t* DataCellTypeParam::GetChannel3Addr() const {
    const uint8_t* threeChannels = GetMca3ChAddr();
    return threeChannels && *threeChannels ? &mca.mca_channel3 : nullptr;
}

const bool* DataCellTypeParam::GetTrueZoomAddr() const {
    return GetActiveType() == Spec && !spec.spec_fullSpec ? &spec.spec_trueZoom : nullptr;
}

const float* DataCellTypeParam::GetFreqCenterAddr() const {
    return Find(*this, &SpecParam::spec_freqCenter);
}

const float* DataCellTypeParam::GetHighpassAddr() const {
    return Find(*this, &StatParam::stat_highpass, &TimeParam::time_highpass, &OrbitParam::orbit_highpass,
                &SpecParam::spec_highpass, &Spec2Param::spec2_highpass, &SmaxParam::smax_highpass,
                &CepsParam::ceps_highpass);
}

const float* DataCellTypeParam::GetAccHighpassAddr() const {
    return Find(*this, &VeskoParam::vesko_accHighpass);
}

const float* DataCellTypeParam::GetVelHighpassAddr() const {
    return Find(*this, &VeskoParam::vesko_velHighpass);
}

const float* DataCellTypeParam::GetDornHighpassAddr() const {
    return Find(*this, &DornParam::dorn_highpass, &Dorn2Param::dorn2_highpass);
}

const float* DataCellTypeParam::GetPreEnvHighpassAddr() const {
    return Find(*this, &EnvStatParam::estat_preEnvHighpass, &EnvSpecParam::espec_preEnvHighpass,
                &EnvTimeParam::etime_preEnvHighpass);
}

const float* DataCellTypeParam::GetPostEnvHighpassAddr() const {
    return Find(*this, &EnvSpecParam::espec_postEnvHighpass);
}

const float* DataCellTypeParam::GetLowpassAddr() const {
    return Find(*this, &StatParam::stat_lowpass, &TimeParam::time_lowpass, &OrbitParam::orbit_lowpass,
                &SpecParam::spec_lowpass, &Spec2Param::spec2_lowpass, &FrespParam::fresp_lowpass,
                &SmaxParam::smax_lowpass, &CepsParam::ceps_lowpass, &OrdSpecParam::ordspec_lowpass);
}

const float* DataCellTypeParam::GetPreEnvLowpassAddr() const {
    return Find(*this, &EnvStatParam::estat_preEnvLowpass, &EnvSpecParam::espec_preEnvLowpass,
                &EnvTimeParam::etime_preEnvLowpass);
}

const float* DataCellTypeParam::GetPostEnvLowpassAddr() const {
    return Find(*this, &EnvSpecParam::espec_postEnvLowpass);
}

const uint8_t* DataCellTypeParam::GetOverlapAddr() const {
    return Find(*this, &SpecParam::spec_overlap, &Spec2Param::spec2_overlap, &FrespParam::fresp_overlap,
                &EnvSpecParam::espec_overlap, &CepsParam::ceps_overlap);
}

const SpecWindow* DataCellTypeParam::GetWindow1Addr() const {
    return Find(*this, &SpecParam::spec_window, &Spec2Param::spec2_window, &FrespParam::fresp_window1,
                &EnvSpecParam::espec_window, &CepsParam::ceps_window, &OrdSpecParam::ordspec_window);
}

const SpecWindows* DataCellTypeParam::GetWindow1TypeAddr() const {
    const SpecWindow* window = GetWindow1Addr();
    return window ? &window->type : nullptr;
}

const float* DataCellTypeParam::GetWindow1ShiftMsAddr() const {
    const SpecWindow* window = GetWindow1Addr();
    return window ? window->GetShiftMsAddr() : nullptr;
}

const float* DataCellTypeParam::GetWindow1LenMsAddr() const {
    const SpecWindow* window = GetWindow1Addr();
    return window ? window->GetLenMsAddr() : nullptr;
}

const SpecWindow* DataCellTypeParam::GetWindow2Addr() const {
    if (GetActiveType() == Spec && !spec.spec_fullSpec) return nullptr;
    return Find(*this, &SpecParam::spec_window2, &FrespParam::fresp_window2);
}

const SpecWindows* DataCellTypeParam::GetWindow2TypeAddr() const {
    const SpecWindow* window = GetWindow2Addr();
    return window ? &window->type : nullptr;
}

const float* DataCellTypeParam::GetWindow2ShiftMsAddr() const {
    const SpecWindow* window = GetWindow2Addr();
    return window ? window->GetShiftMsAddr() : nullptr;
}

const float* DataCellTypeParam::GetWindow2LenMsAddr() const {
    const SpecWindow* window = GetWindow2Addr();
    return window ? window->GetLenMsAddr() : nullptr;
}

const float* DataCellTypeParam::GetDornFsAddr() const {
    return Find(*this, &DornParam::dorn_fs, &Dorn2Param::dorn2_fs);
}

const OrdersParam* DataCellTypeParam::GetOrdersAddr() const {
    return Find(*this, &OrdaParam::orda_orders, &FOrbitParam::forbit_orders);
}

const FrespResult* DataCellTypeParam::GetFrespResultAddr() const {
    return Find(*this, &FrespParam::fresp_result);
}

const uint8_t* DataCellTypeParam::GetApsResolutionIndexAddr() const {
    return nullptr;
}

const double* DataCellTypeParam::GetPhaseShiftFreqAddr() const {
    return Find(*this, &ApsParam::aps_freq, &PhaseShiftParam::pshift_freq);
}

const OctResolutions* DataCellTypeParam::GetOctResolutionAddr() const {
    return Find(*this, &OctParam::oct_resolution);
}

const OctRanges* DataCellTypeParam::GetOctRangeAddr() const {
    return Find(*this, &OctParam::oct_range);
}

const OctWeightings* DataCellTypeParam::GetOctWeightingAddr() const {
    return Find(*this, &OctParam::oct_weighting, &SoundLevelParam::sound_weighting,
                &EquivalentSoundLevelParam::eqsound_weighting);
}

const int32_t* DataCellTypeParam::GetEqSoundLevelTimeAddr() const {
    return Find(*this, &EquivalentSoundLevelParam::eqsound_time);
}

const Autocorr* DataCellTypeParam::GetAutoCorrAddr() const {
    return nullptr;
}

const float* DataCellTypeParam::GetOrdsAddr() const {
    return Find(*this, &OrdSpecParam::ordspec_ords);
}

const float* DataCellTypeParam::GetOrderAddr() const {
    return Find(*this, &ApsParam::aps_order, &PhaseShiftParam::pshift_order);
}

const uint32_t* DataCellTypeParam::GetRevolutionsAddr() const {
    return Find(*this, &OrdaParam::orda_revolutions, &ApsParam::aps_revolutions,
                &PhaseShiftParam::pshift_revolutions);
}

const uint8_t* DataCellTypeParam::GetFormatAddr() const {
    return nullptr;
}

const DornDetectType* DataCellTypeParam::GetDornDetectAddr() const {
    return Find(*this, &DornParam::dorn_detect);
}

const uint16_t* DataCellTypeParam::GetNumPolePairsAddr() const {
    return Find(*this, &McaParam::mca_numPolePairs);
}

const uint16_t* DataCellTypeParam::GetNumRotorBarsAddr() const {
    return Find(*this, &McaParam::mca_numRotorBars);
}

const float* DataCellTypeParam::GetLineFreqAddr() const {
    return Find(*this, &McaParam::mca_lineFreq);
}

const float* DataCellTypeParam::GetSpeedFreqAddr() const {
    return Find(*this, &McaParam::mca_speedFreq);
}

const float* DataCellTypeParam::GetVelLimitCoefAddr() const {
    return Find(*this, &VeskoParam::vesko_velLimitCoef);
}

const float* DataCellTypeParam::GetAccLimitCoefAddr() const {
    return Find(*this, &VeskoParam::vesko_accLimitCoef);
}

uint32_t DataCellTypeParam::GetDurationSeconds() const {
    const uint32_t* duration = GetDurationAddr();
    return duration ? *duration : 0;
}

uint64_t DataCellTypeParam::GetDurationInterval() const {
    return uint64_t{GetDurationSeconds()} * INTERVAL_SEC;
}

const Unit& DataCellTypeParam::GetUnit() const {
    const Unit* unit = GetUnitAddr();
    return unit ? *unit : Unit::no_unit;
}

const Unit* DataCellTypeParam::GetXUnit() const {
    return type == Density ? GetUnitAddr() : nullptr;
}

const Unit* DataCellTypeParam::GetYUnit() const {
    return type == Density ? &Unit::percent : GetUnitAddr();
}

bool DataCellTypeParam::IsUnitHidden() const {
    const DetectTypes* detect = GetDetectAddr();
    return detect && (*detect == DetectTypes::Crest || *detect == DetectTypes::Kurtosis);
}

const Unit& DataCellTypeParam::GetValueUnit() const {
    return IsUnitHidden() ? Unit::no_unit : GetUnit();
}

const uint8_t* DataCellTypeParam::GetChannelAddr(int index) const {
    switch (index) {
        case 0:
            return GetChannel1Addr();
        case 1:
            return GetChannel2Addr();
        case 2:
            return GetChannel3Addr();
        default:
            return nullptr;
    }
}

void DataCellTypeParam::TakeSpecAvgType(const DataCellTypeParam* other) {
    if (const SpecAveragingTypes* plain = other->GetSpecAvgTypeAddr()) {
        const SpecAveragingTypesEx extended = toSpecAveragingTypesEx(*plain);
        SetSpecAvgType(plain);
        SetSpecAvgTypeEx(&extended);
    } else if (const SpecAveragingTypesEx* extended = other->GetSpecAvgTypeExAddr()) {
        const SpecAveragingTypes plain = toSpecAveragingTypes(*extended);
        SetSpecAvgType(&plain);
        SetSpecAvgTypeEx(extended);
    }
}

bool DataCellTypeParam::IsStatic() const {
    return GetStaticCnt() > 0 || IsOneOf(type, Vesko, Mca);
}

int DataCellTypeParam::GetStaticCnt() const {
    if (IsOneOf(type, Stat, Speed, EnvStat, Dc, Smax, SoundLevel, EquivalentSoundLevel, IrTemperature))
        return 1;
    if (IsOneOf(type, Aps, Gaps, Ultrasound, ComplexSmax)) return 2;
    return type == PhaseShift ? 3 : 0;
}

}  // namespace kovra
