#pragma once

#include <cstdint>

#include "base/lg.h"

// Pins connect the nodes of a processing chain. A node publishes its output as a pin: where the samples of
// the current frame stand, how many a frame can have, and how many are valid now. Whoever reads a pin holds
// its address; two inputs are the same stream only when they are the same pin.
namespace engine {

inline constexpr double leastSettling = 1;  // s

/// A stream of samples.
struct PinSignal {
    int32_t id = count++;  // tells pins apart in the log
    const float* data = nullptr;
    int32_t datalen = 0;                 // samples of a whole frame
    int32_t readylen = 0;                // valid in this frame: all or none
    double initSeconds = leastSettling;  // until an error has left all filters before the pin

    PinSignal() = default;
    PinSignal(const PinSignal&) = delete;
    PinSignal& operator=(const PinSignal&) = delete;

    bool IsInitialized() const { return data && datalen >= 1 && readylen >= 0; }

    static inline int32_t count = 0;  // starts again with every run
};

/// A stream of marks, one byte a sample; 1 is a trigger or a tacho pulse.
struct PinTrig {
    int32_t id = count++;
    const uint8_t* data = nullptr;
    int32_t datalen = 0;
    int32_t readylen = 0;
    bool merged = false;  // two marks fell into one decimated sample
    int32_t delay = 0;    // by which its marks come late, in samples of the frame

    // One sample of this pin stands for numerator / denominator samples of the frame.
    int32_t numerator = 1;
    int32_t denominator = 1;

    PinTrig() = default;
    PinTrig(const PinTrig&) = delete;
    PinTrig& operator=(const PinTrig&) = delete;

    /// A filter's output begins as a copy of its input, but for `id` and `merged`.
    void Init(const PinTrig& other) {
        data = other.data;
        datalen = other.datalen;
        readylen = other.readylen;
        delay = other.delay;
        numerator = other.numerator;
        denominator = other.denominator;
    }
    bool IsInitialized() const { return data && datalen >= 1 && readylen >= 0; }

    static inline int32_t count = 0;
};

/// The beginning of a chain: a pin over an array of the engine's frame, always full.
template <class Pin, class T>
class StartPoint : public Pin {
public:
    bool Set(const T* array, int length) {
        if (!array) return base::lg::NullPointer("data");
        if (length < 1) return base::lg::FailedCall("datalen > 0");
        this->data = array;
        this->datalen = this->readylen = length;
        return true;
    }
    bool IsEq(const T* array, int length) const { return this->data == array && this->datalen == length; }

    bool GetOutput(const Pin*& pin) const {
        pin = this;
        if (!pin->data) return base::lg::NullPointer("pin->data");
        if (pin->datalen <= 0) return base::lg::FailedCall("pin->datalen > 0");
        if (pin->readylen != pin->datalen) return base::lg::FailedCall("pin->readylen == pin->datalen");
        return true;
    }
};
using StartPointSignal = StartPoint<PinSignal, float>;
using StartPointTrig = StartPoint<PinTrig, uint8_t>;

}  // namespace engine
