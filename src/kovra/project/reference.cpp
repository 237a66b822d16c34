#include "kovra/project/reference.h"

#include "kovra/measure/sensors.h"
#include "kovra/project/trend.h"

namespace kovra {

namespace {

/// Passes over a sensor, which a reference doesn't need.
bool SkipSensor(Stream& stream, const DataCellTypeParam& definition) {
    if (definition.IsAc()) return ACSensorParam().Deserialize(stream);
    return definition.IsDc() && DCSensorParam().Deserialize(stream);
}

template <class T>
bool WriteValues(Stream& stream, const std::vector<T>& values) {
    return stream.WriteBuf(values.data(), static_cast<uint32_t>(values.size() * sizeof(T)));
}

}  // namespace

// The file begins with the position of its directory, which lists the data cells up to the end of the file.

bool ReferenceFile::Open(const std::string& path) {
    m_directory.clear();
    int64_t position = 0;
    if (!m_file.OpenForReading(path.c_str()) || !m_file.ReadBuf(&position, sizeof position) ||
        !m_file.SeekFromSet(position))
        return false;

    const int64_t end = m_file.Len();
    while (m_file.Tell() < end) {
        uint32_t id = 0;
        int64_t block = 0;
        if (!m_file.ReadBuf(&id, sizeof id) || !m_file.ReadBuf(&block, sizeof block)) {
            m_directory.clear();
            return false;
        }
        m_directory[id] = block;
    }
    return true;
}

bool ReferenceFile::Stream_GetRef(uint32_t id, Stream*& stream) {
    const auto found = m_directory.find(id);
    if (found == m_directory.end() || !m_file.SeekFromSet(found->second)) return false;
    stream = &m_file;
    return true;
}

bool ReferenceFile::Create(const std::string& path) {
    m_directory.clear();
    return m_file.OpenForWritingTrunc(path.c_str()) && m_file.WriteItem(int64_t{0});
}

bool ReferenceFile::Stream_PushRef(uint32_t id, Stream*& stream) {
    if (!m_file.CheckDscr() || !m_directory.try_emplace(id, m_file.Tell()).second) return false;
    stream = &m_file;
    return true;
}

bool ReferenceFile::Finish() {
    const int64_t position = m_file.Tell();
    for (const auto& [id, block] : m_directory) {
        if (!m_file.WriteItem(id) || !m_file.WriteItem(block)) return false;
    }
    return m_file.Rewind() && m_file.WriteItem(position) && m_file.Close();
}

bool Reference::LoadHead(Stream& stream, const DataCellTypeParam* cellDefinition) {
    Close();
    if (!ReadHead(stream, head)) return false;
    if (head.hasDefinition) {
        if (!definition.Deserialize(stream)) return false;
    } else {
        if (!cellDefinition) return false;
        definition = *cellDefinition;
    }
    return (!head.hasSensor1 || SkipSensor(stream, definition)) &&
           (!head.hasSensor2 || SkipSensor(stream, definition));
}

bool Reference::SaveHead(Stream& stream, const _FILETIME& time, double speed,
                         const DataCellTypeParam* definition) {
    if (!definition) return false;
    DataHead head;
    head.time = time;
    head.initial_time = time;
    head.speed = speed;
    head.hasDefinition = 1;
    head.valueCount = static_cast<uint32_t>(definition->GetOutDataLen());
    return WriteHead(stream, head) && definition->Serialize(stream);
}

bool ReferenceValue::Load(Stream& stream, const DataCellTypeParam* cellDefinition) {
    return LoadHead(stream, cellDefinition) && stream.ReadBuf(&value, sizeof value);
}

bool ReferenceValue::Save(Stream& stream, double value, const _FILETIME& time, double speed,
                          const DataCellTypeParam* definition) {
    return SaveHead(stream, time, speed, definition) && stream.WriteItem(value);
}

template <class T>
bool ReferenceSpectrum::LoadAs(Stream& stream, const DataCellTypeParam* cellDefinition) {
    if (!LoadHead(stream, cellDefinition)) return false;
    // A damaged count must not ask for memory.
    if ((stream.Len() - stream.Tell()) / int64_t{sizeof(T)} < head.valueCount) return false;

    std::vector<T> stored(head.valueCount);
    if (!stored.empty() && !stream.ReadBuf(stored.data(), static_cast<uint32_t>(stored.size() * sizeof(T))))
        return false;
    values.assign(stored.begin(), stored.end());
    return true;
}

bool ReferenceSpectrum::Load(Stream& stream, const DataCellTypeParam* cellDefinition) {
    return LoadAs<double>(stream, cellDefinition);
}

bool ReferenceSpectrum::LoadFloat(Stream& stream, const DataCellTypeParam* cellDefinition) {
    return LoadAs<float>(stream, cellDefinition);
}

bool ReferenceSpectrum::Save(Stream& stream, const std::vector<double>& values, const _FILETIME& time,
                             double speed, const DataCellTypeParam* definition) {
    return SaveHead(stream, time, speed, definition) && WriteValues(stream, values);
}

bool ReferenceSpectrum::SaveFloat(Stream& stream, const std::vector<float>& values, const _FILETIME& time,
                                  double speed, const DataCellTypeParam* definition) {
    return SaveHead(stream, time, speed, definition) && WriteValues(stream, values);
}

}  // namespace kovra
