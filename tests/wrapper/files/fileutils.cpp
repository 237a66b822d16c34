#include "wrapper/files/fileutils.h"

#include "base/instrument.h"
#include "kovra/core/time.h"

namespace {

class Files : public Instrument {};

TEST_F(Files, FailuresAreLoggedWithTheirReason) {
    const std::string missing = folder.Path("missing/file");
    Logged();
    EXPECT_FALSE(wrapper::copy_file(missing, folder.Path("copy"), false));
    EXPECT_FALSE(wrapper::delete_file(missing));
    EXPECT_FALSE(wrapper::delete_dir(missing));
    EXPECT_FALSE(wrapper::clear_dir(missing, ""));
    EXPECT_FALSE(wrapper::create_dir_inoexist(missing));
    const std::string reason = missing + ", error: No such file or directory";
    EXPECT_EQ(Logged(), (Lines{
                            "3 error copy file - pathSrc: " + missing + ", pathDst: " + folder.Path("copy") +
                                ", error: No such file or directory",
                            "3 error delete file - path: " + reason,
                            "3 error delete directory - path: " + reason,
                            "3 error clear directory - path: " + reason,
                            "3 error create dir - path: " + reason,
                        }));
}

TEST_F(Files, AreChosenByTheirExtensionOrPrefix) {
    for (const char* name : {"disk/a.REC", "disk/b.rec", "disk/c.REC.txt", "disk/d.REC/e.REC", "disk/note"})
        folder.Write(name, "");
    const std::string disk = folder.Path("disk");

    EXPECT_EQ(wrapper::findFileByExtension(disk, ".txt"), "c.REC.txt");
    EXPECT_EQ(wrapper::findFile(disk, "no"), "note");
    EXPECT_EQ(wrapper::findFile(disk, "d"), "");
    EXPECT_EQ(wrapper::findFile(folder.Path("missing"), ""), "");

    EXPECT_TRUE(wrapper::clear_dir_files(disk, ".REC"));
    EXPECT_EQ(wrapper::findFileByExtension(disk, ".REC"), "");
    EXPECT_EQ(wrapper::findFileByExtension(disk, ".rec"), "b.rec");
    EXPECT_TRUE(wrapper::clear_dir_files(disk, ""));
    EXPECT_EQ(wrapper::findFile(disk, ""), "");
    EXPECT_EQ(folder.Read("disk/d.REC/e.REC"), "");
}

TEST_F(Files, NumberedNamesFillTheFirstGap) {
    EXPECT_EQ(wrapper::getValidName(folder.Path(), "base"), "base01");
    folder.Write("base02", "");
    EXPECT_EQ(wrapper::getValidName(folder.Path(), "base"), "base01");
    folder.Write("base01/file", "");
    EXPECT_EQ(wrapper::getValidName(folder.Path(), "base"), "base03");
    EXPECT_EQ(wrapper::getValidName(folder.Path(), std::string(125, 'x')).size(), 127);
    EXPECT_EQ(wrapper::getValidName(folder.Path(), std::string(126, 'x')), "");

    const char* const names[][2] = {{"Pump12", "Pump"}, {"Pump 12", "Pump "}, {"A12", "A12"},
                                    {"77", "77"},       {"P1mp", "P1mp"},     {"", ""}};
    for (const auto& [name, base] : names)
        EXPECT_EQ(wrapper::getNameNoTailNumbers(name), base);
}

TEST_F(Files, AreNamedAfterATime) {
    tm calendar{.tm_sec = 9, .tm_min = 7, .tm_hour = 14, .tm_mday = 5, .tm_mon = 2, .tm_year = 124};
    kovra::_FILETIME time;
    kovra::t2ft(timegm(&calendar), time);
    time = time + int64_t{42} * kovra::INTERVAL_SEC / 1000;
    EXPECT_EQ(wrapper::GetTimeName(time, false), "2024_03_05_14_07_09");
    EXPECT_EQ(wrapper::GetTimeName(time, true), "2024_03_05_14_07_09_042");
}

}  // namespace
