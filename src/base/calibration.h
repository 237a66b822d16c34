#pragma once

#include <functional>
#include <istream>
#include <string>

#include "kovra/core/time.h"

// The calibration certificate: when the instrument was calibrated, and how long that holds.
namespace base::calibration {

/// Reads the certificate again. Answers what the user has to be told, empty for nothing.
std::string GetMessage();

// Empty without a certificate, "???" when it cannot be read.
std::string GetCalibrationDate();
std::string GetExpirationDate();

kovra::TimeInfo ReadDate(std::istream& in);  // year-month-day

// How dates are written, and the message about a certificate that has run out; the user's language and date
// format take their places.
extern std::function<std::string(const kovra::TimeInfo&)> dateText;
extern std::function<std::string()> outOfDateText;

}  // namespace base::calibration
