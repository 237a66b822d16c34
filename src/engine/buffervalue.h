#pragma once

#include <memory>

#include "engine/buffer.h"
#include "engine/trigger.h"
#include "kovra/measure/enums.h"
#include "mathm/avg.h"

namespace engine {

/// The base of the buffers that average a value which each frame brings along.
class BufferValue : public Buffer {
public:
    struct Params {
        const PinTrig* trig = nullptr;
        int ch = 0;  // DC channel
        Series series;
        kovra::StatAveragingTypes averaging = kovra::StatAveragingTypes::Linear;
        float coef = 1;  // into the unit of the result: offset + coef * value
        float offset = 0;

        bool operator==(const Params&) const = default;
    };
    bool Set(const Params& params);
    bool IsEq(const Params& params) const { return m_params == params; }

    void Reset() override;
    bool Process() override;
    bool IsWaitingTrig() const override { return !m_trigger.IsTriggered(); }

    float value = 0;

protected:
    enum class Reading { VALUE, NOT_YET, NONE };
    virtual Reading Read(float& value) = 0;
    virtual void CollectErrors() {}

    Params m_params;

private:
    Trigger m_trigger;
    std::unique_ptr<mathm::AvgStat> m_average;
};

/// The speed from the tacho, else the default speed of the run; FLT_MAX when there is neither.
class BufferSpeed : public BufferValue {
public:
    Kind Type() const override { return SPEED; }

private:
    Reading Read(float& value) override;
};

/// The voltage of a DC channel.
class BufferDc : public BufferValue {
public:
    Kind Type() const override { return DC; }

private:
    Reading Read(float& value) override;
    void CollectErrors() override;
};

/// What the infra-red thermometer reads, in degrees Celsius.
class BufferTemperature : public BufferValue {
public:
    Kind Type() const override { return TEMPERATURE; }

    bool valid = false;
    bool sensorError = false;

private:
    Reading Read(float& value) override;
};

}  // namespace engine
