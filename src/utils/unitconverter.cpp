#include "utils/unitconverter.h"

#include <sstream>

namespace utils {

UnitConverter::UnitConverter(const kovra::Unit& from, const kovra::Unit& to) {
    // Unrelated units give the factor 1 and the offset 0.
    kovra::Unit::GetRelation(&from, &to, m_factor, m_offset);
}

double UnitConverter::TextToValue(const char* text) const {
    std::istringstream stream(text);
    stream.imbue(std::locale::classic());
    double value = 0;
    stream >> value;
    return ConvertBack(value);
}

std::function<double(const char*)> UnitConverter::GetTextToValueFn() const {
    return [converter = *this](const char* text) { return converter.TextToValue(text); };
}

const std::string& UnitConverterEx::Text(const kovra::Unit& unit, std::string& text) {
    if (text.empty()) text = unit.GetTextW();
    return text;
}

}  // namespace utils
