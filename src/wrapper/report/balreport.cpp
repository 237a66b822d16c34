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

/// A placeholder of a job's report. Its numbers are -1 when they are left out.
struct Placeholder {
    const ProjectBalancer& project;
    int i = -1;
    int j = -1;
    bool initial = true;  // QUALITY names first the initial unbalance, then the residual one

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

/// Adds something for each plane, which is named when there are two.
template <class Function>
void AddPlanes(const Placeholder& p, formater& out, Function add) {
    const int planes = p.Head().GetPlanesCnt();
    for (int plane = 0; plane < planes; plane++) {
        AddCommaSpace(out);
        add(plane);
        if (planes > 1) out.Add(" (%s %d)", Balancer.Plane.c_str(), plane + 1);
    }
}

void fmtRemoveTrial(const Placeholder& p, formater& out) {
    AddPlanes(p, out, [&](int plane) {
        if (p.project.IsDefinedTrialByPlane(plane))
            yesno2str(!p.project.KeepTrialFinally(plane), out);
        else
            out.AddStr(UNDEF);
    });
}

void fmtBlades(const Placeholder& p, formater& out) {
    if (!p.project.IsBladesUsed()) {
        balblades2str(0, out);
        return;
    }
    AddPlanes(p, out, [&](int plane) { balblades2str(p.Head().GetBlades(plane), out); });
}

void fmtQualityGrade(const Placeholder& p, formater& out) {
    qualitygrade2str(p.Head().qualityGrade, out);
    out.AddStr(", ");
    AddWithUnit(p.project.GetPermissibleUnbalance(0, 0), p.Head().unbalanceUnit, out);
}

void fmtDFCaption(const Placeholder& p, int trialPlane, int plane, int planes, formater& out) {
    dfcaption2str(Balancer.DF, trialPlane, plane, planes, out);
    if (!p.project.IsDynamicFactorDefined(trialPlane, plane)) return;
    const bool measured =
        p.project.IsDefinedDataRun(trialPlane + 1) && p.project.IsDefinedTrialByPlane(trialPlane);
    out.Add(" (%s)", (measured ? BalancingReport.measured : BalancingReport.entered).c_str());
}

void fmtDF(const Placeholder& p, int trialPlane, int plane, formater& out) {
    double amplitude, phase;
    p.project.GetDynamicFactor_mm_per_sec_per_kg(trialPlane, plane, amplitude, phase);
    if (!IsDefinedValue(amplitude) || !IsDefinedValue(phase)) {
        out.AddStr(UNDEF);
        return;
    }
    double2str(amplitude, out);
    out.AddStr(", ");
    phase2str(phase, out);
    out.AddStr(" °");
}

void fmtRun(const Placeholder& p, formater& out) {
    double amplitude, phase, speed;
    if (!p.project.GetAps(p.i, p.j, amplitude, phase, speed) || !IsDefinedValue(amplitude)) {
        out.AddStr(BalancingReport.NotUsed);
        return;
    }
    AddWithUnit(amplitude, p.Head().amplitudeUnit, out);
    out.AddC(' ');
    valuetype2str(p.Head().GetValueType(), out);
    out.AddStr(", ");
    phase2str(phase, out);
    if (IsDefinedValue(phase)) out.AddStr("°");
}

void fmtTrial(const Placeholder& p, formater& out) {
    double mass, angle;
    p.project.GetTrial(p.i, mass, angle);
    AddWithUnit(mass, p.Head().massUnit, out);
    out.AddStr(", ");
    phase2str(angle, out);
    out.AddStr(" °");
}

void fmtEffect(const Placeholder& p, formater& out) {
    double amplitude, percent;
    if (!p.project.GetEffect(p.i, p.j, amplitude, percent)) {
        out.AddStr(BalancingReport.NotUsed);
        return;
    }
    fmtRun(p, out);
    out.AddStr(", ");
    double2str(percent, out);
    out.AddC('%');
}

void fmtMass(const Placeholder& p, formater& out) {
    using Result = ProjectBalancer::Result;

    Result result;
    if (!p.project.GetResult(p.i, p.j, result)) return;
    // A mass of 0 has no angle and no blade.
    const auto addAtAngle = [&](double mass, double angle) {
        AddWithUnit(mass, p.Head().massUnit, out);
        if (mass == 0) return;
        out.AddStr(", ");
        phase2str(angle, out);
        out.AddStr("°");
    };
    const auto addAtBlade = [&](double mass, int blade) {
        AddWithUnit(mass, p.Head().massUnit, out);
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

void AddQuality(const Placeholder& p, double quality, double unbalance, formater& out) {
    if (!IsDefinedValue(unbalance)) {
        out.AddStr(UNDEF);
        return;
    }
    AddWithUnit(unbalance, p.Head().unbalanceUnit, out);
    out.AddStr(", ");
    quality2str(quality, out);
    const double grade = p.Head().qualityGrade;
    if (!IsDefinedValue(quality) || !(grade > 0)) return;
    out.Add(" ⇒ %s", (quality <= grade ? Balancer.in_tolerance : Balancer.outof_tolerance).c_str());
}

void fmtQuality(const Placeholder& p, formater& out) {
    double quality, unbalance;
    if (p.project.GetQuality(p.i, p.j, quality, unbalance)) AddQuality(p, quality, unbalance, out);
}

void fmtQualityTotal(const Placeholder& p, formater& out) {
    double quality, unbalance;
    if (p.project.GetTotalQuality(p.i, quality, unbalance)) AddQuality(p, quality, unbalance, out);
}

// --- The last correction ---

/// The number of the last complete correction, from the third on: the first two have keys of their own.
int GetLast(const Placeholder& p) {
    return std::max(p.project.GetLastCompletedRun() - p.Head().GetPlanesCnt(), 3);
}

/// A placeholder for the same plane, at the last correction run or at one before it.
Placeholder AtLastRun(const Placeholder& p, int offset = 0) {
    return {p.project, p.Head().GetPlanesCnt() + GetLast(p) + offset, p.i};
}

// --- Placeholders ---

struct FixedText {
    const char* key;
    const std::string& text;
} const fixedTexts[] = {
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
    void (*write)(const Placeholder& p, formater& out);
} constexpr values[] = {
    {"NAME_VAL", [](auto& p, auto& out) { out.AddStr(p.project.GetName()); }},
    {"DATE_VAL", [](auto& p, auto& out) { t2str(posix::mtime(p.project.GetPath().c_str()).tv_sec, out); }},
    {"PLANES_VAL", [](auto& p, auto& out) { int2str(p.Head().GetPlanesCnt(), out); }},
    {"SPEED_VAL",
     [](auto& p, auto& out) {
         fmtValueWithUnit(p.Head().balancingSpeed, Unit::herz, p.Head().speedUnit, double2str, out);
     }},
    {"OPERATING_SPEED_VAL",
     [](auto& p, auto& out) {
         const double speed = p.Head().operatingSpeed;
         if (speed == 0)
             rotorspeed2str(0, out);
         else
             fmtValueWithUnit(speed, Unit::herz, p.Head().speedUnit, rotorspeed2str, out);
     }},
    {"ROTOR_MASS_VAL",
     [](auto& p, auto& out) {
         fmtValueWithUnit(p.Head().rotorMass, Unit::kilo_gram, p.Head().rotorMassUnit, rotormass2str, out);
     }},
    {"CORRECTION_RADIUS",
     [](auto& p, auto& out) {
         if (p.i < 0)
             out.AddStr(Balancer.CorrectionRadius);
         else
             AddOfPlane(Balancer.CorrectionRadius, p.i, out);
     }},
    {"CORRECTION_RADIUS_VAL",
     [](auto& p, auto& out) {
         const int plane = p.i < 0 || p.i == 1 ? 0 : 1;
         fmtValueWithUnit(p.Head().GetRadius(plane), Unit::mm, p.Head().radiusUnit, rotorradius2str, out);
     }},
    {"QUALITY_GRADE",
     [](auto&, auto& out) {
         out.Add("%s, %s", Balancer.QualityGrade.c_str(), Balancer.PermUnbalance.c_str());
     }},
    {"QUALITY_GRADE_VAL", fmtQualityGrade},
    {"REMOVE_TRIAL_VAL", fmtRemoveTrial},
    {"BLADES_VAL", fmtBlades},
    {"DF1", [](auto& p, auto& out) { fmtDFCaption(p, 0, 0, 1, out); }},
    {"DF2", [](auto& p, auto& out) { fmtDFCaption(p, p.i, p.j, 2, out); }},
    {"DF1_VAL", [](auto& p, auto& out) { fmtDF(p, 0, 0, out); }},
    {"DF2_VAL", [](auto& p, auto& out) { fmtDF(p, p.i, p.j, out); }},
    {"PLANE",
     [](auto& p, auto& out) {
         if (p.i >= 0) AddNumbered(Balancer.Plane, p.i, out);
     }},
    {"POINT",
     [](auto& p, auto& out) {
         if (p.i >= 0) balPoint2str(p.i - 1, out);
     }},
    {"RUN", fmtRun},
    {"TRIAL_MASS",
     [](auto& p, auto& out) {
         if (p.i < 0)
             out.AddStr(Balancer.TrialWeight);
         else
             AddOfPlane(Balancer.TrialWeight, p.i, out);
     }},
    {"TRIAL_MASS_VAL", fmtTrial},
    {"TRIAL_RUN",
     [](auto& p, auto& out) {
         if (p.i < 0)
             out.AddStr(Balancer.TrialRun);
         else
             AddNumbered(Balancer.TrialRun, p.i, out);
     }},
    {"QUALITY",
     [](auto& p, auto& out) {
         out.AddStr(p.initial ? Balancer.InitUnbalanceAndQuality : Balancer.ResUnbalanceAndQuality);
     }},
    {"QUALITY_VAL_TOTAL", fmtQualityTotal},
    {"QUALITY_VAL", fmtQuality},
    {"CORRECTION_MASS", [](auto&, auto& out) { AddNumbered(Balancer.CorrectionWeight, 1, out); }},
    {"MASS", fmtMass},
    {"TEST_RUN",
     [](auto&, auto& out) { out.Add("%s 1, %s", Balancer.CorrectionRun.c_str(), Balancer.Effect.c_str()); }},
    {"EFFECT", fmtEffect},
    {"ANGLES", [](auto& p, auto& out) { balangles2str(p.Head().againstRotation, out); }},
    {"TRIM_MASS",
     [](auto& p, auto& out) {
         if (p.i >= 0) AddNumbered(Balancer.CorrectionWeight, p.i + 1, out);
     }},
    {"TRIM_RUN",
     [](auto& p, auto& out) {
         if (p.i >= 0) out.Add("%s %d, %s", Balancer.CorrectionRun.c_str(), p.i + 1, Balancer.Effect.c_str());
     }},
    {"LAST_MASS", [](auto& p, auto& out) { AddNumbered(Balancer.CorrectionWeight, GetLast(p), out); }},
    {"LAST_MASS_VAL", [](auto& p, auto& out) { fmtMass(AtLastRun(p, -1), out); }},
    {"LAST_RUN",
     [](auto& p, auto& out) {
         out.Add("%s %d, %s", Balancer.CorrectionRun.c_str(), GetLast(p), Balancer.Effect.c_str());
     }},
    {"LAST_EFFECT", [](auto& p, auto& out) { fmtEffect(AtLastRun(p), out); }},
    {"LAST_QUALITY_VAL", [](auto& p, auto& out) { fmtQuality(AtLastRun(p), out); }},
    {"LAST_QUALITY_VAL_TOTAL", [](auto& p, auto& out) { fmtQualityTotal(AtLastRun(p), out); }},
};

std::string GetText(const std::string& key, const Placeholder& p) {
    for (const FixedText& fixed : fixedTexts) {
        if (key == fixed.key) return fixed.text;
    }
    text::formaterex out(1024);
    for (const Value& value : values) {
        if (key == value.key) value.write(p, out);
    }
    const bool whole = out.AddStr("");
    std::string text = out.Finish();
    if (!whole) kovra::DropCutChar(text.data());
    return text.c_str();  // up to the 0 that DropCutChar may have put there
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
    constexpr int MM_ANISOTROPIC = 8;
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
    wmf.setMapMode(MM_ANISOTROPIC);
    wmf.setWindowOrg(0, 0);
    wmf.setWindowExt(SIZE, SIZE);
    wmf.drawBmp(SRCCOPY, SIZE, SIZE, 0, 0, SIZE, SIZE, 0, 0, bmp);
    wmf.end();

    return "{\\*\\shppict" + ToPict("\\pngblip", ToPng(bmp)) + "}{\\nonshppict" +
           ToPict("\\wmetafile8\\picw10160\\pich10160", wmf.data()) + "}";
}

/// Logs why a step failed, and adds to `errors` what the user is to be told. Answers false.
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
    Placeholder p{project};
    std::string report;
    size_t done = 0;
    for (;;) {
        const size_t begin = text.find(BEGIN, done);
        const size_t end = begin == text.npos ? begin : text.find(END, begin + BEGIN.size());
        if (end == text.npos) break;
        report.append(text, done, begin - done);
        done = end + END.size();

        char key[32] = "";
        p.i = p.j = -1;
        std::sscanf(text.substr(begin + BEGIN.size(), end - begin - BEGIN.size()).c_str(), "%31s %d %d", key,
                    &p.i, &p.j);
        if (std::strcmp(key, "VECTOR") == 0) {
            report += fmtVector(p.i - 1, project);
        } else {
            report += ToRtf(GetText(key, p), conv);
        }
        if (std::strcmp(key, "QUALITY") == 0) p.initial = false;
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
