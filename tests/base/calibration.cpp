#include "base/calibration.h"

#include "instrument.h"

namespace {

using namespace base;

class Calibration : public Instrument {};

TEST_F(Calibration, TellsWhetherTheCertificateHolds) {
    std::tm now;
    kovra::gettime(now);
    kovra::TimeInfo date;
    kovra::tm2tinfo(now, date);
    const std::string today = calibration::dateText(date);
    const std::string bad = "Error while checkig calibration info - bad format";
    const struct {
        std::string file, message, calibrated, expires;
    } cases[] = {
        {"2024-12-31 by X\n2099-1-2\n", "", "2024-12-31", "2099-1-2"},
        {"2024-12-31\n2025-12-31\n", "Calibration out of date", "2024-12-31", "2025-12-31"},
        {"2024-12-31\n" + today + "\n", "Calibration out of date", "2024-12-31", today},
        {"2024-12-31\n2099-12-31", bad, "???", "???"},
        {"2024/12/31\n2099/12/31\n", bad, "???", "???"},
        {"2024 -12-31\n2099-12-31\n", bad, "???", "???"},
        {"", bad, "???", "???"},
    };
    for (const auto& [file, message, calibrated, expires] : cases) {
        SCOPED_TRACE(file);
        folder.Write(paths::getCalibration(), file);
        EXPECT_EQ(calibration::GetMessage(), message);
        EXPECT_EQ(calibration::GetCalibrationDate(), calibrated);
        EXPECT_EQ(calibration::GetExpirationDate(), expires);
    }

    std::filesystem::remove(paths::getCalibration());
    EXPECT_EQ(calibration::GetMessage(), "");
    EXPECT_EQ(calibration::GetCalibrationDate(), "");
    EXPECT_EQ(Logged().back(), "0 base::calibration::GetMessage: file doesn't exist");

    std::filesystem::create_directory_symlink(paths::datadir, paths::getCalibration());
    EXPECT_EQ(calibration::GetMessage(), "Error while checkig calibration info - Is a directory");
}

}  // namespace
