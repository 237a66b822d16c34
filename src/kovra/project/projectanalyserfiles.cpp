#include <cerrno>
#include <cstdio>

#include "kovra/core/filesystem.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/json.h"
#include "kovra/core/replacefile.h"
#include "kovra/project/itempaths.h"
#include "kovra/project/projectanalyser.h"

// A project's files. The item tree, "script", is a version and then the items up to the file's end.
namespace kovra {

namespace {

constexpr uint32_t MAJOR_VERSION_NUM = 5;
constexpr uint32_t MINOR_VERSION_NUM = 0;
constexpr uint32_t PROJECT_ANALYSER_INFO_SIGN = 0x4F464E49;  // "INFO"
constexpr uint32_t PROJECT_ANALYSER_INFO_VERSION = 1;

constexpr char SFX_BACKUP[] = ".backup";  // the item tree of the save before

/// Whether the file is of an older or a newer program, and so not damaged.
bool IsUnknownContent(Ret ret) {
    return ret == Ret::BadVersion || ret == Ret::BadVersionConvertable || ret == Ret::UnknownLevel ||
           ret == Ret::UnknownDatacell || ret == Ret::UnknownSpecWindow;
}

/// To be called with every change of the item tree's file: GetInfo replaces a missing summary, but believes
/// an old one.
void DeleteInfo(const std::string& project) {
    DelPathNoSafe(AppendPath(project, INFO));
}

}  // namespace

Ret ProjectAnalyser::Open(const std::string& root, const std::string& name) {
    Close();
    m_saved = false;
    m_root = root;
    m_name = name;
    ReadExtras();

    const Ret ret = ReadOwnScript();
    if (ret != Ret::NoError) {
        Close();  // a save would replace what could not be read
        return ret;
    }

    m_structureModified = false;
    m_dataModified = false;
    m_opened = true;
    m_references.Open(AppendPath(GetPath(), REFERENCES));  // fails for most projects, which have none
    return Ret::NoError;
}

Ret ProjectAnalyser::ReadOwnScript() {
    const std::string script = AppendPath(GetPath(), SCRIPT);
    // A save was cut off between its two moves, so the temporary file holds the whole new tree. At any other
    // time it may hold a part of one.
    if (!ExistsPath(script) && ExistsPath(script + SFX_BACKUP) && ExistsPath(script + _SFX_TMP))
        MoveForGood(script + _SFX_TMP, script);

    Ret ret = ReadScript(script);
    if (ret == Ret::NoError || IsUnknownContent(ret)) return ret;
    // The disk may have failed just once. Only a second failure is worth going back to an older tree.
    ClearTree();
    ret = ReadScript(script);
    return ret == Ret::NoError || IsUnknownContent(ret) ? ret : RestoreScript(ret);
}

/// Goes back to the item tree of the save before. `damage` is what the present one failed with.
Ret ProjectAnalyser::RestoreScript(Ret damage) {
    const std::string script = AppendPath(GetPath(), SCRIPT);
    // An earlier call has already set the newest tree aside and put the backup in its place. Now the backup
    // is damaged, too: setting it aside as well would replace the newest tree.
    if (!ExistsPath(script + SFX_BACKUP) && ExistsPath(script + SFX_DAMAGED)) return damage;
    if (ExistsPath(script)) {
        // Without a script, Open would take what an interrupted save left here for the new tree.
        DelPathNoSafe(script + _SFX_TMP);
        if (!Synchronise(GetPath()) || !MoveForGood(script, script + SFX_DAMAGED)) return damage;
    }
    if (!MoveForGood(script + SFX_BACKUP, script)) return damage;

    DeleteInfo(GetPath());
    ClearTree();
    m_olderTree = true;
    return ReadScript(script);
}

void ProjectAnalyser::ReadExtras() {
    const std::string path = AppendPath(GetPath(), SCRIPTEX);
    Json::Value extras;
    const auto read = [&] { return JsonReaderEx().Read(path, extras, false) == Ret::NoError; };
    m_extrasLost = !read() && !read();  // the disk may have failed just once
    m_extras = m_extrasLost ? Json::Value() : extras;
    m_extrasChanged = false;
    // The project opens without its limits. A copy of the file stays, since the next SaveExtras replaces it.
    if (m_extrasLost) copy_file(nullptr, path, path + SFX_DAMAGED, false);
}

Ret ProjectAnalyser::Open() {
    Close();
    m_opened = true;
    return Ret::NoError;
}

Ret ProjectAnalyser::Open(const kovra_item& item) {
    Open();
    PushItem(&item, 0);
    return Ret::NoError;
}

Ret ProjectAnalyser::OpenSet(const std::vector<kovra_item*>& items) {
    const kovra_item& place = *items.at(0);
    Open();
    if (place.data.level != LVL_MEASPLACE) return Ret::NoError;

    for (uint32_t i = 0; i < items.size(); ++i) {
        if (i > 0 && !(items[i]->IsDataCell() && items[i]->parentId == place.id)) continue;
        auto item = std::make_unique<kovra_item>(*items[i]);
        item->id = i;
        item->parentId = 0;
        item->ResetOrigin();
        PushToTree(std::move(item));
    }
    return Ret::NoError;
}

void ProjectAnalyser::Close() {
    ClearTree();
    m_structureModified = false;
    m_dataModified = false;
    m_extrasChanged = false;
    m_opened = false;
    m_olderTree = false;
    m_root.clear();
    m_name.clear();
    m_references.Close();
}

Ret ProjectAnalyser::Save(const std::string& root, const std::string& name) {
    m_opened = true;
    m_root = root;
    m_name = name;
    return Save();
}

Ret ProjectAnalyser::Save() {
    if (!HasPath()) return Ret::FileNotSpecified;
    m_saved = true;

    const std::string script = AppendPath(GetPath(), SCRIPT);
    const std::string temporary = script + _SFX_TMP;
    // A save that failed between its two moves left no script. The temporary file, which has its tree, is
    // written anew now, so the backup takes the place of the script first.
    if (!ExistsPath(script) && ExistsPath(script + SFX_BACKUP) && !MoveForGood(script + SFX_BACKUP, script))
        return Ret::SystError;
    const Ret ret = WriteWholeFile(
        temporary, [this](Stream& out) { return SerializeVersion(out) && Serialize(out) == Ret::NoError; });
    if (ret != Ret::NoError) return ret;

    DeleteInfo(GetPath());

    // Between the two moves Open finds the new tree in the temporary file.
    if (ExistsPath(script) && !MoveForGood(script, script + SFX_BACKUP)) return Ret::SystError;
    if (!MoveForGood(temporary, script)) return Ret::SystError;

    ProjectAnalyserInfo info = GetSummary();
    WriteInfo(GetPath(), info);
    m_structureModified = false;
    m_dataModified = false;
    return Ret::NoError;
}

Ret ProjectAnalyser::SaveTree() {
    if (!IsModified()) return Ret::NoError;
    const Ret ret = Save();
    const std::string script = AppendPath(GetPath(), SCRIPT);
    if (ret == Ret::NoError || errno != ENOSPC || !IsPathFile(script)) return ret;
    DelPathNoSafe(script + SFX_BACKUP);
    return Save();
}

ProjectAnalyserInfo ProjectAnalyser::GetSummary() const {
    MeasuredState state;
    for (const auto& item : m_tree) {
        if (IsItemToSave(*item)) state.Add(*item);
    }
    ProjectAnalyserInfo info;
    info.flags = state.Get();
    // Summaries made by GetInfo have only ALL. Both mean the same, since readers look at ALL first.
    if (info.flags & MeasuredState::ALL) info.flags |= MeasuredState::SOME;
    info.rootLevel = GetRootLevel();
    return info;
}

Ret ProjectAnalyser::DeleteTree(const std::string& root, const std::string& name) {
    const std::string path = AppendPath(root, name);
    const std::string script = AppendPath(path, SCRIPT);
    DeleteInfo(path);
    for (const std::string& tree : {script + SFX_BACKUP, script + _SFX_TMP, script}) {
        const Ret ret = DelPathNoSafe(tree);
        if (ret != Ret::NoError) return ret;
    }
    return Synchronise(path) ? Ret::NoError : Ret::Write;
}

Ret ProjectAnalyser::OpenScript(const std::string& path, StreamFileBuffered& file) {
    uint32_t major = 0;
    uint32_t minor = 0;
    if (!file.OpenForReading(path.c_str()) || !DeserializeVersion(file, major, minor)) return file.Error();
    return CheckAnalyserVersion(major);
}

Ret ProjectAnalyser::ReadScript(const std::string& path) {
    StreamFileBuffered file;
    Ret ret = OpenScript(path, file);
    if (ret != Ret::NoError) return ret;

    ret = Deserialize(file);
    if (ret != Ret::Eof) return ret;
    return m_tree.empty() ? Ret::EmptyProject : Ret::NoError;
}

Ret ProjectAnalyser::Deserialize(Stream& stream) {
    const int64_t end = stream.Len();
    while (true) {
        auto item = std::make_unique<kovra_item>();
        if (!item->Deserialize(stream)) return stream.Error();
        // A damaged size would otherwise pass over all items behind it.
        if (stream.Tell() > end) return Ret::StructSizeError;
        if (IsItemToSave(*item)) PushToTree(std::move(item));
    }
}

Ret ProjectAnalyser::Serialize(Stream& stream) {
    for (const auto& item : m_tree) {
        if (IsItemToSave(*item) && !item->Serialize(stream)) return stream.Error();
    }
    return Ret::NoError;
}

bool ProjectAnalyser::SerializeVersion(Stream& stream) {
    return stream.WriteItem(MAJOR_VERSION_NUM) && stream.WriteItem(MINOR_VERSION_NUM);
}

bool ProjectAnalyser::DeserializeVersion(Stream& stream, uint32_t& major, uint32_t& minor) {
    return stream.ReadBuf(&major, sizeof major) && stream.ReadBuf(&minor, sizeof minor);
}

Ret ProjectAnalyser::CheckAnalyserVersion(uint32_t major) {
    switch (major) {
        case 5:
        case 6:
            return Ret::NoError;
        case 3:
        case 4:
            return Ret::BadVersionConvertable;
        default:
            return Ret::BadVersion;
    }
}

bool ProjectAnalyser::ReadInfo(const std::string& dir, ProjectAnalyserInfo& info) {
    StreamFileBuffered file;
    uint32_t sign = 0;
    uint32_t version = 0;
    return file.OpenForReading(AppendPath(dir, INFO).c_str()) && file.ReadBuf(&sign, sizeof sign) &&
           file.ReadBuf(&version, sizeof version) && sign == PROJECT_ANALYSER_INFO_SIGN &&
           version == PROJECT_ANALYSER_INFO_VERSION && info.Deserialize(file);
}

bool ProjectAnalyser::WriteInfo(const std::string& dir, ProjectAnalyserInfo& info) {
    return ReplaceFile(AppendPath(dir, INFO), [&](Stream& out) {
               return out.WriteItem(PROJECT_ANALYSER_INFO_SIGN) &&
                      out.WriteItem(PROJECT_ANALYSER_INFO_VERSION) && info.Serialize(out);
           }) == Ret::NoError;
}

bool ProjectAnalyser::HasDataCellData(uint32_t id, bool withRecords) const {
    if (!HasPath()) return false;
    const std::string path = GetPath();
    return (withRecords && ExistsPath(GetRecordsDest(path, id))) || GetFileLen(GetDataDest(path, id)) > 0 ||
           ExistsPath(GetImagesDest(path, id));
}

bool ProjectAnalyser::GetReferences(uint32_t id, Stream*& stream) {
    return m_references.Stream_GetRef(id, stream);
}

void ProjectAnalyser::WriteCheckFile() {
    if (!HasPath()) return;
    std::FILE* const file = OpenTextFileForWritingTrunc(AppendPath(GetPath(), SCRIPT + ".txt"));
    if (!file) return;
    for (uint32_t i = 0; i < GetSize(); ++i) {
        const kovra_item& item = *m_tree[i];
        char name[100] = "";
        item.GetDefaultName(name, sizeof name - 1);
        std::fprintf(file, "%2u%*s%s, id: %5u, parent: %5u, valid: %d, flags: %d, %s\n", i,
                     static_cast<int>(5 * item.data.level), "", item.GetName().c_str(), item.id,
                     item.parentId, !item.IsDataCell() || item.data.datacell.valid, GetDatacellFlag(item.id),
                     name);
    }
    CloseTextFile(file);  // a failure is not told: only people read this file
}

bool ProjectAnalyser::IsEqual(const ProjectAnalyser& other) const {
    if (GetSize() != other.GetSize()) return false;
    for (uint32_t i = 0; i < GetSize(); ++i) {
        const kovra_item& a = *m_tree[i];
        const kovra_item& b = *other.m_tree[i];
        if (a != b) return false;
        if (a.IsDataCell() && HasDataCellData(a.id, true) != other.HasDataCellData(b.id, true)) return false;
    }
    const auto hasSameFlag = [&](const std::string& flag) {
        return CheckFlagFile(GetPath(), flag) == CheckFlagFile(other.GetPath(), flag);
    };
    return hasSameFlag(FLAG_NEW) && hasSameFlag(FLAG_ERROR);
}

}  // namespace kovra
