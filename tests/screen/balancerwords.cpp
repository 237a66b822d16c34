#include <gtest/gtest.h>
#include <numbers>

#include "device/simboard.h"
#include "dialog/user.h"
#include "graphic/canvas.h"
#include "graphic/library.h"
#include "gui/keys.h"
#include "kovra/project/balancing.h"
#include "screen/balancer2.h"
#include "screen/fan.h"
#include "screen/session.h"

// Somebody who knows nothing about balancing but does what he reads.
namespace {

namespace key = gui::key;
namespace menu = screen::menu;

// --- What he reads ---

/// What happens on the display, line by line, in memory that the test shares with the program.
struct Words {
    std::atomic<size_t> size = 0;
    char text[10'000'000];

    /// Notes a text, or one of the signs below, with its surface. Each window has a surface of its own.
    void Write(const IDirectFBSurface* surface, const char* what) {
        size += std::snprintf(text + size, sizeof text - size, "%p %s\n", static_cast<const void*>(surface),
                              what);
    }
    static constexpr char wiped[] = "\1";  // the surface was filled from edge to edge: a page begins
    static constexpr char closed[] = "\2";
};

Words* words;
decltype(IDirectFB::CreateSurface) createSurface;
IDirectFBSurface original;

DFBResult Draw(IDirectFBSurface* surface, const char* text, int size, int x, int y,
               DFBSurfaceTextFlags flags) {
    words->Write(surface, text);
    return original.DrawString(surface, text, size, x, y, flags);
}
DFBResult Fill(IDirectFBSurface* surface, int x, int y, int width, int height) {
    if (width * height > 240 * 200) words->Write(surface, Words::wiped);
    return original.FillRectangle(surface, x, y, width, height);
}
DirectResult Close(IDirectFBSurface* surface) {
    words->Write(surface, Words::closed);
    return original.Release(surface);
}
DFBResult Create(IDirectFB* library, const DFBSurfaceDescription* description, IDirectFBSurface** surface) {
    const DFBResult result = createSurface(library, description, surface);
    if (result != DFB_OK) return result;
    original = **surface;
    (*surface)->DrawString = Draw;
    (*surface)->FillRectangle = Fill;
    (*surface)->Release = Close;
    return result;
}

/// Notes what is drawn, from the first picture on.
void Listen() {
    graphic::canvas::onFlip = [show = graphic::canvas::onFlip](graphic::Surface* shown) {
        if (!createSurface) createSurface = std::exchange(graphic::library->CreateSurface, Create);
        show(shown);
    };
}

// --- What he does ---

struct Weight {
    int plane;
    std::complex<double> grams;
};
using Weights = std::map<std::string, Weight>;  // by name

/// On the page `from` the user remembers something to do, mostly on an earlier page, `to`.
struct Detour {
    enum What {
        MeasureAgain,
        StopAgain,  // measures again, but stops before there are values
        LookAgain,  // goes to `to`, and on without measuring
        OtherValues,
        OtherFactor,
        SameFactor,
        OtherWeight,
        KeepOrRemove,  // now keeps the trial weight of the run `to`, or no longer does
        OtherPlanes,   // takes one plane in place of two, or two in place of one
        Components,    // weights go on components from now on
        Reopen,
    };

    std::string from;
    What what;
    std::string to;
    bool thinksBetter = false;  // answers No
};

struct Plan {
    const char* name;
    kovra::BalancerHead head;
    bool oneSensor = false;
    std::vector<Detour> detours;
    bool keepsForAWhile = false;
};

bool IsTitle(const std::string& line) {
    return std::ranges::any_of(
        std::array{"Initial Run", "Trial Run", "Correction Run", "Correction Weight "},
        [&](const char* title) { return line.starts_with(title) && line.find('[') == line.npos; });
}

class Reader : public testing::TestWithParam<Plan> {
protected:
    Reader() { words = &*m_words; }

    // Reading.

    void Read() {
        ASSERT_TRUE(session->IsReady());
        std::istringstream news(std::string(words->text + m_read, words->text + words->size));
        m_read = words->size;
        std::string surface, text;
        while (news >> surface && std::getline(news.ignore(), text)) {
            const auto page = std::ranges::find(m_pages, surface, &Page::surface);
            if (text == Words::wiped && page == m_pages.end())
                m_pages.push_back({surface, {}});
            else if (text == Words::wiped)
                page->lines.clear();
            else if (text == Words::closed && page != m_pages.end())
                m_pages.erase(page);
            else if (page != m_pages.end())
                page->lines.push_back(text);
            else if (text != Words::closed)
                m_box += text + " ";
        }
    }
    const std::vector<std::string>& GetLines() const { return m_pages.back().lines; }
    std::string GetText() const {
        std::string text;
        for (const std::string& line : GetLines())
            text += line + " ";
        return text;
    }
    static bool Has(const std::string& text, const char* words) { return text.find(words) != text.npos; }
    std::string GetTitle() const {
        const auto title = std::ranges::find_if(GetLines(), IsTitle);
        return title == GetLines().end() ? "" : *title;
    }
    bool IsComplete() const { return IsTitle(GetLines().back()); }  // its last line names the next page
    /// The text beside a label: before it (-1), where pages draw a value, or behind it (1), as in settings.
    std::string GetValue(const char* label, int side = -1) const {
        const auto row =
            std::ranges::find_if(GetLines(), [&](const auto& line) { return line.starts_with(label); });
        return row == GetLines().end() ? "-" : row[side];
    }

    /// The weight that a page shows: the sum of its parts.
    Weight GetWeight() const {
        const std::string text = GetText();
        const bool against = Has(text, "Angles against rotation");
        EXPECT_TRUE(against != Has(text, "Angles with rotation")) << text;
        Weight weight = {Has(text, "Trial Weight in Plane 2") || Has(text, "Plane 2, ")};
        double mass = 0;
        for (size_t i = 1; i < GetLines().size(); ++i) {
            const std::string& label = GetLines()[i];
            const double value = std::strtod(GetLines()[i - 1].c_str(), nullptr);
            const bool isComponent = label == "Component";
            if (label.starts_with("Mass")) mass = value;
            if (!isComponent && !label.starts_with("Angle [")) continue;
            const double turn = isComponent ? (value - 1) / components : value / 360;
            weight.grams += mass * std::polar(1., (against ? -2 : 2) * turn * std::numbers::pi);
        }
        return weight;
    }
    void Note() {
        const std::string title = GetTitle();
        if (GetValue("Mass") == "-" || title.empty()) return;
        const Weight weight = GetWeight();
        const std::string name = title.starts_with("Correction") ? title + " in " : "trial";
        m_known[name + std::to_string(weight.plane + 1)] = weight;
    }

    // Doing.

    void Press(const Keys& keys) {
        m_box.clear();
        session->Press(keys);
        Read();
        Note();
        Answer();
    }

    /// Does what a box says, then closes the box.
    void Answer() {
        ASSERT_FALSE(Has(m_box, "Error")) << m_box;
        if (Has(m_box, "Temporarily keep")) {
            m_box.clear();
            session->Press({GetParam().keepsForAWhile ? key::F1 : key::F3});
            Read();
            EXPECT_FALSE(Has(m_box, "!") || Has(m_box, "?")) << m_box;  // nothing else is said or asked
            return;
        }
        if (!Has(m_box, "!") && !Has(m_box, "?") && !Has(m_box, "Warning")) return;
        const bool isAsked = Has(m_box, "No ");
        Obey(m_box);
        Press({isAsked && std::exchange(m_thinksBetter, false) ? key::F1 : key::F3});
    }

    void Change(const Weights& weights) {
        for (const auto& [name, weight] : m_mounted)
            fan->unbalance[weight.plane] -= 0.02 * weight.grams;
        for (const auto& [name, weight] : weights)
            fan->unbalance[weight.plane] += 0.02 * weight.grams;
        m_mounted = weights;
    }

    /// Does what a text says, sentence by sentence.
    void Obey(const std::string& text) {
        for (size_t begin = 0, end; (end = text.find_first_of(".!", begin)) != text.npos; begin = end + 1) {
            const std::string sentence = text.substr(begin, end - begin);
            const auto says = [&](const std::string& words) {
                const size_t found = sentence.find(words);
                m_rest = found == text.npos ? "" : sentence.substr(found + words.size());
                return found != text.npos;
            };
            Weights weights = m_mounted;
            if (says("Keep trial weight")) {  // the weight must be on the rotor
                EXPECT_TRUE(weights.contains(m_rest.ends_with("2") ? "trial2" : "trial1")) << text;
            }
            if (says("Remove trial weight")) weights.erase(m_rest.ends_with("2") ? "trial2" : "trial1");
            if (says("without a trial weight")) {
                weights.erase("trial1");
                weights.erase("trial2");
            }
            if (says("mount it"))  // changes nothing while the weight is on
                weights.insert(*m_known.find(Has(text, "Weight in Plane 2") ? "trial2" : "trial1"));
            if (says("apply it")) {
                const std::string correction = "Correction Weight" + GetTitle().substr(GetTitle().rfind(' '));
                for (const auto& [name, weight] : m_known) {  // a weight with another mass is another one
                    if (name.starts_with(correction + " in "))
                        weights.insert({name + ' ' + std::to_string(std::abs(weight.grams)), weight});
                }
            }
            if (says("Put the sensor at Point ")) fan->sensorMoved = m_rest == "B";
            Change(weights);
        }
    }

    void Measure(bool stops = false) {
        const std::string title = GetTitle();
        size_t read = words->size;
        const auto offers = [&](const char* key) {
            return Session::Await([&] {
                const size_t found = std::string_view(words->text, words->size).find(key, read);
                if (found != std::string_view::npos) read = found;
                return found != std::string_view::npos;
            });
        };
        const bool thinksBetter = m_thinksBetter;
        fan->tachoMoved = stops;
        Press({key::F3});
        if (GetTitle().empty()) return TypeWeight("15");
        if (thinksBetter && !m_thinksBetter) return;
        ASSERT_TRUE(offers(" Stop\n")) << GetText() << m_box;
        if (stops) session->Press({key::F3});
        ASSERT_TRUE(offers(" Start\n")) << GetText() << m_box;
        fan->tachoMoved = false;
        if (!stops) m_then[title] = m_mounted;
        Read();
        Answer();
    }

    static Keys Type(const std::string& digits) { return Keys{key::Enter} + Typing(digits); }
    void TypeWeight(const char* grams) {
        Press(Type(grams));
        Press({key::Down});
        Press(Type("60"));
        Press({key::F3});
    }

    void OpenMenu(int item) {
        session->ChooseFromMenu(item);
        Read();
    }

    void ChangeSettings(const Detour& detour) {
        OpenMenu(menu::BalancerSettings);
        const bool two = GetValue("Point B Channel", 1) != "-";
        const bool isComponents = detour.what == Detour::Components;
        int row = detour.to.ends_with("2") ? 5 : 4;
        if (detour.what == Detour::OtherPlanes) row = 0;
        if (isComponents) row = two ? 7 : 6;
        Press(Keys(row, key::Down));
        Press({key::Enter, key::Down, key::Enter});  // takes the other of two choices
        if (isComponents) Press({KEY_1 + components - 1, key::F3});
        Press({key::F3});
    }

    void Take(const Detour& detour) {
        if (detour.what == Detour::Reopen) {
            Press({key::F1});
            Press({key::Enter});
            return;
        }
        while (detour.what < Detour::KeepOrRemove && GetTitle() != detour.to && !HasFailure())
            Press({key::Left});
        if (detour.what <= Detour::LookAgain) Obey(GetText());
        if (detour.what == Detour::LookAgain) return;
        m_thinksBetter = detour.thinksBetter;
        const Weights before = m_mounted;
        if (detour.what != Detour::SameFactor) Restore(detour);
        Do(detour);
        if (detour.thinksBetter && !m_thinksBetter) Change(before);
    }

    /// Makes the rotor as it was in the run `detour.to`, but for a trial weight that another one replaces.
    void Restore(const Detour& detour) {
        if (!m_then.contains(detour.to)) return;
        Weights then = m_then[detour.to];
        if (detour.what == Detour::OtherWeight) then.erase(detour.to.ends_with("2") ? "trial2" : "trial1");
        Change(then);
    }

    void Do(const Detour& detour) {
        if (detour.what <= Detour::StopAgain) return Measure(detour.what == Detour::StopAgain);
        if (detour.what >= Detour::KeepOrRemove) return ChangeSettings(detour);
        OpenMenu(detour.what == Detour::OtherWeight   ? menu::EnterTrial
                 : detour.what == Detour::OtherValues ? menu::EnterValues
                                                      : menu::EnterFactors);
        if (detour.what == Detour::OtherWeight) return TypeWeight("20");
        if (detour.what == Detour::OtherValues) {  // another speed, but the same rotor
            Press({key::Down, key::Down});
            Press(Type(GetValue("Speed", 1) == "1510" ? "1500" : "1510"));
            return Press({key::F3});
        }
        const int factor = std::stoi(GetValue("DFA", 1));
        Press(Type(std::to_string(detour.what == Detour::SameFactor ? factor : factor * 101 / 100)));
        Press({key::F3});
        if (detour.what == Detour::OtherFactor) m_then[detour.to] = m_mounted;
    }

    /// What comes to his mind on this page.
    std::optional<Detour> Remember(const std::string& title) {
        if (Has(GetText(), "enter its mass")) return {};
        if (m_detours.empty() || m_detours[0].from != title) return {};
        const Detour detour = m_detours[0];
        m_detours.erase(m_detours.begin());
        return detour;
    }

    static constexpr int components = 5;  // how many components the rotor has

    Device device;
    std::optional<Session> session;
    const Shared<Fan> fan;

    const Shared<Words> m_words;
    size_t m_read = 0;
    struct Page {
        std::string surface;
        std::vector<std::string> lines;
    };
    std::vector<Page> m_pages;    // from the bottom up
    std::string m_box;            // what boxes have said since the last key
    std::string m_rest;           // the rest of the sentence that is being read
    bool m_thinksBetter = false;  // answers No when he is asked next

    std::vector<Detour> m_detours = GetParam().detours;  // the detours that are still to come
    Weights m_known, m_mounted;
    std::map<std::string, Weights> m_then;  // what was mounted in each run
};

kovra::BalancerHead Head(int planes, int keepTrials = 0, bool against = false, bool removal = false) {
    kovra::BalancerHead head = kovra::MakeHead(planes);
    head.keepTrials = keepTrials;
    head.againstRotation = against;
    head.removal = removal;
    return head;
}
kovra::BalancerHead Averages(kovra::BalancerHead head) {
    head.averages = 3;
    return head;
}
using enum Detour::What;
const Plan plans[] = {
    {"WithTheCorrectionMounted", Head(1), false, {{"Correction Run 1", MeasureAgain, "Trial Run"}}},
    {"Drilled", Head(1, 0, true, true), false, {{"Correction Run 2", OtherWeight, "Trial Run"}}},
    {"TypesAFactor", Head(1, 1), false, {{"Correction Run 1", OtherFactor, "Trial Run"}}},
    {"TypesFactorsOfTwoPlanes",
     Head(2),
     false,
     {{"Trial Run 2", OtherFactor, "Trial Run 1"}, {"Correction Run 1", OtherFactor, "Trial Run 2"}},
     true},
    {"TypesFactorsWhereBothWeightsStay",
     Head(2, 3),
     false,
     {{"Correction Run 1", OtherFactor, "Trial Run 2"}, {"Correction Run 1", OtherFactor, "Trial Run 1"}}},
    {"OneSensor", Head(2), true, {{"Correction Run 1", MeasureAgain, "Initial Run"}}},
    {"FirstWeightStaysForAWhile",
     Head(2, 0, true),
     false,
     {{"Correction Run 1", Reopen, ""}, {"Correction Run 1", MeasureAgain, "Trial Run 2"}},
     true},
    {"FirstWeightStays",
     Head(2, 1),
     false,
     {{"Trial Run 2", Reopen, ""}, {"Correction Run 2", SameFactor, "Trial Run 2"}}},
    {"KeepsTheTrialWeightAndThenDoesnt",
     Head(1),
     false,
     {{"Correction Run 1", KeepOrRemove, "Trial Run"}, {"Correction Run 1", KeepOrRemove, "Trial Run"}}},
    {"TypesTheFirstValues", Head(1), false, {{"Correction Run 1", OtherValues, "Initial Run"}}},
    {"Stops", Head(1), false, {{"Correction Run 2", StopAgain, "Trial Run"}}},
    {"StopsTwice",
     Head(2),
     false,
     {{"Correction Run 2", Reopen, ""},
      {"Correction Run 1", StopAgain, "Trial Run 1"},
      {"Correction Run 2", StopAgain, "Correction Run 1"}}},
    {"StopsAndChangesMuch",
     Head(2),
     false,
     {{"Correction Run 1", StopAgain, "Trial Run 1"},
      {"Correction Run 1", KeepOrRemove, "Trial Run 1"},
      {"Trial Run 2", OtherValues, "Initial Run"}}},
    {"BeginsAgainWithTheTrialWeightOn",
     Averages(Head(1)),
     false,
     {{"Trial Run", MeasureAgain, "Initial Run"}, {"Trial Run", StopAgain, "Initial Run"}}},
    {"ThinksBetter",
     Head(2, 1),
     false,
     {{"Trial Run 2", MeasureAgain, "Initial Run", true},
      {"Trial Run 2", MeasureAgain, "Trial Run 1", true},
      {"Correction Run 1", LookAgain, "Trial Run 2"},
      {"Correction Run 2", MeasureAgain, "Trial Run 2", true}}},
    {"TakesTwoPlanes", Head(1), false, {{"Trial Run", OtherPlanes, ""}}},
    {"FindsComponents",
     Head(1),
     false,
     {{"Trial Run", Components, ""}, {"Trial Run", StopAgain, "Initial Run"}}},
};

TEST_P(Reader, AlwaysLeavesLittleVibration) {
    const Plan& plan = GetParam();
    const std::string jobs = device.folder.Path("disk/rxb/balancer");
    std::filesystem::create_directories(jobs);
    ASSERT_EQ(kovra::ProjectBalancer::New(jobs, "Fan", plan.head), kovra::Ret::NoError);
    if (plan.oneSensor) {
        kovra::ProjectBalancer job;
        job.Open(jobs, "Fan");
        job.SetPlanesParams(std::array<kovra::BalancerPlane, 2>().data());
        job.Save();
    }
    device.folder.Write("data/rxb.cfg", plan.head.againstRotation ? "[Global]\nangles counting=1\n" : "");
    session.emplace(device, [&] {
        Listen();
        Turn(*fan);
    });
    ASSERT_TRUE(session->HasStarted());
    Press({key::Down, key::Right, key::Right, key::Enter});
    Press({key::Enter});
    Press({key::F1});  // the settings are right

    bool isSure = false;
    for (int step = 0; step < 100 && !HasFailure(); ++step) {
        const std::string title = GetTitle();
        m_thinksBetter = false;
        if (!IsComplete()) Obey(GetText());
        if (const std::optional<Detour> detour = Remember(title)) {
            Take(*detour);
        } else if (IsComplete() && m_detours.empty() && title.starts_with("Correction Run")) {
            if (std::exchange(isSure, true)) break;
            Take({title, MeasureAgain, title});  // the values on the screen may be older than the weights
        } else if (IsComplete()) {
            Press({key::Right});
        } else {
            Measure();
        }
    }
    kovra::ProjectBalancer job;
    ASSERT_EQ(job.Open(jobs, "Fan"), kovra::Ret::NoError);
    const int planes = job.GetHead().GetPlanesCnt();
    const int run = job.GetLastCompletedRun();
    ASSERT_GT(run, planes);
    for (int point = 0; point < planes; ++point) {
        double amplitude, phase, speed;
        ASSERT_TRUE(job.GetAps(run, point, amplitude, phase, speed));
        EXPECT_LT(amplitude, 0.05 * (point == 0 ? 15.4 : 7.4)) << "point " << point;
    }

    OpenMenu(menu::TotalMass);  // the total includes the next correction, which is small
    for (int plane = 0; plane < planes; ++plane) {
        Weight total = GetWeight();
        EXPECT_EQ(total.plane, plane);
        for (const auto& [name, weight] : m_mounted)
            total.grams -= weight.plane == plane ? weight.grams : 0;
        EXPECT_LT(std::abs(total.grams), 1) << GetText();
        EXPECT_EQ(GetLines().back() == "Plane " + std::to_string(plane + 2), plane + 1 < planes);
        Press({key::Right});
    }
}

INSTANTIATE_TEST_SUITE_P(Every, Reader, testing::ValuesIn(plans),
                         [](const auto& info) { return std::string(info.param.name); });

}  // namespace
