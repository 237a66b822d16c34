#include "wrapper/run/meas.h"

#include <algorithm>

#include "base/paths.h"
#include "instrument/sensors.h"
#include "kovra/core/fileutils.h"
#include "text/strings.h"

namespace wrapper {

using kovra::DataCellTypeParam;

namespace {

/// Adds a line when the instrument lacks one of these inputs. Calls `serve` for each as long as nothing is
/// wrong.
template <class Serve>
void CheckChannels(const std::set<uint8_t>& channels, int count, Lines& lines, Serve serve) {
    for (const uint8_t channel : channels) {
        if (channel >= std::min(count, 4)) {
            lines.push_back(text::MeasError.InvalidChannelsSettings);
            return;
        }
        if (lines.empty()) serve(channel);
    }
}

/// The PC software defines more than the engine measures: two-sided and zoomed spectra, other orders than the
/// first, and an amplitude with phase at a fixed frequency, which only a phase shift can have.
bool HasChain(const DataCellTypeParam& param) {
    switch (param.type) {
        case kovra::DataType::Spec:
            return !param.spec.spec_fullSpec && !param.spec.spec_trueZoom;
        case kovra::DataType::Aps:
            return param.aps.aps_order == 1 && param.aps.aps_freq == 0;
        case kovra::DataType::PhaseShift:
            return param.pshift.pshift_freq > 0 || param.pshift.pshift_order == 1;
        default:
            return true;
    }
}

}  // namespace

bool preMeases(engine::Setup& setup, std::string& title, Lines& lines) {
    setup.acs = instrument::GetAcs();
    setup.dcs = instrument::GetDcs();
    setup.tachos = instrument::GetTachos();
    // Recordings keep the tachos, and are read with the pulses that this run counts. A signal in the place of
    // the tacho gives one pulse a turn.
    for (kovra::TachoSensorParam& tacho : setup.tachos)
        tacho.pulsesPerRotation = setup.trig.useAmplTacho ? 1 : setup.tacho.pulsesPerRotation;

    const auto fail = [&title](const std::string& text) {
        title = text;
        return false;
    };
    if (!CheckTrigger(setup.trig, lines)) return fail(text::Common.TriggerError);
    if (!CheckTachoSensor(setup.tacho, lines)) return fail(text::Common.TachoError);
    if (!CheckTrigAndTacho(setup.trig, setup.tacho, lines)) return fail(text::Common.TriggerError);

    device::StreamSetup& stream = setup.stream;
    // The level of a signal triggers, or stands in for the tacho.
    if (setup.trig.source == kovra::TrigEnum::Amplitude || setup.trig.useAmplTacho)
        stream.chon.at(setup.trig.amplChannel) = true;
    if (setup.trig.source == kovra::TrigEnum::External) {
        stream.th1 = setup.trig.externalLevel;
        if (setup.trig.externalEdge == kovra::Edges::Rising) stream.edge = device::TH_EDGE_0;
        if (setup.trig.externalEdge == kovra::Edges::Falling) stream.edge = device::TH_EDGE_1;
    } else {
        stream.th1 = setup.tacho.threshold;
        stream.edge = device::TH_EDGE_1;
    }
    setup.prolongation = instrument::GetSettlingProlongation();
    return true;
}

bool prepareMeas(engine::Meas& meas, engine::Setup& setup, Lines& lines) {
    DataCellTypeParam& param = meas.m_param;
    Fit(param);
    if (!CheckDatacell(param, lines)) return false;
    if (!HasChain(param)) {
        lines.push_back(text::MeasError.UnsupportedMeasType);
        return false;
    }
    CheckSensors(param, lines);
    const bool isUltrasound = param.type == kovra::DataType::Ultrasound;
    CheckUnitMeasurability(param, isUltrasound ? &kovra::Unit::Pascal : param.GetUnitAddr(), lines);
    if (!CheckAngles(param, lines)) lines.push_back(text::MeasError.EnterSensorPosition);
    CheckTrig(param, setup.trig.source, lines);
    CheckPpr(param, setup.tacho.pulsesPerRotation, lines);

    std::set<uint8_t> acs, dcs;
    param.GetAcChannels(acs);
    param.GetDcChannels(dcs);
    CheckChannels(acs, instrument::GetAcCnt(), lines, [&](uint8_t ch) { setup.stream.chon[ch] = true; });
    CheckChannels(dcs, instrument::GetDcCnt(), lines, [](uint8_t) {});  // DC is always measured

    if (!lines.empty()) return false;
    setup.stream.fsc = std::max(setup.stream.fsc, param.GetFsFromRow());
    setup.stream.highPassOff |= param.IsTurnOffCodecHighpassNeeded();
    return true;
}

bool postMeases(engine::Setup& setup, std::string& title, Lines& lines) {
    device::StreamSetup& stream = setup.stream;
    stream.fsc = std::max(stream.fsc, 32768);
    for (int ch = 0; ch < 4; ++ch) {
        const kovra::ACSensorParam* sensor = instrument::GetAc(ch);
        if (!sensor) continue;
        stream.icp[ch] = sensor->icp;
        const std::string path = base::paths::getLin(sensor->name);
        if (kovra::ExistsPath(path)) setup.linFiles[ch] = path;
    }
    if (kovra::isFastFs(stream.fsc) && std::ranges::count(stream.chon, true) > 1) {
        title = text::Common.Error;
        lines.push_back(text::MeasError.NoMoreThanOneChannelWithFast);
        return false;
    }
    return true;
}

}  // namespace wrapper
