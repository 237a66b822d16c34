#pragma once

#include <sys/types.h>

// Checks of system calls on devices, to be called right after the system call, while errno is that of the
// call. `name` says in the log what the descriptor belongs to. A failure is logged and thrown as a
// std::runtime_error with the same text.
namespace base {

void checkOpen(int fd, const char* name);
void checkRead(int fd, const char* name, ssize_t result, ssize_t expected);  // expected 0: any length will do
void checkWrite(int fd, const char* name, ssize_t result, ssize_t expected);
void checkIoctl(int fd, const char* name, int result);
void checkClose(int fd, const char* name, int result);  // never throws

}  // namespace base
