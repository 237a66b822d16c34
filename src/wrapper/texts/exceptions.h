#pragma once

#include <exception>
#include <functional>
#include <string>

#include "kovra/core/ret.h"

// The core answers codes, the interface works with exceptions.
namespace wrapper {

/// Throws a base::Exception with the text of the code, unless it is NoError. To be called right after the
/// operation: where the system is to blame, errno says why.
void CheckRet(kovra::Ret code);
void CheckRet(const std::string& caption, kovra::Ret code);  // with what was being done as its first line

/// Throws the exception again, with what was being done as its first line.
[[noreturn]] void DispatchException(const std::string& caption, const std::exception& exception);

/// Shows the user what was being done and what went wrong; to be set by the interface.
inline std::function<void(const std::string& caption, const std::exception& exception)> ShowException =
    [](const std::string&, const std::exception&) {};

}  // namespace wrapper
