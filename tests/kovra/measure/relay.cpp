#include "kovra/measure/relay.h"

#include "kovra/measure/records.h"

namespace kovra {
namespace {

TEST(Relay, Records) {
    const FileBytes none = RecordBytes(0., 0., 0., 0.);
    EXPECT_EQ(Written(RelayAlarmTable::def), RecordBytes(0, none));

    RelayAlarmTable table;
    table.AddRow({.relay = 2, .usage = {1, 0, 0, 0, 1}});
    table.AddRow(RelayUssage::def);
    table.values.values[3] = 4.5;
    const FileBytes file = RecordBytes(2, RecordBytes(2, b(1), b(0), b(0), b(0), b(1)),
                                       RecordBytes(0, FileBytes(5)), RecordBytes(0., 0., 0., 4.5));
    EXPECT_EQ(file.size(), 70u);
    EXPECT_EQ(Written(table), file);
    RelayAlarmTable read;
    ASSERT_EQ(Read(read, file), Ret::NoError);
    EXPECT_EQ(read, table);
    read.rows[1].usage[4] = 1;
    EXPECT_FALSE(read == table);
    read.Clear();
    EXPECT_EQ(read.values, table.values);

    RelayParam relay;
    relay.name = L"K1";
    EXPECT_EQ(Written(relay), RecordBytes(0, 0, 0, b(0), 1, 1, 4, b('K'), b(0), b('1'), b(0)));

    ReadDamaged(table, [](RelayAlarmTable&) {});
    ReadDamaged(relay, [](RelayParam&) {});
}

TEST(Relay, RowsThatAFileLacks) {
    RelayAlarmTable table;
    ASSERT_EQ(Read(table, RecordBytes(3, RecordBytes(2, FileBytes(5)))), Ret::NoError);
    ASSERT_EQ(table.rows.size(), 3u);
    EXPECT_EQ(table.rows[0].relay, 2u);
    EXPECT_EQ(table.rows[2], RelayUssage::def);

    // A table with so many rows must be damaged, and maybe its size is, too.
    EXPECT_EQ(Read(table, RecordBytes(9)), Ret::StructSizeError);
    EXPECT_EQ(Read(table, Bytes(~0u, ~0u)), Ret::StructSizeError);
}

TEST(Relay, AlarmValuesThatAreNotSet) {
    RelayAlarmValues alarms;
    EXPECT_FALSE(alarms.IsAllNone());
    for (double& value : alarms.values)
        value = DBL_MAX;
    EXPECT_TRUE(alarms.IsAllNone());
    alarms.values[2] = 0;
    EXPECT_FALSE(alarms.IsAllNone());
}

}  // namespace
}  // namespace kovra
