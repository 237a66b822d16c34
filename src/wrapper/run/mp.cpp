#include "wrapper/run/mp.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include "graphic/fonts.h"
#include "gui/messagebox.h"
#include "instrument/sensors.h"
#include "text/strings.h"
#include "wrapper/texts/texts.h"

namespace wrapper::mp {

namespace {

using kovra::ACSensorParam;
using kovra::DCSensorParam;

struct Entry {
    std::string label;
    std::string description;
};

/// The inputs of one sort that a measurement uses, with the sensors that the place has for them. AC and DC
/// inputs differ in these functions only.
template <class Sensor>
struct Inputs {
    std::vector<int> channels;
    const Sensor (&place)[4];
    instrument::SensorChecks& checks;
    Sensor* (*get)(int channel);
    void (*set)(int channel, const Sensor& sensor);
    bool (*channel2str)(uint32_t channel, text::formater& out);
    bool (*sensor2str)(const Sensor& sensor, text::formater& out);

    /// Chooses the used channels for which the place has a sensor. The others stay as they are.
    void Choose(const std::set<uint8_t>& used, int count) {
        for (const uint8_t ch : used) {
            if (ch < count && !place[ch].unit.IsNone()) channels.push_back(ch);
        }
    }

    /// Whether the place names a sensor that the instrument has already, whose settings then stay.
    bool IsKnown(int ch) const { return *place[ch].name && place[ch].EqNameAndFlag(*get(ch)); }

    /// Whether the instrument has the sensor already, wherever it sits. An unnamed one may differ a little.
    bool IsSame(int ch) const {
        Sensor placed = *get(ch);
        placed.angle = place[ch].angle;
        return IsKnown(ch) || (!*place[ch].name && place[ch].Eq(placed));
    }

    /// Whether the sensors of all chosen channels were compared before, and the instrument still has them.
    /// From now on they count as compared.
    bool AreLoaded() {
        bool loaded = true;
        for (const int ch : channels) {
            loaded = loaded && checks[ch] && IsSame(ch);
            checks[ch] = true;
        }
        return loaded;
    }

    /// The sensor that the channel is to have. While all are the same, what was typed on the instrument
    /// stays. Where the sensor sits is the place's to say, if it knows.
    Sensor GetNew(int ch, bool areSame) const {
        const Sensor& own = *get(ch);
        Sensor sensor = areSame || IsKnown(ch) ? own : place[ch];
        const bool isPlaced = kovra::IsSensorAngleDefined(place[ch].angle);
        if (IsSame(ch)) sensor.angle = isPlaced ? place[ch].angle : own.angle;
        return sensor;
    }

    void List(bool areSame, std::vector<Entry>& entries) const {
        for (const int ch : channels) {
            const Sensor sensor = GetNew(ch, areSame);
            text::formaterex label(256);
            sensorcaption2str(sensor.name, sensor.flags, label);
            if (label.Length() > 0) label.AddC(' ');
            label.AddStr(text::Common.PrepositionOn_OnChannel);
            label.AddC(' ');
            channel2str(ch, label);
            label.AddStr(": ");
            text::formaterex description(128);
            sensor2str(sensor, description);
            entries.push_back({label.Finish(), description.Finish()});
        }
    }

    void Load(bool areSame) const {
        for (const int ch : channels) {
            const Sensor sensor = GetNew(ch, areSame);
            if (sensor != *get(ch)) set(ch, sensor);
        }
    }
};

double knownPulses = 1;  // per rotation, as the user knows them

/// Whether the user need not be told of the pulses. From now on these are the known ones.
bool KnowsPulses(double pulses) {
    return std::exchange(knownPulses, pulses) == pulses || pulses == 1;
}

Entry DescribePulses(double pulses) {
    text::formaterex label(128), description(32);
    tachoparam2str(pelta::ParamsTacho::PulsesPerRotation, label);
    label.AddStr(": ");
    double2str(pulses, description);
    return {label.Finish(), description.Finish()};
}

void ShowEntries(const std::vector<Entry>& entries) {
    graphic::Font* const font = graphic::fonts::get(gui::Messagebox::getLinesFont(true));
    const bool fits = std::ranges::all_of(entries, [font](const Entry& entry) {
        const std::string line = entry.label + entry.description;
        return graphic::fonts::getfontwidth(font, line.c_str()) <= gui::Messagebox::getMaxWidth();
    });
    std::vector<std::string> lines;
    for (const auto& [label, description] : entries) {
        if (fits) {
            lines.push_back(label + description);
        } else {
            lines.push_back(label);
            lines.push_back("    " + description);
        }
    }
    const std::string& title = entries.size() > 1 ? text::Common.UsedSensors : text::Common.UsedSensor;
    gui::Messagebox::Show(graphic::color::wrn, gui::Messagebox::Ok, title, &lines);
}

}  // namespace

void SetDefaults(kovra::MeasPlaceParam& place) {
    place = instrument::GetMp();
}

bool loadSensors(const kovra::MeasPlaceParam& place, const std::set<uint8_t>& acChannels,
                 const std::set<uint8_t>& dcChannels, double pulses) {
    instrument::SetSettlingProlongation(place.prolongation);

    Inputs<ACSensorParam> ac{
        {}, place.ac, instrument::GetAcChecks(), instrument::GetAc, instrument::SetAc, ac2str, acsensor2str};
    Inputs<DCSensorParam> dc{
        {}, place.dc, instrument::GetDcChecks(), instrument::GetDc, instrument::SetDc, dc2str, dcsensor2str};
    ac.Choose(acChannels, instrument::GetAcCnt());
    dc.Choose(dcChannels, instrument::GetDcCnt());
    const bool acLoaded = ac.AreLoaded();
    const bool dcLoaded = dc.AreLoaded();
    const bool areSame = acLoaded && dcLoaded;
    const bool hasNews = !KnowsPulses(pulses) || !areSame;
    if (hasNews) {
        std::vector<Entry> entries;
        ac.List(areSame, entries);
        dc.List(areSame, entries);
        if (pulses != 1) entries.push_back(DescribePulses(pulses));
        ShowEntries(entries);
    }
    ac.Load(areSame);
    dc.Load(areSame);
    if (hasNews) instrument::setupHw();
    return hasNews;
}

bool loadSensor(uint8_t channel, const ACSensorParam& sensor) {
    if (channel >= instrument::GetAcCnt()) return false;
    kovra::MeasPlaceParam place = instrument::GetMp();
    place.ac[channel] = sensor;
    return loadSensors(place, {channel}, {});
}

void TellPulses(double pulses) {
    if (!KnowsPulses(pulses)) ShowEntries({DescribePulses(pulses)});
}

}  // namespace wrapper::mp
