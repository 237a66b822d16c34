#include "engine/continual.h"

#include "base/instrument.h"
#include "engine/meas.h"
#include "kovra/core/time.h"
#include "kovra/measure/definitions.h"
#include "kovra/project/interface.h"
#include "kovra/project/trend.h"

namespace engine {
namespace {

constexpr uint32_t CELL = 7;

kovra::_FILETIME At(uint64_t tick) {  // since 1970
    return kovra::_FILETIME::FromTicks(116'444'736'000'000'000 + tick);
}

class ContinualSaving : public Instrument {
protected:
    ContinualSaving() {
        meas.m_head.id = CELL;
        meas.m_sampleSignals.at(0).signal.SetLen(1);
    }

    /// One frame of the engine with a new result; false when it could not be saved.
    bool Measure(uint64_t time) {
        meas.m_head.initial_time = At(time);
        meas.m_sampleSignals.at(0).signal.Element(0) = static_cast<float>(time);
        meas.m_newData = true;
        return saver.prepareSave(size) && saver.save(count);
    }

    /// The times of the saved results; negative for those with a definition.
    std::vector<int64_t> Saved() {
        kovra::StreamFileBuffered file;
        kovra::Trend trend;
        EXPECT_TRUE(file.OpenForReading(path.c_str()));
        EXPECT_TRUE(trend.ReadTrend(file, kovra::DataCellTypeParam::def, {}, CELL));
        std::vector<int64_t> times;
        for (const kovra::TrendItem& item : trend.Items()) {
            const auto time = item.head.time - At(0);
            EXPECT_EQ(item.values[0], time);
            times.push_back(item.head.hasDefinition ? -time : time);
        }
        return times;
    }

    const std::string path = folder.Path("Data_00007.bin");
    Meas meas{kovra::Define(kovra::DataType::Stat)};
    kovra::kovra_item item = kovra::kovra_item::def;
    Continual saver;
    uint32_t size = 0;
    uint32_t count = 0;
};

TEST_F(ContinualSaving, AddsToWhatTheCellHas) {
    meas.m_newData = true;
    meas.m_sampleSignals.at(0).signal.Element(0) = 1;
    ASSERT_TRUE(meas.AppendTo(path, At(1)));

    for (uint64_t time : {10, 20}) {
        ASSERT_TRUE(saver.start(&meas, path, &item));
        EXPECT_TRUE(saver.prepareSave(size) && saver.save(count));
        EXPECT_EQ(size, 0) << "nothing new";
        ASSERT_TRUE(Measure(time) && Measure(time + 1) && Measure(time + 2));
        EXPECT_EQ(size, 139);
        EXPECT_TRUE(saver.stop());
        EXPECT_TRUE(saver.stop());
    }
    meas.m_unfinished = true;
    EXPECT_TRUE(saver.start(&meas, path, &item) && Measure(30) && saver.stop());
    EXPECT_FALSE(meas.m_newData) << "nobody is asked to save a part of an average";
    EXPECT_EQ(count, 6);
    EXPECT_EQ(Saved(), (std::vector<int64_t>{-1, -10, 11, 12, -20, 21, 22}));
    EXPECT_EQ(item.data.datacell.preview.values[0], 22);
    EXPECT_EQ(item.data.datacell.datacell_flags, 1);

    EXPECT_FALSE(saver.start(&meas, folder.Path("no/file"), &item));
    EXPECT_EQ(Logged().back(),
              "3 runup file: error open " + folder.Path("no/file") + " No such file or directory");
}

TEST_F(ContinualSaving, CountsOnlyWhatIsSaved) {
    ASSERT_TRUE(saver.start(&meas, path, &item));
    ASSERT_TRUE(Measure(1) && saver.stop());
    const auto before = std::filesystem::file_size(path);
    for (rlim_t free = 0; free <= 139 * 2; free += 23) {
        std::filesystem::resize_file(path, before);
        const int saved =
            WithFullDisk(before + free + meas.m_param.SizeOf() + meas.m_acsensors.at(0).SizeOf(), [&] {
                count = 0;
                saver.start(&meas, path, &item);
                while (Measure(2 + count)) {
                }
                return meas.m_newData ? count : 99;  // nothing is closed, as when the process is killed
            });
        ASSERT_EQ(saved, free / 139);
        ASSERT_EQ(Saved().size(), 1 + free / 139);
    }
}

TEST_F(ContinualSaving, KnowsTheSpace) {
    uint32_t bytes = 0;
    EXPECT_TRUE(Continual::getAvail(folder.Path(), bytes));
    EXPECT_GT(bytes, 0);
    EXPECT_LE(bytes, Continual::spaceMax);
    EXPECT_FALSE(Continual::getAvail(folder.Path("no"), bytes));
}

}  // namespace
}  // namespace engine
