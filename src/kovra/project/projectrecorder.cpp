#include "kovra/project/projectrecorder.h"

#include "kovra/core/fileutils.h"
#include "kovra/core/replacefile.h"

namespace kovra {

Ret ProjectRecorder::Create(const std::string& root, const std::string& name, const RecordHeader& header) {
    Ret ret = CreateFolder(root, name);
    if (ret != Ret::NoError) return ret;
    ret = WriteHeader(root, name, header);
    if (ret != Ret::NoError) DelEmptyDir(AppendPath(root, name));  // what counts is why there is no header
    return ret;
}

Ret ProjectRecorder::New(const std::string& root, const std::string& name) {
    return Create(root, name, RecordHeader::def);
}

Ret ProjectRecorder::Copy(const std::string& root, const std::string& newName,
                          const std::string& sourceName) {
    if (IsPathFile(AppendPath(root, sourceName))) return Ret::BadVersionConvertable;
    RecordHeader header;
    const Ret ret = ReadHeader(root, sourceName, header);
    return ret == Ret::NoError ? Create(root, newName, header) : ret;
}

Ret ProjectRecorder::Delete(const std::string& root, const std::string& name) {
    const std::string path = AppendPath(root, name);
    return KeepDeletion(path, IsPathFile(path) ? DelFile(path) : DelDir(path));
}

Ret ProjectRecorder::Clear(const std::string& root, const std::string& name) {
    const std::string path = AppendPath(root, name);
    return KeepDeletion(AppendPath(path, REC_DATA), ClearDir(path, REC_HEADER));
}

Ret ProjectRecorder::ReadHeader(const std::string& root, const std::string& name, RecordHeader& header) {
    StreamFileBuffered file;
    uint32_t version = 0;
    if (!file.OpenForReading(AppendPath(root, name, REC_HEADER).c_str()) ||
        !file.ReadBuf(&version, sizeof version))
        return file.Error();
    if (version != RECORD_VERSION) return Ret::BadVersion;
    return header.Deserialize(file) ? Ret::NoError : file.Error();
}

Ret ProjectRecorder::WriteHeader(const std::string& root, const std::string& name,
                                 const RecordHeader& header) {
    return ReplaceFile(AppendPath(root, name, REC_HEADER),
                       [&](Stream& out) { return out.WriteItem(RECORD_VERSION) && header.Serialize(out); });
}

bool ProjectRecorder::RecordContainsData(const std::string& root, const std::string& name) {
    return GetFileLen(AppendPath(root, name, REC_DATA)) > 0;
}

bool ProjectRecorder::ContainsNotices(const std::string& root, const std::string& name) {
    return ExistsPath(GetNoticesPath(root, name));
}

std::string ProjectRecorder::GetNoticesPath(const std::string& dir) {
    return AppendPath(dir, FILE_NOTICES);
}

std::string ProjectRecorder::GetNoticesPath(const std::string& root, const std::string& name) {
    return AppendPath(root, name, FILE_NOTICES);
}

Ret ProjectRecorder::Open(const std::string& root, const std::string& name) {
    Close();
    const std::string path = AppendPath(root, name);
    if (IsPathFile(path)) return Ret::BadVersionConvertable;
    const Ret ret = ReadHeader(root, name, m_header);
    if (ret != Ret::NoError) return ret;
    m_root = root;
    m_name = name;
    m_opened = true;

    // An interrupted recording has no tail, or a part of one.
    m_tail = RecordTail::def;
    StreamFileBuffered file;
    if (file.OpenForReading(AppendPath(path, REC_TAIL).c_str())) m_tail.Deserialize(file);
    return Ret::NoError;
}

Ret ProjectRecorder::Save() {
    if (!HasPath()) return Ret::FileNotSpecified;
    const Ret ret = ExistsPath(GetPath()) ? Ret::NoError : CreateEmptyDirectory(GetPath());
    return ret == Ret::NoError ? WriteHeader(m_root, m_name, m_header) : ret;
}

void ProjectRecorder::Close() {
    m_opened = false;
    m_root.clear();
    m_name.clear();
}

int64_t ProjectRecorder::GetFilelen(const std::string& file) const {
    return m_opened ? static_cast<int64_t>(GetFileLen(AppendPath(GetPath(), file))) : 0;
}

int64_t ProjectRecorder::GetDataFilelen() const {
    return GetFilelen(REC_DATA);
}

int64_t ProjectRecorder::GetPreviewFilelen() const {
    return GetFilelen(REC_PREVIEW);
}

uint64_t ProjectRecorder::GetDataFrameCnt() const {
    return GetDataFrameLen() ? GetDataFilelen() / GetDataFrameLen() : 0;
}

uint64_t ProjectRecorder::GetPreviewFrameCnt() const {
    return GetPreviewFrameLen() ? GetPreviewFilelen() / GetPreviewFrameLen() : 0;
}

}  // namespace kovra
