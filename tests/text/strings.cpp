#include "text/strings.h"

#include <gtest/gtest.h>

#include "files.h"
#include "kovra/core/ret.h"
#include "kovra/measure/extras.h"
#include "shipped.h"
#include "text/stringmanager.h"

namespace {

using text::StringManager;

class Strings : public testing::Test {
protected:
    Strings() { manager.RegisterSections(); }
    ~Strings() override { manager.SetDefaults(); }

    bool Load(const std::string& file, bool primary = true) {
        folder.Write("file", file);
        return manager.Load(folder.Path("file").c_str(), primary);
    }

    /// A line of the section "Func" as it is saved.
    std::string Saved(const std::string& key) {
        EXPECT_TRUE(manager.Save(folder.Path("saved").c_str()));
        const std::string file = folder.Read("saved");
        const size_t begin = file.find("\r\n" + key + "=", file.find("[Func]")) + 2;
        return file.substr(begin, file.find("\r\n", begin) - begin);
    }

    TempFolder folder;
    StringManager manager;
};

TEST_F(Strings, StartWithTheirDefaults) {
    EXPECT_GE(text::StringSection::cntSection, 44);
    EXPECT_EQ(text::Func.Ok, "Ok");
    EXPECT_EQ(text::Limits.delete_, "delete");
    EXPECT_EQ(text::SensorDlg.SensorAlreadyDefined, "Sensor \"%s\" has been already defined.");
    EXPECT_EQ(text::InterfaceError[static_cast<size_t>(kovra::Ret::CorruptedData)], "Corrupted Data");
    EXPECT_THROW(text::InterfaceError[text::InterfaceError.size()], std::out_of_range);
    EXPECT_TRUE(manager.IsTranslationNeeded());
}

TEST_F(Strings, AreReplacedByALanguageFile) {
    text::Func.Back = "old";
    ASSERT_TRUE(Load("\xEF\xBB\xBF[Func]\r\nOk= O K \r\n\r\n"));
    EXPECT_EQ(text::Func.Ok, "O K");
    EXPECT_EQ(text::Func.Back, "Back");
    EXPECT_EQ(text::Alphabet.btn1, " .,?1");
    EXPECT_EQ(text::Alphabet.BTN1, " .,?1");
    EXPECT_EQ(Saved("Ok"), "Ok=O K");
    EXPECT_EQ(Saved("Back"), "Back=*Back");

    ASSERT_TRUE(Load("[Func]\nBack=Zurück\n", false)) << "an overlay";
    EXPECT_EQ(text::Func.Ok, "O K");
    EXPECT_EQ(text::Func.Back, "Zurück");
    EXPECT_EQ(text::Alphabet.btn1, " .,?1");

    EXPECT_FALSE(manager.Load(folder.Path("missing").c_str(), false));
    EXPECT_EQ(text::Func.Ok, "O K");
    EXPECT_FALSE(manager.Load(folder.Path("missing").c_str(), true));
    EXPECT_EQ(text::Func.Ok, "Ok");
    EXPECT_FALSE(manager.Load(folder.Path().c_str(), true)) << "a folder";
}

TEST_F(Strings, FollowTheRulesOfValues) {
    const struct {
        std::string value, text, saved;
    } cases[] = {
        {"*Menu  # short!", "Menu", "Menu=*Menu #!should be short, max 1/3 of screen width"},
        {"** * a", "* a", "Menu=** a #!should be short, max 1/3 of screen width"},
        {"a=b\\nc \\n", "a=b\nc", "Menu=a=b\\nc #!should be short, max 1/3 of screen width"},
        {"", "", "Menu= #!should be short, max 1/3 of screen width"},
        {"*", "", "Menu=* #!should be short, max 1/3 of screen width"},
    };
    for (const auto& c : cases) {
        ASSERT_TRUE(Load("[Func]\n Menu =" + c.value));
        EXPECT_EQ(text::Func.Menu, c.text) << c.value;
        EXPECT_EQ(Saved("Menu"), c.saved) << c.value;
    }
}

TEST_F(Strings, AreFoundInAnyOrder) {
    ASSERT_TRUE(
        Load("Ok=outside\n"
             "[Nobody]\nOk=nobody's\n\n"
             "[Snake]\nScore=not translated\n\n"
             "<[Limits]>\nflexible=3\nnothing=0\nLimits=1\ndelete=2\n\n"
             "[Func]\nSave=5\nOk=4\n"));
    EXPECT_TRUE(manager.Changed());
    EXPECT_EQ(text::Limits.Limits + text::Limits.delete_ + text::Limits.flexible, "123");
    EXPECT_EQ(text::Func.Ok + text::Func.Save, "45");
    EXPECT_EQ(text::Snake.Score, "Score");
}

TEST_F(Strings, SurviveBrokenLines) {
    ASSERT_TRUE(Load("[Func]\nMenu=1\nInfo\nOk=lost\n\n[Info]\nDate=2\n"));
    EXPECT_EQ(text::Func.Menu, "1");
    EXPECT_EQ(text::Func.Ok, "Ok");
    EXPECT_EQ(text::Info.Date, "2");

    ASSERT_TRUE(Load("[Func]\nMenu=" + std::string(1500, 'x') + "\nInfo=lost\n"));
    EXPECT_EQ(text::Func.Menu, std::string(1023 - 5, 'x'));
    EXPECT_EQ(text::Func.Info, "Info");
}

TEST_F(Strings, KeepTheArgumentsOfFormats) {
    ASSERT_TRUE(
        Load("[TriggerDlg]\nPretrig=50 % davor\n\n"
             "[Balancer]\nTrialWeightInPlane=Ebene %d\nRemoveTrialInfo2=Ebene %s\nKeepTrialInfo2=Ebene\n"
             "KeepTrialQuestion=%d, %d, %n\n\n"
             "[SensorDlg]\nSensorAlreadyDefined=100 % davon: %s\n\n"
             "[Func]\nOk=10%-Grenze\nMenu=%s\n"));
    EXPECT_EQ(text::TriggerDlg.Pretrig, "50 % davor");
    EXPECT_EQ(text::Balancer.TrialWeightInPlane, "Ebene %d");
    EXPECT_EQ(text::Balancer.RemoveTrialInfo2, "Remove trial weight from plane %d!");
    EXPECT_EQ(text::Balancer.KeepTrialInfo2, "Keep trial weight in plane %d!");
    EXPECT_TRUE(text::Balancer.KeepTrialQuestion.starts_with("Temporarily"));
    EXPECT_TRUE(text::SensorDlg.SensorAlreadyDefined.starts_with("Sensor"));
    EXPECT_EQ(text::Func.Ok + text::Func.Menu, "10%-Grenze%s") << "no formats in English";
}

TEST_F(Strings, ComeBackAsTheyWereSaved) {
    text::GlobalDlg.Language = "Sprache";
    ASSERT_TRUE(manager.Save(folder.Path("file").c_str()));
    const std::string file = folder.Read("file");
    EXPECT_TRUE(file.starts_with("\xEF\xBB\xBF[Alphabet]\r\nbtn0=*_-+/0\r\n"));
    EXPECT_EQ(file.find("[Snake]"), file.npos);

    manager.SetDefaults();
    ASSERT_TRUE(manager.Load(folder.Path("file").c_str(), true));
    EXPECT_FALSE(manager.Changed());
    EXPECT_EQ(text::GlobalDlg.Language, "Sprache");
    EXPECT_TRUE(text::GlobalDlg.AnglesCountingError.ends_with(
        ".\nChange the value in menu %s / %s or create new project."));

    EXPECT_FALSE(manager.Save(folder.Path("missing/file").c_str()));
}

TEST_F(Strings, OfASectionAloneLeaveTheOthers) {
    ASSERT_TRUE(Load("[PredefNotes]\nN0=global\n"));
    text::StringSectionPredefNotes notes;
    EXPECT_EQ(notes.N0, "Machine is not running");

    StringManager single;
    single.RegisterSection(notes);
    single.RegisterSection(text::PredefNotes);  // a section of the same name
    text::StringSection nameless(nullptr);
    single.RegisterSection(nameless);
    folder.Write("other", "[Func]\nOk=other\n\n[PredefNotes]\nN0=own\n");
    ASSERT_TRUE(single.Load(folder.Path("other").c_str(), true));
    EXPECT_EQ(notes[0], "own");
    EXPECT_EQ(notes[25], "Oil/Grease flows from bearing");
    EXPECT_EQ(text::PredefNotes.N0, "global");
    EXPECT_EQ(text::Func.Ok, "Ok");
}

TEST_F(Strings, TranslateTheTagsOfAlarmLimits) {
    ASSERT_TRUE(Load("[Limits]\nLimitValue=Grenzwert\n"));
    EXPECT_EQ(kovra::Ex::translator.Translate("lim_vals"), "Grenzwert");
    EXPECT_EQ(kovra::Ex::translator.Translate("lim_unit"), "Unit");
    EXPECT_EQ(kovra::Ex::translator.Translate("null_value"), "invalid value");
}

// English ships as a file for translators to begin with.
TEST_F(Strings, ShipAsTheEnglishLanguageFile) {
    const std::string english = testing::TempDir() + "eng.txt";
    ASSERT_TRUE(manager.Save(english.c_str()));
    ASSERT_EQ(folder.Read(Shipped("language/eng.txt")), folder.Read(english))
        << "copy " << english << " to assets/language";
    std::filesystem::remove(english);
}

TEST(StringSection, CountsPartsOfATextByCharacters) {
    EXPECT_EQ(text::StringSection::GetSubstringCnt("%d ° %d", "%d"), 2);
    EXPECT_EQ(text::StringSection::GetSubstringCnt("°°°", "°"), 2);
    EXPECT_EQ(text::StringSection::GetSubstringCnt("abc", "d"), 0);
}

}  // namespace
