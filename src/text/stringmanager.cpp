#include "text/stringmanager.h"

#include <algorithm>
#include <memory>

#include "kovra/core/replacefile.h"
#include "kovra/measure/extras.h"
#include "text/strings.h"

namespace text {

namespace {

constexpr const char* BYTE_ORDER_MARK = "\xEF\xBB\xBF";

bool IsHeader(const std::string& line, std::string& name) {
    const size_t begin = line.find(cSecBegin);
    if (begin == line.npos) return false;
    const size_t end = line.find(cSecEnd, begin);
    if (end == line.npos) return false;
    name = line.substr(begin + 1, end - begin - 1);
    return true;
}

}  // namespace

void StringManager::RegisterSection(StringSection& section) {
    const char* const name = section.Name();
    if (name && *name && Find(name) == m_sections.size()) m_sections.push_back(&section);
}

void StringManager::RegisterSections() {
    // Snake is left out: the game speaks English only.
    StringSection* const sections[] = {
        &Alphabet,       &Common,         &Func,           &Info,        &ArrowModes,        &ErrorTypes,
        &InterfaceError, &MeasError,      &Messages,       &Moduls,      &ModulsDescription, &Menu,
        &MenuProject,    &MenuRecord,     &MenuRoute,      &MenuMachine, &MenuPoint,         &MenuSet,
        &MenuMeas,       &MenuSensors,    &MenuNotes,      &MeasDlg,     &Subtypes,          &GraphDlg,
        &SensorDlg,      &TachoSensorDlg, &TriggerDlg,     &GlobalDlg,   &DateFormat,        &SetTimeDlg,
        &SetStatus,      &Strobo,         &Vesko,          &Meter,       &Balancer,          &BalancingReport,
        &Recorder,       &RecorderError,  &SpeedDetection, &RunupError,  &PredefNotes,       &Ultrasound,
        &Limits,
    };
    for (StringSection* section : sections)
        RegisterSection(*section);

    namespace Tags = kovra::Ex::Tags;
    const std::pair<const char*, const std::string&> words[] = {
        {Tags::limits, Limits.Limits},
        {Tags::type, Limits.Type},
        {Tags::lumbo, Limits.TypeLumbo},
        {Tags::iso10816, Limits.TypeIso},
        {Tags::user, Limits.TypeUser},
        {Tags::none, Limits.TypeNone},
        {Tags::coef, Limits.LimitsMultiplier},
        {Tags::alarm_ids, Limits.Alarm},
        {Tags::lim_vals, Limits.LimitValue},
        {Tags::lim_unit, MeasDlg.Unit},
        {Tags::mach_grp, Limits.MachineGroup},
        {Tags::mach_fnd, Limits.MachineFoundation},
        {Tags::rigid, Limits.rigid},
        {Tags::flexible, Limits.flexible},
        {Tags::add_limit, Limits.AddLimitValue},
        {Tags::delete_limit, Limits.delete_},
        {Tags::edit_limit, Limits.edit},
        {Tags::Ok, Limits.Ok},
        {Tags::Warning, Limits.Warning},
        {Tags::Alert, Limits.Alert},
        {Tags::Danger, Limits.Danger},
        {Tags::MsgNotSortLimits, Limits.MsgNotSortLimits},
        {Tags::MsgIsoSelGrpWrn, Limits.MsgIsoSelGrpWrn},
        {Tags::invalid_value, ErrorTypes.InvalidValue},
        {Tags::null_value, ErrorTypes.InvalidValue},
    };
    for (const auto& [tag, word] : words)
        kovra::Ex::translator.AddLine(tag, word);
}

bool StringManager::Load(const char* path, bool primary) {
    if (primary) SetDefaults();
    m_changed = false;
    const std::unique_ptr<std::FILE, int (*)(std::FILE*)> file(std::fopen(path, "re"), std::fclose);
    if (!file) return false;

    size_t expected = 0;
    std::string line, name;
    while (StringSection::ReadLine(file.get(), line)) {
        if (!IsHeader(line, name)) continue;
        if (expected == m_sections.size() || name != m_sections[expected]->Name()) {
            m_changed = true;
            expected = Find(name);
        }
        if (expected < m_sections.size()) {
            StringSection& section = *m_sections[expected++];
            section.LoadSection(file.get(), primary);  // after a broken block the next one may be good
            m_changed |= section.Changed();
        } else {
            while (StringSection::ReadLine(file.get(), line) && !line.empty()) {
            }
        }
    }
    m_changed |= expected < m_sections.size();

    CheckFormats();
    // The space that key 1 offers first cannot stand in a file, where values are trimmed.
    for (std::string* characters : {&Alphabet.btn1, &Alphabet.BTN1}) {
        if (!characters->starts_with(' ')) characters->insert(0, 1, ' ');
    }
    return !std::ferror(file.get());
}

bool StringManager::Save(const char* path) const {
    std::string file = BYTE_ORDER_MARK;
    for (const StringSection* section : m_sections) {
        file = file + cSecBegin + section->Name() + cSecEnd + "\r\n";
        section->SaveSection(file);
        file += "\r\n";
    }
    return kovra::ReplaceFile(path, file) == kovra::Ret_OK;
}

void StringManager::SetDefaults() {
    for (StringSection* section : m_sections)
        section->SetDefaults();
}

bool StringManager::IsTranslationNeeded() const {
    return std::ranges::any_of(m_sections, &StringSection::IsTranslationNeeded);
}

void StringManager::CheckFormats() {
    for (StringSection* section : m_sections)
        section->CheckFormats();
}

// The index of the section with that name, or the number of sections when there is none.
size_t StringManager::Find(const std::string& name) const {
    return std::ranges::find(m_sections, name, &StringSection::Name) - m_sections.begin();
}

}  // namespace text
