#include "render/packets/depth_alpha_remap.h"

#include "render/display.h"
#include "render/packets/master_chain.h"
#include "render/textures/vram_manager.h"
#include "tests/support/chain_fixture.h"
#include "tests/support/drawing_transfer.h"

namespace corvanta {
namespace {

using DepthRemap = ChainTest;

TEST_F(DepthRemap, EachPixelsAlphaComesFromTheTableByItsDepth) {
    constexpr u32 side = 512;
    VramManager::Reset();
    Display::Open(3, 0, 2);
    const std::unique_ptr<VramRegion> table = VramManager::Allocate(16, 16, VRAM_PFCB32);

    // Entry i is found at this place of a table of 16 x 16.
    const std::vector<u8> tableBytes = platform::testing::randomBytes(16 * 16 * 4, 1);
    const auto alphaOf = [&](u32 i) {
        const u32 x = i % 8 + (i & 16) / 2, y = i / 32 * 2 + (i & 8) / 8;
        return tableBytes[(y * 16 + x) * 4 + 3];
    };
    platform::testing::upload({gs::CT32, table->start / 256, 1, 0, 0, 16, 16}, tableBytes.data());

    const RenderTarget& target = Display::DrawTarget();
    const std::vector<u8> depths = platform::testing::randomBytes(side * side * 3, 2);
    platform::testing::upload({gs::Z24, target.depth->start / 256, side / 64, 0, 0, side, side},
                              depths.data());
    const std::vector<u8> colours = platform::testing::randomBytes(side * side * 4, 3);
    platform::testing::upload({gs::CT32, target.colour->start / 256, side / 64, 0, 0, side, side},
                              colours.data());

    Display::BeginFrame(false);
    GetDepthAlphaRemap().BuildBlocks(table->start);
    GetDepthAlphaRemap().Emit();
    RenderState::FlushChain();

    std::vector<u32> pixels(side * side);
    platform::graphics::readImage(target.colour->start / 256, side / 64, gs::CT32, 0, 0, side, side,
                                  pixels.data());
    for (u32 i = 0; i < side * side; i++) {
        const u32 before = colours[i * 4] | colours[i * 4 + 1] << 8 | colours[i * 4 + 2] << 16;
        ASSERT_EQ(pixels[i], before | u32(alphaOf(depths[i * 3 + 2])) << 24) << i % side << ", " << i / side;
    }
}

}  // namespace
}  // namespace corvanta
