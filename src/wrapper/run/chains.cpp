#include <algorithm>

#include "base/lg.h"
#include "engine/endpointvesko.h"
#include "instrument/sensors.h"
#include "wrapper/run/meas.h"

namespace wrapper {

namespace {

using engine::PinSignal;
using engine::PinTrig;
using kovra::DataType;
using kovra::SpecAveragingTypes;
using kovra::StatAveragingTypes;
using kovra::Unit;

/// A call that is logged when it fails.
#define LOGGED(call) ((call) || base::lg::FailedCall(#call))

/// A channel on its way to the buffer.
struct Line {
    int ch;
    const PinSignal* signal = nullptr;
    const PinTrig* trig = nullptr;
    const PinTrig* tacho = nullptr;
    double coef = 1;  // factor to the unit of the result, once the signal is integrated
    int integrations = 0;
};

int Count(uint32_t averages) {
    return static_cast<int>(std::max(averages, 1u));
}

int BandOf(int fs) {
    const int band = kovra::GetBandByFsc(fs);
    return band ? band : fs;
}

/// Joins the chain of one result. Each kind of measurement has its own Join, whose calls stand in the order
/// of the chain: from the sensor to the result.
class Chain {
public:
    Chain(engine::Meas& meas, engine::Engine& engine)
        : m_meas(meas),
          m_engine(engine),
          m_fsc(engine.GetSetup().stream.fsc),
          m_orderFs(std::min(m_fsc, 65536)),
          m_fs(meas.m_param.GetFsFromRow()) {}

    bool Join(const kovra::StatParam& p) {
        Line line{p.stat_channel};
        engine::BufferWideband* buffer = nullptr;
        return TakeAc(line) && Relate(line, p.stat_unit) &&
               Filter(line, m_fs, p.stat_lowpass, p.stat_highpass) &&
               LOGGED(m_engine.JoinWidebandBuffer(line.ch, p.stat_ns, Count(p.stat_avg), p.stat_avgType,
                                                  line.coef, line.signal, line.trig, buffer)) &&
               LOGGED(m_engine.JoinWidebandEndpoint(buffer, p.stat_detect, &m_meas));
    }

    bool Join(const kovra::TimeParam& p) {
        Line line{p.time_channel};
        engine::BufferTime* buffer = nullptr;
        return TakeAc(line) && Relate(line, p.time_unit) &&
               Filter(line, m_fs, p.time_lowpass, p.time_highpass) &&
               JoinTimeBuffer(line, p.time_ns, Count(p.time_avg), buffer) &&
               LOGGED(m_engine.JoinTimeEndpoint(buffer, &m_meas));
    }

    bool Join(const kovra::OrbitParam& p) {
        Line lines[] = {{p.orbit_channel1}, {p.orbit_channel2}};
        engine::BufferTime* buffers[2] = {};
        if (!TakeAcs(lines)) return false;
        for (int i = 0; i < 2; ++i) {
            if (!Relate(lines[i], p.orbit_unit, i) ||
                !Filter(lines[i], m_fs, p.orbit_lowpass, p.orbit_highpass) ||
                !JoinTimeBuffer(lines[i], p.orbit_ns, Count(p.orbit_avg), buffers[i]))
                return false;
        }
        return LOGGED(m_engine.JoinOrbitEndpoint(buffers[0], buffers[1], &m_meas));
    }

    bool Join(const kovra::SpecParam& p) {
        Line line{p.spec_channel};
        engine::BufferSpec* buffer = nullptr;
        return TakeAc(line) && Relate(line, p.spec_unit) && Filter(line, m_fs, 0, p.spec_highpass) &&
               LOGGED(m_engine.JoinSpecBuffer(line.ch, kovra::GetSpecInputBufLen(p.spec_lines),
                                              m_meas.m_param.GetOutDataLen(), p.spec_overlap,
                                              Count(p.spec_avg), kovra::toSpecAveragingTypes(p.spec_avgType),
                                              kovra::isTimeSynchro(p.spec_avgType), line.coef, p.spec_window,
                                              1. / m_fs, line.signal, line.trig, line.tacho, buffer)) &&
               LOGGED(m_engine.JoinSpecEndpoint(buffer, &m_meas));
    }

    bool Join(const kovra::SpeedParam& p) {
        double coef;
        const PinTrig* trig = nullptr;
        engine::BufferSpeed* buffer = nullptr;
        return LOGGED(Unit::GetSpeedRelation(&Unit::herz, &p.speed_unit, coef)) &&
               LOGGED(m_engine.JoinStartPointTrig(trig)) &&
               LOGGED(m_engine.JoinSpeedBuffer(Count(p.speed_avg), p.speed_avgType, coef, trig, buffer)) &&
               LOGGED(m_engine.JoinSpeedEndpoint(buffer, &m_meas));
    }

    /// The shocks of rolling bearings lie high: the stream is used at its own rate.
    bool Join(const kovra::DornParam& p) {
        Line line{p.dorn_channel};
        engine::BufferDorn* buffer = nullptr;
        return TakeAc(line) && Relate(line, p.dorn_unit) &&
               Filter(line, m_fsc, BandOf(m_fsc), p.dorn_highpass) &&
               LOGGED(m_engine.JoinDornBuffer(m_fsc, p.dorn_fs, line.ch, p.dorn_ns, line.coef, line.signal,
                                              line.trig, line.tacho, buffer)) &&
               LOGGED(m_engine.JoinDornEndpoint(buffer, &m_meas));
    }

    bool Join(const kovra::OrdaParam& p) {
        engine::BufferOrda* buffer = nullptr;
        const int revolutions = p.orda_orders.half ? 8 : 4;
        return JoinOrdaBuffer(p.orda_channel, p.orda_unit, revolutions, p.orda_avg, p.orda_avgType, buffer) &&
               LOGGED(m_engine.JoinOrdaEndpoint(buffer, &m_meas));
    }

    bool Join(const kovra::ApsParam& p) {
        engine::BufferOrda* buffer = nullptr;
        const int revolutions = static_cast<int>(p.aps_revolutions);
        return JoinOrdaBuffer(p.aps_channel, p.aps_unit, revolutions, p.aps_avg, p.aps_avgType, buffer) &&
               LOGGED(m_engine.JoinApsEndpoint(buffer, &m_meas));
    }

    bool Join(const kovra::EnvStatParam& p) {
        Line line{p.estat_channel};
        engine::BufferWideband* buffer = nullptr;
        return TakeAc(line) && Relate(line, p.estat_unit) &&
               Filter(line, m_fs, p.estat_preEnvLowpass, p.estat_preEnvHighpass) &&
               LOGGED(m_engine.JoinEnveloper(m_fs, line.signal, line.signal)) &&
               LOGGED(m_engine.JoinWidebandBuffer(line.ch, p.estat_ns, Count(p.estat_avg), p.estat_avgType,
                                                  line.coef, line.signal, line.trig, buffer)) &&
               LOGGED(m_engine.JoinWidebandEndpoint(buffer, p.estat_detect, &m_meas));
    }

    bool Join(const kovra::EnvSpecParam& p) {
        Line line{p.espec_channel};
        engine::BufferSpec* buffer = nullptr;
        const int fs = kovra::GetFscByBand(p.espec_postEnvLowpass);  // the rate of the envelope
        return TakeAc(line) && Relate(line, p.espec_unit) &&
               Filter(line, m_fs, p.espec_preEnvLowpass, p.espec_preEnvHighpass) &&
               LOGGED(m_engine.JoinEnveloper(m_fs, line.signal, line.signal)) && Decimate(line, m_fs, fs) &&
               LOGGED(m_engine.JoinHpAndI(fs, p.espec_postEnvHighpass, 0, line.signal, line.signal)) &&
               LOGGED(m_engine.JoinSpecBuffer(
                   line.ch, kovra::GetSpecInputBufLen(p.espec_lines), m_meas.m_param.GetOutDataLen(),
                   p.espec_overlap, Count(p.espec_avg), p.espec_avgType, false, line.coef, p.espec_window,
                   1. / fs, line.signal, line.trig, line.tacho, buffer)) &&
               LOGGED(m_engine.JoinSpecEndpoint(buffer, &m_meas));
    }

    bool Join(const kovra::EnvTimeParam& p) {
        Line line{p.etime_channel};
        engine::BufferTime* buffer = nullptr;
        return TakeAc(line) && Relate(line, p.etime_unit) &&
               Filter(line, m_fs, p.etime_preEnvLowpass, p.etime_preEnvHighpass) &&
               LOGGED(m_engine.JoinEnveloper(m_fs, line.signal, line.signal)) &&
               JoinTimeBuffer(line, p.etime_ns, 1, buffer) &&
               LOGGED(m_engine.JoinTimeEndpoint(buffer, &m_meas));
    }

    bool Join(const kovra::DcParam& p) {
        engine::BufferDc* buffer = nullptr;
        return TakeDc(p.dc_channel, 0, "sensor") &&
               JoinDcBuffer(p.dc_channel, 0, p.dc_unit, p.dc_avg, p.dc_avgType, buffer) &&
               LOGGED(m_engine.JoinDcEndpoint(buffer, &m_meas));
    }

    bool Join(const kovra::GapsParam& p) {
        engine::BufferDc* buffer1 = nullptr;
        engine::BufferDc* buffer2 = nullptr;
        const auto linear = StatAveragingTypes::Linear;
        return TakeDc(p.gaps_channel1, 0, "sensor1") && TakeDc(p.gaps_channel2, 1, "sensor2") &&
               JoinDcBuffer(p.gaps_channel1, 0, p.gaps_unit, p.gaps_avg, linear, buffer1) &&
               JoinDcBuffer(p.gaps_channel2, 1, p.gaps_unit, p.gaps_avg, linear, buffer2) &&
               LOGGED(m_engine.JoinGapsEndpoint(buffer1, buffer2, &m_meas));
    }

    bool Join(const kovra::SmaxParam& p) {
        Line lines[] = {{p.smax_channel1}, {p.smax_channel2}};
        if (!TakeAcs(lines)) return false;
        for (int i = 0; i < 2; ++i) {
            if (!Relate(lines[i], p.smax_unit, i) || !Filter(lines[i], m_fs, p.smax_lowpass, p.smax_highpass))
                return false;
        }
        engine::BufferSmax* buffer = nullptr;
        const auto& [line1, line2] = lines;
        return LOGGED(m_engine.JoinSmaxBuffer(line1.signal, line2.signal, line2.trig, line2.tacho, line1.ch,
                                              line2.ch, p.smax_ns, Count(p.smax_avg), p.smax_statAvgType,
                                              static_cast<float>(line1.coef), static_cast<float>(line2.coef),
                                              m_meas.m_acsensors.at(0).angle, m_meas.m_acsensors.at(1).angle,
                                              buffer)) &&
               LOGGED(m_engine.JoinSmaxEndpoint(buffer, &m_meas));
    }

    /// What the sensor cannot give is left out of the diagnosis.
    bool Join(const kovra::VeskoParam& p) {
        constexpr int ns = engine::EndpointVesko::SPEC_NS;
        constexpr int fs = engine::EndpointVesko::SPEC_FSC;
        constexpr auto linear = StatAveragingTypes::Linear;
        constexpr kovra::SpecWindow window{.type = kovra::SpecWindows::Hanning};
        Line line{p.vesko_channel};
        if (!TakeAc(line)) return false;

        engine::BufferWideband* velocity = nullptr;
        if (CanRelate(line, Unit::mm_in_sec)) {
            if (!Filter(line, fs, 1000, p.vesko_velHighpass) ||
                !LOGGED(m_engine.JoinWidebandBuffer(line.ch, ns, 1, linear, line.coef, line.signal, line.trig,
                                                    velocity)))
                return false;
        }
        engine::BufferWideband* acceleration = nullptr;
        if (CanRelate(line, Unit::g)) {
            if (!Filter(line, 65536, 32768, p.vesko_accHighpass) ||
                !LOGGED(m_engine.JoinWidebandBuffer(line.ch, 65536, 1, linear, line.coef, line.signal,
                                                    line.trig, acceleration)))
                return false;
        }
        engine::BufferSpec* spectrum = nullptr;
        if (CanRelate(line, Unit::mm_in_sec)) {
            if (!Filter(line, fs, 0, p.vesko_velHighpass) ||
                !LOGGED(m_engine.JoinSpecBuffer(line.ch, ns, 1024, 0, 1, SpecAveragingTypes::Linear, false,
                                                line.coef, window, 1. / fs, line.signal, line.trig,
                                                line.tacho, spectrum)))
                return false;
        }
        engine::BufferTemperature* temperature = nullptr;
        return JoinTemperatureBuffer(temperature) &&
               LOGGED(m_engine.JoinVeskoEndpoint(velocity, acceleration, spectrum, nullptr, temperature,
                                                 &m_meas));
    }

    bool Join(const kovra::PhaseShiftParam& p) {
        Line lines[] = {{p.pshift_channel1}, {p.pshift_channel2}};
        if (!TakeAcs(lines)) return false;
        for (int i = 0; i < 2; ++i) {
            if (!Relate(lines[i], m_meas.m_acsensors.at(i).unit, i) || !FilterOrders(lines[i])) return false;
        }
        engine::BufferPshift* buffer = nullptr;
        const auto& [line1, line2] = lines;
        return LOGGED(m_engine.JoinPshiftBuffer(
                   line1.signal, line2.signal, line1.trig, line1.tacho, m_orderFs, BandOf(m_orderFs / 8),
                   static_cast<int>(p.pshift_revolutions), p.pshift_freq, line1.ch, line2.ch,
                   Count(p.pshift_avg), static_cast<float>(line1.coef), line1.integrations,
                   static_cast<float>(line2.coef), line2.integrations, buffer)) &&
               LOGGED(m_engine.JoinPshiftEndpoint(buffer, &m_meas));
    }

    bool Join(const kovra::RecordParam& p) {
        engine::Recorder* recorder = nullptr;
        return LOGGED(m_engine.JoinRecorder(m_meas.m_recordPath, p, recorder)) &&
               LOGGED(m_engine.JoinRecordEndpoint(recorder, &m_meas));
    }

    bool JoinIrTemperature() {
        engine::BufferTemperature* buffer = nullptr;
        return JoinTemperatureBuffer(buffer) && LOGGED(m_engine.JoinTemperatureEndpoint(buffer, &m_meas));
    }

    bool JoinUltrasound() {
        Line line{0};
        engine::BufferWideband* buffer = nullptr;
        return TakeAc(line) && Relate(line, Unit::Pascal) && Filter(line, m_fs, 50000, 30000) &&
               LOGGED(m_engine.JoinWidebandBuffer(line.ch, 65536, 1, StatAveragingTypes::Linear, line.coef,
                                                  line.signal, line.trig, buffer)) &&
               LOGGED(m_engine.JoinUltrasoundEndpoint(buffer, &m_meas));
    }

private:
    // The result keeps the sensors that it was measured with.

    bool TakeAc(const Line& line, uint32_t slot = 0, const char* name = "sensor") {
        const kovra::ACSensorParam* sensor = instrument::GetAc(line.ch);
        if (!sensor) return base::lg::NullPointer(name);
        m_meas.m_acsensors.at(slot) = *sensor;
        return true;
    }
    bool TakeAcs(const Line (&lines)[2]) {
        return TakeAc(lines[0], 0, "sensor1") && TakeAc(lines[1], 1, "sensor2");
    }
    bool TakeDc(int ch, uint32_t slot, const char* name) {
        const kovra::DCSensorParam* sensor = instrument::GetDc(ch);
        if (!sensor) return base::lg::NullPointer(name);
        m_meas.m_dcsensors.at(slot) = *sensor;
        return true;
    }

    bool GetRelation(Line& line, const Unit& unit, uint32_t slot) {
        const kovra::ACSensorParam& sensor = m_meas.m_acsensors.at(slot);
        return Unit::GetAcRelation(&sensor.unit, &unit, sensor.sensitivity, line.coef, line.integrations);
    }
    bool Relate(Line& line, const Unit& unit, uint32_t slot = 0) {
        return LOGGED(GetRelation(line, unit, slot));
    }
    bool CanRelate(Line& line, const Unit& unit) {
        return GetRelation(line, unit, 0) && line.integrations >= 0;
    }

    bool Begin(Line& line) {
        return LOGGED(m_engine.JoinStartPointSignal(line.ch, line.signal)) &&
               LOGGED(m_engine.JoinStartPointTrig(line.trig)) &&
               LOGGED(m_engine.JoinStartPointTacho(line.tacho));
    }
    bool Decimate(Line& line, int fs1, int fs2) {
        return LOGGED(m_engine.JoinDecimation(fs1, fs2, line.signal, line.trig, line.tacho, line.signal,
                                              line.trig, line.tacho));
    }

    /// Leads the signal from the board to a rate and a band, and integrates it as the unit asks.
    bool Filter(Line& line, int fs, double lp, double hp) {
        return Begin(line) && Decimate(line, m_fsc, fs) &&
               LOGGED(m_engine.JoinLp(fs, lp, line.signal, line.signal)) &&
               LOGGED(m_engine.JoinHpAndI(fs, hp, line.integrations, line.signal, line.signal));
    }

    /// Leads the signal from the board to a buffer that follows the speed: with the band of a low rate, but
    /// samples as close as those of a high one. Such a buffer integrates by itself.
    bool FilterOrders(Line& line) {
        return Begin(line) && Decimate(line, m_fsc, m_orderFs) &&
               LOGGED(m_engine.JoinDecimationInterpolation(m_orderFs, m_orderFs / 8, line.signal, line.trig,
                                                           line.tacho, line.signal, line.trig, line.tacho));
    }

    bool JoinTimeBuffer(const Line& line, int ns, int averages, engine::BufferTime*& buffer) {
        return LOGGED(m_engine.JoinTimeBuffer(line.ch, ns, averages, line.coef, line.signal, line.trig,
                                              line.tacho, buffer));
    }

    bool JoinOrdaBuffer(int ch, const Unit& unit, int revolutions, uint32_t averages,
                        SpecAveragingTypes averaging, engine::BufferOrda*& buffer) {
        Line line{ch};
        return TakeAc(line) && Relate(line, unit) && FilterOrders(line) &&
               LOGGED(m_engine.JoinOrdaBuffer(line.signal, line.trig, line.tacho, m_orderFs,
                                              BandOf(m_orderFs / 8), revolutions, 0, line.ch, Count(averages),
                                              averaging, static_cast<float>(line.coef), line.integrations,
                                              buffer));
    }

    bool JoinDcBuffer(int ch, uint32_t slot, const Unit& unit, uint32_t averages,
                      StatAveragingTypes averaging, engine::BufferDc*& buffer) {
        const kovra::DCSensorParam& sensor = m_meas.m_dcsensors.at(slot);
        double coef, offset;
        const PinTrig* trig = nullptr;
        return LOGGED(Unit::GetDcRelation(&sensor.unit, &unit, sensor.sensitivity, sensor.offset, coef,
                                          offset)) &&
               LOGGED(m_engine.JoinStartPointTrig(trig)) &&
               LOGGED(m_engine.JoinDcBuffer(ch, Count(averages), averaging, coef, offset, trig, buffer));
    }

    bool JoinTemperatureBuffer(engine::BufferTemperature*& buffer) {
        const PinTrig* trig = nullptr;
        return LOGGED(m_engine.JoinStartPointTrig(trig)) &&
               LOGGED(m_engine.JoinTemperatureBuffer(0, 1, StatAveragingTypes::Linear, 1, 0, trig, buffer));
    }

    engine::Meas& m_meas;
    engine::Engine& m_engine;

    // Sampling rates, in Hz.
    const int m_fsc;      // the rate of the stream
    const int m_orderFs;  // the rate for what follows the speed
    const int m_fs;       // the rate that the band of the definition needs
};

}  // namespace

bool registerMeas(engine::Meas& meas, engine::Engine& engine) {
    Chain chain(meas, engine);
    const kovra::DataCellTypeParam& param = meas.m_param;
    switch (param.type) {
        case DataType::Stat:
            return chain.Join(param.stat);
        case DataType::Time:
            return chain.Join(param.time);
        case DataType::Orbit:
            return chain.Join(param.orbit);
        case DataType::Spec:
            return chain.Join(param.spec);
        case DataType::Speed:
            return chain.Join(param.speed);
        case DataType::Dorn:
            return chain.Join(param.dorn);
        case DataType::Orda:
            return chain.Join(param.orda);
        case DataType::Aps:
            return chain.Join(param.aps);
        case DataType::EnvStat:
            return chain.Join(param.estat);
        case DataType::EnvSpec:
            return chain.Join(param.espec);
        case DataType::EnvTime:
            return chain.Join(param.etime);
        case DataType::Dc:
            return chain.Join(param.dc);
        case DataType::Gaps:
            return chain.Join(param.gaps);
        case DataType::Smax:
            return chain.Join(param.smax);
        case DataType::Vesko:
            return chain.Join(param.vesko);
        case DataType::PhaseShift:
            return chain.Join(param.pshift);
        case DataType::Record:
            return chain.Join(param.record);
        case DataType::IrTemperature:
            return chain.JoinIrTemperature();
        case DataType::Ultrasound:
            return chain.JoinUltrasound();
        default:
            return true;
    }
}

}  // namespace wrapper
