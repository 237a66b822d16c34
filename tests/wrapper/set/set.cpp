#include "wrapper/set/set.h"

#include "graphic/fonts.h"
#include "graphic/picture.h"
#include "kovra/project/itempaths.h"
#include "kovra/project/notes.h"
#include "wrapper/set/place.h"

namespace {

using kovra::DataCellTypeParam;
using kovra::DataType;

class SetTest : public Place {
protected:
    SetTest() { picture.Create(234, 300); }

    /// The frames of the cells from top to bottom, "#" for the selected one and "." for others. "?" when
    /// there is a gap between them, or room below the last one.
    std::string Layout() {
        graphic::Painter painter(picture.GetSurface());
        set.Draw(painter);
        const graphic::Filter pixels(picture.GetSurface());
        const auto color = [](const graphic::Color& c) { return uint32_t(c.r << 16 | c.g << 8 | c.b); };
        const uint32_t selected = color(graphic::color::borderSel);
        const uint32_t other = color(graphic::color::borderNoSel);
        std::string frames;
        for (int y = graphic::fonts::getheight(0) + 1; y < 300;) {
            const uint32_t side = pixels.GetColor(0, y);
            if (side != selected && side != other) return frames + "?";
            // Goes down to the lower edge of this frame.
            while (++y < 300 && pixels.GetColor(5, y) != side) {
            }
            frames += side == selected ? '#' : '.';
            ++y;
        }
        return frames;
    }

    /// Gives the first cell a limit of 2 in the unit of its definition. Answers the limits that are set.
    Json::Value LimitTo2(const DataCellTypeParam& definition) {
        Json::Value limits;
        limits["type"] = "user";
        limits["lim_unit"] = definition.GetUnit().ToJson();
        limits["lim_vals"].append(2.0);
        for (const unsigned alarm : {1, 2})
            limits["alarm_ids"].append(alarm);
        project.SetLimits(3, limits, kovra::ProjectAnalyser::GetDefaultAlarms());
        return limits;
    }

    graphic::Picture picture;
};

TEST_F(SetTest, KeepsTheSelectedCellOnTheScreen) {
    const DataCellTypeParam value = DataCellTypeParam::def;
    const DataCellTypeParam spectrum = Definition(DataType::Spec);
    Load({value, spectrum, spectrum, value, spectrum, spectrum, spectrum, value});
    ASSERT_EQ(set.GetCells().size(), 8);

    const auto isFine = [this] {
        const std::string layout = Layout();
        return layout.size() > 1 && std::ranges::count(layout, '#') == 1 && layout.back() != '?';
    };
    for (unsigned i = 0; i < 8; ++i, set.Down(1)) {
        EXPECT_EQ(set.GetSel(), i);
        EXPECT_TRUE(isFine()) << i << Layout();
    }
    EXPECT_EQ(set.GetSel(), 7) << "there is none below";
    for (unsigned i = 7; i > 0; set.Up(1), --i) {
        const std::string layout = Layout();
        EXPECT_TRUE(isFine()) << i << layout;
        set.MaxMin();
        EXPECT_EQ(Layout(), "#");
        set.Up(1);
        set.Down(1);
        set.MaxMin();
        EXPECT_EQ(Layout(), layout) << "who looked at the one above is where he was";
    }
}

TEST_F(SetTest, ArrowKeysDoWhatTheirModeSays) {
    using enum wrapper::Set::ArrowMode;
    Load({DataCellTypeParam::def, Definition(DataType::Spec), DataCellTypeParam::def});
    const std::string before = Cells();
    set.Down(1);
    set.Tab();
    set.Up(1);
    EXPECT_EQ(set.GetSel(), 0);
    EXPECT_EQ(Cells(), "4 3 5");
    EXPECT_EQ(project.GetChildren(id).at(0)->id, 4) << "the project has the same order";
    set.Up(1);
    EXPECT_EQ(Cells(), "4 3 5") << "it is the first one";

    // A single value that was not measured yet has nothing to look at more closely.
    wrapper::Set other;
    const uint32_t lonely = AddItem(AddItem(0, "Fan"), "Bearing");
    AddItem(lonely, "Cell");
    ASSERT_TRUE(other.Load(&project, lonely));
    for (int i = 0; i < 7; ++i) {
        other.Tab();
        other.Up(1);
        other.Left(1);
        EXPECT_FALSE(other.IsTrendMode());
    }
    other.SetTrendMode();
    EXPECT_FALSE(other.IsTrendMode()) << "only the trend view has it";
}

TEST_F(SetTest, AnswersForItsCells) {
    Load({DataCellTypeParam::def, DataCellTypeParam::def});
    for (const uint32_t id : {4, 9})
        set.SelById(id);
    EXPECT_EQ(set.GetSel(), 1) << "there is no 9";

    EXPECT_FALSE(set.IsAllSaveable());
    for (graph::Cell* cell : set.GetCells()) {
        cell->m_live.m_newData = true;
        EXPECT_EQ(set.IsAllSaveable(), cell == set.GetSelCell());
    }

    for (const DataType type : {DataType::Stat, DataType::Orbit, DataType::Gaps, DataType::Dc}) {
        set.GetSelCell()->m_item.data.datacell.definition = Definition(type);
        bool ac, dc;
        set.getNeedsAngles(ac, dc);
        EXPECT_EQ(ac, type == DataType::Orbit);
        EXPECT_EQ(dc, type == DataType::Gaps);
    }
}

TEST(SetSensors, AreTheSameWhenTheyMeasureTheSame) {
    using wrapper::Set;
    const kovra::ACSensorParam ac;
    const std::pair<kovra::ACSensorParam, bool> acs[] = {
        {{.gapChannel = 1}, true},
        {{.icp = false}, false},
        {{.sensitivity = 99}, false},
        {{.unit = kovra::Unit::mm_in_sec}, false},
    };
    for (const auto& [other, isSame] : acs)
        EXPECT_EQ(Set::compareAcSensors(ac, other, true), isSame) << &other - &acs[0].first;
    const kovra::DCSensorParam dc;
    const std::pair<kovra::DCSensorParam, bool> dcs[] = {
        {{.flags = kovra::SensorFlags{1}}, true},
        {{.sensitivity = 99}, false},
        {{.offset = 1}, false},
        {{.unit = kovra::Unit::micron}, false},
    };
    for (const auto& [other, isSame] : dcs)
        EXPECT_EQ(Set::compareDcSensors(dc, other, true), isSame) << &other - &dcs[0].first;
    for (const bool withAngle : {false, true}) {
        EXPECT_EQ(Set::compareAcSensors(ac, {.angle = 90}, withAngle), !withAngle);
        EXPECT_EQ(Set::compareDcSensors(dc, {.angle = 90}, withAngle), !withAngle);
    }
}

TEST_F(SetTest, EditsDataCells) {
    const DataCellTypeParam spectrum = Definition(DataType::Spec);
    EXPECT_TRUE(set.Load(&project, id));
    EXPECT_FALSE(set.SetParam(spectrum)) << "there is no cell";
    EXPECT_FALSE(set.Delete());
    ASSERT_TRUE(set.Add(DataCellTypeParam::def, {}) && set.Add(spectrum, {}));
    set.Up(1);
    ASSERT_TRUE(set.Add(DataCellTypeParam::def, {}));
    EXPECT_EQ(set.GetSel(), 1);
    EXPECT_EQ(Cells(), "3 5 4");
    ASSERT_EQ(project.Save(), kovra::Ret_OK);
    wrapper::Set again;
    ASSERT_TRUE(again.Load(&project, id));
    for (unsigned i = 0; i < 3; ++i)
        EXPECT_EQ(again.GetCells().at(i)->m_item.id, set.GetCells().at(i)->m_item.id);

    // A cell changes when it has no results, or only results that fit the new definition. Otherwise it stays
    // in the trend view, and a new cell takes its place.
    ASSERT_TRUE(set.SetParam(Definition(DataType::Time)));
    EXPECT_EQ(Cells(), "3 5 4");
    const std::string name = set.GetSelCell()->m_item.name;
    folder.Write("Mill/data/Data_00005.bin", "results");
    DataCellTypeParam averaged = Definition(DataType::Time);
    averaged.time.time_avg = 4;
    ASSERT_TRUE(set.SetParam(averaged));
    EXPECT_EQ(Cells(), "3 5 4");
    ASSERT_TRUE(set.SetParam(spectrum));
    EXPECT_EQ(Cells(), "3 6 4");
    EXPECT_NE(set.GetSelCell()->m_item.name, name);
    EXPECT_FALSE(project.GetItem(5)->data.datacell.valid);
    LoadTrend();
    EXPECT_EQ(Cells(), "3 5 6 4");
    EXPECT_EQ(set.GetSel(), 2);
    EXPECT_FALSE(set.Add(spectrum, {}) || set.SetParam(averaged) || set.Delete()) << "in the trend view";
    EXPECT_TRUE(set.SetActual());
    EXPECT_EQ(Cells(), "3 6 4");

    // A cell with recordings stays, too.
    ASSERT_TRUE(set.SetParam(Definition(DataType::Record)));
    folder.Write("Mill/records/Records_00006/a/header", "recording");
    DataCellTypeParam longer = Definition(DataType::Record);
    longer.record.recordSettings.length = 1;
    ASSERT_TRUE(set.SetParam(longer));
    EXPECT_EQ(Cells(), "3 6 4");
    ASSERT_TRUE(set.SetParam(spectrum));
    EXPECT_EQ(Cells(), "3 7 4");
    EXPECT_TRUE(project.GetItem(6));

    ASSERT_TRUE(set.Delete());
    EXPECT_EQ(Cells(), "3 4");
    EXPECT_EQ(set.GetSel(), 1);
    EXPECT_FALSE(project.GetItem(7));
    project.DeleteItem(id, 4);
    EXPECT_FALSE(set.Delete()) << "the project doesn't know it any more";
    EXPECT_EQ(Cells(), "3 4");
}

/// A spectrum may have a scale that was typed as 130 dB. Another kind of measurement must not take it for
/// 130 mm/s.
TEST_F(SetTest, KeepsATypedScaleThatMeansTheSame) {
    using kovra::AxeMetrics, kovra::GraphScale;
    const struct {
        DataType before, now;
        AxeMetrics metric;
        GraphScale scale;
    } cases[] = {
        {DataType::Spec, DataType::Time, AxeMetrics::Db, GraphScale::Max},
        {DataType::Time, DataType::Spec, AxeMetrics::Db, GraphScale::Max},
        {DataType::Time, DataType::Vesko, AxeMetrics::Db, GraphScale::Max},
        {DataType::Spec, DataType::EnvSpec, AxeMetrics::Db, GraphScale::User},
        {DataType::Time, DataType::EnvTime, AxeMetrics::Db, GraphScale::User},
        {DataType::Spec, DataType::Time, AxeMetrics::Logarithmic, GraphScale::User},
    };
    Load({DataCellTypeParam::def});
    for (const bool hasResults : {false, true}) {
        for (const auto& c : cases) {
            SCOPED_TRACE(std::to_string(hasResults) + " " + std::to_string(&c - cases));
            ASSERT_TRUE(set.SetParam(Definition(c.before)));
            ASSERT_TRUE(
                set.SetGraphProperties({.scale = GraphScale::User, .scaleMax = 130, .yMetric = c.metric}));
            const uint32_t before = set.GetSelCell()->m_item.id;
            if (hasResults) folder.Write("Mill/data/Data_0000" + std::to_string(before) + ".bin", "results");
            ASSERT_TRUE(set.SetParam(Definition(c.now)));

            const kovra::kovra_item& item = set.GetSelCell()->m_item;
            EXPECT_EQ(item.id != before, hasResults);
            EXPECT_EQ(item.data.datacell.graph.scale, c.scale);
            EXPECT_EQ(item.data.datacell.graph.yMetric, c.metric);
            EXPECT_EQ(project.GetItem(item.id)->data.datacell.graph, item.data.datacell.graph);
            EXPECT_EQ(project.GetItem(before)->data.datacell.graph.scale,
                      hasResults ? GraphScale::User : c.scale);
        }
    }
}

/// A value without limits looks as good as one that is within them.
TEST_F(SetTest, TellsWhenLimitsNoLongerFit) {
    const DataCellTypeParam velocity = DataCellTypeParam::def;
    DataCellTypeParam wider = velocity;
    wider.stat.stat_lowpass = 2000;
    DataCellTypeParam acceleration = velocity;
    acceleration.stat.stat_unit = kovra::Unit::g;
    Load({velocity});
    const Json::Value limits = LimitTo2(velocity);
    ASSERT_TRUE(set.GetSelCell()->IsJudged());

    // The cell itself changes first. Then it has results, and a new cell takes its place.
    for (const uint32_t cell : {3, 4}) {
        EXPECT_EQ(Agree([&] { EXPECT_TRUE(set.SetParam(wider)); }), "");
        ASSERT_EQ(set.GetSelCell()->m_item.id, cell);
        EXPECT_EQ(project.GetLimits(cell), limits);
        EXPECT_TRUE(set.GetSelCell()->IsJudged());
        folder.Write("Mill/data/Data_00003.bin", "results");
        wider.stat.stat_lowpass = 3000;
    }
    EXPECT_EQ(Agree([&] { EXPECT_TRUE(set.SetParam(acceleration)); }),
              "The limits don't fit any more. Please set them again.\n");
    EXPECT_TRUE(project.GetLimits(4).isNull());
    EXPECT_EQ(project.GetLimits(3), limits) << "of the stored results";
}

TEST_F(SetTest, LimitsFollowWhatIsDetected) {
    using enum kovra::DetectTypes;
    const struct {
        kovra::DetectTypes before, now;
        double limit;  // what becomes of a limit of 2, 0 when it is dropped
        kovra::Unit unit = kovra::Unit::inch_in_sec;
    } cases[] = {
        {Rms, ScaledZeroPeak, 2.828427},
        {ScaledPeakPeak, Rms, 0.7071068},
        {Rms, TrueZeroPeak, 0},
        {TrueZeroPeak, TruePeakPeak, 0},
        {Rms, Crest, 0},
        {Crest, Rms, 0},
        {Crest, Kurtosis, 0},
        {Kurtosis, Kurtosis, 2},
        {Kurtosis, Kurtosis, 0, kovra::Unit::g},  // velocity to acceleration
    };
    Load({DataCellTypeParam::def});
    for (const auto& c : cases) {
        SCOPED_TRACE(std::to_string(static_cast<int>(c.before)) + " " +
                     std::to_string(static_cast<int>(c.now)));
        DataCellTypeParam param = DataCellTypeParam::def;
        param.stat.stat_detect = c.before;
        Agree([&] { EXPECT_TRUE(set.SetParam(param)); });
        LimitTo2(param);

        param.stat.stat_detect = c.now;
        param.stat.stat_unit = c.unit;
        EXPECT_EQ(Agree([&] { EXPECT_TRUE(set.SetParam(param)); }).empty(), c.limit > 0);
        if (c.limit > 0)
            EXPECT_NEAR(project.GetLimits(3)["lim_vals"][0].asDouble(), c.limit, 1e-6);
        else
            EXPECT_TRUE(project.GetLimits(3).isNull());
    }
}

TEST_F(SetTest, TakesSettingsFromACellThatStandsFurtherInFront) {
    Load({DataCellTypeParam::def, Definition(DataType::Spec)});
    wrapper::Set other;
    ASSERT_TRUE(other.Load(&project, id));
    set.Down(1);
    set.Tab();
    set.Up(1);
    ASSERT_EQ(Cells(), "4 3");
    kovra::GraphProperties properties;
    set.GetGraphProperties(properties);
    properties.scale = kovra::GraphScale::Auto;
    ASSERT_TRUE(set.SetGraphProperties(properties));
    EXPECT_EQ(project.GetItem(4)->data.datacell.graph, properties);
    other.Synchronize(set);
    EXPECT_EQ(other.GetCells().at(1)->m_item.data.datacell.graph, properties);
}

TEST_F(SetTest, FindsTheNotesOfItsResults) {
    Load({DataCellTypeParam::def});
    const kovra::TimeInfo time{2026, 5, 4, 9, 30, 15};
    tm calendar;
    kovra::tinfo2tm(time, calendar);
    kovra::t2ft(timegm(&calendar), set.GetSelCell()->m_live.m_head.time);
    kovra::TimeInfo later = time;
    later.second++;
    const std::vector<kovra::Note> notes = {{time, "oil\nchanged \n"}, {later, "other"}, {time, "loud"}};
    ASSERT_TRUE(kovra::CreateDirectoryIfNotExists(folder.Path("Mill/notices")));
    ASSERT_TRUE(kovra::NotesWriter().write(kovra::GetNoticesDest(project.GetPath(), id), notes));
    EXPECT_EQ(set.GetActualNote(), "oil changed loud");

    const std::string path = kovra::GetNoticesDest(project.GetPath(), id);
    std::ofstream(path) << "{";
    EXPECT_EQ(set.GetActualNote(), "");
    std::string log;
    base::lg::GetOpenedPath(log);
    log = folder.Read(std::filesystem::relative(log, folder.Path()));
    EXPECT_NE(log.find("notes: error read " + path), std::string::npos);
}

}  // namespace
