#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "kovra/core/ret.h"

// Files that survive. When a file is replaced through here, a full disk or a power cut at any moment leaves
// its old content or its new one. After a power cut, a file that was being added to can end with a part of
// the new content. The samples of a recording are written in another way.
//
// On the flash disk's file system a power cut takes back everything that was not synchronised, renames and
// deletions too.
namespace kovra {

class ILongProcessListener;
class Stream;
class StreamFileBuffered;

/// Writes the content of a file; false when that failed, with the reason in the stream.
using FileWriter = std::function<bool(Stream& out)>;

/// Replaces a file, or makes it. Afterwards the file has the new content. When this fails, or after a power
/// cut and RestoreBackups, it has either the new content or the old:
///
///     ReplaceFile(path, [&](Stream& out) { return head.Serialize(out) && tail.Serialize(out); });
///
/// FileDescriptor: the new file cannot be opened. Otherwise the code that the writer left in the stream, or
/// Write. errno is that of the failed step.
Ret ReplaceFile(const std::string& path, const FileWriter& write);
Ret ReplaceFile(const std::string& path, std::string_view text);

/// Replaces a file by a copy of another one.
Ret RewriteFile(const std::string& source, const std::string& target,
                ILongProcessListener* listener = nullptr);
void PreOpenRewritenFile(const std::string& path);  // repairs what an interrupted RewriteFile left

/// In a folder and all below it, gives back the old content to files that a power cut emptied while they were
/// replaced, and deletes backups and new content that are not needed. To be called after a check of the disk
/// and before anyone reads. False when a file could not get its old content back.
bool RestoreBackups(const std::string& folder);

/// Adds to the end of a file, or makes it. When this fails the file is as it was before. The codes are those
/// of ReplaceFile.
Ret AppendToFile(const std::string& path, const FileWriter& write);

/// AppendToFile for a file that stays open while record after record is added. It is not synchronised, since
/// the next record may be there before that is done. A power cut can take the last seconds and leave a part
/// of a record.
Ret AppendRecord(StreamFileBuffered& file, const FileWriter& write);

// The steps, for callers that need an order of their own.

/// Writes a new file. Afterwards it is whole and safe on the disk or, when this fails, not there.
Ret WriteWholeFile(const std::string& path, const FileWriter& write);

/// True when the disk has a file or folder as it is now, under its present name.
bool Synchronise(const std::string& path);

/// Renames a file or folder. Where it replaces another file, a power cut may leave neither content there:
/// TakePlace guards against that. True when the disk has the new name.
bool MoveForGood(const std::string& from, const std::string& to);

/// Ends a deletion that is told to the user, so that neither a power cut nor RestoreBackups takes it back.
/// Answers the deletion's own code, or Write when the disk doesn't have it.
Ret KeepDeletion(const std::string& path, Ret deletion);

/// Puts a whole new file, which is safe on the disk, in the place of another one. When this fails the old one
/// stays, and the new one is deleted; but when only the last synchronisation fails, the new one has the
/// place.
Ret TakePlace(const std::string& temporary, const std::string& path);

}  // namespace kovra
