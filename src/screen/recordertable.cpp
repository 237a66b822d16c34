#include "screen/recordertable.h"

#include <cfloat>
#include <cmath>

#include "instrument/global.h"
#include "instrument/sensors.h"
#include "text/strings.h"
#include "wrapper/texts/captions.h"
#include "wrapper/texts/texts.h"

namespace screen {

using text::formater;

namespace {

// --- Values ---

void acsensor2str(const kovra::ACSensorParam& sensor, formater& out) {
    wrapper::sensitivity2str(sensor.sensitivity, out);
    wrapper::AddSpace(out);
    wrapper::sensitivityunit2str(sensor.unit, out);
    if (!sensor.icp) return;
    wrapper::AddCommaSpace(out);
    wrapper::acparam2str(pelta::ParamsAc::Icp, out);
}

void dcsensor2str(const kovra::DCSensorParam& sensor, formater& out) {
    wrapper::sensitivity2str(sensor.sensitivity, out);
    wrapper::AddSpace(out);
    wrapper::sensitivityunit2str(sensor.unit, out);
    wrapper::AddCommaSpace(out);
    wrapper::sensitivity2str(sensor.offset, out);
    wrapper::AddSpace(out);
    wrapper::offsetunit2str(out);
}

void measured2str(double value, const kovra::Unit& unit, formater& out) {
    const bool hasDecimals = wrapper::getUnitPrecision(unit) > 0;  // their number is fixed for some units
    hasDecimals ? wrapper::double2str(value, unit, out)
                : wrapper::double2str(value, 3, false, true, true, out);
    wrapper::AddSpace(out);
    wrapper::unit2str(unit, out);
}

/// FLT_MAX when no sample has a value.
double GetRms(const std::vector<float>& samples) {
    double sum = 0;
    size_t count = 0;
    for (const float sample : samples) {
        if (sample >= FLT_MAX) continue;
        sum += double{sample} * sample;
        count++;
    }
    return count ? std::sqrt(sum / count) : FLT_MAX;
}

// --- Rows ---

/// Fills a table row by row: the value is built first, and then pushed.
class Rows {
public:
    explicit Rows(gui::Table& table) : m_table(table) { table.Clear(); }

    formater& Value() { return m_value; }

    /// The row's value, which is then shown in the colour of errors.
    formater& Fault() {
        m_color = graphic::color::err;
        return m_value;
    }

    void Push(const std::string& name) {
        m_table.Push({name + ":", m_value.Finish(), true, graphic::color::graphFrg, m_color});
        m_color = graphic::color::graphFrg;
    }

    template <class Id>
    void Push(bool (*name2str)(Id, formater&), Id id) {
        Push(text::Written(name2str, id));
    }

    /// Adds the rows that all recordings have. Spans are in 100 ns ticks; `demanded` is 0 without a set
    /// length.
    void PushHead(const kovra::_FILETIME& start, int64_t length, int64_t demanded, uint32_t fs) {
        start.Ticks() ? wrapper::ft2str(start, m_value) : wrapper::AddDash(m_value);
        Push(text::Recorder.Time);
        length > 0 ? wrapper::interval2str(length, m_value) : wrapper::AddDash(m_value);
        if (demanded > 0) {
            m_value.AddStr(" / ");
            wrapper::interval2str(demanded, m_value);
        }
        Push(text::Recorder.Length);
        wrapper::freq2str(fs, m_value);
        Push(wrapper::measparam2str, pelta::ParamsMeas::RecordFs);
    }

    /// Adds a row for each input of the instrument. The functions write the values of inputs that are used;
    /// the others are shown as off.
    template <class Ac, class Dc, class Tacho>
    void PushInputs(const kovra::SignalSourceSettings& settings, Ac ac, Dc dc, Tacho tacho) {
        const auto push = [this](bool used, const auto& describe) {
            if (used) return describe();
            wrapper::onoff2str(false, m_value);
        };
        for (int i = 0; i < instrument::GetAcCnt(); i++) {
            push(settings.acUsed[i], [&] { ac(i); });
            Push(wrapper::ac2str, static_cast<uint32_t>(i));
        }
        for (int i = 0; i < instrument::GetDcCnt(); i++) {
            push(settings.dcUsed[i], [&] { dc(i); });
            Push(wrapper::dc2str, static_cast<uint32_t>(i));
        }
        if (!instrument::GetTachoCnt()) return;
        push(settings.tachoUsed, tacho);
        Push(text::MenuSensors.Tacho);
    }

private:
    gui::Table& m_table;
    text::formaterex m_value{64};
    graphic::Color m_color = graphic::color::graphFrg;
};

void AddLostPulses(Rows& rows) {
    wrapper::AddCommaSpace(rows.Fault());
    rows.Value().AddStr(text::Recorder.TrigsLost);
}

/// False when nothing is wrong with the input.
bool AddFault(Rows& rows, bool icpError, bool overload) {
    if (icpError || overload)
        rows.Fault().AddStr(icpError ? text::MeasError.IcpError : text::MeasError.Overload);
    return icpError || overload;
}

}  // namespace

void RecorderTable::Show(const kovra::RecordHeader& settings) {
    Rows rows(*this);
    rows.PushHead({}, 0, static_cast<int64_t>(kovra::GetMinutesInterval(settings.usedRecordSettings.length)),
                  settings.settings.fs);
    rows.PushInputs(
        settings.settings, [&](int i) { acsensor2str(*instrument::GetAc(i), rows.Value()); },
        [&](int i) { dcsensor2str(*instrument::GetDc(i), rows.Value()); },
        [&] { wrapper::onoff2str(true, rows.Value()); });
}

void RecorderTable::Show(const kovra::ProjectRecorder& recording, const engine::RecorderReport& run) {
    const kovra::SignalSourceParam& param = recording.GetHeader().param;
    Rows rows(*this);
    rows.PushHead(param.startTime, static_cast<int64_t>(recording.GetInterval()), 0, param.GetFsc());
    rows.PushInputs(
        param.settings,
        [&](int i) {
            if (!AddFault(rows, run.icpErrors[i], run.overloads[i])) acsensor2str(param.ac[i], rows.Value());
        },
        [&](int i) {
            if (!AddFault(rows, false, run.dcOverloads[i])) dcsensor2str(param.dc[i], rows.Value());
        },
        [&] {
            wrapper::onoff2str(true, rows.Value());
            if (recording.GetTail().trigsLost) AddLostPulses(rows);
        });
}

void RecorderTable::Show(const engine::RecorderReport& report) {
    const kovra::SignalSourceParam& param = report.header.param;
    kovra::SignalSourceSettings inputs = param.settings;
    // Faults of an input that isn't recorded are shown, too: the recording may wait for its level.
    for (int i = 0; i < 4; i++) {
        inputs.acUsed[i] |= report.icpErrors[i] || report.overloads[i];
        inputs.dcUsed[i] |= report.dcOverloads[i];
    }
    Rows rows(*this);
    rows.PushHead(param.startTime, report.framesWritten * report.frameInterval, report.recordLength,
                  param.GetFsc());
    rows.PushInputs(
        inputs,
        [&](int i) {
            const kovra::ACSensorParam& sensor = param.ac[i];
            if (AddFault(rows, report.icpErrors[i], report.overloads[i])) return;
            if (report.ac[i].empty()) {
                acsensor2str(sensor, rows.Value());
            } else {
                measured2str(GetRms(report.ac[i]), sensor.unit, rows.Value());
                rows.Value().AddStr(" " + text::MeasDlg.DetectRMS);
            }
        },
        [&](int i) {
            const kovra::DCSensorParam& sensor = param.dc[i];
            if (AddFault(rows, false, report.dcOverloads[i])) return;
            if (report.dc[i].empty()) {
                dcsensor2str(sensor, rows.Value());
            } else {
                measured2str(report.dc[i][0], sensor.unit, rows.Value());
            }
        },
        [&] {
            if (report.trigsLost || report.tacho.empty()) {
                wrapper::onoff2str(true, rows.Value());
            } else {
                wrapper::double2str(report.tacho[0] * instrument::GetSpeedUnitCoef(), 3, rows.Value());
                rows.Value().Add(" %s", instrument::GetSpeedUnitText());
            }
            if (report.trigsLost) AddLostPulses(rows);
        });
}

}  // namespace screen
