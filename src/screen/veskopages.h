#pragma once

#include <span>
#include <string>

#include "engine/meas.h"
#include "graph/curves.h"
#include "graph/vesko.h"
#include "graphic/painter.h"

// What the machine diagnosis and the meter measure on a channel, and the pages on which the meter shows it.
namespace screen {

/// The results of one channel, and the graphs that show some of them.
struct VeskoChannel {
    engine::Meas measVesko;
    engine::Meas measDispRms, measDispPeak, measDispPeakPeak;
    engine::Meas measVelRms, measVelPeak, measVelSpec;
    engine::Meas measAccRms, measAccPeak, measAccTime, measAccGenv, measAccSpec;

    // Whether the sensor can give displacement, velocity and acceleration.
    bool dispOk = false;
    bool velOk = false;
    bool accOk = false;

    graph::CellObjectsForVesko graphVesko;
    graph::CellObjectsForSpec graphSpec;
    graph::CellObjectsForTime graphTime;
};

/// Where the parts of the screen are.
struct VeskoRegions {
    graphic::Region main;  // below the first status line
    graphic::Region spec;  // below both status lines
    graphic::Region graph;
    graphic::Region bottom;  // three lines below the graph
};

/// By which limits a value is judged.
enum class Judged { Not = -1, Velocity = 0, Acceleration = 1 };

/// What a value says about the machine.
enum class Condition { Unknown, Ok, Warning, Danger };

/// Judges a result by the alarm standard of the settings. The speed is in Hz, not defined when it is not
/// known.
Condition Judge(const engine::Meas& meas, Judged kind, const kovra::VeskoParam& settings, double speed);

/// The verdict on the machine: one value is enough to condemn it, but with the maker's limits both are needed
/// to call it sound.
Condition Judge(const engine::Meas& velocity, const engine::Meas& acceleration,
                const kovra::VeskoParam& settings, double speed);

/// Draws the pages of the meter, each for one question of the user.
class MeterPages {
public:
    MeterPages(graphic::Painter& painter, const VeskoRegions& regions, VeskoChannel& channel,
               const kovra::VeskoParam& settings, double speed);

    void DrawCondition();  // velocity for the machine, acceleration for its bearings
    void DrawSpectrum();
    void DrawWaveform();
    void DrawBands();  // the acceleration in three frequency bands
    void DrawDisplacement();
    void DrawTemperature(const engine::Meas& meas);

private:
    struct Line {
        const engine::Meas& meas;
        const graph::Ordinate& ordinate;  // converts into the unit that is shown
        Judged kind = Judged::Not;
    };

    void DrawBox(int& top, graph::VeskoPicture picture, std::span<const Line> lines);
    void DrawLine(int x, int y, const Line& line);
    void DrawVerdict(int top);
    /// Below the graph: a value with its name above it.
    void DrawBelow(int x, const char* name, const std::string& value, const std::string& unit);
    void Write(int slot);  // sets the font, and the usual colour, for the texts to come

    graphic::Painter& m_painter;
    const VeskoRegions& m_regions;
    VeskoChannel& m_channel;
    const kovra::VeskoParam& m_settings;
    const double m_speed;

    // Heights of the fonts, and the gap between boxes.
    const int m_h1, m_h3, m_gap;
};

}  // namespace screen
