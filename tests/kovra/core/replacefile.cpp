#include "kovra/core/replacefile.h"

#include <algorithm>
#include <cerrno>
#include <gtest/gtest.h>

#include "files.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/json.h"
#include "kovra/core/stream.h"

using namespace kovra;

namespace {

bool WriteNumbers(Stream& out, int count) {
    for (int i = 0; i < count; ++i) {
        if (!out.WriteItem(i)) return false;
    }
    return true;
}

}  // namespace

// Each way to rewrite a file, with a disk that runs full at every stage: before anything is written, between
// two writes, and in the last buffer, which fails only when the file is closed.
TEST(ReplaceFile, AFailedReplacementLeavesTheOldFile) {
    const TempFolder folder;
    const std::string path = folder.Path("file");
    const std::string text(20000, 'n');
    folder.Write("source", text);
    Json::Value json;
    json["text"] = text;

    const struct {
        const char* name;
        std::function<Ret()> replace;
    } cases[] = {
        {"stream", [&] { return ReplaceFile(path, [](Stream& out) { return WriteNumbers(out, 5000); }); }},
        {"careless writer",
         [&] { return ReplaceFile(path, [](Stream& out) { return WriteNumbers(out, 5000), true; }); }},
        {"text", [&] { return ReplaceFile(path, text); }},
        {"existing text file", [&] { return WriteTextFile(path, text); }},
        {"JSON", [&] { return JsonWriterEx().Write(path, json); }},
        {"copy", [&] { return RewriteFile(folder.Path("source"), path); }},
    };
    for (const auto& test : cases) {
        folder.Write("file", "old");
        for (const int size : {0, 1, 4096, 10000, 19999}) {
            const int ret = WithFullDisk(size, [&] {
                errno = 0;
                const Ret result = test.replace();
                return errno == EFBIG ? static_cast<int>(result) : 255;
            });
            EXPECT_EQ(ret, static_cast<int>(Ret::Write)) << test.name << " " << size;
            EXPECT_TRUE(folder.Read("file") == "old") << test.name << " " << size;
        }
        EXPECT_EQ(test.replace(), Ret::NoError) << test.name;
        EXPECT_GE(folder.Read("file").size(), 20000u) << test.name;
        EXPECT_EQ(folder.List(), "file source") << test.name;
    }
}

TEST(ReplaceFile, AReplacementTellsWhyItFailed) {
    const TempFolder folder;
    folder.Write("file", "old");
    const std::string path = folder.Path("file");

    EXPECT_EQ(ReplaceFile(path, [](Stream&) { return false; }), Ret::Write);
    EXPECT_EQ(ReplaceFile(path, [](Stream& out) { return out.Fail(Ret::StructSizeError); }),
              Ret::StructSizeError);
    EXPECT_EQ(folder.Read("file"), "old");
    EXPECT_EQ(ReplaceFile(folder.Path("missing/file"), "new"), Ret::FileDescriptor);
    std::filesystem::create_directory(folder.Path("dir"));
    EXPECT_EQ(ReplaceFile(folder.Path("dir"), "new"), Ret::Write);
    EXPECT_EQ(WriteTextFile(folder.Path("missing"), "new"), Ret::InvalidPath);
    EXPECT_EQ(folder.List(), "dir file");
}

TEST(ReplaceFile, ADeletionThatTheDiskDoesNotKeepHasFailed) {
    const TempFolder folder;
    EXPECT_EQ(KeepDeletion(folder.Path("file"), Ret::NoError), Ret::NoError);
    EXPECT_EQ(KeepDeletion(folder.Path("file"), Ret::ItemExists), Ret::ItemExists);
    EXPECT_EQ(KeepDeletion(folder.Path("pulled/file"), Ret::NoError), Ret::Write);
    EXPECT_EQ(errno, ENOENT);
}

TEST(ReplaceFile, ADeletedFileDoesNotComeBackFromTheBackupOfAFailedSave) {
    const TempFolder folder;
    folder.Write("file.bck", "old");
    EXPECT_EQ(KeepDeletion(folder.Path("file"), Ret::Write), Ret::Write);
    EXPECT_EQ(folder.List(), "file.bck");
    EXPECT_EQ(KeepDeletion(folder.Path("file"), Ret::NoError), Ret::NoError);
    EXPECT_EQ(folder.List(), "");
}

TEST(ReplaceFile, AKilledReplacementLeavesAWholeFile) {
    const TempFolder folder;
    const std::string path = folder.Path("file");
    const std::string texts[] = {std::string(100'000, 'a'), std::string(150'000, 'b')};
    folder.Write("file", texts[0]);
    for (int round = 0; round < 20; ++round) {
        const pid_t child = fork();
        if (child == 0) {
            for (int i = 1;; ++i)
                ReplaceFile(path, texts[i % 2]);
        }
        usleep(1000 + 777 * round);
        kill(child, SIGKILL);
        waitpid(child, nullptr, 0);
        const std::string found = folder.Read("file");
        EXPECT_TRUE(found == texts[0] || found == texts[1]) << found.size();
    }
}

TEST(ReplaceFile, RecoversWhatAnInterruptedReplacementLeft) {
    const struct {
        const char *file, *tmp, *bck;  // null: missing
        const char* recovered;
        const char* afterFailedRewrite;
    } cases[] = {
        {"file", nullptr, nullptr, "file", "file"}, {"file", "tmp", "bck", "file", "file"},
        {nullptr, "tmp", "bck", "bck", "bck"},      {nullptr, "tmp", nullptr, "tmp", "-"},
        {"", "tmp", "bck", "bck", "bck"},           {nullptr, nullptr, nullptr, "-", "-"},
    };
    for (const auto& test : cases) {
        const auto fill = [&](const TempFolder& folder) {
            if (test.file) folder.Write("file", test.file);
            if (test.tmp) folder.Write("file.tmp", test.tmp);
            if (test.bck) folder.Write("file.bck", test.bck);
        };
        const TempFolder recovered;
        fill(recovered);
        PreOpenRewritenFile(recovered.Path("file"));
        EXPECT_EQ(recovered.Read("file"), test.recovered);
        EXPECT_EQ(recovered.List(), *test.recovered == '-' ? "" : "file");

        const TempFolder rewritten;
        fill(rewritten);
        EXPECT_EQ(RewriteFile(rewritten.Path("missing"), rewritten.Path("file")), Ret::Write);
        EXPECT_EQ(rewritten.Read("file"), test.afterFailedRewrite);
        fill(rewritten);
        rewritten.Write("source", "new");
        EXPECT_EQ(RewriteFile(rewritten.Path("source"), rewritten.Path("file")), Ret::NoError);
        EXPECT_EQ(rewritten.Read("file"), "new");
        EXPECT_EQ(rewritten.List(), "file source");
    }
}

TEST(ReplaceFile, FilesThatAPowerCutHasTakenGetTheirOldContentBack) {
    const TempFolder folder;
    const std::pair<const char*, const char*> files[] = {
        {"missing.bck", "1"},     {"empty", ""},           {"empty.bck", "2"},
        {"empty.tmp", "half"},    {"whole", "new"},        {"whole.bck", "old"},
        {"a/b/deep", ""},         {"a/b/deep.bck", "3"},   {"a/script", ""},
        {"a/script.backup", "t"}, {"a/script.tmp", "new"}, {"whole.tmp", "half"},
        {"a/folder.tmp", "kept"}, {"a/folder/x", "1"},
    };
    for (const auto& [name, content] : files)
        folder.Write(name, content);
    for (int round = 0; round < 2; ++round) {
        EXPECT_TRUE(RestoreBackups(folder.Path()));
        EXPECT_EQ(folder.List(),
                  "a a/b a/b/deep a/folder a/folder.tmp a/folder/x a/script a/script.backup a/script.tmp "
                  "empty missing whole");
        EXPECT_EQ(folder.Read("missing") + folder.Read("empty") + folder.Read("a/b/deep"), "123");
        EXPECT_EQ(folder.Read("whole"), "new");
    }

    // There is no room for a copy.
    folder.Write("large.bck", std::string(5000, 'x'));
    EXPECT_EQ(WithFullDisk(100, [&] { return RestoreBackups(folder.Path()); }), true);
    EXPECT_EQ(folder.Read("large").size(), 5000);
    EXPECT_TRUE(RestoreBackups(folder.Path("missing/folder")));

    // A backup that can't be restored makes the call fail, but the others are restored.
    folder.Write("a/taken/x", "a folder in the place of the file");
    for (const char* name : {"a/before.bck", "a/taken.bck", "a/then.bck", "last.bck"})
        folder.Write(name, "4");
    EXPECT_FALSE(RestoreBackups(folder.Path()));
    EXPECT_EQ(folder.Read("a/before") + folder.Read("a/then") + folder.Read("last"), "444");
    EXPECT_EQ(folder.Read("a/taken.bck"), "4");
}

// A record that cannot be written whole, on a disk that runs full at every stage of it.
TEST(ReplaceFile, WhatCannotBeAppendedIsCutAway) {
    const TempFolder folder;
    const std::string path = folder.Path("file");
    const std::string record(10000, 'r');
    const FileWriter write = [&](Stream& out) { return out.WriteBuf(record.data(), record.size()); };
    const FileWriter careless = [&](Stream& out) { return write(out), true; };
    const FileWriter inPieces = [&](Stream& out) {
        return std::ranges::all_of(record, [&](char c) { return out.WriteItem(c); });
    };
    const auto inOpenFile = [&](const FileWriter& writer) {
        StreamFileBuffered file;
        const bool ok = file.OpenForWritingAppend(path.c_str()) && file.WriteItem('+') &&
                        AppendRecord(file, [](Stream& out) { return out.WriteItem('1'); }) == Ret::NoError;
        const Ret ret = AppendRecord(file, writer);
        if (ret == Ret::NoError) return ret;
        // The file goes on being used.
        const bool goesOn =
            AppendRecord(file, [](Stream& out) { return out.WriteItem('2'); }) == Ret::NoError &&
            file.Close();
        return ok && goesOn ? ret : Ret::Undefined;
    };
    const auto atOnce = [&](const FileWriter& writer) { return AppendToFile(path, writer); };

    for (const FileWriter& writer : {write, careless, inPieces}) {
        for (const int size : {3, 6, 4096 + 3, 9999}) {
            folder.Write("file", "old");
            EXPECT_EQ(WithFullDisk(size, [&] { return atOnce(writer); }), static_cast<int>(Ret::Write))
                << size;
            EXPECT_EQ(folder.Read("file"), "old") << size;
            if (size < 6) continue;
            EXPECT_EQ(WithFullDisk(size, [&] { return inOpenFile(writer); }), static_cast<int>(Ret::Write));
            EXPECT_EQ(folder.Read("file"), "old+12") << size;
        }
        folder.Write("file", "old");
        EXPECT_EQ(atOnce(writer), Ret::NoError);
        EXPECT_EQ(folder.Read("file"), "old" + record);
        EXPECT_EQ(inOpenFile(writer), Ret::NoError);
        EXPECT_EQ(folder.Read("file"), "old" + record + "+1" + record);

        std::filesystem::remove(path);
        EXPECT_EQ(WithFullDisk(500, [&] { return atOnce(writer); }), static_cast<int>(Ret::Write));
        EXPECT_EQ(folder.List(), "");
        EXPECT_EQ(atOnce(writer), Ret::NoError);
        EXPECT_EQ(folder.Read("file"), record);
    }
    EXPECT_EQ(AppendToFile(folder.Path("missing/file"), write), Ret::FileDescriptor);
}
