#pragma once

#include "kovra/measure/datacelltypeparam.h"

/// Measurement definitions in a line: overall({.stat_channel = 1}).
namespace definitions {

template <class Record>
struct Kind {
    kovra::DataType type;
    Record kovra::DataCellTypeParam::*record;

    kovra::DataCellTypeParam operator()(const Record& record) const {
        kovra::DataCellTypeParam definition;
        definition.type = type;
        definition.*(this->record) = record;
        return definition;
    }
};

using kovra::DataType;
using P = kovra::DataCellTypeParam;

inline constexpr Kind<kovra::StatParam> overall = {DataType::Stat, &P::stat};
inline constexpr Kind<kovra::TimeParam> waveform = {DataType::Time, &P::time};
inline constexpr Kind<kovra::OrbitParam> orbit = {DataType::Orbit, &P::orbit};
inline constexpr Kind<kovra::SpecParam> spectrum = {DataType::Spec, &P::spec};
inline constexpr Kind<kovra::SpeedParam> speeds = {DataType::Speed, &P::speed};
inline constexpr Kind<kovra::DornParam> dorn = {DataType::Dorn, &P::dorn};
inline constexpr Kind<kovra::OrdaParam> orders = {DataType::Orda, &P::orda};
inline constexpr Kind<kovra::ApsParam> vector = {DataType::Aps, &P::aps};
inline constexpr Kind<kovra::EnvStatParam> envelopeOverall = {DataType::EnvStat, &P::estat};
inline constexpr Kind<kovra::EnvSpecParam> envelopeSpectrum = {DataType::EnvSpec, &P::espec};
inline constexpr Kind<kovra::EnvTimeParam> envelopeWaveform = {DataType::EnvTime, &P::etime};
inline constexpr Kind<kovra::DcParam> dc = {DataType::Dc, &P::dc};
inline constexpr Kind<kovra::GapsParam> centreLine = {DataType::Gaps, &P::gaps};
inline constexpr Kind<kovra::SmaxParam> smax = {DataType::Smax, &P::smax};
inline constexpr Kind<kovra::VeskoParam> diagnosis = {DataType::Vesko, &P::vesko};
inline constexpr Kind<kovra::PhaseShiftParam> phaseShift = {DataType::PhaseShift, &P::pshift};
inline constexpr Kind<kovra::NoParam> temperature = {DataType::IrTemperature, &P::none};
inline constexpr Kind<kovra::NoParam> ultrasoundLevel = {DataType::Ultrasound, &P::none};
inline constexpr Kind<kovra::RecordParam> recording = {DataType::Record, &P::record};

}  // namespace definitions
