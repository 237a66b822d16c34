#include "base/exception.h"

#include "base/lg.h"

namespace base {
namespace {

std::string LogPlace(const std::string& what, const char* file, int line) {
    const std::string text = "unexpected exception occured " + what + "in " + lg::SourceName(file) +
                             " at line " + std::to_string(line);
    lg::text(lg::error, "%s", text.c_str());
    return text;
}

}  // namespace

Exception::Exception(std::string message) : m_message(std::move(message)) {
    lg::text(lg::error, "Err: %s", m_message.c_str());
}

Exception::Exception(std::string message, const std::exception& inner) : Exception(std::move(message)) {
    m_message += '\n';
    m_message += inner.what();
}

ExceptionUnexpected::ExceptionUnexpected(const char* file, int line) {
    LogPlace("", file, line);
}

ExceptionIndex::ExceptionIndex(int index, int size, const char* file, int line)
    : m_message(LogPlace("(bad index - " + std::to_string(index) + "/" + std::to_string(size) + ") ", file,
                         line)) {}

ExceptionArgument::ExceptionArgument(const char* argument, const char* file, int line)
    : m_message(LogPlace("(bad arg - " + std::string(argument) + ") ", file, line)) {}

std::string CaughtText() {
    try {
        throw;
    } catch (const std::exception& exception) {
        return exception.what();
    } catch (...) {
        return "unknown exception";
    }
}

}  // namespace base
