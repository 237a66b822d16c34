#pragma once

#include "kovra/measure/isosettings.h"
#include "kovra/measure/sensors.h"
#include "kovra/measure/triggerparam.h"

// What holds for all data cells of a measuring place: the sensors on its inputs, and the machine they sit on.
namespace kovra {

/// A rolling bearing: its geometry, or the factors between its frequencies and the speed.
struct BearParam : Record<BearParam> {
    static const BearParam def;
    static constexpr uint32_t FLAG_FACTORS = 1;  // the factors are given, not to be computed

    uint32_t id = 0;  // came with the definition; 0 for a bearing of the user's
    wchar_t name[64] = {};
    double elements = 1;  // rolling elements
    double elementDiameter = 1;
    double pitchDiameter = 1;
    double contactAngle = 0;  // degrees
    double ftf = 0;
    double bsf = 0;
    double bpfo = 0;
    double bpfi = 0;
    uint32_t flags = 0;

    auto Fields() {
        return ListFields(id, EndedText{name}, elements, elementDiameter, pitchDiameter, contactAngle, ftf,
                          bsf, bpfo, bpfi, flags);
    }
};
inline constexpr BearParam BearParam::def{};

enum class BearType : uint8_t { Database = 0, User = 1, None = 2 };

/// The bearing that an AC input listens to.
struct BearSettings : Record<BearSettings> {
    static const BearSettings def;

    BearType type = BearType::None;
    uint8_t outerRing = 0;  // 1 when the outer ring rotates
    BearParam bearing;

    auto Fields() { return std::tie(type, outerRing, bearing); }
    /// Compares the types and, for bearings from the database, their names.
    bool CompareType(const BearSettings& other) const;

    // A null definition stands for no bearing.
    void SetNone();
    void SetDatabase(const BearParam* definition);  // without a name it stands for no bearing, too
    void SetUser(const BearParam* definition);      // takes the geometry only

    // The frequencies of the bearing, as multiples of the speed: of the cage, of a rolling element, and of
    // the elements passing the outer and the inner ring.
    double GetFTF() const;
    double GetBSF() const;
    double GetBPFO() const;
    double GetBPFI() const;

private:
    bool HasFactors() const { return bearing.flags & BearParam::FLAG_FACTORS; }
    double GetRatio() const;  // element diameter / pitch diameter * cos(contact angle)
};
inline constexpr BearSettings BearSettings::def{};

/// Kept for other programs; has no effect here.
struct SpeedSource : Record<SpeedSource> {
    static const SpeedSource def;

    uint32_t words[2] = {};

    auto Fields() { return std::tie(words); }
};
inline constexpr SpeedSource SpeedSource::def{};

struct MeasPlaceParam : Record<MeasPlaceParam> {
    static const MeasPlaceParam def;

    uint32_t acCount = 4;
    ACSensorParam ac[4];
    uint32_t dcCount = 4;
    DCSensorParam dc[4];
    uint32_t tachoCount = 1;
    TachoSensorParam tacho;
    TriggerParam trigger;
    IsoSettings iso[4];         // one for each AC input
    BearSettings bearings[4];   // one for each AC input
    double defaultSpeed = 0;    // Hz; 0 for none
    uint32_t prolongation = 0;  // s, added to the settling time
    SpeedSource speedSource;
    uint8_t kept1 = 1;  // without an effect, like kept2
    uint8_t runup = 0;  // 1: a route measures this place as a run-up
    uint32_t kept2 = 0;

    auto Fields() {
        return std::tie(acCount, ac, dcCount, dc, tachoCount, tacho, trigger, iso, bearings, defaultSpeed,
                        prolongation, speedSource, kept1, runup, kept2);
    }

    /// The counts are fixed, whatever a file brought in.
    void BeforeWrite() {
        acCount = 4;
        dcCount = 4;
        tachoCount = 1;
    }

    bool operator==(const MeasPlaceParam& other) const;  // without regard to the counts
};
inline constexpr MeasPlaceParam MeasPlaceParam::def{};

// Copy one flag for each of the four inputs.
void CopyAcFlags(const bool (&source)[4], bool (&target)[4]);
void CopyDcFlags(const bool (&source)[4], bool (&target)[4]);

}  // namespace kovra
