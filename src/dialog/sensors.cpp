#include "dialog/sensors.h"

#include <algorithm>
#include <cctype>

#include "base/eqflags.h"
#include "base/paths.h"
#include "kovra/core/fileutils.h"
#include "kovra/core/string.h"
#include "kovra/measure/checks.h"
#include "kovra/measure/choices.h"
#include "wrapper/run/checks.h"
#include "wrapper/texts/texts.h"

namespace dialog {

namespace {

using enum gui::Dialog::UserEntryTypes;
using kovra::ACSensorParam;
using kovra::DCSensorParam;

std::string ToLower(std::string text) {
    std::ranges::transform(text, text.begin(), [](unsigned char c) { return c < 128 ? std::tolower(c) : c; });
    return text;
}

/// A word among the choices of a list, which some languages write without capitals.
std::string AsChoice(const std::string& word) {
    const std::string& other = text::Common.User;
    return other == ToLower(other) ? ToLower(word) : word;
}

}  // namespace

template <class Sensor, class Id, auto caption2str>
void SensorCommon<Sensor, Id, caption2str>::OnBegin() {
    const std::string error = m_library.Read();
    Base::OnBegin();
    if (!error.empty()) gui::ShowError(text::SensorDlg.ErrReadingSensorsList, {error});
}

template <class Sensor, class Id, auto caption2str>
void SensorCommon<Sensor, Id, caption2str>::AddSensitivity() {
    caption2str(Id::Sensitivity, m_caption);
    m_caption.AddStr(" [");
    wrapper::sensitivityunit2str(m_record.unit, m_caption);
    m_caption.AddStr("]");
    Row(Id::Sensitivity, m_record.sensitivity, wrapper::sensitivity2str)
        .Choices(pelta::menu::sensitivities)
        .Typed(SignedDecimal);
}

template <class Sensor, class Id, auto caption2str>
void SensorCommon<Sensor, Id, caption2str>::AddOthers() {
    constexpr bool isAc = std::is_same_v<Sensor, ACSensorParam>;

    if (m_record.unit.IsUser()) m_note.AddStr(text::Common.User);
    Row(Id::Unit, m_record.unit, wrapper::unit2str)
        .Choices(isAc ? pelta::menu::units_ac : pelta::menu::units_dc)
        .Typed(Text);

    const kovra::CommonSensorParam named(m_record);
    std::vector<std::string> names = {""};
    for (const auto& [name, sensor] : m_library.Get())
        names.push_back(name);
    wrapper::sensorname2str(m_record.name, m_record.flags, m_value);
    const bool isToSave = *named.name && !m_library.Holds(m_record);
    const std::string save = AsChoice(text::Func.Save);
    if (isAc && kovra::ExistsPath(base::paths::getLin(m_record.name))) {
        m_note.AddStr(text::SensorDlg.linearized);
        if (isToSave) wrapper::AddCommaSpace(m_note);
    }
    if (isToSave) m_note.AddStr(save + "…");  // a hint: the list of names offers to save this sensor
    auto row = Row(Id::Name, m_record.name, [](const std::string& name, text::formater& out) {
        return wrapper::sensorname2str(name.c_str(), kovra::SensorFlags::None, out);
    });
    row.Choices(names).Typed(Text);
    if (isToSave) row.Action(save, [this] { m_library.SaveSensor(m_record); });
    if (*named.name && m_library.Has(named.name))
        row.Action(AsChoice(text::Common.Delete), [this, named] { m_library.DeleteSensor(named.name); });

    if (!kovra::IsSensorAngleDefined(m_record.angle)) m_record.angle = FLT_MAX;
    Row(Id::Position, m_record.angle, wrapper::angle2str).Choices(pelta::menu::angles).Typed(SignedDecimal);
}

template <class Sensor, class Id, auto caption2str>
void SensorCommon<Sensor, Id, caption2str>::Choose(MenuItem& row, const SubmenuItem& choice) {
    Base::Choose(row, choice);
    if (Id{row.m_id} == Id::Name && m_library.LoadSensor(m_record, false)) EnterAll();
}

template <class Sensor, class Id, auto caption2str>
bool SensorCommon<Sensor, Id, caption2str>::Type(MenuItem& row, const SubmenuItem& choice,
                                                 const std::string& text) {
    switch (Id{row.m_id}) {
        case Id::Name:
            kovra::CopyUtf8(m_record.name, sizeof kovra::CommonSensorParam::name, text.c_str());
            if (m_library.LoadSensor(m_record, true)) EnterAll();
            return true;
        case Id::Unit:
            m_record.unit.SetUser(text.c_str());
            return true;
        default:
            return Base::Type(row, choice, text);
    }
}

template <class Sensor, class Id, auto caption2str>
bool SensorCommon<Sensor, Id, caption2str>::Check(Lines& errors) const {
    if constexpr (std::is_same_v<Sensor, ACSensorParam>)
        return wrapper::CheckAcSensor(m_record, errors);
    else
        return wrapper::CheckDcSensor(m_record, errors);
}

template <class Sensor, class Id, auto caption2str>
void SensorCommon<Sensor, Id, caption2str>::Repair() {
    if constexpr (std::is_same_v<Sensor, ACSensorParam>)
        pelta::RepairAcSensor(m_record);
    else
        pelta::RepairDcSensor(m_record);
}

/// Marks all settings as entered, so that all inputs get the whole sensor. Does nothing for a sensor that
/// Check refuses.
template <class Sensor, class Id, auto caption2str>
void SensorCommon<Sensor, Id, caption2str>::EnterAll() {
    Lines errors;
    if (!Check(errors)) return;
    base::EqFlags* flags = this->m_eqFlags;
    for (int id = 0; flags && id <= static_cast<int>(Id::Position); id++)
        if (flags->IsUsed(id)) flags->SetEntered(id);
}

void SensorAc::DoMenu() {
    Row(Id::Icp, m_record.icp, wrapper::onoff2str).Choices(pelta::menu::bools);
    AddSensitivity();
    AddOthers();
}

void SensorDc::DoMenu() {
    AddSensitivity();
    wrapper::dcparam2str(Id::Offset, m_caption);
    m_caption.AddStr(" [");
    wrapper::offsetunit2str(m_caption);
    m_caption.AddStr("]");
    Row(Id::Offset, m_record.offset, wrapper::sensitivity2str)
        .Choices(pelta::menu::offsets)
        .Typed(SignedDecimal);
    AddOthers();
}

}  // namespace dialog
