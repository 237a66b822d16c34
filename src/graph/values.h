#pragma once

#include <string>
#include <vector>

#include "graph/cellobjects.h"
#include "graph/ordinate.h"

// The graph sets of results without a curve.
namespace wrapper {
struct AlarmEx;
class LimitsChecker;
}  // namespace wrapper

namespace graph {

/// Missing when the units have nothing in common.
double Convert(double value, const kovra::Unit& from, const kovra::Unit& to);
/// From the values of one definition to those of another. Missing when nothing fixed lies between them, as
/// between RMS values and true peaks.
double Convert(double value, const kovra::DataCellTypeParam& from, const kovra::DataCellTypeParam& to);
/// The factor between their detectors alone; 0 for none.
double GetDetectFactor(const kovra::DataCellTypeParam& from, const kovra::DataCellTypeParam& to);

/// The alarm zone of a result that is one value; none when its signal was bad. `limits` are those of the
/// definition, null for none.
wrapper::AlarmEx Judge(const engine::Meas& store, const kovra::DataCellTypeParam& definition,
                       const wrapper::LimitsChecker* limits);

/// Alarm zones have the same colours in both themes. One that can hardly be seen on the background needs
/// something dark or light behind it.
bool IsFaint(const graphic::Color& zone);

/// Lines of a caption and a value, one under another. They use the room that they get: with more of it the
/// values are written larger.
class CellObjectsWithLines : public CellObjects {
public:
    void SetParams(kovra::DataCellTypeParam&) override {}
    bool SetProperties(const kovra::GraphProperties&) override { return true; }
    void Split(const graphic::Region& region) override { m_region = region; }
    void Draw(graphic::Painter& painter) override;

protected:
    struct Line {
        std::string caption;
        std::string value;
        std::string unit;
        graphic::Color color = graphic::color::graphFrg;  // of the value
        char zone = ' ';                                  // the letter of the alarm zone
        std::string reference;                            // beside it
    };
    virtual std::vector<Line> GetLines() const = 0;

    bool HasResult() const;

private:
    graphic::Region m_region;
};

/// Single values, as most kinds give them that are no signals.
class CellObjectsForValues : public CellObjectsWithLines {
public:
    explicit CellObjectsForValues(kovra::DataType type);

    void SetParams(kovra::DataCellTypeParam& definition) override;
    bool SetProperties(const kovra::GraphProperties& properties) override;
    void SetReference(const kovra::ReferenceValue* reference) override { m_reference = reference; }
    void SetLimits(const wrapper::LimitsChecker* limits) override { m_limits = limits; }
    int GetMinHeight() const override;

private:
    std::vector<Line> GetLines() const override;
    void AddVerdict(Line& line) const;

    kovra::DataType m_type;
    kovra::DataCellTypeParam m_definition;
    kovra::GraphProperties m_properties;
    const kovra::ReferenceValue* m_reference = nullptr;
    const wrapper::LimitsChecker* m_limits = nullptr;
};

/// How a recording goes on.
class CellObjectsForRecord : public CellObjectsWithLines {
public:
    int GetMinHeight() const override;

private:
    std::vector<Line> GetLines() const override;
};

}  // namespace graph
