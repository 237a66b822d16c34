#pragma once

#include <cmath>
#include <numbers>
#include <random>

#include "engine/meas.h"

// Believable results of a machine that turns at 24.75 Hz.

inline constexpr double TURNS = 24.75;

inline kovra::DataCellTypeParam Definition(kovra::DataType type) {
    kovra::DataCellTypeParam definition;
    definition.SetType(type, kovra::ImperialMetric::Metric, true);
    return definition;
}

/// Puts a complete result into a store: `value(i, signal)` gives the samples.
template <class Value>
void Fill(engine::Meas& store, const kovra::DataCellTypeParam& definition, uint32_t length, Value value) {
    store.SetParam(definition);
    store.m_head = {};
    store.m_head.speed = TURNS;
    for (uint32_t signal = 0; signal < store.m_sampleSignals.Len(); ++signal) {
        auto& samples = store.m_sampleSignals.at(signal).signal;
        samples.SetLen(length);
        for (uint32_t i = 0; i < length; ++i)
            samples.Element(i) = static_cast<float>(value(i, signal));
    }
    for (auto& trigs : store.m_trigs) {
        trigs.signal.SetLen(length);
        std::ranges::fill(trigs.signal, uint8_t{0});
    }
    store.m_status = engine::Meas::Done;
}

inline void FillSpectrum(engine::Meas& store, const kovra::DataCellTypeParam& definition) {
    const double step = definition.GetDeltaX();
    std::mt19937 random(1);
    std::uniform_real_distribution<double> noise(0.01, 0.05);
    Fill(store, definition, definition.GetOutDataLen(), [&](uint32_t i, uint32_t signal) {
        if (signal == 1) return std::fmod(i * 37.0, 360) - 180;
        const double frequency = i * step;
        double value = noise(random);
        for (const auto& [order, height] : {std::pair{1.0, 2.8}, {2.0, 1.1}, {3.0, 0.4}, {7.25, 0.8}})
            value += height * std::exp(-std::pow((frequency - order * TURNS) / (1.2 * step), 2));
        return value;
    });
}

inline double Vibration(double seconds) {
    const double turn = 2 * std::numbers::pi * TURNS * seconds;
    return 3.1 * std::sin(turn) + 1.2 * std::sin(2 * turn + 1) + 0.35 * std::sin(17.3 * turn);
}

inline void FillTime(engine::Meas& store, const kovra::DataCellTypeParam& definition) {
    const double step = definition.GetDeltaX();
    Fill(store, definition, definition.GetOutDataLen(),
         [&](uint32_t i, uint32_t) { return Vibration(i * step); });
}

inline void FillOrbit(engine::Meas& store, const kovra::DataCellTypeParam& definition) {
    const double step = definition.GetDeltaX();
    const uint32_t length = definition.GetOutDataLen();
    Fill(store, definition, length, [&](uint32_t i, uint32_t signal) {
        const double turn = 2 * std::numbers::pi * TURNS * i * step;
        return signal == 0 ? 31 * std::cos(turn) + 6 * std::cos(2 * turn) : 19 * std::sin(turn + 0.3);
    });
    store.m_acsensors.at(0).angle = 45;
    store.m_acsensors.at(1).angle = 135;
    for (int turn = 0; turn / (TURNS * step) < length - 1; ++turn)
        store.m_trigs.at(0).signal.Element(std::lround(turn / (TURNS * step))) = 1;
}

inline void FillOrders(engine::Meas& store, const kovra::DataCellTypeParam& definition) {
    static constexpr double heights[] = {0.12, 2.84, 1.13, 0.41, 0.22, 0.09, 0.31, 0.05, 0.04, 0.11, 0.02};
    Fill(store, definition, definition.GetOutDataLen(),
         [](uint32_t i, uint32_t signal) { return signal == 0 ? heights[i] : i * 31.0 - 150; });
}
