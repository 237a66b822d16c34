#include "kovra/measure/graphproperties.h"

#include "kovra/measure/records.h"

namespace kovra {
namespace {

TEST(GraphProperties, Record) {
    const FileBytes flags(11, 1);
    const FileBytes file = RecordBytes(b(1), 3, 0, 0, 0, 0, 1., 1., 0, 0, b(0), 0, 100., b(0), b(0), 0, 0,
                                       b(0), 0, 0, b(0), b(0), 120., FileBytes(5), b(0), 0, 0, 0, 0, 0, 0, 0,
                                       flags, Written(Unit::def), 0, 0, 1., 1., 0, 2, 0);
    EXPECT_EQ(file.size(), 208u);
    EXPECT_EQ(Written(GraphProperties::def), file);

    GraphProperties read;
    ASSERT_EQ(Read(read, RecordBytes(b(7), 8)), Ret::NoError);
    GraphProperties wanted;
    wanted.view1 = 7;
    wanted.view2 = 8;
    EXPECT_EQ(read, wanted);

    // Records of older programs may end in the middle of a list.
    for (const uint32_t size : {63u, 92u, 94u}) {
        FileBytes shorter(file.begin(), file.begin() + size);
        std::memcpy(shorter.data(), &size, sizeof size);
        EXPECT_EQ(Read(read, shorter), Ret::NoError) << size;
        EXPECT_EQ(read, GraphProperties::def) << size;
    }

    ReadDamaged(GraphProperties::def, [](GraphProperties& damaged) { damaged.GetValType(ValueTypes::Rms); });

    for (uint8_t& flag : wanted.show) {
        flag = 0;
        EXPECT_FALSE(read == wanted);
        ASSERT_EQ(Read(read, Written(wanted)), Ret::NoError);
        EXPECT_EQ(read, wanted);
    }
}

TEST(GraphProperties, ValueType) {
    GraphProperties graph;
    EXPECT_EQ(graph.GetValType(ValueTypes::Undefined), ValueTypes::Rms);
    EXPECT_EQ(graph.GetValType(ValueTypes::ZeroPeak), ValueTypes::ZeroPeak);
    graph.valueType = ValueTypes::PeakPeak;
    EXPECT_EQ(graph.GetValType(ValueTypes::ZeroPeak), ValueTypes::PeakPeak);
}

TEST(GraphProperties, FormsOfFftResults) {
    for (const auto& [form, orders] : {std::pair{0, 0}, {1, 1}, {2, 0}, {5, 0}}) {
        GraphProperties graph;
        graph.fftOutput = FftOutput{form};
        graph.SetOrdFftOutput();
        EXPECT_EQ(graph.fftOutput, FftOutput{orders}) << form;
    }

    struct : GraphPropertiesGlobals {
        Unit U1() const override { return Unit::mm; }
        Unit U2() const override { return Unit::g; }
        Unit U3() const override { return Unit::V; }
        Unit U4() const override { return Unit::newton; }
    } globals;
    const std::pair<Unit, Unit> formats[] = {
        {Unit::A, Unit::mA}, {Unit::mm, Unit::g}, {Unit::mm, Unit::V},      {Unit::mm, Unit::newton},
        {Unit::g, Unit::mm}, {Unit::V, Unit::mm}, {Unit::newton, Unit::mm}, {Unit::A, Unit::mA},
    };
    for (int32_t i = 0; i < 8; ++i)
        EXPECT_EQ(GraphProperties::GetFrfUnits(FrfFormats{i}, Unit::A, Unit::mA, globals), formats[i]) << i;
}

}  // namespace
}  // namespace kovra
