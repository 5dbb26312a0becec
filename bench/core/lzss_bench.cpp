#include "core/streams/lzss.h"

#include <benchmark/benchmark.h>
#include <zlib.h>

#include <cmath>
#include <random>
#include <string>

#include "core/streams/memory_streams.h"
#include "core/streams/stored_values.h"
#include "sample/gen/disc/archive_writer.h"

// Expansion beside zlib's inflate: the same data, one thread. Compare bytes_per_second of the pairs.
namespace corvanta {
namespace {

constexpr size_t dataSize = 2'000'000;

std::string text() {
    std::mt19937 random(1);
    std::string words[2000], all;
    for (std::string& word : words)
        for (int length = 2 + random() % 8; length > 0; length--)
            word += char('a' + random() % 26 * random() % 26);
    while (all.size() < dataSize)
        all += words[random() % 2000 * (random() % 2000) / 2000] + (random() % 12 ? " " : ".\n");
    return all;
}

std::string table() {
    std::mt19937 random(2);
    std::string all;
    for (u32 row = 0; all.size() < dataSize; row++) {
        const struct {
            u32 key;
            bool hidden;
            f32 x, y, scale;
        } record = {row, random() % 4 == 0, f32(row % 100) * 0.25f, f32(random() % 1000), 1};
        all += bytesOf(record);
    }
    return all;
}

std::string picture() {
    std::mt19937 random(3);
    std::string all;
    for (int i = 0; all.size() < dataSize; i++) {
        const int x = i % 512, y = i / 512;
        all += char(x / 16 + y / 16 + int(8 * std::sin(x * 0.02) * std::cos(y * 0.03)) + (random() % 8 == 0));
    }
    return all;
}

using Maker = std::string (*)();

void LzssExpand(benchmark::State& state, Maker make) {
    const std::string plain = make(), packed = samplegen::packed(plain);
    std::string unpacked(plain.size(), 0);
    for (auto _ : state) {
        LZSSExpander stream(std::make_unique<InputMem>(packed.data(), int(packed.size())), int(plain.size()),
                            0);
        stream.read(unpacked.data(), int(plain.size()));
    }
    if (unpacked != plain)
        state.SkipWithError("wrong bytes");
    state.SetBytesProcessed(state.iterations() * i64(plain.size()));
    state.counters["packed"] = double(packed.size()) / double(plain.size());
}

void ZlibInflate(benchmark::State& state, Maker make) {
    const std::string plain = make();
    std::string packed(compressBound(plain.size()), 0), unpacked(plain.size(), 0);
    uLongf packedSize = packed.size();
    compress(reinterpret_cast<Bytef*>(packed.data()), &packedSize,
             reinterpret_cast<const Bytef*>(plain.data()), plain.size());
    for (auto _ : state) {
        uLongf size = unpacked.size();
        uncompress(reinterpret_cast<Bytef*>(unpacked.data()), &size, reinterpret_cast<Bytef*>(packed.data()),
                   packedSize);
    }
    if (unpacked != plain)
        state.SkipWithError("wrong bytes");
    state.SetBytesProcessed(state.iterations() * i64(plain.size()));
    state.counters["packed"] = double(packedSize) / double(plain.size());
}

void LzssCompress(benchmark::State& state, Maker make) {
    const std::string plain = make();
    for (auto _ : state)
        samplegen::packed(plain);
    state.SetBytesProcessed(state.iterations() * i64(plain.size()));
}

BENCHMARK_CAPTURE(LzssExpand, text, text);
BENCHMARK_CAPTURE(ZlibInflate, text, text);
BENCHMARK_CAPTURE(LzssExpand, table, table);
BENCHMARK_CAPTURE(ZlibInflate, table, table);
BENCHMARK_CAPTURE(LzssExpand, picture, picture);
BENCHMARK_CAPTURE(ZlibInflate, picture, picture);
BENCHMARK_CAPTURE(LzssCompress, text, text);

}  // namespace
}  // namespace corvanta
