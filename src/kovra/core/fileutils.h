#pragma once

#include <cstdint>
#include <cstdio>
#include <string>
#include <string_view>

#include "kovra/core/error.h"
#include "kovra/core/ret.h"

// How the files of the system are named, copied, and deleted so that an interruption at any moment can be
// recognised and repaired. For rewriting a file there is replacefile.h.
namespace kovra {

class ILongProcessListener;

// Names of disks, folders and files.

inline const std::string FLASH_NAME_RXC = "RXC_DISC";
inline const std::string FLASH_NAME_RXD = "RXD_DISC";
inline const std::string FLASH_NAME = FLASH_NAME_RXC;
inline const std::string FLASH_NAME_X = "RXx_DISC";

inline const std::string DIR_SEP = "/";
inline const std::string ROUTE_SEP = "/";  // between the parts of a caption on the screen

inline const std::string DIR_ANALYSER = "RXCanalyser";
inline const std::string DIR_BALANCER = "RXCbalancer";
inline const std::string DIR_ADVBALANCER = "RXCadvbalancer";
inline const std::string DIR_RECORDER = "RXCrecorder";
inline const std::string DIR_ROUTE = "RXCroute";
inline const std::string DIR_RUNUP = "RXCrunup";
inline const std::string DIR_OCTAVE = "RXCoctave";
inline const std::string DIR_TEMPLATE = "RXCtemplate";
inline const std::string DIR_LOG = "RXClog";
inline const std::string DIR_DTB = "Dtb";

// An analyser project: a folder with these files and subfolders.
inline const std::string SCRIPT = "script";      // the item tree
inline const std::string SCRIPTEX = "scriptex";  // alarms and borders, JSON
inline const std::string INFO = "info";
inline const std::string REFERENCES = "references";
inline const std::string DIR_DATA = "data";
inline const std::string DIR_RECORDS = "records";
inline const std::string DIR_IMAGES = "images";
inline const std::string DIR_REF = "ref";
inline const std::string DIR_BORDERS = "borders";
inline const std::string DIR_NOTICES = "notices";
inline const std::string MESH = "mesh";

// A recording: a folder with these files.
inline const std::string REC_HEADER = "header";
inline const std::string REC_TAIL = "tail";
inline const std::string REC_PREVIEW = "preview";
inline const std::string REC_DATA = "data";
inline const std::string FILE_NOTICES = "notices.txt";

// Marks of what is under way. A folder that holds FLAG_ERROR is incomplete.
inline const std::string _SFX_TMP = ".tmp";  // the new content of a file under replacement
inline const std::string _SFX_BCK = ".bck";  // the old content of a file under replacement
inline const std::string FLAG_NEW = "script.rxc";
inline const std::string FLAG_PQS = "script.pqs";
inline const std::string FLAG_ERROR = "error.rxc";
inline const std::string FLAG_ERROR_EXT = ".err";  // a file under deletion

// What belongs to one item of a project, by its id.
inline const std::string FMT_DATA_FILE = "Data_%05d.bin";
inline const std::string FMT_REC_DIR = "Records_%05d";
inline const std::string FMT_IMAGES_DIR = "Images_%05d";
inline const std::string FMT_REF_FILE = "Ref_%05d.bin";
inline const std::string FMT_NOTICES_FILE = "Notices_%05d.txt";

inline const std::string COPY = "_copy";
inline const std::string FMT_TREND = "%y_%m_%d_%H_%M_%S";

inline const std::string forbiddenCharsInFileName = "/\\|?*<>:\"";
inline const std::string forbiddenCharsInDirectoryName = "." + forbiddenCharsInFileName;

// Paths and names.

std::string AppendPath(const std::string& a, const std::string& b);  // a/b, or b when a is empty
std::string AppendPath(const std::string& a, const std::string& b, const std::string& c);
std::string AppendPath(const std::string& a, const std::string& b, const std::string& c,
                       const std::string& d);
void AppendPath(const char* a, const char* b, std::string* out);
std::string GetDirectoryName(const std::string& path);  // what stands before the last "/"

std::string GetNameWithSuffix(const std::string& name, const std::string& suffix);
std::string GetCopyName(const std::string& name);

/// The path dir/name01, or the one with the next number that is free.
std::string GetValidPath(const std::string& dir, const std::string& name);

std::string GetFlashAnalyser(const std::string& root);
std::string GetFlashBalancer(const std::string& root);
std::string GetFlashRecorder(const std::string& root);
std::string GetFlashRoute(const std::string& root);
std::string GetFlashRunup(const std::string& root);

bool IsSpaceOnly(std::string_view text);
bool IsFirstNoSpaceChr(std::string_view text, char c);  // whether `c` is the first that is no white space
bool IsValidDirectoryName(const std::string& name);     // without full stops; not used in this program
bool IsValidFileName(const std::string& name);          // whether a new file or folder may have this name
bool IsTemporaryName(std::string_view name);            // ends with _SFX_TMP or _SFX_BCK: hidden in lists

// What is there, and how large. Free space that cannot be read counts as enough.

bool ExistsPath(const std::string& path);
bool IsPathFile(const std::string& path);
bool IsEmptyFile(const std::string& path);  // a power cut can leave a new file empty
bool IsDirectoryEmpty(const char* dir);
bool IsDirEmpty(const std::string& dir);
uint64_t GetFileLen(const std::string& path);
bool IsEnoughSpace(int64_t size, const std::string& path);
bool IsEnoughSpace(const std::string& source, const std::string& target);
bool SumDirSize(int64_t& total, const std::string& dir);    // adds to the total
bool SumPathSize(int64_t& total, const std::string& path);  // adds to the total; false for a missing path
bool IsPathExportable(const std::string& path);             // no file in it is too large for the flash disk

// Directories. A failed step gives Write, or ItemExists when something was in the way. Flags fail with codes
// of their own.

Ret LastError(Ret code);  // ItemExists when errno says so, else the code

Ret CreateEmptyDirectory(const std::string& dir);
bool CreateDirectoryIfNotExists(const std::string& dir);
Ret CreateDirectoryIfNotExistsEx(const std::string& dir);
Ret DelDir(const std::string& dir, ILongProcessListener* listener = nullptr);
Ret DelEmptyDir(const std::string& dir);  // a folder that is not empty stays, and is no failure
Ret ClearDir(const std::string& dir, const std::string& keep, Error* error = nullptr,
             ILongProcessListener* listener = nullptr);
Ret CopyDirContent(const std::string& source, const std::string& target, ILongProcessListener* listener,
                   Error* error);

/// Makes an empty directory, or empties one, and marks it as incomplete until ValidateDir.
Ret PrepDir(const std::string& dir, Error* error = nullptr);
Ret ValidateDir(const std::string& dir);

// Files.

Ret CopyFile(const std::string& source, const std::string& target, ILongProcessListener* listener = nullptr,
             Error* error = nullptr);  // never over an existing file
Ret CopyFileSafe(const std::string& source, const std::string& target,
                 ILongProcessListener* listener = nullptr, Error* error = nullptr);
Ret DelFile(const std::string& path, ILongProcessListener* listener = nullptr);

// Deleting so that a rest is recognised: a file is renamed first, a directory marked as incomplete. What is
// missing counts as deleted.

/// Deletes a file or folder for good: a power cut doesn't bring it back.
Ret DelPath(const std::string& path, ILongProcessListener* listener = nullptr);

/// Deletes a file or folder without a mark: what an interruption leaves of a folder looks whole.
Ret DelPathNoSafe(const std::string& path, ILongProcessListener* listener = nullptr);

Ret DelFileSafe(const std::string& path, ILongProcessListener* listener = nullptr);
Ret DelDirSafe(const std::string& dir, ILongProcessListener* listener = nullptr);

/// Takes an interrupted deletion back or, where a new file has the name by now, ends it.
Ret ValidateFile(const std::string& path);

// Flags: an empty file in a directory, or an extension behind a file's name.

Ret CreateFlagFile(const std::string& dir, const std::string& flag);
bool CheckFlagFile(const std::string& dir, const std::string& flag);
Ret DeleteFlagFile(const std::string& dir, const std::string& flag);
Ret CreateFlagExtension(const std::string& path, std::string& out, const std::string& ext);
Ret DeleteFlagExtension(const std::string& path, const std::string& ext);
bool CheckFlagExtension(const std::string& path, const std::string& ext);  // also true for a missing path

// Text files. Null when the file cannot be opened.

std::FILE* OpenTextFileForWritingTrunc(const std::string& path);
std::FILE* OpenTextFileForReading(const std::string& path);
int CloseTextFile(std::FILE* file);                                   // answers what fclose does
Ret WriteTextFile(const std::string& path, const std::string& text);  // into a file that exists

}  // namespace kovra
