#include <benchmark/benchmark.h>

#include "platform/graphics.h"
#include "tests/platform/drawing_transfer.h"

// Uploads of textures, 5 MB as a full frame has them.
namespace platform {
namespace {

constexpr u32 frameBytes = 5 * 1024 * 1024;

// One texture after the other, into two halves of a texture cache, as 32-bit data or plain.
void Upload(benchmark::State& state, u32 format, u32 width, u32 height) {
    const testing::Rectangle first = {format, 4096, (width + 63) / 64, 0, 0, width, height};
    const std::vector<u8> data = testing::randomBytes(frameBytes, 1);
    const u32 blocks = first.bytes() / 256;
    for (auto _ : state) {
        for (u32 at = 0, block = 0; at < frameBytes; at += first.bytes()) {
            testing::Rectangle next = first;
            next.block += block;
            block = (block + blocks) % 8192;
            testing::startTransfer(next);
            gs::transferData(data.data() + at, first.bytes());
            // Whoever draws with the texture asks for its stamps.
            for (u32 i = 0; i < blocks; i++)
                benchmark::DoNotOptimize(gs::stamp(next.block + i));
        }
    }
    state.SetBytesProcessed(state.iterations() * i64(frameBytes));
}

BENCHMARK_CAPTURE(Upload, words_64x64, gs::CT32, 64, 64)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Upload, words_16x16, gs::CT32, 16, 16)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Upload, bytes_512x512, gs::T8, 512, 512)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Upload, halfwords_256x128, gs::CT16, 256, 128)->Unit(benchmark::kMillisecond);

}  // namespace
}  // namespace platform
