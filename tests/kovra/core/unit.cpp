#include "kovra/core/unit.h"

#include <gtest/gtest.h>
#include <json/value.h>
#include <stdexcept>

using namespace kovra;

namespace {

Unit User(const char* text) {
    Unit unit;
    unit.SetUser(text);
    return unit;
}

double Convert(double value, const Unit& from, const Unit& to) {
    double k, q;
    EXPECT_TRUE(Unit::GetRelation(&from, &to, k, q)) << from.GetTextW() << " to " << to.GetTextW();
    return k * value + q;
}

std::string List(UnitTypeIdEnum type, ImperialMetric system) {
    std::vector<Unit> units;
    Unit::GetUnitsByType(units, type, system);
    std::string text;
    for (const Unit& unit : units)
        text += unit.GetTextW() + ' ';
    return text;
}

}  // namespace

TEST(Unit, ConvertsToTheKnownValues) {
    const struct {
        double value;
        Unit from;
        double expected;
        Unit to;
    } cases[] = {
        {1, Unit::mm_in_sec, 0.03937007874015748, Unit::inch_in_sec},
        {1, Unit::inch, 25.4, Unit::mm},
        {1, Unit::mil, 25.4, Unit::micron},
        {1, Unit::g, 9.80665, Unit::m_in_sec2},
        {100, Unit::celsius, 212, Unit::fahrenheit},
        {0, Unit::celsius, 273.15, Unit::kelvin},
        {1000, Unit::Create(10, PrefixMilli), 274.15, Unit::kelvin},
        {274.15, Unit::kelvin, 1000, Unit::Create(10, PrefixMilli)},
        {25, Unit::herz, 1500, Unit::RPM},
        {1, Unit::PSI, 6.894757, Unit::kiloPascal},
        {2, Unit::hour, 7200, Unit::sec},
        {1, Unit::pound, 453.59237, Unit::gram},
        {1, Unit::ounce, 0.028349523125, Unit::kilo_gram},
        {3, Unit::grammeter, 3000, Unit::grammilimeter},
        {1, Unit::Create(50, PrefixNone), 907184.74, Unit::gram},     // short ton
        {1, Unit::Create(51, PrefixNone), 1016046.9088, Unit::gram},  // long ton
    };
    for (const auto& c : cases)
        EXPECT_NEAR(Convert(c.value, c.from, c.to), c.expected, 1e-9 * c.expected) << c.from.GetTextW();
}

TEST(Unit, EveryRelationLeadsBackToTheSameValue) {
    std::vector<Unit> units;
    for (UnitIdEnum id = 2; id < defKovraUnitTableCnt; ++id) {
        // A prefix on a scale whose zero is shifted would drown small values in the shift.
        const bool shifted = Unit::GetDefinitionById(id).type == UnitTypeIdEnum::Temperature;
        for (uint32_t prefix = 0; prefix < PrefixCount; ++prefix) {
            if (!shifted || prefix == PrefixNone) units.push_back({.id = id, .prefix = prefix});
        }
    }

    int related = 0;
    for (const Unit& from : units) {
        for (const Unit& to : units) {
            double k, q, back, qBack;
            int n, nBack;
            if (!Unit::GetRelation(&from, &to, k, q, n)) {
                ASSERT_NE(from.GetUnitType(), to.GetUnitType());
                ASSERT_FALSE(Unit::AreRelated(&from, &to, true, true));
                continue;
            }
            ++related;
            const bool returns = Unit::GetRelation(&to, &from, back, qBack, nBack);
            if (!returns && (to.id == 95 || to.id == 96)) continue;  // knots and Mach name no integral
            ASSERT_TRUE(returns);
            ASSERT_EQ(n, -nBack);
            ASSERT_NEAR(back * (k * 1234.5 + q) + qBack, 1234.5, 1234.5e-9)
                << from.GetTextW() << " to " << to.GetTextW();
        }
    }
    EXPECT_GT(related, 200'000);
}

TEST(Unit, RelatesMotionThroughIntegration) {
    const Unit metre = Unit::Create(2, PrefixNone);
    const struct {
        Unit from, to;
        int n;
        double k;
    } cases[] = {
        {Unit::m_in_sec2, Unit::mm_in_sec, 1, 1000},
        {Unit::g, Unit::micron, 2, 9806650},
        {metre, Unit::m_in_sec, -1, 1},
        {metre, Unit::m_in_sec2, -2, 1},
        {Unit::mm, Unit::micron, 0, 1000},
    };
    for (const auto& c : cases) {
        double k, q;
        int n;
        EXPECT_TRUE(Unit::GetRelation(&c.from, &c.to, k, q, n));
        EXPECT_EQ(n, c.n);
        EXPECT_DOUBLE_EQ(k, c.k);
        EXPECT_EQ(Unit::GetIntegrations(&c.from, &c.to), c.n);
        EXPECT_DOUBLE_EQ(Unit::GetCoef(&c.from, &c.to), c.k);
        EXPECT_EQ(Unit::GetRelation(&c.from, &c.to, k), c.n == 0);
        if (c.n != 0) {
            EXPECT_EQ(k, 1);
        }
        EXPECT_EQ(Unit::AreRelated(&c.from, &c.to, true, false), c.n >= 0);
        EXPECT_EQ(Unit::AreRelated(&c.from, &c.to, false, true), c.n <= 0);
    }
}

TEST(Unit, UnrelatedUnitsLeaveTheIdentity) {
    const Unit abc = User("abc"), abd = User("abd"), unknown = Unit::Create(200, PrefixNone);
    const std::pair<Unit, Unit> cases[] = {
        {abc, abd},
        {abc, Unit::mm_in_sec},
        {Unit::mm_in_sec, abc},
        {Unit::no_unit, Unit::no_unit},
        {Unit::mm, Unit::no_unit},
        {unknown, Unit::mm},
        {Unit::celsius, Unit::mm},
    };
    for (const auto& [from, to] : cases) {
        double k = 5, q = 5;
        int n = 5;
        EXPECT_FALSE(Unit::GetRelation(&from, &to, k, q, n));
        EXPECT_EQ(k, 1);
        EXPECT_EQ(q, 0);
        EXPECT_EQ(n, 0);
        EXPECT_FALSE(Unit::AreRelated(&from, &to, true, true));
        EXPECT_EQ(Unit::GetCoef(&from, &to), 1);
        EXPECT_EQ(Unit::GetIntegrations(&from, &to), 0);
    }
    Unit scaled = abc;
    scaled.prefix = PrefixKilo;
    EXPECT_EQ(Convert(7, scaled, abc), 7);
    EXPECT_FALSE(Unit::AreRelated(&Unit::mm, nullptr, true, true));
}

TEST(Unit, RelatesChannelsToTheirSensors) {
    double k, q;
    int n;
    // 100 mV / g shown in mm/s
    EXPECT_TRUE(Unit::GetAcRelation(&Unit::g, &Unit::mm_in_sec, 100, k, n));
    EXPECT_DOUBLE_EQ(k, 98.0665);
    EXPECT_EQ(n, 1);
    // What the sensor does not measure can still be seen as a voltage.
    EXPECT_TRUE(Unit::GetAcRelation(&Unit::no_unit, &Unit::mV, 100, k, n));
    EXPECT_DOUBLE_EQ(k, 1);
    EXPECT_TRUE(Unit::GetAcRelation(&Unit::g, &Unit::V, 100, k, n));
    EXPECT_DOUBLE_EQ(k, 0.001);
    EXPECT_FALSE(Unit::GetAcRelation(&Unit::no_unit, &Unit::mm_in_sec, 100, k, n));
    const Unit user = User("bucket");
    EXPECT_TRUE(Unit::GetAcRelation(&user, &user, 4, k, n));
    EXPECT_DOUBLE_EQ(k, 0.25);

    // 10 mV / °C with 500 mV at 0 °C: 1500 mV are 100 °C.
    EXPECT_TRUE(Unit::GetDcRelation(&Unit::celsius, &Unit::fahrenheit, 10, 500, k, q));
    EXPECT_NEAR(k * 1500 + q, 212, 1e-9);
    EXPECT_TRUE(Unit::GetDcRelation(&user, &user, 4, 2, k, q));
    EXPECT_DOUBLE_EQ(k * 10 + q, 2);
    EXPECT_TRUE(Unit::GetDcRelation(&Unit::m_in_sec2, &Unit::V, 10, 500, k, q));
    EXPECT_DOUBLE_EQ(k * 1500 + q, 1.5);
    EXPECT_FALSE(Unit::GetDcRelation(&Unit::m_in_sec2, &Unit::mm_in_sec, 10, 0, k, q));
}

TEST(Unit, ShowsItsText) {
    const struct {
        Unit unit;
        const char *display, *ascii;
    } cases[] = {
        {Unit::mm_in_sec, "mm/s", "mm/s"},
        {Unit::micron, "µm", "\xB5m"},
        {Unit::inch_in_sec2, "ips²", "in/s^2"},
        {Unit::Create(18, PrefixDeka), "dag", "Dg"},
        {Unit::no_unit, "", ""},
        {Unit::Create(200, PrefixKilo), "k", "k"},
        {{.id = 12, .prefix = 13}, "?V", "?V"},
        {User("twenty characters or more"), "twenty characters o", "twenty characters o"},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.unit.GetTextW(), c.display);
        EXPECT_EQ(c.unit.GetTextA(), c.ascii);
    }
    Unit full = Unit::user_unit;
    std::fill(std::begin(full.user), std::end(full.user), 'x');
    full.codepage = CODEPAGE_UTF8;
    EXPECT_EQ(full.GetTextW(), std::string(20, 'x'));

    EXPECT_STREQ(Unit::GetPrefixFullStr(PrefixMilli), "mili");  // as other programs spell it
    EXPECT_STREQ(Unit::GetPrefixFullStr(PrefixCount), "?");
}

TEST(Unit, ComparesUsersByTextAndOthersByPrefix) {
    Unit labelled = Unit::mm;
    labelled.user[0] = 'x';
    EXPECT_TRUE(labelled == Unit::mm);
    EXPECT_TRUE(Unit::mm != Unit::micron);

    Unit scaled = Unit::micron;
    scaled.SetUser(nullptr);
    EXPECT_TRUE(scaled == Unit::micron);
    scaled.SetUser("eighteen letters.\u00B5\u00B5");  // there is no room for the second µ
    EXPECT_EQ(scaled.GetTextW(), "eighteen letters.\u00B5");
    scaled.SetUser("eighteen letters: \u00B5");  // there is room for half of the µ
    EXPECT_EQ(scaled.GetTextW(), "eighteen letters: ");
    scaled.SetUser("a");
    EXPECT_TRUE(scaled.Compare(1, PrefixNone));
    scaled.prefix = PrefixKilo;
    EXPECT_TRUE(scaled == User("a"));
    EXPECT_TRUE(User("a") != User("b"));
    scaled.codepage = 1250;
    EXPECT_TRUE(scaled != User("a"));

    // A user who confirms the text that he is shown doesn't change its bytes.
    Unit price;
    price.SetUser("K\xE8", 1250);
    const Unit stored = price;
    EXPECT_EQ(price.GetTextW(), "Kč");
    price.SetUser("Kč");
    EXPECT_TRUE(price == stored);
    const Unit typed = User("Kč");
    EXPECT_TRUE(Unit::AreRelated(&price, &typed, false, false));
    price.SetUser("Kčs");
    EXPECT_EQ(price.codepage, CODEPAGE_UTF8);

    Unit labelledAlike = User("a");
    labelledAlike.id = Unit::mm.id;
    EXPECT_TRUE(User("a") != labelledAlike);
}

TEST(Unit, TellsWhatItIsFitFor) {
    const struct {
        Unit unit;
        bool gap, metric, imperial;
    } cases[] = {
        {Unit::micron, true, true, false},     {Unit::mil, true, false, true}, {Unit::V, true, true, true},
        {Unit::mm_in_sec, false, true, false}, {Unit::g, false, true, true},
    };
    for (const auto& c : cases) {
        EXPECT_EQ(c.unit.IsGapUnit(), c.gap) << c.unit.GetTextW();
        EXPECT_EQ(c.unit.CheckImperialMetric(ImperialMetric::Metric), c.metric) << c.unit.GetTextW();
        EXPECT_EQ(c.unit.CheckImperialMetric(ImperialMetric::Imperial), c.imperial) << c.unit.GetTextW();
        EXPECT_TRUE(c.unit.CheckImperialMetric(ImperialMetric::Both));
    }
}

TEST(Unit, ListsWhatAMenuOffers) {
    EXPECT_EQ(List(UnitTypeIdEnum::Length, ImperialMetric::Metric), "nm µm mm cm dm m km ");
    EXPECT_EQ(List(UnitTypeIdEnum::Length, ImperialMetric::Imperial), "in mil ft yd mi ");
    EXPECT_EQ(List(UnitTypeIdEnum::Mass, ImperialMetric::Both),
              "ct kt mg cg dg g dag hg kg t oz lb st long tn sh tn ");
    EXPECT_EQ(List(UnitTypeIdEnum::Frequency, ImperialMetric::Metric), "Hz RPM RPS CPM CPS ");
    EXPECT_THROW(CharToPrefix('x'), std::out_of_range);
}

TEST(Unit, KnowsTheIdsOfThePcSoftware) {
    EXPECT_EQ(Unit::GetPQSUnitId(Unit::mil), 28u);
    EXPECT_TRUE(Unit::GetPQSEquivalent(14, PrefixNone) == Unit::herz);  // not RPS or CPS
    EXPECT_TRUE(Unit::GetPQSEquivalent(6, PrefixMilli) == Unit::mm_in_sec);
    EXPECT_TRUE(Unit::GetPQSEquivalent(999, PrefixMilli) == Unit::no_unit);
}

TEST(Unit, KnowsTheUnitsOfSpeed) {
    EXPECT_TRUE(Unit::GetSpeedUnitById(13) == Unit::herz);
    EXPECT_TRUE(Unit::GetSpeedUnitById(14) == Unit::RPM);
    EXPECT_TRUE(Unit::GetSpeedUnitById(24) == Unit::no_unit);
}

TEST(Unit, GivesTheDecibelReferenceInItself) {
    EXPECT_DOUBLE_EQ(Unit::mm_in_sec.GetReference(), 1e-6);
    Unit::dBRefsMap = {{"m/s", 5e-8}, {"µm", 3}};
    EXPECT_DOUBLE_EQ(Unit::mm_in_sec.GetReference(), 5e-5);
    EXPECT_DOUBLE_EQ(Unit::mm_in_sec.GetReferenceOld(), 1e-6);
    EXPECT_DOUBLE_EQ(Unit::micron.GetReference(), 3);
    Unit::dBRefsMap.clear();
}

TEST(Unit, KeepsItsRecordAndJsonForm) {
    Unit unit = User("µε");
    uint8_t file[36];
    StreamMem stream;
    ASSERT_TRUE(stream.Open(file, sizeof file));
    ASSERT_EQ(unit.SizeOf(), sizeof file);
    ASSERT_TRUE(unit.Serialize(stream));
    const uint8_t head[] = {36, 0, 0, 0, 1, 0, 0, 0, 4, 0, 0, 0, 0xC2, 0xB5, 0xCE, 0xB5, 0};
    EXPECT_TRUE(std::equal(std::begin(head), std::end(head), file));
    Unit read = Unit::g;
    ASSERT_TRUE(stream.Rewind());
    ASSERT_TRUE(read.Deserialize(stream));
    EXPECT_TRUE(read == unit);

    const Json::Value json = unit.ToJson();
    EXPECT_EQ(json.size(), 3u);
    EXPECT_EQ(json["user"], "µε");
    read = Unit::g;
    read.FromJson(json);
    EXPECT_TRUE(read == unit);

    Json::Value damaged;
    damaged["id"] = -1;
    damaged["prefix"] = "k";
    damaged["user"] = 3;
    for (const Json::Value& value : {Json::Value(), Json::Value("text"), damaged}) {
        read.FromJson(value);
        EXPECT_TRUE(read == unit);
    }
}
