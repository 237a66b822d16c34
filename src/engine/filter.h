#pragma once

#include <string>

namespace engine {

/// A stage of a chain that turns one pin into another of the same kind.
///
/// Every class has a record `Params` of its input pin and settings, which compares field by field. `Set`
/// checks them and allocates everything; `IsEq` tells whether a new chain can share the filter; `GetOutput`
/// hands out its pin. `Process` runs once a frame, over the whole frame, and only computes.
class Filter {
public:
    enum Kind {
        LP = 1,
        HP = 2,
        HPI = 3,   // integrates once,
        HPII = 4,  // and twice
        TRIG_DELAY = 6,
        TRIG_DECIMATOR = 8,
        FIR_DECIMATOR = 9,
        FIR_INTERPOLATOR = 10,
        ENVELOPE = 11
    };

    virtual ~Filter() = default;
    virtual Kind Type() const = 0;
    virtual void Reset() = 0;  // its memory stays
    virtual bool Process() = 0;
    virtual void SetCalInt1(float) {}  // the board's correction of one integration,
    virtual void SetCalInt2(float) {}  // and of two
    virtual int GetIntegrals() const { return 0; }
    virtual double GetInitSeconds() const { return 1; }  // until it has settled
    virtual std::string Description() const = 0;
    virtual int GetTrigDelay() const { return 0; }  // of its marks, in samples of the frame
};

}  // namespace engine
