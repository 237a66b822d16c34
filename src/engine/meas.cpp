#include "engine/meas.h"

#include <algorithm>
#include <cfloat>
#include <cmath>

#include "base/lg.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/replacefile.h"
#include "kovra/measure/upgrades.h"
#include "kovra/project/interface.h"
#include "kovra/project/trend.h"
#include "text/formater.h"
#include "wrapper/texts/values.h"

namespace engine {

using base::lg::FailedCall;
using kovra::DataType;

namespace {

/// What the results of a kind consist of. Signals behind the valid ones serve the measuring only.
struct Shape {
    DataType type;
    uint8_t samples = 0;
    uint8_t validSamples = 0;
    uint8_t trigs = 0;
    bool validTrigs = false;
    uint8_t acSensors = 0;
    uint8_t dcSensors = 0;
};

constexpr Shape SHAPES[] = {
    {DataType::Stat, 1, 1, 0, false, 1},
    {DataType::Time, 1, 1, 1, true, 1},
    {DataType::Orbit, 2, 2, 1, true, 2},
    {DataType::Spec, 3, 2, 0, false, 1},
    {DataType::Speed, 1, 1},
    {DataType::Dorn, 1, 1, 1, true, 1},
    {DataType::Orda, 5, 2, 1, false, 1},
    {DataType::Aps, 2, 2, 0, false, 1},
    {DataType::EnvStat, 1, 1, 0, false, 1},
    {DataType::EnvSpec, 3, 2, 0, false, 1},
    {DataType::EnvTime, 1, 1, 1, true, 1},
    {DataType::Dc, 1, 1, 0, false, 0, 1},
    {DataType::Gaps, 2, 2, 0, false, 0, 2},
    {DataType::Smax, 1, 1, 0, false, 2},
    {DataType::Vesko, 1, 0, 0, false, 1},
    {DataType::PhaseShift, 3, 3, 0, false, 2},
    {DataType::IrTemperature, 1, 1},
    {DataType::Ultrasound, 2, 2, 0, false, 1},
};

Shape ShapeOf(DataType type) {
    const auto* shape = std::ranges::find(SHAPES, type, &Shape::type);
    return shape == std::end(SHAPES) ? Shape{type} : *shape;
}

constexpr int ORDERS = 11;  // the half order, and 1 to 10

/// The names of a kind's trend channels.
std::vector<std::string> ChannelNames(const kovra::DataCellTypeParam& param) {
    const auto in = [](const char* name, const kovra::Unit& unit) {
        if (unit.IsNone()) return std::string(name);
        text::formaterex out(64);
        out.Add("%s [", name);
        wrapper::unit2str(unit, out);
        out.AddC(']');
        return std::string(out.Finish());
    };
    const kovra::Unit& unit = param.GetValueUnit();
    switch (param.type) {
        case DataType::Stat:
        case DataType::Speed:
        case DataType::EnvStat:
        case DataType::Dc:
        case DataType::Smax:
            return {in("Y", unit)};
        case DataType::Orda: {
            std::vector<std::string> names;
            for (int order = 0; order < ORDERS; ++order) {
                const std::string number = order ? "(" + std::to_string(order) + ")" : "(1/2)";
                names.push_back(in(("A " + number).c_str(), unit));
                names.push_back("P " + number + " [°]");
            }
            names.push_back(in("S", kovra::Unit::herz));
            return names;
        }
        case DataType::Aps:
            return {in("A", unit), "P [°]", in("S", kovra::Unit::herz)};
        case DataType::Gaps:
            return {in("A", unit), in("B", unit), in("X", unit), in("Y", unit)};
        case DataType::PhaseShift:
            return {"A", "P [°]", "C"};
        case DataType::IrTemperature:
            return {in("Y", kovra::Unit::celsius), in("Y", kovra::Unit::fahrenheit)};
        case DataType::Ultrasound:
            return {"dB", "SF"};
        default:
            return {};
    }
}

template <class List>
void SetLists(List& list, uint32_t count, uint32_t valid) {
    list.resize(count);
    for (uint32_t i = valid; i < count; ++i)
        list.at(i).valid = false;
}

// Files hold doubles. A missing value is the greatest number of either type; what is no number is missing
// too.

float ToSample(double value) {
    return std::abs(value) < FLT_MAX ? static_cast<float>(value) : FLT_MAX;
}

double FromSample(float value) {
    return std::abs(value) < FLT_MAX ? value : DBL_MAX;
}

float CelsiusToFahrenheit(float celsius) {
    return celsius == FLT_MAX ? FLT_MAX : celsius * 9 / 5 + 32;
}

/// The values of a result in the order of the trend channels.
std::vector<float> TrendValues(const Meas& meas) {
    const float speed = ToSample(meas.m_head.speed);
    switch (meas.m_param.type) {
        case DataType::Orda: {
            std::vector<float> values;
            for (int order = 0; order < ORDERS; ++order) {
                values.push_back(meas.GetValue(0, order));
                values.push_back(meas.GetValue(1, order));
            }
            values.push_back(speed);
            return values;
        }
        case DataType::Aps:
            return {meas.GetValue(0), meas.GetValue(1), speed};
        case DataType::Gaps: {
            const float a = meas.GetValue(0);
            const float b = meas.GetValue(1);
            const auto [x, y] = meas.GetShaftSensors().GetPlace(a, b);
            return {a, b, x, y};
        }
        case DataType::IrTemperature:
            return {meas.GetValue(0), CelsiusToFahrenheit(meas.GetValue(0))};
        default:
            return {meas.GetValue(0), meas.GetValue(1), meas.GetValue(2)};
    }
}

/// Whether a stream holds so many more bytes. To be asked before memory is taken, since a damaged file may
/// name any length.
bool HasBytes(kovra::Stream& stream, int64_t count) {
    return count >= 0 && count <= stream.Len() - stream.Tell();
}

/// Older programs stored both extremes for each sample. They are taken in turn, the greater one first.
bool LoadOldDorn(kovra::Stream& stream, uint32_t count, Meas& meas) {
    auto& samples = meas.m_sampleSignals.at(0).signal;
    auto& trigs = meas.m_trigs.at(0).signal;
    samples.SetLen(count);
    trigs.SetLen(count);
    if (count == 0) return true;

    std::vector<double> oldMins(count);
    std::vector<double> oldMaxs(count);
    const auto bytes = static_cast<uint32_t>(count * sizeof(double));
    if (!stream.ReadBuf(oldMins.data(), bytes))
        return FailedCall("stream.ReadBuf(&oldMins.front(), oldMins.size() * sizeof(oldMins[0]))");
    if (!stream.ReadBuf(oldMaxs.data(), bytes))
        return FailedCall("stream.ReadBuf(&oldMaxs.front(), oldMaxs.size() * sizeof(oldMaxs[0]))");
    if (!stream.ReadBuf(trigs.Data(), trigs.BufLen()))
        return FailedCall("stream.ReadBuf(m_trigs[0].signal.Data(), m_trigs[0].signal.BufLen())");

    const bool minFirst = std::abs(oldMins[0]) > std::abs(oldMaxs[0]);
    for (uint32_t i = 0; i < count; ++i)
        samples.Element(i) = ToSample((i % 2 == 0) == minFirst ? oldMins[i] : oldMaxs[i]);
    return true;
}

}  // namespace

Meas::Meas() {
    m_param.type = DataType{};
}

Meas::Meas(const kovra::DataCellTypeParam& param) : Meas() {
    SetParam(param);
}

void Meas::SetParam(const kovra::DataCellTypeParam& param) {
    if (param.type != m_param.type) {
        const Shape shape = ShapeOf(param.type);
        SetLists(m_sampleSignals, shape.samples, shape.validSamples);
        SetLists(m_trigs, shape.trigs, shape.validTrigs ? shape.trigs : 0);
        m_acsensors.resize(shape.acSensors);
        m_dcsensors.resize(shape.dcSensors);
        m_veskos.resize(param.type == DataType::Vesko ? 1 : 0);
        m_recorderReports = std::vector<RecorderReport>(param.type == DataType::Record ? 1 : 0);

        const std::vector<std::string> names = ChannelNames(param);
        m_history = {};
        m_history.initCnt(static_cast<uint32_t>(names.size()));
        std::ranges::copy(names, m_history.m_names.begin());
    }
    m_param = param;
    reset();
}

void Meas::setUnknown() {
    SetParam(Meas().m_param);
}

void Meas::reset() {
    m_status = Nothing;
    m_refresh = true;
    m_newData = false;
    m_unfinished = false;
    m_savePrepared = false;
    m_head.status = 0;
}

void Meas::resetData() {
    m_head = {};
    kovra::SetUndefinedValue(m_head.speed);
    for (auto& samples : m_sampleSignals)
        std::ranges::fill(samples.signal, FLT_MAX);
    std::ranges::fill(m_recorderReports, RecorderReport());
}

void Meas::SetSensors(const kovra::Sensors& sensors) {
    std::copy_n(sensors.ac, m_acsensors.Len(), m_acsensors.begin());
    std::copy_n(sensors.dc, m_dcsensors.Len(), m_dcsensors.begin());
}

const containers::Signal<float>* Meas::GetSignal(uint32_t index) const {
    if (index >= m_sampleSignals.Len()) return nullptr;
    const auto& samples = m_sampleSignals.at(index);
    return samples.valid && samples.signal.Len() > 0 ? &samples.signal : nullptr;
}

float Meas::GetValue(uint32_t signal, uint32_t index) const {
    const containers::Signal<float>* const samples = GetSignal(signal);
    return samples && index < samples->Len() ? samples->Element(index) : FLT_MAX;
}

mathm::ShaftSensors Meas::GetShaftSensors() const {
    const auto of = [](const auto& sensors) {
        return mathm::ShaftSensors(sensors.at(0).angle, sensors.at(1).angle);
    };
    return m_acsensors.Len() == 2   ? of(m_acsensors)
           : m_dcsensors.Len() == 2 ? of(m_dcsensors)
                                    : mathm::ShaftSensors();
}

bool Meas::isCsvAble() const {
    return m_status == Done && GetSignal(0);
}

bool Meas::isCsvTrendAble() const {
    return m_history.m_channels.Len() > 0 && m_history.m_channels.at(0).Len() > 0;
}

bool Meas::SetPreview(kovra::DataPreview& preview) const {
    double values[3];
    std::ranges::fill(values, kovra::GetUndefinedValue());
    if (const auto* const samples = GetSignal(0); samples && m_param.IsStatic())
        std::copy_n(samples->begin(), std::min<uint32_t>(samples->Len(), 3), values);
    preview.Set(m_head.time, m_head.speed, values[0], values[1], values[2], m_head.status);
    return true;
}

bool Meas::SetDatacellFlag(uint8_t& flag) const {
    flag = m_head.status ? 3 : 1;
    return true;
}

void Meas::insertToTrend() {
    // Every channel gets a value for each time.
    const std::vector<float> values = TrendValues(*this);
    m_history.m_times.push_back(m_head.time);
    for (uint32_t i = 0; i < m_history.m_channels.Len(); ++i)
        m_history.m_channels.at(i).push_back(i < values.size() ? values[i] : FLT_MAX);
}

bool Meas::AppendTo(const std::string& path, const kovra::_FILETIME& time) {
    if (!m_newData) return true;
    // The time is set even if saving fails: what was measured together keeps one time.
    m_head.time = m_head.initial_time = time;
    const bool whole = path == m_savedPath && kovra::GetFileLen(path) == m_savedLength;
    if (!whole && !kovra::CutUnfinished(path, m_param, m_head.id, &m_isDamagePutAway))
        return FailedCall("kovra::CutUnfinished(path)");
    const kovra::Ret ret = kovra::AppendToFile(path, [&](kovra::Stream& out) {
        uint32_t size = 0;
        return PrepareSaveData(size, true) && SaveData(out, time);
    });
    m_newData = ret != kovra::Ret::NoError;
    if (m_newData) return FailedCall("kovra::AppendToFile(path)");
    m_savedPath = path;
    m_savedLength = kovra::GetFileLen(path);
    return true;
}

int64_t Meas::GetBufLen() const {
    const auto valid = [](const auto& list) {
        return std::ranges::count_if(list, [](const auto& item) { return item.valid; });
    };
    const int64_t samples = valid(m_sampleSignals) * int64_t{sizeof(double)} + valid(m_trigs);
    return kovra::DataHead::PACKED_SIZE + samples * m_param.GetOutDataLen() +
           valid(m_veskos) * int64_t{kovra::VeskoVal::SizeOf()};
}

bool Meas::PrepareSaveData(uint32_t& size, bool withDefinition) {
    size = 0;
    if (!m_newData) return true;
    size = kovra::DataHead::PACKED_SIZE;

    m_head.hasDefinition = withDefinition;
    if (withDefinition) size += m_param.SizeOf();

    const bool withSensors = withDefinition && !m_param.IsManualEntry();
    const auto addSensors = [&](const auto& sensors) {
        uint8_t* const flags[] = {&m_head.hasSensor1, &m_head.hasSensor2};
        for (uint32_t i = 0; i < sensors.Len(); ++i) {
            *flags[i] = withSensors;
            if (withSensors) size += sensors.at(i).SizeOf();
        }
    };
    addSensors(m_acsensors);
    addSensors(m_dcsensors);

    m_head.valueCount = m_sampleSignals.Len() ? m_sampleSignals.at(0).signal.Len() : 0;
    m_head.dataByteCount = 0;
    for (const auto& samples : m_sampleSignals) {
        if (samples.valid) m_head.dataByteCount += samples.signal.Len() * sizeof(double);
    }
    for (const auto& trigs : m_trigs) {
        if (trigs.valid) m_head.dataByteCount += trigs.signal.BufLen();
    }
    for (auto& vesko : m_veskos) {
        if (!vesko.valid) continue;
        base::MemoryOutput output;
        vesko::write(output, vesko.signal);
        if (!output.ok) return FailedCall("output.isOk()");
        vesko.mem = std::move(output.bytes);
        m_head.valueCount = 1;
        m_head.dataByteCount += static_cast<uint32_t>(vesko.mem.size());
    }
    size += m_head.dataByteCount;
    m_savePrepared = true;
    return true;
}

bool Meas::SaveData(kovra::Stream& stream, const kovra::_FILETIME& time) {
    if (!m_newData) return true;
    if (!m_savePrepared) return FailedCall("m_savePrepared");
    m_savePrepared = false;

    m_head.time = m_head.initial_time = time;
    m_head.avgByte = kovra::convertAvgTypeToByte(m_head.avg);
    if (!kovra::WriteHead(stream, m_head)) return FailedCall("stream.WriteItem(buf)");
    if (m_head.hasDefinition && !m_param.Serialize(stream)) return FailedCall("m_param.Serialize(stream)");

    const uint8_t hasSensor[] = {m_head.hasSensor1, m_head.hasSensor2};
    const auto writeSensors = [&](auto& sensors) {
        for (uint32_t i = 0; i < sensors.Len(); ++i) {
            if (hasSensor[i] && !sensors.at(i).Serialize(stream)) return false;
        }
        return true;
    };
    if (!writeSensors(m_acsensors)) return FailedCall("m_acsensors[iac].Serialize(stream)");
    if (!writeSensors(m_dcsensors)) return FailedCall("m_dcsensors[idc].Serialize(stream)");

    std::vector<double> values;
    for (const auto& samples : m_sampleSignals) {
        if (!samples.valid) continue;
        values.resize(samples.signal.Len());
        std::ranges::transform(samples.signal, values.begin(), FromSample);
        if (!stream.WriteBuf(values.data(), static_cast<uint32_t>(values.size() * sizeof(double))))
            return FailedCall("stream.WriteBuf(signalSave.Data(), signalSave.BufLen())");
    }
    for (const auto& trigs : m_trigs) {
        if (trigs.valid && !stream.WriteBuf(trigs.signal.Data(), trigs.signal.BufLen()))
            return FailedCall(
                "stream.WriteBuf(m_trigs[itrig].signal.Data(), m_trigs[itrig].signal.BufLen())");
    }
    for (const auto& vesko : m_veskos) {
        if (vesko.valid && !stream.WriteBuf(vesko.mem.data(), static_cast<uint32_t>(vesko.mem.size())))
            return FailedCall("stream.WriteBuf(&m_veskos[ivesko].mem[0], m_veskos[ivesko].mem.size())");
    }
    m_newData = false;
    return true;
}

bool Meas::LoadData(kovra::Stream& stream, int count) {
    if (m_param.type == DataType::Dorn && m_head.layout == 0) {
        constexpr int64_t valueBytes = 2 * sizeof(double) + 1;
        if (!HasBytes(stream, count * valueBytes)) return FailedCall("count <= stream.Len()");
        return LoadOldDorn(stream, static_cast<uint32_t>(count), *this);
    }
    if (m_param.type != DataType::Dorn && m_head.layout != 0) return false;
    if (!HasBytes(stream, count)) return FailedCall("count <= stream.Len()");

    int64_t left = m_head.dataByteCount;
    const auto take = [&left](int64_t bytes) {
        if (left < bytes) return false;
        left -= bytes;
        return true;
    };
    std::vector<double> values;
    for (auto& samples : m_sampleSignals) {
        samples.signal.SetLen(static_cast<uint32_t>(count));
        const int64_t bytes = count * int64_t{sizeof(double)};
        if (!samples.valid || !take(bytes)) {
            std::ranges::fill(samples.signal, 0.f);
            continue;
        }
        if (!HasBytes(stream, bytes)) return FailedCall("count <= stream.Len()");
        values.resize(static_cast<size_t>(count));
        if (!stream.ReadBuf(values.data(), static_cast<uint32_t>(bytes)))
            return FailedCall("stream.ReadBuf(signalLoad.Data(), signalLoad.BufLen())");
        std::ranges::transform(values, samples.signal.begin(), ToSample);
    }
    for (auto& trigs : m_trigs) {
        trigs.signal.SetLen(static_cast<uint32_t>(count));
        if (!trigs.valid || !take(count)) {
            std::ranges::fill(trigs.signal, uint8_t{0});
        } else if (!stream.ReadBuf(trigs.signal.Data(), trigs.signal.BufLen())) {
            return FailedCall("stream.ReadBuf(m_trigs[itrig].signal.Data(), m_trigs[itrig].signal.BufLen())");
        }
    }
    for (auto& vesko : m_veskos) {
        if (!vesko.valid) continue;
        vesko.signal = {};
        vesko.mem.resize(static_cast<size_t>(std::min<int64_t>(kovra::VeskoVal::SizeOf(), left)));
        left -= static_cast<int64_t>(vesko.mem.size());
        if (!stream.ReadBuf(vesko.mem.data(), static_cast<uint32_t>(vesko.mem.size())))
            return FailedCall("stream.ReadBuf(&mem[0], size)");
        base::MemoryInput input(vesko.mem);
        vesko::read(input, vesko.signal);
        if (!input.ok) return FailedCall("input.isOk()");
    }
    return true;
}

}  // namespace engine
