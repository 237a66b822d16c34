#include "engine/vesko.h"
#include "graph/chartbar.h"
#include "graph/gallery.h"
#include "graph/recorder.h"
#include "graph/results.h"
#include "graph/vesko.h"
#include "graphic/fonts.h"

namespace {

using kovra::VeskoVal;

enum class Show { Cell, Screen, Spectrum };

using Change = void (*)(engine::Meas&);

GraphExhibit::Draw Diagnosis(
    VeskoVal value, Show show, Change change = [](engine::Meas&) {}) {
    return [=](graphic::Painter& painter, graphic::Region cell) {
        if (!MakeRoom(cell, 139)) return;
        kovra::DataCellTypeParam definition = Definition(kovra::DataType::Vesko);
        engine::Meas store;
        Fill(store, definition, 1025, [](uint32_t i, uint32_t) {
            double level = 0.02 + 0.01 * (i * 7919 % 13);
            for (const auto& [order, height] : {std::pair{1.0, 5.1}, {2.0, 1.9}, {3.0, 0.7}})
                level += height * std::exp(-std::pow(i - order * TURNS, 2));
            return level;
        });
        store.m_veskos.at(0).signal = value;
        engine::vesko::calcAlertsAndPercent(store.m_veskos.at(0).signal, 60 * TURNS, 1);
        change(store);

        graph::CellObjectsForVesko objects;
        objects.Init(store);
        objects.SetSpeedSource(engine::SpeedSource::Selected);
        objects.SetParams(definition);
        objects.SetProperties({.peaksList = true});
        objects.m_spectrumView = show == Show::Spectrum;
        painter.SetColor(graphic::color::graphBckg);
        painter.FillRegion(cell);
        if (show == Show::Cell) {
            painter.SetFont(graphic::fonts::get(0));
            painter.SetColor(graphic::color::graphFrg);
            painter.TextLT(cell.x1 + 2, cell.y1 + 1, "Pump DE horizontal");
            cell.y1 += 12;
        }
        objects.Split(cell);
        objects.Draw(painter);
    };
}

std::vector<float> Samples(size_t count) {
    std::vector<float> samples(count);
    for (size_t i = 0; i < count; ++i)
        samples[i] = static_cast<float>(Vibration(i / 8192.));
    return samples;
}

void Live(graphic::Painter& painter, const graphic::Region& region) {
    graph::RecActual graph;
    graph.set(Samples(4096), "AC1", kovra::Unit::mm_in_sec, true);
    graph.redraw(painter, region);
}

/// Three quarters of a run-up are loaded.
void Preview(graphic::Painter& painter, const graphic::Region& region) {
    graph::RecPreview graph;
    graph.set("AC2", 4000);
    graph.setUnit(kovra::Unit::g, 1, 0);
    wrapper::RecorderPreviewBuffer buffer;
    for (int i = 0; i < 3000; ++i) {
        const double level = 0.3 + 4 / (1 + std::pow((i - 2100) / 150., 2)) + 0.02 * (i * 7919 % 13);
        buffer.m_min.push_back(static_cast<float>(-0.9 * level));
        buffer.m_max.push_back(static_cast<float>(level));
    }
    graph.setBuffer(buffer);
    graph.redraw(painter, region);
}

void Speed(graphic::Painter& painter, const graphic::Region& region) {
    graph::RecPreview graph;
    graph.set("Tacho", 60);
    graph.setUnit(kovra::Unit::RPM, 60, 0);
    wrapper::RecorderPreviewBuffer buffer;
    for (int i = 0; i < 60; ++i)
        buffer.m_min.push_back(i < 4 ? 0 : 50 * (1 - std::exp(-0.08f * (i - 4))));
    graph.setBuffer(buffer);
    graph.redraw(painter, region);
}

void Bars(graphic::Painter& painter, const graphic::Region& region) {
    painter.SetColor(graphic::color::graphBckg);
    painter.FillRegion(region);
    graph::ChartBarVertical bar;
    bar.SetParams(region.Height() / 24, graphic::color::barsTemperatureLen, graphic::color::barsTemperature);
    int x = region.x1 + 10;
    for (const uint8_t percent : {0, 40, 128, 200, 255}) {
        const int y = region.y1 + 5;
        bar.SetRegion(x, y, x + 31, y + bar.GetElemsTotalHeight() + 1, 1);
        bar.SetPercentByte(percent);
        bar.Draw(painter);
        x += 42;
    }
}

const VeskoVal sound = {.acc = 0.21, .vel = 0.83, .unbalance = 0.7, .other = 0.3};
const VeskoVal halfKnown = {.acc = DBL_MAX, .vel = 0.83, .unbalance = 0.7, .other = 0.3};
const VeskoVal unbalanced = {.acc = 0.16, .vel = 3.6, .unbalance = 3.4, .other = 0.9, .temperature = 51.2};
const VeskoVal broken = {.acc = 1.4,
                         .vel = 8.72,
                         .unbalance = 5.5,
                         .misalignment = 4.9,
                         .looseness = 2.7,
                         .other = 3.1,
                         .temperature = 83};

const GraphExhibit exhibits[] = {
    {"vesko_none",
     Diagnosis({}, Show::Cell, [](engine::Meas& store) { store.m_status = engine::Meas::Nothing; })},
    {"vesko_stopped", Diagnosis(sound, Show::Cell, [](engine::Meas& store) { store.m_head.speed = 0; })},
    {"vesko_no_sensor",
     Diagnosis({}, Show::Cell,
               [](engine::Meas& store) { store.m_head.status = kovra::DataHead::ICP_ERROR[0]; })},
    {"vesko_velocity", Diagnosis(halfKnown, Show::Cell)},
    {"vesko_slow", Diagnosis(sound, Show::Cell, [](engine::Meas& store) { store.m_head.speed = 5; })},
    {"vesko_slow_broken", Diagnosis(broken, Show::Cell, [](engine::Meas& store) { store.m_head.speed = 5; })},
    {"vesko_sound", Diagnosis(sound, Show::Cell)},
    {"vesko_unbalanced", Diagnosis(unbalanced, Show::Cell)},
    {"vesko_broken", Diagnosis(broken, Show::Cell)},
    {"vesko_screen", Diagnosis(unbalanced, Show::Screen)},
    {"vesko_spectrum", Diagnosis(unbalanced, Show::Spectrum)},
    {"recorder_live", Live},
    {"recorder_preview", Preview},
    {"recorder_speed", Speed},
    {"bars", Bars},
};

}  // namespace
