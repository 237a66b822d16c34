#include "wrapper/run/recorderpreview.h"

#include <cmath>
#include <fstream>

#include "base/instrument.h"
#include "engine/framedata.h"
#include "engine/sample.h"

namespace {

using Floats = std::vector<float>;

constexpr int PACKETS = 16;
constexpr int SAMPLES = 8 * PACKETS;

/// AC 2 with 100 mV/g and AC 4 with 50, DC 1 and the tacho.
kovra::SignalSourceParam Source() {
    kovra::SignalSourceParam source;
    source.settings.acUsed[0] = 0;
    source.settings.acUsed[1] = source.settings.acUsed[3] = 1;
    source.settings.dcUsed[0] = 1;
    source.settings.tachoUsed = 1;
    source.packets_in_frame = PACKETS;
    source.ac[1].sensitivity = 100;
    source.ac[3].sensitivity = 50;
    source.tacho.pulsesPerRotation = 2;
    return source;
}

class PreviewOfARecording : public Instrument {
protected:
    template <class T>
    void Append(const T* data, size_t count) {
        std::ofstream(path, std::ios::binary | std::ios::app)
            .write(reinterpret_cast<const char*>(data), static_cast<std::streamsize>(count * sizeof(T)));
    }

    const std::string path = folder.Path("recorded");
};

TEST_F(PreviewOfARecording, IsReadAsFarAsItGoes) {
    for (float i = 0; i < 3; ++i) {
        const float record[] = {25 + i, 7 + i, -i, i, -10 * i, 10 * i};
        Append(record, std::size(record));
    }
    Append("half", 4);

    wrapper::RecorderPreviewPreview preview(Source(), path, 5);
    ASSERT_TRUE(preview.Start());
    preview.WaitForFinishNoStop();
    for (const std::string& line : Logged())
        EXPECT_EQ(line.find("reading done"), std::string::npos) << "the fourth record is cut short";
    EXPECT_EQ(preview.m_tacho[0].m_min, (Floats{25, 26, 27}));
    EXPECT_EQ(preview.m_dc[0].m_min, (Floats{7, 8, 9}));
    EXPECT_EQ(preview.m_ac[1].m_min, (Floats{0, -1, -2}));
    EXPECT_EQ(preview.m_ac[1].m_max, (Floats{0, 1, 2}));
    EXPECT_EQ(preview.m_ac[3].m_max, (Floats{0, 10, 20}));
    EXPECT_TRUE(preview.m_ac[0].m_min.empty());
    EXPECT_TRUE(preview.m_dc[0].m_max.empty());

    wrapper::RecorderPreviewBuffer taken{{5}, {6}};
    {
        const std::lock_guard lock(preview);
        wrapper::move(preview.m_ac[1], taken);
    }
    EXPECT_EQ(taken.m_min, (Floats{5, 0, -1, -2}));
    EXPECT_EQ(taken.m_max, (Floats{6, 0, 1, 2}));
    EXPECT_TRUE(preview.m_ac[1].m_min.empty());
    EXPECT_TRUE(preview.m_ac[1].m_max.empty());

    wrapper::RecorderPreviewPreview shorter(Source(), path, 2);
    shorter.Start();
    shorter.WaitForFinishNoStop();
    EXPECT_EQ(shorter.m_tacho[0].m_min, (Floats{25, 26}));

    wrapper::RecorderPreviewPreview missing(Source(), folder.Path("missing"), 2);
    missing.Start();
    missing.WaitForFinishNoStop();
    EXPECT_TRUE(missing.m_tacho[0].m_min.empty());
}

TEST_F(PreviewOfARecording, IsMadeOfItsData) {
    const kovra::SignalSourceParam source = Source();
    float samples[2][SAMPLES] = {};
    const uint8_t pulses[SAMPLES] = {};
    engine::PinSignal signals[2];
    for (int i = 0; i < 2; ++i) {
        signals[i].data = samples[i];
        signals[i].datalen = signals[i].readylen = SAMPLES;
    }
    engine::PinTrig tacho;
    tacho.data = pulses;
    tacho.datalen = tacho.readylen = SAMPLES;
    uint8_t head[16] = {'R', 'X', 'C'};
    engine::dc2frame(1500, head + 7);
    engine::FrameData data{.head = head, .tachos = &tacho, .datalen = SAMPLES};
    data.acs[1] = &signals[0];
    data.acs[3] = &signals[1];
    containers::Signal<uint8_t> frame;
    for (int number = 0; number < 2; ++number) {
        for (int i = 0; i < SAMPLES; ++i) {
            samples[0][i] = static_cast<float>(100 * number + i);
            samples[1][i] = -samples[0][i];
        }
        ASSERT_TRUE(engine::code(data, source, static_cast<uint8_t>(number), frame));
        Append(frame.Data(), frame.Len());
    }

    // With a damaged header nothing is read.
    kovra::SignalSourceParam endless = source, late = source, headless = source;
    endless.packets_in_frame = late.triggerDelay = 0x8000000;
    headless.packets_in_frame = 0;
    headless.headByteCount = 8;
    for (const kovra::SignalSourceParam& damaged : {endless, late, headless}) {
        wrapper::RecorderPreviewData none(damaged, path, 3);
        ASSERT_TRUE(none.Start());
        none.WaitForFinishNoStop();
        EXPECT_TRUE(none.m_ac[1].m_min.empty());
    }

    wrapper::RecorderPreviewData preview(source, path, 3);
    ASSERT_TRUE(preview.Start());
    preview.WaitForFinishNoStop();
    ASSERT_EQ(preview.m_ac[1].m_min.size(), 2 * SAMPLES);
    ASSERT_EQ(preview.m_ac[3].m_min.size(), 2 * SAMPLES);
    EXPECT_TRUE(preview.m_ac[1].m_max.empty());
    for (int i = 0; i < SAMPLES; ++i) {
        EXPECT_NEAR(preview.m_ac[1].m_min[SAMPLES + i], (100 + i) / 100., 1e-4);
        EXPECT_NEAR(preview.m_ac[3].m_min[SAMPLES + i], -(100 + i) / 50., 1e-4);
    }
    ASSERT_EQ(preview.m_dc[0].m_min.size(), 2);
    EXPECT_NEAR(preview.m_dc[0].m_min[1], 1500, 1) << "every other head has them";
    EXPECT_EQ(preview.m_tacho[0].m_min, (Floats{0, 0}));
}

TEST_F(PreviewOfARecording, EndsWithItsOwner) {
    std::ofstream(path, std::ios::binary).close();
    std::filesystem::resize_file(path, uint64_t{24} << 30);
    wrapper::RecorderPreviewPreview preview(Source(), path, uint64_t{1} << 30);
    preview.Start();
    while (preview.m_exec) {
        const std::lock_guard lock(preview);
        if (!preview.m_tacho[0].m_min.empty()) break;
    }
    EXPECT_TRUE(preview.m_exec);
}

}  // namespace
