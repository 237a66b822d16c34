#include "kovra/extra/borders.h"

#include <algorithm>
#include <cfloat>
#include <cmath>
#include <fstream>

namespace kovra {
namespace {

// Far more than any spectrum has; a damaged file must not fill the memory.
constexpr double maxLineIndex = 1'000'000;

}  // namespace

bool CsvParser::ReadLine() {
    std::string line;
    m_ok = static_cast<bool>(std::getline(m_input, line));
    if (!m_ok) return false;
    m_line = std::istringstream(line + ';');
    ++m_lineIndex;
    return true;
}

double CsvParser::ReadNumber() {
    std::string field;
    if (!std::getline(m_line, field, ';')) m_ok = false;
    double number = 0;
    std::istringstream(field) >> number;
    return number;
}

void Borders::ShiftPath() {
    m_current = m_current + 1 < m_paths.size() ? m_current + 1 : 0;
}

std::string Borders::GetCurrentPath() const {
    return m_current < m_paths.size() ? m_paths[m_current] : std::string();
}

Ret Borders::Load(const std::string& path) {
    m_loaded = false;
    std::ifstream file(path);
    return file ? Load(file) : Ret::FileDescriptor;
}

Ret Borders::Load(std::istream& input) {
    const Ret result = ReadCurves(input);
    m_loaded = result == Ret::NoError;
    return result;
}

Ret Borders::ReadCurves(std::istream& input) {
    std::vector<double>& lower = m_signal.GetSamplesForEdit(packetIndexBordersMin);
    std::vector<double>& upper = m_signal.GetSamplesForEdit(packetIndexBordersMax);
    lower.clear();
    upper.clear();

    CsvParser parser(input);
    if (!parser.ReadLine()) return Ret::NoData;

    double lastLower = -DBL_MAX, lastUpper = DBL_MAX, lastIndex = -1;
    while (parser.ReadLine()) {
        const double index = std::round(std::abs(parser.ReadNumber()) / m_lineStep);
        const double lineLower = parser.ReadNumber();
        const double lineUpper = parser.ReadNumber();
        if (!parser.IsOk() || !(index > lastIndex && index <= maxLineIndex)) {
            m_errorLine = parser.LineIndex();
            return Ret::CompatibilityError;
        }
        lower.resize(static_cast<size_t>(index), lastLower);
        upper.resize(static_cast<size_t>(index), lastUpper);
        lower.push_back(lastLower = lineLower);
        upper.push_back(lastUpper = lineUpper);
        lastIndex = index;
    }

    const size_t count = std::max<size_t>(lower.size(), std::max(m_lineCount, 0));
    lower.resize(count, -DBL_MAX);
    upper.resize(count, DBL_MAX);
    return parser.IsEof() ? Ret::NoError : Ret::Read;
}

bool Borders::Check(std::vector<bool>& result) const {
    if (!m_loaded) return true;
    const std::vector<double>& values = m_signal.GetValidatedSamples(0);
    m_signal.ForceValid(packetIndexBordersMin).ForceValid(packetIndexBordersMax);
    const std::vector<double>& lower = m_signal.GetPacket(packetIndexBordersMin).m_samples;
    const std::vector<double>& upper = m_signal.GetPacket(packetIndexBordersMax).m_samples;

    result.resize(lower.size());
    for (size_t i = 0; i < lower.size(); ++i)
        result[i] = i < values.size() && i < upper.size() && lower[i] <= values[i] && values[i] <= upper[i];
    return std::all_of(result.begin(), result.end(), [](bool within) { return within; });
}

}  // namespace kovra
