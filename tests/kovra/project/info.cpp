#include "kovra/project/info.h"

#include <gtest/gtest.h>

#include "files.h"

namespace kovra {
namespace {

TEST(Info, IsWrittenOnlyWhenItTellsSomethingElse) {
    const TempFolder folder;
    const Info info{.about = {.type = "RXB", .sn = "A12", .fw = "1.0"}, .hardware = {.boards = 1}};
    const auto update = [&](const std::string& content) {
        folder.Write("info", content);
        EXPECT_EQ(info.UpdateOnFlash(folder.Path()), Ret::NoError);
        return folder.Read("info");
    };

    EXPECT_EQ(info.UpdateOnFlash(folder.Path()), Ret::NoError);
    const std::string written = folder.Read("info");
    Info read;
    EXPECT_EQ(read.ReadFromJson(folder.Path("info")), Ret::NoError);
    EXPECT_TRUE(read == info);

    const std::string same =
        R"({"more": 1, "Hardware": {"Boards": 1}, "About":{"FW":"1.0","SN":"A12","Type":"RXB"}})";
    EXPECT_EQ(update(same), same);
    for (const char* other :
         {R"({"Hardware": {"Boards": 1}, "About": {"FW": "1.0", "SN": 12, "Type": "RXB"}})",
          R"({"About": "RXB", "Hardware": [1]})", "[1]", "{", ""})
        EXPECT_EQ(update(other), written) << other;

    EXPECT_EQ(read.ReadFromJson(folder.Path("missing")), Ret::FileDescriptor);
    EXPECT_TRUE(read == Info());
    EXPECT_EQ(info.UpdateOnFlash(folder.Path("missing")), Ret::FileDescriptor);
}

}  // namespace
}  // namespace kovra
