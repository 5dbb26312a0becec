#include "platform/gfx/gs_memory.h"

#include <gtest/gtest.h>

#include <set>

#include "platform/graphics.h"

using namespace platform;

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
