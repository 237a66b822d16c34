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

/// Converts a value between units. The result is missing when they have nothing in common.
double Convert(double value, const kovra::Unit& from, const kovra::Unit& to);
/// Converts a value of one definition into that of another. The result is missing when there is no fixed
/// factor between them, as between RMS values and true peaks.
double Convert(double value, const kovra::DataCellTypeParam& from, const kovra::DataCellTypeParam& to);
/// The factor between the detectors of two definitions alone; 0 for none.
double GetDetectFactor(const kovra::DataCellTypeParam& from, const kovra::DataCellTypeParam& to);

/// The alarm zone of a result that is one value; none when its signal was bad. `limits` are those of the
/// definition, null for none.
wrapper::AlarmEx Judge(const engine::Meas& store, const kovra::DataCellTypeParam& definition,
                       const wrapper::LimitsChecker* limits);

/// Whether the colour of an alarm zone can hardly be seen on the background, and needs something dark or
/// light behind it. The zones have the same colours in both themes.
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
        graphic::Color color = graphic::color::graphFrg;  // for the value
        char zone = ' ';                                  // the letter of the alarm zone
        std::string reference;                            // the value to compare with
    };
    virtual std::vector<Line> GetLines() const = 0;

    bool HasResult() const;

private:
    graphic::Region m_region;
};

/// Shows results that are one value or a few.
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

/// Shows how long and how large a recording is by now.
class CellObjectsForRecord : public CellObjectsWithLines {
public:
    int GetMinHeight() const override;

private:
    std::vector<Line> GetLines() const override;
};

}  // namespace graph
