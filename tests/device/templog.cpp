#include "device/templog.h"

#include <algorithm>
#include <cmath>

#include "base/instrument.h"

namespace {

namespace templog = device::templog;

uint16_t Word(double celsius) {
    return std::lround((celsius + 273.15) / 0.02);
}

class TempLog : public Instrument {
protected:
    ~TempLog() override { templog::stop(); }

    std::string File(const std::string& name = "temperature.txt") const {
        return folder.Read("data/log/" + name);
    }

    /// The last line without its date and its padding.
    std::string Last() const {
        const std::string text = File();
        EXPECT_GE(text.size(), 129);
        EXPECT_EQ(text.back(), '\n');
        const std::string line = text.substr(text.size() - 129, 128);
        return line.substr(20, line.find_last_not_of(' ') - 19);
    }
};

TEST_F(TempLog, FollowsTheExtremes) {
    templog::start();
    EXPECT_EQ(File(), "");
    EXPECT_EQ(File("temperatureBck.txt"), "-");

    templog::lg(0);  // no value
    EXPECT_EQ(File(), "");
    templog::lg(15000);
    EXPECT_EQ(Last(), "  26.9;  26.9;  26.9;  26.9;");

    const struct {
        uint16_t word;
        bool isWritten;
    } steps[] = {
        {15000 + 250, false},
        {15000 + 251, true},
        {15000 - 250, false},
        {15000 - 251, true},
        // A new extreme is written when it is over 5 degrees beyond the last one, or over 1 degree when that
        // was above 45 degrees Celsius or below 0.
        {Word(46), true},
        {Word(46.9), false},
        {Word(47.1), true},
        {Word(-2), true},
        {Word(-2.9), false},
        {Word(-3.1), true},
        {Word(0), false},
    };
    for (const auto& step : steps) {
        Logged();
        templog::lg(step.word);
        EXPECT_EQ(Logged().size(), step.isWritten) << step.word;
    }
    EXPECT_EQ(Last(), "  -3.1;  47.1;  -3.1;  47.1;");

    templog::lg(0xE12C);
    EXPECT_EQ(Last(), "  -3.1;  47.1;  -3.1;  47.1; ei2c");
    templog::lg(0x8001);
    Logged();
    templog::lg(0xE12C);
    templog::lg(0x8002);
    EXPECT_EQ(Logged(), Lines());
    EXPECT_EQ(Last(), "  -3.1;  47.1;  -3.1;  47.1; err ei2c");
    EXPECT_EQ(File().size(), 129);
}

TEST_F(TempLog, KeepsItsHistory) {
    std::string history;
    for (int i = 0; i < 5996; ++i)
        history += "2020/01/01 00:00:00;  20.0;  30.0;  10.0;  40.0;\n";
    history += "2020/01/01 00:00:00;  20.0;  30.0;  10.0;  99.0\n";  // a torn line
    history += "2020/01/01 00:00:00;     -;     -;     -;     -; err\n";
    history += "2020/01/01 00:00:00;  20.0;  30.0;  -5.0;  40.0;\n";
    history += "whatever\n";
    folder.Write("data/log/temperature.txt", history);

    templog::start();
    EXPECT_EQ(File("temperatureBck.txt"), history);
    const std::string kept = File();
    EXPECT_EQ(std::count(kept.begin(), kept.end(), '\n'), 5000);
    EXPECT_TRUE(history.ends_with(kept));

    templog::lg(0x8001);
    EXPECT_EQ(Last(), "     -;     -;  -5.0;  40.0; err");
    templog::lg(Word(-7));
    EXPECT_EQ(Last(), "  -7.0;  -7.0;  -7.0;  40.0; err");
    EXPECT_EQ(File().size(), kept.size() + 129);

    // The next run has a line of its own.
    templog::start();
    templog::lg(Word(20));
    EXPECT_EQ(Last(), "  20.0;  20.0;  -7.0;  40.0;");
    EXPECT_NE(File().find("  -7.0;  -7.0;  -7.0;  40.0; err"), std::string::npos);
}

TEST_F(TempLog, DoesWithoutAFile) {
    folder.Write("data/log/temperature.txt", "old\n");
    EXPECT_EQ(WithFullDisk(2,
                           [] {
                               templog::start();
                               templog::lg(15000);
                               return 7;
                           }),
              7);
    EXPECT_EQ(File(), "old\n");
}

}  // namespace
