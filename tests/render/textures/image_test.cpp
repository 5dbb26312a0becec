#include "render/textures/image.h"

#include <gtest/gtest.h>

#include <cstring>

#include "core/streams/memory_streams.h"
#include "tests/support/console.h"

namespace corvanta {
namespace {

constexpr u32 rgba(u32 r, u32 g, u32 b, u32 a = 255) { return r | g << 8 | b << 16 | a << 24; }

TEST(Image, EachFormatStoresAndReadsColoursItsWay) {
    const struct {
        ImageFormat format;
        u32 written, stored, read;
    } cases[] = {
        {ImageFormat::RGBA8888, rgba(10, 20, 30, 40), 0x281E140A, rgba(10, 20, 30, 40)},
        {ImageFormat::BGRA8888, rgba(10, 20, 30, 40), 0x280A141E, rgba(10, 20, 30, 40)},
        {ImageFormat::RGB888, rgba(10, 20, 30, 40), 0x1E140A, rgba(10, 20, 30)},
        {ImageFormat::BGR888, rgba(10, 20, 30, 40), 0x0A141E, rgba(10, 20, 30)},
        {ImageFormat::RGB565, rgba(255, 255, 255), 0xFFFF, rgba(248, 252, 248)},
        {ImageFormat::RGB565, rgba(255, 4, 0), 0xF820, rgba(248, 4, 0)},
        {ImageFormat::BGR565, rgba(255, 0, 0), 0x001F, rgba(248, 0, 0)},
        {ImageFormat::XRGB1555, rgba(255, 8, 16), 0x7C22, rgba(248, 8, 16)},
    };
    for (const auto& c : cases) {
        u32 stored[2] = {};
        Image image(c.format, 2, 1, 2, stored);
        image.SetPixel(0, 0, c.written);
        EXPECT_EQ(stored[0], c.stored) << int(c.format);
        EXPECT_EQ(image.GetPixel(0, 0), c.read) << int(c.format);
    }
}

// Most formats take any other order for either red first or blue first.
TEST(Image, ChannelsChangePlacesWhereTheyLie) {
    using enum ImageFormat;
    const struct {
        int bits[4], order;
        ImageFormat format;
        ImageFormat after[4];  // converting to order 8, 16, 24 and 32
    } cases[] = {
        {{8, 8, 8, 8}, 0, RGBA8888, {RGBA8888, BGRA8888, RGBA8888, RGBA8888}},
        {{8, 8, 8, 8}, 1, BGRA8888, {RGBA8888, BGRA8888, BGRA8888, BGRA8888}},
        {{8, 8, 8, 0}, 0, RGB888, {RGB888, BGR888, RGB888, BGR888}},
        {{8, 8, 8, 0}, 1, BGR888, {RGB888, BGR888, RGB888, BGR888}},
        {{5, 6, 5, 0}, 0, RGB565, {RGB565, BGR565, RGB565, BGR565}},
        {{5, 6, 5, 0}, 1, BGR565, {RGB565, BGR565, RGB565, BGR565}},
        {{5, 5, 5, 1}, 3, XRGB1555, {XRGB1555, XRGB1555, XRGB1555, XRGB1555}},
    };
    for (const auto& c : cases)
        for (const int order : {8, 16, 24, 32}) {
            SCOPED_TRACE(::testing::Message() << "format " << int(c.format) << " to order " << order);
            const auto [red, green, blue, alpha] = c.bits;
            const std::unique_ptr<Image> image = CreateImage(3, 1, red, green, blue, alpha, c.order);
            ASSERT_TRUE(image);
            EXPECT_EQ(image->Format(), c.format);
            image->Fill(rgba(8, 64, 248));
            image->ConvertOrder(order);
            EXPECT_EQ(image->Format(), c.after[order / 8 - 1]);
            EXPECT_EQ(image->GetPixel(2, 0), rgba(8, 64, 248));
        }
    EXPECT_EQ(CreateImage(4, 4, 5, 5, 5, 1, 0), nullptr);

    u16 halfword = 0xFC00;
    Image few(XRGB1555, 1, 1, 1, &halfword);
    few.ConvertOrder(Image::RedFirst);
    EXPECT_EQ(halfword, 0x7C00);
}

TEST(Image, RectanglesAreFilledCopiedAndTurned) {
    const std::unique_ptr<Image> small = CreateImage(3, 2, 8, 8, 8, 0, 1);
    small->Fill(0);
    small->FillRect(0, 0, 2, 1, rgba(9, 8, 7));
    small->FillRect(0, 1, 0, 1, rgba(1, 1, 1));
    small->FlipHorizontal();
    small->FlipVertical();
    const std::unique_ptr<Image> large = CreateImage(4, 4, 8, 8, 8, 8, 0);
    large->Fill(5);
    small->CopyTo(*large, 1, 2);
    small->CopyRectTo(0, 0, 0, 1, *large, 0, 0);
    small->CopyRectTo(0, 0, -1, 1, *large, 0, 0);
    const u32 black = rgba(0, 0, 0), dot = rgba(9, 8, 7);
    const u32 expected[4][4] = {{5, 5, 5, 5}, {5, 5, 5, 5}, {5, black, black, black}, {5, black, dot, dot}};
    for (int y = 0; y < 4; y++)
        for (int x = 0; x < 4; x++)
            EXPECT_EQ(large->GetPixel(x, y), expected[y][x]) << x << ", " << y;
    EXPECT_EQ(large->Describe(), "4x4 image");

    u32 memory[2][4] = {};
    Image(ImageFormat::RGBA8888, 2, 2, 4, memory).Fill(dot);
    EXPECT_EQ(memory[1][1], dot) << "each row begins where the memory's does";
    EXPECT_EQ(memory[0][2], 0u);
}

// A header and two rows of two pixels.
std::string tga(u8 type, u8 depth, u8 descriptor, std::string_view pixels) {
    std::string file(18, '\0');
    file[2] = char(type);
    file[12] = file[14] = 2;
    file[16] = char(depth);
    file[17] = char(descriptor);
    return file.append(pixels);
}

TEST(TgaFile, EveryKindComesOutTheRightWayUp) {
    using namespace std::string_view_literals;
    std::string named = tga(2, 24, 0x20, "xyzabcdefghijkl"sv);
    named[0] = 3;
    std::string withColours = tga(2, 24, 0x20, "vwxyabcdefghijkl"sv);
    withColours[1] = 1;
    withColours[5] = 2;
    withColours[7] = 15;  // bits of an entry, which take two bytes
    const struct {
        const char* name;
        std::string file;
        std::string pixels;
    } cases[] = {
        {"from the top", tga(2, 24, 0x20, "abcdefghijkl"), "abcdefghijkl"},
        {"from the bottom", tga(2, 24, 0, "abcdefghijkl"), "ghijklabcdef"},
        {"from the right", tga(2, 16, 0x30, "abcdefgh"), "cdabghef"},
        {"behind a text", named, "abcdefghijkl"},
        {"behind a colour map", withColours, "abcdefghijkl"},
        {"runs",
         tga(10, 16, 0x20,
             "\x82"
             "ab"
             "\x00"
             "cd"sv),
         "abababcd"},
        {"a run beyond the end",
         tga(10, 32, 0x20,
             "\x00"
             "abcd"
             "\x85"
             "efgh"sv),
         "abcdefghefghefgh"},
    };
    for (const auto& c : cases) {
        const InputMemSource disc("test.tga", c.file.data(), int(c.file.size()), "disc");
        const std::unique_ptr<Image> image = LoadImage("test.tga");
        ASSERT_TRUE(image) << c.name;
        EXPECT_EQ(std::string(reinterpret_cast<char*>(image->GetPixels()), c.pixels.size()), c.pixels)
            << c.name;
    }
}

TEST(TgaFile, DamagedFilesGiveNoImageAndAreNamed) {
    const std::string sound = tga(2, 24, 0x20, "abcdefghijkl");
    const struct {
        const char* name;
        size_t at;
        char value;
    } cases[] = {{"colour map", 1, 2},          {"type", 2, 32},   {"no width", 12, 0},
                 {"too high", 15, 5},           {"8 bits", 16, 8}, {"32 bits", 16, 32},
                 {"runs that end early", 2, 10}};
    for (const auto& c : cases) {
        std::string file = sound;
        file[c.at] = c.value;
        const InputMemSource disc("test.tga", file.data(), int(file.size()), "disc");
        Console console;
        EXPECT_EQ(LoadImage("test.tga"), nullptr) << c.name;
        EXPECT_NE(console.text().find("test.tga"), std::string::npos) << c.name;
    }
}

}  // namespace
}  // namespace corvanta
