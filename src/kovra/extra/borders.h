#pragma once

#include <cstdint>
#include <istream>
#include <sstream>
#include <string>
#include <vector>

#include "kovra/core/ret.h"
#include "kovra/extra/signal.h"

// Limit curves for the spectra of signal.h, and the reader of the CSV files that hold them.
namespace kovra {

/// Reads a text line by line, and the lines field by field. Fields end with ";".
class CsvParser {
public:
    explicit CsvParser(std::istream& input) : m_input(input) {}

    bool ReadLine();
    double ReadNumber();                // what is no number reads as 0
    bool IsOk() const { return m_ok; }  // the last line and all fields asked for were there
    bool IsEof() const { return m_input.eof(); }
    int32_t LineIndex() const { return m_lineIndex; }  // 1 for the first line

private:
    std::istream& m_input;
    std::istringstream m_line;
    bool m_ok = false;
    int32_t m_lineIndex = 0;
};

/// Checks the values of a signal (packet 0) against a lower and an upper limit for each spectral line, which
/// are read from one of several files into the signal's border packets.
///
/// A file has a header line, then lines "abscissa;lower;upper" of growing abscissa. Each holds from its
/// spectral line up to the next one; before the first and behind the last there are no limits.
class Borders {
public:
    Borders(std::vector<std::string> paths, Signal& signal, double lineStep, int32_t lineCount)
        : m_paths(std::move(paths)), m_signal(signal), m_lineStep(lineStep), m_lineCount(lineCount) {}

    void ShiftPath();  // goes to the next file, from the last one to the first
    std::string GetCurrentPath() const;

    Ret Load() { return Load(GetCurrentPath()); }
    Ret Load(const std::string& path);
    Ret Load(std::istream& input);
    uint32_t ErrorLine() const { return m_errorLine; }  // the last bad line that a load has found

    /// Tells for each line whether its value lies between the limits, and answers whether all do. Without
    /// loaded limits the answer is true, and `result` stays as it is.
    bool Check(std::vector<bool>& result) const;

private:
    Ret ReadCurves(std::istream& input);

    std::vector<std::string> m_paths;
    Signal& m_signal;
    double m_lineStep;
    int32_t m_lineCount;
    uint32_t m_current = 0;
    bool m_loaded = false;
    uint32_t m_errorLine = 0;
};

}  // namespace kovra
