#include "wrapper/texts/exceptions.h"

#include <cerrno>
#include <cstring>

#include "base/exception.h"
#include "base/lg.h"
#include "text/strings.h"
#include "wrapper/texts/words.h"

namespace wrapper {

void CheckRet(kovra::Ret code) {
    using enum kovra::Ret;
    if (code == NoError) return;

    const int error = errno;
    const std::string reason = GetReason(code);
    const bool isFile = code == Write || code == Read || code == FileDescriptor;
    if (!isFile && code != SystError) throw base::Exception(reason);

    base::lg::text(base::lg::error, "Err: %s", std::strerror(error));
    if (reason == GetCurableReason()) throw base::Exception(reason);
    const std::string system = text::InterfaceError.SystError + " " + std::to_string(error);
    if (isFile) throw base::Exception(reason, base::Exception(system));
    throw base::Exception(system);
}

void CheckRet(const std::string& caption, kovra::Ret code) {
    try {
        CheckRet(code);
    } catch (const std::exception& exception) {
        DispatchException(caption, exception);
    }
}

void DispatchException(const std::string& caption, const std::exception& exception) {
    base::lg::text(base::lg::error, "Err: %s", caption.c_str());
    throw base::Exception(caption, exception);
}

}  // namespace wrapper
