#include <benchmark/benchmark.h>

#include <bit>

#include "platform/gfx/colour_table.h"
#include "platform/gfx/gs_texture.h"
#include "platform/testing.h"
#include "tests/support/drawing_transfer.h"

// Uploads of textures, 5 MB as a full frame has them.
namespace platform {
namespace {

constexpr u32 frameBytes = 5 * 1024 * 1024;

// Uploads one texture after the other all over the texture cache, as 32-bit data or in a format of its own.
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
            // Drawing with a texture asks for its stamps.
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

// Uploads and binds 76 textures of 256 x 256 with their colours: they are sent as 32-bit data, loaded and
// recognised.
void UploadAndTake(benchmark::State& state) {
    constexpr u32 count = 76, blocks = 260;
    const std::vector<u8> data = testing::randomBytes(count * blocks * 256, 1);
    gs::DrawState drawing;
    u32 decoded = 0;
    for (auto _ : state) {
        decoded = testing::textureCounts().decoded;
        for (u32 i = 0; i < count; i++) {
            const u32 block = 4096 + i % 30 * blocks;
            const u8* const texture = &data[i * blocks * 256];
            testing::startTransfer({gs::CT32, block, 2, 0, 0, 128, 128});
            gs::transferData(texture, 65536);
            testing::startTransfer({gs::CT32, block + 256, 1, 0, 0, 16, 16});
            gs::transferData(texture + 65536, 1024);
            drawing.context.tex0 = gs::tex0(block, 4, gs::T8, 8, 8, 0) | gs::tex0Table(block + 256, gs::CT32);
            gs::loadColourTable(drawing.context.tex0);
            benchmark::DoNotOptimize(gs::acquireTexture(drawing, {0, 0, 255, 255}));
        }
        gs::releaseTextures();
    }
    state.counters["decoded"] = testing::textureCounts().decoded - decoded;  // in the last frame
    state.SetBytesProcessed(state.iterations() * i64(data.size()));
}

BENCHMARK(UploadAndTake)->Unit(benchmark::kMillisecond);

// A texture that the store doesn't know.
void Decode(benchmark::State& state, u32 format, u32 size) {
    const testing::Rectangle place = {format, 0, size / 64, 0, 0, size, size};
    std::vector<u8> data = testing::randomBytes(place.bytes(), 1);
    gs::DrawState drawing;
    const u32 log2 = u32(std::countr_zero(size));
    drawing.context.tex0 = gs::tex0(0, place.width64, format, log2, log2, 0);
    static u32 number = 0;  // the store still knows the textures of earlier runs
    for (auto _ : state) {
        std::memcpy(data.data(), &++number, 4);
        testing::startTransfer(place);
        gs::transferData(data.data(), place.bytes());
        gs::acquireTexture(drawing, {0, 0, size - 1, size - 1});
        gs::releaseTextures();
    }
    state.SetItemsProcessed(state.iterations() * size * size);
}

BENCHMARK_CAPTURE(Decode, words, gs::CT32, 256);
BENCHMARK_CAPTURE(Decode, halfwords, gs::CT16, 256);
BENCHMARK_CAPTURE(Decode, bytes, gs::T8, 256);
BENCHMARK_CAPTURE(Decode, half_bytes, gs::T4, 256);

}  // namespace
}  // namespace platform
