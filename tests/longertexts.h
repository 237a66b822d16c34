#pragma once

#include <algorithm>
#include <fstream>
#include <gtest/gtest.h>
#include <string>

#include "files.h"
#include "text/stringmanager.h"

/// Makes all words half as long again. Formats and alphabets stay as they are.
inline void LengthenTexts(const TempFolder& folder) {
    ASSERT_TRUE(text::_strmanager.Save(folder.Path("english").c_str()));
    std::ifstream english(folder.Path("english"));
    std::ofstream longer(folder.Path("longer"));
    for (std::string line; std::getline(english, line);) {
        line.erase(line.find_last_not_of('\r') + 1);
        const bool isAlphabet = line.starts_with("btn") || line.starts_with("BTN");
        const size_t begin = line.find('=') + 1;
        const size_t end = std::min(line.find(" #"), line.size());
        if (begin && !isAlphabet && line.find('%') == line.npos) {
            std::string more = line.substr(begin, (end - begin) / 2);
            if (more.starts_with("*")) more.erase(0, 1);
            line = line.substr(0, end) + more;
        }
        longer << line << "\n";
    }
    longer.close();
    ASSERT_TRUE(text::_strmanager.Load(folder.Path("longer").c_str(), true));
}
