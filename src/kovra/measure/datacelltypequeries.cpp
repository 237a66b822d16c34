#include <algorithm>
#include <cmath>
#include <span>

#include "kovra/measure/datacelltypeparam.h"

namespace kovra {

namespace {

using enum DataType;
using Param = DataCellTypeParam;

constexpr float usualBand = 25600;  // Hz; the highest frequency at the usual rate
constexpr int speedControledLenMax = 819200;

constexpr float menu_fmin[] = {0, 1, 2, 10};
constexpr float menu_fmin_integration[] = {1, 2, 10};
constexpr float menu_fmin_dorn[] = {500};
constexpr float menu_env_fmin[] = {500, 5000};
constexpr float menu_fmax_fast[] = {90000, 25600, 12800, 6400, 3200, 1600, 1000, 800, 400, 200, 100, 50, 25};
constexpr float menu_env_fmax[] = {90000, 25600, 16000};

bool IsSet(const bool* flag) {
    return flag && *flag;
}

/// The quotient, or `otherwise` when it isn't above 0 and finite: a damaged definition may hold any numbers.
double Divide(double a, double b, double otherwise) {
    const double quotient = a / b;
    return quotient > 0 && std::isfinite(quotient) ? quotient : otherwise;
}

/// The rate that a band needs; `otherwise` where no input reaches so far.
int GetRate(double band, int otherwise) {
    return band <= Limits::def.lopassMax ? GetFscByBand(static_cast<float>(band)) : otherwise;
}

/// The edges of the band that the inputs must deliver, null for a kind without one.
const float* GetLowerEdge(const Param& param) {
    if (const float* edge = param.GetHighpassAddr()) return edge;
    if (const float* edge = param.GetDornHighpassAddr()) return edge;
    return param.GetPreEnvHighpassAddr();
}
const float* GetUpperEdge(const Param& param) {
    const float* edge = param.GetLowpassAddr();
    return edge ? edge : param.GetPreEnvLowpassAddr();
}

bool HasFastBand(const Param& param) {
    return IsOneOf(param.GetActiveType(), Stat, Time, Orbit, Spec, Fresp, Smax, ComplexSmax) &&
           *param.GetLowpassAddr() > usualBand;
}

/// The distance of a spectrum's lines in Hz, 0 when there is none. At the fast rate it follows from the rate
/// and the number of samples, not from the band and the lines that were asked for.
double GetLineDistance(const Param& param) {
    const int lines = *param.GetLinesAddr();
    if (HasFastBand(param)) return Divide(param.GetFsFromRow(), GetSpecInputBufLen(lines), 0);
    const float* envelopeEnd = param.GetPostEnvLowpassAddr();
    return Divide(envelopeEnd ? *envelopeEnd : *param.GetLowpassAddr(), lines, 0);
}

std::vector<uint8_t> ListChannels(const Param& param) {
    std::vector<uint8_t> channels;
    for (int i = 0; const uint8_t* channel = param.GetChannelAddr(i); ++i)
        channels.push_back(*channel);
    return channels;
}

/// The number of an input of a recording, of which each bank has four.
uint8_t GetInput(uint32_t bank, uint32_t index) {
    return static_cast<uint8_t>(4 * bank + index);
}

std::vector<uint8_t> ListUsed(const uint8_t (&used)[4], uint32_t bank) {
    std::vector<uint8_t> channels;
    for (uint32_t i = 0; i < std::size(used); ++i) {
        if (used[i]) channels.push_back(GetInput(bank, i));
    }
    return channels;
}

void Insert(const std::vector<uint8_t>& from, std::set<uint8_t>& to) {
    to.insert(from.begin(), from.end());
}

void Offer(std::span<const float> menu, const float*& values, uint32_t& count) {
    values = menu.data();
    count = static_cast<uint32_t>(menu.size());
}

/// Whether the detection follows from the RMS value, so that severity can be judged by it.
bool HasRmsDetect(const Param& param) {
    const DetectTypes* detect = param.GetDetectAddr();
    return detect && (*detect == DetectTypes::Rms || *detect == DetectTypes::ScaledZeroPeak ||
                      *detect == DetectTypes::ScaledPeakPeak);
}

}  // namespace

int DataCellTypeParam::GetFsFromRow() const {
    switch (GetActiveType()) {
        case Spec:
            return GetRate(spec.GetF2(), usualFs);
        case Oct:
            return oct.Fsc();
        case DataType::Record:
            return GetBandByFsc(GetCheckFs()) ? GetCheckFs() : usualFs;
        case Ultrasound:
            return fastFs;
        case OrdSpec:
            return 0;
        default:
            const float* edge = GetUpperEdge(*this);
            return edge ? GetRate(*edge, usualFs) : usualFs;
    }
}

int DataCellTypeParam::GetMinimalFsc() const {
    const DataType kind = GetActiveType();
    if (IsOneOf(kind, Speed, Dc, Gaps)) return 0;
    if (IsOneOf(kind, Orda, Aps, PhaseShift, FOrbit)) return 1024;
    if (IsOneOf(kind, Dorn, Dorn2)) return std::max(GetCheckFs(), GetRate(2 * *GetDornHighpassAddr(), 0));
    return kind == OrdSpec ? GetRate(ordspec.ordspec_lowpass, usualFs) : GetFsFromRow();
}

int DataCellTypeParam::GetCheckFs() const {
    const DataType kind = GetActiveType();
    if (kind == Spec) return GetRate(IsTrueZoom() ? spec.spec_lowpass / 2 : spec.spec_lowpass, 0);
    if (kind == EnvSpec) return GetRate(espec.espec_postEnvLowpass, 0);
    if (kind == DataType::Record) return static_cast<int>(record.signalSettings.fs);
    if (const float* rate = GetDornFsAddr())
        return *rate > 0 ? static_cast<int>(std::min<float>(*rate, fastFs)) : 0;
    return IsOneOf(kind, Stat, Time, Orbit, Spec2, Fresp, EnvStat, EnvTime, Smax, Oct, SoundLevel,
                   EquivalentSoundLevel, Ceps, Vesko, Ultrasound, Mca, ComplexSmax)
               ? GetFsFromRow()
               : 0;
}

bool DataCellTypeParam::IsSpeedFscBetter() const {
    return IsSpeedControled() || IsOneOf(GetActiveType(), Speed, Dorn, Dorn2, Orda, Aps, EnvStat, EnvSpec,
                                         EnvTime, Dc, Gaps, Vesko, PhaseShift, FOrbit, OrdSpec, Mca);
}

float DataCellTypeParam::GetFilterF1() const {
    const float* edge = GetLowerEdge(*this);
    return edge && !IsTrueZoom() ? *edge : 0;
}

float DataCellTypeParam::GetFilterF2() const {
    const float* edge = GetUpperEdge(*this);
    if (edge && !IsTrueZoom()) return *edge;
    const int rate = GetDornFsAddr() ? GetCheckFs() : GetFsFromRow();
    float band = 0;
    GetFscAndBandByFsc(&rate, &band, nullptr);
    return band;
}

double DataCellTypeParam::GetDeltaT() const {
    const int rate = GetCheckFs();
    return Divide(1, rate > 0 ? rate : GetFsFromRow(), 1);
}

double DataCellTypeParam::GetDeltaX() const {
    const DataType kind = GetActiveType();
    if (IsOneOf(kind, Spec, Spec2, Fresp, EnvSpec)) {
        const double distance = GetLineDistance(*this);
        return distance > 0 ? distance : 1;
    }
    if (IsOneOf(kind, Dorn, Dorn2)) return Divide(1, *GetDornFsAddr(), 1);
    if (kind == OrdSpec) return 1.0 / GetApsL0();
    return IsOneOf(kind, Time, Orbit, EnvTime, Ceps, DataType::Record) ? GetDeltaT() : 1;
}

double DataCellTypeParam::GetX1() const {
    if (IsOrdSpec()) return IsFullSpec() ? -ordspec.ordspec_ords : 0;
    return GetActiveType() == Spec ? spec.GetF1() : 0;
}

int DataCellTypeParam::GetApsL0() const {
    return IsOrdSpec() ? GetApsSpeedLineByOrds(ordspec.ordspec_lines, ordspec.ordspec_ords) : 0;
}

bool DataCellTypeParam::IsFast() const {
    if (IsManualEntry()) return false;
    if (IsEnvelope()) return *GetPreEnvLowpassAddr() > usualBand;
    if (GetActiveType() == DataType::Record) return record.signalSettings.fs > usualFs;
    return GetActiveType() == Ultrasound || HasFastBand(*this);
}

bool DataCellTypeParam::CanBeFast() const {
    if (IsManualEntry() || IsFastTolerable() || IsOneOf(GetActiveType(), Dorn, Dorn2)) return true;
    if (GetActiveType() == DataType::Record) return record.signalSettings.fs == fastFs;
    return !IsTrueZoom() && HasFastBand(*this);
}

bool DataCellTypeParam::CanBeFast(uint8_t channel, bool anyChannel) const {
    const DataType kind = GetActiveType();
    if (kind == EnvTime) return IsFast() && (anyChannel || channel == etime.etime_channel);
    if (anyChannel || IsManualEntry() || !CanBeFast()) return CanBeFast();
    if (IsOneOf(kind, Stat, Time, Spec)) return channel == *GetChannel1Addr();
    if (kind != DataType::Record) return !HasFastBand(*this);

    const SignalSourceSettings& signal = record.signalSettings;
    const RecordSettings& settings = record.recordSettings;
    return signal.GetUsedAcCnt() < 2 && channel < std::size(signal.acUsed) && signal.acUsed[channel] &&
           (settings.trigger != RXC_RecorderTrigger::Amplitude || settings.triggerChannel == channel);
}

bool DataCellTypeParam::IsFastTolerable() const {
    return IsOneOf(GetActiveType(), Speed, Dc, Gaps, Binary, Ultrasound);
}

int DataCellTypeParam::GetSpeedControledAllocLen(const Limits& limits) const {
    const int32_t* count = GetNsAddr();
    if (!IsOneOf(GetActiveType(), Time, Orbit) || !IsSpeedControled() || *count <= 0) return 1;
    return GetSpeedControledAllocLen(*count, GetFsFromRow(), limits);
}

int DataCellTypeParam::GetSpeedControledAllocLen(int count, int rate, const Limits&) {
    return static_cast<int>(std::clamp<int64_t>(int64_t{count} * rate * 2, 0, speedControledLenMax));
}

int DataCellTypeParam::GetOutDataLen() const {
    const DataType kind = GetActiveType();
    if (type == Density) return 1;
    if (IsOneOf(kind, Time, Orbit) && IsSpeedControled()) return GetSpeedControledAllocLen(Limits::def);
    if (IsOneOf(kind, Time, Orbit, Dorn, Dorn2, EnvTime)) return std::max(*GetNsAddr(), 0);
    if (kind == Oct) return oct.Octaves() * oct.BandsPerOctave();
    if (IsOneOf(kind, Orda, FOrbit)) return 11;  // the orders 1/2 and 1 to 10

    const int32_t* lines = GetLinesAddr();
    if (!lines) return 1;
    const int half = GetSpecInputBufLen(*lines) / 2;
    if (kind == Ceps) return half;
    const double count = HasFastBand(*this) ? *GetLowpassAddr() / GetLineDistance(*this) : *lines;
    const int usable = static_cast<int>(std::clamp(count, 0.0, half - 1.0));
    return (IsFullSpec() ? 2 * usable : usable) + 1;
}

double DataCellTypeParam::GetBaseTime() const {
    if (IsManualEntry() || IsSpeedControled()) return 0;
    if (const int32_t* count = GetNsAddr())
        return Divide(*count, GetDornFsAddr() ? *GetDornFsAddr() : GetFsFromRow(), 0);
    switch (GetActiveType()) {
        case Spec:
        case Spec2:
        case Fresp:
        case EnvSpec:
        case Ceps:
            return Divide(1, GetLineDistance(*this), 0);
        case Oct:
            return oct.GetBaseTime();
        case SoundLevel:
            return sound.GetBaseTime();
        case EquivalentSoundLevel:
            return std::max(eqsound.GetBaseTime(), 0.0);
        default:
            return 0;
    }
}

double DataCellTypeParam::GetSecondAvgTime(TrigEnum trigger) const {
    return (100 - GetUsedOverlap(trigger)) * GetBaseTime() / 100;
}

double DataCellTypeParam::GetTotalTime(TrigEnum trigger) const {
    const uint32_t* count = GetAvgAddr();
    return GetBaseTime() + (count && *count ? *count - 1 : 0) * GetSecondAvgTime(trigger);
}

uint8_t DataCellTypeParam::GetUsedOverlap(TrigEnum trigger) const {
    const uint8_t* overlap = GetOverlapAddr();
    return overlap && IsOverlapEnabled(trigger) ? std::min<uint8_t>(*overlap, 100) : 0;
}

bool DataCellTypeParam::IsOverlapEnabled(TrigEnum trigger) const {
    return !IsTimeSynchro() && !waitTrigBetweenAvgs(trigger);
}

bool DataCellTypeParam::IsTimeSynchro() const {
    return GetActiveType() == Spec && !IsTrueZoom() && isTimeSynchro(spec.spec_avgType);
}

SpecAveragingTypes DataCellTypeParam::GetUsedSpecAvgType() const {
    if (GetActiveType() == Spec) return toSpecAveragingTypes(spec.spec_avgType);
    const SpecAveragingTypes* type = GetSpecAvgTypeAddr();
    return type ? *type : SpecAveragingTypes(3);
}

bool DataCellTypeParam::IsAvgUsed() const {
    if (IsOneOf(GetActiveType(), Time, Orbit) && IsSpeedControled()) return false;
    return GetAvgAddr() && !IsManualEntry();
}

bool DataCellTypeParam::IsAveragged() const {
    return type == MinMax || (IsAvgUsed() && *GetAvgAddr() > 1);
}

bool DataCellTypeParam::NeedsTachoIfAveraged() const {
    return IsOneOf(GetActiveType(), Time, Orbit) || IsTimeSynchro();
}

bool DataCellTypeParam::IsNegAveragingSupported() const {
    return IsOneOf(GetActiveType(), Spec, EnvSpec);
}

double DataCellTypeParam::GetSpecWindowEnergyCoef() const {
    const SpecWindow* window = GetWindow1Addr();
    return window ? window->GetSpecWindowCoef() : 1;
}

bool DataCellTypeParam::IsTurnOffCodecHighpassNeeded() const {
    const float* edge = GetLowerEdge(*this);
    return edge && *edge == 0 && !(GetActiveType() == Spec && spec.spec_trueZoom);
}

bool DataCellTypeParam::GetNsEquivalent(int& samples) const {
    if (GetNs(samples)) return true;
    const int32_t* lines = GetLinesAddr();
    int equivalent = 0;
    if (!lines || !GetSpecLenByLines(*lines, nullptr, &equivalent)) return false;
    samples = equivalent;
    return true;
}

bool DataCellTypeParam::SetNsEquivalent(const DataCellTypeParam& other) {
    int samples = 0;
    return other.GetNsEquivalent(samples) && SetNs(&samples);
}

bool DataCellTypeParam::SetLinesEquivalent(const DataCellTypeParam& other) {
    if (const int32_t* lines = other.GetLinesAddr()) return SetLines(lines);
    const int32_t* samples = other.GetNsAddr();
    if (!samples) return false;
    int lines = 0;
    GetSpecLenBySamples(*samples, &lines, nullptr);  // the most lines for too many samples
    return SetLines(&lines);
}

float DataCellTypeParam::GetMinOrder() const {
    const OrdersParam* orders = GetOrdersAddr();
    if (orders && orders->half) return 0.5f;
    const float* order = GetOrderAddr();
    return order && !IsPhaseShiftFreqUser() ? *order : 1;
}

uint32_t DataCellTypeParam::GetRepairedRevolutions() const {
    const uint32_t* revolutions = GetRevolutionsAddr();
    if (!revolutions) return 0;
    const float order = GetMinOrder();
    return CalcApsLine(*revolutions, order) > 3 ? *revolutions : GetRevolutionsByOrder(order);
}

int DataCellTypeParam::GetChCnt() const {
    if (GetActiveType() == Mca) return 3;
    if (GetActiveType() == Ultrasound) return 1;
    return static_cast<int>(ListChannels(*this).size());
}

std::vector<uint8_t> DataCellTypeParam::GetAcChannels() const {
    if (type == Ultrasound) return {0};
    if (type != DataType::Record) return IsAc() ? ListChannels(*this) : std::vector<uint8_t>();

    const SignalSourceSettings& signal = record.signalSettings;
    std::vector<uint8_t> channels = ListUsed(signal.acUsed, signal.bank);
    if (record.recordSettings.trigger == RXC_RecorderTrigger::Amplitude)
        channels.push_back(GetInput(signal.bank, record.recordSettings.triggerChannel));
    return channels;
}

std::vector<uint8_t> DataCellTypeParam::GetDcChannels() const {
    if (type == DataType::Record) return ListUsed(record.signalSettings.dcUsed, record.signalSettings.bank);
    return IsDc() ? ListChannels(*this) : std::vector<uint8_t>();
}

std::vector<uint8_t> DataCellTypeParam::GetTachoChannels() const {
    return IsSpeed() ? ListChannels(*this) : std::vector<uint8_t>();
}

void DataCellTypeParam::GetAcChannels(std::set<uint8_t>& channels) const {
    Insert(GetAcChannels(), channels);
}

void DataCellTypeParam::GetDcChannels(std::set<uint8_t>& channels) const {
    Insert(GetDcChannels(), channels);
}

void DataCellTypeParam::GetTachoChannels(std::set<uint8_t>& channels) const {
    Insert(GetTachoChannels(), channels);
}

void DataCellTypeParam::GetUsedAcChannels(std::vector<uint8_t>& channels) const {
    channels.clear();
    if (type == DataType::Record) {
        const RecordSettings& settings = record.recordSettings;
        for (uint8_t i = 0; i < std::size(record.signalSettings.acUsed); ++i) {
            if (record.signalSettings.acUsed[i] ||
                (settings.trigger == RXC_RecorderTrigger::Amplitude && settings.triggerChannel == i))
                channels.push_back(i);
        }
    } else if (IsAc()) {
        for (const uint8_t* channel : {GetChannel1Addr(), GetChannel2Addr()}) {
            if (channel) channels.push_back(*channel);
        }
    }
}

bool DataCellTypeParam::IsRelayAble() const {
    return IsOneOf(type, Stat, Speed, EnvStat, Dc, Smax, Binary, SoundLevel, EquivalentSoundLevel);
}

bool DataCellTypeParam::IsGapsSaver() const {
    return IsOneOf(type, Time, Orbit, FOrbit);
}

bool DataCellTypeParam::IsSpeedControled() const {
    return IsSet(GetSpeedControledAddr());
}

bool DataCellTypeParam::IsTrueZoom() const {
    return IsSet(GetTrueZoomAddr());
}

bool DataCellTypeParam::IsEnvelope() const {
    return IsOneOf(GetActiveType(), EnvStat, EnvSpec, EnvTime);
}

bool DataCellTypeParam::IsFullSpec() const {
    return IsSet(GetFullSpecAddr());
}

bool DataCellTypeParam::IsSpeedTachoNeeded() const {
    return GetActiveType() == Mca && mca.mca_speedFreq <= 0;
}

bool DataCellTypeParam::IsLineDetectNeeded() const {
    return GetActiveType() == Mca && mca.mca_lineFreq <= 0;
}

bool DataCellTypeParam::IsPhaseShiftFreqUser() const {
    const double* frequency = GetPhaseShiftFreqAddr();
    return frequency && *frequency > 0;
}

bool DataCellTypeParam::NeedsSensorAngles() const {
    return IsFullSpec() || IsOneOf(GetActiveType(), Orbit, Gaps, Smax, FOrbit, ComplexSmax);
}

bool DataCellTypeParam::NeedsTacho() const {
    return IsOneOf(GetActiveType(), Orda, FOrbit, OrdSpec) ||
           (IsOneOf(GetActiveType(), Aps, PhaseShift) && !IsPhaseShiftFreqUser());
}

bool DataCellTypeParam::IsUserUnitAllowed() const {
    return !IsSpeed() && !IsEnvelope();
}

bool DataCellTypeParam::IsUserHipassAllowed() const {
    return GetLowerEdge(*this) && GetActiveType() != Spec2;
}

bool DataCellTypeParam::IsUserLopassAllowed() const {
    return !IsOneOf(GetActiveType(), Spec, Spec2, Fresp, Ceps, OrdSpec);
}

bool DataCellTypeParam::IsOctWeightingAllowed() const {
    if (GetActiveType() == Oct) return oct.oct_range == OctRanges::Fs65536;
    return IsOneOf(GetActiveType(), SoundLevel, EquivalentSoundLevel);
}

bool DataCellTypeParam::IsIntegrableHipass(const Limits* limits) const {
    switch (GetActiveType()) {
        case Spec:
            return IsTrueZoom() || limits->IsIntegrableHipass(spec.spec_highpass);
        case Stat:
        case Time:
        case Spec2:
        case Ceps:
            return limits->IsIntegrableHipass(*GetHighpassAddr());
        case Vesko:
            return limits->IsIntegrableHipass(vesko.vesko_velHighpass);
        default:
            return IsIntegrable() || IsOneOf(GetActiveType(), PhaseShift, Mca);
    }
}

bool DataCellTypeParam::IsPermissibleType2(DataType innerType) const {
    return (type == Density && Limits::IsDensityAble(innerType)) ||
           (type == MinMax && Limits::IsMinMaxAble(innerType));
}

void DataCellTypeParam::GetMenuFmin(int integrations, const float*& values, uint32_t& count) const {
    if (integrations == 1 || integrations == 2)
        Offer(menu_fmin_integration, values, count);
    else if (GetDornHighpassAddr())
        Offer(menu_fmin_dorn, values, count);
    else if (IsEnvelope())
        Offer(menu_env_fmin, values, count);
    else
        Offer(menu_fmin, values, count);
}

void DataCellTypeParam::GetMenuFmax(const float*& values, uint32_t& count) const {
    if (IsOneOf(GetActiveType(), Stat, Time, Orbit, Smax, ComplexSmax))
        Offer(menu_fmax_fast, values, count);
    else if (IsTrueZoom())
        Offer(def_ranges_zoom, values, count);
    else if (IsOneOf(GetActiveType(), Spec, Fresp, Ceps))
        Offer(def_bands_fast, values, count);
    else if (IsEnvelope())
        Offer(menu_env_fmax, values, count);
    else if (IsOrdSpec())
        Offer(def_ord_bands, values, count);
    else
        Offer(std::span(menu_fmax_fast).subspan(1), values, count);
}

bool DataCellTypeParam::LimitsEnabled() const {
    return IsOneOf(type, Stat, Speed, EnvStat, Dc, Smax, SoundLevel, EquivalentSoundLevel);
}

bool DataCellTypeParam::IsoLimitsEnabled() const {
    return type == Stat && HasRmsDetect(*this) && stat.stat_highpass == 10 && stat.stat_lowpass == 1000 &&
           stat.stat_unit.GetUnitType() == UnitTypeIdEnum::Velocity;
}

bool DataCellTypeParam::LumboLimitsEnabled() const {
    if (type != Stat || !HasRmsDetect(*this)) return false;
    switch (stat.stat_unit.GetUnitType()) {
        case UnitTypeIdEnum::Velocity:
            return stat.stat_highpass <= 10 && stat.stat_lowpass == 1000;
        case UnitTypeIdEnum::Acceleration:
            return stat.stat_highpass >= 500 && stat.stat_lowpass >= 16000;
        default:
            return false;
    }
}

}  // namespace kovra
