#include "wrapper/run/deleteproc.h"

#include <filesystem>
#include <fstream>

#include "events/loop.h"

namespace {

TEST_F(Loop, DeletesBehindAProgressBox) {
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

}  // namespace
