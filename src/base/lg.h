#pragma once

#include <string>

// The run log: one text file of everything that happened, written by every thread. The folder keeps the
// newest 500 files; a run alternates between two of 10,000 lines.
namespace base::lg {

// The levels in use.
inline constexpr int trace = 0;
inline constexpr int error = 3;

/// Opens the log of this run in the folder `dir`; lines below the level are dropped.
bool start(int level, const char* dir);
bool stop();

/// Writes one line. Never fails, and leaves errno as it was.
void text(int level, const char* format, ...) __attribute__((format(printf, 2, 3)));

/// The same, with the bytes in hexadecimal behind it.
void bytes(int level, const void* data, int count, const char* format, ...)
    __attribute__((format(printf, 4, 5)));

void printtitle(int level);
void reopen();
void GetOpenedPath(std::string& path);

}  // namespace base::lg
