#include "graphic/picture.h"

#include <cstring>
#include <gtest/gtest.h>
#include <sstream>

#include "files.h"
#include "graphic/bmp.h"
#include "graphic/png.h"
#include "graphic/sheet.h"
#include "graphic/wmf.h"

namespace graphic {

/// A PNG of three pixels: opaque red, half green, nothing.
static constexpr unsigned char png[] = {
    0x89, 0x50, 0x4E, 0x47, 0x0D, 0x0A, 0x1A, 0x0A, 0x00, 0x00, 0x00, 0x0D, 0x49, 0x48, 0x44, 0x52,
    0x00, 0x00, 0x00, 0x03, 0x00, 0x00, 0x00, 0x01, 0x08, 0x06, 0x00, 0x00, 0x00, 0x1B, 0xE0, 0x14,
    0xB4, 0x00, 0x00, 0x00, 0x15, 0x49, 0x44, 0x41, 0x54, 0x08, 0xD7, 0x63, 0xF8, 0xCF, 0xC0, 0xF0,
    0x9F, 0xE1, 0x3F, 0x43, 0x3D, 0x03, 0x03, 0x03, 0x03, 0x00, 0x1E, 0x6C, 0x03, 0x7D, 0x6C, 0x54,
    0xF2, 0x25, 0x00, 0x00, 0x00, 0x00, 0x49, 0x45, 0x4E, 0x44, 0xAE, 0x42, 0x60, 0x82,
};

TEST(Picture, PngIsBlendedAndBmpIsCopied) {
    const TempFolder folder;
    folder.Write("a.png", std::string(std::begin(png), std::end(png)));
    Picture transparent;
    ASSERT_TRUE(transparent.Load(folder.Path("a.png")));
    EXPECT_EQ(transparent.GetWidth(), 3);
    EXPECT_EQ(transparent.GetHeight(), 1);

    Sheet sheet(3, 2);
    sheet.painter.FillRegion(0, 0, 2, 1);
    sheet.painter.DrawPicture(0, 0, transparent);
    EXPECT_EQ(sheet.At(0, 0), 0xFF0000u);
    EXPECT_EQ(sheet.At(1, 0) & 0x00FF00, 0x00FF00u);
    EXPECT_NEAR(sheet.At(1, 0) >> 16, 128, 1);
    EXPECT_EQ(sheet.At(2, 0), 0xFFFFFFu);

    Bmp bmp;
    ASSERT_TRUE(dump(sheet.GetSurface(), bmp));
    std::ostringstream file;
    ASSERT_TRUE(save(file, bmp));
    folder.Write("a.bmp", file.str());
    Picture opaque;
    ASSERT_TRUE(opaque.Load(folder.Path("a.bmp")));
    Sheet copy(3, 2);
    copy.painter.DrawPicture(0, 0, opaque);
    EXPECT_EQ(copy.Pixels(), sheet.Pixels());

    const std::vector<uint8_t> written = ToPng(bmp);
    folder.Write("b.png", std::string(written.begin(), written.end()));
    ASSERT_TRUE(opaque.Load(folder.Path("b.png")));
    Sheet second(3, 2);
    second.painter.DrawPicture(0, 0, opaque);
    EXPECT_EQ(second.Pixels(), sheet.Pixels());

    // A part, and parts that lie outside.
    Sheet part(3, 2);
    const Rectangle red = {0, 0, 1, 1};
    const Rectangle outside = {5, 5, 2, 2};
    part.painter.DrawPicture(2, 1, opaque, &red);
    part.painter.DrawPicture(0, 0, opaque, &outside);
    EXPECT_EQ(part.Pixels(), (std::vector<uint32_t>{0, 0, 0, 0, 0, 0xFF0000}));
}

TEST(Picture, FailedLoadLeavesThePictureEmpty) {
    const TempFolder folder;
    folder.Write("cut.png", std::string(std::begin(png), std::begin(png) + 60));
    folder.Write("text.png", "no picture");
    folder.Write("empty.png", "");
    for (const char* name : {"cut.png", "text.png", "empty.png", "missing.png"}) {
        Picture picture;
        ASSERT_TRUE(picture.Create(4, 4));
        EXPECT_FALSE(picture.Load(folder.Path(name))) << name;
        EXPECT_EQ(picture.GetWidth(), 0);
        EXPECT_EQ(picture.GetSurface(), nullptr);
        Sheet(4, 4).painter.DrawPicture(0, 0, picture);
    }
}

TEST(Picture, HasUpTo16MillionPixels) {
    const TempFolder folder;
    for (const int width : {4000, 4001}) {
        std::ostringstream file;
        ASSERT_TRUE(save(file, {width, 4000}));
        std::string bmp = file.str();
        bmp[10] += 8;  // two colours come first,
        bmp[28] = 1;   // then a bit for each pixel
        const int row = (width + 31) / 32 * 4;
        folder.Write("a.bmp", bmp + std::string(8 + row * 4000, '\0'));
        EXPECT_EQ(Picture().Load(folder.Path("a.bmp")), width == 4000);
    }

    const struct {
        char bits;
        uint32_t colors;
        bool isRead;
    } palettes[] = {{8, 256, true}, {8, 257, false}, {1, 0xFFFFFFFF, false}, {24, 1 << 24, true}};
    for (const auto& [bits, colors, isRead] : palettes) {
        std::ostringstream file;
        ASSERT_TRUE(save(file, {4, 4}));
        std::string bmp = file.str();
        bmp[28] = bits;
        std::memcpy(&bmp[46], &colors, sizeof colors);
        folder.Write("b.bmp", bmp + std::string(2000, '\0'));
        EXPECT_EQ(Picture().Load(folder.Path("b.bmp")), isRead) << colors;
    }
}

TEST(Filter, ReadsNothingOutsideTheSurface) {
    Sheet sheet(8, 8);
    sheet.painter.SetColor({0x12, 0x34, 0x56});
    sheet.painter.FillRegion(0, 0, 3, 7);
    const Filter pixels(sheet.GetSurface());
    EXPECT_EQ(pixels.GetColor(0, 0), 0x123456u);
    EXPECT_EQ(pixels.GetColor(-1, 0), 0u);
    EXPECT_EQ(pixels.GetColor(0, 8), 0u);
    EXPECT_TRUE(pixels.IsSingleColor({0, 0, 4, 8}));
    EXPECT_FALSE(pixels.IsSingleColor({0, 0, 5, 8}));
    EXPECT_FALSE(pixels.IsSingleColor({6, 0, 4, 4}));
    EXPECT_FALSE(pixels.IsSingleColor({0, -1, 4, 4}));
}

// Other programs read both formats.
TEST(Bmp, FileOfThreeByTwoPixels) {
    Sheet sheet(3, 2);
    sheet.painter.SetColor({1, 2, 3});
    sheet.painter.FillRegion(0, 0, 0, 0);
    sheet.painter.SetColor({4, 5, 6});
    sheet.painter.FillRegion(2, 1, 2, 1);
    Bmp bmp;
    ASSERT_TRUE(dump(sheet.GetSurface(), bmp));
    std::ostringstream file;
    ASSERT_TRUE(save(file, bmp));

    const unsigned char expected[] = {
        'B', 'M', 78, 0, 0,  0, 0, 0, 0, 0, 54, 0, 0, 0,  // size, place of the bits
        40,  0,   0,  0, 3,  0, 0, 0, 2, 0, 0,  0, 1, 0, 24, 0,
        0,   0,   0,  0, 24, 0, 0, 0,                            // 3 x 2, 1 plane, 24 bits
        0,   0,   0,  0, 0,  0, 0, 0, 0, 0, 0,  0, 0, 0, 0,  0,  //
        0,   0,   0,  0, 0,  0, 6, 5, 4, 0, 0,  0,               // the lower row first
        3,   2,   1,  0, 0,  0, 0, 0, 0, 0, 0,  0};
    EXPECT_EQ(file.str(), std::string(std::begin(expected), std::end(expected)));
}

TEST(Wmf, FileWithOnePicture) {
    Bmp bmp = {2, 1, std::vector<uint8_t>(8, 0xAB)};
    Wmf wmf;
    wmf.setMapMode(8);
    wmf.setWindowOrg(1, 2);
    wmf.setWindowExt(384, 300);
    wmf.drawBmp(0x00CC0020, 2, 1, 3, 4, 384, 300, 5, 6, bmp);
    wmf.end();

    std::vector<uint16_t> words(wmf.data().size() / 2);
    std::memcpy(words.data(), wmf.data().data(), wmf.data().size());
    const std::vector<uint16_t> expected = {
        1,      9,      0x0300, 63,     0,      0, 37, 0,  0,                  // head: size, largest record
        4,      0,      0x0103, 8,                                             // map mode
        5,      0,      0x020B, 2,      1,                                     // origin
        5,      0,      0x020C, 300,    384,                                   // extent
        37,     0,      0x0B41, 0x0020, 0x00CC, 1, 2,  4,  3, 300, 384, 6, 5,  // the picture
        40,     0,      2,      0,      1,      0, 1,  24, 0, 0,   8,   0, 0,
        0,      0,      0,      0,      0,      0, 0,  // its head
        0xABAB, 0xABAB, 0xABAB, 0xABAB,                // its bits
        3,      0,      0};
    EXPECT_EQ(words, expected);
}

}  // namespace graphic
