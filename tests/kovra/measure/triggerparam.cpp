#include "kovra/measure/triggerparam.h"

#include "kovra/measure/records.h"

namespace kovra {
namespace {

TEST(TriggerParam, FileFormat) {
    const FileBytes file = RecordBytes(1, 0, 0, 1.f, b(0), 3, 1.f, 1.f, 0, 6.f, b(0), 1.f, 0.f, 0.f, b(0));
    EXPECT_EQ(file.size(), 55u);
    EXPECT_EQ(Written(TriggerParam::def), file);
    ReadDamaged(TriggerParam::def, [](TriggerParam&) {});
}

}  // namespace
}  // namespace kovra
