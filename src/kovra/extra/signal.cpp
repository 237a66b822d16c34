#include "kovra/extra/signal.h"

#include <algorithm>
#include <utility>

#include "kovra/extra/signalmath.h"

namespace kovra {

const std::shared_ptr<SignalAbscissa> SignalAbscissa::def = std::make_shared<SignalAbscissa>();
const std::shared_ptr<SignalUnitCommon> SignalUnitCommon::none =
    std::make_shared<SignalUnitCommon>(Unit::no_unit);
const std::shared_ptr<SignalUnitCommon> SignalUnitCommon::deg = std::make_shared<SignalUnitCommon>(Unit::deg);
const std::shared_ptr<SignalCharacteristics> SignalCharacteristics::def = Create();
const SignalPacket SignalPacket::def(0, SignalCharacteristics::def);

bool SignalUnitCommon::operator==(const SignalUnit* other) const {
    const auto* o = dynamic_cast<const SignalUnitCommon*>(other);
    return o && m_unit == o->m_unit;
}

bool SignalUnitAmpl::operator==(const SignalUnit* other) const {
    const auto* o = dynamic_cast<const SignalUnitAmpl*>(other);
    return o && m_unit == o->m_unit && m_valueType == o->m_valueType && m_axeMetric == o->m_axeMetric &&
           m_dbRef == o->m_dbRef && m_fftOutput == o->m_fftOutput;
}

bool SignalUnitFrf::operator==(const SignalUnit* other) const {
    const auto* o = dynamic_cast<const SignalUnitFrf*>(other);
    return o && m_input == o->m_input && m_output == o->m_output && m_axeMetric == o->m_axeMetric;
}

double SignalCharacteristicsCommon::GetMax() {
    if (m_max == notComputed) {
        AbsMax(m_packet->m_samples, m_max);
        m_maxMax = std::max(m_maxMax, m_max);
    }
    return m_max;
}

double SignalCharacteristicsCommon::GetMaxMax() {
    GetMax();
    return m_maxMax;
}

SignalPacket::SignalPacket(uint32_t index, std::shared_ptr<SignalCharacteristics> characteristics)
    : m_index(index) {
    SetCharacteristics(std::move(characteristics));
}

void SignalPacket::SetCharacteristics(std::shared_ptr<SignalCharacteristics> characteristics) {
    m_characteristics = std::move(characteristics);
    m_characteristics->m_packet = this;
}

bool SignalTransform::IsInvalidSamples(uint32_t index) const {
    const auto found = m_samplesValid.find(index);
    return found == m_samplesValid.end() || !found->second;
}

bool SignalTransform::IsInvalidAllSamples() const {
    return std::none_of(m_samplesValid.begin(), m_samplesValid.end(),
                        [](const auto& packet) { return packet.second; });
}

void SignalTransform::Invalidate() {
    m_setupValid = false;
    m_samplesValid.clear();
}

void SignalTransform::ForceValid(uint32_t index) {
    m_setupValid = true;
    m_samplesValid[index] = true;
}

Signal::Signal(const std::string& label, std::shared_ptr<SignalCharacteristics> characteristics,
               SignalTransform* transform)
    : m_label(label), m_transform(transform) {
    if (transform) transform->m_outputs.push_back(this);
    m_packets[0] = std::make_shared<SignalPacket>(0, std::move(characteristics));
}

Signal::Signal(Signal& source, SignalTransform* transform)
    : m_sameLabel(&source),
      m_sameSamples(&source),
      m_sameUnit(&source),
      m_sameAbscissa(&source),
      m_transform(transform) {
    if (transform) transform->m_outputs.push_back(this);
    source.AddDependency(this);
}

Signal::Signal(Signal& source, Signal& second, SignalTransform* transform) : Signal(source, transform) {
    second.AddDependency(this);
}

void Signal::AddDependency(Signal* first, Signal* second) {
    AddDependency(first);
    AddDependency(second);
}

const std::vector<double>& Signal::GetSamples(uint32_t index) const {
    return End(*this, &Signal::m_sameSamples).GetPacket(index).m_samples;
}

const double* Signal::GetFront(uint32_t index) const {
    const std::vector<double>& samples = GetSamples(index);
    return samples.empty() ? nullptr : samples.data();
}

SignalCharacteristics& Signal::GetCharacteristics(uint32_t index) {
    return End(*this, &Signal::m_sameSamples).GetPacket(index).GetCharacteristics();
}

const SignalPacket& Signal::GetPacket(uint32_t index) const {
    const auto found = m_packets.find(index);
    return found == m_packets.end() ? SignalPacket::def : *found->second;
}

SignalPacket& Signal::GetPacket(uint32_t index) {
    std::shared_ptr<SignalPacket>& packet = m_packets[index];
    if (!packet) {
        const auto first = m_packets.find(0);
        packet = std::make_shared<SignalPacket>(index, index != 0 && first != m_packets.end()
                                                           ? first->second->GetCharacteristics().CreateSame()
                                                           : SignalCharacteristics::def);
    }
    return *packet;
}

Signal& Signal::ValidateSetup() {
    if (m_transform) m_transform->ValidateSetup();
    return *this;
}

Signal& Signal::ValidateSamples(uint32_t index) {
    ValidateSetup();
    if (m_transform) m_transform->ValidateSamples(index);
    return *this;
}

const std::vector<double>& Signal::GetValidatedSamples(uint32_t index) {
    return ValidateSamples(index).GetSamples(index);
}

Signal& Signal::ForceValid(uint32_t index) {
    if (m_transform) m_transform->ForceValid(index);
    return *this;
}

void Signal::SetLabel(const std::string& label) {
    m_sameLabel = nullptr;
    m_label = label;
}

void Signal::SetUnit(std::shared_ptr<SignalUnit> unit) {
    if (!m_sameUnit && *m_unit == unit.get()) return;
    m_unit = std::move(unit);
    m_sameUnit = nullptr;
    Invalidate();
    ResetMaxMax();
}

void Signal::SetSameUnit(Signal* signal) {
    if (m_sameUnit == signal) return;
    m_sameUnit = signal;
    Invalidate();
    ResetMaxMax();
}

void Signal::SetAbscissa(std::shared_ptr<SignalAbscissa> abscissa) {
    if (!m_sameAbscissa && *m_abscissa == abscissa.get()) return;
    m_abscissa = std::move(abscissa);
    m_sameAbscissa = nullptr;
    Invalidate();
}

void Signal::SetSameAbscissa(Signal* signal) {
    if (m_sameAbscissa == signal) return;
    m_sameAbscissa = signal;
    Invalidate();
}

void Signal::SetSameSamples(Signal* signal) {
    if (m_sameSamples == signal) return;
    m_sameSamples = signal;
    InvalidateAllSamples();
}

void Signal::SetSameAll(Signal* signal) {
    SetSameLabel(signal);
    SetSameSamples(signal);
    SetSameUnit(signal);
    SetSameAbscissa(signal);
}

void Signal::SetOwnSamples(std::shared_ptr<SignalCharacteristics> characteristics) {
    if (HasOwnSamples()) return;
    if (!characteristics) characteristics = GetCharacteristics(0).CreateSame();
    for (auto& [index, packet] : m_packets) {
        if (index != 0) packet->SetCharacteristics(characteristics->CreateSame());
    }
    GetPacket(0).SetCharacteristics(std::move(characteristics));
    m_sameSamples = nullptr;
    InvalidateAllSamples();
}

void Signal::Spread(void (Signal::*invalidate)()) {
    for (Signal* output : Outputs()) {
        for (Signal* dependant : output->m_dependants)
            (dependant->*invalidate)();
        for (auto& [index, packet] : output->m_packets)
            packet->GetCharacteristics().Invalidate();
    }
}

// A signal that is invalid already has told its dependants: they are not told again.

void Signal::Invalidate() {
    if (m_transform) {
        if (m_transform->IsInvalidSetup()) return;
        m_transform->Invalidate();
    }
    Spread(&Signal::Invalidate);
}

void Signal::InvalidateAllSamples() {
    if (m_transform) {
        if (m_transform->IsInvalidAllSamples()) return;
        m_transform->InvalidateAllSamples();
    }
    Spread(&Signal::InvalidateAllSamples);
}

void Signal::InvalidateSamples(uint32_t index) {
    if (m_transform) {
        if (m_transform->IsInvalidSamples(index)) return;
        m_transform->InvalidateSamples(index);
    }
    for (Signal* output : Outputs()) {
        for (Signal* dependant : output->m_dependants)
            dependant->InvalidateSamples(index);
        std::as_const(*output).GetPacket(index).GetCharacteristics().Invalidate();
    }
}

void Signal::ResetMaxMax() {
    for (auto& [index, packet] : m_packets)
        packet->GetCharacteristics().ResetMaxMax();
    for (Signal* dependant : m_dependants)
        dependant->ResetMaxMax();
}

std::vector<double>& Signal::GetSamplesForTransform(uint32_t index) {
    m_sameSamples = nullptr;
    SignalPacket& packet = GetPacket(index);
    packet.GetCharacteristics().Invalidate();
    return packet.m_samples;
}

std::vector<double>& Signal::GetSamplesForEdit(uint32_t index) {
    ValidateSetup();
    SetOwnSamples(nullptr);
    InvalidateSamples(index);
    ForceValid(index);
    return GetSamplesForTransform(index);
}

double* Signal::GetFrontForEdit(uint32_t length, uint32_t index) {
    std::vector<double>& samples = GetSamplesForEdit(index);
    samples.resize(length);
    return samples.data();
}

void Signal::Zeroes(uint32_t length, uint32_t index) {
    GetSamplesForEdit(index).assign(length, 0);
}

}  // namespace kovra
