#include "kovra/extra/longprocess.h"

#include <gtest/gtest.h>

#include "files.h"
#include "kovra/core/listener.h"

namespace kovra {
namespace {

class LongProcessTest : public testing::Test {
protected:
    LongProcessTest() {
        folder.Write("from/a", std::string(20000, 'a'));
        folder.Write("from/dir/b", "bb");
        folder.Write("to/a", "old");
        folder.Write("to/dir/old", "old");
    }

    TempFolder folder;
    const std::string from = folder.Path("from");
    const std::string to = folder.Path("to");
    Listener listener;
};

TEST_F(LongProcessTest, CopiesOverWhatIsThere) {
    EXPECT_EQ(Copier(from, to, {"a", "missing", "dir"}, true, &listener).Process(), Ret::NoError);
    EXPECT_EQ(folder.List(), "from from/a from/dir from/dir/b to to/a to/dir to/dir/b");
    EXPECT_EQ(folder.Read("to/a"), folder.Read("from/a"));
    EXPECT_EQ(listener.m_total, 20002);
    const std::vector<std::pair<int64_t, int64_t>> steps = {{0, 0},     {8192, 0},  {16384, 0}, {20000, 0},
                                                            {0, 20000}, {2, 20000}, {0, 20002}};
    EXPECT_EQ(listener.steps, steps);
}

TEST_F(LongProcessTest, CopiesNothing) {
    EXPECT_EQ(Copier(from, to, {"missing"}, true, &listener).Process(), Ret::Undefined);
    EXPECT_EQ(listener.steps.size(), 1u);

    std::filesystem::resize_file(from + "/a", 4'000'000'000);  // takes no room on the disk
    EXPECT_EQ(Copier(from, to, {"a"}, true, nullptr).Process(), Ret::NoSpace);
    EXPECT_EQ(folder.Read("to/a"), "old");
}

TEST_F(LongProcessTest, CopiesNothingOntoItself) {
    const std::string before = folder.List();
    EXPECT_EQ(Copier(from, from, {"a"}, false, nullptr).Process(), Ret::InvalidPath);
    EXPECT_EQ(Copier(from, from, {"dir"}, false, nullptr).Process(), Ret::InvalidPath);
    EXPECT_EQ(Copier(folder.Path(), from, {"from"}, false, nullptr).Process(), Ret::InvalidPath);
    folder.Write("from/dir/from/c", "c");
    EXPECT_EQ(Copier(from + "/dir", folder.Path(), {"from"}, false, nullptr).Process(), Ret::InvalidPath);
    std::filesystem::remove_all(from + "/dir/from");
    EXPECT_EQ(folder.List(), before);
}

TEST_F(LongProcessTest, ReplacesNothingThatItCannot) {
    folder.Write("from/file", "f");
    folder.Write("to/file/b", "b");
    folder.Write("from/folder/b", "b");
    folder.Write("to/folder", "f");
    folder.Write("from/dir/error.rxc", "");  // an aborted copy
    const std::string before = folder.List();
    EXPECT_EQ(Copier(from, to, {"file"}, false, nullptr).Process(), Ret::ItemExists);
    EXPECT_EQ(Copier(from, to, {"folder"}, false, nullptr).Process(), Ret::ItemExists);
    EXPECT_EQ(Copier(from, to, {"dir"}, false, nullptr).Process(), Ret::ValidityError);
    EXPECT_EQ(folder.List(), before);
}

TEST_F(LongProcessTest, EndsWhenAborted) {
    listener.abortAfter = 3;
    EXPECT_EQ(Copier(from, to, {"dir", "a"}, false, &listener).Process(), Ret::NoError);
    EXPECT_EQ(folder.List(), "from from/a from/dir from/dir/b to to/a to/dir to/dir/b to/dir/error.rxc");
}

TEST_F(LongProcessTest, DerivedCopiersChoose) {
    struct Renamer : CopierEx {
        using CopierEx::CopierEx;
        Ret OnInit() override {
            m_paths.pop_back();
            return Ret::NoError;
        }
        Ret OnCopyBegin(const std::string&, std::string& destination) override {
            destination += "_copy";
            return Ret::NoError;
        }
        Ret OnCopyEnd(const std::string&, const std::string& destination) override {
            return destination.ends_with("a_copy") ? Ret::NoError : Ret::BadArg;
        }
    };
    const CopierEx::Paths paths = {
        {from + "/a", to + "/a"}, {from + "/missing", to}, {from + "/dir", to + "/dir"}, {from, to}};
    EXPECT_EQ(Renamer(paths, false, &listener).Process(), Ret::BadArg);
    EXPECT_EQ(listener.m_total, 20002);
    EXPECT_EQ(
        folder.List(),
        "from from/a from/dir from/dir/b to to/a to/a_copy to/dir to/dir/old to/dir_copy to/dir_copy/b");
}

TEST_F(LongProcessTest, DeletesFromTwoFolders) {
    EXPECT_EQ(Deleter("", "", {"a"}, nullptr).Process(), Ret::NoError);
    EXPECT_EQ(Deleter(from, to, {"a", "missing"}, &listener).Process(), Ret::NoError);
    EXPECT_EQ(folder.List(), "from from/dir from/dir/b to to/dir to/dir/old");
    EXPECT_EQ(listener.m_total, 20003);
    EXPECT_EQ(listener.m_done, 20003);
}

}  // namespace
}  // namespace kovra
