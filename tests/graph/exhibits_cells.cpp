#include "graph/gallery.h"
#include "graph/place.h"
#include "kovra/project/projectanalyser.h"

namespace {

using kovra::DataType;

/// The side file of a project with limits for the cell.
Json::Value Limits(const char* type = "user") {
    Json::Value extras;
    Json::Value& limits = extras["limits"];
    limits["alarms"] = kovra::ProjectAnalyser::GetDefaultAlarms();
    Json::Value& entry = limits["7"];
    entry["type"] = type;
    for (const double limit : {2.3, 4.5, 7.1})
        entry["lim_vals"].append(limit);
    for (const unsigned alarm : {1, 2, 3, 4})
        entry["alarm_ids"].append(alarm);
    entry["lim_unit"] = kovra::Unit::mm_in_sec.ToJson();
    return extras;
}

kovra::DataCellTypeParam Velocity() {
    kovra::DataCellTypeParam definition = Definition(DataType::Stat);
    definition.SetUnit(&kovra::Unit::mm_in_sec);
    return definition;
}

using Prepare = std::function<void(Place&)>;

GraphExhibit::Draw Cell(const kovra::DataCellTypeParam& definition, Prepare prepare) {
    return [=, place = std::shared_ptr<Place>()](graphic::Painter& painter, graphic::Region region) mutable {
        if (!place) {
            place = std::make_shared<Place>(definition);
            prepare(*place);
        }
        if (!MakeRoom(region, place->cell.GetMinHeight())) return;
        place->cell.SetSelected(region.y1 == 0);
        place->cell.SetRegion(region);
        place->cell.Draw(painter);
    };
}

Prepare Measured(std::vector<double> values) {
    return [=](Place& place) { place.Measure([&](uint32_t, uint32_t signal) { return values[signal]; }); };
}

Prepare Judged(double value) {
    return [=](Place& place) {
        static const Json::Value extras = Limits();
        place.cell.m_item.extras = &extras;
        place.MeasureValue(value);
    };
}

/// A result beside the value of an acceptance test.
Prepare Compared(Prepare measured) {
    return [=](Place& place) {
        measured(place);
        const std::string path = place.folder.Path("plant/ref/Ref_00007.bin");
        kovra::ProjectAnalyser project;
        kovra::StreamFileBuffered file;
        project.Save(place.folder.Path(), "plant");
        place.folder.Write("plant/ref/Ref_00007.bin", "");
        file.OpenForWritingTrunc(path.c_str());
        kovra::ReferenceValue::Save(file, 1.64, At(0), 0, &place.cell.m_item.data.datacell.definition);
        file.Close();
        place.cell.LoadRef(&project);
    };
}

Prepare Recorded(engine::RecorderStat status) {
    return [=](Place& place) {
        engine::Meas& store = place.cell.m_shown;
        store.m_status = engine::Meas::Done;
        engine::RecorderReport& report = store.m_recorderReports.at(0);
        report.framesWritten = 1500;
        report.frameInterval = 1'250'000;
        report.dataBytesWritten = 61'440'000;
        report.status = status;
    };
}

/// Results over four weeks, in which something wears out, and once the sensor's cable was broken.
Prepare Trend(bool judged, int count = 24) {
    return [=](Place& place) {
        static const Json::Value extras = Limits();
        if (judged) place.cell.m_item.extras = &extras;
        for (int i = 0; i < count; ++i) {
            place.Measure([=](uint32_t k, uint32_t signal) {
                const double wear = 1.8 + 0.4 * std::sin(i * 2.1) + 4.5 * std::pow(1.0 * i / count, 4);
                return signal == 0 ? wear / (1 + k) : std::fmod(40 + i * 3.5 + k * 50, 360) - 180;
            });
            if (i == 9) place.cell.m_live.m_head.status = kovra::DataHead::ICP_ERROR[0];
            place.Save(i * 28 * 24 * 60 / count);
        }
        place.LoadTrend();
    };
}

/// A result in a graph that the user has set like this.
Prepare With(const kovra::GraphProperties& properties, Prepare measured) {
    return [=](Place& place) {
        measured(place);
        EXPECT_TRUE(place.cell.SetProperties(properties));
    };
}

const GraphExhibit exhibits[] = {
    {"value", Cell(Velocity(), Measured({2.84}))},
    {"value_none", Cell(Velocity(), [](Place&) {})},
    {"value_ok", Cell(Velocity(), Judged(1.27))},
    {"value_warning", Cell(Velocity(), Judged(3.91))},
    {"value_danger", Cell(Velocity(), Judged(11.6))},
    {"value_overload", Cell(Velocity(),
                            [](Place& place) {
                                place.MeasureValue(7.7);
                                place.cell.m_shown.m_head.status = kovra::DataHead::OVERLOAD[0];
                            })},
    {"value_no_sensor", Cell(Velocity(),
                             [](Place& place) {
                                 Judged(0.02)(place);
                                 place.cell.m_shown.m_head.status = kovra::DataHead::ICP_ERROR[0];
                             })},
    {"value_no_speed", Cell(Velocity(),
                            [](Place& place) {
                                static const Json::Value extras = Limits("lumbo");
                                place.cell.m_item.extras = &extras;
                                place.MeasureValue(1.27);
                                place.cell.m_shown.m_head.speed = 0;
                            })},
    {"value_reference", Cell(Velocity(), Compared(Judged(3.91)))},
    {"spectrum_in_cell",
     Cell(Definition(DataType::Spec),
          [](Place& place) { FillSpectrum(place.cell.m_shown, Definition(DataType::Spec)); })},
    {"record", Cell(Definition(DataType::Record), Recorded(engine::RecorderStat::Ok))},
    {"record_full", Cell(Definition(DataType::Record), Recorded(engine::RecorderStat::NoSpace))},
    {"value_dc", Cell(Definition(DataType::Dc), Measured({-8.125}))},
    {"value_speed", Cell(Definition(DataType::Speed), Measured({24.75}))},
    {"value_smax", Cell(Definition(DataType::Smax), Measured({38.2}))},
    {"values_temperature", Cell(Definition(DataType::IrTemperature), Measured({63.4}))},
    {"values_amplitude_phase", Cell(Definition(DataType::Aps), Measured({2.84, -131.5}))},
    {"values_center_line", Cell(Definition(DataType::Gaps), Measured({112, -48}))},
    {"values_phase_shift", Cell(Definition(DataType::PhaseShift), Measured({0.874, 92.5, 0.99}))},
    {"values_ultrasound", Cell(Definition(DataType::Ultrasound), Measured({41.5, 12.7}))},
    {"trend", Cell(Velocity(), Trend(false))},
    {"trend_judged", Cell(Velocity(), Trend(true))},
    {"trend_long", Cell(Velocity(), Trend(false, 300))},
    {"trend_amplitude_phase", Cell(Definition(DataType::Aps), Trend(false))},
    {"trend_unit", Cell(Velocity(), With({.unit = kovra::Unit::inch_in_sec}, Trend(false)))},
    {"trend_peaks",
     Cell(Definition(DataType::Aps), With({.valueType = kovra::ValueTypes::ZeroPeak}, Trend(false)))},
    {"trend_orders", Cell(Definition(DataType::Orda), Trend(false))},
    {"trend_spectrum", Cell(Definition(DataType::Spec), Trend(false, 3))},
    {"trend_no_data", Cell(Velocity(),
                           [](Place& place) {
                               Trend(true)(place);
                               place.cell.SetTrendActual(At(5));
                           })},
    {"state_loading", Cell(Velocity(),
                           [](Place& place) {
                               place.cell.SetWaitingLoading();
                               place.cell.SetLoading();
                           })},
    {"state_unsupported", Cell(Definition(DataType::Oct), [](Place&) {})},
};

}  // namespace
