#include "kovra/core/fileutils.h"

#include <gtest/gtest.h>

#include "files.h"
#include "kovra/core/filesystem.h"
#include "kovra/core/listener.h"

using namespace kovra;

TEST(Fileutils, DeletesFilesAndTreesWithProgress) {
    const TempFolder folder;
    Listener listener;
    const auto deleted = [&](Ret (*operation)(const std::string&, ILongProcessListener*), const char* path) {
        folder.Write("dir/sub/file", "12345");
        folder.Write("file", "123");
        folder.Write("file.err", "1");
        listener.InitTotal(0);
        EXPECT_EQ(operation(folder.Path(path), &listener), Ret::NoError) << path;
        return std::to_string(listener.m_done) + ": " + folder.List();
    };
    EXPECT_EQ(deleted(DelPath, "dir"), "5: file file.err");
    EXPECT_EQ(deleted(DelPathNoSafe, "dir"), "5: file file.err");
    EXPECT_EQ(deleted(DelDir, "dir"), "5: file file.err");
    EXPECT_EQ(deleted(DelPath, "file"), "3: dir dir/sub dir/sub/file");
    EXPECT_EQ(deleted(DelPath, "file.err"), "1: dir dir/sub dir/sub/file file");
    EXPECT_EQ(deleted(DelPathNoSafe, "file"), "3: dir dir/sub dir/sub/file file.err");
    for (const auto operation : {DelPath, DelPathNoSafe, DelFileSafe, DelDirSafe})
        EXPECT_EQ(deleted(operation, "missing"), "0: dir dir/sub dir/sub/file file file.err");
    EXPECT_EQ(DelFile(folder.Path("missing")), Ret::Write);

    // A deletion that was cancelled leaves its mark.
    listener.m_abort = true;
    EXPECT_EQ(DelPath(folder.Path("dir"), &listener), Ret::Write);
    EXPECT_TRUE(CheckFlagFile(folder.Path("dir"), FLAG_ERROR));

    EXPECT_EQ(DelEmptyDir(folder.Path("dir")), Ret::NoError);
    EXPECT_EQ(folder.Read("dir/sub/file"), "12345");
    std::filesystem::create_directory(folder.Path("empty"));
    EXPECT_EQ(DelEmptyDir(folder.Path("empty")), Ret::NoError);
    EXPECT_FALSE(ExistsPath(folder.Path("empty")));
    EXPECT_EQ(DelEmptyDir(folder.Path("empty")), Ret::Write);
}

TEST(Fileutils, DeletesOfALinkOnlyTheLink) {
    const TempFolder folder;
    folder.Write("outside/file", "content");
    for (const auto operation : {DelPath, DelPathNoSafe, DelDirSafe, DelDir}) {
        std::filesystem::create_directory_symlink(folder.Path("outside"), folder.Path("link"));
        EXPECT_EQ(operation(folder.Path("link"), nullptr), Ret::NoError);
        EXPECT_EQ(folder.List(), "outside outside/file");
    }
}

TEST(Fileutils, TakesBackAnInterruptedDeletionButNeverOverANewFile) {
    const TempFolder folder;
    const std::string path = folder.Path("file");
    EXPECT_EQ(ValidateFile(path), Ret::NoError);
    folder.Write("file.err", "old");
    EXPECT_EQ(ValidateFile(path), Ret::NoError);
    EXPECT_EQ(folder.Read("file"), "old");
    folder.Write("file.err", "older");
    EXPECT_EQ(ValidateFile(path), Ret::NoError);
    EXPECT_EQ(folder.Read("file"), "old");
    EXPECT_EQ(folder.List(), "file");
}

TEST(Fileutils, MarksADirectoryWhileItIsFilled) {
    const TempFolder folder;
    const std::string dir = folder.Path("dir");
    EXPECT_EQ(ValidateDir(dir), Ret::ValidityError);
    EXPECT_EQ(PrepDir(dir), Ret::NoError);
    EXPECT_EQ(folder.List(), "dir dir/error.rxc");
    folder.Write("dir/sub/error.rxc", "");
    EXPECT_EQ(PrepDir(dir), Ret::NoError);
    EXPECT_EQ(folder.List(), "dir dir/error.rxc");

    folder.Write("source/file", "content");
    EXPECT_EQ(CopyDirContent(folder.Path("source"), dir, nullptr, nullptr), Ret::NoError);
    EXPECT_EQ(CopyDirContent(folder.Path("source"), dir, nullptr, nullptr), Ret::ItemExists);
    EXPECT_EQ(ValidateDir(dir), Ret::NoError);
    EXPECT_EQ(ValidateDir(dir), Ret::NoError);
    EXPECT_EQ(folder.List(), "dir dir/file source source/file");

    EXPECT_EQ(PrepDir(folder.Path("source/file")), Ret::FileDescriptor);
    EXPECT_EQ(folder.Read("source/file"), "content");
}

TEST(Fileutils, CreatesDirectoriesAndFlags) {
    const TempFolder folder;
    const std::string dir = folder.Path("dir");
    folder.Write("file", "x");
    EXPECT_EQ(CreateEmptyDirectory(dir), Ret::NoError);
    EXPECT_EQ(CreateEmptyDirectory(dir), Ret::ItemExists);
    EXPECT_EQ(CreateEmptyDirectory(folder.Path("a/b")), Ret::Write);
    EXPECT_TRUE(CreateDirectoryIfNotExists(dir) && CreateDirectoryIfNotExists(folder.Path("new")));
    EXPECT_FALSE(CreateDirectoryIfNotExists(folder.Path("file")));
    EXPECT_EQ(CreateDirectoryIfNotExistsEx(dir), Ret::NoError);
    EXPECT_EQ(CreateDirectoryIfNotExistsEx(folder.Path("file")), Ret::ItemExists);

    std::string marked = "unchanged";
    EXPECT_EQ(CreateFlagExtension(folder.Path("missing"), marked, ".err"), Ret::NoError);
    EXPECT_EQ(marked, "unchanged");
    EXPECT_TRUE(CheckFlagExtension(folder.Path("missing"), ".err"));
    EXPECT_FALSE(CheckFlagExtension(folder.Path("file"), ".err"));
    folder.Write("file.err", "left over");
    EXPECT_EQ(CreateFlagExtension(folder.Path("file"), marked, ".err"), Ret::NoError);
    EXPECT_EQ(marked, folder.Path("file.err"));
    EXPECT_EQ(folder.List(), "dir file.err new");
    EXPECT_TRUE(CheckFlagExtension(marked, ".err"));
    EXPECT_EQ(DeleteFlagExtension(marked, ".err"), Ret::NoError);
    EXPECT_EQ(folder.Read("file"), "x");
}

TEST(Fileutils, BuildsAndChecksNames) {
    EXPECT_EQ(AppendPath("a", "b", "", "d"), "a/b/d");
    EXPECT_EQ(AppendPath("", "b"), "b");
    EXPECT_EQ(AppendPath("a", ""), "a/");
    EXPECT_EQ(GetDirectoryName("a/b/c"), "a/b");
    EXPECT_EQ(GetDirectoryName("c"), "");
    EXPECT_EQ(GetFlashRoute("/mnt"), "/mnt/RXCroute");

    EXPECT_EQ(GetCopyName("Pump"), "Pump_copy");
    EXPECT_EQ(GetCopyName("Pump_copy_copy"), "Pump_copy");

    const TempFolder folder;
    EXPECT_EQ(GetValidPath("", "no such name"), "no such name01");
    for (int i = 1; i < 100; ++i)
        folder.Write((i < 10 ? "x0" : "x") + std::to_string(i), "");
    EXPECT_EQ(GetValidPath(folder.Path("."), "x"), folder.Path("./x100"));
    EXPECT_EQ(GetValidPath(folder.Path(), std::string(254, 'n')).back(), '1');

    const struct {
        const char* name;
        bool file, directory;
    } names[] = {
        {"Pump 1", true, true},   {"Čerpadlo", true, true},   {"a.b", true, false},  {"", false, false},
        {" \t.a", false, false},  {"..", false, false},       {"a/b", false, false}, {"a\"", false, false},
        {"a.tmp", false, false},  {"a.bck", false, false},     // RestoreBackups deletes or renames such files
        {"a.BCK", false, false},  {"a.Tmp. .", false, false},  // FAT takes these for "a.bck" and "a.tmp"
        {"\xC3/x", false, false},                              // a cut character must not hide what follows
    };
    for (const auto& test : names) {
        EXPECT_EQ(IsValidFileName(test.name), test.file) << test.name;
        EXPECT_EQ(IsValidDirectoryName(test.name), test.directory) << test.name;
    }
    EXPECT_FALSE(IsTemporaryName("a.BCK")) << "a job that has this name stays in its list";
    EXPECT_TRUE(IsSpaceOnly("") && IsSpaceOnly(" \r\n") && !IsSpaceOnly(" a"));
    EXPECT_TRUE(IsFirstNoSpaceChr(" \vab", 'a') && !IsFirstNoSpaceChr("ba", 'a') &&
                !IsFirstNoSpaceChr(" ", ' '));
}

TEST(Fileutils, MeasuresWhatIsToBeCopied) {
    const TempFolder folder;
    folder.Write("dir/sub/file", "12345");
    int64_t total = 1;
    EXPECT_TRUE(SumPathSize(total, folder.Path("dir")) && SumPathSize(total, folder.Path("dir/sub/file")));
    EXPECT_FALSE(SumPathSize(total, folder.Path("missing")));
    EXPECT_EQ(total, 11);

    uint64_t free = 0;
    ASSERT_TRUE(space(nullptr, folder.Path(), free));
    EXPECT_TRUE(IsEnoughSpace(0, folder.Path()) == (free > 100'000'000));
    EXPECT_FALSE(IsEnoughSpace(free, folder.Path()));
    EXPECT_TRUE(IsEnoughSpace(free, folder.Path("missing"))) << "unknown counts as enough";
    EXPECT_TRUE(IsEnoughSpace(folder.Path("missing"), folder.Path()));

    std::filesystem::resize_file(folder.Path("dir/sub/file"), 3'999'999'999);
    EXPECT_TRUE(IsPathExportable(folder.Path("dir")));
    std::filesystem::resize_file(folder.Path("dir/sub/file"), 4'000'000'000);
    EXPECT_FALSE(IsPathExportable(folder.Path("dir")));
    EXPECT_TRUE(IsPathExportable(folder.Path("missing")));
}
