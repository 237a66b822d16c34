#include "kovra/extra/signaltransform.h"

#include <cmath>
#include <numbers>

#include "kovra/extra/signalmath.h"

namespace kovra {

void TransformUnit::ValidateSetup() {
    if (m_setupValid) return;
    const SignalUnit& in = m_input->ValidateSetup().GetUnit();
    const SignalUnit& out = m_output.GetUnit();
    if (in == &out || !OnValidateUnit(in, out) || IsUselessTransform()) {
        m_output.SetSameSamples(m_input);
        Reset();
    } else {
        m_output.SetOwnSamples(CreateCharacteristics());
    }
    m_setupValid = true;
}

void TransformUnit::ValidateSamples(uint32_t index) {
    if (!IsInvalidSamples(index)) return;
    m_input->ValidateSamples(index);
    if (m_output.HasOwnSamples()) OnValidateSamples(index);
    m_samplesValid[index] = true;
}

void TransformViewUnit::Reset() {
    m_factor = 1;
    m_offset = 0;
}

bool TransformViewUnit::OnValidateUnit(const SignalUnit& in, const SignalUnit& out) {
    return Unit::GetRelation(&in.GetUnit(), &out.GetUnit(), m_factor, m_offset);
}

void TransformViewUnit::OnValidateSamples(uint32_t index) {
    MulKAddQ(m_input->GetSamples(index), m_factor, m_offset, m_output.GetSamplesForTransform(index));
}

int32_t TransformAmplViewUnit::GetNumIntegrations() {
    ValidateSetup();
    return m_numIntegrations;
}

void TransformAmplViewUnit::Reset() {
    m_factor = 1;
    m_offset = 0;
    m_numIntegrations = 0;
}

bool TransformAmplViewUnit::OnValidateUnit(const SignalUnit& in, const SignalUnit& out) {
    return Unit::GetRelation(&in.GetUnit(), &out.GetUnit(), m_factor, m_offset, m_numIntegrations);
}

void TransformAmplViewUnit::OnValidateSamples(uint32_t index) {
    std::vector<double>& samples = m_output.GetSamplesForTransform(index);
    MulKAddQ(m_input->GetSamples(index), m_factor, m_offset, samples);
    IntegrateAmplitude_I(samples, m_output.GetAbscissa(), m_numIntegrations);
}

int32_t TransformFrfViewUnit::GetNumIntegrations() {
    ValidateSetup();
    return m_numIntegrations;
}

bool TransformFrfViewUnit::GetInvert() {
    ValidateSetup();
    return m_invert;
}

void TransformFrfViewUnit::Reset() {
    m_factor = 1;
    m_numIntegrations = 0;
    m_invert = false;
}

bool TransformFrfViewUnit::OnValidateUnit(const SignalUnit& in, const SignalUnit& out) {
    const auto areForces = [](const Unit& a, const Unit& b) {
        return a.GetUnitType() == UnitTypeIdEnum::Force && b.GetUnitType() == UnitTypeIdEnum::Force;
    };
    m_invert = areForces(in.GetInputUnit(), out.GetOutputUnit()) ||
               areForces(in.GetOutputUnit(), out.GetInputUnit());
    const Unit& denominator = m_invert ? out.GetOutputUnit() : out.GetInputUnit();
    const Unit& numerator = m_invert ? out.GetInputUnit() : out.GetOutputUnit();

    double kDenominator, kNumerator, q;
    int nDenominator, nNumerator;
    const bool related = Unit::GetRelation(&in.GetInputUnit(), &denominator, kDenominator, q, nDenominator) &
                         Unit::GetRelation(&in.GetOutputUnit(), &numerator, kNumerator, q, nNumerator);
    m_factor = kNumerator / kDenominator;
    m_numIntegrations = nNumerator - nDenominator;
    return related;
}

void TransformFrfViewUnit::OnValidateSamples(uint32_t index) {
    std::vector<double>& samples = m_output.GetSamplesForTransform(index);
    MulC(m_input->GetSamples(index), m_factor, samples);
    IntegrateAmplitude_I(samples, m_output.GetAbscissa(), m_numIntegrations);
    if (m_invert) InvertAmlitude_I(samples);
}

/// Converts the peaks of the input, which are known already, and doesn't search the output for them.
class TransformAmplDisplayUnit::SignalCharacteristicsAmplInDisplayUnit final
    : public SignalCharacteristicsAmpl {
public:
    explicit SignalCharacteristicsAmplInDisplayUnit(const TransformAmplDisplayUnit& transform)
        : m_transform(transform) {}

    std::shared_ptr<SignalCharacteristics> CreateSame() const override {
        return m_transform.CreateCharacteristics();
    }
    double GetMax() override { return m_transform.TransformSample(Input().GetMax()); }
    double GetMaxMax() override { return m_transform.TransformSample(Input().GetMaxMax()); }

private:
    SignalCharacteristics& Input() const {
        return Retype(m_transform.m_input->GetCharacteristics(m_packet->GetIndex()));
    }

    const TransformAmplDisplayUnit& m_transform;
};

double TransformAmplDisplayUnit::TransformSample(double x) const {
    return m_decibel ? Decibel(x * m_factor) : x * m_factor;
}

void TransformAmplDisplayUnit::Reset() {
    m_factor = 1;
    m_decibel = false;
}

bool TransformAmplDisplayUnit::OnValidateUnit(const SignalUnit&, const SignalUnit& out) {
    m_factor = GetValueTypeCoef(ValueTypes::Rms, out.GetValueType());
    m_decibel = out.GetAxeMetric() == AxeMetrics::Db;
    if (m_decibel) m_factor /= out.GetDbRef();
    return true;
}

void TransformAmplDisplayUnit::OnValidateSamples(uint32_t index) {
    std::vector<double>& samples = m_output.GetSamplesForTransform(index);
    MulC(m_input->GetSamples(index), m_factor, samples);
    if (m_decibel) Decibel_I(samples);
}

std::shared_ptr<SignalCharacteristics> TransformAmplDisplayUnit::CreateCharacteristics() const {
    return std::make_shared<SignalCharacteristicsAmplInDisplayUnit>(*this);
}

TransformPhaseViewUnit::TransformPhaseViewUnit(Signal& phase, TransformUnit& unit)
    : m_input(&phase), m_output(phase, this), m_unit(&unit) {
    unit.Output().AddDependency(&m_output);
}

void TransformPhaseViewUnit::Change(bool& flag, bool value) {
    if (flag == value) return;
    flag = value;
    m_output.Invalidate();
}

void TransformPhaseViewUnit::ValidateSetup() {
    if (m_setupValid) return;
    const int32_t n = m_unit->GetNumIntegrations();
    m_invert = m_unit->GetInvert();
    m_offset = n < -2 || n > 2 ? 0 : m_positive ? 90 * n : -90 * n;
    if (n != 0 || m_invert || m_fullCircle)
        m_output.SetOwnSamples(nullptr);
    else
        m_output.SetSameAll(m_input);
    m_setupValid = true;
}

void TransformPhaseViewUnit::ValidateSamples(uint32_t index) {
    if (!IsInvalidSamples(index)) return;
    m_input->ValidateSamples(index);
    if (m_output.HasOwnSamples()) {
        std::vector<double>& samples = m_output.GetSamplesForTransform(index);
        samples = m_input->GetSamples(index);
        for (double& degrees : samples) {
            if (IsUndefinedValue(degrees)) continue;
            degrees = ValidatePhase(m_invert ? -(degrees + m_offset) : degrees + m_offset);
            if (m_fullCircle && degrees < 0) degrees += 360;
        }
    }
    m_samplesValid[index] = true;
}

TransformRealImag::TransformRealImag(Signal& ampl, Signal& phase)
    : m_inputAmpl(&ampl), m_inputPhase(&phase), m_real(ampl, phase, this), m_imag(ampl, phase, this) {
    m_real.SetLabel(labelRe);
    m_imag.SetLabel(labelIm);
    m_real.SetOwnSamples(SignalCharacteristicsCommon::Create());
    m_imag.SetOwnSamples(SignalCharacteristicsCommon::Create());
}

void TransformRealImag::ValidateSetup() {
    if (m_setupValid) return;
    m_inputAmpl->ValidateSetup();
    m_inputPhase->ValidateSetup();
    m_setupValid = true;
}

void TransformRealImag::ValidateSamples(uint32_t index) {
    if (!IsInvalidSamples(index)) return;
    MulC(m_inputPhase->GetValidatedSamples(index), std::numbers::pi / 180, m_radians);
    RealImag(m_inputAmpl->GetValidatedSamples(index), m_radians, m_real.GetSamplesForTransform(index),
             m_imag.GetSamplesForTransform(index));
    m_samplesValid[index] = true;
}

TransformAmplPhase::TransformAmplPhase(Signal& re, Signal& im)
    : m_inputReal(&re), m_inputImag(&im), m_ampl(re, im, this), m_phase(re, im, this) {
    m_ampl.SetLabel(labelAmpl);
    m_phase.SetLabel(labelPhase);
    m_phase.SetUnit(SignalUnitCommon::deg);
    m_ampl.SetOwnSamples(SignalCharacteristicsAmpl::Create());
    m_phase.SetOwnSamples(SignalCharacteristicsCommon::Create());
}

void TransformAmplPhase::ValidateSetup() {
    if (m_setupValid) return;
    m_inputReal->ValidateSetup();
    m_inputImag->ValidateSetup();
    m_setupValid = true;
}

void TransformAmplPhase::ValidateSamples(uint32_t index) {
    if (!IsInvalidSamples(index)) return;
    const std::vector<double>& re = m_inputReal->GetValidatedSamples(index);
    const std::vector<double>& im = m_inputImag->GetValidatedSamples(index);
    Ampl(re, im, m_ampl.GetSamplesForTransform(index));
    PhaseDeg(re, im, m_phase.GetSamplesForTransform(index));
    m_samplesValid[index] = true;
}

TransformSwapSignals::TransformSwapSignals(Signal& first, Signal& second, TransformUnit& unit)
    : m_input1(&first),
      m_input2(&second),
      m_output1(first, second, this),
      m_output2(second, first, this),
      m_unit(&unit) {
    unit.Output().AddDependency(&m_output1, &m_output2);
}

void TransformSwapSignals::ValidateSetup() {
    if (m_setupValid) return;
    const bool swap = m_unit->GetInvert();
    m_output1.SetSameAll(&(swap ? m_input2 : m_input1)->ValidateSetup());
    m_output2.SetSameAll(&(swap ? m_input1 : m_input2)->ValidateSetup());
    m_setupValid = true;
}

void TransformSwapSignals::ValidateSamples(uint32_t index) {
    if (!IsInvalidSamples(index)) return;
    m_input1->ValidateSamples(index);
    m_input2->ValidateSamples(index);
    m_samplesValid[index] = true;
}

}  // namespace kovra
