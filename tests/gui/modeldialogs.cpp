#include <gtest/gtest.h>
#include <json/writer.h>
#include <linux/input-event-codes.h>

#include "gui/keys.h"
#include "gui/model/jsondialog.h"
#include "gui/model/paramdialog.h"
#include "gui/model/treebox.h"
#include "gui/stage.h"
#include "kovra/project/Kovra_Interface.h"

namespace {

namespace key = gui::key;
using namespace kovra;

TEST(Treebox, FindsItsItems) {
    gui::Treebox box;
    EXPECT_EQ(box.GetSelTreeItem(), nullptr);
    EXPECT_EQ(box.GetSelId(), 0u);

    kovra_item items[3];
    for (kovra_item& item : items) {
        item.id = 10 + (&item - items);
        item.name[0] = 'a' + (&item - items);
        box.Add(&item, 4, false);
    }
    box.SetSelId(12);
    box.SetSelId(13);
    EXPECT_EQ(box.GetSelTreeItem(), &items[2]);
    EXPECT_EQ(box.GetSelName(), "c");
    box.SetSelName("b");
    EXPECT_EQ(box.GetSelId(), 11u);
}

/// A kind, and a number that most kinds have.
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
        {"fixed", {key::Enter, key::Up, key::Enter}, "none", 2.5},    // passes over what is not valid
        {"fixed", {key::Enter, key::Down, key::Enter}, "wild", 2.5},  // with a warning
        {"fixed", {key::Down, key::Enter, key::Up, key::F3}, "fixed", 2, 1},
        {"fixed", {key::Down, key::Enter, key::Tab, key::F3}, "fixed", 2.5, 1},   // 1 is refused
        {"fixed", {key::Down, key::Enter, KEY_MINUS, key::F3}, "fixed", 2.5, 1},  // and no number
        {"wild", {key::Down, key::Enter, key::Down, key::Enter}, "none", 2.5},    // the row is gone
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

struct Number : param::IntParam {
    using IntParam::IntParam;
    using IntParam::IsValidValue;

    std::string Name() const override { return "Number"; }
    std::vector<std::unique_ptr<Param>> Menu() const override {
        std::vector<std::unique_ptr<Param>> menu;
        for (const int value : {1, 2, 3})
            menu.push_back(std::make_unique<Number>(value));
        return menu;
    }
    bool EnablesUserEntry() const override { return true; }
    bool IsValidValue(const int& value) const override { return value < 10; }
    std::unique_ptr<Param> Clone() const override { return std::make_unique<Number>(*this); }
    std::string Tag() const override { return "number"; }
};

struct Numbers : param::Structure {
    std::string Name() const override { return "Numbers"; }
    std::unique_ptr<Param> Clone() const override { return std::make_unique<Numbers>(*this); }
    std::string Tag() const override { return "numbers"; }
    std::vector<const Param*> AllParams() const override { return {&first, &second}; }

    Number first{2};
    Number second{7};
};

TEST(ParamDialog, EditsACopy) {
    const Numbers numbers;
    gui::ParamDialog dialog(numbers);
    int calls = 0;
    dialog.AddFunctionItem("run", [&calls] {
        calls++;
        throw std::runtime_error("failed");
    });
    Stage::Run([&] {
        Press({key::Enter, key::Down, key::Enter});                      // 3 after the present 2
        Press({key::Down, key::Enter, key::Enter, key::Left, key::F3});  // 4 typed, 7 is no choice
        Press({key::F3});
        EXPECT_EQ(dialog.DoModal(), 1);
    });
    for (const uint16_t typed : {KEY_4, KEY_MINUS}) {  // 44 and "-" are refused
        Stage::Run([&] {
            Press({key::Enter, key::Enter, typed, typed, key::F3});
            dialog.DoModal();
        });
    }
    Stage::Run([&] {
        Press({key::Down, key::Enter});
        dialog.DoModal();
    });
    const auto& edited = dynamic_cast<const Numbers&>(dialog.Get());
    EXPECT_EQ(edited.first.m_value, 3);
    EXPECT_EQ(edited.second.m_value, 4);
    EXPECT_EQ(numbers.first.m_value, 2);
    EXPECT_EQ(calls, 1);
}

}  // namespace
