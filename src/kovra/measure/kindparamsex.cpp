#include "kovra/measure/kindparamsex.h"

#include <algorithm>
#include <climits>

namespace kovra {

int BandsPerOctave(OctResolutions resolution) {
    switch (resolution) {
        case OctResolutions::Three:
            return 3;
        case OctResolutions::Twelve:
            return 12;
        case OctResolutions::TwentyFour:
            return 24;
        default:
            return 1;
    }
}

int OctParam::Fsc() const {
    return oct_range == OctRanges::Fs4096 ? 4096 : oct_range == OctRanges::Fs8192 ? 8192 : 65536;
}

int EquivalentSoundLevelParam::Samples(int perSecond) const {
    return static_cast<int>(std::clamp<int64_t>(int64_t{perSecond} * eqsound_time, 0, INT_MAX));
}

}  // namespace kovra
