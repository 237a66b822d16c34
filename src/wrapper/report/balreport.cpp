#include "wrapper/report/balreport.h"

#include <algorithm>
#include <cerrno>
#include <cstdio>
#include <cstring>
#include <fstream>

#include "base/conv.h"
#include "base/lg.h"
#include "base/paths.h"
#include "graphic/bmp.h"
#include "graphic/picture.h"
#include "graphic/png.h"
#include "graphic/wmf.h"
#include "gui/messagebox.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/replacefile.h"
#include "kovra/core/string.h"
#include "posix/posix.h"
#include "text/strings.h"
#include "utils/unitconverter.h"
#include "wrapper/files/fileutils.h"
#include "wrapper/report/balvector.h"
#include "wrapper/texts/texts.h"

namespace wrapper {

using kovra::IsDefinedValue;
using kovra::ProjectBalancer;
using kovra::Ret;
using kovra::Unit;
using text::Balancer;
using text::BalancingReport;
using text::formater;

namespace {

/// A job with the numbers of a placeholder, which are -1 when they are left out.
struct Place {
    const ProjectBalancer& project;
    int i = -1;
    int j = -1;
    bool initial = true;  // the first placeholder for the unbalance is about the initial one

    const kovra::BalancerHead& Head() const { return project.GetHead(); }
};

// --- Values ---

void AddNumbered(const std::string& name, int number, formater& out) {
    out.Add("%s %d", name.c_str(), number);
}

void AddOfPlane(const std::string& name, int number, formater& out) {
    out.Add("%s (%s %d)", name.c_str(), Balancer.Plane.c_str(), number);
}

void AddWithUnit(double value, const Unit& unit, formater& out) {
    double2str(value, out);
    out.AddC(' ');
    unit2str(unit, out);
}

/// A value of the head in the unit that the user has chosen for it.
void fmtValueWithUnit(double value, const Unit& stored, const Unit& shown,
                      bool (*value2str)(double, formater&), formater& out) {
    utils::UnitConverterEx converter(stored, shown);
    value2str(converter.Convert(value), out);
    out.Add(" %s", converter.UnitToAsText().c_str());
}

/// Something for each plane, which is named when there are two.
template <class Function>
void AddPlanes(const Place& place, formater& out, Function add) {
    const int planes = place.Head().GetPlanesCnt();
    for (int plane = 0; plane < planes; plane++) {
        AddCommaSpace(out);
        add(plane);
        if (planes > 1) out.Add(" (%s %d)", Balancer.Plane.c_str(), plane + 1);
    }
}

void fmtRemoveTrial(const Place& place, formater& out) {
    AddPlanes(place, out, [&](int plane) {
        if (place.project.IsDefinedTrialByPlane(plane))
            yesno2str(!place.project.KeepTrialFinally(plane), out);
        else
            out.AddStr(UNDEF);
    });
}

void fmtBlades(const Place& place, formater& out) {
    if (!place.project.IsBladesUsed()) {
        balblades2str(0, out);
        return;
    }
    AddPlanes(place, out, [&](int plane) { balblades2str(place.Head().GetBlades(plane), out); });
}

void fmtQualityGrade(const Place& place, formater& out) {
    qualitygrade2str(place.Head().qualityGrade, out);
    out.AddStr(", ");
    AddWithUnit(place.project.GetPermissibleUnbalance(0, 0), place.Head().unbalanceUnit, out);
}

void fmtDFCaption(const Place& place, int trialPlane, int plane, int planes, formater& out) {
    dfcaption2str(Balancer.DF, trialPlane, plane, planes, out);
    if (!place.project.IsDynamicFactorDefined(trialPlane, plane)) return;
    const bool measured =
        place.project.IsDefinedDataRun(trialPlane + 1) && place.project.IsDefinedTrialByPlane(trialPlane);
    out.Add(" (%s)", (measured ? BalancingReport.measured : BalancingReport.entered).c_str());
}

void fmtDF(const Place& place, int trialPlane, int plane, formater& out) {
    double amplitude, phase;
    place.project.GetDynamicFactor_mm_per_sec_per_kg(trialPlane, plane, amplitude, phase);
    if (!IsDefinedValue(amplitude) || !IsDefinedValue(phase)) {
        out.AddStr(UNDEF);
        return;
    }
    double2str(amplitude, out);
    out.AddStr(", ");
    phase2str(phase, out);
    out.AddStr(" °");
}

void fmtRun(const Place& place, formater& out) {
    double amplitude, phase, speed;
    if (!place.project.GetAps(place.i, place.j, amplitude, phase, speed) || !IsDefinedValue(amplitude)) {
        out.AddStr(BalancingReport.NotUsed);
        return;
    }
    AddWithUnit(amplitude, place.Head().amplitudeUnit, out);
    out.AddC(' ');
    valuetype2str(place.Head().GetValueType(), out);
    out.AddStr(", ");
    phase2str(phase, out);
    if (IsDefinedValue(phase)) out.AddStr("°");
}

void fmtTrial(const Place& place, formater& out) {
    double mass, angle;
    place.project.GetTrial(place.i, mass, angle);
    AddWithUnit(mass, place.Head().massUnit, out);
    out.AddStr(", ");
    phase2str(angle, out);
    out.AddStr(" °");
}

void fmtEffect(const Place& place, formater& out) {
    double amplitude, percent;
    if (!place.project.GetEffect(place.i, place.j, amplitude, percent)) {
        out.AddStr(BalancingReport.NotUsed);
        return;
    }
    fmtRun(place, out);
    out.AddStr(", ");
    double2str(percent, out);
    out.AddC('%');
}

void fmtMass(const Place& place, formater& out) {
    using Result = ProjectBalancer::Result;

    Result result;
    if (!place.project.GetResult(place.i, place.j, result)) return;
    // Where there is no weight, it has no place.
    const auto addAtAngle = [&](double mass, double angle) {
        AddWithUnit(mass, place.Head().massUnit, out);
        if (mass == 0) return;
        out.AddStr(", ");
        phase2str(angle, out);
        out.AddStr("°");
    };
    const auto addAtBlade = [&](double mass, int blade) {
        AddWithUnit(mass, place.Head().massUnit, out);
        if (mass != 0) out.Add(", %s %d", Balancer.Component.c_str(), blade);
    };
    if (result.kind == Result::Mass || result.mass == 0) return addAtAngle(result.mass, result.angle);

    const bool angles = result.kind == Result::Angles;
    out.AddC('(');
    angles ? addAtAngle(result.firstMass, result.firstAngle)
           : addAtBlade(result.firstMass, result.firstBlade);
    out.AddStr("), (");
    angles ? addAtAngle(result.secondMass, result.secondAngle)
           : addAtBlade(result.secondMass, result.secondBlade);
    out.AddC(')');
}

void AddQuality(const Place& place, double quality, double unbalance, formater& out) {
    if (!IsDefinedValue(unbalance)) {
        out.AddStr(UNDEF);
        return;
    }
    AddWithUnit(unbalance, place.Head().unbalanceUnit, out);
    out.AddStr(", ");
    quality2str(quality, out);
    const double grade = place.Head().qualityGrade;
    if (!IsDefinedValue(quality) || !(grade > 0)) return;
    out.Add(" ⇒ %s", (quality <= grade ? Balancer.in_tolerance : Balancer.outof_tolerance).c_str());
}

void fmtQuality(const Place& place, formater& out) {
    double quality, unbalance;
    if (place.project.GetQuality(place.i, place.j, quality, unbalance))
        AddQuality(place, quality, unbalance, out);
}

void fmtQualityTotal(const Place& place, formater& out) {
    double quality, unbalance;
    if (place.project.GetTotalQuality(place.i, quality, unbalance))
        AddQuality(place, quality, unbalance, out);
}

// --- The last correction ---

/// The number of the last complete correction, from the third on: the first two have keys of their own.
int GetLast(const Place& place) {
    return std::max(place.project.GetLastCompletedRun() - place.Head().GetPlanesCnt(), 3);
}

/// The plane of a placeholder, at the last correction run or at one before it.
Place AtLastRun(const Place& place, int offset = 0) {
    return {place.project, place.Head().GetPlanesCnt() + GetLast(place) + offset, place.i};
}

// --- Placeholders ---

struct Word {
    const char* key;
    const std::string& text;
} const words[] = {
    {"CAPTION", BalancingReport.Caption},      {"NAME", BalancingReport.Name},
    {"DATE", BalancingReport.DateTime},        {"PLANES", Balancer.Planes},
    {"SPEED", Balancer.BalancingSpeed},        {"OPERATING_SPEED", Balancer.OperatingSpeed},
    {"ROTOR_MASS", Balancer.RotorMass},        {"REMOVE_TRIAL", Balancer.RemoveTrialWeight},
    {"BLADES", Balancer.Components},           {"UNBALANCE", Balancer.InitialRun},
    {"NOTES", BalancingReport.Notes},          {"BALANCED_BY", BalancingReport.BalancingBy},
    {"REPORT_BY", BalancingReport.ProtocolBy}, {"VECTOR_CAPTION", BalancingReport.Vectors},
};

struct Value {
    const char* key;
    void (*write)(const Place& place, formater& out);
} constexpr values[] = {
    {"NAME_VAL", [](auto& place, auto& out) { out.AddStr(place.project.GetName()); }},
    {"DATE_VAL",
     [](auto& place, auto& out) { t2str(posix::mtime(place.project.GetPath().c_str()).tv_sec, out); }},
    {"PLANES_VAL", [](auto& place, auto& out) { int2str(place.Head().GetPlanesCnt(), out); }},
    {"SPEED_VAL",
     [](auto& place, auto& out) {
         fmtValueWithUnit(place.Head().balancingSpeed, Unit::herz, place.Head().speedUnit, double2str, out);
     }},
    {"OPERATING_SPEED_VAL",
     [](auto& place, auto& out) {
         const double speed = place.Head().operatingSpeed;
         if (speed == 0)
             rotorspeed2str(0, out);
         else
             fmtValueWithUnit(speed, Unit::herz, place.Head().speedUnit, rotorspeed2str, out);
     }},
    {"ROTOR_MASS_VAL",
     [](auto& place, auto& out) {
         fmtValueWithUnit(place.Head().rotorMass, Unit::kilo_gram, place.Head().rotorMassUnit, rotormass2str,
                          out);
     }},
    {"CORRECTION_RADIUS",
     [](auto& place, auto& out) {
         if (place.i < 0)
             out.AddStr(Balancer.CorrectionRadius);
         else
             AddOfPlane(Balancer.CorrectionRadius, place.i, out);
     }},
    {"CORRECTION_RADIUS_VAL",
     [](auto& place, auto& out) {
         const int plane = place.i < 0 || place.i == 1 ? 0 : 1;
         fmtValueWithUnit(place.Head().GetRadius(plane), Unit::mm, place.Head().radiusUnit, rotormass2str,
                          out);
     }},
    {"QUALITY_GRADE",
     [](auto&, auto& out) {
         out.Add("%s, %s", Balancer.QualityGrade.c_str(), Balancer.PermUnbalance.c_str());
     }},
    {"QUALITY_GRADE_VAL", fmtQualityGrade},
    {"REMOVE_TRIAL_VAL", fmtRemoveTrial},
    {"BLADES_VAL", fmtBlades},
    {"DF1", [](auto& place, auto& out) { fmtDFCaption(place, 0, 0, 1, out); }},
    {"DF2", [](auto& place, auto& out) { fmtDFCaption(place, place.i, place.j, 2, out); }},
    {"DF1_VAL", [](auto& place, auto& out) { fmtDF(place, 0, 0, out); }},
    {"DF2_VAL", [](auto& place, auto& out) { fmtDF(place, place.i, place.j, out); }},
    {"PLANE",
     [](auto& place, auto& out) {
         if (place.i >= 0) AddNumbered(Balancer.Plane, place.i, out);
     }},
    {"POINT",
     [](auto& place, auto& out) {
         if (place.i >= 0) balPoint2str(place.i - 1, out);
     }},
    {"RUN", fmtRun},
    {"TRIAL_MASS",
     [](auto& place, auto& out) {
         if (place.i < 0)
             out.AddStr(Balancer.TrialWeight);
         else
             AddOfPlane(Balancer.TrialWeight, place.i, out);
     }},
    {"TRIAL_MASS_VAL", fmtTrial},
    {"TRIAL_RUN",
     [](auto& place, auto& out) {
         if (place.i < 0)
             out.AddStr(Balancer.TrialRun);
         else
             AddNumbered(Balancer.TrialRun, place.i, out);
     }},
    {"QUALITY",
     [](auto& place, auto& out) {
         out.AddStr(place.initial ? Balancer.InitUnbalanceAndQuality : Balancer.ResUnbalanceAndQuality);
     }},
    {"QUALITY_VAL_TOTAL", fmtQualityTotal},
    {"QUALITY_VAL", fmtQuality},
    {"CORRECTION_MASS", [](auto&, auto& out) { AddNumbered(Balancer.CorrectionWeight, 1, out); }},
    {"MASS", fmtMass},
    {"TEST_RUN",
     [](auto&, auto& out) { out.Add("%s 1, %s", Balancer.CorrectionRun.c_str(), Balancer.Effect.c_str()); }},
    {"EFFECT", fmtEffect},
    {"ANGLES", [](auto& place, auto& out) { balangles2str(place.Head().againstRotation, out); }},
    {"TRIM_MASS",
     [](auto& place, auto& out) {
         if (place.i >= 0) AddNumbered(Balancer.CorrectionWeight, place.i + 1, out);
     }},
    {"TRIM_RUN",
     [](auto& place, auto& out) {
         if (place.i >= 0)
             out.Add("%s %d, %s", Balancer.CorrectionRun.c_str(), place.i + 1, Balancer.Effect.c_str());
     }},
    {"LAST_MASS",
     [](auto& place, auto& out) { AddNumbered(Balancer.CorrectionWeight, GetLast(place), out); }},
    {"LAST_MASS_VAL", [](auto& place, auto& out) { fmtMass(AtLastRun(place, -1), out); }},
    {"LAST_RUN",
     [](auto& place, auto& out) {
         out.Add("%s %d, %s", Balancer.CorrectionRun.c_str(), GetLast(place), Balancer.Effect.c_str());
     }},
    {"LAST_EFFECT", [](auto& place, auto& out) { fmtEffect(AtLastRun(place), out); }},
    {"LAST_QUALITY_VAL", [](auto& place, auto& out) { fmtQuality(AtLastRun(place), out); }},
    {"LAST_QUALITY_VAL_TOTAL", [](auto& place, auto& out) { fmtQualityTotal(AtLastRun(place), out); }},
};

std::string GetText(const std::string& key, const Place& place) {
    for (const Word& word : words) {
        if (key == word.key) return word.text;
    }
    text::formaterex out(1024);
    for (const Value& value : values) {
        if (key == value.key) value.write(place, out);
    }
    const bool whole = out.AddStr("");
    std::string text = out.Finish();
    if (!whole) kovra::DropCutChar(text.data());
    return text.c_str();
}

/// Takes the first character from a text. What is no UTF-8 becomes "?", byte by byte.
uint32_t TakeChar(std::string_view& text, base::Conv& conv) {
    std::wstring wide;
    for (size_t length = 1; length <= 4 && length <= text.size(); length++) {
        if (!conv.convert(std::string(text.substr(0, length)), wide)) continue;
        text.remove_prefix(length);
        return wide[0];
    }
    text.remove_prefix(1);
    return '?';
}

/// Every character as its number, so that any word processor reads it whatever its code page.
std::string ToRtf(std::string_view text, base::Conv& conv) {
    std::string rtf;
    const auto add = [&rtf](uint32_t code) { rtf += "\\u" + std::to_string(code) + "?"; };
    while (!text.empty()) {
        const uint32_t code = TakeChar(text, conv);
        if (code > 0xFFFF) {  // two numbers of 16 bits
            add(0xD7C0 + (code >> 10));
            add(0xDC00 + (code & 0x3FF));
        } else {
            add(code);
        }
    }
    return rtf;
}

/// A picture of 4 inches, every byte as two digits.
std::string ToPict(const std::string& format, const std::vector<uint8_t>& file) {
    std::string rtf = "{\\pict" + format + "\\picwgoal5760\\pichgoal5760";
    rtf.reserve(rtf.size() + 2 * file.size() * 33 / 32 + 8);
    int column = 0;
    for (const uint8_t byte : file) {
        if (column++ % 64 == 0) rtf += "\r\n";
        rtf += "0123456789abcdef"[byte >> 4];
        rtf += "0123456789abcdef"[byte & 15];
    }
    return rtf + "}";
}

/// The vectors of a plane: a PNG, and a metafile for the word processors that know no PNG.
std::string fmtVector(int plane, const ProjectBalancer& project) {
    constexpr int SIZE = 384;
    constexpr uint32_t SRCCOPY = 0x00CC0020;
    constexpr graphic::Color black, white = {255, 255, 255}, red = {204, 0, 0};

    kovra::BalancingVector vector;
    project.GetBalancingVector(vector);
    graphic::Picture picture;
    graphic::Bmp bmp;
    if (!picture.Create(SIZE, SIZE)) return "";
    {
        graphic::Painter painter(picture.GetSurface());
        painter.SetColor(white);
        painter.FillRectangle(0, 0, SIZE, SIZE);
        balvector(painter, {0, 0, SIZE, SIZE}, black, red, vector, plane, project);
    }
    if (!graphic::dump(picture.GetSurface(), bmp)) return "";

    graphic::Wmf wmf;
    wmf.setMapMode(8);
    wmf.setWindowOrg(0, 0);
    wmf.setWindowExt(SIZE, SIZE);
    wmf.drawBmp(SRCCOPY, SIZE, SIZE, 0, 0, SIZE, SIZE, 0, 0, bmp);
    wmf.end();

    return "{\\*\\shppict" + ToPict("\\pngblip", ToPng(bmp)) + "}{\\nonshppict" +
           ToPict("\\wmetafile8\\picw10160\\pich10160", wmf.data()) + "}";
}

/// Logs why a step failed, and tells the user. Answers false.
bool Fail(std::vector<std::string>& errors, const char* log, const std::string& text,
          const std::string& path) {
    const std::string reason = GetSystemReason();
    base::lg::text(base::lg::error, "%s\"%s\" error: %s", log, path.c_str(), std::strerror(errno));
    errors.insert(errors.end(), {text, path, reason});
    return false;
}

}  // namespace

std::string getPathTempl(int planes) {
    using namespace base::paths;
    if (planes != 1 && planes != 2) return "";
    const std::string own = planes == 1 ? getDataTemplBal1() : getDataTemplBal2();
    if (kovra::ExistsPath(own)) return own;
    return planes == 1 ? getBinTemplBal1() : getBinTemplBal2();
}

std::string getPathReport(const std::string& storageFolder, const std::string& name) {
    return kovra::AppendPath(base::paths::getReport(storageFolder), name + ".rtf");
}

void balreport(std::string& text, const ProjectBalancer& project) {
    constexpr std::string_view BEGIN = "$&", END = "&&";

    base::Conv conv;
    if (!conv.IsOpen()) {
        base::lg::text(base::lg::error, "error text convert open %s\n", std::strerror(errno));
        return;
    }
    Place place{project};
    std::string report;
    size_t done = 0;
    for (;;) {
        const size_t begin = text.find(BEGIN, done);
        const size_t end = begin == text.npos ? begin : text.find(END, begin + BEGIN.size());
        if (end == text.npos) break;
        report.append(text, done, begin - done);
        done = end + END.size();

        char key[32] = "";
        place.i = place.j = -1;
        std::sscanf(text.substr(begin + BEGIN.size(), end - begin - BEGIN.size()).c_str(), "%31s %d %d", key,
                    &place.i, &place.j);
        if (std::strcmp(key, "VECTOR") == 0) {
            report += fmtVector(place.i - 1, project);
        } else {
            report += ToRtf(GetText(key, place), conv);
        }
        if (std::strcmp(key, "QUALITY") == 0) place.initial = false;
    }
    text = report.append(text, done);
}

bool balreport(std::vector<std::string>& errors, const ProjectBalancer& project,
               const std::string& storageFolder) {
    const std::string templ = getPathTempl(project.GetHead().GetPlanesCnt());
    std::ifstream file(templ, std::ios::binary);
    if (!file) return Fail(errors, "balreport error open template path: ", Balancer.ErrorOpenTemplate, templ);
    std::string text;
    char block[4096];
    while (file.read(block, sizeof block) || file.gcount() > 0)
        text.append(block, file.gcount());
    if (file.bad())
        return Fail(errors, "balreport error read template path: ", Balancer.ErrorReadTemplate, templ);

    balreport(text, project);

    const std::string path = getPathReport(storageFolder, project.GetName());
    const bool hasFolder = create_dir_inoexist(kovra::GetDirectoryName(path));
    const Ret code = hasFolder ? kovra::ReplaceFile(path, text) : Ret::FileDescriptor;
    switch (code) {
        case Ret::NoError:
            return true;
        case Ret::FileDescriptor:
            return Fail(errors, "balreport error open report path: ", Balancer.ErrorOpenReport, path);
        default:
            return Fail(errors, "balreport error write report path: ", Balancer.ErrorWriteReport, path);
    }
}

void balreport(const ProjectBalancer& project, const std::string& storageFolder) {
    std::vector<std::string> errors;
    if (balreport(errors, project, storageFolder))
        gui::Messagebox::Show(graphic::color::wrn, gui::Messagebox::Ok, Balancer.ReportSaved);
    else
        gui::ShowError(Balancer.ReportNotSaved, errors);
}

}  // namespace wrapper
