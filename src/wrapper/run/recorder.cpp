#include "wrapper/run/recorder.h"

#include "text/strings.h"

namespace wrapper {

const std::string& recErrMsg(engine::RecorderStat status) {
    switch (status) {
        case engine::RecorderStat::TooLong:
            return text::RecorderError.LongFile;
        case engine::RecorderStat::NoSpace:
            return text::RecorderError.NoSpace;
        case engine::RecorderStat::File:
            return text::RecorderError.WritingError;
        case engine::RecorderStat::Pretrigger:
            return text::RecorderError.MemoryError;
        default:
            return text::RecorderError.InternalError;
    }
}

}  // namespace wrapper
