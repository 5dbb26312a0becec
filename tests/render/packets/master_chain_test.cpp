#include "render/packets/master_chain.h"

#include <unistd.h>

#include "platform/memory.h"
#include "render/packets/gs_register_packet.h"
#include "tests/support/chain_fixture.h"

namespace corvanta {
namespace {

using Packets = ChainTest;

std::vector<u64> countingUp(u32 count) {
    std::vector<u64> values(count);
    for (u32 i = 0; i < count; i++)
        values[i] = i;
    return values;
}

// 218 registers fit into a chunk of the vector unit.
TEST_F(Packets, NoRegisterIsLostBetweenChunks) {
    for (const u32 count : {1u, 218u, 219u, 500u}) {
        SCOPED_TRACE(count);
        std::vector<Written> expected;
        for (const u64 value : countingUp(count))
            expected.push_back({gs::TEXA, value});

        const Quadword* const before = MasterChain::write;
        {
            GsChunkWriter chunks;
            for (const u64 value : countingUp(count))
                chunks.Set(gs::TEXA, value);
        }
        EXPECT_EQ(MasterChain::write - before, count + 3 * ((count + 217) / 218));
        EXPECT_EQ(run(), expected);

        GsRegisterPacket packet;
        packet.Begin();
        for (const u64 value : countingUp(count))
            packet.Set(gs::TEXA, value);
        packet.End();
        packet.Emit();
        EXPECT_EQ(run(), expected);
    }
}

TEST_F(Packets, APacketIsBuiltAnewAndSentByASingleTag) {
    GsRegisterPacket packet;
    for (const u64 value : {5, 6}) {
        packet.Begin();
        packet.Set(gs::FOGCOL, value);
        packet.End();
        const Quadword* const before = MasterChain::write;
        packet.Emit();
        packet.Emit();
        EXPECT_EQ(MasterChain::write - before, 2);
        EXPECT_EQ(run(), (std::vector<Written>{{gs::FOGCOL, value}, {gs::FOGCOL, value}}));
    }
    packet.Begin();
    packet.End();
    packet.Emit();
    EXPECT_EQ(run(), std::vector<Written>{});
}

// Blocks of all sizes, also larger than half of the stream's area, end up behind each other.
TEST_F(Packets, AStreamContinuesTheChain) {
    GsRegisterPacket packet;
    packet.Begin();
    packet.Set(gs::FOGCOL, 7);
    packet.End();

    std::vector<Written> expected;
    {
        SpadStream stream(0x1000, 16 * 16);
        for (const u32 registers : {1u, 5u, 2u, 40u, 5u, 1u, 8u}) {
            const u32 address = stream.NextAddress();
            Quadword* const block = stream.Append(registers + 3);
            for (u32 i = 0; i < registers; i++) {
                block[i + 2].half[0] = address + i;
                block[i + 2].half[1] = gs::TEXA;
                expected.push_back({gs::TEXA, address + i});
            }
            FrameGsChunk(block, dma::cnt, registers);
            EXPECT_EQ(stream.NextAddress(), address + (registers + 3) * 16);
        }
        packet.EmitToStream(stream);
        expected.push_back({gs::FOGCOL, 7});
    }
    GsChunkWriter().Set(gs::TEXA, 1);
    expected.push_back({gs::TEXA, 1});
    EXPECT_EQ(run(), expected);
}

TEST_F(Packets, AFullHalfStopsTheProgramBeforeAnythingIsOverwritten) {
    constexpr u32 room = chainBytes / 16 - 2;
    constexpr const char* message = "Master DMA overrun! Crash \\*real\\* soon! \\(overran by 16\\)\n";
    const auto overrun = [](auto write) {
        dup2(STDERR_FILENO, STDOUT_FILENO);
        write();
    };
    EXPECT_EXIT(overrun([] { (MasterChain::Append(room), MasterChain::Append(1)); }),
                ::testing::ExitedWithCode(1), message);
    EXPECT_EXIT(overrun([] {
                    SpadStream stream(0, 4096);
                    stream.Append(room - 1);
                    stream.Append(2);
                }),
                ::testing::ExitedWithCode(1), message);
    for (int half = 0; half < 3; half++) {
        for (u32 i = 0; i < room; i++)
            EmitVifFlushA();
        EXPECT_EQ(run(), std::vector<Written>{});
    }
}

}  // namespace
}  // namespace corvanta
