#pragma once

#include "kovra/extra/signal.h"

// The transforms between signals. Each owns its outputs and makes them when they are asked for; where it has
// nothing to change, they link to the input.
namespace kovra {

/// Shows one signal in another unit. A unit that is not related to the input's leaves the values as they are.
class TransformUnit : public SignalTransform {
public:
    explicit TransformUnit(Signal& input) : m_input(&input), m_output(input, this) {}

    void Set(std::shared_ptr<SignalUnit> unit) { m_output.SetUnit(std::move(unit)); }
    Signal& Output() { return m_output; }
    const Signal& Output() const { return m_output; }

    void ValidateSetup() override;
    void ValidateSamples(uint32_t index) override;
    virtual int32_t GetNumIntegrations() { return 0; }
    virtual bool GetInvert() { return false; }

protected:
    virtual bool IsUselessTransform() const = 0;
    virtual void Reset() = 0;
    virtual bool OnValidateUnit(const SignalUnit& in, const SignalUnit& out) = 0;
    virtual void OnValidateSamples(uint32_t index) = 0;

    /// The characteristics of the output's packets; null for the same class as the input's.
    virtual std::shared_ptr<SignalCharacteristics> CreateCharacteristics() const { return nullptr; }

    Signal* m_input;
    Signal m_output;
};

/// Shows a signal in another unit by a factor and an offset.
class TransformViewUnit final : public TransformUnit {
public:
    using TransformUnit::TransformUnit;

protected:
    bool IsUselessTransform() const override { return m_factor == 1 && m_offset == 0; }
    void Reset() override;
    bool OnValidateUnit(const SignalUnit& in, const SignalUnit& out) override;
    void OnValidateSamples(uint32_t index) override;

private:
    double m_factor = 1;
    double m_offset = 0;
};

/// Shows the amplitudes of a spectrum in another unit, and integrates them where needed: from acceleration
/// to velocity, for example.
class TransformAmplViewUnit final : public TransformUnit {
public:
    using TransformUnit::TransformUnit;

    int32_t GetNumIntegrations() override;

protected:
    bool IsUselessTransform() const override {
        return m_factor == 1 && m_offset == 0 && m_numIntegrations == 0;
    }
    void Reset() override;
    bool OnValidateUnit(const SignalUnit& in, const SignalUnit& out) override;
    void OnValidateSamples(uint32_t index) override;

private:
    double m_factor = 1;
    double m_offset = 0;
    int32_t m_numIntegrations = 0;
};

/// The amplitudes of a frequency response. It can be turned over: motion per force into force per motion.
class TransformFrfViewUnit final : public TransformUnit {
public:
    using TransformUnit::TransformUnit;

    int32_t GetNumIntegrations() override;
    bool GetInvert() override;

protected:
    bool IsUselessTransform() const override { return m_factor == 1 && m_numIntegrations == 0 && !m_invert; }
    void Reset() override;
    bool OnValidateUnit(const SignalUnit& in, const SignalUnit& out) override;
    void OnValidateSamples(uint32_t index) override;

private:
    double m_factor = 1;
    int32_t m_numIntegrations = 0;
    bool m_invert = false;
};

/// RMS amplitudes as the chosen detector shows them, in decibels if wanted.
class TransformAmplDisplayUnit final : public TransformUnit {
public:
    using TransformUnit::TransformUnit;

    double TransformSample(double x) const;

protected:
    bool IsUselessTransform() const override { return m_factor == 1 && !m_decibel; }
    void Reset() override;
    bool OnValidateUnit(const SignalUnit& in, const SignalUnit& out) override;
    void OnValidateSamples(uint32_t index) override;
    std::shared_ptr<SignalCharacteristics> CreateCharacteristics() const override;

private:
    class SignalCharacteristicsAmplInDisplayUnit;

    double m_factor = 1;
    bool m_decibel = false;
};

/// The phase that belongs to the amplitude which a unit transform shows.
class TransformPhaseViewUnit final : public SignalTransform {
public:
    TransformPhaseViewUnit(Signal& phase, TransformUnit& unit);

    /// Gives 0 to 360 degrees in place of -180 to 180.
    void Set(bool fullCircle) { Change(m_fullCircle, fullCircle); }
    /// With `positive` each integration adds 90 degrees, else it takes them away.
    void SetSignalProperties(bool positive) { Change(m_positive, positive); }
    Signal& Output() { return m_output; }
    const Signal& Output() const { return m_output; }

    void ValidateSetup() override;
    void ValidateSamples(uint32_t index) override;

private:
    void Change(bool& flag, bool value);

    Signal* m_input;
    Signal m_output;
    TransformUnit* m_unit;
    double m_offset = 0;
    bool m_invert = false;
    bool m_fullCircle = false;
    bool m_positive = false;
};

/// Amplitude and phase in degrees to real and imaginary part.
class TransformRealImag final : public SignalTransform {
public:
    TransformRealImag(Signal& ampl, Signal& phase);

    Signal& OutputReal() { return m_real; }
    const Signal& OutputReal() const { return m_real; }
    Signal& OutputImag() { return m_imag; }
    const Signal& OutputImag() const { return m_imag; }

    void ValidateSetup() override;
    void ValidateSamples(uint32_t index) override;

private:
    Signal* m_inputAmpl;
    Signal* m_inputPhase;
    Signal m_real;
    Signal m_imag;
    std::vector<double> m_radians;
};

/// Real and imaginary part to amplitude and phase in degrees.
class TransformAmplPhase final : public SignalTransform {
public:
    TransformAmplPhase(Signal& re, Signal& im);

    Signal& OutputAmpl() { return m_ampl; }
    const Signal& OutputAmpl() const { return m_ampl; }
    Signal& OutputPhase() { return m_phase; }
    const Signal& OutputPhase() const { return m_phase; }

    void ValidateSetup() override;
    void ValidateSamples(uint32_t index) override;

private:
    Signal* m_inputReal;
    Signal* m_inputImag;
    Signal m_ampl;
    Signal m_phase;
};

/// Exchanges two signals as long as a unit transform inverts a frequency response.
class TransformSwapSignals final : public SignalTransform {
public:
    TransformSwapSignals(Signal& first, Signal& second, TransformUnit& unit);

    Signal& Output1() { return m_output1; }
    const Signal& Output1() const { return m_output1; }
    Signal& Output2() { return m_output2; }
    const Signal& Output2() const { return m_output2; }

    void ValidateSetup() override;
    void ValidateSamples(uint32_t index) override;

private:
    Signal* m_input1;
    Signal* m_input2;
    Signal m_output1;
    Signal m_output2;
    TransformUnit* m_unit;
};

}  // namespace kovra
