#include "wrapper/texts/words.h"

#include <cerrno>

#include "shown.h"

namespace {

/// The words of an enumeration as "a|b|c", from the number `first` on, as long as there are any.
template <class T>
std::string Words(bool (*word)(T, text::formater&), int first = 0) {
    std::string all;
    for (int i = first;; ++i) {
        const std::string next = Shown([&](text::formater& out) { return word(T(i), out); });
        if (next == "???" || next.empty()) break;
        all += (all.empty() ? "" : "|") + next;
    }
    const std::string none = Shown([&](text::formater& out) { return word(T(-1), out); });
    EXPECT_TRUE(none == "???" || none.empty()) << none << " of " << all;
    return all;
}

TEST(Words, StandForTheNumbersOfTheirEnumeration) {
    using namespace wrapper;
    ExpectShown({
        {Words(meastype2str, 1),
         "overall|time|orbit|spectrum|spec2|speed|dorn|dorn2|orders|1x amp+phase|fresp|g-demod overall|"
         "g-demod spectrum|g-demod time|dc|center line|smax|binary input|octave spectrum|sound level|"
         "equivalent sound level|cepstrum|vesko|phase shift|record|ir temperature|ultrasound"},
        {Words(detect2str), "RMS|True 0-P|True P-P|Crest|Kurtosis|AVG|Scaled 0-P|Scaled P-P"},
        {Words(dorndetect2str), "RMS|PEAK"},
        {Words(valuetype2str, 1), "0-P|P-P|RMS"},
        {Words(specwindow2str), "hanning|rectangular|transient|exponential|flat top"},
        {Words(specAvgType2str), "linear|peak hold|exponential"},
        {Words(specAvgTypeEx2str), "linear|peak hold|exponential|time synchro"},
        {Words<uint32_t>(statAvgType2str), "linear|maximum|minimum|median"},
        {Words(rectrig2str), "freerun|external|amplitude"},
        {Words(alarms2str), "lumbo|R13|F13|R24|F24|none"},
        {Words(scale2str), "max|auto|user"},
        {Words(metric2str), "lin|log|dB"},
        {Words(cursortime2str), "single|periodic|delta"},
        {Words(cursorspec2str), "single|harmonic|sideband|delta"},
        {Words(orbitview2str), "orbit|AB|XY"},
        {Words(graphlines2str), "continuous|discrete"},
        {Words(retrig2str), "single|retrig"},
        {Words(runupmode2str), "asap|manual|speed|time|time or speed|asap all"},
        {Words(trig2str), "freerun|external|manual|amplitude|tacho|manual sequential"},
        {Words(edge2str), "rising|falling"},
        {Words(im2str), "metric|imperial"},
        {Words(background2str), "black|white"},
        {Words(phaserange2str), "-180°;180°|0°;360°"},
        {Words(dateformat2str), "dd.mm.yyyy|yyyy/mm/dd|mm/dd/yyyy"},
        {Words(strobosource2str), "user|tacho"},
        {Words(balplanes2str, 1), "1|2"},
        {Words(balmachine2str),
         "intermediate rotor|overhung rotor|intermediate rotor|2 outside rotors|undef|undef|overhung rotor"},
        {Words(ballook2str), "right|left"},
        {Words(balrotation2str), "cw|ccw|undef"},
        {Words(balmode2str), "online meter|single"},
        {Words(errortype2str, 1),
         "invalid value|must be less than|must be less or equal to|must be greater than|"
         "must be greater or equal to|must be not equal to"},
    });
}

TEST(Words, OfSingleValues) {
    using kovra::RXC_Subtype;
    ExpectShown({
        {SHOWN(manualentry2str, RXC_Subtype::ManualEntry), "on"},
        {SHOWN(manualentry2str, RXC_Subtype::IsoRms), "off"},
        {SHOWN(resolutionbyfreq2str, 16), "frequency / 16"},
        {SHOWN(resolutionbyindex2str, 2), "speed / 16"},
        {SHOWN(gap2str, 255), "undef"},
        {SHOWN(gap2str, 0), "1"},
        {SHOWN(ac2str, 0), "AC1"},
        {SHOWN(dc2str, 2), "DC3"},
        {SHOWN(tacho2str, 0), "Tacho"},
        {SHOWN(sleep2str, 0), "never"},
        {SHOWN(sleep2str, 30), "30"},
        {SHOWN(balblades2str, 2), "not used"},
        {SHOWN(balblades2str, 3), "3"},
        {SHOWN(balcomponents2str, 0), "as plane 1"},
        {SHOWN(balcomponents2str, 1), "not used"},
        {SHOWN(balPlane2str, 1), "Plane 2"},
        {SHOWN(balPoint2str, 1), "Point B"},
        {wrapper::modul2str(instrument::Modules::Vesko), "VESKO"},
        {wrapper::modul2str(instrument::Modules::Ultrasound), "Ultrasound"},
        {wrapper::modul2str(instrument::Modules::None), "???"},
        {wrapper::modul2str(instrument::Modules(10)), "???"},
        {wrapper::subtype2str(RXC_Subtype::OverallSpec), "OVERALL SPECTRUM"},
        {wrapper::subtype2str(RXC_Subtype::ManualEntry), "???"},
        {SHOWN(interfaceerror2str, kovra::Ret::CorruptedData), "Corrupted Data"},
        {SHOWN(interfaceerror2str, kovra::Ret::ItemNotFound), "Error"},
        {SHOWN(interfaceerror2str, kovra::Ret(-1)), "Error"},
    });
    errno = 5;
    EXPECT_EQ(SHOWN(syserror2str, "read"), "read (5)");
    EXPECT_EQ(wrapper::GetReason(kovra::Ret::Write), "Writing error");
    EXPECT_EQ(wrapper::GetSystemReason(), "Input/output error");
    errno = ENOSPC;
    EXPECT_EQ(wrapper::GetReason(kovra::Ret::Write), "Not enough space");
    EXPECT_EQ(wrapper::GetSystemReason(), "Not enough space");
    errno = ENAMETOOLONG;
    EXPECT_EQ(wrapper::GetSystemReason(), "The name is too long");
    EXPECT_EQ(wrapper::GetReason(kovra::Ret::ItemExists), "Item exists")
        << "of which the system knows nothing";

    kovra::MeasTemplate measTemplate;
    measTemplate.name = "mine";
    EXPECT_EQ(wrapper::measTemplate2str(measTemplate), "mine");
    measTemplate.param.subtype = RXC_Subtype::IsoRms;
    EXPECT_EQ(wrapper::measTemplate2str(measTemplate), "ISO RMS");
}

TEST_F(ChosenSettings, GiveTheValueTypeWhereNoneIsChosen) {
    using enum kovra::ValueTypes;
    EXPECT_EQ(SHOWN(valuetype2str, Undefined), "RMS");
    Set({.valType = PeakPeak});
    EXPECT_EQ(SHOWN(valuetype2str, Undefined), "P-P");
    Set({.valType = Undefined});
    EXPECT_EQ(SHOWN(valuetype2str, Undefined), "???");
}

}  // namespace
