#include "wrapper/run/deleteproc.h"

#include <filesystem>
#include <fstream>

#include "events/loop.h"

namespace {

TEST_F(Loop, DeletesWhatItIsGiven) {
    const TempFolder folder;
    const std::filesystem::path root = folder.Path();
    for (const char* name : {"trend1/data", "trend2/data", "other/data"}) {
        std::filesystem::create_directories((root / name).parent_path());
        std::ofstream(root / name) << "measured";
    }

    wrapper::deleteProc("Deleting...", {root / "trend1", root / "trend2/data"});
    EXPECT_FALSE(exists(root / "trend1"));
    EXPECT_FALSE(exists(root / "trend2/data"));
    EXPECT_TRUE(exists(root / "trend2"));

    wrapper::deleteProc("Deleting...", (root / "trend2").string());
    EXPECT_FALSE(exists(root / "trend2"));
    EXPECT_TRUE(exists(root / "other/data"));
}

TEST(Deleter, TellsItsProgressAndEndsAtTheFirstFailure) {
    const TempFolder folder;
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
    EXPECT_EQ(deleter.GetProgress(), 99);  // 1000 of 1001 bytes
    EXPECT_EQ(deleter.m_error, "Error while deleting files");
    EXPECT_FALSE(deleter.m_ok);
    EXPECT_EQ(folder.Read("a/one"), "-");
    EXPECT_EQ(folder.Read("c/two"), "x");
}

}  // namespace
