#pragma once

#include <functional>
#include <string>

#include "kovra/core/unit.h"

namespace utils {

/// Shows a value in another unit than the one it is stored in. Unrelated units leave it as it is.
class UnitConverter {
public:
    UnitConverter(const kovra::Unit& from, const kovra::Unit& to);

    double Convert(double value) const { return m_offset + value * m_factor; }
    double ConvertBack(double value) const { return (value - m_offset) / m_factor; }

    /// What the user typed in the shown unit, as it is stored. A text that is no number counts as 0.
    double TextToValue(const char* text) const;
    std::function<double(const char*)> GetTextToValueFn() const;

    bool IsNeeded() const { return m_factor != 1 || m_offset != 0; }

private:
    double m_factor = 1;
    double m_offset = 0;
};

/// A converter that also names its units.
class UnitConverterEx : public UnitConverter {
public:
    UnitConverterEx(const kovra::Unit& from, const kovra::Unit& to)
        : UnitConverter(from, to), m_from(from), m_to(to) {}

    const std::string& UnitFromAsText() { return Text(m_from, m_fromText); }
    const std::string& UnitToAsText() { return Text(m_to, m_toText); }

private:
    static const std::string& Text(const kovra::Unit& unit, std::string& text);

    kovra::Unit m_from;
    kovra::Unit m_to;

    // The names of the units, made when they are first asked for.
    std::string m_fromText;
    std::string m_toText;
};

}  // namespace utils
