#pragma once

#include <map>
#include <string>
#include <vector>

#include "kovra/measure/datacelltypeparam.h"
#include "kovra/measure/datahead.h"

// References: stored results that a graph shows beside those of its data cell. The PC software prepares them,
// in one file for the whole project or in a file for a data cell. Either holds blocks of a head, a definition
// and values.
namespace kovra {

/// The references of a project:
///
///     Stream* stream = nullptr;
///     if (file.Stream_GetRef(id, stream)) value.Load(*stream, &definition);
class ReferenceFile {
public:
    bool Open(const std::string& path);
    void Close() { m_file.Close(); }

    /// Gives the file's own stream, set to where the block of a data cell begins. It is good until the next
    /// call.
    bool Stream_GetRef(uint32_t id, Stream*& stream);

    // Writing: Create, then Stream_PushRef and a block for each data cell, then Finish.
    bool Create(const std::string& path);
    bool Stream_PushRef(uint32_t id, Stream*& stream);
    bool Finish();

private:
    StreamFileBuffered m_file;
    std::map<uint32_t, int64_t> m_directory;  // where each data cell's block begins
};

class Reference {
public:
    virtual ~Reference() = default;
    virtual void Close() = 0;  // forgets the values

    DataHead head;
    DataCellTypeParam definition;

protected:
    /// Reads up to the values. A block without a definition takes `cellDefinition`, and fails when that is
    /// null.
    bool LoadHead(Stream& stream, const DataCellTypeParam* cellDefinition);
    static bool SaveHead(Stream& stream, const _FILETIME& time, double speed,
                         const DataCellTypeParam* definition);
};

class ReferenceValue : public Reference {
public:
    void Close() override {}
    bool Load(Stream& stream, const DataCellTypeParam* cellDefinition);
    static bool Save(Stream& stream, double value, const _FILETIME& time, double speed,
                     const DataCellTypeParam* definition);

    double value = 0;
};

/// A data cell's own file holds the values of a spectrum as doubles, the project's file as floats.
class ReferenceSpectrum : public Reference {
public:
    void Close() override { values.clear(); }
    bool Load(Stream& stream, const DataCellTypeParam* cellDefinition);
    bool LoadFloat(Stream& stream, const DataCellTypeParam* cellDefinition);

    // There must be as many values as the definition gives.
    static bool Save(Stream& stream, const std::vector<double>& values, const _FILETIME& time, double speed,
                     const DataCellTypeParam* definition);
    static bool SaveFloat(Stream& stream, const std::vector<float>& values, const _FILETIME& time,
                          double speed, const DataCellTypeParam* definition);

    std::vector<double> values;

private:
    template <class T>
    bool LoadAs(Stream& stream, const DataCellTypeParam* cellDefinition);
};

}  // namespace kovra
