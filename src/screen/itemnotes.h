#pragma once

#include <functional>
#include <string>
#include <vector>

#include "kovra/project/notes.h"

namespace screen {

/// Where the notes of one item are kept.
struct NotesPlace {
    std::string project;  // the folder of the item's project
    std::string folder;   // the folder of its notes
    std::string file;
};

/// Shows the notes to the user, who may change them. Answers whether he kept what he did.
using NotesEditor = std::function<bool(std::vector<kovra::Note>& notes)>;

/// Lets the user edit the notes of an item, again and again until they are saved or he gives them up. True
/// when their file has changed.
bool EditNotes(const NotesPlace& place, const NotesEditor& edit);

/// Tells the user why something failed with a file or folder of notes. To be called right after that, since
/// errno has the reason. Answers false.
bool FailNotes(const std::string& what, const std::string& path);

}  // namespace screen
