#include "gui/jsondialog.h"

#include <gtest/gtest.h>
#include <json/writer.h>
#include <linux/input-event-codes.h>

#include "gui/keys.h"
#include "gui/stage.h"

namespace {

namespace key = gui::key;
using namespace kovra;

/// Settings of a kind, and a number that most kinds have.
struct Limits : Ex::Setup {
    explicit Limits(const std::string& kind) : Ex::Setup(Json::Value()) {
        value["kind"] = kind;
        value["number"] = 2.5;
    }

    std::vector<std::shared_ptr<Ex::Param>> GetParams(bool) override {
        auto kind = std::make_shared<Ex::ParamEnum>("kind", "none",
                                                    std::vector<std::string>{"none", "odd", "fixed", "wild"});
        kind->SetValidValues({"none", "fixed", "wild"}, "refused");
        kind->SetWarnings({"wild"}, "careful");
        if (value["kind"] == "none") return {kind};

        auto number = std::make_shared<Ex::ParamTemplate<float>>("number", 0);
        number->SetValid([](float number) { return number > 1; }, "too small");
        number->hasUserEntry = true;
        if (value["kind"] == "wild") {
            number->actions.push_back({"drop", [](Json::Value& json) { json["kind"] = "none"; }});
        }
        return {kind, number};
    }
};

TEST(JsonDialog, EditsTheSetup) {
    const struct {
        std::string before;
        std::vector<uint16_t> keys;
        std::string kind;
        double number;
        int selected = 0;
    } cases[] = {
        {"fixed", {key::Enter, key::Up, key::Enter}, "none", 2.5},    // passes over "odd", which is not valid
        {"fixed", {key::Enter, key::Down, key::Enter}, "wild", 2.5},  // "wild" is taken, with a warning
        {"fixed", {key::Down, key::Enter, key::Up, key::F3}, "fixed", 2, 1},
        {"fixed", {key::Down, key::Enter, key::Tab, key::F3}, "fixed", 2.5, 1},   // Tab types 1, too small
        {"fixed", {key::Down, key::Enter, KEY_MINUS, key::F3}, "fixed", 2.5, 1},  // no number, refused
        {"wild", {key::Down, key::Enter, key::Down, key::Enter}, "none", 2.5},    // "drop" removes its row
    };
    for (const auto& test : cases) {
        Limits limits(test.before);
        gui::JsonDialog dialog(limits, false);
        Stage::Run([&] {
            Press(test.keys);
            dialog.DoModal();
        });
        EXPECT_EQ(limits.value["kind"], test.kind);
        EXPECT_EQ(limits.value["number"], test.number);
        EXPECT_EQ(dialog.GetSel(), test.selected) << test.kind;
    }
}

}  // namespace
