#include "graph/selspeeddlg.h"

#include <gtest/gtest.h>

#include "graph/results.h"
#include "gui/gallery.h"
#include "gui/keys.h"
#include "gui/stage.h"

namespace {

namespace key = gui::key;

/// Answers the result of the window and the chosen row.
std::pair<int, int> Ask(const std::vector<uint16_t>& keys, const std::string& picture = "") {
    const kovra::DataCellTypeParam definition = Definition(kovra::DataType::Spec);
    engine::Meas result;
    FillSpectrum(result, definition);
    std::pair<int, int> answer;
    const auto ask = [&] {
        gui::SelSpeedDlg dialog("Speed entry required [Hz]", result);
        for (const char* speed : {"24.75", "49.5", "179.4", "manual entry"})
            dialog.AddItem(gui::createListItemText(speed));
        Press(keys);
        answer.first = dialog.DoModal();
        answer.second = dialog.GetSel();
    };
    Stage::Run(ask, [&picture] {
        if (!picture.empty()) SavePicture(graphic::canvas::getprimary(), picture);
        if (picture == "selspeed_dark") CompareScreen("selspeed");
    });
    return answer;
}

TEST(SelSpeedDlg, AnswersWithTheRow) {
    ASSERT_TRUE(gui::desktop::init());
    EXPECT_EQ(Ask({key::Down, key::Down, key::Enter}), std::pair(1, 2));
    EXPECT_EQ(Ask({key::Up, key::F3}), std::pair(1, 3));
    EXPECT_EQ(Ask({key::F2, key::Down, key::F1}).first, 0);
    gui::desktop::close();
}

TEST(Gallery, SelSpeedDlg) {
    for (const bool light : {false, true}) {
        light ? graphic::color::setWhite() : graphic::color::setBlack();
        ASSERT_TRUE(gui::desktop::init());
        Ask({key::Down}, light ? "selspeed_light" : "selspeed_dark");
        gui::desktop::close();
    }
    graphic::color::setBlack();
}

}  // namespace
