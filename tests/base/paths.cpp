#include "base/paths.h"

#include "base/application.h"
#include "base/directory.h"
#include "base/path.h"
#include "instrument.h"

namespace {

using namespace base;

TEST(Path, TakesApartAndJoins) {
    const struct {
        std::string path, up, filename, extension;
    } cases[] = {
        {"/a/b/c.tar.gz", "/a/b", "c.tar.gz", ".gz"},
        {"/a.b/c", "/a.b", "c", ".b/c"},
        {"/a", "", "a", ""},
        {"c.txt", "", "c.txt", ".txt"},
        {"/a/b/", "/a/b", "", ""},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.path);
        std::string part = c.path;
        path::up(part, part);
        EXPECT_EQ(part, c.up);
        path::filename(part, c.path);
        EXPECT_EQ(part, c.filename);
        EXPECT_EQ(path::extension(c.path), c.extension);
    }

    const struct {
        std::string a, b, joined;
    } joins[] = {{"x", "y", "x/y"},    {"x/", "y", "x/y"}, {"x", "/y", "x/y"},
                 {"x/", "/y", "x//y"}, {"", "y", "y"},     {"x", "", "x/"}};
    for (const auto& [a, b, joined] : joins)
        EXPECT_EQ(path::joinPath(a, b), joined);
    EXPECT_EQ(path::joinPath("a", "b/", "c", "d"), "a/b/c/d");

    std::string text;
    path::combine(text, "a", "b");
    path::append(text, "c");
    path::append(text, "d", "e");
    EXPECT_EQ(text, "a/b/c/d/e");
}

TEST(Application, KnowsItself) {
    struct stat status;
    EXPECT_TRUE(application::GetStat(status));
    EXPECT_GT(status.st_size, 0);

    application::builtDate = "Feb  9 2026";
    std::tm built;
    application::GetBuiltTime(built);
    char text[16];
    std::strftime(text, sizeof text, "%b %e %Y", &built);
    EXPECT_STREQ(text, application::getBuiltDate());

    application::Init();
    EXPECT_NEAR(timegm(&application::startTime), std::time(nullptr), 60);
}

class Paths : public Instrument {};

TEST_F(Paths, StandAroundTheExecutable) {
    const std::string top = folder.Path();
    EXPECT_EQ(paths::cfgfile, top + "data/rxb.cfg");
    EXPECT_EQ(paths::iirfilehpii, top + "bin/iir/iihp.txt");
    EXPECT_EQ(paths::battery, top + "bin/pictures/battery");
    EXPECT_EQ(paths::getBinTemplBal1(), top + "bin/templ/bal1_templ.rtf");
    EXPECT_EQ(paths::getDataTemplBal2(), top + "data/templ/bal2_templ.rtf");
    EXPECT_EQ(paths::getMeasTempl(), top + "data/templ/meas_templates");
    EXPECT_EQ(paths::getSensorsJson(), top + "data/sensors/sensors.json");
    EXPECT_TRUE(std::filesystem::is_directory(paths::logdir));

    EXPECT_EQ(paths::getLin("acc1"), top + "data/sensors/acc1.lin");
    EXPECT_EQ(paths::getNotesPredefFile("/n", "english"), "/n/notes.english.txt");
    for (const char* name : {"", "../../etc/passwd", "/x", static_cast<const char*>(nullptr)})
        EXPECT_EQ(paths::getLin(name), "");
    EXPECT_EQ(paths::getNotesPredefFile("/n", "../x"), "");

    EXPECT_TRUE(directory::create(paths::datadir));
    EXPECT_FALSE(directory::create(top + "missing/folder"));
}

TEST_F(Paths, PicturesOfTheDataFolderAndTheBrandGoFirst) {
    paths::picturedirBrand = folder.Path("bin/pictures_zu");
    EXPECT_EQ(paths::getPicture("a.png"), folder.Path("bin/pictures/a.png"));
    folder.Write("bin/pictures_zu/a.png", "");
    EXPECT_EQ(paths::getPicture("a.png"), folder.Path("bin/pictures_zu/a.png"));
    folder.Write("data/pictures/a.png", "");
    EXPECT_EQ(paths::getPicture("a.png"), folder.Path("data/pictures/a.png"));
    paths::picturedirBrand.clear();
}

TEST_F(Paths, TheFirstFreeNumber) {
    const std::string base = folder.Path("screenshot_");
    EXPECT_EQ(path::indexedPath(base, ".bmp"), base + "0001.bmp");
    folder.Write(base + "0001.bmp", "");
    folder.Write(base + "0003.bmp", "");
    EXPECT_EQ(path::indexedPath(base, ".bmp"), base + "0002.bmp");
}

}  // namespace
