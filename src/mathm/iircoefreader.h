#pragma once

#include <array>
#include <cstdio>
#include <string>

namespace mathm {

// The design files of the filters: low-pass, high-pass, and high-pass with one and two integrations.
inline std::string pathLp, pathHp, pathHpi, pathHpii;
void SetIirCoefPaths(const std::string& lp, const std::string& hp, const std::string& hpi,
                     const std::string& hpii);

/// Reads one filter of a design file. Such a file has a block of lines for each cut-off frequency, in rising
/// order: the frequency at a sampling rate of 65536 Hz, five second-order sections "b0 b1 b2 a0 a1 a2", a
/// line for people, and the factors of the input and the output. A file that makes a sensor linear has its
/// blocks by sampling rate instead.
class IirCoefReader {
public:
    using Sections = std::array<std::array<double, 6>, 5>;

    /// Finds the block that is nearest to f; of two equally near blocks, the lower one.
    bool Read(const std::string& path, double f);
    bool Read(std::FILE* file, double f);  // the file stays open
    bool Read(double f);                   // reads on in the file that was given last

    const Sections& GetSections() const { return m_sections; }
    double GetScaleIn() const { return m_scaleIn; }
    double GetScaleOut() const { return m_scaleOut; }

private:
    bool ReadLine();
    bool ReadFreq(double& f);
    bool ReadSection();
    bool ReadStack();
    bool Convert();

    double m_f = 0;
    std::FILE* m_file = nullptr;
    std::string m_path = "-";
    bool m_eof = false;
    int m_lineNumber = 0;
    std::string m_line;
    std::array<std::string, 8> m_block;  // the lines after the frequency
    Sections m_sections = {};
    double m_scaleIn = 0;
    double m_scaleOut = 0;
};

/// Whether no number of a design file has a decimal comma and no scale is 0, "nan" or "inf", also in the
/// blocks that nobody asks for.
bool HasPlainNumbers(const std::string& path);

}  // namespace mathm
