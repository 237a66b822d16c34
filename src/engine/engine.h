#pragma once

#include <atomic>
#include <memory>
#include <mutex>
#include <string>
#include <vector>

#include "base/thread.h"
#include "engine/codec.h"
#include "engine/frame.h"
#include "engine/pin.h"
#include "engine/setup.h"
#include "kovra/measure/kindparams.h"
#include "kovra/measure/speclines.h"

namespace mathm {
class SpecWindow;
}

namespace engine {

class Buffer;
class BufferDc;
class BufferDorn;
class BufferOrda;
class BufferPshift;
class BufferSmax;
class BufferSpec;
class BufferSpeed;
class BufferTemperature;
class BufferTime;
class BufferWideband;
class Continual;
class Endpoint;
class Filter;
class Input;
class Recorder;
struct Blocks;
struct Inputs;
struct Meas;
struct Series;

/// One run of measurements: a thread that takes the frames of the board and leads them through processing
/// chains into the results of the data cells. Whoever measures creates it, describes the run, joins a chain
/// for each data cell, and starts it:
///
///     createInstance, BeginInitialization, Join..., EndInitialization, Start, ..., destroyInstance
///
/// All of this happens on one thread. Each step but the last answers false when it failed; the engine is then
/// to be destroyed.
class Engine : public base::Thread {
public:
    static Engine* createInstance();  // null when there is one already
    static Engine* getInstance();

    /// Ends the run. Throws std::runtime_error when an exception had ended it before.
    static void destroyInstance();

    /// The thread of the latest engine has not begun, or there was no engine yet.
    static inline std::atomic<bool> waiting = true;

    ~Engine() override;

    // The chains of a run. Joins take the pins or the buffers at the end of a chain, and answer its new end
    // in the last argument, which may be the same variable. Chains share whatever they have in common, except
    // endpoints and recorders.

    bool BeginInitialization(const Setup& setup);
    const Setup& GetSetup() const { return m_setup; }
    bool EndInitialization();

    double m_defaultSpeed = 0;     // Hz, until the tacho gives one; to be set before EndInitialization
    bool m_useVeskoSpeed = false;  // the default speed is for the condition diagnosis alone

    // Where a chain begins.
    bool JoinStartPointSignal(int channel, const PinSignal*& out);
    bool JoinStartPointTrig(const PinTrig*& out);
    bool JoinStartPointTacho(const PinTrig*& out);

    // Filters, at a sampling rate fs. All frequencies are in Hz.
    bool JoinLp(double fs, double lp, const PinSignal* in, const PinSignal*& out);
    bool JoinHp(double fs, double hp, const PinSignal* in, const PinSignal*& out);
    bool JoinHpi(double fs, double hp, const PinSignal* in, const PinSignal*& out);
    bool JoinHpii(double fs, double hp, const PinSignal* in, const PinSignal*& out);
    bool JoinHpAndI(double fs, double hp, int integrations, const PinSignal* in, const PinSignal*& out);
    bool JoinEnveloper(double fs, const PinSignal* in, const PinSignal*& out);
    bool JoinTrigDelay(int count, const PinTrig* in, const PinTrig*& out);
    bool JoinDecimatorTrig(const PinTrig* in, int factor, const PinTrig*& out);
    bool JoinFirDecimator(const PinSignal* in, int factor, const PinSignal*& out);
    bool JoinFirInterpolator(const PinSignal* in, int factor, const PinSignal*& out);

    /// Lowers the sampling rate from fs1 to fs2. Pins may be null.
    bool JoinDecimation(int fs1, int fs2, const PinSignal* signal, const PinTrig* trig, const PinTrig* tacho,
                        const PinSignal*& signalOut, const PinTrig*& trigOut, const PinTrig*& tachoOut);
    /// Lowers the rate from fs1 to fs2 and raises it again, which leaves the band of fs2.
    bool JoinDecimationInterpolation(int fs1, int fs2, const PinSignal* signal, const PinTrig* trig,
                                     const PinTrig* tacho, const PinSignal*& signalOut,
                                     const PinTrig*& trigOut, const PinTrig*& tachoOut);

    // Buffers. `ch` is the channel, `ns` the length of a block, `coef` the factor into the result's unit.
    bool JoinTimeBuffer(int ch, int ns, int avgs, double coef, const PinSignal* signal, const PinTrig* trig,
                        const PinTrig* tacho, BufferTime*& out);
    bool JoinSpecBuffer(int ch, int ns, int lines, int overlap, int avgs, kovra::SpecAveragingTypes averaging,
                        bool timeSynchronous, double coef, const kovra::SpecWindow& window, double deltaT,
                        const PinSignal* signal, const PinTrig* trig, const PinTrig* tacho, BufferSpec*& out);
    bool JoinWidebandBuffer(int ch, int ns, int avgs, kovra::StatAveragingTypes averaging, double coef,
                            const PinSignal* signal, const PinTrig* trig, BufferWideband*& out);
    bool JoinSpeedBuffer(int avgs, kovra::StatAveragingTypes averaging, double coef, const PinTrig* trig,
                         BufferSpeed*& out);
    bool JoinDcBuffer(int ch, int avgs, kovra::StatAveragingTypes averaging, double coef, double offset,
                      const PinTrig* trig, BufferDc*& out);
    bool JoinDornBuffer(double fs, double dornFs, int ch, int ns, double coef, const PinSignal* signal,
                        const PinTrig* trig, const PinTrig* tacho, BufferDorn*& out);
    bool JoinOrdaBuffer(const PinSignal* signal, const PinTrig* trig, const PinTrig* tacho, double fsc,
                        double flp, int l0, double userSpeed, int ch, int avgs,
                        kovra::SpecAveragingTypes averaging, float coef, int integrations, BufferOrda*& out);
    bool JoinPshiftBuffer(const PinSignal* signal1, const PinSignal* signal2, const PinTrig* trig,
                          const PinTrig* tacho, double fsc, double flp, int l0, double userSpeed, int ch1,
                          int ch2, int avgs, float coef1, int integrations1, float coef2, int integrations2,
                          BufferPshift*& out);
    bool JoinTemperatureBuffer(int ch, int avgs, kovra::StatAveragingTypes averaging, double coef,
                               double offset, const PinTrig* trig, BufferTemperature*& out);
    bool JoinSmaxBuffer(const PinSignal* signal1, const PinSignal* signal2, const PinTrig* trig,
                        const PinTrig* tacho, int ch1, int ch2, int ns, int avgs,
                        kovra::StatAveragingTypes averaging, float coef1, float coef2, float angle1,
                        float angle2, BufferSmax*& out);

    // Endpoints. The results belong to the caller and must outlive the engine.
    bool JoinTimeEndpoint(BufferTime* buffer, Meas* meas);
    bool JoinSpecEndpoint(BufferSpec* buffer, Meas* meas);
    bool JoinWidebandEndpoint(BufferWideband* buffer, kovra::DetectTypes detect, Meas* meas);
    bool JoinUltrasoundEndpoint(BufferWideband* buffer, Meas* meas);
    bool JoinOrbitEndpoint(BufferTime* buffer1, BufferTime* buffer2, Meas* meas);
    bool JoinSpeedEndpoint(BufferSpeed* buffer, Meas* meas);
    bool JoinDcEndpoint(BufferDc* buffer, Meas* meas);
    bool JoinGapsEndpoint(BufferDc* buffer1, BufferDc* buffer2, Meas* meas);
    bool JoinTemperatureEndpoint(BufferTemperature* buffer, Meas* meas);
    bool JoinDornEndpoint(BufferDorn* buffer, Meas* meas);
    bool JoinOrdaEndpoint(BufferOrda* buffer, Meas* meas);
    bool JoinApsEndpoint(BufferOrda* buffer, Meas* meas);
    bool JoinPshiftEndpoint(BufferPshift* buffer, Meas* meas);
    bool JoinSmaxEndpoint(BufferSmax* buffer, Meas* meas);
    bool JoinVeskoEndpoint(BufferWideband* velocity, BufferWideband* acceleration, BufferSpec* spectrum,
                           BufferOrda* orders, BufferTemperature* temperature, Meas* meas);
    bool JoinRecordEndpoint(Recorder* recorder, Meas* meas);

    bool JoinRecorder(const std::string& directory, const kovra::RecordParam& param, Recorder*& out);
    bool JoinContinual(Continual* continual);  // it belongs to the caller, like the results

    // The run, for any thread.

    struct Status {
        bool settling = true;           // the chains have not settled yet
        bool waitRetrig = false;        // a run-up has all results, and for 2 s no new ones were due
        bool waitTrig = false;          // for 2 s no trigger has begun the measurement
        bool manualTrigSource = false;  // the user triggers
        bool manualRunup = false;       // the user says when to measure again
        int32_t lagSeconds = 0;         // by which the engine is behind the board
        bool speedDetection = false;    // the run measures nothing but the speed

        // How the results of a run-up are saved.
        enum Saving : int32_t { NONE, SAVING, PREPARE_FAILED, NO_SPACE, WRITE_FAILED, TOO_MANY };
        int32_t continualState = NONE;
        uint32_t continualAvail = 1000000000;  // bytes
        uint32_t continualCount = 0;           // saved results

        uint32_t settleSeconds = 0;  // how long settling takes
        uint32_t settleRemaining = 0;
    };

    /// While the answer lives, the status and the results stand still, and the engine waits: copy them, and
    /// let go.
    [[nodiscard]] std::unique_lock<std::mutex> LockEndpoints() { return std::unique_lock(m_endpointLock); }
    Status m_status;

    void ManualTrig() { m_manualTrig = true; }  // the trigger key

    /// Fills the files of a run-up to so many results, all cells together: the last ones are saved again and
    /// again, each time a second later. Then saving is over, and the run with it. True when nothing was done,
    /// since a measurement is under way or there is no result yet.
    bool fullfill(uint32_t count);

    /// The run ended because it could not go on, whether or not somebody has stopped it since.
    std::atomic<bool> m_isBroken = false;

private:
    Engine();
    void ThreadFunc() override;
    void Failed(const std::string& text) override;

    template <class Node>
    bool JoinBuffer(const typename Node::Params& params, Node*& out, base::lg::Place place = {});
    template <class Node, class... Sources>
    bool JoinEndpoint(Meas* meas, Sources... sources);
    bool JoinSpecWindow(const kovra::SpecWindow& param, int ns, double deltaT, const mathm::SpecWindow*& out);
    Series MakeSeries(int avgs) const;
    Blocks MakeBlocks(const Inputs& inputs, int ns, int avgs) const;

    // The steps of a run.
    bool InitInput();
    bool InitChain();
    bool ResetChain();
    void StartRecorders();
    bool ProcessFrame();

    // The steps of a frame.
    void FadeIn();
    void Settle();
    bool Measure(int waitingFrames);
    bool GetRetrigDue(bool& isDue) const;
    void Retrig(bool isTriggered);
    bool ProcessContinuals();
    bool EndContinuals(Status::Saving state, int level, const std::string& text);

    Setup m_setup;
    bool m_anglesAgainstRotation = false;  // as the instrument was set when the run was described
    std::string m_error;                   // what an exception said that ended the run
    std::mutex m_endpointLock;
    std::atomic<bool> m_manualTrig = false;
    std::atomic<bool> m_allDone = false;  // every buffer has its result

    // From the board to the frame that the chains read.
    std::unique_ptr<Input> m_input;
    device::StreamParam m_param;
    containers::Signal<uint8_t> m_raw;
    Codec m_codec;
    Frame m_frame;

    // The chains. Nodes run in the order they were joined, so each runs behind those that feed it.
    std::vector<std::unique_ptr<StartPointSignal>> m_startpointsSignal;
    std::vector<std::unique_ptr<StartPointTrig>> m_startpointsTrig;
    std::vector<std::unique_ptr<mathm::SpecWindow>> m_specWindows;
    std::vector<std::unique_ptr<Filter>> m_filters;
    std::vector<std::unique_ptr<Buffer>> m_buffers;
    std::vector<std::unique_ptr<Endpoint>> m_endpoints;
    std::vector<std::unique_ptr<Recorder>> m_recorders;
    std::vector<Continual*> m_continuals;

    // Where the run stands. Time spans are in 100 ns ticks.
    int64_t m_frameSpan = 1;
    int64_t m_settleFrames = 0;    // frames until the chains have settled
    int64_t m_supplyFrames = 0;    // frames until the sensors are ready, at the beginning of settling
    int64_t m_fadePosition = 0;    // samples
    int64_t m_fadeLen = 0;         // samples
    int m_rearmFrames = 2;         // frames that a wait lasts before it is shown
    int m_waitTrigFrames = 0;      // frames for which all buffers have waited for a trigger
    int m_waitRetrigFrames = 0;    // frames for which all buffers have had their results
    bool m_fresh = true;           // no trigger has started the buffers yet
    bool m_hasTacho = false;       // the tacho has told a speed since settling: its 0 is a standstill
    bool m_resetRequest = false;   // the engine is too far behind
    bool m_manualInFrame = false;  // the user triggered in the frame at hand
    int m_lag = 0;                 // whole seconds by which the engine is behind the board

    // Speed and time when the buffers were last started.
    double m_speedReference = 0;  // Hz
    kovra::_FILETIME m_timeReference;
};

}  // namespace engine
