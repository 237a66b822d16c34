#include <cerrno>

#include "base/exception.h"
#include "base/instrument.h"
#include "wrapper/files/fileutils.h"
#include "wrapper/texts/deleter.h"
#include "wrapper/texts/exceptions.h"

namespace {

using kovra::Ret;

class Files : public Instrument {};

TEST_F(Files, CheckRetThrowsTheTextOfTheCode) {
    const struct {
        Ret code;
        std::string message;
        Lines logged;
    } cases[] = {
        {Ret::NoError, "", {}},
        {Ret::SystError, "System Error 28", {"3 Err: No space left on device", "3 Err: System Error 28"}},
        {Ret::BadArg, "Bad Argument", {"3 Err: Bad Argument"}},
        {Ret::Write,
         "Writing error\nSystem Error 28",
         {"3 Err: No space left on device", "3 Err: System Error 28", "3 Err: Writing error"}},
        {Ret::ItemNotFound, "Error", {"3 Err: Error"}},
    };
    Logged();
    for (const auto& each : cases) {
        std::string message;
        try {
            errno = ENOSPC;
            wrapper::CheckRet(each.code);
        } catch (const base::Exception& exception) {
            message = exception.what();
        }
        EXPECT_EQ(message, each.message);
        EXPECT_EQ(Logged(), each.logged);
    }
}

TEST_F(Files, DispatchExceptionTellsWhatWasBeingDone) {
    try {
        wrapper::DispatchException("Saving", std::runtime_error("disk is full"));
    } catch (const base::Exception& exception) {
        EXPECT_STREQ(exception.what(), "Saving\ndisk is full");
    }
}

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

TEST_F(Files, ALongDeletionTellsItsProgressAndEndsAtTheFirstFailure) {
    folder.Write("a/one", std::string(1000, 'x'));
    folder.Write("b/empty", "");
    folder.Write("c/two", "x");

    wrapper::Deleter empty("Deleting", {folder.Path("b")});
    empty.Start();
    empty.WaitForFinishNoStop();
    EXPECT_EQ(empty.GetProgress(), 100);
    EXPECT_TRUE(empty.m_ok);

    const std::string longest(255, 'x');  // leaves no room for the mark that a deletion begins with
    folder.Write(longest, "");
    wrapper::Deleter deleter("Deleting", {folder.Path("a"), folder.Path(longest), folder.Path("c")});
    deleter.Start();
    deleter.WaitForFinishNoStop();
    EXPECT_EQ(deleter.m_error, "Error while deleting files");
    EXPECT_FALSE(deleter.m_ok);
    EXPECT_EQ(folder.Read("a/one"), "-");
    EXPECT_EQ(folder.Read("c/two"), "x");
}

}  // namespace
