#include "dialog/settings.h"

#include <gtest/gtest.h>

#include "dialog/user.h"
#include "wrapper/texts/texts.h"

namespace {

using namespace gui::key;

struct Record {
    uint8_t channel = 1;
    float length = 2;  // minutes
    char name[6] = "pump";
};

enum class Id { Channel = 4, Length, Name };

bool id2str(Id id, text::formater& out) {
    return out.Add("setting %d", int(id));
}
bool name2str(const std::string& name, text::formater& out) {
    return out.AddStr(name);
}

/// Channel 3 takes only a short record. The repair makes the first letter of the name a capital one.
class Sample : public dialog::Settings<Record, id2str> {
public:
    using Settings::Settings;

    std::string GetCaption(int row) const { return static_cast<const MenuItem*>(GetItem(row))->m_caption; }

private:
    void DoMenu() override {
        Row(Id::Channel, m_record.channel, wrapper::channel2str).Choices({0, 1, 2});
        m_caption.AddStr("Length");
        Row(Id::Length, m_record.length, wrapper::double2str)
            .Choices({0}, [](float, text::formater& out) { return out.AddStr("by hand"); })
            .Typed(UserEntryTypes::UnsignedInteger, "minutes")
            .Typed(UserEntryTypes::UnsignedInteger, "seconds", 1);
        Row(Id::Name, m_record.name, name2str)
            .Choices({"fan", "gearbox"})
            .Typed(UserEntryTypes::Text)
            .Action("clear", 2)
            .EnabledIf(m_record.length > 0);
    }
    void Choose(MenuItem& row, const SubmenuItem& choice) override {
        if (choice.m_tag == 2) m_record.name[0] = '\0';
        Settings::Choose(row, choice);
    }
    bool Type(MenuItem& row, const SubmenuItem& choice, const std::string& text) override {
        const bool taken = Settings::Type(row, choice, text);
        if (taken && choice.m_tag == 1) m_record.length /= 60;
        return taken;
    }
    bool Check(Lines& errors) const override {
        if (m_record.channel < 2 || m_record.length < 10) return true;
        errors.push_back("too long");
        return false;
    }
    void Repair() override { m_record.name[0] = std::toupper(m_record.name[0]); }
};

TEST(Settings, AreOneLineEach) {
    const struct {
        int row;
        Keys keys;
        int channel;
        float length;
        const char* name;
        bool refused = false;
    } cases[] = {
        {0, {Enter, Down, Enter}, 2, 2, "Pump"},
        {1, {Enter, Up, Enter}, 1, 0, "Pump"},  // "minutes" is selected, since 2 is no choice
        {1, {Enter, Down, Enter, KEY_3, KEY_0, F3}, 1, 0.5, "Pump"},
        {2, {Enter, Up, Enter}, 1, 2, "Gearb"},
        {2, {Enter, Down, Enter}, 1, 2, ""},
        {2, {Enter, Enter, KEY_3, F3}, 1, 2, "3"},
        {1, {Enter, Enter, KEY_3, KEY_0, F3, Up, Enter, Down, Enter}, 1, 30, "Pump", true},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(&test - cases);
        Sample dialog{Record()};
        EXPECT_EQ(Use(dialog, test.row, test.keys), test.refused);
        EXPECT_EQ(dialog.Get().channel, test.channel);
        EXPECT_EQ(dialog.Get().length, test.length);
        EXPECT_STREQ(dialog.Get().name, test.name);
        EXPECT_EQ(dialog.GetCaption(0), "setting 4");
        EXPECT_EQ(dialog.GetCaption(1), "Length");
        EXPECT_EQ(dialog.GetItem(2)->m_enabled, test.length > 0);
    }
}

}  // namespace
