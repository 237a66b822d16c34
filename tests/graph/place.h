#pragma once

#include <gtest/gtest.h>
#include <string>

#include "files.h"
#include "graph/cell.h"
#include "graph/results.h"
#include "kovra/core/time.h"
#include "wrapper/run/limitschecker.h"

/// So many minutes after 9 o'clock on 4 May 2026.
inline kovra::_FILETIME At(int minute) {
    return kovra::_FILETIME::FromTicks(134223588000000000) + int64_t{600'000'000} * minute;
}

/// A data cell with its results on the disk.
struct Place {
    explicit Place(const kovra::DataCellTypeParam& definition,
                   const std::string& name = "Pump DE horizontal") {
        kovra::kovra_item item;
        item.id = 7;
        item.data.level = kovra::LVL_DATA;
        item.data.datacell.definition = definition;
        item.SetName({name});
        EXPECT_TRUE(cell.SetItem(item));
    }
    explicit Place(kovra::DataType type) : Place(Definition(type)) {}

    std::string File() const { return folder.Path("Data_00007.bin"); }

    /// A new result, as the engine delivers it.
    template <class Value>
    void Measure(Value value) {
        const kovra::DataCellTypeParam& definition = cell.m_item.data.datacell.definition;
        const int length = definition.GetStaticCnt() > 0 ? 1 : definition.GetOutDataLen();
        Fill(cell.m_live, definition, length, value);
        cell.m_live.m_head.id = cell.m_item.id;
        cell.m_live.m_newData = true;
        cell.RefreshMeas();
    }
    void MeasureValue(double value) {
        Measure([=](uint32_t, uint32_t) { return value; });
    }

    bool Save(int minute) { return cell.SaveData(folder.Path(), At(minute)); }

    /// Loads and shows the trend, as a measurement set does with its only cell.
    void LoadTrend() {
        cell.SetWaitingLoading();
        cell.SetLoading();
        cell.LoadTrend(folder.Path());
        cell.SetLoaded();
        ShowLast();
    }
    void ShowLast() {
        from = kovra::MAX_FTIME;
        to = kovra::MIN_FTIME;
        cell.GetTrendInterval(from, to);
        cell.SetTrendRef(from);
        cell.SetTrendMinMax(from, to);
        cell.SetTrendActual(to);
    }

    /// The first value of the shown result, -1 for none.
    float Shown() const {
        return cell.m_shown.m_status == engine::Meas::Done
                   ? cell.m_shown.m_sampleSignals.at(0).signal.Element(0)
                   : -1;
    }

    TempFolder folder;
    wrapper::AlarmsPool alarms;
    graph::Cell cell{alarms};
    kovra::_FILETIME from;
    kovra::_FILETIME to;
};
