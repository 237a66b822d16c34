#include "kovra/extra/condition.h"

#include <cmath>

#include "kovra/measure/records.h"

namespace kovra {
namespace {

TEST(Condition, Rules) {
    const struct {
        int type;
        double value;
        bool holds;
    } cases[] = {
        {0, NAN, true}, {1, 2, true}, {1, 2.00001, false}, {1, NAN, false}, {2, 2, true},  {2, 1.9, false},
        {4, 2, true},   {4, 3, true}, {4, 3.1, false},     {3, 2, false},   {5, 2, false},
    };
    for (const auto& c : cases) {
        const ConditionParam condition{
            .m_limit1 = 2, .m_type = static_cast<ConditionParam::Type>(c.type), .m_limit2 = 3};
        EXPECT_EQ(condition.ConditionOccursStatic(c.value), c.holds) << c.type << ' ' << c.value;
    }
    // For a binary input AtMost means 0, and AtLeast anything else. Only Between has limits.
    const char* states[] = {"1111", "1000", "0111", "0000", "0011"};
    for (int type = 0; type < 5; ++type) {
        const ConditionParam condition{
            .m_limit1 = 2, .m_type = static_cast<ConditionParam::Type>(type), .m_limit2 = 3};
        for (uint8_t value = 0; value < 4; ++value)
            EXPECT_EQ(condition.ConditionOccursBinary(value), states[type][value] == '1') << type;
    }
    EXPECT_TRUE(Condition::IsConditionAbleType(DataType::Smax));
    EXPECT_FALSE(Condition::IsConditionAbleType(DataType::Spec));
}

TEST(Condition, FileFormat) {
    ConditionParam param{.m_text = L"ab", .m_limit1 = 5, .m_type = ConditionParam::AtMost};
    const FileBytes file = RecordBytes(4, b('a'), b(0), b('b'), b(0), 5., 1, GetUndefinedValue());
    EXPECT_EQ(Written(param), file);
    ConditionParam read;
    EXPECT_EQ(Read(read, RecordBytes(4, b('a'), b(0), b('b'), b(0))), Ret::NoError);
    EXPECT_TRUE(read == ConditionParam{.m_text = L"ab"});

    Condition condition;
    EXPECT_TRUE(condition.m_item.IsDataCell());
    condition.m_param = param;
    EXPECT_EQ(Written(condition), RecordBytes(Written(condition.m_item), file));
    Condition again;
    EXPECT_EQ(Read(again, Written(condition)), Ret::NoError);
    EXPECT_TRUE(again == condition);
    EXPECT_FALSE(again == Condition::def);
    ReadDamaged(param, [](ConditionParam&) {});
}

}  // namespace
}  // namespace kovra
