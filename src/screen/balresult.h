#pragma once

#include "gui/texttable.h"
#include "kovra/project/projectbalancer.h"
#include "text/formater.h"

// Weights as all balancing screens show them. Planes count from 0.
namespace screen {

/// Writes the rows of a table, label and value piece by piece.
struct TableRows {
    explicit TableRows(gui::TextTable& table) : table(table) {}

    void Push(const graphic::Color* valueColor = nullptr) {
        table.Set(label.Finish(), value.Finish());
        table.SetColorLastItem(valueColor);
    }

    gui::TextTable& table;
    text::formaterex label{128};
    text::formaterex value{64};
};

// A correction, in a table and, below it, on the rotor.

void createResultTable(gui::TextTable& table, const kovra::ProjectBalancer::Result& result, int plane,
                       const kovra::ProjectBalancer& project);

void DrawResult(graphic::Painter& painter, const graphic::Region& region,
                const kovra::ProjectBalancer::Result& result, int plane,
                const kovra::ProjectBalancer& project);

/// The part of a screen between the tallest table and the name of the next page.
graphic::Region GetResultRegion(const graphic::Region& screen);

/// Names the page that RIGHT leads to, in the corner of a screen.
void DrawNextPage(graphic::Painter& painter, const graphic::Region& screen, const char* title);

// The place of a trial weight, as the user is told and tells it: its angle, or one of the plane's components.
// A text that names no place gives an angle that is not set, and an angle between two components reads "-".

void TrialAngleCaption(const kovra::ProjectBalancer& project, int plane, text::formater& out);
void TrialAngleToText(const kovra::ProjectBalancer& project, int plane, double angle, text::formater& out);
double TextToTrialAngle(const kovra::ProjectBalancer& project, int plane, const char* text);

/// Writes the place of a weight that is mounted, with its caption: between two components it is an angle.
void TrialPlaceToText(const kovra::ProjectBalancer& project, int plane, double angle, text::formater& caption,
                      text::formater& place);

}  // namespace screen
