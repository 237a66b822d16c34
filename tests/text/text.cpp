#include "text/text.h"

#include <set>

#include "base/brand.h"
#include "base/instrument.h"
#include "text/stringmanager.h"
#include "text/strings.h"

namespace {

class Language : public Instrument {
protected:
    Language() {
        text::createFonts = [this](const std::string& file) {
            made.push_back(std::filesystem::path(file).lexically_relative(folder.Path("bin")));
            return !brokenFonts.contains(made.back());
        };
        WriteLanguage("eng", "Ok");
        WriteLanguage("deu", "Gut");
        WriteLanguage("eng_x", "X");
        folder.Write("bin/language/readme", "");
    }

    ~Language() override {
        text::createFonts = [](const std::string&) { return true; };
        base::brand::init("");
        text::_strmanager.SetDefaults();
    }

    void WriteLanguage(const std::string& name, const std::string& ok) {
        folder.Write("bin/language/" + name + ".txt", "[Func]\nOk=" + ok + "\n");
    }

    std::set<std::string> brokenFonts;
    Lines made;
};

TEST_F(Language, ListsWhatTheFolderHolds) {
    EXPECT_TRUE(text::init());
    EXPECT_EQ(text::getAllFiles(), (Lines{"deu", "eng", "eng_x", "readme"}));
    EXPECT_EQ(text::getMenu(), (Lines{"deu", "eng", "readme"}));

    std::filesystem::remove_all(folder.Path("bin/language"));
    EXPECT_FALSE(text::init());
    EXPECT_TRUE(Logged().back().starts_with("3 ERROR IN FUNCCALL !dir.IsError() ret = false errno = 2 "));
    EXPECT_FALSE(text::loadlang("eng"));
}

TEST_F(Language, FallsBackToOneThatIsThere) {
    folder.Write("secret.txt", "[Func]\nOk=secret\n");
    ASSERT_TRUE(text::init());
    for (const auto& [name, ok] : {std::pair{"deu", "Gut"}, {"fra", "Ok"}, {"../../secret", "Ok"}}) {
        text::Func.Ok = "";
        EXPECT_TRUE(text::loadlang(name));
        EXPECT_EQ(text::Func.Ok, ok) << name;
    }

    std::filesystem::remove(folder.Path("bin/language/eng.txt"));
    EXPECT_TRUE(text::loadlang("eng"));
    EXPECT_EQ(text::Func.Ok, "Gut");
    std::filesystem::remove(folder.Path("bin/language/deu.txt"));
    EXPECT_FALSE(text::loadlang("eng"));
    EXPECT_EQ(text::Func.Ok, "Gut");
}

TEST_F(Language, TakesTheWordsOfTheBrand) {
    ASSERT_TRUE(text::init());
    base::brand::init("ZU");
    folder.Write("bin/languagebrand/zu/eng_zu.txt", "[Func]\nBack=ZU\n");

    EXPECT_TRUE(text::loadlang("eng"));
    EXPECT_EQ(text::Func.Ok + text::Func.Back, "OkZU");
    EXPECT_TRUE(text::loadlang("deu"));
    EXPECT_EQ(text::Func.Ok + text::Func.Back, "GutBack");
}

TEST_F(Language, MakesFontsWhenOthersAreNeeded) {
    const std::string latin = "fonts/DejaVuSans.ttf", chinese = "fonts/chn.ttf";
    const struct {
        std::set<std::string> broken;
        std::string language;
        Lines made;
    } steps[] = {
        {{latin, chinese}, "chn", {chinese, latin}},
        {{chinese}, "eng", {latin}},
        {{chinese}, "deu", {}},
        {{chinese}, "chn", {chinese, latin}},
        {{chinese}, "eng", {}},
        {{}, "chn", {chinese}},
        {{}, "chn", {}},
        {{}, "fra", {latin}},
    };
    ASSERT_TRUE(text::init());
    for (const auto& step : steps) {
        brokenFonts = step.broken;
        made.clear();
        EXPECT_TRUE(text::loadlang(step.language));
        EXPECT_EQ(made, step.made) << "step " << &step - steps;
    }
}

}  // namespace
