#include "dialog/meas.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "instrument/sensors.h"
#include "kovra/measure/choices.h"
#include "storage/storage.h"
#include "wrapper/run/checks.h"
#include "wrapper/texts/texts.h"

namespace dialog {

namespace {

using Id = pelta::ParamsMeas;
using text::formater;

/// The settings of a kind of measurement, from the top down.
std::vector<Id> GetSettings(kovra::DataType kind) {
    using enum kovra::DataType;
    using enum pelta::ParamsMeas;
    switch (kind) {
        case Stat:
            return {ChannelAc, Unit, Detect, Fmin, Fmax, Samples, StatAvgType, Avg};
        case Time:
            return {ChannelAc, Unit, Fmin, Fmax, Samples, Avg};
        case Orbit:
            return {Channel1Ac, Channel2Ac, Unit, Fmin, Fmax, Samples, Avg};
        case Spec:
            return {ChannelAc, Window, WindowShift,   WindowLength, Unit,   Fmin,
                    SpecFmax,  Lines,  SpecAvgTypeEx, Avg,          Overlap};
        case Speed:
            return {Unit, StatAvgType, Avg};
        case Dorn:
            return {ChannelAc, Unit, DornDetect, DornFmin, DornFs, Samples};
        case Orda:
            return {ChannelAc, Unit, Orders, SpecAvgType, Avg};
        case Aps:
            return {ChannelAc, Unit, SpecAvgType, Avg, RevolutionsBySpeed};
        case EnvStat:
            return {ChannelAc, Unit, Detect, PreEnvFmin, PreEnvFmax, Samples, StatAvgType, Avg};
        case EnvSpec:
            return {ChannelAc,  Window,      WindowShift, WindowLength, Unit, PreEnvFmin,
                    PreEnvFmax, PostEnvFmax, Lines,       SpecAvgType,  Avg,  Overlap};
        case EnvTime:
            return {ChannelAc, Unit, PreEnvFmin, PreEnvFmax, Samples};
        case Dc:
            return {ChannelDc, Unit, StatAvgType, Avg};
        case Gaps:
            return {Channel1Dc, Channel2Dc, Unit, Avg};
        case Smax:
            return {Channel1Ac, Channel2Ac, Unit, Fmin, Fmax, Samples, StatAvgTypeMask, Avg};
        case Vesko:
            return {ChannelAc, VelFmin, AccFmin, VelLimitCoef, AccLimitCoef};
        case PhaseShift:
            return {Channel1Ac, Channel2Ac, Avg, PhaseShiftFreq, RevolutionsBySpeed};
        default:
            return {};
    }
}

std::string GetStorage() try { return storage::GetPath(); } catch (const storage::ExceptionStorage&) {
    return "";
}

}  // namespace

// --- Rows ---

void Meas::DoMenu() {
    using kovra::DataType;
    wrapper::Fit(m_record);

    std::vector<DataType> types = pelta::menu::types;
    std::erase_if(types, [](DataType type) { return !instrument::isEnabledType(type); });
    Row(Id::DataType, m_record.type, wrapper::meastype2str).Choices(types);
    if (m_record.IsManualEntry() || m_record.type == DataType::Dc)
        Row(Id::ManualEntry, m_record.subtype, wrapper::manualentry2str).Choices(pelta::menu::manual_entry);

    if (m_record.IsManualEntry()) {
        if (m_record.GetUnitAddr()) AddRow(Id::Unit);
    } else if (m_record.type == DataType::Record) {
        AddRecordRows(GetStorage(), false);
    } else {
        for (const Id id : GetSettings(m_record.type))
            AddRow(id);
    }
}

void Meas::AddRow(Id id) {
    using enum UserEntryTypes;
    using namespace pelta::menu;
    using kovra::DornDetectType;
    const auto statAvgType2str = [](auto type, formater& out) { return wrapper::statAvgType2str(type, out); };

    kovra::DataCellTypeParam& m = m_record;
    switch (id) {
        case Id::ChannelAc:
        case Id::Channel1Ac:
            Row(id, *m.GetChannel1Addr(), wrapper::channel2str).Choices(channelsAc);
            break;
        case Id::Channel2Ac:
            Row(id, *m.GetChannel2Addr(), wrapper::channel2str).Choices(channelsAc);
            break;
        case Id::ChannelDc:
        case Id::Channel1Dc:
            Row(id, *m.GetChannel1Addr(), wrapper::channel2str).Choices(channelsDc);
            break;
        case Id::Channel2Dc:
            Row(id, *m.GetChannel2Addr(), wrapper::channel2str).Choices(channelsDc);
            break;
        case Id::Unit: {
            const std::vector<kovra::Unit> units = wrapper::Units(m);
            if (units.empty()) m_note.AddStr(text::MeasError.SensorDoesNotFit);
            auto row = Row(id, *m.GetUnitAddr(), wrapper::unit2str).Choices(units);
            if (m.IsManualEntry()) row.Typed(Text);
            break;
        }
        case Id::Detect:
            Row(id, *m.GetDetectAddr(), wrapper::detect2str).Choices(detects);
            break;
        case Id::DornDetect:
            Row(id, *m.GetDornDetectAddr(), wrapper::dorndetect2str)
                .Choices({DornDetectType::Rms, DornDetectType::Peak});
            break;
        case Id::Fmin:
            Row(id, *m.GetHighpassAddr(), wrapper::freq2str)
                .Choices(wrapper::GetIntegrations(m) > 0 ? fmins_with_integration : fmins)
                .Typed(Frequency);
            break;
        case Id::Fmax:
            NoteFS();
            Row(id, *m.GetLowpassAddr(), wrapper::freq2str).Choices(fmaxs).Typed(Frequency);
            break;
        case Id::SpecFmax:
            NoteFS();
            Row(id, *m.GetLowpassAddr(), wrapper::freq2str).Choices(ranges);
            break;
        case Id::PreEnvFmin:
            Row(id, *m.GetPreEnvHighpassAddr(), wrapper::freq2str).Choices(pre_env_fmins).Typed(Frequency);
            break;
        case Id::PreEnvFmax:
            Row(id, *m.GetPreEnvLowpassAddr(), wrapper::freq2str).Choices(pre_env_fmaxs).Typed(Frequency);
            break;
        case Id::PostEnvFmax:
            Row(id, *m.GetPostEnvLowpassAddr(), wrapper::freq2str).Choices(post_env_ranges);
            break;
        case Id::DornFmin:
            Row(id, *m.GetDornHighpassAddr(), wrapper::freq2str).Choices(dorn_fmins).Typed(Frequency);
            break;
        case Id::DornFs:
            Row(id, *m.GetDornFsAddr(), wrapper::freq2str).Choices(dorn_freqs);
            break;
        case Id::Samples:
            NoteLen();
            Row(id, *m.GetNsAddr(), wrapper::int2str).Choices(ns);
            break;
        case Id::Lines:
            NoteDeltaF();
            Row(id, *m.GetLinesAddr(), wrapper::int2str).Choices(lines);
            break;
        case Id::Avg:
            if (m.GetNsAddr() || m.GetLinesAddr()) NoteTotLen();
            Row(id, *m.GetAvgAddr(), wrapper::avg2str).Choices(avgs).Typed(UnsignedInteger);
            break;
        case Id::SpecAvgType:
            Row(id, *m.GetSpecAvgTypeAddr(), wrapper::specAvgType2str).Choices(specAvgTypes);
            break;
        case Id::SpecAvgTypeEx:
            Row(id, *m.GetSpecAvgTypeExAddr(), wrapper::specAvgTypeEx2str).Choices(specAvgTypesEx);
            break;
        case Id::StatAvgType:
            Row(id, *m.GetStatAvgTypeAddr(), statAvgType2str).Choices(statAvgTypes);
            break;
        case Id::StatAvgTypeMask:
            Row(id, m.smax.smax_avgTypeMask, statAvgType2str).Choices(statAvgTypesMask);
            break;
        case Id::Overlap: {
            const bool overlaps = m.IsOverlapEnabled(instrument::GetTrig()->source);
            if (!overlaps) wrapper::overlap2str(0, m_value);
            Row(id, *m.GetOverlapAddr(), wrapper::overlap2str)
                .Choices(pelta::menu::overlaps)
                .EnabledIf(overlaps);
            break;
        }
        case Id::Window:
            Row(id, *m.GetWindow1TypeAddr(), wrapper::specwindow2str).Choices(specWindows);
            break;
        case Id::WindowShift:
            if (float* shift = m.GetWindow1ShiftMsAddr())
                Row(id, *shift, wrapper::specwindowshift2str).Typed(SignedDecimal);
            break;
        case Id::WindowLength:
            if (float* length = m.GetWindow1LenMsAddr())
                Row(id, *length, wrapper::specwindowlength2str).Typed(SignedDecimal);
            break;
        case Id::Orders:
            Row(id, *m.GetOrdersAddr(), wrapper::orders2str).Choices(orders);
            break;
        case Id::RevolutionsBySpeed:
            if (m.type == kovra::DataType::PhaseShift && m.pshift.pshift_freq != 0)
                Row(Id::RevolutionsByFreq, *m.GetRevolutionsAddr(), wrapper::resolutionbyfreq2str)
                    .Choices(aps_revolutions);
            else
                Row(id, *m.GetRevolutionsAddr(), wrapper::resolutionbyspeed2str).Choices(aps_revolutions);
            break;
        case Id::PhaseShiftFreq:
            Row(id, *m.GetPhaseShiftFreqAddr(), wrapper::psfreq2str).Choices(psfreqs).Typed(Frequency);
            break;
        case Id::VelFmin:
            Row(id, *m.GetVelHighpassAddr(), wrapper::freq2str)
                .Choices(fmins_with_integration)
                .Typed(Frequency);
            break;
        case Id::AccFmin:
            Row(id, *m.GetAccHighpassAddr(), wrapper::freq2str).Choices(fmins_acc).Typed(Frequency);
            break;
        case Id::VelLimitCoef:
            Row(id, *m.GetVelLimitCoefAddr(), wrapper::double2str).Typed(SignedDecimal);
            break;
        case Id::AccLimitCoef:
            Row(id, *m.GetAccLimitCoefAddr(), wrapper::double2str).Typed(SignedDecimal);
            break;
        default:
            break;
    }
}

// --- Notes ---

void Meas::NoteFrequency(double frequency) {
    wrapper::freq2str(frequency, m_note);
    m_note.Add(" %s", instrument::GetFreqUnitText());
}

void Meas::NoteTime(double seconds) {
    const bool isShort = seconds < 1;
    wrapper::double2str(isShort ? seconds * 1000 : seconds, 4, true, true, true, m_note);
    m_note.AddStr(isShort ? " ms" : " s");
}

void Meas::NoteFS() {
    m_note.AddStr("fs = ");
    NoteFrequency(m_record.GetFsFromRow());
}

void Meas::NoteLen() {
    if (m_record.IsSpeedControled()) return;
    m_note.AddStr("t = ");
    NoteTime(m_record.GetBaseTime());
}

void Meas::NoteTotLen() {
    if (m_record.IsSpeedControled()) return;
    m_note.AddStr("total t = ");
    const double total = m_record.GetTotalTime(instrument::GetTrig()->source);
    if (total > 0) NoteTime(total);
}

void Meas::NoteDeltaF() {
    const double time = m_record.GetBaseTime();
    m_note.AddStr("t = ");
    NoteTime(time);
    m_note.AddStr(",df = ");
    NoteFrequency(1 / time);
}

// --- Entries ---

void Meas::Choose(MenuItem& row, const SubmenuItem& choice) {
    // Choosing the other channel's input swaps the two.
    const auto chooseChannel = [&](uint8_t& own, uint8_t& other) {
        const uint8_t before = own;
        Settings::Choose(row, choice);
        if (own == other) other = before;
    };
    switch (Id{row.m_id}) {
        case Id::DataType: {
            const kovra::DataType before = m_record.type;
            Settings::Choose(row, choice);
            const kovra::DataType chosen = std::exchange(m_record.type, before);
            m_record.SetType(chosen, kovra::ImperialMetric::Both, true);  // keeps what both kinds have
            wrapper::RepairUnit(m_record);
            Repair();
            break;
        }
        case Id::Channel1Ac:
        case Id::Channel1Dc:
            chooseChannel(*m_record.GetChannel1Addr(), *m_record.GetChannel2Addr());
            break;
        case Id::Channel2Ac:
        case Id::Channel2Dc:
            chooseChannel(*m_record.GetChannel2Addr(), *m_record.GetChannel1Addr());
            break;
        default:
            Settings::Choose(row, choice);
    }
    wrapper::Fit(m_record);
}

bool Meas::Type(MenuItem& row, const SubmenuItem& choice, const std::string& text) {
    if (Id{row.m_id} != Id::Unit) return RecordRows::Type(row, choice, text);
    m_record.GetUnitAddr()->SetUser(text.c_str());
    return true;
}

}  // namespace dialog
