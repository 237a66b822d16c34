#include "graph/cellobjects.h"
#include "graph/gallery.h"
#include "graph/results.h"
#include "graphic/fonts.h"

namespace {

using kovra::DataType;
using kovra::GraphProperties;
using kovra::Unit;
using FillStore = void (*)(engine::Meas&, const kovra::DataCellTypeParam&);

/// A graph set where a cell has it: inside the frame, below the title.
GraphExhibit::Draw Curve(
    DataType type, FillStore fill, const GraphProperties& properties = {},
    void (*use)(graph::CellObjects&) = [](graph::CellObjects&) {}) {
    return [=](graphic::Painter& painter, graphic::Region cell) {
        kovra::DataCellTypeParam definition = Definition(type);
        engine::Meas store;
        fill(store, definition);
        const auto objects = graph::CellObjects::Create(type);
        objects->Init(store);
        objects->SetParams(definition);
        objects->SetProperties(properties);
        if (!MakeRoom(cell, objects->GetMinHeight() + 13)) return;
        objects->Split({cell.x1 + 1, cell.y1 + 12, cell.x2 - 1, cell.y2 - 1});

        painter.SetColor(graphic::color::graphBckg);
        painter.FillRegion(cell);
        painter.SetColor(graphic::color::graphFrg);
        painter.SetFont(graphic::fonts::get(0));
        painter.TextLT(cell.x1 + 2, cell.y1 + 1, "Pump DE horizontal");
        objects->Draw(painter);
        use(*objects);
        objects->Draw(painter);
        painter.SetColor(graphic::color::borderNoSel);
        painter.FrameRegion(cell, 1);
    };
}

void NoResult(engine::Meas& store, const kovra::DataCellTypeParam& definition) {
    store.SetParam(definition);
}

/// Long numbers, as of the lines in a spectrum up to 25.6 kHz.
void FillFast(engine::Meas& store, const kovra::DataCellTypeParam& definition) {
    kovra::DataCellTypeParam fast = definition;
    const float highest = 25600;
    fast.SetLowpass(&highest);
    const uint32_t length = fast.GetOutDataLen();
    Fill(store, fast, length,
         [=](uint32_t i, uint32_t) { return i % 170 == 105 ? 2.8 - 1.9 * i / length : 0.02; });
}

/// How the machine was when it was new.
const kovra::ReferenceSpectrum& Reference() {
    static const kovra::ReferenceSpectrum reference = [] {
        engine::Meas store;
        kovra::ReferenceSpectrum result;
        result.definition = Definition(DataType::Spec);
        FillSpectrum(store, result.definition);
        for (const float value : store.m_sampleSignals.at(0).signal)
            result.values.push_back(0.02 + 0.6 * value);
        return result;
    }();
    return reference;
}

constexpr auto Db = kovra::AxeMetrics::Db;
constexpr auto Log = kovra::AxeMetrics::Logarithmic;

const GraphExhibit exhibits[] = {
    {"time", Curve(DataType::Time, FillTime)},
    {"time_none", Curve(DataType::Time, NoResult)},
    {"time_zoomed", Curve(DataType::Time, FillTime, {},
                          [](graph::CellObjects& objects) {
                              for (int i = 0; i < 5; ++i)
                                  objects.ZoomRight();
                              objects.ZoomUp();
                          })},
    {"spectrum", Curve(DataType::Spec, FillSpectrum)},
    {"spectrum_reference", Curve(DataType::Spec, FillSpectrum, {},
                                 [](graph::CellObjects& objects) {
                                     objects.SetReference(&Reference());
                                     for (int i = 0; i < 3; ++i)
                                         objects.ZoomRight();
                                 })},
    {"spectrum_peaks", Curve(DataType::Spec, FillSpectrum, {.peaksList = true})},
    {"spectrum_peaks_long", Curve(DataType::Spec, FillFast, {.peaksList = true, .unit = Unit::inch_in_sec})},
    {"spectrum_log",
     Curve(DataType::Spec, FillSpectrum, {.xMetric = Log, .yMetric = Log, .dbRange = 80, .peaksList = true})},
    {"spectrum_db", Curve(DataType::Spec, FillSpectrum, {.yMetric = Db})},
    {"spectrum_lines", Curve(DataType::Spec, FillSpectrum, {.lines = kovra::GraphLines::Discrete},
                             [](graph::CellObjects& objects) {
                                 for (int i = 0; i < 5; ++i)
                                     objects.ZoomRight();
                                 objects.CursorRight(3);
                             })},
    {"orbit", Curve(DataType::Orbit, FillOrbit)},
    {"orbit_ab", Curve(DataType::Orbit, FillOrbit, {.orbitView = kovra::GraphViewOrbit::AB})},
    {"orbit_xy", Curve(DataType::Orbit, FillOrbit, {.orbitView = kovra::GraphViewOrbit::XY})},
    {"orders", Curve(DataType::Orda, FillOrders)},
};

}  // namespace
