#include "render/packets/gs_write_block.h"

#include "tests/support/chain_fixture.h"
#include "tests/support/console.h"

namespace corvanta {
namespace {

using DirectPacket = ChainTest;

TEST_F(DirectPacket, WritesRegistersPastTheVectorUnit) {
    GsDirectPacket packet;
    GS_WriteBlock& block = packet.Begin();
    block.Begin();
    block.UV(0, 32);
    block.ST(1, -1);
    block.XYZ(0x8000, 0x7000, 5);
    block.PRIM_Line(true, false, false, true, false, true, 1);
    block.ALPHA(0, 1, 0, 1, 0x180);
    block.End();
    block.Begin();
    block.context = 1;
    block.ALPHA(0, 2, 2, 1, 0x40);
    (block.TEST)(1, 0, 0x1FF, 3, 0, 0, 1, 1);
    block.BITBLTBUF(0x1A40, 4, gs::T8, 0x20, 8, gs::CT24);
    block.TRXPOS(2, 16, 32, 8, 4);
    block.TRXREG(64, 32);
    block.End();
    block.Begin();
    block.ST(0, 0);
    block.End();
    packet.End();

    EXPECT_EQ(run(), (std::vector<Written>{{gs::UV, 0x00280008},
                                           {gs::ST, 0xBF8000003F800000},
                                           {gs::XYZ2, 0x570008000},
                                           {gs::PRIM, 0x349},
                                           {gs::ALPHA_1, 0x8000000044},
                                           {gs::ALPHA_2, 0x4000000068},
                                           {gs::TEST_2, 0x33FF1},
                                           {gs::BITBLTBUF, 0x13041A4001080020},
                                           {gs::TRXPOS, 0x1020001000040008},
                                           {gs::TRXREG, 0x2000000040},
                                           {gs::ST, 0}}));
}

TEST_F(DirectPacket, WithoutRegistersLeavesTheChainSound) {
    GsDirectPacket packet;
    packet.Begin();
    packet.End();
    GsChunkWriter().Set(gs::FOGCOL, 1);
    EXPECT_EQ(run(), (std::vector<Written>{{gs::FOGCOL, 1}}));
}

TEST_F(DirectPacket, SaysWhenItsBlocksAreMixedUp) {
    GsDirectPacket packet;
    GS_WriteBlock& block = packet.Begin();
    EXPECT_EQ(printed([&] { block.Begin(); }), "");
    EXPECT_EQ(printed([&] { block.Begin(); }), "Error using GS_WriteBlock\n");
    EXPECT_EQ(printed([&] { block.End(); }), "");
    EXPECT_EQ(printed([&] { block.End(); }), "Finishing a block that was not started\n");
    EXPECT_EQ(printed([] { GsDirectPacket().Begin().Begin(); }),
              "Error using GS_WriteBlock: Unfinished block\n");
    block.End();
}

}  // namespace
}  // namespace corvanta
