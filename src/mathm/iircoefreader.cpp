#include "mathm/iircoefreader.h"

#include <cerrno>
#include <cmath>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <iterator>
#include <memory>
#include <string_view>

#include "base/lg.h"
#include "kovra/core/fileutils.h"
#include "utils/number.h"

namespace mathm {

namespace {

constexpr std::string_view whiteSpace = " \t\r\n";

}  // namespace

using base::lg::error;
using base::lg::text;

void SetIirCoefPaths(const std::string& lp, const std::string& hp, const std::string& hpi,
                     const std::string& hpii) {
    pathLp = lp;
    pathHp = hp;
    pathHpi = hpi;
    pathHpii = hpii;
}

bool IirCoefReader::Read(const std::string& path, double f) {
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path.c_str(), "re"), std::fclose);
    if (!file) {
        text(error, "ERROR FILEOPEN %s, %s - error: %d (%s); function: %s; file: %s; line: %d", path.c_str(),
             "r", errno, std::strerror(errno), __func__, "mathm/iircoefreader", __LINE__);
        return false;
    }
    m_path = path;
    const bool done = Read(file.get(), f);
    m_file = nullptr;
    return done;
}

bool IirCoefReader::Read(std::FILE* file, double f) {
    m_file = file;
    return Read(f);
}

bool IirCoefReader::Read(double f) {
    m_f = f;
    m_eof = false;
    m_lineNumber = 0;
    m_block = {};
    return m_file && ReadStack() && Convert();
}

bool IirCoefReader::ReadLine() {
    char buffer[512];
    while (std::fgets(buffer, sizeof buffer, m_file)) {
        ++m_lineNumber;
        const std::string_view line = buffer;
        const size_t begin = line.find_first_not_of(whiteSpace);
        if (begin == line.npos) continue;
        m_line = line.substr(begin, line.find_last_not_of(whiteSpace) + 1 - begin);
        return true;
    }
    m_eof = std::feof(m_file);
    if (!m_eof)
        text(error, "IIR READ COEF ERR read line err %d (%s); fc: %g; file: %s; line: %d", errno,
             std::strerror(errno), m_f, m_path.c_str(), m_lineNumber);
    return false;
}

bool IirCoefReader::ReadFreq(double& f) {
    if (std::sscanf(m_line.c_str(), "%lf", &f) == 1 && f > 0) return true;
    text(error, "IIR READ COEF ERR frequency line err fc: %g; file: %s; line: %d", m_f, m_path.c_str(),
         m_lineNumber);
    return false;
}

bool IirCoefReader::ReadSection() {
    for (std::string& line : m_block) {
        if (!ReadLine()) return false;
        line.swap(m_line);
    }
    return true;
}

bool IirCoefReader::ReadStack() {
    double last = 0;
    for (;;) {
        // A frequency above all of the file gets the last block.
        if (!ReadLine()) return m_eof && m_f > last;

        double now = 0;
        if (!ReadFreq(now)) return false;
        if (last <= m_f && m_f <= now) {
            const bool isLastNearer = last > 0 && m_f - last <= now - m_f;
            return isLastNearer || ReadSection();  // the last block has been read already
        }
        if (!ReadSection()) return false;
        if (last >= now) {
            text(error, "IIR READ COEF ERR fc order: fclast = %g; fcnow = %g; file: %s; line: %d", last, now,
                 m_path.c_str(), m_lineNumber);
            return false;
        }
        last = now;
    }
}

bool IirCoefReader::Convert() {
    const auto fail = [&](const char* what, const std::string& line) {
        text(error, "IIR READ COEF ERR convert err %s: %s; fc: %g; file: %s; line: %d", what, line.c_str(),
             m_f, m_path.c_str(), m_lineNumber);
        return false;
    };
    for (size_t i = 0; i < m_sections.size(); ++i) {
        auto& [b0, b1, b2, a0, a1, a2] = m_sections[i];
        if (std::sscanf(m_block[i].c_str(), "%lf %lf %lf %lf %lf %lf", &b0, &b1, &b2, &a0, &a1, &a2) != 6)
            return fail("line", m_block[i]);
    }
    // A factor of 0 or "nan" would make every machine look good.
    if (std::sscanf(m_block[6].c_str(), "%lf", &m_scaleIn) != 1 || !std::isnormal(m_scaleIn))
        return fail("line scale in", m_block[6]);
    if (std::sscanf(m_block[7].c_str(), "%lf", &m_scaleOut) != 1 || !std::isnormal(m_scaleOut))
        return fail("line scale in", m_block[7]);
    return true;
}

bool HasPlainNumbers(const std::string& path) {
    constexpr int numbers[] = {1, 6, 6, 6, 6, 6, 0, 1, 1};  // in each line of a block
    std::ifstream file(path);
    size_t row = 0;
    double f = 0;
    for (std::string line; std::getline(file, line);) {
        if (kovra::IsSpaceOnly(line)) continue;
        if (row == 0) {  // the frequency; notes may follow the last block
            const double next = std::atof(line.c_str());
            if (!(next > f)) break;
            f = next;
        }
        double scale = 1;
        if (row > 6) std::sscanf(line.c_str(), "%lf", &scale);
        if (!std::isnormal(scale) || utils::HasDecimalComma(line, numbers[row])) return false;
        row = (row + 1) % std::size(numbers);
    }
    return true;
}

}  // namespace mathm
