#pragma once

#include <functional>
#include <istream>
#include <string>

#include "kovra/core/time.h"

// The calibration certificate: when the instrument was calibrated, and how long that holds.
namespace base::calibration {

/// Reads the certificate anew. Answers the message for the user, empty when there is none.
std::string GetMessage();

// These show a date of the certificate: empty when there is no certificate, "???" when it cannot be read.
std::string GetCalibrationDate();
std::string GetExpirationDate();

kovra::TimeInfo ReadDate(std::istream& in);  // written as year-month-day

// How a date is written, and the message about a certificate that has run out: in plain English until the
// interface sets them to the user's language and date format.
extern std::function<std::string(const kovra::TimeInfo&)> dateText;
extern std::function<std::string()> outOfDateText;

}  // namespace base::calibration
