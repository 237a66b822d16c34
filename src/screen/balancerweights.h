#pragma once

#include <string>
#include <vector>

#include "kovra/project/projectbalancer.h"

namespace screen {

std::string GetRunTitle(int run, int planes);

/// All that a balancing job says about the weights on the rotor. It follows from what was measured and told
/// since the job was opened, of which nothing is stored: after that, each sentence is right with a weight on
/// or off.
class BalancerWeights {
public:
    using Lines = std::vector<std::string>;
    using TrialInfo = kovra::ProjectBalancer::TrialInfo;

    explicit BalancerWeights(const kovra::ProjectBalancer& project) : m_project(project) {}

    // What has happened.

    void NoteValues(int run, bool measured);
    void NoteNextPage() { m_isPassed = true; }  // the user may have mounted what it shows
    void NoteChange();                          // he was told to change weights, or what is to become of them

    // What the page of a run advises, with one sensor (the point) or with all in place (-1).

    std::string GetAdvice(int run, int point) const;

    // What comes before something is done that needs, or leaves, other weights on the rotor.

    Lines GetForMeasuring(int run) const;
    Lines GetForValues(int run) const;      // that are typed
    Lines GetForOtherTrial(int run) const;  // or for factors in its place
    Lines GetMountedAfter(int run) const;

    // What comes when nothing was done after all.

    Lines TellForGoingOn();
    bool NeedsTrialForGoingOn() const;  // to be as in the last correction run

    // What becomes of the trial weights after a trial run. It is told once, where the user needs to know.

    bool IsTrialDue(int run) const;
    std::string GetKeepQuestion(int run) const;  // comes first, unless it is empty
    Lines TellTrial(int run);

private:
    bool HasCorrection(int run) const;  // a weight to be applied after it
    int GetLastCorrectionRun() const;   // that has data, or -1
    Lines GetTrialLines(const std::vector<TrialInfo>& info) const;
    Lines GetTrialLines(int run, int planes) const;  // of the trial weights in the first planes

    const kovra::ProjectBalancer& m_project;
    int m_run = -1;  // whose values came last, while nothing was said about weights since
    bool m_isMeasured = false;
    bool m_isPassed = false;  // another page was opened since
    bool m_isTrialTold = false;
};

}  // namespace screen
