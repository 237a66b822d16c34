#include "graph/curves.h"

#include <cfloat>
#include <gtest/gtest.h>

#include "graph/results.h"
#include "graph/values.h"
#include "graphic/bmp.h"
#include "graphic/fonts.h"
#include "graphic/picture.h"
#include "instrument/global.h"
#include "texts.h"

namespace graph {
namespace {

using graphic::Region;
using kovra::DataType;
using kovra::GraphProperties;
using kovra::Unit;

constexpr Region REGION{0, 0, 233, 99};

/// What a graph set draws, to be looked at.
class Drawing {
public:
    explicit Drawing(CellObjects& objects) {
        EXPECT_TRUE(m_picture.Create(REGION.Width(), REGION.Height()));
        graphic::Painter painter(m_picture.GetSurface());
        objects.Draw(painter);
    }

    std::vector<uint8_t> Bits() {
        graphic::Bmp bmp;
        EXPECT_TRUE(graphic::dump(m_picture.GetSurface(), bmp));
        return bmp.bits;
    }

    std::vector<uint32_t> LowerHalf() {
        const graphic::Filter filter(m_picture.GetSurface());
        std::vector<uint32_t> colors;
        for (int y = REGION.Height() / 2; y < REGION.Height(); ++y)
            for (int x = 0; x < REGION.Width(); ++x)
                colors.push_back(filter.GetColor(x, y));
        return colors;
    }

    /// How many pixels are not black in each column, between two rows.
    std::vector<int> Columns(int from, int to) {
        const graphic::Filter filter(m_picture.GetSurface());
        std::vector<int> counts(REGION.Width());
        for (int x = 0; x < REGION.Width(); ++x)
            for (int y = from; y <= to; ++y)
                counts[x] += filter.GetColor(x, y) != 0;
        return counts;
    }

    /// The rows that the curve reaches.
    std::pair<int, int> Rows() {
        Curve();
        return m_rows;
    }

    /// The pixels of the curve in each column.
    std::vector<int> Curve(const graphic::Color& color = graphic::color::graphSignal) {
        const uint32_t wanted = color.r << 16 | color.g << 8 | color.b;
        const graphic::Filter filter(m_picture.GetSurface());
        std::vector<int> counts(REGION.Width());
        for (int x = 0; x < REGION.Width(); ++x) {
            for (int y = 0; y < REGION.Height(); ++y) {
                if (filter.GetColor(x, y) != wanted) continue;
                ++counts[x];
                m_rows = {std::min(m_rows.first, y), std::max(m_rows.second, y)};
            }
        }
        return counts;
    }

private:
    graphic::Picture m_picture;
    std::pair<int, int> m_rows{REGION.y2, REGION.y1};
};

std::string Texts(CellObjects& objects) {
    graphic::Picture picture;
    EXPECT_TRUE(picture.Create(REGION.Width(), REGION.Height()));
    std::string all;
    for (const std::string& text : GetTexts(picture.GetSurface(), [&] {
             graphic::Painter painter(picture.GetSurface());
             objects.Draw(painter);
         }))
        all += text + "|";
    return all;
}

template <class Objects>
struct Shown {
    explicit Shown(DataType type) : definition(Definition(type)) {}

    void Use(const GraphProperties& properties = {}) {
        objects.Init(store);
        objects.SetParams(definition);
        EXPECT_TRUE(objects.SetProperties(properties));
        objects.Split(REGION);
        Drawing drawing(objects);  // keys go by what was drawn last
    }

    kovra::DataCellTypeParam definition;
    engine::Meas store;
    Objects objects;
};

void FillConstant(engine::Meas& store, const kovra::DataCellTypeParam& definition, uint32_t length,
                  float value) {
    Fill(store, definition, length, [value](uint32_t, uint32_t) { return value; });
}

TEST(Curves, OneSpikeInManySamplesShows) {
    Shown<CellObjectsForTime> time(DataType::Time);
    FillConstant(time.store, time.definition, 100'000, 0);
    time.objects.SetShowCursor(false);
    time.Use();
    time.store.m_sampleSignals.at(0).signal.Element(77'777) = 5;
    const std::vector<int> curve = Drawing(time.objects).Curve();
    EXPECT_GT(std::ranges::max(curve), 20);
    EXPECT_EQ(std::ranges::count_if(curve, [](int count) { return count > 1; }), 1);
}

TEST(Curves, MissingValuesBreakTheCurve) {
    for (const uint32_t length : {50u, 100'000u}) {
        Shown<CellObjectsForTime> time(DataType::Time);
        FillConstant(time.store, time.definition, length, 1);
        auto& samples = time.store.m_sampleSignals.at(0).signal;
        std::fill_n(samples.begin() + length / 2, length / 10, FLT_MAX);
        time.objects.SetShowCursor(false);
        time.Use();
        const std::vector<int> curve = Drawing(time.objects).Curve();
        const auto first = std::ranges::find_if(curve, [](int count) { return count > 0; });
        const auto gap = std::find(first, curve.end(), 0);
        const auto second = std::find_if(gap, curve.end(), [](int count) { return count > 0; });
        EXPECT_NEAR(static_cast<double>(second - gap), 20, 4) << length;
        EXPECT_NE(second, curve.end());
    }
}

TEST(Curves, AnyOrderOfSettingsGivesTheSamePicture) {
    const auto draw = [](std::initializer_list<int> steps) {
        Shown<CellObjectsForSpec> spectrum(DataType::Spec);
        FillSpectrum(spectrum.store, spectrum.definition);
        for (const int step : steps) {
            if (step == 0) spectrum.objects.Init(spectrum.store);
            if (step == 1) spectrum.objects.SetParams(spectrum.definition);
            if (step == 2) {
                EXPECT_TRUE(spectrum.objects.SetProperties({.unit = Unit::inch_in_sec}));
            }
            if (step == 3) spectrum.objects.Split(REGION);
        }
        return Drawing(spectrum.objects).Bits();
    };
    const std::vector<uint8_t> picture = draw({0, 1, 2, 3});
    EXPECT_EQ(picture, draw({3, 2, 1, 0}));
    EXPECT_EQ(picture, draw({2, 0, 3, 1, 1, 2, 0}));
}

TEST(Curves, ViewUnitOfScreens) {
    Shown<CellObjectsForTime> time(DataType::Time);
    FillTime(time.store, time.definition);
    time.Use();
    const Unit& measured = time.definition.GetUnit();
    EXPECT_EQ(time.objects.m_ordinateTime.GetViewUnit(), measured);
    ASSERT_TRUE(time.objects.m_ordinateTime.SetUnits(measured, Unit::inch_in_sec));
    time.Use();
    EXPECT_EQ(time.objects.m_ordinateTime.GetViewUnit(), Unit::inch_in_sec);

    // The unit of the properties comes first; one that doesn't suit changes nothing.
    EXPECT_TRUE(time.objects.SetProperties({.unit = Unit::m_in_sec}));
    EXPECT_EQ(time.objects.m_ordinateTime.GetViewUnit(), Unit::m_in_sec);
    EXPECT_FALSE(time.objects.SetProperties({.unit = Unit::celsius}));
    EXPECT_EQ(time.objects.m_ordinateTime.GetViewUnit(), Unit::m_in_sec);
    EXPECT_TRUE(time.objects.SetProperties({}));
    EXPECT_EQ(time.objects.m_ordinateTime.GetViewUnit(), measured);
}

TEST(Curves, OnlyValidResultsAreShown) {
    Shown<CellObjectsForTime> time(DataType::Time);
    FillTime(time.store, time.definition);
    time.Use();
    EXPECT_GT(std::ranges::max(Drawing(time.objects).Curve()), 0);
    EXPECT_TRUE(time.objects.IsCursorLeft() || time.objects.IsCursorRight());

    time.store.m_sampleSignals.at(0).valid = false;
    EXPECT_EQ(std::ranges::max(Drawing(time.objects).Curve()), 0);
    time.store.m_sampleSignals.at(0).valid = true;
    time.store.m_status = engine::Meas::Nothing;
    EXPECT_EQ(std::ranges::max(Drawing(time.objects).Curve()), 0);
    EXPECT_FALSE(time.objects.IsCursorRight() || time.objects.IsZoomUp() || time.objects.IsZoomRight());

    // A phase counts from a trigger.
    Shown<CellObjectsForSpec> spectrum(DataType::Spec);
    FillSpectrum(spectrum.store, spectrum.definition);
    spectrum.Use();
    EXPECT_EQ(Texts(spectrum.objects).find("°"), std::string::npos);
    spectrum.store.m_head.trigger = kovra::TrigEnum::Tacho;
    EXPECT_NE(Texts(spectrum.objects).find("°"), std::string::npos);
}

TEST(Curves, WithoutAxes) {
    Shown<CellObjectsForTime> time(DataType::Time);
    FillTime(time.store, time.definition);
    time.Use();
    const int with = Drawing(time.objects).Rows().second;
    time.objects.m_graphTime.m_drawX = false;
    EXPECT_GT(Drawing(time.objects).Rows().second, with + 10);
}

/// Moves the cursor to one end. Answers how many steps that takes.
int Steps(CellObjects& objects, bool right) {
    int steps = 0;
    while (right ? objects.IsCursorRight() : objects.IsCursorLeft()) {
        right ? objects.CursorRight(1) : objects.CursorLeft(1);
        if (++steps > 100'000) break;
    }
    return steps;
}

TEST(Curves, CursorMovesByPointsOrColumns) {
    Shown<CellObjectsForSpec> spectrum(DataType::Spec);
    Fill(spectrum.store, spectrum.definition, 21, [](uint32_t i, uint32_t) { return i == 7 ? 3 : 1; });
    spectrum.Use();
    EXPECT_EQ(Steps(spectrum.objects, true), 13);  // from the highest line
    EXPECT_EQ(Steps(spectrum.objects, false), 20);
    spectrum.objects.CursorRight(100);
    EXPECT_FALSE(spectrum.objects.IsCursorRight());
    spectrum.objects.CursorLeft(5);
    spectrum.Use({.yMetric = kovra::AxeMetrics::Db});
    EXPECT_EQ(Steps(spectrum.objects, false), 15) << "new properties leave it where it is";

    Fill(spectrum.store, spectrum.definition, 25'601, [](uint32_t i, uint32_t) { return i % 101; });
    Drawing drawing(spectrum.objects);  // keys go by what was drawn last
    Steps(spectrum.objects, false);
    const int columns = Steps(spectrum.objects, true);
    EXPECT_GT(columns, 150);
    EXPECT_LT(columns, REGION.Width());

    // Where the curve fills the graph, the cursor is only a mark.
    spectrum.Use();
    EXPECT_EQ(std::ranges::max(Drawing(spectrum.objects).Curve(graphic::color::graphCursor)), 4);
    spectrum.definition.spec.spec_avg = 7;
    spectrum.objects.SetParams(spectrum.definition);
    EXPECT_TRUE(spectrum.objects.IsCursorRight()) << "it needs no drawing to get its place";
    spectrum.objects.SetShowCursor(false);
    EXPECT_FALSE(spectrum.objects.IsCursorLeft() || spectrum.objects.IsCursorRight());
}

TEST(Curves, KeysWorkOnADamagedResult) {
    // Of the 21 lines the first one, 0 Hz, has no place on a logarithmic axis.
    for (const auto& [metric, steps] :
         {std::pair{kovra::AxeMetrics::Linear, 20}, {kovra::AxeMetrics::Logarithmic, 19}}) {
        for (const double begin : {std::nan(""), 1e300, -1e300, 1e12, -1e12, 1e-320}) {
            Shown<CellObjectsForSpec> spectrum(DataType::Spec);
            FillConstant(spectrum.store, spectrum.definition, 21, 1);
            spectrum.store.m_head.x0 = begin;
            spectrum.Use({.xMetric = metric});
            EXPECT_EQ(Steps(spectrum.objects, true), steps) << begin;
            EXPECT_EQ(Steps(spectrum.objects, false), steps) << begin;
        }
    }
}

TEST(Curves, ZoomAndMoveAlongX) {
    Shown<CellObjectsForTime> time(DataType::Time);
    Fill(time.store, time.definition, 1001, [](uint32_t i, uint32_t) { return i == 900 ? 5 : 1; });
    time.Use();
    CellObjects& objects = time.objects;
    objects.ZoomRight();
    objects.ZoomLeft();
    EXPECT_FALSE(objects.IsZoomLeft() || objects.IsMoveLeft() || objects.IsMoveRight());
    int zooms = 0;
    for (; objects.IsZoomRight() && zooms < 100; ++zooms)
        objects.ZoomRight();
    EXPECT_EQ(zooms, 7);  // from 1001 samples to 10
    // The highest sample is still there, with the cursor.
    const int top = Drawing(objects).Rows().first;
    EXPECT_LT(top, REGION.Height() / 4);

    int moves = 0;
    for (; objects.IsMoveRight() && moves < 1000; ++moves)
        objects.MoveRight();
    EXPECT_GT(moves, 10);
    objects.MoveLeft();
    EXPECT_TRUE(objects.IsMoveLeft() && objects.IsMoveRight());

    // A new result keeps the zoom, new properties show everything.
    FillConstant(time.store, time.definition, 1000, 2);
    Drawing drawing(objects);  // keys go by what was drawn last
    EXPECT_TRUE(objects.IsZoomLeft());
    EXPECT_TRUE(objects.SetProperties({.scale = kovra::GraphScale::Auto}));
    EXPECT_FALSE(objects.IsZoomLeft());
    time.store.m_head.zeroIndex = -500;  // half of the result is from before the trigger
    EXPECT_NE(Texts(objects).find("|ms|-100|-50|0|50|"), std::string::npos) << Texts(objects);
}

TEST(Curves, LogarithmicFrequenciesBeginAboveZero) {
    Shown<CellObjectsForSpec> spectrum(DataType::Spec);
    Fill(spectrum.store, spectrum.definition, 101, [](uint32_t i, uint32_t) { return i == 0 ? 1000 : 1; });
    spectrum.Use();  // with the cursor on 0 Hz
    spectrum.Use({.xMetric = kovra::AxeMetrics::Logarithmic});
    EXPECT_FALSE(spectrum.objects.IsCursorLeft());
    Steps(spectrum.objects, true);
    EXPECT_LE(Steps(spectrum.objects, false), 99);
}

/// A line of the spectrum that lies between two columns of pixels can be rounded into the wrong one.
TEST(Curves, TheCursorNeitherSticksNorPassesAPeak) {
    for (const uint32_t lines : {401, 1601}) {
        for (int width = 200; width <= REGION.Width(); ++width) {
            Shown<CellObjectsForSpec> spectrum(DataType::Spec);
            Fill(spectrum.store, spectrum.definition, lines,
                 [](uint32_t i, uint32_t) { return i <= 41 ? 1 + i : 0; });
            spectrum.Use({.xMetric = kovra::AxeMetrics::Logarithmic});
            spectrum.objects.Split({0, 0, width - 1, REGION.y2});
            const std::vector<uint8_t> onPeak = Drawing(spectrum.objects).Bits();
            spectrum.objects.CursorLeft(1);
            spectrum.objects.CursorRight(1);
            EXPECT_EQ(Drawing(spectrum.objects).Bits(), onPeak) << lines << " lines, " << width;
            EXPECT_LT(Steps(spectrum.objects, false), width);
            EXPECT_LT(Steps(spectrum.objects, true), width);
        }
    }
}

TEST(Curves, OrbitAndItsAxes) {
    Shown<CellObjectsForOrbit> orbit(DataType::Orbit);
    // A shaft that moves along X only, seen by sensors at 45 and 135 degrees.
    Fill(orbit.store, orbit.definition, 1000, [](uint32_t i, uint32_t) { return std::sin(i * 0.1); });
    orbit.Use();
    const std::vector<int> way = Drawing(orbit.objects).Curve();
    EXPECT_GT(std::ranges::count_if(way, [](int count) { return count > 0; }), 40);
    EXPECT_FALSE(orbit.objects.IsCursorRight() || orbit.objects.IsZoomRight() || orbit.objects.IsMoveUp());
    EXPECT_TRUE(orbit.objects.IsZoomUp());

    ASSERT_TRUE(orbit.objects.SetProperties({.orbitView = kovra::GraphViewOrbit::XY}));
    const std::vector<uint8_t> withoutAngles = Drawing(orbit.objects).Bits();
    orbit.store.m_acsensors.at(0).angle = 45;
    orbit.store.m_acsensors.at(1).angle = 135;
    EXPECT_NE(Drawing(orbit.objects).Bits(), withoutAngles);
    orbit.store.m_acsensors.at(0).angle = 60;
    for (const auto& [angle, isTooClose] : {std::pair{50.f, true}, {30.f, false}}) {
        orbit.store.m_acsensors.at(1).angle = angle;
        orbit.objects.ResetScale();
        EXPECT_EQ(Drawing(orbit.objects).Bits() == withoutAngles, isTooClose) << angle;
    }
}

TEST(Curves, CursorOfOrders) {
    Shown<CellObjectsForOrders> orders(DataType::Orda);
    FillOrders(orders.store, orders.definition);
    kovra::OrdersParam param{.half = true, .highest = 5};
    orders.definition.SetOrders(&param);
    orders.store.m_param = orders.definition;
    orders.Use();
    EXPECT_EQ(Steps(orders.objects, true), 4);  // from order 1, which has the highest value
    EXPECT_EQ(Steps(orders.objects, false), 5);
}

TEST(Curves, NumbersOfPeaksStandApart) {
    // Counts the texts in the list's first line, which are further apart than the words of one text.
    const auto count = [](double highest, float value) {
        Shown<CellObjectsForSpec> spectrum(DataType::Spec);
        const float frequency = highest;
        spectrum.definition.SetLowpass(&frequency);
        Fill(spectrum.store, spectrum.definition, 1000,
             [=](uint32_t i, uint32_t) { return i % 100 == 99 ? value * (2000 - i) : 0; });
        spectrum.Use({.peaksList = true});
        const int line = graphic::fonts::getheight(0) + 1;
        int texts = 0;
        int blank = 100;
        for (const int pixels : Drawing(spectrum.objects).Columns(line, 2 * line - 2)) {
            if (pixels > 0 && blank > 8) ++texts;
            blank = pixels > 0 ? 0 : blank + 1;
        }
        return texts;
    };
    EXPECT_EQ(count(200, 1), 3);
    EXPECT_EQ(count(25'600, 0.0000519F), 2);
}

TEST(Curves, NeighbouringLinesCanBeToldApart) {
    // Draws a spectrum with a single line. The two lines compared share a column of pixels.
    const auto draw = [](uint32_t line, const GraphProperties& properties, bool showCursor) {
        Shown<CellObjectsForSpec> spectrum(DataType::Spec);
        const float highest = 1600;
        spectrum.definition.SetLowpass(&highest);
        spectrum.definition.spec.spec_lines = 25'600;
        Fill(spectrum.store, spectrum.definition, spectrum.definition.GetOutDataLen(),
             [=](uint32_t i, uint32_t signal) { return signal == 0 && i == line; });
        spectrum.objects.SetShowCursor(showCursor);
        spectrum.Use(properties);
        Drawing drawing(spectrum.objects);
        return std::pair(drawing.Bits(), drawing.LowerHalf());
    };
    for (const bool showCursor : {true, false}) {
        const GraphProperties properties{.peaksList = !showCursor};
        const auto [first, firstCurve] = draw(23'601, properties, showCursor);
        const auto [second, secondCurve] = draw(23'602, properties, showCursor);
        EXPECT_EQ(firstCurve, secondCurve);
        EXPECT_NE(first, second) << showCursor;
    }
}

TEST(Curves, ReferenceBehindTheSpectrum) {
    Shown<CellObjectsForSpec> spectrum(DataType::Spec);
    FillSpectrum(spectrum.store, spectrum.definition);
    spectrum.Use();
    const std::vector<uint8_t> without = Drawing(spectrum.objects).Bits();
    const std::vector<int> curve = Drawing(spectrum.objects).Curve();

    kovra::ReferenceSpectrum reference;
    reference.definition = spectrum.definition;
    reference.values.assign(spectrum.definition.GetOutDataLen(), 1.5);
    spectrum.objects.SetReference(&reference);
    EXPECT_NE(Drawing(spectrum.objects).Bits(), without);
    EXPECT_EQ(Drawing(spectrum.objects).Curve(), curve) << "nothing hides it";

    reference.definition.SetUnit(&Unit::celsius);
    EXPECT_EQ(Drawing(spectrum.objects).Bits(), without);
}

TEST(Values, SmallOnesKeepThreeDigits) {
    const auto draw = [](float value) {
        kovra::DataCellTypeParam definition = Definition(DataType::Stat);
        engine::Meas store;
        FillConstant(store, definition, 1, value);
        CellObjectsForValues objects(DataType::Stat);
        objects.Init(store);
        objects.SetParams(definition);
        objects.Split(REGION);
        return Drawing(objects).Bits();
    };
    for (const float value : {0.0451F, 0.00451F, 0.000451F, 4.51e-7F}) {
        EXPECT_NE(draw(value), draw(value * 452 / 451)) << value;
        EXPECT_EQ(draw(value), draw(value * 1.0001F)) << value;
    }
}

TEST(Values, OfTheShaftsPlaceDontDependOnTheSensorsAngles) {
    // The lower half shows the place in X and Y, the upper one the readings of the sensors, which differ.
    const auto draw = [](float angle1, float angle2) {
        kovra::DataCellTypeParam definition = Definition(DataType::Gaps);
        engine::Meas store;
        Fill(store, definition, 1, [&](uint32_t, uint32_t signal) {
            const double angle = (signal == 0 ? angle1 : angle2) * M_PI / 180;
            return 2 * std::cos(angle) - 3 * std::sin(angle);
        });
        store.m_dcsensors.resize(2);
        store.m_dcsensors.at(0).angle = angle1;
        store.m_dcsensors.at(1).angle = angle2;
        CellObjectsForValues objects(DataType::Gaps);
        objects.Init(store);
        objects.SetParams(definition);
        objects.Split(REGION);
        return Drawing(objects).LowerHalf();
    };
    const auto right = draw(0, 90);
    EXPECT_EQ(draw(30, 0), right);
    EXPECT_EQ(draw(60, 30), right);
    EXPECT_NE(draw(90, 100), right) << "too close to each other";
}

}  // namespace
}  // namespace graph
