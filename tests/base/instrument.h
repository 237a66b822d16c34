#pragma once

#include <fstream>
#include <gtest/gtest.h>
#include <string>
#include <vector>

#include "base/lg.h"
#include "base/paths.h"
#include "files.h"

using Lines = std::vector<std::string>;

/// The program's folders in a place of their own, with the log open.
class Instrument : public testing::Test {
protected:
    Instrument() {
        base::paths::init(folder.Path("bin/kovra"));
        base::lg::start(0, base::paths::logdir);
    }
    ~Instrument() override { base::lg::stop(); }

    /// The lines logged since the last call: "0 text", the time left out.
    Lines Logged() {
        std::string path;
        base::lg::GetOpenedPath(path);
        if (path != m_path) m_seen = 0;
        m_path = path;

        std::ifstream in(path);
        Lines lines;
        size_t count = 0;
        for (std::string line; std::getline(in, line);)
            if (++count > m_seen) lines.push_back(line.substr(1, 1) + line.substr(line.find(": ") + 1));
        m_seen = count;
        return lines;
    }

    TempFolder folder;

private:
    std::string m_path;
    size_t m_seen = 0;
};
