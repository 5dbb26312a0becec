#include <gtest/gtest.h>

#include <algorithm>

#include "platform/gs_values.h"
#include "tests/support/packets.h"

namespace platform {
namespace {

using testing::halves;
using testing::PacketMemory;

constexpr u32 side = 256, pictureSide = 64, squares = 9000, squaresOfMark = 600;

void addRegisters(PacketMemory& to, std::initializer_list<std::pair<gs::Register, u64>> registers) {
    to.add(halves(gif::registersTag(u32(registers.size())), gif::addressAndData));
    for (const auto& [number, value] : registers)
        to.add(halves(value, number));
}

// Far more than the queue holds, each square over those before.
void addSquares(PacketMemory& chain) {
    chain.add(dma::tag(dma::cnt | 7, 0, 0, vif::direct(7)));
    addRegisters(chain, {{gs::FRAME_1, gs::frame(0, side / 64, gs::CT32)},
                         {gs::ZBUF_1, gs::zbuf(64, gs::Z24) | gs::zbufMasked},
                         {gs::XYOFFSET_1, 0},
                         {gs::SCISSOR_1, gs::scissor(0, side - 1, 0, side - 1)},
                         {gs::TEST_1, gs::depthAlways},
                         {gs::PRIM, gs::sprite}});
    u32 random = 1;
    const auto next = [&](u32 below) { return (random = random * 1103515245 + 12345) / 65536 % below; };
    for (u32 i = 0; i < squares; i++) {
        if (i % squaresOfMark == 0)
            chain.add(dma::tag(dma::cnt, 0, vif::mark(vif::uploadMark), vif::nop | vif::interrupt));
        const u32 x = next(side - 40), y = next(side - 40), size = 1 + next(40);
        chain.add(dma::tag(dma::cnt | 4, 0, 0, vif::direct(4)));
        addRegisters(chain, {{gs::RGBAQ, gs::rgbaq(i * 0x010203 + 1)},
                             {gs::XYZ2, gs::xyz2(gs::fixed4(i32(x)), gs::fixed4(i32(y)), 0)},
                             {gs::XYZ2, gs::xyz2(gs::fixed4(i32(x + size)), gs::fixed4(i32(y + size)), 0)}});
    }
    chain.add(dma::tag(dma::end));
}

// A picture that comes to lie among the squares.
void addUpload(PacketMemory& uploads, u32 number, bool named) {
    constexpr u32 quadwords = pictureSide * pictureSide / 4;
    uploads.add(dma::tag(dma::end | (6 + quadwords)));
    addRegisters(uploads, {{gs::BITBLTBUF, gs::bitbltbuf(0, side / 64, gs::CT32)},
                           {gs::TRXPOS, gs::trxpos(number * 8, number * 12)},
                           {gs::TRXREG, gs::trxreg(pictureSide, pictureSide)},
                           {gs::TRXDIR, 0}});
    uploads.add(halves(gif::imageTag(quadwords), named ? number + 1 : 0));
    for (u32 i = 0; i < quadwords; i++)
        uploads.add({{{i, i * number, ~i, number}}});
}

u32 runUploads(const PacketMemory& chain, u32 uploads) {
    graphics::startVif1Chain(
        chain.address(),
        [](void* place, u32) {
            u32& segment = *static_cast<u32*>(place);
            segment = graphics::runGifChain(segment);
        },
        &uploads);
    graphics::finishDrawing();
    return uploads;
}

TEST(Drawing, GivesTheSamePictureWithAnyNumberOfThreads) {
    constexpr u32 marks = squares / squaresOfMark;
    PacketMemory chain(6 * squares), uploads(1100 * marks), namedUploads(1100 * marks);
    addSquares(chain);
    for (u32 i = 0; i < marks; i++) {
        addUpload(uploads, i, false);
        addUpload(namedUploads, i, true);
    }
    std::vector<u32> first;
    for (const PacketMemory* const pictures : {&uploads, &namedUploads}) {
        for (const i32 threads : {1, 2, 3, 8, 8, 2}) {
            SCOPED_TRACE(threads);
            testing::drawThreads(threads);
            EXPECT_NE(runUploads(chain, pictures->address()), 0u);
            std::vector<u32> pixels(side * side);
            graphics::readImage(0, side / 64, gs::CT32, 0, 0, side, side, pixels.data());
            if (first.empty())
                first = pixels;
            EXPECT_EQ(pixels, first);
        }
    }
    EXPECT_GT(std::ranges::count_if(first, [](u32 pixel) { return pixel != 0; }), side * side / 2);
}

TEST(Drawing, IsWatchedForChangesOfWhatItStillNeeds) {
    PacketMemory chain;
    addSquares(chain);
    const u32 before = testing::chainChanges();
    graphics::startVif1Chain(chain.address(), nullptr, nullptr);
    graphics::finishDrawing();
    chain.start[3] = {};
    EXPECT_EQ(testing::chainChanges(), before);
    graphics::startVif1Chain(chain.address(), nullptr, nullptr);
    chain.start[3] = {{1}};
    EXPECT_EQ(testing::chainChanges(), before + 1);
}

}  // namespace
}  // namespace platform
