#pragma once

#include <fstream>
#include <functional>
#include <string>
#include <string_view>

// Output files whose failures reach the user, and texts as file names.
namespace stdutils {

/// Tells the user that a file could not be written; errno says why. Each thread has its own: the GUI thread
/// shows a message box, a worker makes it the error of its job.
extern thread_local std::function<void(const std::string& path)> report;

/// Opens the file for writing and empties it.
bool ofstreamOpen(std::ofstream& stream, const char* path);

/// Whether everything written up to now has reached the file.
bool ofstreamCheckWr(std::ofstream& stream, const char* path);

inline constexpr std::string_view forbiddenChars = "\\/:?\"<>|*";
bool isForbidden(char c);  // one of forbiddenChars, or a control character

/// Makes a text the name of one file: what no name may hold becomes "_", and so does each byte that is not
/// UTF-8.
void stringToFileName(std::string& text);

/// Removes blanks, tabs and line ends behind the text.
void stringTrimR(std::string& text);

}  // namespace stdutils
