#include "render/textures/vram_manager.h"

#include <gtest/gtest.h>

namespace corvanta {
namespace {

using Block = std::unique_ptr<VramRegion>;

TEST(VramManager, BlocksOfEachFormatTakeTheirBytesInTurn) {
    const struct {
        PixelFormat format;
        u32 bytes;
        PixelStorageMode kind;
        u32 code;
    } cases[] = {
        {VRAM_PFCB32, 0x10000, VRAM_PSMCT32, 0x00},  {VRAM_PFCB16, 0x8000, VRAM_PSMCT16, 0x02},
        {VRAM_PFCB16S, 0x8000, VRAM_PSMCT16S, 0x0A}, {VRAM_PFCB8, 0x4000, VRAM_PSMT8, 0x13},
        {VRAM_PFCB4, 0x2000, VRAM_PSMT4, 0x14},      {VRAM_PFZB32, 0x10000, VRAM_PSMZ32, 0x30},
        {VRAM_PFZB16, 0x8000, VRAM_PSMZ16, 0x32},    {VRAM_PFZB16S, 0x8000, VRAM_PSMZ16S, 0x3A},
        {VRAM_PFCB24, 0x10000, VRAM_PSMCT24, 0x01},  {VRAM_PFZB24, 0x10000, VRAM_PSMZ24, 0x31},
    };
    VramManager::Reset();
    u32 start = 0;
    for (const auto& c : cases) {
        const Block block = VramManager::Allocate(128, 128, c.format);
        ASSERT_TRUE(block) << c.format;
        EXPECT_EQ(block->start, start) << c.format;
        EXPECT_EQ(block->size, c.bytes) << c.format;
        EXPECT_EQ(block->kind, c.kind) << c.format;
        EXPECT_EQ(GsFormat(block->kind), c.code) << c.format;
        EXPECT_EQ(block->width * block->height, 128u * 128) << c.format;
        start += c.bytes;
    }
    EXPECT_EQ(VramManager::Allocate(1024, 1024, VRAM_PFCB32), nullptr);
}

TEST(VramManager, TheTopBytesOf24BitBuffersAreHandedOutFirst) {
    VramManager::Reset();
    Block depth = VramManager::Allocate(640, 448, VRAM_PFZB24);
    Block plain = VramManager::Allocate(64, 64, VRAM_PFCB32);
    EXPECT_EQ(plain->start, depth->size);

    Block bytes = VramManager::Allocate(256, 256, VRAM_PFCB8);
    EXPECT_EQ(bytes->kind, VRAM_PSMT8H);
    EXPECT_EQ(bytes->start, 0u);
    EXPECT_EQ(bytes->size, 4u * 65536);
    Block upper = VramManager::Allocate(64, 64, VRAM_PFCB4);
    Block lower = VramManager::Allocate(64, 64, VRAM_PFCB4);
    EXPECT_EQ(upper->kind, VRAM_PSMT4HH);
    EXPECT_EQ(lower->kind, VRAM_PSMT4HL);
    EXPECT_EQ(upper->start, bytes->size);
    EXPECT_EQ(lower->start, upper->start);

    // Both halves together are a hole again, not memory for words: the depth buffer is still there.
    VramManager::Free(std::move(upper));
    VramManager::Free(std::move(lower));
    VramManager::Free(std::move(bytes));
    EXPECT_EQ(VramManager::Allocate(64, 64, VRAM_PFCB32)->start, depth->size + plain->size);
    bytes = VramManager::Allocate(640, 448, VRAM_PFCB8);
    EXPECT_EQ(bytes->kind, VRAM_PSMT8H);

    // Nor do the other bytes serve words while the hole is taken.
    VramManager::Free(std::move(depth));
    EXPECT_GE(VramManager::Allocate(64, 64, VRAM_PFCB32)->start, bytes->size);
    EXPECT_EQ(VramManager::Allocate(640, 448, VRAM_PFZB24)->start, 0u);
}

TEST(VramManager, FreedMemoryServesEveryFormatAgain) {
    Block colour;
    for (const PixelFormat format : {VRAM_PFCB24, VRAM_PFCB16, VRAM_PFZB24, VRAM_PFZB16S, VRAM_PFCB4}) {
        VramManager::Reset();
        colour = VramManager::Allocate(512, 512, format);
        VramManager::Free(std::move(colour));
        EXPECT_EQ(VramManager::TakeLargest()->size, 0x400000u) << format;
    }

    // The buffer goes while a part of its top bytes is still in use.
    VramManager::Reset();
    colour = VramManager::Allocate(512, 512, VRAM_PFCB24);
    Block bytes = VramManager::Allocate(256, 256, VRAM_PFCB8),
          last = VramManager::Allocate(256, 256, VRAM_PFCB8);
    VramManager::Free(std::move(bytes));
    VramManager::Free(std::move(colour));
    VramManager::Free(std::move(last));
    EXPECT_EQ(VramManager::TakeLargest()->size, 0x400000u);

    VramManager::Reset();
    Block first = VramManager::Allocate(512, 512, VRAM_PFCB16),
          second = VramManager::Allocate(512, 512, VRAM_PFCB16);
    const Block rest = VramManager::TakeLargest();
    EXPECT_EQ(rest->start, 0x100000u);
    EXPECT_EQ(rest->size, 0x300000u);
    VramManager::Free(std::move(second));
    VramManager::Free(std::move(first));
    const Block words = VramManager::Allocate(512, 256, VRAM_PFCB32),
                more = VramManager::Allocate(512, 256, VRAM_PFCB32);
    EXPECT_EQ(words->start, 0u);
    EXPECT_EQ(words->size, 0x80000u);
    EXPECT_EQ(more->start, 0x80000u);
    EXPECT_EQ(VramManager::TakeLargest(), nullptr);
    EXPECT_EQ(VramManager::Allocate(1, 1, VRAM_PFCB32), nullptr);
}

}  // namespace
}  // namespace corvanta
