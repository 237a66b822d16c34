#include "kovra/project/projectrecorder.h"

#include "kovra/core/keeperrno.h"
#include "kovra/core/replacefile.h"

namespace kovra {

Ret ProjectRecorder::Create(const std::string& root, const std::string& name, const RecordHeader& header) {
    Ret ret = CreateFolder(root, name);
    if (ret != Ret::NoError) return ret;
    ret = WriteHeader(root, name, header);
    if (ret != Ret::NoError) DelEmptyDir(AppendPath(root, name));  // the answer tells why there is no header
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

    // Until a recording is begun there is no tail.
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
    CloseFiles();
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

bool ProjectRecorder::GetFilePath(const std::string& file, std::string& path) const {
    path = m_opened ? AppendPath(GetPath(), file) : "";
    return m_opened;
}

void ProjectRecorder::CloseFiles() {
    m_data.Close();
    m_preview.Close();
}

Ret ProjectRecorder::StartReading(StreamFile& file, const std::string& name) {
    file.Close();
    if (!m_opened) return Ret::Undefined;
    return file.OpenForReading(AppendPath(GetPath(), name).c_str()) ? Ret::NoError : file.Error();
}

bool ProjectRecorder::Seek(StreamFile& file, int64_t frame, uint32_t frameLen) {
    int64_t position;
    return !__builtin_mul_overflow(frame, frameLen, &position) && file.SeekFromSet(position);
}

Ret ProjectRecorder::Read(StreamFile& file, void* buffer, unsigned size) {
    return file.ReadBuf(buffer, size) ? Ret::NoError : file.Error();
}

int64_t ProjectRecorder::GetActualFrame() {
    const int64_t position = m_data.Tell();
    return position > 0 && GetDataFrameLen() ? position / GetDataFrameLen() : 0;
}

Ret ProjectRecorder::StartWriting(const SignalSourceParam* param) {
    _FILETIME time;
    int word;
    GetActualFiletime(time, word);
    return StartWriting(param, time, word);
}

Ret ProjectRecorder::StartWriting(const SignalSourceParam* param, _FILETIME time, int word) {
    CloseFiles();
    if (!m_opened) return Ret::Undefined;
    if (!SetSignalSourceParam(param)) return Ret::InvalidArgument;
    m_header.param.startTime = time;
    m_header.param.startTimeWord = word;
    m_header.usedRecordSettings = m_header.recordSettings;

    const std::string path = GetPath();
    Ret ret = ExistsPath(path) ? Ret::NoError : Save();  // makes the folder, too
    if (ret != Ret::NoError) return ret;

    // The new header would misread the older data, so these are gone for good before it comes.
    const bool isOpen = m_data.OpenForWritingTrunc(AppendPath(path, REC_DATA).c_str()) &&
                        m_preview.OpenForWritingTrunc(AppendPath(path, REC_PREVIEW).c_str());
    ret = !isOpen ? Ret::FileDescriptor : Commit() == 0 ? Save() : Ret::Write;
    if (ret == Ret::NoError) ret = WriteTail(RecordTail::def);
    if (ret != Ret::NoError) CloseFiles();
    return ret;
}

/// Appends, wherever the file was read last. A frame that cannot be written whole is taken away again: a part
/// of one would shift all behind it.
bool ProjectRecorder::Write(StreamFile& file, const void* buffer, unsigned length) {
    const int64_t before = file.Len();
    if (file.SeekFromSet(before) && file.WriteBuf(buffer, length)) return true;
    const KeepErrno keepErrno;
    if (file.Truncate(before)) file.SeekFromSet(before);
    return false;
}

Ret ProjectRecorder::WriteTail(const RecordTail& tail) {
    return ReplaceFile(AppendPath(GetPath(), REC_TAIL), [&](Stream& out) { return tail.Serialize(out); });
}

int ProjectRecorder::Commit() {
    return m_data.Commit() == 0 && m_preview.Commit() == 0 && Synchronise(GetPath()) ? 0 : -1;
}

Ret ProjectRecorder::StopWritting(const RecordTail& tail) {
    const bool isKept = Commit() == 0;
    CloseFiles();
    m_tail = tail;
    return isKept ? WriteTail(tail) : Ret::Write;
}

}  // namespace kovra
