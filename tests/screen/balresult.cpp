#include "screen/balresult.h"

#include <gtest/gtest.h>

#include "graphic/fonts.h"
#include "graphic/picture.h"
#include "gui/desktop.h"
#include "gui/keys.h"
#include "kovra/project/balancing.h"
#include "screen/balancer2.h"
#include "screen/balvector.h"
#include "screen/session.h"
#include "texts.h"

namespace {

using Result = kovra::ProjectBalancer::Result;

TEST(TrialWeight, HasThePlaceThatTheUserNames) {
    text::formaterex text(16);
    for (int count = 3; count <= 255; ++count) {
        kovra::BalancerHead head = kovra::MakeHead(1);
        head.blades1 = static_cast<uint8_t>(count);
        const kovra::Job job(head);
        for (int blade = 1; blade <= count; ++blade) {
            const std::string typed = std::to_string(blade);
            screen::TrialAngleToText(job, 0, screen::TextToTrialAngle(job, 0, typed.c_str()), text);
            ASSERT_EQ(text.Finish(), typed) << "of " << count;
        }
        for (const std::string& typed : {std::string("0"), std::to_string(count + 1), std::string()})
            EXPECT_TRUE(kovra::IsUndefinedValue(screen::TextToTrialAngle(job, 0, typed.c_str())));
    }
    const kovra::Job job(1);
    EXPECT_EQ(screen::TextToTrialAngle(job, 0, "270.5"), -89.5);
    EXPECT_TRUE(kovra::IsUndefinedValue(screen::TextToTrialAngle(job, 0, "-")));
}

// The number of components may be set after the weight was mounted, which may then be between two of them.
TEST(TrialWeight, StaysWhereItIs) {
    const struct {
        int count;
        double angle;
        std::string dialog, caption, place;
    } cases[] = {
        {0, 70, "+70.0", "Angle [°]", "+70.0"}, {5, 70, "-", "Angle [°]", "+70.0"},
        {5, 72, "2", "Component", "2"},         {5, -72, "5", "Component", "5"},
        {5, -0.01, "1", "Component", "1"},      {7, 51.4, "2", "Component", "2"},
        {7, 51.5, "-", "Angle [°]", "+51.5"},   {4, 180, "3", "Component", "3"},
        {5, -144, "4", "Component", "4"},       {5, 359.99, "1", "Component", "1"},
    };
    for (const auto& expected : cases) {
        kovra::BalancerHead head = kovra::MakeHead(1);
        head.blades1 = static_cast<uint8_t>(expected.count);
        const kovra::Job job(head);
        text::formaterex text(16);
        screen::TrialAngleToText(job, 0, expected.angle, text);
        EXPECT_EQ(text.Finish(), expected.dialog) << expected.angle;
        text::formaterex caption(32);
        screen::TrialPlaceToText(job, 0, expected.angle, caption, text);
        EXPECT_EQ(caption.Finish(), expected.caption) << expected.angle;
        EXPECT_EQ(text.Finish(), expected.place) << expected.angle;
    }
}

// --- Pages ---

bool Shows(gui::Window& window, const graphic::Color& color) {
    const graphic::Filter pixels(window.GetCanvas());
    for (int y = 0; y < pixels.GetHeight(); ++y) {
        for (int x = 0; x < pixels.GetWidth(); ++x)
            if (pixels.GetColor(x, y) == uint32_t(color.r << 16 | color.g << 8 | color.b)) return true;
    }
    return false;
}

struct Page {
    std::string begin, end;                     // how its texts begin and end
    const graphic::Color* judgement = nullptr;  // the colour of its values, where they are judged
};

void GoOn(gui::Window& window) {
    window.Event({.source = events::SOURCE_KEYBOARD, .code = gui::key::Right, .value = 1});
}

/// RIGHT leads through these pages.
void ExpectPages(gui::Window& window, const std::vector<Page>& pages) {
    window.BeginModeless();
    for (const auto& [begin, end, judgement] : pages) {
        for (const graphic::Color* color : {&graphic::color::err, &graphic::color::ok})
            EXPECT_TRUE(!judgement || Shows(window, *color) == (color == judgement)) << begin;
        std::string texts;
        for (const std::string& text : GetTexts(window.GetCanvas(), [&] { window.OnRefresh(); }))
            texts += text + "; ";
        EXPECT_TRUE(texts.starts_with(begin) && texts.ends_with(end)) << texts;
        GoOn(window);
    }
}

// The job has other units and radii than a new one.
TEST(Result, IsToldForEachPlane) {
    kovra::BalancerHead head = kovra::MakeHead(2);
    head.keepTrials = 1;
    head.massUnit = kovra::Unit::ounce;
    head.radiusUnit = kovra::Unit::inch;
    head.unbalanceUnit = kovra::Unit::ouncemeter;
    head.radius1 = 100;
    head.radius2 = 254;
    head.rotorMass = 100;
    head.qualityGrade = 40;
    kovra::Job job(head);
    const auto measure = [&](int run, kovra::Complex mass1, kovra::Complex mass2) {
        mass1 -= kovra::Complex(10, 5);
        mass2 -= kovra::Polar(8, -45);
        if (run > 0) job.AddRun();
        if (run == 1 || run == 2) job.SetTrial(run - 1, 10, 0);
        job.Measure(run, 0, mass1 + 0.2 * mass2);
        job.Measure(run, 1, 0.2 * mass1 + mass2);
    };
    measure(0, 0, 0);
    measure(1, 10, 0);
    measure(2, 10, 10);
    measure(3, {10, 4}, kovra::Polar(6, -45));

    const auto look = [&] {
        gui::desktop::init();
        screen::Balancer2 screen(job);
        ExpectPages(screen,
                    {{"Point A; 11.8; "},
                     {"10; Mass [oz]; "},
                     {"10; Mass [oz]; "},
                     {"3.15; Init. Unbalance [oz⋅m]; 0.898; Perm. Unbalance [oz⋅m]; 140; Init. Quality; 40; ",
                      "Correction Weight 1, Plane 1; ", &graphic::color::err},
                     {"Plane 1, Angles with rotation; Trial weight kept; 5; Mass [oz]; +90.0; Angle [°]; "
                      "6.18; Arc [in]; ",
                      "Correction Weight 1, Plane 2; "},
                     {"Plane 2, Angles with rotation; Trial weight removed; 8; Mass [oz]; -45.0; Angle [°]; "
                      "7.85; Arc [in]; ",
                      "Correction Run 1; "},
                     {"Point A; 0.771; Amplitude [mm/s RMS]; -111.5; Phase [°]; 1500; Speed [RPM]; 11.8; "
                      "Initial Run [mm/s RMS]; 93.5; Effect [%]; Correction Run 1; ■; done; "
                      "Point B; 1.86; Amplitude [mm/s RMS]; +139.4; Phase [°]; 1500; Speed [RPM]; 8.96; "
                      "Initial Run [mm/s RMS]; 79.2; Effect [%]; ",
                      "Unbalance; "},
                     {"0.608; Res. Unbalance [oz⋅m]; 0.898; Perm. Unbalance [oz⋅m]; 27.1; Res. Quality; 40; ",
                      "Correction Weight 2, Plane 1; ", &graphic::color::ok}});

        const auto expectOtherDrawing = [](gui::Window& window) {
            const int height = window.GetRegion().Height();
            const auto getRows = [&] {
                const graphic::Filter pixels(window.GetCanvas());
                return std::vector(pixels.GetRow(height / 2), pixels.GetRow(height * 3 / 4));
            };
            const std::vector<uint8_t> before = getRows();
            GoOn(window);
            EXPECT_TRUE(getRows() != before) << "each plane has its own";
        };
        expectOtherDrawing(screen);
        screen::BalVector vectors(job);
        vectors.BeginModeless();
        const auto hasNext = [&] {
            const graphic::Region& region = vectors.GetRegion();
            return !graphic::Filter(vectors.GetCanvas())
                        .IsSingleColor({0, region.Height() - 10, region.Width(), 10});
        };
        EXPECT_TRUE(hasNext());
        expectOtherDrawing(vectors);
        EXPECT_FALSE(hasNext());
        return testing::Test::HasFailure();
    };
    EXPECT_EQ(WithDisplay(look), 0);
}

// --- One result ---

TEST(Result, SpeaksOfATrialWeightThatWasMounted) {
    const auto countRows = [](bool isTypedIn) {
        kovra::Job job(1);
        job.Measure(0, 0, 10);
        job.SetTrial(0, 10, 0);
        if (isTypedIn)
            EXPECT_TRUE(job.SetDynamicFactor_mm_per_sec_per_kg(0, 0, {}, 1000, 0));
        else
            job.Measure(1, 0, 20);
        Result result;
        EXPECT_TRUE(job.GetResult(1, 0, result));
        gui::TextTable table;
        screen::createResultTable(table, result, 0, job);
        return table.GetRows();
    };
    EXPECT_EQ(countRows(true), countRows(false) - 1);
}

enum { Nowhere = 0, Right = 1, Left = 2 };

/// On which sides of the hub something is drawn. Looks at one distance from the edge of the picture, given in
/// heights of a letter.
int LookBesideHub(const Result& result, int plane, const kovra::Job& job, double heights) {
    return WithDisplay([&] {
        graphic::color::setBlack();
        graphic::Picture picture;
        picture.Create(200, 200);
        graphic::Painter painter(picture.GetSurface());
        screen::DrawResult(painter, {0, 0, 199, 199}, result, plane, job);

        const graphic::Filter pixels(picture.GetSurface());
        const int reach = 100 - int(heights * graphic::fonts::getheight(0));  // pixels from the hub
        const auto shows = [&](int x) { return pixels.GetColor(x, 100) != pixels.GetColor(130, 150); };
        return shows(100 + reach) * Right + shows(100 - reach) * Left;
    });
}

TEST(Result, IsDrawnOnTheRightSide) {
    using enum kovra::BalancerRotation;
    const struct {
        kovra::BalancerRotation rotation;
        bool against;  // angles count against the rotation
        int plane;
        double angle;
        int side;
    } cases[] = {
        {Undefined, false, 0, 90, Left}, {Cw, false, 0, 90, Right},
        {Ccw, false, 0, 90, Left},       {Cw, true, 0, 90, Left},
        {Ccw, true, 0, 90, Right},       {Cw, false, 1, 90, Left},
        {Cw, false, 0, -90, Left},       {Cw, false, 1, kovra::GetUndefinedValue(), Nowhere},
    };
    for (const auto& expected : cases) {
        kovra::BalancerHead head = kovra::MakeHead(2);
        head.rotation = expected.rotation;
        head.againstRotation = expected.against;
        head.radius1 = 100;
        const kovra::Job job(head);
        const Result result = {.mass = 10, .angle = expected.angle};
        constexpr double weight = 2.7;  // how far from the edge a weight is drawn
        EXPECT_EQ(LookBesideHub(result, expected.plane, job, weight), expected.side)
            << int(expected.rotation) << expected.against << expected.plane << expected.angle;
    }
}

TEST(Result, HasASignAtWhatGoesAgainstTheJob) {
    using enum Result::Kind;
    const struct {
        Result::Kind kind;
        double mass, first, second;
        bool firstSign, secondSign;
    } cases[] = {
        {Result::Angles, 10, 12, 3, false, false},
        {Result::Angles, 10, 12, -3, false, true},
        {Result::Angles, -10, -12, -3, false, false},
        {Result::Angles, -10, 3, -12, true, false},
        {Result::Blades, 10, 12, 3, false, false},
        {Result::Blades, 10, -3, 12, true, false},
        {Result::Blades, 10, 10, -1e-15, false, false},
        {Result::Blades, -10, -12, 3, false, true},
        {Result::Angles, 10, kovra::GetUndefinedValue(), kovra::GetUndefinedValue(), false, false},
    };
    for (const auto& c : cases) {
        kovra::BalancerHead head = kovra::MakeHead(1);
        head.removal = c.mass < 0;
        head.blades1 = c.kind == Result::Blades ? 4 : 0;
        const kovra::Job job(head);
        // The first part lies at 90 degrees, left of the hub, and the second one at 270, right of it.
        const Result result = {.kind = c.kind,
                               .mass = c.mass,
                               .angle = 45,
                               .firstAngle = 90,
                               .secondAngle = 270,
                               .firstBlade = 2,
                               .secondBlade = 4,
                               .firstMass = c.first,
                               .secondMass = c.second};
        constexpr double sign = 4.2;  // how far from the edge a sign is drawn
        EXPECT_EQ(LookBesideHub(result, 0, job, sign), c.firstSign * Left + c.secondSign * Right)
            << c.mass << " " << c.first << " " << c.second;
    }
}

}  // namespace
