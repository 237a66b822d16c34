#pragma once

#include <string>

// The run log: everything that happened, written by every thread. A run first deletes all but the newest 500
// files, then alternates between two of its own, of 10,000 lines each.
namespace base::lg {

// The levels in use.
inline constexpr int trace = 0;
inline constexpr int error = 3;

/// Opens the log of this run in the folder `dir`; lines below the level are dropped.
bool start(int level, const std::string& dir);
bool stop();

/// Writes one line. Never fails, and leaves errno as it was.
void text(int level, const char* format, ...) __attribute__((format(printf, 2, 3)));

/// Writes one line that ends with the bytes in hexadecimal.
void bytes(int level, const void* data, int count, const char* format, ...)
    __attribute__((format(printf, 4, 5)));

void printtitle(int level);  // writes only what every line begins with
void reopen();               // goes on in the other file of the run
void GetOpenedPath(std::string& path);

/// A place in the source. As a default argument it is where the caller stands.
struct Place {
    const char* function = __builtin_FUNCTION();
    const char* file = __builtin_FILE();
    int line = __builtin_LINE();
};

// These log what has failed, and where. All answer false, so that a check reads
// `if (count < 1) return base::lg::FailedCall("count > 0");`
// The quoted text belongs to the log: it stays when the code changes, and need not match the code beside it.

/// A condition that does not hold, or a call that answered false.
bool FailedCall(const char* call, Place place = {});
/// A call that answered an error number.
bool FailedCall(const char* call, int code, Place place = {});
/// A result that stands for a failure, such as a descriptor below 0.
bool FailedValue(const char* name, int value, Place place = {});
bool NullPointer(const char* name, Place place = {});

/// The path of a source file as the log shows it: "base/thread".
std::string SourceName(const char* file);

}  // namespace base::lg
