#include "screen/runups.h"

#include <algorithm>
#include <cstdio>

#include "base/lg.h"
#include "gui/desktop.h"
#include "gui/keys.h"
#include "gui/messagebox.h"
#include "kovra/core/filesystem.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/string.h"
#include "kovra/project/projectanalyser.h"
#include "screen/threads.h"
#include "text/strings.h"
#include "wrapper/run/deleteproc.h"
#include "wrapper/texts/times.h"

namespace screen {

namespace key = gui::key;

std::vector<std::string> GetRunups(const std::string& project) {
    std::vector<std::string> names;
    for (kovra::DirectoryIterator entry(project); entry.Next();) {
        if (entry.IsItemDirectory() && kovra::IsTrendName(entry.ItemName()))
            names.push_back(entry.ItemName());
    }
    std::ranges::sort(names);
    return names;
}

std::string GetRunupCaption(const std::string& name) {
    int n[12];
    const int count = std::sscanf(name.c_str(), "%d_%d_%d_%d_%d_%d_%d_%d_%d_%d_%d_%d", &n[0], &n[1], &n[2],
                                  &n[3], &n[4], &n[5], &n[6], &n[7], &n[8], &n[9], &n[10], &n[11]);
    if (count != 6 && count != 12) return name;
    text::formaterex caption(64);
    for (int i = 0; i < count; i += 6) {
        if (i > 0) caption.AddC(' ');
        wrapper::datetime2str(n[i], n[i + 1], n[i + 2], n[i + 3], n[i + 4], n[i + 5], caption);
    }
    return caption.Finish();
}

Runups::Runups(std::string project, int selected) : m_project(std::move(project)) {
    Fill(selected);
}

void Runups::Fill(int selected) {
    m_names = GetRunups(m_project);
    Clear();
    for (const std::string& name : m_names)
        AddItem(gui::createListItemText(GetRunupCaption(name)));
    SetSelOrLast(selected);
}

std::string Runups::GetName() const {
    return GetSelItem() ? m_names[GetSel()] : "";
}

bool Runups::ProcessEvent(const events::Event& event) {
    if (!gui::IsPress(event) || event.code != key::F2) return Listbox::ProcessEvent(event);
    if (GetSelItem() && gui::Ask(text::Common.DeleteQuestion)) Delete();
    return true;
}

void Runups::OnFocus() {
    const bool isEmpty = GetCount() == 0;
    gui::desktop::setfunc(text::Func.Back, isEmpty ? "" : text::Common.Delete, isEmpty ? "" : text::Func.Ok);
}

void Runups::Delete() {
    base::lg::text(base::lg::trace, "deleteing trend");
    const std::string name = GetName();
    // The tree goes first: after a power cut it must not tell of results that are gone. Where it can't be
    // deleted, deleteProc fails as well, and tells the user.
    RunJob(text::Common.Deleting, [&] { return kovra::ProjectAnalyser::DeleteTree(m_project, name); });
    wrapper::deleteProc(text::Common.Deleting, kovra::AppendPath(m_project, name));
    Fill(GetSel());
    OnBegin();  // makes a box for the rows that are left
    OnFocus();
}

}  // namespace screen
