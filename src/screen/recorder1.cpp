#include "screen/recorder1.h"

#include <algorithm>

#include "base/paths.h"
#include "kovra/core/fileutils.h"
#include "kovra/project/projectrecorder.h"
#include "screen/recorder2.h"
#include "screen/threads.h"
#include "text/strings.h"

namespace screen {

using kovra::ProjectRecorder;
using kovra::Ret;

const char* Recorder1::getDirName() const {
    return base::paths::recorderDir;
}

Ret Recorder1::openProject(const std::string& folder, const std::string& name) {
    ProjectRecorder recording;
    const Ret code = RunJob(text::Common.Loading, [&] { return recording.Open(folder, name); });
    if (code == Ret::NoError) Recorder2(recording).DoModal();
    return code;
}

/// Whether there is anything to clear, such as the rest of a recording that was cut off.
bool Recorder1::hasData(const std::string& folder, const std::string& name) const {
    return std::ranges::any_of(
        std::array{kovra::REC_DATA, kovra::REC_PREVIEW, kovra::REC_TAIL},
        [&](const auto& file) { return kovra::ExistsPath(kovra::AppendPath(folder, name, file)); });
}

Ret Recorder1::newProject(const std::string& folder, const std::string& name) const {
    return ProjectRecorder::New(folder, name);
}

Ret Recorder1::copyProject(const std::string& folder, const std::string& source,
                           const std::string& target) const {
    return ProjectRecorder::Copy(folder, target, source);
}

Ret Recorder1::deleteProject(const std::string& folder, const std::string& name) const {
    return ProjectRecorder::Delete(folder, name);
}

Ret Recorder1::clearProject(const std::string& folder, const std::string& name) const {
    return ProjectRecorder::Clear(folder, name);
}

Recorder1::Words Recorder1::getWords() const {
    const auto& words = text::MenuRecord;
    return {menu::NewProject,   words.NewRecord,       words.CopyRecord,           words.RenameRecord,
            words.DeleteRecord, words.ClearRecordData, text::Common.DeleteQuestion};
}

}  // namespace screen
