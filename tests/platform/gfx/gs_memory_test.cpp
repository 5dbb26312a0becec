#include "platform/gfx/gs_memory.h"

#include <gtest/gtest.h>

#include <set>

#include "platform/graphics.h"
#include "tests/support/drawing_transfer.h"

namespace platform {
namespace {

using testing::Rectangle;

TEST(DrawingMemory, PixelsLieWhereTheDrawingHardwarePutsThem) {
    const struct {
        u32 format, block, width64, x, y, place;  // in half bytes
    } cases[] = {
        {gs::CT32, 0, 8, 9, 3, 0x14C * 2},     {gs::T8, 0, 2, 20, 6, 0x161 * 2},
        {gs::T8, 64, 4, 200, 70, 0xB043 * 2},  {gs::T4, 0, 2, 33, 5, 0x26C * 2},
        {gs::Z32, 0, 8, 0, 0, 0x1800 * 2},     {gs::T8H, 0, 8, 9, 3, 0x14F * 2},
        {gs::T4HH, 0, 8, 9, 3, 0x14F * 2 + 1}, {gs::CT32, 16383, 1, 8, 0, 0},
    };
    for (const auto& c : cases)
        EXPECT_EQ(gs::pixelPlace(c.format, c.block, c.width64, c.x, c.y), c.place)
            << std::hex << c.format << " (" << c.x << ", " << c.y << ")";
}

TEST(DrawingMemory, EveryFormatCoversItsPagesOnce) {
    const struct {
        u32 format, bits, pageWidth, pageHeight;
    } cases[] = {{gs::CT32, 32, 64, 32}, {gs::CT16, 16, 64, 64}, {gs::CT16S, 16, 64, 64},
                 {gs::T8, 8, 128, 64},   {gs::T4, 4, 128, 128},  {gs::Z32, 32, 64, 32},
                 {gs::Z16, 16, 64, 64},  {gs::Z16S, 16, 64, 64}};
    for (const auto& c : cases) {
        std::set<u32> places;
        for (u32 y = 0; y < c.pageHeight; y++)
            for (u32 x = 0; x < c.pageWidth; x++)
                places.insert(gs::pixelPlace(c.format, 32, 2, x, y));
        EXPECT_EQ(places.size(), c.pageWidth * c.pageHeight) << std::hex << c.format;
        EXPECT_EQ(*places.begin(), 8192u * 2);
        EXPECT_EQ(*places.rbegin(), 8192u * 4 - c.bits / 4);
    }
}

TEST(DrawingMemory, ATexturesFootprintEndsBehindItsLastBlock) {
    const struct {
        const char* name;
        u32 format, width, height, blocks;
    } cases[] = {
        {"whole pages", gs::T8, 256, 256, 256},
        {"wide and flat: gaps between its blocks", gs::T8, 128, 32, 24},
        {"less than a block", gs::T4, 8, 8, 1},
        {"the last page is begun", gs::CT32, 72, 8, 33},
        {"depth blocks are turned", gs::Z32, 8, 8, 25},
        {"no pixels", gs::CT16, 0, 64, 0},
    };
    for (const auto& c : cases)
        EXPECT_EQ(graphics::footprintBlocks(c.format, c.width, c.height), c.blocks) << c.name;
}

// Memory after the transfer, written half byte by half byte.
std::vector<u8> expectedMemory(const Rectangle& to, const std::vector<u8>& data) {
    std::vector<u8> memory(gs::memory(), gs::memory() + gs::memorySize);
    const u32 halves = gs::pageLayout(to.format)->used / 4;
    for (u32 i = 0; i < to.width * to.height * halves; i++) {
        const u32 pixel = i / halves, x = to.x + pixel % to.width, y = to.y + pixel / to.width;
        const u32 place = gs::pixelPlace(to.format, to.block, to.width64, x, y) + i % halves;
        const u32 shift = place % 2 * 4, half = data[i / 2] >> i % 2 * 4 & 15;
        memory[place / 2] = u8((memory[place / 2] & ~(15 << shift)) | half << shift);
    }
    return memory;
}

TEST(DrawingMemory, TransfersFillTheirRectangleAndNothingElse) {
    std::vector<Rectangle> cases = {
        {gs::T8, 32, 1, 0, 0, 64, 130},      // narrower than a page
        {gs::CT32, 16380, 1, 0, 0, 64, 32},  // over the end of memory
        {gs::CT32, 0, 32, 2040, 0, 8, 2},    // up to the last coordinate
    };
    for (const u32 format : testing::formats) {
        cases.push_back({format, 64, 2, 0, 0, 128, 64});   // whole columns
        cases.push_back({format, 9, 4, 32, 4, 96, 41});    // whole ones and a row
        cases.push_back({format, 320, 2, 32, 2, 64, 16});  // half a column down in some formats
        cases.push_back({format, 7, 2, 3, 5, 101, 21});
    }
    u32 seed = 0;
    for (const Rectangle& to : cases) {
        for (const u32 quadwords : {1u, 13u, 32767u}) {
            for (const bool named : {false, true}) {
                const std::vector<u8> data = testing::randomBytes(to.bytes() + 1, ++seed);
                const std::vector<u8> expected = expectedMemory(to, data);
                testing::upload(to, data.data(), quadwords, named ? seed : 0);
                EXPECT_TRUE(std::equal(expected.begin(), expected.end(), gs::memory()))
                    << "format 0x" << std::hex << to.format << std::dec << ", " << to.width << " x "
                    << to.height << " at (" << to.x << ", " << to.y << "), pieces of " << quadwords
                    << " quadwords" << (named ? ", named" : "");
            }
        }
    }
}

TEST(DrawingMemory, DataBeyondTheRectangleIsDropped) {
    const std::vector<u8> data = testing::randomBytes(4096, 1);
    const Rectangle to = {gs::CT32, 0, 1, 0, 0, 8, 6};
    const std::vector<u8> expected = expectedMemory(to, data);
    testing::startTransfer(to);
    gs::transferData(data.data(), 4096);
    gs::transferData(data.data(), 4096);
    testing::startTransfer({gs::CT32, 0, 1, 0, 0, 0, 6});
    gs::transferData(data.data(), 4096);
    testing::startTransfer({0x3F, 0, 1, 0, 0, 8, 6});
    gs::transferData(data.data(), 4096);
    EXPECT_TRUE(std::equal(expected.begin(), expected.end(), gs::memory()));
}

TEST(DrawingMemory, ImagesAreReadBack) {
    const std::vector<u8> data = testing::randomBytes(256 * 40 * 4, 1);
    testing::upload({gs::CT32, 64, 5, 3, 2, 256, 40}, data.data());
    for (const u32 x : {0u, 5u, 13u}) {  // the last two begin whole columns
        std::vector<u32> read(100 * 33);
        graphics::readImage(64, 5, gs::CT32, 3 + x, 2 + 1, 100, 33, read.data());
        for (u32 y = 0; y < 33; y++)
            EXPECT_EQ(std::memcmp(&read[y * 100], &data[((y + 1) * 256 + x) * 4], 400), 0)
                << x << ", row " << y;
    }
}

TEST(DrawingMemory, StampsFollowTheContents) {
    std::vector<u8> data = testing::randomBytes(64 * 32 * 4, 1);
    const auto stampsAt = [](u32 first) {
        std::vector<u64> stamps;
        for (u32 i = 0; i < 32; i++)
            stamps.push_back(gs::stamp(first + i));
        return stamps;
    };
    testing::upload({gs::CT32, 0, 1, 0, 0, 64, 32}, data.data());
    testing::upload({gs::CT32, 77, 1, 0, 0, 64, 32}, data.data(), 5);
    const std::vector<u64> first = stampsAt(0);
    EXPECT_EQ(stampsAt(77), first);
    EXPECT_EQ(std::set<u64>(first.begin(), first.end()).size(), 32u);

    data[0] ^= 1;
    testing::upload({gs::CT32, 0, 1, 0, 0, 64, 32}, data.data());
    EXPECT_NE(gs::stamp(0), first[0]);
    EXPECT_EQ(gs::stamp(1), first[1]);

    gs::stampDrawn(0, 1);
    const u64 drawn = gs::stamp(0);
    gs::stampDrawn(0, 1);
    EXPECT_NE(gs::stamp(0), drawn);
    EXPECT_TRUE(gs::isDrawn(drawn));
    EXPECT_FALSE(gs::isDrawn(first[0]));
}

}  // namespace
}  // namespace platform
