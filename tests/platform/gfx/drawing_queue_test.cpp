#include <gtest/gtest.h>

#include <algorithm>
#include <span>
#include <string>
#include <utility>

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

// Draws the packet in its input buffer, in a colour that depends on what came before in the chain.
constexpr u32 shade = 900, callsPlace = 901;
const Vu1Program painter = {4711, [](Vu1& unit, u32 entry) { unit.memory[callsPlace].word[0] += entry; },
                            [](Vu1& unit) {
                                unit.in(1).word[0] ^=
                                    unit.memory[shade].word[0] + unit.memory[callsPlace].word[0];
                                unit.kick(unit.top);
                            }};

void addShade(PacketMemory& chain, u32 value) {
    chain.add(dma::tag(dma::cnt | 2, 0, vif::stcycl(4, 4), vif::unpackV4_32(1, shade)));
    chain.add({{{value}}});
    chain.add({{{vif::mscal(value % 8)}}});
}

// Far more than the queues hold. Each square is mixed with those before so that none may be missing or out of
// order. Every other one comes from the vector unit.
void addSquares(PacketMemory& chain, const PacketMemory& program) {
    chain.add(dma::tag(dma::call, program.address()));
    chain.add(dma::tag(dma::cnt, 0, vif::base(100), vif::offset(200)));
    chain.add(dma::tag(dma::cnt | 2, 0, vif::stcycl(4, 4), vif::unpackV4_32(2, shade)));
    chain.add({{}, {}});
    chain.add(dma::tag(dma::cnt | 13, 0, 0, vif::direct(13)));
    addRegisters(chain, {{gs::FRAME_1, gs::frame(0, side / 64, gs::CT32)},
                         {gs::ZBUF_1, gs::zbuf(64, gs::Z24) | gs::zbufMasked},
                         {gs::XYOFFSET_1, 0},
                         {gs::SCISSOR_1, gs::scissor(0, side - 1, 0, side - 1)},
                         {gs::TEST_1, gs::depthAlways},
                         {gs::PRIM, gs::sprite},
                         {gs::RGBAQ, 0},
                         {gs::XYZ2, 0},
                         {gs::XYZ2, gs::xyz2(gs::fixed4(side), gs::fixed4(side), 0)},
                         {gs::ALPHA_1, gs::alpha(0, 1, 2, 2, 128)},
                         {gs::COLCLAMP, 0},
                         {gs::PRIM, gs::sprite | gs::blended}});
    u32 random = 1;
    const auto next = [&](u32 below) { return (random = random * 1103515245 + 12345) / 65536 % below; };
    u32 callForLast = vif::nop;  // the unit is called when its next buffer begins to be filled
    for (u32 i = 0; i < squares; i++) {
        if (i % squaresOfMark == 0)
            chain.add(dma::tag(dma::cnt, 0, vif::mark(vif::uploadMark), vif::nop | vif::interrupt));
        const u32 x = next(side - 40), y = next(side - 40), size = 1 + next(40);
        if (i % 100 == 0) {
            chain.add(dma::tag(dma::cnt, 0, std::exchange(callForLast, vif::nop), vif::nop));
            addShade(chain, i);
        }
        if (i % 2)
            chain.add(dma::tag(dma::cnt | 4, 0, std::exchange(callForLast, vif::mscnt),
                               vif::unpackV4_32(4, vif::toBuffer)));
        else
            chain.add(dma::tag(dma::cnt | 4, 0, 0, vif::direct(4)));
        addRegisters(chain, {{gs::RGBAQ, gs::rgbaq(i * 0x010203 + 1)},
                             {gs::XYZ2, gs::xyz2(gs::fixed4(i32(x)), gs::fixed4(i32(y)), 0)},
                             {gs::XYZ2, gs::xyz2(gs::fixed4(i32(x + size)), gs::fixed4(i32(y + size)), 0)}});
    }
    chain.add(dma::tag(dma::end));
}

// The upload of a picture that ends up among the squares.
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
    registerVu1Program(painter);
    PacketMemory program, chain(7 * squares), uploads(1100 * marks), namedUploads(1100 * marks);
    writeVu1Upload(program.start, painter.id, 1);
    addSquares(chain, program);
    for (u32 i = 0; i < marks; i++) {
        addUpload(uploads, i, false);
        addUpload(namedUploads, i, true);
    }
    std::vector<u32> first;
    for (const PacketMemory* const pictures : {&uploads, &namedUploads}) {
        for (const i32 threads : {1, 2, 3, 8, 8, 2, 4}) {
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

// The chain breaks off in a part that any of the threads may draw.
TEST(Drawing, ABrokenChainEndsItsFrameOnce) {
    registerVu1Program(painter);
    PacketMemory program, chain(7 * squares);
    writeVu1Upload(program.start, painter.id, 1);
    addSquares(chain, program);
    std::vector<Quadword*> marks;
    for (Quadword& place : std::span(chain.start, chain.size()))
        if (place.word[2] == vif::mark(vif::uploadMark))
            marks.push_back(&place);
    ASSERT_EQ(marks.size(), squares / squaresOfMark);
    for (const i32 threads : {1, 2, 3, 8}) {
        testing::drawThreads(threads);
        for (const size_t brokenAt : {size_t(3), marks.size() - 3}) {
            SCOPED_TRACE(std::to_string(threads) + " threads, mark " + std::to_string(brokenAt));
            testing::Marks seen;
            EXPECT_TRUE(seen.run(chain.address()));
            const u32 before = testing::chainsBrokenOff();
            const Quadword tag = std::exchange(*marks[brokenAt], {});
            EXPECT_FALSE(seen.run(chain.address()));
            *marks[brokenAt] = tag;
            EXPECT_EQ(testing::chainsBrokenOff(), before + 1);
            std::vector<u32> expected(brokenAt, vif::uploadMark);
            expected.push_back(vif::frameMark);
            EXPECT_EQ(seen.seen, expected);
        }
    }
}

TEST(Drawing, IsWatchedForChangesOfWhatItStillNeeds) {
    PacketMemory program, chain(7 * squares);
    writeVu1Upload(program.start, painter.id, 1);
    addSquares(chain, program);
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
