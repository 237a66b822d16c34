#pragma once

#include <json/value.h>
#include <unordered_map>

#include "kovra/project/project.h"
#include "kovra/project/reference.h"
#include "kovra/project/tree.h"

namespace kovra {

namespace Ex {

/// An alarm in the list of a project.
struct AlarmSetup {
    static Json::Value InitValue(unsigned id, unsigned severity, const std::string& color,
                                 const std::string& name);
};

}  // namespace Ex

/// The project of the analyser, of routes and of run-ups: a folder with a tree of machines, measuring places
/// and data cells, and with what the cells have measured.
///
///     ProjectAnalyser project;
///     if (project.Open(root, name) != Ret::NoError) ...
///     kovra_item* machine = nullptr;
///     project.AddItem(machine, project.GetRootItem()->id, 0, {"Pump"}, true);
///     project.Save();
///
/// Operations change the tree and the extras in memory, and nothing when they fail; Save and SaveExtras write
/// them. Only those that clear and delete save the tree themselves. A pointer to an item is good until the
/// item is removed.
class ProjectAnalyser : public Project {
public:
    ProjectAnalyser() = default;
    ProjectAnalyser(const ProjectAnalyser&) = delete;  // items refer to the extras
    ProjectAnalyser& operator=(const ProjectAnalyser&) = delete;

    // Opening and saving, mostly in projectanalyserfiles.cpp.

    /// Makes a project that holds only a copy of the root. ItemExists, InvalidName: nothing was made.
    static Ret New(const std::string& root, const std::string& name, const kovra_item& rootItem);

    /// A damaged item tree is replaced by that of the save before. The user should be told then: IsOlderTree.
    Ret Open(const std::string& root, const std::string& name);
    bool IsOlderTree() const { return m_olderTree; }
    /// Whether the extras could not be read, the alarm limits among them.
    bool AreExtrasLost() const { return m_extrasLost; }

    // These open a project that is nowhere on the disk: an empty one, one with a copy of an item, or one with
    // copies of a measuring place, which is the first of `items`, and its data cells.
    Ret Open();
    Ret Open(const kovra_item& item);
    Ret OpenSet(const std::vector<kovra_item*>& items);

    void Close();  // forgets all but the extras

    /// Whenever this is interrupted, the project opens as it was before or as it is now.
    Ret Save();
    Ret Save(const std::string& root, const std::string& name);

    /// Saves a changed tree. When the disk is full, the backup of the old tree is deleted to make room.
    Ret SaveTree();

    /// Adds the items of a file to the tree.
    Ret ReadScript(const std::string& path);
    Ret Deserialize(Stream& stream);  // adds all items of a stream, and answers Eof then
    Ret Serialize(Stream& stream);
    static bool SerializeVersion(Stream& stream);
    static bool DeserializeVersion(Stream& stream, uint32_t& major, uint32_t& minor);
    static Ret CheckAnalyserVersion(uint32_t major);

    // The summary in a project's folder.
    static bool ReadInfo(const std::string& dir, ProjectAnalyserInfo& info);
    static bool WriteInfo(const std::string& dir, ProjectAnalyserInfo& info);

    /// Whether a data cell has results on the disk. Recordings count only when `withRecords` asks for them.
    bool HasDataCellData(uint32_t id, bool withRecords) const;

    /// Gives the stream of the references, set to where the data cell's reference begins; false when the cell
    /// has none.
    bool GetReferences(uint32_t id, Stream*& stream);

    void WriteCheckFile();  // the tree as a text, for people
    bool IsEqual(const ProjectAnalyser& other) const;

    // The tree, in projectanalysertree.cpp. What is not found is null, its position GetSize().

    static constexpr uint32_t NO_ID = UINT32_MAX;

    uint32_t GetSize() const { return static_cast<uint32_t>(m_tree.size()); }
    const ItemTree& Tree() const { return m_tree; }
    std::vector<kovra_item*> GetTree() const;
    uint32_t GetIndex(uint32_t id) const;
    kovra_item* GetItem(uint32_t id) const { return GetItemByIndex(GetIndex(id)); }
    kovra_item* GetItemByIndex(uint32_t position) const;
    bool ExistsItem(uint32_t id) const { return GetItem(id); }
    uint32_t GetNewId() const;  // an id above all others

    kovra_item* GetRootItem() const { return GetItemByIndex(0); }
    uint32_t GetRootLevel() const;  // LVL_DATA for an empty tree
    bool IsStructured() const { return GetRootLevel() < LVL_MEASPLACE; }
    bool IsFromPqs() const;  // prepared by the PC software

    kovra_item* GetParent(uint32_t id) const;
    kovra_item* GetMachineItem(uint32_t id) const;  // the machine that the item is or belongs to
    kovra_item* GetChild(uint32_t parent, uint32_t id) const;
    kovra_item* GetChildNextValid(uint32_t parent, uint32_t id) const;  // the next undeleted sibling
    bool ExistsName(uint32_t parent, const StringCoded& name) const;
    std::vector<kovra_item*> GetChildren(uint32_t id) const;
    std::vector<kovra_item*> GetSubtree(uint32_t id) const;  // the item and all below it
    static std::vector<kovra_item*> Enumerate(Enumerator& walker);
    uint32_t GetEnd(uint32_t position) const;  // the position behind the subtree that begins here

    /// False for a deleted data cell without results.
    bool IsItemToSave(const kovra_item& item) const;
    bool HasItemData(uint32_t id, bool withRecords) const;  // whether a data cell in its subtree has results
    uint8_t GetDatacellFlag(uint32_t id) const;             // sums up its subtree, see MeasuredState

    /// Adds a child behind the child `after`, or as the last one. Without a name it gets one that says what
    /// it is.
    Ret AddItem(kovra_item*& out, uint32_t parent, uint32_t after, const StringCoded& name, bool checkName);

    /// Adds a copy of an item and of all below it, without results, behind the item.
    Ret CopyItem(kovra_item*& out, uint32_t parent, uint32_t source, const StringCoded& name);

    /// Puts the item in the place of the one with its id. A data cell with results takes only a definition
    /// that suits them: BadArg. A structural change sets IsStructureModified, any other IsDataModified.
    Ret EditItem(const kovra_item& item, bool structural);
    Ret RenameItem(uint32_t parent, uint32_t id, const StringCoded& name, bool checkName);
    Ret Swap(uint32_t parent, uint32_t id1, uint32_t id2);  // two items with nothing below them

    void PushItem(const kovra_item* item, uint32_t parent);  // adds a copy at the end
    void PushToTree(std::unique_ptr<kovra_item> item);
    void InsertToTree(std::unique_ptr<kovra_item> item, uint32_t position);
    void InsertToTree(ItemTree items, uint32_t position);
    void RemoveFromTree(uint32_t position) { RemoveFromTree(position, position + 1); }
    void SwapInTree(uint32_t position1, uint32_t position2);
    void ChangeInTree(const kovra_item& item, uint32_t position, bool structural);
    void ClearTree();
    void RemoveItems() { ClearTree(); }

    // Alarms, limits and borders of data cells, in projectanalyserextras.cpp. What is missing is null.

    bool HasAlarms() const { return !GetAlarms().empty(); }
    Json::Value GetAlarms() const;
    void SetAlarms(const Json::Value& alarms);
    static Json::Value GetDefaultAlarms();

    Json::Value GetLimits(uint32_t id) const;

    /// Sets the limits of a data cell. `alarms` describes the alarms that the limits name: the project takes
    /// over those that it lacks, or the whole list when it has no alarms.
    void SetLimits(uint32_t id, const Json::Value& limits, const Json::Value& alarms);

    std::vector<std::string> GetBordersPaths(uint32_t id) const;

    bool IsToSaveExtras() const { return m_extrasChanged; }
    Ret SaveExtras();

    // Clearing and deleting, in projectanalyserclear.cpp. A check is the mark of a data cell that was
    // measured. The tree is saved before the files go, so that a power cut leaves no check without a result.
    // When the tree cannot be saved the rest is done all the same, and IsModified stays true. Results that
    // cannot be cleared keep their checks, and the answer is Write. Results of deleted items, and other
    // files, may be left behind without an error.

    struct CleanupFlags {
        bool clearChecks = false;
        bool clearData = false;  // the checks are cleared, too
        bool deleteReference = false;
        bool removeBorders = false;
        bool removeLimits = false;
        bool deleteNotes = false;
        bool removeItems = false;  // does all of the above, too
    };
    Ret Cleanup(uint32_t from, uint32_t to, CleanupFlags what);  // positions `from` to before `to`
    Ret CleanupItem(uint32_t parent, uint32_t id, CleanupFlags what);

    Ret DeleteItem(uint32_t parent, uint32_t id) { return CleanupItem(parent, id, {.removeItems = true}); }
    Ret ClearItem(uint32_t parent, uint32_t id) { return CleanupItem(parent, id, {.clearData = true}); }
    Ret ClearChecksItem(uint32_t parent, uint32_t id) {
        return CleanupItem(parent, id, {.clearChecks = true});
    }
    Ret ClearProject();
    Ret ClearChecksProject() { return Cleanup(0, GetSize(), {.clearChecks = true}); }

    /// Deletes a data cell. One with results only becomes invalid, which the caller has to save, and is
    /// answered in `out`.
    Ret DeleteDataCellItem(uint32_t parent, uint32_t id, kovra_item*& out);
    Ret DeleteDataCellItem(uint32_t parent, uint32_t id);

    // Whole projects on the disk, mostly in projectanalyserdirs.cpp.

    // `wasOlder` gets what IsOlderTree says of the project.
    static Ret Copy(const std::string& root, const std::string& newName, const std::string& sourceName,
                    bool* wasOlder = nullptr);
    static Ret Clear(const std::string& root, const std::string& name, bool* wasOlder = nullptr);
    static Ret ClearChecks(const std::string& root, const std::string& name, bool* wasOlder = nullptr);
    static Ret Delete(const std::string& root, const std::string& name);

    /// The first step of deleting a project: what a power cut leaves of its folder is no project any more.
    static Ret DeleteTree(const std::string& root, const std::string& name);
    static bool ClearDataDirs(const std::string& root, const std::string& name);
    static bool HasData(const std::string& root, const std::string& name);
    static void GetInfo(const std::string& root, const std::string& name, ProjectAnalyserInfo& info);
    static bool GetRootItem(const std::string& dir, kovra_item& item);
    static bool GetRootItem(const std::string& root, const std::string& name, kovra_item& item);
    static uint32_t GetRootLevel(const std::string& root, const std::string& name);
    static bool IsStructured(const std::string& root, const std::string& name);
    static bool ContainsRootNotices(const std::string& root, const std::string& name);

    /// Saves the project without its results under another name. This object then stands for the new project.
    Ret SaveAs(const std::string& root, const std::string& name);

private:
    static Ret OpenScript(const std::string& path, StreamFileBuffered& file);
    void ReadExtras();
    Ret ReadOwnScript();
    Ret RestoreScript(Ret damage);
    ProjectAnalyserInfo GetSummary() const;

    Ret OpenAndTell(const std::string& root, const std::string& name, bool* wasOlder);
    void PutLimits(const std::string& key, const Json::Value& value);

    void IndexFrom(uint32_t position);
    void RemoveFromTree(uint32_t from, uint32_t to);
    uint32_t GetFreeId(uint32_t id);
    bool HasRemains(uint32_t id);
    void Reindex(ItemTree& items);

    void CleanupDataCell(uint32_t position, const CleanupFlags& what, std::vector<std::string>& paths);
    static void DeletePath(const std::string& path);

    bool m_olderTree = false;
    ItemTree m_tree;
    std::unordered_map<uint32_t, uint32_t> m_index;  // the position of each id in the tree
    Json::Value m_extras;
    bool m_extrasChanged = false;
    bool m_extrasLost = false;
    ReferenceFile m_references;
};

}  // namespace kovra
