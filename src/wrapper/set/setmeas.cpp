#include <algorithm>
#include <cfloat>

#include "base/lg.h"
#include "gui/editbox.h"
#include "gui/messagebox.h"
#include "gui/temperaturebox.h"
#include "instrument/global.h"
#include "instrument/sensors.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/time.h"
#include "kovra/project/itempaths.h"
#include "text/strings.h"
#include "utils/number.h"
#include "wrapper/files/fileutils.h"
#include "wrapper/run/measstatus.h"
#include "wrapper/run/runstart.h"
#include "wrapper/run/runstate.h"
#include "wrapper/set/set.h"
#include "wrapper/set/speeddetection.h"
#include "wrapper/texts/values.h"
#include "wrapper/texts/words.h"

// The measurement set as far as it measures.
namespace wrapper {

using engine::Engine;
using engine::SpeedSource;
using graph::Cell;
using gui::Messagebox;
using kovra::DataCellTypeParam;
using kovra::DataType;

namespace {

bool IsManual(const Cell* cell) {
    return cell->m_live.m_param.IsManualEntry();
}

/// Whether results of the cell's kind have a place for a value. Those of sound levels have none.
bool HasValue(const Cell& cell) {
    return cell.m_live.GetSampleSignalsSize() > 0;
}

/// Puts a value that no engine has measured into a cell.
void SetValue(Cell& cell, float value) {
    engine::Meas& live = cell.m_live;
    live.m_head = {};
    live.m_head.id = cell.m_item.id;
    kovra::GetActualFiletime(live.m_head.initial_time);
    live.m_head.valueCount = live.m_param.GetOutDataLen();
    auto& signal = live.m_sampleSignals.at(0).signal;
    signal.SetLen(1);
    signal.Element(0) = value;
    live.m_status = engine::Meas::Done;
    live.m_refresh = true;
    live.m_newData = true;
    live.m_savePrepared = false;
    cell.RefreshMeas();
}

/// Lets the user type the value of a cell in. False when he skips it.
bool EnterValue(const Cell& cell, float& value) {
    text::formaterex caption(128);
    caption.AddStr(text::Messages.EnterValue);
    const kovra::Unit& unit = cell.m_live.m_param.GetUnit();
    if (!unit.IsNone()) {
        caption.AddStr(" [");
        unit2str(unit, caption);
        caption.AddC(']');
    }
    gui::Editbox box;
    box.Set(caption.Finish(), gui::Editbox::SignedDecimal);
    box.m_info = {cell.m_item.GetName()};
    box.m_cancel = text::Func.Skip;
    while (box.DoModal() == 1) {
        if (const auto typed = utils::ToNumber<float>(box.GetText())) {
            value = *typed;
            return true;
        }
        gui::ShowError(text::ErrorTypes.InvalidValue);
    }
    return false;
}

/// The folders that recordings of one run go to. Those of a run that does not start are removed again.
class RecordFolders {
public:
    explicit RecordFolders(const std::string& project) : m_records(kovra::GetRecordsDest(project)) {
        kovra::_FILETIME now;
        kovra::GetActualFiletime(now);
        m_name = GetTimeName(now, true);
    }
    ~RecordFolders() {
        for (auto folder = m_made.rbegin(); folder != m_made.rend(); ++folder)
            kovra::DelEmptyDir(*folder);
    }

    bool Make(Cell& cell) {
        const std::string ofCell = kovra::GetRecDirPath(cell.m_item.id, m_records);
        cell.m_live.m_recordPath = kovra::AppendPath(ofCell, m_name);
        for (const std::string& folder : {m_records, ofCell, cell.m_live.m_recordPath}) {
            if (!create_dir_inoexist(folder)) return false;
            m_made.push_back(folder);
        }
        return true;
    }
    void Keep() { m_made.clear(); }

private:
    const std::string m_records;
    std::string m_name;
    std::vector<std::string> m_made;
};

}  // namespace

/// Selects a cell and shows the user the set behind the box that comes next.
void Set::Present(gui::Window* window, unsigned index) {
    Sel(index);
    if (!window) return;
    graphic::Painter painter(window->GetCanvas());
    Draw(painter);
}

bool Set::StartMeas(gui::Window* window) {
    // Whatever becomes of this start, the next one asks for the speed again.
    const struct Guard {
        engine::Speed& speed;
        ~Guard() { speed = {}; }
    } guard{m_detectedSpeed};

    if (!m_actual || !IsSel()) return false;
    if (Engine* const engine = Engine::getInstance()) {
        if (HasRunBegun()) engine->ManualTrig();
        return false;
    }
    m_hasMeasured = false;
    if (!FindSpeed()) return Engine::getInstance() != nullptr;
    const DefaultSpeed speed = getDefaultSpeed();

    base::lg::text(base::lg::trace, "set starting");
    engine::Setup setup = GetSetup();
    RunStart start(setup);
    if (!start.Check()) return false;
    if (!Prepare(start, setup, window) || !start.Create("engine initialization")) return false;

    const auto isRecord = [](const Cell* cell) { return cell->m_live.m_param.type == DataType::Record; };
    // A recording of a cell that the project on the disk doesn't have would be lost when the power fails.
    if (std::ranges::any_of(m_measured, isRecord) && m_proj->IsStructureModified()) {
        const kovra::Ret ret = m_proj->Save();
        if (ret != kovra::Ret_OK) return start.Fail(text::Messages.ErrSavingProject, {GetReason(ret)});
    }

    RecordFolders folders(m_proj->GetPath());
    for (Cell* cell : m_measured) {
        if (isRecord(cell) && !folders.Make(*cell))
            return start.Fail(text::RecorderError.ErrorWhileCreatingRecordDirectory,
                              {GetReason(kovra::Ret::Write)});
        if (!cell->RegisterMeas(start.GetEngine())) {
            Present(window, std::ranges::find(m_cellsValid, cell) - m_cellsValid.begin());
            return start.Fail("", {"unexpected error"});
        }
    }
    start.GetEngine().m_defaultSpeed = speed.value;
    start.GetEngine().m_useVeskoSpeed = speed.fromPlace;

    if (IsContinualSaving() && !startContinualSaving(start.GetEngine())) return false;
    if (!start.End() || !start.Launch()) {
        if (m_areRunFilesOpen) abandonContinualSaving();
        return false;
    }
    saveSensors();
    folders.Keep();
    return true;
}

/// Asks the user for the values that nothing measures.
void Set::EnterValues(gui::Window* window) {
    for (unsigned i = 0; i < m_cellsValid.size(); ++i) {
        Cell& cell = *m_cellsValid[i];
        if (!IsManual(&cell) || !HasValue(cell)) continue;
        Present(window, i);
        float value;
        if (!EnterValue(cell, value)) continue;
        SetValue(cell, value);
        Present(window, i);
    }
}

/// Gets the values that the user has to type in or to fetch, and prepares the engine for all others. False
/// when there is nothing left to measure, or when the user does not want to go on.
bool Set::Prepare(RunStart& start, engine::Setup& setup, gui::Window* window) {
    const auto isTemperature = [](const Cell* cell) {
        return cell->m_live.m_param.type == DataType::IrTemperature;
    };
    float temperature = FLT_MAX;
    if (setup.trig.mode == kovra::TrigModeEnum::Single && std::ranges::any_of(m_cellsValid, isTemperature)) {
        gui::Temperaturebox box;
        if (box.DoModal() != 1) return false;
        temperature = box.m_temperature;
    }
    m_hasMeasured = true;  // who cancels before this keeps what is shown
    for (Cell* cell : m_cellsValid)
        cell->ResetData();
    m_continualProject.reset();

    EnterValues(window);
    const auto manual = std::ranges::count_if(m_cellsValid, IsManual);
    if (manual > 0 && manual < std::ssize(m_cellsValid) &&
        instrument::GetGlobal().advanced & instrument::advancedContinueQuestion &&
        !gui::Ask(text::Common.ContinueMeasuringQuestion))
        return false;

    m_measured.clear();
    bool hasFailed = false;
    for (unsigned i = 0; i < m_cellsValid.size(); ++i) {
        Cell* const cell = m_cellsValid[i];
        Lines lines;
        if (IsManual(cell)) {
            hasFailed |= !HasValue(*cell);
        } else if (isTemperature(cell) && temperature != FLT_MAX) {
            SetValue(*cell, temperature);
            Present(window, m_sel);
        } else if (cell->PrepareMeas(setup, lines)) {
            m_measured.push_back(cell);
        } else {
            hasFailed = true;
            if (!window) continue;
            Present(window, i);
            if (gui::ShowError(text::Common.Error, lines, Messagebox::CancelContinue) != 1) return false;
        }
    }
    if (m_measured.empty() && hasFailed) start.Fail(text::Common.NothingToMeas, {});
    return !m_measured.empty();
}

void Set::RefreshMeas(gui::Window* window) {
    Engine* const engine = Engine::getInstance();
    if (!engine) return;
    if (!m_cellsValid.empty()) {
        const auto lock = engine->LockEndpoints();
        for (Cell* cell : GetVisible())
            cell->RefreshMeas();
        m_status.setStatus(engine->m_status);
    }
    const RunState state = GetRunState();
    if (state < RunState::Ended) return;

    const bool isRecorded = TakeResults();
    const int32_t saving = engine->m_status.continualState;
    base::lg::text(base::lg::trace, "set waiting");
    DestroyEngine(state == RunState::Broken);
    base::lg::text(base::lg::trace, "set stopped");

    if (speeddetection::isRunning()) {
        engine::Speed speed;
        speeddetection::process(speed);
        setDetectedSpeed(speed);
        if (speed.source != SpeedSource::None) StartMeas(window);
        // Whether there is a tacho is found out anew at the next start.
        if (speeddetection::variableSpeedVal.source == SpeedSource::Tacho)
            speeddetection::variableSpeedVal = {};
    } else {
        if (m_areRunFilesOpen)
            stopContinualSaving(saving);
        else if (isRecorded)
            SaveProjectInThread(m_proj);
        AdviseOnSensors();
    }
}

/// Takes over what was measured, after the engine has ended. Answers whether there are new recordings, which
/// are on the disk already.
bool Set::TakeResults() {
    bool isRecorded = false;
    for (Cell* cell : m_cellsValid) {
        cell->RefreshMeas();
        bool changed = false;
        cell->PostMeas(changed);
        if (changed) UpdateProjItem(*cell);
        isRecorded |= changed;
    }
    return isRecorded;
}

/// Tells the user what to do about sensors that were not measured well. The results stay, marked.
void Set::AdviseOnSensors() const {
    MeasStatus status;
    for (const Cell* cell : m_measured)
        status.check(cell->m_live);
    const std::string advice = status.getAdvice();
    if (!advice.empty()) gui::ShowError(status.getDetail(true), {advice});
}

void Set::StopMeas() {
    base::lg::text(base::lg::trace, "set stoping");
    if (Engine* const engine = Engine::getInstance()) engine->Stop();
}

void Set::EndMeas() {
    speeddetection::stop();
    if (!Engine::getInstance()) return;
    DestroyEngine();
    TakeResults();
    if (m_areRunFilesOpen) stopContinualSaving(Engine::Status::SAVING);
}

bool Set::IsAllDone() const {
    return std::ranges::all_of(m_cellsValid,
                               [](const Cell* cell) { return cell->m_live.m_status == engine::Meas::Done; });
}

engine::Setup Set::GetSetup() const {
    engine::Setup setup = GetRunSetup();
    const auto module = instrument::GetModul();
    if (module == instrument::Modules::Route)
        setup.trig.mode = IsContinualSaving() ? kovra::TrigModeEnum::Retrig : kovra::TrigModeEnum::Single;
    setup.runup = module == instrument::Modules::Runup;
    if (const double pulses = GetPlacePulses(); pulses != 1) setup.tacho.pulsesPerRotation = pulses;
    return setup;
}

// The speed of the machine

/// Gets the speed if the measurement needs one that is not known. False when it is not known yet; an engine
/// may be looking for it then.
bool Set::FindSpeed() {
    std::vector<DataCellTypeParam> params;
    for (const Cell* cell : m_cellsValid)
        params.push_back(cell->m_item.data.datacell.definition);
    if (!needsSpeedDetection(params) || getDefaultSpeed().value != 0) return true;

    engine::Speed speed;
    if (speeddetection::variableSpeedType == kovra::variableSpeed_Entered) {
        speeddetection::enableUnknown = std::ranges::none_of(params, &DataCellTypeParam::IsSpeedDetectNeeded);
        speeddetection::speedEntry(speed);
    } else {
        speeddetection::start(params, speed);
    }
    setDetectedSpeed(speed);
    return !Engine::getInstance() && !needsSpeedDetection(params);
}

/// Whether a speed must be found first; m_speedTarget then tells what for. When only a condition diagnosis
/// needs it, no other definition stays in the list.
bool Set::needsSpeedDetection(std::vector<DataCellTypeParam>& params) {
    if (speeddetection::variableSpeedType != kovra::variableSpeed_None) {
        // A speed that the user left undefined at another place may be needed at this one.
        const engine::Speed& known = speeddetection::variableSpeedVal;
        const bool isEnough = known.value > 0 || known.source == SpeedSource::Tacho ||
                              std::ranges::none_of(params, &DataCellTypeParam::IsSpeedDetectNeeded);
        if (known.source != SpeedSource::None && isEnough) return false;
        m_speedTarget = SpeedTarget::Machine;
        base::lg::text(base::lg::trace, "set: detecting variable speed");
        return true;
    }
    const auto needing = std::ranges::find_if(params, &DataCellTypeParam::IsSpeedDetectNeeded);
    if (needing == params.end() || GetPlaceSpeed() > 0 || m_detectedSpeed.source != SpeedSource::None)
        return false;
    params = {DataCellTypeParam(*needing)};
    m_speedTarget = SpeedTarget::Set;
    base::lg::text(base::lg::trace, "set: detecting detect speed");
    return true;
}

double Set::GetPlaceSpeed() const {
    const kovra::kovra_item* const place = getActualMeasplaceItem();
    return place ? place->data.measplace->defaultSpeed : 0;
}

/// The tacho pulses per rotation that the place asks for, or 1 when the instrument's own number counts.
/// Outside a route only places of the PC software ask. In a route the number may be below 1, for a tacho that
/// looks at a slower shaft.
double Set::GetPlacePulses() const {
    const bool isRoute = instrument::GetModul() == instrument::Modules::Route;
    const kovra::kovra_item* const place = getActualMeasplaceItem();
    if (!place || !(isRoute || place->IsFromPqs())) return 1;
    const double pulses = place->data.measplace->tacho.pulsesPerRotation;
    return pulses > (isRoute ? 0 : 1) ? pulses : 1;
}

/// The speed of the run, or what is known for the next one: see speeddetection.h.
Set::DefaultSpeed Set::getDefaultSpeed() const {
    if (const Engine* const engine = Engine::getInstance())
        return {engine->m_defaultSpeed, engine->m_useVeskoSpeed};
    if (speeddetection::variableSpeedType != kovra::variableSpeed_None)
        return {speeddetection::variableSpeedVal.value, false};
    if (const double speed = GetPlaceSpeed(); speed > 0) return {speed, true};
    return {m_detectedSpeed.value, false};
}

void Set::setDetectedSpeed(const engine::Speed& speed) {
    (m_speedTarget == SpeedTarget::Machine ? speeddetection::variableSpeedVal : m_detectedSpeed) = speed;
}

/// Keeps in the place which sensors it was measured with.
void Set::saveSensors() {
    const kovra::kovra_item* const place = getActualMeasplaceItem();
    if (!place || place->IsFromPqs()) return;
    kovra::kovra_item item = *place;
    kovra::MeasPlaceParam& param = *item.data.measplace;
    param.prolongation = instrument::GetSettlingProlongation();
    std::set<uint8_t> ac, dc;
    getUsedChannels(ac, dc);
    for (const uint8_t ch : ac) {
        if (const auto* const sensor = instrument::GetAc(ch)) param.ac[ch] = *sensor;
    }
    for (const uint8_t ch : dc) {
        if (const auto* const sensor = instrument::GetDc(ch)) param.dc[ch] = *sensor;
    }
    if (m_proj->EditItem(item, false) != kovra::Ret_OK) base::lg::FailedCall("m_proj->EditItem(item, false)");
}

}  // namespace wrapper
