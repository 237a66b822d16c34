#include "wrapper/texts/exceptions.h"

#include <cerrno>
#include <cstring>

#include "base/exception.h"
#include "base/lg.h"
#include "wrapper/texts/words.h"

namespace wrapper {

namespace {

std::string Text(kovra::Ret code) {
    text::formaterex text(128);
    interfaceerror2str(code, text);
    return text.Finish();
}

}  // namespace

void CheckRet(kovra::Ret code) {
    using enum kovra::Ret;
    if (code == NoError) return;

    const int error = errno;
    const std::string system = Text(SystError) + " " + std::to_string(error);
    const bool isFile = code == Write || code == Read || code == FileDescriptor;
    if (isFile || code == SystError) base::lg::text(base::lg::error, "Err: %s", std::strerror(error));
    if (isFile) throw base::Exception(Text(code), base::Exception(system));
    throw base::Exception(code == SystError ? system : Text(code));
}

void DispatchException(const std::string& caption, const std::exception& exception) {
    base::lg::text(base::lg::error, "Err: %s", caption.c_str());
    throw base::Exception(caption, exception);
}

}  // namespace wrapper
