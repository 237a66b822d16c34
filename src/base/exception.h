#pragma once

#include <exception>
#include <string>

// Exceptions for the whole program. All but ExceptionExpected stand in the log as soon as they arise, even
// when a caller swallows them.
namespace base {

/// A failure with a message for the user; its first line is the main one.
class Exception : public std::exception {
public:
    Exception() = default;
    explicit Exception(std::string message);
    Exception(std::string message, const std::exception& inner);  // with the inner text on the next lines

    const char* what() const noexcept override { return m_message.c_str(); }

private:
    std::string m_message;
};

/// The program is in a state that should be impossible.
class ExceptionUnexpected : public std::exception {
public:
    explicit ExceptionUnexpected(const char* file = __builtin_FILE(), int line = __builtin_LINE());
};

/// A condition of the machine that an analysis cannot work with; no failure of the program.
class ExceptionExpected : public std::exception {};
class ExceptionHighSpeed : public ExceptionExpected {};
class ExceptionLowSpeed : public ExceptionExpected {};

/// An index outside a container.
class ExceptionIndex : public std::exception {
public:
    ExceptionIndex(int index, int size, const char* file = __builtin_FILE(), int line = __builtin_LINE());
    const char* what() const noexcept override { return m_message.c_str(); }

private:
    std::string m_message;
};

class ExceptionArgument : public std::exception {
public:
    explicit ExceptionArgument(const char* argument, const char* file = __builtin_FILE(),
                               int line = __builtin_LINE());
    const char* what() const noexcept override { return m_message.c_str(); }

private:
    std::string m_message;
};

/// The text of the exception that is being handled, whatever its type. Only for use in a `catch`.
std::string CaughtText();

}  // namespace base
