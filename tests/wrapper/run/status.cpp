#include <gtest/gtest.h>

#include "graphic/fonts.h"
#include "graphic/sheet.h"
#include "gui/symbols.h"
#include "text/strings.h"
#include "wrapper/run/enginestatus.h"
#include "wrapper/run/measstatus.h"
#include "wrapper/run/recorder.h"

namespace {

namespace color = graphic::color;

TEST(MeasStatus, NamesTheWorstProblem) {
    engine::Meas meas;
    kovra::DataCellTypeParam orbit;
    orbit.type = kovra::DataType::Orbit;
    orbit.orbit = {.orbit_channel1 = 0, .orbit_channel2 = 2};
    meas.SetParam(orbit);
    const struct {
        uint32_t status;
        double speed;
        const char* detail;
    } rows[] = {
        {0x4 | 0x8 | 0x1, 0, "ICP Error 1 ,3"},
        {0x2, 0, "Overload 3"},
        {0x80, 0, "No speed"},
        {0x80, 12.5, "Low speed"},
        {0x80, 50, "Tacho Error"},
        {0x100 | 0x400, 0, "High speed"},
        {0x200, 0, "Unstable amplitude"},
        {0x400 | 0x800, 0, "Unstable phase"},
        {0x800, 0, "Unstable speed"},
        {0x8000, 0, "???"},
    };
    for (const auto& [status, speed, detail] : rows) {
        wrapper::MeasStatus problems;
        meas.GetHead().status = 0;
        problems.check(meas);
        EXPECT_TRUE(problems.isOk());
        meas.GetHead().status = status;
        meas.GetHead().speed = speed;
        problems.check(meas);
        EXPECT_FALSE(problems.isOk());
        EXPECT_EQ(problems.getDetail(true), detail);
    }
    meas.GetHead().status = 0x4;
    wrapper::MeasStatus problems;
    problems.check(meas);
    EXPECT_EQ(problems.getDetail(false), "ICP Error");

    text::MeasError.IcpError = "Ошибка датчика вибрации";  // two bytes a letter
    meas.GetHead().status = 0x4 | 0x8;
    problems.check(meas);
    EXPECT_EQ(problems.getDetail(true), "Ошибка датчика вибрации 1 ,3");
    text::MeasError.SetDefaults();

    EXPECT_EQ(wrapper::recErrMsg(engine::RecorderStat::NoSpace), "Not enough space");
    EXPECT_EQ(wrapper::recErrMsg(engine::RecorderStat::Ok), "Internal error");
}

TEST(EngineStatus, SaysWhatTheEngineDoes) {
    using Status = engine::Engine::Status;
    const struct {
        Status status;
        const char* words;
        const graphic::Color& square;
    } rows[] = {
        {{.settling = true, .speedDetection = true}, "speed detection", color::err},
        {{.settling = true, .settleSeconds = 3}, "meas", color::err},
        {{.settling = true, .settleSeconds = 8, .settleRemaining = 5}, "init (5s)", color::err},
        {{.settling = false, .waitRetrig = true, .waitTrig = true}, "wait retrig", color::wrn},
        {{.settling = false, .waitRetrig = true, .manualRunup = true}, "wait retrig (press ok)", color::wrn},
        {{.settling = false, .waitTrig = true, .manualTrigSource = true}, "wait trig (press ok)", color::wrn},
        {{.settling = false}, "meas", color::err},
    };
    const auto expect = [](const std::string& words, const graphic::Color* square) {
        graphic::Sheet sheet(234, 20);
        graphic::Painter& painter = sheet.painter;
        painter.SetFont(graphic::fonts::get(0));
        if (square) {
            painter.SetColor(*square);
            painter.TextRT(230, 2, gui::symbols::getrect());
        }
        painter.SetColor(color::graphFrg);
        painter.TextRT(230 - gui::symbols::getrectwidth(), 2, words.c_str());
        return sheet.Pixels();
    };
    const auto draw = [](const wrapper::EngineStatus& status, const char* prefix, bool drawn = true) {
        graphic::Sheet sheet(234, 20);
        EXPECT_EQ(status.drawRightTop(sheet.painter, 230, 2, prefix), drawn);
        return sheet.Pixels();
    };
    for (const auto& row : rows) {
        wrapper::EngineStatus status;
        status.setRunning(true);
        status.setStatus(row.status);
        EXPECT_EQ(draw(status, nullptr), expect(row.words, &row.square)) << row.words;
        status.setStatus(row.status);
        EXPECT_EQ(draw(status, "x "), expect(std::string("x ") + row.words, nullptr)) << "the square blinks";
    }
    wrapper::EngineStatus status;
    draw(status, nullptr, false);
    status.setDone(true);
    EXPECT_EQ(draw(status, "x "), expect("done", &color::ok));
}

}  // namespace
