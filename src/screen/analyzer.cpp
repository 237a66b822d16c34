#include "screen/analyzer.h"

#include <utility>

#include "base/brand.h"
#include "base/exception.h"
#include "base/lg.h"
#include "base/paths.h"
#include "gui/messagebox.h"
#include "instrument/global.h"
#include "instrument/sensors.h"
#include "kovra/core/fileutils.h"
#include "kovra/project/itempaths.h"
#include "screen/route.h"
#include "screen/threads.h"
#include "screen/tree.h"
#include "text/strings.h"
#include "wrapper/run/item.h"

namespace screen {

using instrument::IsRoute;
using instrument::Modules;
using kovra::ProjectAnalyser;
using kovra::Ret;

Analyzer::Analyzer() {
    instrument::resetSensorsNames();
}

Analyzer::~Analyzer() {
    instrument::resetSensorsNames();
}

const char* Analyzer::getDirName() const {
    switch (instrument::GetModul()) {
        case Modules::Analyzer:
            return base::paths::analyzerDir;
        case Modules::Route:
            return base::paths::routeDir;
        case Modules::Runup:
            return base::paths::runupDir;
        default:
            throw base::ExceptionUnexpected();
    }
}

// --- Opening ---

Ret Analyzer::openProject(const std::string& folder, const std::string& name) {
    ProjectAnalyser project;
    const Ret code = RunJob(text::Common.Loading, [&] { return project.Open(folder, name); });
    if (code != Ret::NoError) {
        base::lg::text(base::lg::error, "Error while loading project %s %s", folder.c_str(), name.c_str());
        return code;
    }
    TellDamage(project);
    const auto hasLeft = [&project] {
        if (project.IsStructured()) return Tree(project).DoModal() == 1;
        ShowPlace(project, *project.GetRootItem(), {});
        return false;
    };
    while (!hasLeft() && !CloseProject(project)) {
    }
    ForgetMachine();
    return Ret::NoError;
}

void Analyzer::afterChange() {
    if (!std::exchange(m_wasOlder, false)) return;
    gui::Warn(text::Messages.OlderProject);
}

// --- What is done to projects ---

bool Analyzer::hasData(const std::string& folder, const std::string& name) const {
    return ProjectAnalyser::HasData(folder, name);
}

Ret Analyzer::newProject(const std::string& folder, const std::string& name) const {
    kovra::kovra_item root;
    wrapper::item::SetDefaults(root, IsRoute() ? kovra::LVL_ROOT : kovra::LVL_MEASPLACE);
    return ProjectAnalyser::New(folder, name, root);
}

Ret Analyzer::copyProject(const std::string& folder, const std::string& source,
                          const std::string& target) const {
    return ProjectAnalyser::Copy(folder, target, source, &m_wasOlder);
}

Ret Analyzer::deleteProject(const std::string& folder, const std::string& name) const {
    return ProjectAnalyser::Delete(folder, name);
}

Ret Analyzer::clearProject(const std::string& folder, const std::string& name) const {
    return ProjectAnalyser::Clear(folder, name, &m_wasOlder);
}

uint8_t Analyzer::getFlag(const std::string& folder, const std::string& name) const {
    if (!IsRoute()) return 0;
    kovra::ProjectAnalyserInfo info;
    ProjectAnalyser::GetInfo(folder, name, info);
    return info.flags;
}

bool Analyzer::getNotesPlace(const std::string& folder, const std::string& name, NotesPlace& place) const {
    const std::string project = kovra::AppendPath(folder, name);
    kovra::kovra_item root;
    if (!ProjectAnalyser::GetRootItem(project, root)) return false;
    const std::string notices = kovra::GetNoticesDir(project);
    place = {project, notices, kovra::GetNoticesFile(root.id, notices)};
    return true;
}

// --- The menu ---

Analyzer::Words Analyzer::getWords() const {
    const auto& route = text::MenuRoute;
    const auto& set = text::MenuSet;
    const std::string& question = text::Common.ClearDataQuestion;
    if (IsRoute()) {
        return {menu::NewRoute,    route.NewRoute,       route.CopyRoute, route.RenameRoute,
                route.DeleteRoute, route.ClearRouteData, question};
    }
    return {menu::NewSet, set.NewSet, set.CopySet, set.RenameSet, set.DeleteSet, set.ClearSetData, question};
}

bool Analyzer::isCreationEnabled() const {
    return !IsRoute() || base::brand::isRouteCreationEnabled();
}

void Analyzer::AddItems(MenuTable& items) {
    Project::AddItems(items);
    const auto clear = [this] {
        Change(text::Common.ClearChecksQuestion, text::Common.Clearing,
               [this](const auto& folder, const auto& name) {
                   return ProjectAnalyser::ClearChecks(folder, name, &m_wasOlder);
               });
    };
    items.Add({{menu::ClearRouteChecks, text::MenuRoute.ClearRouteChecks, clear, IsFilled(), IsRoute()}});
}

}  // namespace screen
