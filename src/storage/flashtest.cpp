#include "storage/flashtest.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <memory>
#include <string>

#include "base/exception.h"
#include "kovra/core/filesystem.h"
#include "storage/storage.h"
#include "wrapper/texts/exceptions.h"

namespace storage {

namespace {

using std::to_string;

// The test file repeats the same blocks in each pass. A block is filled with one byte.
constexpr int passes = 100;
constexpr int blocks = 256;
using Block = std::array<char, 1024>;

char Pattern(int number, int block) {
    return static_cast<char>(number + block);
}

using File = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

std::string FileName(int number) {
    return "/testflash" + to_string(number);
}

File Open(const std::string& path, const char* mode) {
    File file(std::fopen(path.c_str(), mode), std::fclose);
    if (!file) wrapper::CheckRet(kovra::Ret::FileDescriptor);
    return file;
}

void Write(std::FILE* file, int number) {
    for (int pass = 0; pass < passes; ++pass) {
        for (int i = 0; i < blocks; ++i) {
            Block block;
            block.fill(Pattern(number, i));
            if (std::fwrite(block.data(), 1, block.size(), file) != block.size())
                wrapper::CheckRet(kovra::Ret::Write);
        }
    }
}

void Compare(std::FILE* file, int number) {
    for (int pass = 0; pass < passes; ++pass) {
        for (int i = 0; i < blocks; ++i) {
            Block block = {};
            const size_t count = std::fread(block.data(), 1, block.size(), file);
            if (count != block.size())
                throw base::Exception("s = " + to_string(count) + "\nfeof = " + to_string(std::feof(file)) +
                                      "\nferror = " + to_string(std::ferror(file)) +
                                      "\nerrno = " + to_string(errno) + "\nk = " + to_string(pass) +
                                      "\ni = " + to_string(i));

            const char expected = Pattern(number, i);
            const auto wrong =
                std::find_if(block.begin(), block.end(), [&](char c) { return c != expected; });
            if (wrong != block.end())
                throw base::Exception("TEST FLASH ERROR! FILE CORRUPTED!\ni = " + to_string(i) +
                                      "\nn= " + to_string(number) + "\nc = " + expected + "\nj = " +
                                      to_string(wrong - block.begin()) + "\nv[j] = " + *wrong + "\n");
        }
    }
}

/// Tries several times, and answers how many attempts have failed.
int UmountPatiently() {
    constexpr int attempts = 10;
    int repeated = 0;
    while (!Umount()) {
        if (++repeated == attempts) throw base::Exception("Cannot unmount");
        WaitSecond();
    }
    return repeated;
}

}  // namespace

void TestFlashWr(int number) {
    std::string path;
    std::string report;
    try {
        const std::string folder = GetPath();
        path = folder + FileName(number);
        report = folder + "\nn = " + to_string(number);
        File file = Open(path, "wbe");
        report += "\n file opened";
        Write(file.get(), number);
        report += "\n file written";
        if (std::fclose(file.release()) != 0) wrapper::CheckRet(kovra::Ret::Write);
    } catch (const std::exception& exception) {
        throw base::Exception("TestFlash: Error while writing", exception);
    }

    try {
        File file = Open(path, "rbe");
        report += "\n file opened";
        Compare(file.get(), number);
        report += "\n file verified";
        file.reset();
        report += "\numount cnt = " + to_string(UmountPatiently());
        WaitSecond();
        Eject();
    } catch (const std::exception& exception) {
        throw base::Exception("TestFlash: Error while verification", exception);
    }
    throw base::Exception("Wr OK", base::Exception(report));
}

void TestFlashRd(int number) {
    Uneject();
    for (int attempts = 10; attempts > 0; --attempts) {
        WaitSecond();
        if (Mount()) break;
    }

    std::string report;
    File file(nullptr, std::fclose);
    try {
        if (!IsMounted()) throw base::Exception("Cannot mount");
        const std::string path = GetPath() + FileName(number);
        report = "\nn = " + to_string(number) + path;
        file = Open(path, "rbe");
        report += "\n file opened";
        Compare(file.get(), number);
        report += "\n file read";
        file.reset();
    } catch (const std::exception& exception) {
        if (file) report += "\n" + to_string(std::fclose(file.release()));
        throw base::Exception("TestFlash: Error while reading\n" + report, exception);
    }
    throw base::Exception("Rd OK", base::Exception(report));
}

void DeleteTestFile(int number) {
    kovra::DiscardFile(pathdata + FileName(number));
}

}  // namespace storage
