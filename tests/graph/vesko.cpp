#include "graph/vesko.h"

#include <cfloat>
#include <gtest/gtest.h>

#include "base/instrument.h"
#include "base/paths.h"
#include "engine/vesko.h"
#include "graph/chartbar.h"
#include "graph/recorder.h"
#include "graph/results.h"
#include "graphic/fonts.h"
#include "instrument/global.h"
#include "shipped.h"
#include "texts.h"

namespace {

using graph::VeskoPicture;
using graphic::Color;
using kovra::VeskoVal;
namespace color = graphic::color;

constexpr graphic::Region SCREEN{0, 0, 233, 278};

/// A picture of what is drawn, to be looked at pixel by pixel.
class Canvas {
public:
    Canvas() { m_picture.Create(SCREEN.Width(), SCREEN.Height()); }

    graphic::Surface* GetSurface() const { return m_picture.GetSurface(); }

    template <class Draw>
    void Paint(Draw draw) {
        graphic::Painter painter(m_picture.GetSurface());
        painter.SetColor(color::graphBckg);
        painter.FillRegion(SCREEN);
        draw(painter);
    }

    int Count(const Color& color, const graphic::Region& region = SCREEN) const {
        const graphic::Filter pixels(m_picture.GetSurface());
        int count = 0;
        for (int y = region.y1; y <= region.y2; ++y) {
            for (int x = region.x1; x <= region.x2; ++x)
                count += pixels.GetColor(x, y) == uint32_t(color.r << 16 | color.g << 8 | color.b);
        }
        return count;
    }

private:
    graphic::Picture m_picture;
};

class Vesko : public Instrument {
protected:
    Vesko() {
        base::paths::picturedir = Shipped("pictures");
        store.SetParam(definition);
        store.m_head.speed = 50;
    }

    void Draw(graph::CellObjectsForVesko& objects, VeskoVal value) {
        engine::vesko::calcAlertsAndPercent(value, 3000, 1);
        store.m_veskos.at(0).signal = value;
        store.m_status = engine::Meas::Done;
        canvas.Paint([&](graphic::Painter& painter) { objects.Draw(painter); });
    }

    kovra::DataCellTypeParam definition = Definition(kovra::DataType::Vesko);
    engine::Meas store;
    Canvas canvas;
};

TEST_F(Vesko, HasAllItsPictures) {
    const graph::CellObjectsForVesko objects;
    for (int i = 0; i <= static_cast<int>(VeskoPicture::Bearing32); ++i)
        EXPECT_EQ(objects.GetPicture(VeskoPicture(i)).GetWidth(), 32) << i;
}

TEST_F(Vesko, JudgesTheWorstValue) {
    graph::CellObjectsForVesko objects;
    objects.Init(store);
    objects.Split(SCREEN);
    // The limits at this speed are 2.5 mm/s and 0.68 g.
    struct {
        VeskoVal value;
        const Color& verdict;
        std::vector<const Color*> others;
    } const cases[] = {
        {{.acc = 0.67, .vel = 2.49}, color::ok, {&color::wrn, &color::err}},
        {{.acc = 0.1, .vel = 2.5}, color::wrn, {&color::err}},
        {{.acc = 1.37, .vel = 1}, color::err, {}},
    };
    const graphic::Region words{40, 84, 233, 110};
    for (const auto& [value, verdict, others] : cases) {
        Draw(objects, value);
        EXPECT_GT(canvas.Count(verdict, words), 50) << value.vel;
        for (const Color* other : others)
            EXPECT_EQ(canvas.Count(*other), 0) << value.vel;
    }

    // A value alone can condemn the machine, not call it sound; below 10 Hz a low velocity counts as missing.
    const struct {
        double speed;
        VeskoVal value;
        const Color& verdict;
        bool hasVerdict;
    } parts[] = {
        {50, {.acc = DBL_MAX, .vel = 1}, color::ok, false},
        {50, {.acc = DBL_MAX, .vel = 3}, color::wrn, true},
        {5, {.acc = 0.1, .vel = 0.1}, color::ok, false},
        {5, {.acc = 0.1, .vel = 9}, color::err, true},
        {5, {.acc = 1, .vel = 0.1}, color::wrn, true},
    };
    const graphic::Region below{0, 110, 233, 278};  // under the verdict or the reason for having none
    for (const auto& part : parts) {
        store.m_head.speed = part.speed;
        Draw(objects, part.value);
        EXPECT_EQ(canvas.Count(part.verdict, {0, 84, 233, 278}) > 50, part.hasVerdict) << &part - parts;
        EXPECT_EQ(canvas.Count(color::ok, below), 0);
    }
    const graphic::Region corner{160, 0, 233, 12};
    for (const uint32_t status : {0u, kovra::DataHead::LOSPEED}) {
        store.m_head.status = status;
        Draw(objects, {.vel = 9});
        EXPECT_EQ(canvas.Count(color::graphFrg, corner) > 0, status == 0) << "others show the status there";
    }
    store.m_head.status = 0;
    // Only the acceleration is green.
    Draw(objects, {.acc = 0.1, .vel = 0.1});
    EXPECT_EQ(canvas.Count(color::ok, {0, 0, 233, 47}), 0);
    EXPECT_GT(canvas.Count(color::ok, {0, 48, 233, 83}), 0);
    EXPECT_GT(canvas.Count(color::graphFrg, words), 40) << "the reason";
    store.m_head.speed = 50;

    const auto isNotJudged = [&] {
        canvas.Paint([&](graphic::Painter& painter) { objects.Draw(painter); });
        return canvas.Count(color::ok) + canvas.Count(color::wrn) + canvas.Count(color::err) == 0;
    };
    store.m_head.status = kovra::DataHead::ICP_ERROR[0];
    EXPECT_TRUE(isNotJudged()) << "nothing is known without the sensor";
    store.m_head.status = 0;
    for (const double unknown : {0.0, DBL_MAX}) {
        store.m_head.speed = unknown;
        EXPECT_TRUE(isNotJudged()) << "a machine that stands still";
        EXPECT_GT(canvas.Count(color::graphFrg, words), 50) << "the reason";
    }
    store.m_head.speed = 50;
    store.m_status = engine::Meas::Settling;
    EXPECT_TRUE(isNotJudged()) << "no complete result";
}

/// What the sensor can't give is stored as 0, and in older files as undefined.
TEST_F(Vesko, ShowsNothingThatTheSensorCannotGive) {
    using kovra::Unit;
    graph::CellObjectsForVesko objects;
    objects.Init(store);
    objects.Split(SCREEN);
    const auto count = [&](const Unit& sensor, VeskoVal value, const graphic::Region& region) {
        store.m_acsensors.at(0).unit = sensor;
        Draw(objects, value);
        return canvas.Count(color::ok, region) + canvas.Count(color::wrn, region) +
               canvas.Count(color::err, region);
    };
    constexpr graphic::Region velocity{40, 0, 233, 47}, acceleration{40, 48, 233, 83}, words{0, 84, 233, 278};
    EXPECT_GT(count(Unit::g, {}, velocity), 0) << "really silent";
    EXPECT_GT(count(Unit::g, {}, acceleration), 0);
    EXPECT_GT(count(Unit::g, {}, words), 0);
    for (const double missing : {0., DBL_MAX}) {
        SCOPED_TRACE(missing);
        EXPECT_GT(count(Unit::mm_in_sec, {.acc = missing, .vel = 1}, velocity), 0);
        EXPECT_EQ(count(Unit::mm_in_sec, {.acc = missing, .vel = 1}, acceleration), 0);
        EXPECT_EQ(count(Unit::mm_in_sec, {.acc = missing, .vel = 1}, words), 0);
        EXPECT_EQ(count(Unit::micron, {.acc = missing, .vel = missing}, SCREEN), 0);
    }
}

/// The words for all findings have room on the whole screen as in a cell.
TEST_F(Vesko, PutsAllFindingsInWords) {
    const VeskoVal one = {.vel = 9, .unbalance = 3};
    const VeskoVal all = {.acc = 3, .vel = 9, .unbalance = 3, .misalignment = 4, .looseness = 5, .other = 6};
    graph::CellObjectsForVesko objects;
    objects.Init(store);
    for (const graphic::Region& region : {SCREEN, graphic::Region{0, 0, 233, objects.GetMinHeight() - 1}}) {
        objects.Split(region);
        const graphic::Region words{36, 84, region.x2, region.y2};
        Draw(objects, one);
        const int few = canvas.Count(color::graphFrg, words);
        EXPECT_GT(few, 50);
        Draw(objects, all);
        EXPECT_GT(canvas.Count(color::graphFrg, words), 1.8 * few);
    }
}

TEST_F(Vesko, ShowsTheSpectrumWhereItHasOne) {
    graph::CellObjectsForVesko objects;
    objects.m_spectrumView = true;
    objects.Init(store);
    EXPECT_FALSE(objects.m_spectrumView);
    objects.Split(SCREEN);
    objects.m_spectrumView = true;
    Draw(objects, {.vel = 1});
    EXPECT_GT(canvas.Count(color::ok), 0) << "a stored result has none";
    store.m_sampleSignals.at(0).signal.SetLen(1025);
    store.m_sampleSignals.at(0).signal.Element(50) = 2;
    Draw(objects, {.vel = 1});
    EXPECT_EQ(canvas.Count(color::ok), 0);
    EXPECT_GT(canvas.Count(color::graphSignal), 100);
}

TEST_F(Vesko, FollowsTheSettings) {
    graph::CellObjectsForVesko objects;
    EXPECT_EQ(objects.GetSpeedSourceText(), "");
    objects.SetSpeedSource(engine::SpeedSource::Entered);
    EXPECT_EQ(objects.GetSpeedSourceText(), "Manual");
    objects.RefreshSpeedSource(engine::SpeedSource::Tacho);
    EXPECT_EQ(objects.GetSpeedSourceText(), "Tacho");

    instrument::GlobalSettings settings;
    settings.speedUnit = kovra::Unit::RPM.id;
    instrument::SetGlobal(settings, false);
    objects.SetParams(definition);
    double shown = 0;
    objects.m_ordinateSpeed.Recalc(50, shown);
    EXPECT_EQ(shown, 3000);

    objects.Init(store);
    objects.Split(SCREEN);
    Draw(objects, {.vel = 1, .temperature = 50});
    const int celsius = canvas.Count(color::graphFrg, {0, 240, 233, 278});
    settings.units = kovra::ImperialMetric::Imperial;
    instrument::SetGlobal(settings, false);
    Draw(objects, {.vel = 1, .temperature = 50});
    EXPECT_NE(canvas.Count(color::graphFrg, {0, 240, 233, 278}), celsius) << "122°F";
    instrument::SetGlobal({}, false);
}

TEST(ChartBar, FillsWholeSegments) {
    const Color table[] = {{1, 0, 0}, {2, 0, 0}, {3, 0, 0}, {4, 0, 0}};
    graph::ChartBarVertical bar;
    bar.SetParams(3, 4, table);
    EXPECT_EQ(bar.GetElemsTotalHeight(), 12);
    bar.SetRegion(10, 10, 15, 23, 1);
    const std::pair<uint8_t, int> cases[] = {{0, 0},   {31, 0},  {32, 1}, {128, 2},
                                             {223, 3}, {224, 4}, {255, 4}};
    Canvas canvas;
    for (const auto& [percent, filled] : cases) {
        bar.SetPercentByte(percent);
        EXPECT_EQ(bar.GetColor(), table[std::max(filled - 1, 0)]) << int(percent);
        canvas.Paint([&](graphic::Painter& painter) { bar.Draw(painter); });
        for (int i = 0; i < 4; ++i)
            EXPECT_EQ(canvas.Count(table[i], {11, 20 - 3 * i, 14, 22 - 3 * i}), i < filled ? 12 : 0);
    }
}

/// How many rows the curve takes in a column.
int HeightAt(const Canvas& canvas, int x) {
    return canvas.Count(color::graphSignal, {x, 0, x, SCREEN.y2});
}

TEST(RecorderPreview, FillsFromTheLeftAndKeepsPeaks) {
    constexpr int points = 100'000;
    graph::RecPreview graph;
    graph.set("AC1", 2 * points);
    graph.setUnit(kovra::Unit::g, 1, 0);
    Canvas canvas;
    const auto redraw = [&] {
        canvas.Paint([&](graphic::Painter& painter) { graph.redraw(painter, SCREEN); });
    };
    redraw();
    EXPECT_EQ(canvas.Count(color::graphSignal), 0);

    // In parts, as a loader hands them over; one of them has a peak.
    for (int part = 0; part < 10; ++part) {
        wrapper::RecorderPreviewBuffer buffer{std::vector<float>(points / 10, -1),
                                              std::vector<float>(points / 10, 1)};
        if (part == 5) buffer.m_max[0] = 10;
        graph.setBuffer(buffer);
        EXPECT_TRUE(buffer.m_min.empty());
        redraw();
    }
    EXPECT_EQ(graph.m_buffer.m_min.size(), points);
    const int usual = HeightAt(canvas, 20);
    EXPECT_GT(usual, 10);
    EXPECT_EQ(HeightAt(canvas, 116), usual);
    EXPECT_EQ(HeightAt(canvas, 120), 0) << "not loaded yet";
    EXPECT_GT(HeightAt(canvas, 59), 4 * usual);

    // A graph that expects no more points than it has fills its whole width with them.
    Canvas again;
    graph::RecPreview whole;
    whole.setBuffer(graph.m_buffer);
    again.Paint([&](graphic::Painter& painter) { whole.redraw(painter, SCREEN); });
    EXPECT_EQ(HeightAt(again, 231), usual);
    EXPECT_GT(HeightAt(again, 117), 4 * usual);
}

TEST(RecorderPreview, ShowsSingleValuesInTheirUnit) {
    graph::RecPreview graph;
    graph.set("DC1", 3);
    graph.setUnit(kovra::Unit::mV, 0.5, 100);
    wrapper::RecorderPreviewBuffer buffer{{100, 300, FLT_MAX}, {}};
    graph.setBuffer(buffer);
    Canvas canvas;
    const auto texts = GetTexts(canvas.GetSurface(), [&] {
        canvas.Paint([&](graphic::Painter& painter) { graph.redraw(painter, SCREEN); });
    });
    EXPECT_EQ(texts, std::vector<std::string>{"DC1 0 ... 100 mV"});
    // From 0 to 100: a line over the whole height, up to the missing value.
    EXPECT_EQ(canvas.Count(color::graphSignal, {2, 275, 3, 276}), 2);
    EXPECT_EQ(canvas.Count(color::graphSignal, {117, 0, 233, 278}), 0);
}

TEST(RecorderActual, FitsItsRange) {
    graph::RecActual graph;
    EXPECT_TRUE(graph.m_samples.empty());
    Canvas canvas;
    for (const std::vector<float>& samples :
         {std::vector<float>{}, std::vector<float>{0}, std::vector<float>{0, FLT_MAX, 4, -5}}) {
        graph.set(samples, "AC1", kovra::Unit::g, true);
        canvas.Paint([&](graphic::Painter& painter) { graph.redraw(painter, SCREEN); });
    }
    EXPECT_GT(canvas.Count(color::graphSignal, {231, 276, 231, 276}), 0) << "-5 of 5";
}

}  // namespace
