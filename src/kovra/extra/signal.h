#pragma once

#include <cfloat>
#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "kovra/core/unit.h"

// Sampled signals and what is derived from them. A signal keeps its samples in packets. A derived one is made
// by a transform (signaltransform.h) when somebody asks for a packet, and never before: a change of the
// source only marks what depends on it as invalid. Where the result would equal the source, the signal links
// to it and holds nothing of its own.
//
// Signals that depend on each other belong to one thread. They point at each other: delete them together.
namespace kovra {

class Signal;
class SignalPacket;

inline constexpr uint32_t packetIndexBordersMin = 1;
inline constexpr uint32_t packetIndexBordersMax = 2;

inline constexpr const char* labelFreq = "f";
inline constexpr const char* labelTime = "t";
inline constexpr const char* labelRe = "Re";
inline constexpr const char* labelIm = "Im";
inline constexpr const char* labelAmpl = "A";
inline constexpr const char* labelPhase = "P";
inline constexpr const char* labelCoh = "Coh";
inline constexpr const char* labelTimeIn = "Tin";
inline constexpr const char* labelTimeOut = "Tout";
inline constexpr const char* labelAmplIn = "Ain";
inline constexpr const char* labelAmplOut = "Aout";

/// The x axis: sample i lies at start + i * step.
struct SignalAbscissa {
    static const std::shared_ptr<SignalAbscissa> def;

    double start = 0;
    double step = 1;
    std::string label;
    Unit unit = Unit::no_unit;

    /// Whether the samples lie at the same places.
    bool operator==(const SignalAbscissa* other) const {
        return other && start == other->start && step == other->step;
    }
};

/// The y axis: a unit and how the values are to be read.
class SignalUnit {
public:
    virtual ~SignalUnit() = default;
    virtual const Unit& GetUnit() const { return Unit::no_unit; }
    virtual const Unit& GetInputUnit() const { return Unit::no_unit; }
    virtual const Unit& GetOutputUnit() const { return Unit::no_unit; }
    virtual ValueTypes GetValueType() const { return ValueTypes::Undefined; }
    virtual AxeMetrics GetAxeMetric() const { return AxeMetrics::Linear; }
    virtual double GetDbRef() const { return 1; }
    virtual FftOutput GetFftOutput() const { return FftOutput{}; }
    virtual bool operator==(const SignalUnit* other) const = 0;
};

class SignalUnitCommon final : public SignalUnit {
public:
    static const std::shared_ptr<SignalUnitCommon> none, deg;

    explicit SignalUnitCommon(const Unit& unit) : m_unit(unit) {}

    const Unit& GetUnit() const override { return m_unit; }
    bool operator==(const SignalUnit* other) const override;

private:
    Unit m_unit;
};

/// Amplitudes as a graph shows them.
class SignalUnitAmpl final : public SignalUnit {
public:
    SignalUnitAmpl(const Unit& unit, ValueTypes valueType, AxeMetrics axeMetric, double dbRef,
                   FftOutput fftOutput)
        : m_unit(unit),
          m_valueType(valueType),
          m_axeMetric(axeMetric),
          m_dbRef(dbRef),
          m_fftOutput(fftOutput) {}

    const Unit& GetUnit() const override { return m_unit; }
    ValueTypes GetValueType() const override { return m_valueType; }
    AxeMetrics GetAxeMetric() const override { return m_axeMetric; }
    double GetDbRef() const override { return m_dbRef; }
    FftOutput GetFftOutput() const override { return m_fftOutput; }
    bool operator==(const SignalUnit* other) const override;

private:
    Unit m_unit;
    ValueTypes m_valueType;
    AxeMetrics m_axeMetric;
    double m_dbRef;
    FftOutput m_fftOutput;
};

/// A frequency response: output quantity per input quantity.
class SignalUnitFrf final : public SignalUnit {
public:
    SignalUnitFrf(const Unit& input, const Unit& output, AxeMetrics axeMetric)
        : m_input(input), m_output(output), m_axeMetric(axeMetric) {}

    const Unit& GetUnit() const override { return m_output; }
    const Unit& GetInputUnit() const override { return m_input; }
    const Unit& GetOutputUnit() const override { return m_output; }
    AxeMetrics GetAxeMetric() const override { return m_axeMetric; }
    bool operator==(const SignalUnit* other) const override;

private:
    Unit m_input;
    Unit m_output;
    AxeMetrics m_axeMetric;
};

/// What is remembered about the samples of a packet; nothing in this base class.
class SignalCharacteristics {
public:
    static const std::shared_ptr<SignalCharacteristics> def;
    static std::shared_ptr<SignalCharacteristics> Create() {
        return std::make_shared<SignalCharacteristics>();
    }

    virtual ~SignalCharacteristics() = default;
    virtual std::shared_ptr<SignalCharacteristics> CreateSame() const { return Create(); }
    virtual void Invalidate() {}
    virtual void ResetMaxMax() {}
    virtual double GetMax() { return 0; }
    virtual double GetMaxMax() { return 0; }

protected:
    const SignalPacket* m_packet = nullptr;

private:
    friend SignalPacket;
};

/// The peak of a packet, and the largest peak that was computed since the last reset.
class SignalCharacteristicsCommon : public SignalCharacteristics {
public:
    static std::shared_ptr<SignalCharacteristicsCommon> Create() {
        return std::make_shared<SignalCharacteristicsCommon>();
    }
    static SignalCharacteristicsCommon& Retype(SignalCharacteristics& object) {
        return dynamic_cast<SignalCharacteristicsCommon&>(object);
    }

    std::shared_ptr<SignalCharacteristics> CreateSame() const override { return Create(); }
    void Invalidate() override { m_max = notComputed; }
    void ResetMaxMax() override { m_maxMax = notComputed; }
    double GetMax() override;
    double GetMaxMax() override;

private:
    static constexpr double notComputed = -DBL_MAX;

    double m_max = notComputed;
    double m_maxMax = notComputed;
};

/// Says that the packet holds a time waveform.
class SignalCharacteristicsTime : public SignalCharacteristicsCommon {
public:
    static std::shared_ptr<SignalCharacteristicsTime> Create() {
        return std::make_shared<SignalCharacteristicsTime>();
    }
    static SignalCharacteristicsTime& Retype(SignalCharacteristics& object) {
        return dynamic_cast<SignalCharacteristicsTime&>(object);
    }

    std::shared_ptr<SignalCharacteristics> CreateSame() const override { return Create(); }
};

/// Says that the packet holds amplitudes.
class SignalCharacteristicsAmpl : public SignalCharacteristicsCommon {
public:
    static std::shared_ptr<SignalCharacteristicsAmpl> Create() {
        return std::make_shared<SignalCharacteristicsAmpl>();
    }
    static SignalCharacteristicsAmpl& Retype(SignalCharacteristics& object) {
        return dynamic_cast<SignalCharacteristicsAmpl&>(object);
    }

    std::shared_ptr<SignalCharacteristics> CreateSame() const override { return Create(); }
};

class SignalPacket {
public:
    static const SignalPacket def;  // stands for every packet that does not exist

    SignalPacket(uint32_t index, std::shared_ptr<SignalCharacteristics> characteristics);
    SignalPacket(const SignalPacket&) = delete;
    SignalPacket& operator=(const SignalPacket&) = delete;

    uint32_t GetIndex() const { return m_index; }
    SignalCharacteristics& GetCharacteristics() const { return *m_characteristics; }
    void SetCharacteristics(std::shared_ptr<SignalCharacteristics> characteristics);

    std::vector<double> m_samples;

private:
    uint32_t m_index;
    std::shared_ptr<SignalCharacteristics> m_characteristics;
};

/// Makes the samples of one or two signals out of others. It knows which of its results are valid.
class SignalTransform {
public:
    virtual ~SignalTransform() = default;
    virtual void ValidateSetup() = 0;
    virtual void ValidateSamples(uint32_t index) = 0;

    bool IsInvalidSetup() const { return !m_setupValid; }
    bool IsInvalidSamples(uint32_t index) const;
    bool IsInvalidAllSamples() const;
    void Invalidate();
    void InvalidateAllSamples() { m_samplesValid.clear(); }
    void InvalidateSamples(uint32_t index) { m_samplesValid[index] = false; }
    void ForceValid(uint32_t index);

protected:
    bool m_setupValid = false;
    std::map<uint32_t, bool> m_samplesValid;

private:
    friend Signal;
    std::vector<Signal*> m_outputs;
};

class Signal {
public:
    /// A source, or with a transform a signal that the transform fills.
    Signal(const std::string& label, std::shared_ptr<SignalCharacteristics> characteristics,
           SignalTransform* transform = nullptr);

    /// Derived signals, which are like `source` until the transform says otherwise. A change of `second`
    /// makes them invalid, too.
    Signal(Signal& source, SignalTransform* transform);
    Signal(Signal& source, Signal& second, SignalTransform* transform);

    Signal(const Signal&) = delete;
    Signal& operator=(const Signal&) = delete;

    void AddDependency(Signal* dependant) { m_dependants.push_back(dependant); }
    void AddDependency(Signal* first, Signal* second);

    const std::string& GetLabel() const { return End(*this, &Signal::m_sameLabel).m_label; }
    const SignalUnit& GetUnit() const { return *End(*this, &Signal::m_sameUnit).m_unit; }
    const SignalAbscissa& GetAbscissa() const { return *End(*this, &Signal::m_sameAbscissa).m_abscissa; }
    const std::vector<double>& GetSamples(uint32_t index) const;
    const double* GetFront(uint32_t index) const;  // null when there are no samples
    SignalCharacteristics& GetCharacteristics(uint32_t index);

    /// The signal's own packet, whatever it links to. The form that is not constant creates a missing one.
    const SignalPacket& GetPacket(uint32_t index) const;
    SignalPacket& GetPacket(uint32_t index);

    // These bring units and links up to date, and the samples of one packet.
    Signal& ValidateSetup();
    Signal& ValidateSamples(uint32_t index);
    const std::vector<double>& GetValidatedSamples(uint32_t index);
    Signal& ForceValid(uint32_t index);  // lets the packet count as valid, as it is

    void SetLabel(const std::string& label);
    void SetUnit(std::shared_ptr<SignalUnit> unit);
    void SetAbscissa(std::shared_ptr<SignalAbscissa> abscissa);
    void SetSameLabel(Signal* signal) { m_sameLabel = signal; }
    void SetSameUnit(Signal* signal);
    void SetSameAbscissa(Signal* signal);
    void SetSameSamples(Signal* signal);
    void SetSameAll(Signal* signal);

    /// Stops reading another signal's samples. With null the packets get characteristics of the same class as
    /// the other signal's.
    void SetOwnSamples(std::shared_ptr<SignalCharacteristics> characteristics);
    bool HasOwnSamples() const { return !m_sameSamples || m_sameSamples == this; }

    // Mark the signal, and all that depends on it, as invalid.
    void Invalidate();
    void InvalidateAllSamples();
    void InvalidateSamples(uint32_t index);
    void ResetMaxMax();  // GetMaxMax begins anew, also in all that depends on the signal

    std::vector<double>& GetSamplesForTransform(uint32_t index);

    // For callers that are not the transform. What they write into a packet counts as valid.
    std::vector<double>& GetSamplesForEdit(uint32_t index);
    double* GetFrontForEdit(uint32_t length, uint32_t index);
    void Zeroes(uint32_t length, uint32_t index);

private:
    /// The signals that become invalid together with this one: all that its transform makes.
    std::vector<Signal*> Outputs() { return m_transform ? m_transform->m_outputs : std::vector{this}; }
    void Spread(void (Signal::*invalidate)());

    /// Where a chain of links ends.
    template <class S>
    static S& End(S& start, Signal* Signal::*link) {
        S* signal = &start;
        while (signal->*link && signal->*link != signal)
            signal = signal->*link;
        return *signal;
    }

    std::string m_label;
    std::shared_ptr<SignalUnit> m_unit = SignalUnitCommon::none;
    std::shared_ptr<SignalAbscissa> m_abscissa = SignalAbscissa::def;
    std::map<uint32_t, std::shared_ptr<SignalPacket>> m_packets;

    // The signals whose properties this one has, null for its own.
    Signal* m_sameLabel = nullptr;
    Signal* m_sameSamples = nullptr;
    Signal* m_sameUnit = nullptr;
    Signal* m_sameAbscissa = nullptr;

    SignalTransform* m_transform = nullptr;
    std::vector<Signal*> m_dependants;
};

}  // namespace kovra
