#include "dialog/recordrows.h"

#include "device/protocol.h"
#include "engine/recorder.h"
#include "instrument/sensors.h"
#include "kovra/measure/checks.h"
#include "kovra/measure/choices.h"
#include "kovra/project/record.h"
#include "wrapper/run/checks.h"
#include "wrapper/texts/texts.h"

namespace dialog {

using engine::Recorder;
using kovra::RecordSettings;
using kovra::SignalSourceSettings;

void RecordRows::AddRecordRows(const std::string& folder, bool ownIds) {
    using enum UserEntryTypes;
    using enum kovra::RXC_RecorderTrigger;
    using namespace pelta::menu;
    SignalSourceSettings& source = m_record.record.signalSettings;
    RecordSettings& record = m_record.record.recordSettings;

    m_note.Add("%s: ", text::Recorder.FrequencyRange.c_str());
    wrapper::freq2str(kovra::GetBandByFsc(source.fs), m_note);
    m_note.Add(" %s", instrument::GetFreqUnitText());
    Row(Id::RecordFs, source.fs, wrapper::freq2str).Choices({std::rbegin(fsc), std::rend(fsc)});

    const auto addInput = [&](int ownId, uint8_t& used, bool (*channel2str)(uint32_t, text::formater&),
                              int i) {
        channel2str(i, m_caption);
        Row(ownIds ? Id{ownId + i} : Id::InputUsed, used, wrapper::onoff2str).Choices({1, 0});
    };
    for (int i = 0; i < instrument::GetAcCnt(); i++)
        addInput(1000, source.acUsed[i], wrapper::ac2str, i);
    for (int i = 0; i < instrument::GetDcCnt(); i++)
        addInput(2000, source.dcUsed[i], wrapper::dc2str, i);
    if (instrument::GetTachoCnt()) addInput(3000, source.tachoUsed, wrapper::tacho2str, 0);

    if (const std::optional<Frame> frame = GetFrame()) {
        LimitLength(*frame);
        NoteSpace(*frame, folder);
    }
    // A time reads in the unit that it was typed in.
    const auto addTime = [&](Id minutesId, float& minutes, bool inSeconds, auto minutes2str,
                             auto seconds2str) {
        // The three ids of a time follow one another: in minutes, in seconds, none.
        const Id secondsId{static_cast<int>(minutesId) + 1};
        const Id noneId{static_cast<int>(minutesId) + 2};
        if (inSeconds) seconds2str(minutes, m_value);
        Row(minutes == 0 ? noneId
            : inSeconds  ? secondsId
                         : minutesId,
            minutes, minutes2str)
            .Choices({0})
            .Typed(UnsignedInteger, text::Common.Minutes, 0, text::Written(wrapper::measparam2str, minutesId))
            .Typed(UnsignedInteger, text::Common.Seconds, 1,
                   text::Written(wrapper::measparam2str, secondsId));
    };
    addTime(Id::RecordLengthMinutes, record.length, record.showLengthInSeconds, wrapper::reclength2str,
            wrapper::reclengthsec2str);

    Row(Id::RecordTrigger, record.trigger, wrapper::rectrig2str).Choices({Freerun, External, Amplitude});
    if (record.trigger == Amplitude) {
        wrapper::levelcaption2str(text::TriggerDlg.TresholdLevel, record.triggerChannel, m_caption);
        Row(Id::RecordTriggerLevel, record.triggerLevel, wrapper::amplthlevel2str).Typed(SignedDecimal);
        Row(Id::RecordTriggerChannel, record.triggerChannel, wrapper::thchannel2str).Choices(channelsAc);
    }
    if (record.trigger != Freerun)
        addTime(Id::PretriggerMinutes, record.pretrigger, record.showPretriggerInSeconds,
                wrapper::recpretrig2str, wrapper::recpretrigsec2str);
}

/// How much room a frame of the board takes in a recording, and how long it lasts. Nothing for a rate that
/// the board doesn't know.
std::optional<RecordRows::Frame> RecordRows::GetFrame() const {
    const SignalSourceSettings& source = m_record.record.signalSettings;
    const uint32_t ac = source.GetUsedAcCnt();
    const int packets = device::GetPacketsPerFrame(source.fs);
    if (packets == device::BAD) return {};
    const int data = device::GetDataBytesPerFrame(packets, ac);
    if (data == device::BAD) return {};
    const uint32_t preview =
        kovra::GetPreviewFrameBytesLen(source.GetUsedTachoCnt(), source.GetUsedDcCnt(), ac);
    return Frame{data + preview, static_cast<int64_t>(kovra::GetFrameInterval(source.fs, packets * 8))};
}

void RecordRows::LimitLength(const Frame& frame) {
    if (m_readonly) return;
    RecordSettings& record = m_record.record.recordSettings;
    const int64_t longest = Recorder::getAvailInterval(Recorder::sizeMax, frame.bytes, frame.interval);
    const auto minutes =
        static_cast<float>(record.showLengthInSeconds ? longest / 10'000'000 / 60.0 : longest / 600'000'000);
    if (record.length <= minutes) return;
    record.length = minutes;
    m_shortened = true;
}

void RecordRows::NoteSpace(const Frame& frame, const std::string& folder) {
    struct statvfs disk;
    if (folder.empty() || statvfs(folder.c_str(), &disk) != 0) return;
    const uint64_t bytes = Recorder::getAvailBytes(disk, 0, 0);
    m_note.Add("%s: ", text::Recorder.AvailableSpace.c_str());
    wrapper::avail2str(bytes, Recorder::getAvailInterval(bytes, frame.bytes, frame.interval), m_note);
}

void RecordRows::OnRows() {
    if (!std::exchange(m_shortened, false)) return;
    gui::Messagebox::Show(graphic::color::wrn, gui::Messagebox::Ok, text::Recorder.RequiredLengthShortened);
}

/// Times are kept in minutes, also those that are typed in seconds.
bool RecordRows::Type(MenuItem& row, const SubmenuItem& choice, const std::string& text) {
    if (!Settings::Type(row, choice, text)) return false;
    RecordSettings& record = m_record.record.recordSettings;
    const Id id{row.m_id};
    const auto take = [&](float& minutes, uint32_t& inSeconds) {
        inSeconds = choice.m_tag;
        if (inSeconds) minutes /= 60;
    };
    if (id >= Id::RecordLengthMinutes && id <= Id::RecordLengthOpen)
        take(record.length, record.showLengthInSeconds);
    if (id >= Id::PretriggerMinutes && id <= Id::PretriggerNone)
        take(record.pretrigger, record.showPretriggerInSeconds);
    return true;
}

bool RecordRows::Check(Lines& errors) const {
    return wrapper::CheckDatacell(m_record, errors);
}

void RecordRows::Repair() {
    pelta::RepairDatacell(m_record);
}

}  // namespace dialog
