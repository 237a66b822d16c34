#pragma once

#include "dialog/sensorlibrary.h"
#include "dialog/settings.h"
#include "kovra/measure/sensors.h"
#include "wrapper/texts/captions.h"

namespace dialog {

/// What the dialogs for the sensors of AC and DC inputs share. Each edits the sensor of one input or, when
/// the opener sets m_eqFlags, of all inputs of its kind at once. The user can keep sensors under their names,
/// and choose them again by name.
template <class Sensor, class SettingId, auto caption2str>
class SensorCommon : public Settings<Sensor, caption2str> {
protected:
    using Base = Settings<Sensor, caption2str>;
    using Base::Base, Base::Row, Base::m_record, Base::m_caption, Base::m_value, Base::m_note;
    using typename Base::Lines, typename Base::MenuItem, typename Base::SubmenuItem;
    using Id = SettingId;

    void OnBegin() override;
    void AddSensitivity();
    void AddOthers();  // unit, name and position

private:
    void Choose(MenuItem& row, const SubmenuItem& choice) override;
    bool Type(MenuItem& row, const SubmenuItem& choice, const std::string& text) override;
    bool Check(Lines& errors) const override;
    void Repair() override;
    void EnterAll();

    SensorLibrary m_library;
};

class SensorAc : public SensorCommon<kovra::ACSensorParam, pelta::ParamsAc, wrapper::acparam2str> {
public:
    using SensorCommon::SensorCommon;

private:
    void DoMenu() override;
};

class SensorDc : public SensorCommon<kovra::DCSensorParam, pelta::ParamsDc, wrapper::dcparam2str> {
public:
    using SensorCommon::SensorCommon;

private:
    void DoMenu() override;
};

}  // namespace dialog
