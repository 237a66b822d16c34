#include "screen/csv.h"

#include <cerrno>
#include <cstring>
#include <fstream>
#include <functional>
#include <iomanip>

#include "base/lg.h"
#include "base/paths.h"
#include "device/device.h"
#include "kovra/core/filesystem.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/replacefile.h"
#include "kovra/core/time.h"
#include "kovra/core/values.h"
#include "stdutils/stdutils.h"
#include "text/strings.h"
#include "wrapper/texts/values.h"
#include "wrapper/texts/words.h"

namespace screen {

using engine::Meas;
using kovra::_FILETIME;
using kovra::DataType;

namespace {

constexpr char separator = ';';
constexpr char lineEnd[] = "\r\n";

// --- Fields ---

void WriteNumber(std::ostream& out, double value, bool trim) {
    text::formaterex number(64);
    wrapper::double2str(value, 6, trim, true, true, number);
    out << number.Finish() << separator;
}

void WriteValue(std::ostream& out, float value) {
    WriteNumber(out, value, false);
}

/// Writes a time. Between its parts stand the five characters of `separators`.
void StreamTime(std::ostream& out, const kovra::TimeInfo& time, const char* separators) {
    out << std::setfill('0') << std::setw(4) << time.year;
    for (const int part : {time.month, time.day, time.hour, time.minute, time.second})
        out << *separators++ << std::setw(2) << part;
}

// --- Signals ---

/// Writes a row of all signals of a result.
class CsvHelper {
public:
    explicit CsvHelper(const Meas& result) : m_signals(result.m_sampleSignals) {}
    virtual ~CsvHelper() = default;

    virtual void exportSignals(std::ostream& out, uint32_t row) const {
        for (const auto& buffer : m_signals) {
            if (buffer.valid) WriteValue(out, buffer.signal.Element(row));
        }
    }

protected:
    const containers::List<Meas::Buf<containers::Signal<float>>>& m_signals;
};

/// Writes the signals of two sensors that look at a shaft, and where the shaft is.
class CsvHelperOrbit : public CsvHelper {
public:
    explicit CsvHelperOrbit(const Meas& result) : CsvHelper(result), m_sensors(result.GetShaftSensors()) {}

    void exportSignals(std::ostream& out, uint32_t row) const override {
        CsvHelper::exportSignals(out, row);
        const auto [x, y] =
            m_sensors.GetPlace(m_signals.at(0).signal.Element(row), m_signals.at(1).signal.Element(row));
        WriteValue(out, x);
        WriteValue(out, y);
    }

private:
    const mathm::ShaftSensors m_sensors;
};

std::unique_ptr<CsvHelper> CreateHelper(const Meas& result) {
    const DataType type = result.m_param.type;
    if (type == DataType::Orbit || type == DataType::Gaps) return std::make_unique<CsvHelperOrbit>(result);
    return std::make_unique<CsvHelper>(result);
}

// --- Files ---

/// The path of a cell's file. `index` counts from 0. The name holds the time unless that is null.
std::string GetPath(const std::string& folder, const graph::Cell& cell, unsigned index,
                    const _FILETIME* time) {
    text::formaterex name(256);
    name.Add("%02u_%s", index + 1, cell.m_item.GetName().c_str());
    if (time) {
        kovra::TimeInfo at;
        int microseconds;
        kovra::ft2tinfo(*time, at, microseconds);
        name.Add("_%04d_%02d_%02d_%02d_%02d_%02d_%03d", at.year, at.month, at.day, at.hour, at.minute,
                 at.second, microseconds / 1000);
    }
    name.AddStr(".csv");
    std::string file = name.Finish();
    stdutils::stringToFileName(file);
    return kovra::AppendPath(folder, file);
}

/// An older table stays until the new one is safe on the disk.
bool WriteTable(const std::string& path, const std::function<void(std::ostream&)>& write) {
    const std::string temporary = path + kovra::_SFX_TMP;
    std::ofstream out;
    if (!stdutils::ofstreamOpen(out, temporary.c_str())) return false;
    write(out);
    const bool isWhole = stdutils::ofstreamCheckWr(out, path.c_str());
    out.close();
    if (isWhole && kovra::Synchronise(temporary) && kovra::TakePlace(temporary, path) == kovra::Ret::NoError)
        return true;
    if (isWhole) stdutils::report(path);
    kovra::DiscardFile(temporary);
    return false;
}

void WriteTrend(std::ostream& out, const engine::History& history) {
    out << "yyyy-mm-dd hh:mm:ss.ms " << separator;
    for (const std::string& name : history.m_names)
        out << name << separator;
    out << lineEnd;
    for (uint32_t i = 0; i < history.m_channels.at(0).Len() && out.good(); i++) {
        streamFtime(out, history.m_times.Element(i));
        out << separator;
        for (const auto& channel : history.m_channels)
            WriteValue(out, channel.Element(i));
        out << lineEnd;
    }
}

void WriteSensors(std::ostream& out, const Meas& result) {
    if (result.m_param.IsManualEntry()) return;
    std::string names;
    const auto add = [&names](const auto& sensors) {
        for (const auto& sensor : sensors)
            names += (names.empty() ? "" : ", ") + sensor.NameAndTitle_Utf8();
    };
    add(result.m_acsensors);
    add(result.m_dcsensors);
    if (result.m_acsensors.Len() + result.m_dcsensors.Len() > 0) out << "sensor: " << names << separator;
}

void WriteHead(std::ostream& out, const Meas& result, uint32_t count, const _FILETIME& time,
               const std::string& note) {
    const kovra::DataCellTypeParam& definition = result.m_param;
    std::string serial = device::GetSerial();
    stdutils::stringTrimR(serial);
    text::formaterex channels(16);
    wrapper::channels2str(definition.GetChannel1Addr(), definition.GetChannel2Addr(), channels);
    text::formaterex unit(64);
    wrapper::unit2str(definition.GetValueUnit(), unit);

    out << "u:Pelta-" << serial << separator;
    out << "ch:" << channels.Finish() << separator;
    out << "n:" << count << separator;
    out << "d:" << definition.GetDeltaX() << separator;
    out << "eu:" << unit.Finish() << separator;
    out << "t:";
    streamFtime(out, time);
    out << separator << "s:";
    if (const double speed = result.GetHead().speed; kovra::IsDefinedValue(speed))
        out << speed;
    else
        out << wrapper::UNDEF;
    out << separator;
    WriteSensors(out, result);
    if (!note.empty()) out << "note: " << note << separator;
    out << lineEnd;
}

void WriteSignals(std::ostream& out, const Meas& result, const _FILETIME& time, const std::string& note) {
    const uint32_t count = result.GetSampleSignalsSize() > 0 ? result.m_sampleSignals.at(0).signal.Len() : 0;
    WriteHead(out, result, count, time, note);
    const std::unique_ptr<CsvHelper> signals = CreateHelper(result);
    const double step = result.m_param.GetDeltaX();
    for (uint32_t i = 0; i < count && out.good(); i++) {
        WriteNumber(out, result.GetHead().x0 + i * step, true);
        signals->exportSignals(out, i);
        for (const auto& trigger : result.m_trigs) {
            if (trigger.valid) out << int(trigger.signal.Element(i)) << separator;
        }
        out << lineEnd;
    }
}

}  // namespace

void streamTinfo(std::ostream& out, const kovra::TimeInfo& time) {
    StreamTime(out, time, "-- ::");
}

void streamTinfo(std::ostream& out, const kovra::TimeInfo& time, int microseconds) {
    streamTinfo(out, time);
    out << '.' << std::setw(3) << microseconds / 1000;
}

void streamTinfoAsFilename(std::ostream& out, const kovra::TimeInfo& time) {
    StreamTime(out, time, "_____");
}

void streamFtime(std::ostream& out, const _FILETIME& time) {
    kovra::TimeInfo calendar;
    int microseconds;
    kovra::ft2tinfo(time, calendar, microseconds);
    streamTinfo(out, calendar, microseconds);
}

ExportCsvThread::ExportCsvThread(const wrapper::Set& set, std::string disk, std::string route, bool all)
    : m_set(set), m_disk(std::move(disk)), m_route(std::move(route)), m_all(all) {
    m_title = text::MenuMeas.ExportToCsv;
}

void ExportCsvThread::ThreadFunc() {
    stdutils::report = [this](const std::string& path) { Fail(text::Messages.ErrSavingFile, path); };
    m_ok = exportCsv();
    if (m_ok) SleepWhileRun(2000);  // keeps the box long enough to be read
}

bool ExportCsvThread::Fail(const std::string& what, const std::string& path) {
    base::lg::text(base::lg::error, "export: error write %s: %s", path.c_str(), std::strerror(errno));
    m_details = {path, wrapper::GetSystemReason()};
    m_error = what;
    return false;
}

bool ExportCsvThread::MakeFolder(const std::string& path) {
    return kovra::CreateDirectoryIfNotExists(path) || Fail(text::Common.ErrorWhileCreatingDirectory, path);
}

bool ExportCsvThread::exportCsv() {
    std::string route = m_route;
    stdutils::stringToFileName(route);
    const std::string tables = kovra::AppendPath(m_disk, base::paths::csv);
    const std::string folder = kovra::AppendPath(tables, route);
    if (!MakeFolder(tables) || !MakeFolder(folder)) return false;

    const std::vector<graph::Cell*>& cells = m_set.GetCells();
    const _FILETIME saved = m_set.GetSaveTime(false);
    const bool isOfOneTime = m_all && m_set.IsActual();
    for (unsigned i = 0; i < cells.size(); i++) {
        if (!m_all && i != m_set.GetSel()) continue;
        const graph::Cell& cell = *cells[i];
        bool isDone = true;
        if (cell.m_shown.isCsvTrendAble()) {
            isDone = WriteTable(GetPath(folder, cell, i, nullptr),
                                [&](std::ostream& out) { WriteTrend(out, cell.m_shown.m_history); });
        } else if (cell.m_shown.isCsvAble()) {
            const _FILETIME& measured = cell.m_shown.GetHead().time;  // 0 for what was typed in
            const _FILETIME time = isOfOneTime || kovra::IsZeroTime(measured) ? saved : measured;
            isDone = WriteTable(GetPath(folder, cell, i, &time), [&](std::ostream& out) {
                WriteSignals(out, cell.m_shown, time, m_set.GetActualNote());
            });
        }
        if (!isDone) return false;
    }
    return true;
}

}  // namespace screen
