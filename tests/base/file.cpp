#include "base/file.h"

#include <cerrno>

#include "instrument.h"

namespace {

using base::File;

class Files : public Instrument {};

TEST_F(Files, TellTheirLifeInTheLog) {
    const std::string path = folder.Path("x");
    const std::string prefix = "0 File: " + path + " ";
    File file(path);
    EXPECT_TRUE(file.close());
    EXPECT_TRUE(file.unlink());
    EXPECT_TRUE(file.open("wb"));
    EXPECT_TRUE(file.write("abc", 3));
    EXPECT_TRUE(file.close());
    EXPECT_TRUE(file.close());
    EXPECT_EQ(Logged(), (Lines{prefix + "unlinking", prefix + "not exists", prefix + "opening (wb)",
                               prefix + "opened", prefix + "closing", prefix + "closed"}));

    char data[4] = {};
    EXPECT_TRUE(file.open("rb"));
    EXPECT_TRUE(file.read(data, 3));
    EXPECT_STREQ(data, "abc");
    EXPECT_FALSE(file.read(data, 1)) << "at the end";
    EXPECT_TRUE(file.open("rb")) << "closes the open file first";
    EXPECT_FALSE(file.read(data, 4));
    EXPECT_EQ(Logged().back(), "3 File: error read 4 bytes from file " + path + " - errno 0 (Success)");
    EXPECT_TRUE(file.unlink());
    EXPECT_FALSE(std::filesystem::exists(path));
}

TEST_F(Files, KeepTheReasonOfAFailure) {
    File missing(folder.Path("no/x"));
    EXPECT_FALSE(missing.open("rb"));
    EXPECT_EQ(missing.lastError(), ENOENT);
    char data[1] = {};
    EXPECT_FALSE(missing.read(data, 1)) << "not open";
    EXPECT_FALSE(missing.write(data, 1));
    EXPECT_EQ(missing.lastError(), EBADF);
    EXPECT_EQ(Logged().back(), "3 File: error write 1 bytes to file " + folder.Path("no/x") +
                                   " - errno 9 (Bad file descriptor)");

    EXPECT_TRUE(File("/dev/null/x").unlink()) << "there can be no such file";
    File folderOfFiles(folder.Path());
    EXPECT_FALSE(folderOfFiles.unlink());
    EXPECT_EQ(folderOfFiles.lastError(), EISDIR);

    File full("/dev/full");
    EXPECT_TRUE(full.open("wb"));
    EXPECT_TRUE(full.write("abc", 3)) << "into the buffer";
    EXPECT_FALSE(full.close());
    EXPECT_EQ(full.lastError(), ENOSPC);
}

}  // namespace
