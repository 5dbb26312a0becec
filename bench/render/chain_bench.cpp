#include <benchmark/benchmark.h>

#include <algorithm>

#include "tests/support/packets.h"

// What a frame's chain costs before anything is drawn.
namespace platform {
namespace {

using testing::PacketMemory;

void addFrameEnd(PacketMemory& chain) {
    chain.add(
        {dma::tag(dma::cnt, 0, vif::mark(vif::frameMark), vif::nop | vif::interrupt), dma::tag(dma::end)});
}

void EmptyFrame(benchmark::State& state) {
    PacketMemory chain;
    addFrameEnd(chain);
    for (auto _ : state)
        graphics::runVif1Chain(chain.address(), nullptr, nullptr);
}
BENCHMARK(EmptyFrame)->Unit(benchmark::kMicrosecond);

constexpr u32 frameVertices = 50000, chunkVertices = 72;

// Meshes in the layout that saves most: the vector unit's memory is filled, no program runs.
void UnpackedVertices(benchmark::State& state) {
    PacketMemory chain(300000);
    chain.add({dma::tag(dma::cnt | 2, 0, vif::base(200), vif::offset(400)),
               {{vif::stmask, 0x80808080, vif::stcol, 0x3F800000}},
               {{0x3F800000, 0x3F800000, 0x3F800000, vif::stcycl(3, 1)}}});
    for (u32 done = 0; done < frameVertices; done += chunkVertices) {
        constexpr u32 n = chunkVertices;
        std::vector<u32> words = {vif::unpackV4_8(n, 5 | vif::toBuffer | vif::unsignedBytes)};
        words.resize(words.size() + n, 0x80808080);
        words.push_back(vif::unpackV2_32(n, 6 | vif::toBuffer));
        words.resize(words.size() + 2 * n, 0x3F000000);
        words.push_back(vif::unpackV3_32(n, 4 | vif::toBuffer));
        words.resize(words.size() + 3 * n, 0x40000000);
        words.push_back(vif::mscnt);
        words.resize((words.size() + 3) / 4 * 4);
        chain.add(dma::tag(dma::cnt | u32(words.size() / 4)));
        for (size_t i = 0; i < words.size(); i += 4)
            chain.add({{{words[i], words[i + 1], words[i + 2], words[i + 3]}}});
    }
    addFrameEnd(chain);
    for (auto _ : state)
        graphics::runVif1Chain(chain.address(), nullptr, nullptr);
}
BENCHMARK(UnpackedVertices)->Unit(benchmark::kMillisecond);

// Triangle strips as the vector unit's programs kick them. With `held` 0 they are drawn, but outside the
// scissor.
void KickedVertices(benchmark::State& state) {
    std::vector<Quadword> packet = {
        testing::halves(testing::gifTag(chunkVertices, 0, 3) | u64(1) << 46 | u64(0x0C) << 47, 0x412)};
    for (u32 i = 0; i < chunkVertices; i++) {
        packet.push_back({{0x3F000000, 0x3F000000, 0x3F800000, 0}});
        packet.push_back({{128, 128, 128, 128}});
        packet.push_back({{16 * (100 + i), 16 * (100 + i % 2 * 10), 1000, u32(state.range(0)) << 15}});
    }
    for (auto _ : state)
        for (u32 done = 0; done < frameVertices; done += chunkVertices)
            testing::vu1().kick(packet.data(), u32(packet.size()));
}
BENCHMARK(KickedVertices)->ArgName("held")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

// Registers as a frame writes them for its materials: half of the writes change nothing.
void RegisterWrites(benchmark::State& state) {
    std::vector<Quadword> packet = {testing::halves(gif::registersTag(200), gif::addressAndData)};
    for (u32 i = 0; i < 100; i++) {
        packet.push_back(testing::halves(i % 2 ? 0x44 : 0x48, gs::ALPHA_1));
        packet.push_back(testing::halves(0x51001, gs::TEST_1));
    }
    for (auto _ : state)
        graphics::sendGif(packet.data(), u32(packet.size()));
    state.SetItemsProcessed(state.iterations() * 200);
}
BENCHMARK(RegisterWrites)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace platform
