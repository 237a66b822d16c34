#include <gtest/gtest.h>

#include "screen/measuring.h"
#include "screen/set.h"

namespace {

/// Each key and each item does what it says, and asks before anything measured is gone.
TEST_F(Measuring, ASetThroughItsMenu) {
    device.folder.Write("data/rxb.cfg", "[Trigger]\nmode=0\nsource=2\n");  // measures once, at a key
    kovra::DataCellTypeParam spectrum;
    spectrum.type = kovra::DataType::Spec;
    spectrum.ResetRecord();
    Make("analyzer", {spectrum, kovra::DataCellTypeParam::def});
    Start();
    Open({key::Down});
    session->Press({key::F3});
    // While a set measures, the menu offers only these items: what is being measured can't be changed.
    const auto measure = [this](const std::vector<int>& offered) {
        session->Press({key::Enter});
        ASSERT_TRUE(Session::Await([this] { return session->Pixel(231, 33) == 0xFF9900; }));  // "press ok"
        std::string items = "menu:";
        for (const int id : offered)
            items += " " + std::to_string(id);
        session->Press({key::F2});
        ASSERT_TRUE(session->Logs(items + "\n"));
        session->Press({key::F1, key::Enter});
        ASSERT_TRUE(session->Logs("set stopped"));
    };
    const auto save = [this] {
        Do(menu::SaveData);
        AwaitJob();
    };
    const auto chooseAndAnswer = [this](int id, uint16_t answer) {
        Do(id);
        Answer(*session, Session::question, answer);
    };

    ASSERT_NO_FATAL_FAILURE(measure({menu::MeasInfo, menu::GraphMaxMin, menu::GraphProperties}));
    const auto showsBoth = [this] {
        EXPECT_TRUE(session->IsReady());
        return session->Pixel(120, 275) != 0;  // the frame between the two measurements
    };
    EXPECT_TRUE(showsBoth());
    Do(menu::GraphMaxMin);
    EXPECT_FALSE(showsBoth());
    const auto getRow = [this] {
        EXPECT_TRUE(session->IsReady());
        std::vector<uint32_t> row;
        for (int x = 0; x < 240; ++x)
            row.push_back(session->Pixel(x, 100));
        return row;
    };
    session->Press({key::Tab, key::Tab});  // to the cursor
    const std::vector<uint32_t> before = getRow();
    session->Press({key::Right});
    EXPECT_NE(getRow(), before);
    session->Press({key::Left});
    EXPECT_EQ(getRow(), before);
    session->Press({key::Tab, key::Tab});  // to the selection
    Do(menu::GraphMaxMin);
    EXPECT_TRUE(showsBoth());
    Do(menu::GraphProperties, {key::Down, key::Enter, key::Down, key::Enter, key::F3});
    Do(menu::Export);
    session->Choose(menu::ExportOne);
    ASSERT_NO_FATAL_FAILURE(AwaitJob());
    const fs::directory_iterator tables(device.folder.Path("disk/rxb/csv/1"));
    EXPECT_EQ(std::distance(begin(tables), end(tables)), 1);

    // The user answers No while the results are unsaved, and Yes once they are on the disk.
    session->Press({key::Down});
    ASSERT_NO_FATAL_FAILURE(chooseAndAnswer(menu::DeleteMeas, key::F1));
    ASSERT_NO_FATAL_FAILURE(save());
    ASSERT_NO_FATAL_FAILURE(measure({menu::MeasInfo, menu::Limits, menu::GraphMaxMin}));
    ASSERT_NO_FATAL_FAILURE(save());
    ASSERT_NO_FATAL_FAILURE(chooseAndAnswer(menu::DeleteMeas, key::F3));
    Do(menu::ViewTrend);
    const std::string results = device.folder.Path("disk/rxb/analyzer/1/data/Data_00001.bin");
    for (const auto& [answer, left] : {std::pair{key::F1, 2}, {key::F3, 1}}) {
        AwaitItem(menu::ClearLastData);
        ASSERT_NO_FATAL_FAILURE(chooseAndAnswer(menu::ClearLastData, answer));
        AwaitItem(menu::ClearLastData);
        ASSERT_EQ(CountResults(results, 1), left);
    }

    kovra::ProjectAnalyser project;
    ASSERT_EQ(project.Open(device.folder.Path("disk/rxb/analyzer"), "1"), kovra::Ret::NoError);
    ASSERT_TRUE(project.GetItem(1));
    EXPECT_EQ(project.GetItem(1)->data.datacell.graph.xMetric, kovra::AxeMetrics::Logarithmic);
    EXPECT_FALSE(project.GetItem(2));
}

}  // namespace
