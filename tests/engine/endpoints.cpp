#include <cfloat>
#include <cmath>
#include <gtest/gtest.h>
#include <limits>

#include "engine/endpointvesko.h"
#include "engine/recorder.h"
#include "failedchecks.h"

namespace {

using namespace engine;
using kovra::DataHead;
using kovra::DataType;
using kovra::DetectTypes;

constexpr float infinite = std::numeric_limits<float>::infinity();

Meas Store(DataType type) {
    kovra::DataCellTypeParam param;
    param.SetType(type, kovra::ImperialMetric::Metric, true);
    return Meas(param);
}

std::vector<float> Values(const Meas& meas, int signal = 0) {
    const auto& values = meas.m_sampleSignals.at(signal).signal;
    return {values.begin(), values.end()};
}

TEST(Endpoint, FillsTheHead) {
    BufferSmax buffer;
    buffer.ready = true;
    buffer.params = {.time = kovra::_FILETIME::FromTicks(77),
                     .icpError = true,
                     .lowSpeed = true,
                     .averages = 3,
                     .triggeredSample = -5,
                     .speed = 25};
    buffer.params2.overload = buffer.params2.highSpeed = true;
    buffer.value = 4;

    Meas meas = Store(DataType::Smax);
    meas.GetHead().id = 9;
    meas.GetHead().trigger = kovra::TrigEnum::Manual;
    meas.GetHead().status = DataHead::STREAM_ERR;
    EndpointSmax endpoint;
    ASSERT_TRUE(endpoint.Set(&buffer, &meas));
    endpoint.anglesAgainstRotation = true;
    meas.m_savePrepared = true;

    meas.m_refresh = false;
    endpoint.Process();
    EXPECT_EQ(meas.m_status, Meas::Settling);
    EXPECT_FALSE(meas.m_newData || meas.m_savePrepared);
    EXPECT_TRUE(meas.m_refresh);

    endpoint.settling = false;
    endpoint.Process();
    EXPECT_EQ(meas.m_status, Meas::Done);
    EXPECT_TRUE(meas.m_newData);
    EXPECT_EQ(Values(meas), std::vector<float>{4});
    const DataHead& head = meas.GetHead();
    EXPECT_EQ(head.id, 9u);
    EXPECT_EQ(head.trigger, kovra::TrigEnum::Manual);
    EXPECT_EQ(head.time.Ticks(), 77u);
    EXPECT_EQ(head.initial_time.Ticks(), 77u);
    EXPECT_EQ(head.status,
              DataHead::ICP_ERROR[0] | DataHead::OVERLOAD[1] | DataHead::HISPEED | DataHead::LOSPEED);
    EXPECT_EQ(head.zeroIndex, -5);
    EXPECT_EQ(head.avg, 3u);
    EXPECT_EQ(head.speed, 25);
    EXPECT_EQ(head.result, 13u);
    EXPECT_TRUE(head.GetAnglesAgainstRotation());

    endpoint.Reset();
    EXPECT_EQ(meas.m_status, Meas::Nothing);
    EXPECT_EQ(Values(meas), std::vector<float>{4});
    buffer.ready = false;
    endpoint.Process();
    EXPECT_EQ(meas.m_status, Meas::Nothing);
}

TEST(Endpoint, SingleValues) {
    BufferWideband wideband;
    wideband.ready = true;
    wideband.values = {1, 2, 3, infinite, std::nanf(""), 6};
    struct Case {
        int detect;
        float value;
    };
    for (const Case& c : {Case{0, 1},
                          {1, 2},
                          {2, 3},
                          {3, FLT_MAX},
                          {4, FLT_MAX},
                          {5, 6},
                          {6, 1.4142135f},
                          {7, 2.8284271f},
                          {9, -1}}) {
        Meas meas = Store(DataType::Stat);
        meas.m_sampleSignals.at(0).signal.push_back(-1);
        EndpointWideband endpoint;
        ASSERT_TRUE(endpoint.Set(&wideband, DetectTypes{c.detect}, &meas));
        meas.m_refresh = false;
        endpoint.Process();
        EXPECT_EQ(Values(meas), std::vector<float>{c.value}) << c.detect;
        EXPECT_TRUE(meas.m_refresh);
    }

    for (const auto& [peak, decibels] : {std::pair{0.001f, 0.f}, {1.f, 60.f}, {0.f, FLT_MAX}}) {
        wideband.values[1] = peak;
        wideband.values[3] = 5;
        Meas meas = Store(DataType::Ultrasound);
        EndpointUltrasound endpoint;
        ASSERT_TRUE(endpoint.Set(&wideband, &meas));
        endpoint.Process();
        EXPECT_NEAR(Values(meas)[0], decibels, 1e-5);
        EXPECT_EQ(Values(meas, 1)[0], 5);
    }

    BufferTemperature thermometer;
    thermometer.ready = thermometer.valid = true;
    thermometer.value = 21;
    Meas meas = Store(DataType::IrTemperature);
    EndpointTemperature endpoint;
    ASSERT_TRUE(endpoint.Set(&thermometer, &meas));
    endpoint.Process();
    EXPECT_EQ(Values(meas)[0], 21);
    thermometer.sensorError = true;
    endpoint.Process();
    EXPECT_EQ(Values(meas)[0], FLT_MAX);

    BufferOrda orders;
    orders.ready = true;
    orders.amplitudes[1] = 7;
    orders.phases[1] = -90;
    Meas aps = Store(DataType::Aps);
    EndpointAps apsEndpoint;
    ASSERT_TRUE(apsEndpoint.Set(&orders, &aps));
    apsEndpoint.Process();
    EXPECT_EQ(Values(aps, 0)[0], 7);
    EXPECT_EQ(Values(aps, 1)[0], -90);
}

TEST(Endpoint, DornTakesTheLevelOfItsSignal) {
    BufferDorn buffer;
    buffer.ready = true;
    buffer.wave = {1, -2, 3};
    buffer.marks = {0, 1, 0};
    buffer.inputRms = 6;
    buffer.inputPeak = 20;
    buffer.outputPeak = 2;
    struct Case {
        kovra::DornDetectType detect;
        float outputRms;
        std::vector<float> wave;
    };
    using enum kovra::DornDetectType;
    for (const Case& c : {Case{Rms, 3, {2, -4, 6}}, {Rms, 0, {1, -2, 3}}, {Peak, 3, {10, -20, 30}}}) {
        buffer.outputRms = c.outputRms;
        Meas meas = Store(DataType::Dorn);
        *meas.m_param.GetDornDetectAddr() = c.detect;
        EndpointDorn endpoint;
        ASSERT_TRUE(endpoint.Set(&buffer, &meas));
        endpoint.Process();
        EXPECT_EQ(Values(meas), c.wave);
        EXPECT_EQ(meas.m_trigs.at(0).signal.Element(1), 1);
        EXPECT_EQ(meas.GetHead().layout, 1);
    }
}

class EndpointErrors : public Instrument {};

TEST_F(EndpointErrors, AreLoggedAndChangeNothing) {
    BufferTime buffer1, buffer2;
    Meas orbit = Store(DataType::Orbit);
    Meas time = Store(DataType::Time);
    EndpointOrbit endpoint;
    EXPECT_FALSE(endpoint.Set(&buffer1, nullptr, &orbit));
    EXPECT_FALSE(endpoint.Set(&buffer1, &buffer2, nullptr));
    EXPECT_FALSE(endpoint.Set(&buffer1, &buffer2, &time));
    EXPECT_FALSE(EndpointSmax().Set(std::make_unique<BufferSmax>().get(), &time));
    ASSERT_TRUE(endpoint.Set(&buffer1, &buffer2, &orbit));
    buffer1.ready = true;
    orbit.m_refresh = false;
    orbit.m_sampleSignals.at(0).signal.push_back(7);
    EXPECT_FALSE(endpoint.Process());
    EXPECT_FALSE(orbit.m_refresh);
    EXPECT_EQ(Values(orbit), std::vector<float>{7});

    EXPECT_EQ(FailedChecks(Logged()), (Lines{"buf2 in Set, engine/endpoint", "data in Set, engine/endpoint",
                                             "data->GetSampleSignalsSize() == 2 in Set, engine/endpoint",
                                             "data->GetTrigSignalsSize() == 0 in Set, engine/endpoint",
                                             "m_buf2->ready in Process, engine/endpoint"}));
}

struct Diagnosis : testing::Test {
    BufferWideband velocity, acceleration;
    BufferSpec spectrum;
    BufferOrda orders;
    BufferTemperature temperature;
    Meas meas = Store(DataType::Vesko);
    EndpointVesko endpoint;

    Diagnosis() {
        velocity.ready = acceleration.ready = true;
        velocity.values[0] = 5;
        acceleration.values[0] = 1;
        velocity.params.speed = 25;
        spectrum.amplitudes.assign(1024, 0);
        endpoint.settling = false;
    }
    const kovra::VeskoVal& Value() { return meas.m_veskos.at(0).signal; }
};

TEST_F(Diagnosis, FindsTheCause) {
    ASSERT_TRUE(endpoint.Set(&velocity, &acceleration, &spectrum, nullptr, &temperature, &meas));
    spectrum.amplitudes[25] = 3;  // the window spreads this line over its neighbours
    spectrum.amplitudes[24] = spectrum.amplitudes[26] = 1.5;
    spectrum.amplitudes[300] = 1.5;
    endpoint.Process();
    EXPECT_EQ(Value().vel, 5);
    EXPECT_EQ(Value().acc, 1);
    EXPECT_NEAR(Value().unbalance, 3, 1e-6);
    EXPECT_EQ(Value().misalignment, 0);
    EXPECT_NEAR(Value().other, std::sqrt(1.5), 1e-6);
    EXPECT_NEAR(Value().velAlert, 1.5005, 1e-9);
    EXPECT_EQ(Value().velPct, 255);
    EXPECT_EQ(meas.m_status, Meas::Done);
    EXPECT_EQ(Values(meas)[25], 3);

    // Now the vibration at twice the speed is the strongest.
    spectrum.amplitudes[50] = 4;
    endpoint.Process();
    EXPECT_EQ(Value().unbalance, 0);
    EXPECT_GT(Value().misalignment, 4);

    // Only the thermometer has something new.
    velocity.ready = false;
    temperature.ready = temperature.valid = true;
    temperature.value = 40;
    endpoint.Process();
    EXPECT_EQ(Value().temperature, 40);
    EXPECT_GT(Value().misalignment, 4);

    // A loose machine has many multiples of its speed.
    velocity.ready = true;
    spectrum.amplitudes.assign(1024, 0);
    spectrum.amplitudes[25] = 3;
    for (const int line : {75, 100, 125})
        spectrum.amplitudes[line] = 1;
    endpoint.Process();
    EXPECT_NEAR(Value().looseness, std::sqrt(8), 1e-6);
    EXPECT_EQ(Value().misalignment, 0);
}

TEST_F(Diagnosis, WithoutASpeed) {
    ASSERT_TRUE(endpoint.Set(&velocity, nullptr, &spectrum, nullptr, nullptr, &meas));
    velocity.params.speed = 0;
    spectrum.amplitudes[30] = 2;
    endpoint.Process();
    EXPECT_TRUE(DataHead::IsLospeed(meas.GetHead().status));
    EXPECT_EQ(Value().unbalance, 0);

    endpoint.setVeskoDefaultSpeed(30);
    velocity.values[0] = std::nanf("");
    endpoint.Process();
    EXPECT_FALSE(DataHead::IsLospeed(meas.GetHead().status));
    EXPECT_EQ(meas.GetHead().speed, 30);
    EXPECT_EQ(Value().vel, FLT_MAX);

    // The tacho begins to tell the speed, and the machine stops.
    for (const double speed : {25, 0}) {
        velocity.params.speed = speed;
        endpoint.Process();
        EXPECT_EQ(meas.GetHead().speed, speed);
        EXPECT_EQ(DataHead::IsLospeed(meas.GetHead().status), speed == 0);
    }
    endpoint.Reset();
    endpoint.Process();
    EXPECT_EQ(meas.GetHead().speed, 30) << "another run";
    EXPECT_FALSE(endpoint.Set(&velocity, nullptr, nullptr, nullptr, nullptr, &meas));
}

/// From 1 Hz on a slow machine has no error, even when the high-pass of the velocity cuts off its running
/// speed.
TEST_F(Diagnosis, OfASlowMachine) {
    meas.m_param.vesko.vesko_velHighpass = 10;
    ASSERT_TRUE(endpoint.Set(&velocity, &acceleration, &spectrum, nullptr, nullptr, &meas));
    for (const double speed : {5., 1., 0.99}) {
        velocity.params.speed = speed;
        endpoint.Process();
        EXPECT_EQ(meas.GetHead().status, speed < 1 ? DataHead::LOSPEED : 0) << speed;
    }
}

/// A value that the sensor can't give is 0. Its limit follows the speed all the same.
TEST_F(Diagnosis, WithoutAChain) {
    ASSERT_TRUE(endpoint.Set(&velocity, nullptr, &spectrum, nullptr, nullptr, &meas));
    endpoint.Process();
    EXPECT_EQ(Value().vel, 5);
    EXPECT_GT(Value().velAlert, 0);
    EXPECT_EQ(Value().acc, 0);
    EXPECT_DOUBLE_EQ(Value().accAlert, 0.374);
    EXPECT_EQ(Value().accPct, 0);

    ASSERT_TRUE(endpoint.Set(nullptr, nullptr, nullptr, nullptr, &temperature, &meas));
    EXPECT_TRUE(Values(meas).empty()) << "the spectrum was that of another run";
    temperature.ready = temperature.valid = true;
    temperature.value = 40;
    meas.m_refresh = false;
    endpoint.Process();
    EXPECT_TRUE(meas.m_refresh);
    EXPECT_EQ(Value().temperature, 40);
    for (const double value : {Value().vel, Value().acc, Value().unbalance, Value().other})
        EXPECT_EQ(value, 0);
}

TEST_F(Diagnosis, SeesWhetherTheMachineRunsSteadily) {
    ASSERT_TRUE(endpoint.Set(nullptr, nullptr, nullptr, &orders, nullptr, &meas));
    const auto turn = [&](float speed, float amplitude, float phase) {
        orders.ready = true;
        orders.params.speed = speed;
        orders.amplitudes[1] = amplitude;
        orders.real[1] = amplitude * std::cos(phase);
        orders.imaginary[1] = amplitude * std::sin(phase);
        endpoint.Process();
        return meas.GetHead().status;
    };
    for (int i = 0; i < 40; ++i)
        ASSERT_EQ(turn(25 + i % 2, 1 + i % 2 * 0.5f, 0.3f * (i % 2)), 0u) << i;
    for (int i = 0; i < 20; ++i)
        turn(25, 1, 2);
    EXPECT_EQ(meas.GetHead().status, DataHead::UNSTABLE_PHASE);
    for (int i = 0; i < 20; ++i)
        turn(40, 3, 2);
    constexpr uint32_t all =
        DataHead::UNSTABLE_PHASE | DataHead::UNSTABLE_SPEED | DataHead::UNSTABLE_AMPLITUDE;
    EXPECT_EQ(meas.GetHead().status, all);
    for (int i = 0; i < 40; ++i)
        turn(40, 3, 2);
    EXPECT_EQ(meas.GetHead().status, all) << "once seen, it stays for the run";
    endpoint.Reset();
    for (int i = 0; i < 3; ++i)
        turn(25, 1, 0);
    EXPECT_EQ(meas.GetHead().status, 0u);
}

TEST(EndpointRecord, ShowsTheRecorderEvenWhileSettling) {
    Recorder recorder;
    Meas meas = Store(DataType::Record);
    EndpointRecord endpoint;
    ASSERT_TRUE(endpoint.Set(&recorder, &meas));
    meas.m_refresh = false;
    endpoint.Process();
    EXPECT_TRUE(meas.m_refresh);
    EXPECT_EQ(meas.m_status, Meas::Done);
    EXPECT_FALSE(meas.m_newData);
    EXPECT_EQ(meas.GetHead().time, recorder.GetReport().header.param.startTime);
}

}  // namespace
