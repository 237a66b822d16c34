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
    const struct {
        int width, height;
        bool isRead;
    } sizes[] = {{4000, 4000, true}, {4001, 4000, false}, {20480, 1, true}, {20481, 1, false}};
    for (const auto& [width, height, isRead] : sizes) {
        std::ostringstream file;
        ASSERT_TRUE(save(file, {width, height}));
        std::string bmp = file.str();
        bmp[10] += 8;  // the pixels begin behind two colours
        bmp[28] = 1;   // a bit for each pixel
        const int row = (width + 31) / 32 * 4;
        folder.Write("a.bmp", bmp + std::string(8 + row * height, '\0'));
        EXPECT_EQ(Picture().Load(folder.Path("a.bmp")), isRead) << width;
    }
}

TEST(Picture, IsShrunkUntilItFits) {
    const struct {
        int width, height;
        int shownWidth, shownHeight;
    } sizes[] = {{400, 641, 200, 320},
                 {480, 501, 240, 251},
                 {1, 20480, 1, 320},
                 {20480, 1, 240, 1},
                 {100, 200, 100, 200}};
    for (const auto& [width, height, shownWidth, shownHeight] : sizes) {
        Picture picture;
        ASSERT_TRUE(picture.Create(width, height));
        picture.Shrink(240, 320);
        EXPECT_EQ(picture.GetWidth(), shownWidth) << width;
        EXPECT_EQ(picture.GetHeight(), shownHeight) << height;
    }

    Picture lines;
    ASSERT_TRUE(lines.Create(6, 2));
    {
        Painter painter(lines.GetSurface());
        painter.SetColor({0x20, 0x40, 0x80});
        painter.FillRegion(1, 0, 1, 1);  // a line of one column
        painter.FillRegion(4, 0, 5, 1);
    }
    lines.Shrink(3, 3);
    Sheet sheet(3, 1);
    sheet.painter.DrawPicture(0, 0, lines);
    EXPECT_EQ(sheet.Pixels(), (std::vector<uint32_t>{0x102040, 0, 0x204080}));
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

// Other programs read these files, so each byte counts.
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

using Words = std::vector<uint32_t>;

/// A BMP file of 2 x 2 pixels.
struct SmallBmp {
    uint16_t bits;
    uint32_t compression;
    uint32_t headSize;
    Words masks;
    uint32_t colors;
    Words palette;
    Words rows;  // the lower one first, or with a negative height the upper one
    int height = 2;

    std::string Write() const {
        BmpHead head({2, height});
        head.size = headSize;
        head.bitsPerPixel = bits;
        head.compression = compression;
        head.colors[0] = colors;
        Words words = masks;
        words.resize(std::max<size_t>(masks.size(), (headSize - sizeof head) / 4));
        words.insert(words.end(), palette.begin(), palette.end());
        const uint32_t places[] = {0, 0, uint32_t(54 + 4 * words.size())};
        words.insert(words.end(), rows.begin(), rows.end());

        std::string file = "BM";
        file.append(reinterpret_cast<const char*>(places), sizeof places);
        file.append(reinterpret_cast<const char*>(&head), sizeof head);
        return file.append(reinterpret_cast<const char*>(words.data()), 4 * words.size());
    }
};

TEST(Bmp, ReadsPixelsOfEveryKind) {
    const Words rgba = {0xFF, 0xFF00, 0xFF0000, 0xFF000000};
    const Words two = {0x123456, 0xABCDEF};
    const struct {
        SmallBmp file;
        Words pixels;  // 0xRRGGBB, on black
    } cases[] = {
        {{1, 0, 40, {}, 0, two, {0x40, 0x80}}, {0xABCDEF, 0x123456, 0x123456, 0xABCDEF}},
        {{4, 0, 40, {}, 3, {1, 2, 3}, {0x21, 0x0F}}, {1, 0, 3, 2}},  // of 3 colours the 16th is black
        {{8, 0, 40, {}, 0, Words(256, 5), {0xFF00, 0}}, {5, 5, 5, 5}},
        {{8, 0, 124, rgba, 2, two, {0x0100, 0x0001}}, {0xABCDEF, 0x123456, 0x123456, 0xABCDEF}},
        {{8, 0, 40, {}, 2, two, {0x0100, 0x0101}, -2}, {0x123456, 0xABCDEF, 0xABCDEF, 0xABCDEF}},
        // Runs of pixels: over the end of the row, single ones, gaps, and without the mark of the end.
        {{8, 1, 40, {}, 3, {1, 2, 3}, {0x02010101, 2, 0x0204, 0x0100}}, {3, 3, 2, 3}},
        {{8, 1, 40, {}, 3, {1, 2, 3}, {0x02010300, 0, 0x010200, 0x01000101}}, {1, 2, 2, 3}},
        {{8, 1, 40, {}, 3, {1, 2, 3}, {0x01010200, 0x0201}}, {1, 3, 1, 1}},
        {{16, 0, 40, {}, 0, {}, {0x03E07C00, 0x8C41001F}}, {0x0000FF, 0x191008, 0xFF0000, 0x00FF00}},
        {{16, 3, 40, {0xF800, 0x07E0, 0x001F}, 0, {}, {0x07E0F800, 0x0020001F}},
         {0x0000FF, 0x000400, 0xFF0000, 0x00FF00}},
        {{16, 6, 40, {0x0F00, 0x00F0, 0x000F, 0xF000}, 0, {}, {0x0FFFFF00, 0xF0F0F123}},
         {0x112233, 0x00FF00, 0xFF0000, 0}},
        {{24, 0, 40, {}, 1 << 24, {}, {0x06010203, 0x0405, 0x0C070809, 0x0A0B}},
         {0x070809, 0x0A0B0C, 0x010203, 0x040506}},
        {{32, 0, 40, {}, 0, {}, {0x010203, 0xFF040506, 0x80070809, 0}}, {0x070809, 0, 0x010203, 0x040506}},
        {{32, 3, 40, {0x3FF00000, 0xFFC00, 0x3FF}, 0, {}, {0x3FF00000, 0xFFC00, 0x3FF, 0x8000000}},
         {0x0000FF, 0x200000, 0xFF0000, 0x00FF00}},
        {{32, 3, 52, {0xFF, 0xFF00, 0xFF0000}, 0, {}, {0x010203, 0xFF040506, 1, 2}},
         {0x010000, 0x020000, 0x030201, 0x060504}},
        {{32, 3, 56, rgba, 0, {}, {0x010203, 0xFF040506, 1, 2}}, {0, 0, 0, 0x060504}},
        {{32, 3, 108, rgba, 0, {}, {0x010203, 0xFF040506, 1, 2}}, {0, 0, 0, 0x060504}},
    };
    const TempFolder folder;
    for (const auto& [file, pixels] : cases) {
        SCOPED_TRACE(testing::Message() << file.bits << " bits, head of " << file.headSize);
        folder.Write("a.bmp", file.Write());
        Picture picture;
        EXPECT_TRUE(picture.Load(folder.Path("a.bmp")));
        Sheet sheet(2, 2);
        sheet.painter.DrawPicture(0, 0, picture);
        EXPECT_EQ(sheet.Pixels(), pixels);
    }
}

TEST(Bmp, RefusesDamagedFiles) {
    const std::string palette = SmallBmp{4, 0, 40, {}, 3, {1, 2, 3}, {0, 0}}.Write();
    const std::string runs = SmallBmp{8, 1, 40, {}, 1, {1}, {0x04, 0x01000101}}.Write();
    const std::string masks = SmallBmp{16, 3, 40, {0xF800, 0x07E0, 0x001F}, 0, {}, {0, 0}}.Write();
    const auto isRead = [](const std::string& content) {
        std::istringstream file(content);
        return load(file) != nullptr;
    };
    for (const std::string& whole : {palette, runs, masks}) {
        EXPECT_TRUE(isRead(whole));
        for (size_t size = 0; size < whole.size(); ++size)
            EXPECT_FALSE(isRead(whole.substr(0, size))) << size << " of " << whole.size();
    }

    const struct {
        const std::string& file;
        int at;
        Words values;
    } damages[] = {
        {palette, 10, {0, 53, 65, 0xFFFFFFFF}},                  // where the pixels begin
        {palette, 14, {0, 12, 39, 44, 0xFFFFFFFF}},              // size of the head
        {palette, 18, {0, 0xFFFFFFFE, 0x80000000, 0x7FFFFFFF}},  // width
        {palette, 22, {0, 0x80000000, 0x7FFFFFFF}},              // height
        {palette, 28, {0, 2, 5, 64, 0xFFFF}},                    // bits
        {palette, 30, {1, 2, 3, 6, 0xFFFFFFFF}},                 // compression
        {palette, 46, {4, 17, 0xFFFFFFFF}},                      // colours
        {runs, 22, {0xFFFFFFFE}},
        {runs, 28, {1, 4, 24}},
        // Runs and moves that go too far, or nowhere.
        {runs, 58, {0x05, 0x0500, 0x050200, 0x03000200, 0x0200, 0}},
        {masks, 30, {1, 2, 4, 5, 6}},
        {masks, 54, {0, 0xF000F800, 0xE800, 0xFFE0, 0xFFFFFFFF}},  // red
    };
    for (const auto& [file, at, values] : damages) {
        for (const uint32_t value : values) {
            std::string damaged = file + std::string(2000, '\0');
            std::memcpy(&damaged[at], &value, at == 28 ? 2 : 4);
            EXPECT_FALSE(isRead(damaged)) << value << " at " << at;
        }
    }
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
        0,      0,      0,      0,      0,      0, 0,  // the picture's head
        0xABAB, 0xABAB, 0xABAB, 0xABAB,                // the picture's bits
        3,      0,      0};
    EXPECT_EQ(words, expected);
}

}  // namespace graphic
