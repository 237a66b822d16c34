#include "screen/route.h"

#include "base/lg.h"
#include "graphic/fonts.h"
#include "gui/desktop.h"
#include "gui/messagebox.h"
#include "kovra/core/fileutils.h"
#include "screen/project.h"
#include "screen/set.h"
#include "text/strings.h"
#include "wrapper/set/set.h"
#include "wrapper/set/speeddetection.h"

namespace screen {

namespace speeddetection = wrapper::speeddetection;

std::string GetRouteText(const kovra::ProjectAnalyser& project, const kovra::kovra_item& item,
                         const std::string& separator) {
    std::string text;
    for (const kovra::kovra_item* above = &item; above && above->data.level != project.GetRootLevel();
         above = project.GetParent(above->id))
        text = separator + above->GetName() + text;
    return project.GetName() + text;
}

std::string FitRouteText(std::string text, const std::string& separator) {
    static const std::string ellipsis = "...";
    size_t begin = 0;
    while (graphic::fonts::getwidth(1, text.c_str()) >= gui::desktop::clientwidth()) {
        begin = text.find_first_not_of(separator, begin);
        const size_t end = text.find(separator, begin);
        if (begin == text.npos || end == text.npos) break;
        text.replace(begin, end - begin, ellipsis);
        begin += ellipsis.size();
    }
    return text;
}

void GoTo(const kovra::ProjectAnalyser& project, const kovra::kovra_item& item) {
    const kovra::kovra_item* const machine = project.GetMachineItem(item.id);
    if (machine) {
        speeddetection::variableSpeedType = machine->data.machine.variableSpeed;
    } else {
        ForgetMachine();
    }
    const std::string text = GetRouteText(project, item, kovra::ROUTE_SEP);
    base::lg::text(base::lg::trace, "Actual Item: %s", text.c_str());
    gui::desktop::setstatus2(FitRouteText(kovra::ROUTE_SEP + text, kovra::ROUTE_SEP));
}

void ForgetMachine() {
    speeddetection::variableSpeedType = kovra::variableSpeed_None;
    speeddetection::variableSpeedVal = {};
}

void TellDamage(const kovra::ProjectAnalyser& project) {
    if (project.IsOlderTree()) gui::Warn(text::Messages.OlderProject);
    if (project.AreExtrasLost()) gui::Warn(text::Messages.LimitsDamaged);
}

bool CloseProject(kovra::ProjectAnalyser& project) {
    wrapper::Set::SaveProjectInThread(&project);
    return !wrapper::Set::IsToSaveProject(&project) || gui::Window::POWEROFF ||
           Ask(text::Messages.LeaveUnsavedQuestion);
}

Step ShowPlace(kovra::ProjectAnalyser& project, const kovra::kovra_item& place, const PlaceView& view) {
    GoTo(project, place);
    Set set(view, GetRouteText(project, place, kovra::ROUTE_SEP));
    if (set.Load(project, place.id)) set.DoModal();
    return set.GetStep();
}

}  // namespace screen
