#include "kovra/core/filesystem.h"

#include <cerrno>
#include <functional>
#include <gtest/gtest.h>
#include <vector>

#include "files.h"
#include "kovra/core/listener.h"

using namespace kovra;

TEST(Filesystem, CopiesAFileWholeOrNotAtAll) {
    const TempFolder folder;
    const std::string source = folder.Path("source");
    const std::string target = folder.Path("target");
    const std::string content(20000, 's');
    folder.Write("source", content);
    folder.Write("empty", "");

    Listener listener;
    ASSERT_TRUE(copy_file(nullptr, source, target, true, &listener));
    EXPECT_EQ(folder.Read("target"), content);
    EXPECT_EQ(listener.steps, (decltype(listener.steps){{8192, 0}, {16384, 0}, {20000, 0}}));

    Error error;
    EXPECT_FALSE(copy_file(&error, folder.Path("empty"), target, true));
    EXPECT_EQ(error.number, EEXIST);
    EXPECT_EQ(error.function, "copy_file");
    EXPECT_EQ(error.path, folder.Path("empty") + " -> " + target);
    EXPECT_EQ(folder.Read("target"), content) << "it was not this call that made it";
    EXPECT_TRUE(copy_file(nullptr, folder.Path("empty"), target, false));
    EXPECT_EQ(folder.Read("target"), "");

    delete_file(nullptr, target);
    listener.InitTotal(20000);
    listener.steps.clear();
    listener.abortAfter = 2;
    EXPECT_TRUE(copy_file(nullptr, source, target, true, &listener));
    EXPECT_TRUE(listener.m_abort);
    EXPECT_EQ(folder.Read("target"), "-");

    const int number = WithFullDisk(10000, [&] {
        errno = EEXIST;  // an old error, which must not be taken for the reason
        Error full;
        return copy_file(&full, source, target, true) || errno != full.number ? 0 : full.number;
    });
    EXPECT_EQ(number, EFBIG);
    EXPECT_EQ(folder.Read("target"), "-");
}

TEST(Filesystem, CopiesNothingOntoItself) {
    const TempFolder folder;
    folder.Write("a/file", "content");
    std::filesystem::create_directory_symlink(folder.Path("a"), folder.Path("link"));
    std::filesystem::create_hard_link(folder.Path("a/file"), folder.Path("second"));
    const std::string before = folder.List();

    Error error;
    for (const char* same : {"a/file", "a/../a/./file", "link/file", "second"}) {
        EXPECT_FALSE(copy_file(&error, folder.Path("a/file"), folder.Path(same), false)) << same;
        EXPECT_EQ(error.number, EINVAL);
        EXPECT_EQ(folder.Read("a/file"), "content") << same;
    }
    for (const char* inside : {"a/b", "a/b/c", "link/b"}) {
        EXPECT_FALSE(copy_dir(&error, folder.Path("a"), folder.Path(inside), true)) << inside;
        EXPECT_EQ(error.number, EINVAL);
    }
    EXPECT_FALSE(copy_dir(&error, folder.Path("a"), folder.Path("a"), false));
    EXPECT_EQ(folder.List(), before);
    EXPECT_TRUE(copy_dir(&error, folder.Path("a"), folder.Path("ab"), true)) << "only the name begins alike";
}

TEST(Filesystem, CopiesMeasuresAndClearsTrees) {
    const TempFolder folder;
    folder.Write("a/1", "12345");
    folder.Write("a/sub/keep", "123");
    folder.Write("a/keep", "");
    folder.Write("outside/file", "1234567");
    std::filesystem::create_directory_symlink(folder.Path("outside"), folder.Path("a/link"));

    int64_t total = 100;
    EXPECT_TRUE(sum_dir_size(nullptr, folder.Path("a"), total));
    EXPECT_EQ(total, 108) << "adds up, and does not follow the link";

    Listener listener;
    EXPECT_TRUE(copy_dir(nullptr, folder.Path("a"), folder.Path("b"), true, &listener));
    EXPECT_EQ(folder.List(),
              "a a/1 a/keep a/link a/sub a/sub/keep b b/1 b/keep b/sub b/sub/keep outside outside/file");
    EXPECT_EQ(listener.m_done, 8);
    EXPECT_EQ(listener.m_currentFile, 0);

    Error error;
    EXPECT_FALSE(copy_dir(&error, folder.Path("a"), folder.Path("b"), false)) << "never over what exists";
    EXPECT_EQ(error.number, EEXIST);

    listener.InitTotal(8);
    EXPECT_TRUE(clear_dir(nullptr, folder.Path("a"), "keep", &listener));
    EXPECT_EQ(folder.List(), "a a/keep b b/1 b/keep b/sub b/sub/keep outside outside/file");
    EXPECT_EQ(listener.m_done, 8);

    listener.m_abort = true;
    EXPECT_TRUE(clear_dir(nullptr, folder.Path("b"), &listener));
    EXPECT_FALSE(delete_dir(&error, folder.Path("b"), &listener))
        << "a cancelled deletion leaves the directory";
    EXPECT_EQ(error.number, ENOTEMPTY);
    EXPECT_TRUE(delete_dir(nullptr, folder.Path("b")));
    EXPECT_EQ(folder.List(), "a a/keep outside outside/file");
}

TEST(Filesystem, TellsWhatFailed) {
    const TempFolder folder;
    folder.Write("file", "x");
    const std::string file = folder.Path("file");
    const std::string missing = folder.Path("missing");
    uint64_t free = 0;
    int64_t total = 0;

    const struct {
        std::function<bool(Error*)> operation;
        int number;
        const char* function;
        std::string path;
    } cases[] = {
        {[&](Error* e) { return space(e, missing, free); }, ENOENT, "space", missing},
        {[&](Error* e) { return move_file(e, missing, file); }, ENOENT, "move_file", missing + " -> " + file},
        {[&](Error* e) { return delete_file(e, missing); }, ENOENT, "delete_file", missing},
        {[&](Error* e) { return create_dir(e, file); }, EEXIST, "create_dir", file},
        {[&](Error* e) { return create_dir_inoexist(e, file); }, EEXIST, "create_dir_inoexist", file},
        {[&](Error* e) { return copy_dir(e, missing, file, false); }, ENOENT, "copy_dir",
         missing + " -> " + file},
        {[&](Error* e) { return clear_dir(e, file); }, ENOTDIR, "clear_dir", file},
        {[&](Error* e) { return delete_dir(e, missing); }, ENOENT, "clear_dir", missing},
        {[&](Error* e) { return sum_dir_size(e, missing, total); }, ENOENT, "sum_dir_size", missing},
    };
    for (const auto& test : cases) {
        Error error;
        EXPECT_FALSE(test.operation(&error)) << test.function;
        EXPECT_EQ(errno, test.number) << test.function;
        EXPECT_EQ(error.number, test.number) << test.function;
        EXPECT_EQ(error.function, test.function);
        EXPECT_EQ(error.path, test.path);
        EXPECT_FALSE(test.operation(nullptr)) << test.function;
    }

    EXPECT_TRUE(create_dir_inoexist(nullptr, missing));
    EXPECT_TRUE(create_dir_inoexist(nullptr, missing));
    EXPECT_TRUE(space(nullptr, missing, free));
    EXPECT_GT(free, 0u);
}

TEST(Filesystem, TestsPathsAndWalksADirectory) {
    const TempFolder folder;
    folder.Write("dir/file", "12345");
    folder.Write("dir/.hidden", "");
    std::filesystem::create_directory(folder.Path("empty"));

    EXPECT_TRUE(exists_path(folder.Path("dir")) && exists_path(folder.Path("dir/file")));
    EXPECT_TRUE(is_path_directory(folder.Path("dir")) && !is_path_directory(folder.Path("dir/file")));
    EXPECT_TRUE(is_path_file(folder.Path("dir/file")) && !is_path_file(folder.Path("dir")));
    EXPECT_EQ(file_size(folder.Path("dir/file")), 5u);
    EXPECT_EQ(file_size(folder.Path("dir")), 0u);
    for (const char* name : {"empty", "missing", "dir/file"})
        EXPECT_TRUE(is_dir_empty(folder.Path(name))) << name;
    EXPECT_FALSE(is_dir_empty(folder.Path("dir")));

    std::set<std::string> names;
    DirectoryIterator entry(folder.Path("dir"));
    while (entry.Next()) {
        names.insert(entry.ItemName());
        EXPECT_TRUE(entry.IsItemFile() && !entry.IsItemDirectory() && entry.IsName(entry.ItemName()));
        EXPECT_EQ(entry.ItemPath(), folder.Path("dir/") + entry.ItemName());
    }
    EXPECT_EQ(names, (std::set<std::string>{".hidden", "file"}));
    EXPECT_FALSE(entry.IsError());

    DirectoryIterator missing(folder.Path("missing"));
    EXPECT_TRUE(missing.IsError() && !missing.Next());

    std::string path = "x";
    append_path(path, "y");
    append_path(path, "z", "1");
    EXPECT_EQ(path, "x/y/z/1");
    combine_path(path, "a/", "b");
    EXPECT_EQ(path, "a//b");
    EXPECT_TRUE(is_dot_path(".") && !is_dot_path("..") && is_dot_dot_path("..") && !is_dot_dot_path("..."));
}
