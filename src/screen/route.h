#pragma once

#include <string>

#include "kovra/project/projectanalyser.h"

// Where the user is in a project that is open, and the way into the measurements of a place.
namespace screen {

/// The names from the project down to an item, the root's left out.
std::string GetRouteText(const kovra::ProjectAnalyser& project, const kovra::kovra_item& item,
                         const std::string& separator);

/// Makes the text fit into the second status line: names are replaced by "..." from the left on, but for the
/// last one.
std::string FitRouteText(std::string text, const std::string& separator);

/// The user is at this item now: the status line shows it, and the speed is found as its machine wants it.
void GoTo(const kovra::ProjectAnalyser& project, const kovra::kovra_item& item);

/// The user is at no machine: none has a say in how the speed is found.
void ForgetMachine();

/// Tells the user what a project that was opened has lost.
void TellDamage(const kovra::ProjectAnalyser& project);

/// Saves what has changed before the user leaves a project. False when that failed and he rather stays.
bool CloseProject(kovra::ProjectAnalyser& project);

/// How a place is opened.
struct PlaceView {
    bool start = false;     // begins to measure at once
    bool repeat = false;    // the user stepped here from the stored results of a neighbour
    bool fromTree = false;  // leaving the place leads back to its route
    bool hasNext = false;
    bool hasPrevious = false;
};

/// Where the user wants to go from a place.
enum class Step { None = 0, Next = 1, Previous = 2 };

/// Shows the measurements of a place until the user leaves it.
Step ShowPlace(kovra::ProjectAnalyser& project, const kovra::kovra_item& place, const PlaceView& view);

}  // namespace screen
