#pragma once

// Vectors with a lane of 32 bits for each of `lanes` pixels. The source that includes this file defines
// `lanes`, and adds what the compiler's own operators can't do.
namespace platform::raster {
namespace {

using Ints [[gnu::vector_size(4 * lanes)]] = i32;
using Words [[gnu::vector_size(4 * lanes)]] = u32;
using Reals [[gnu::vector_size(4 * lanes)]] = f32;
using Shorts [[gnu::vector_size(4 * lanes)]] = i16;  // two for each pixel
using Halves [[gnu::vector_size(4 * lanes)]] = u16;
using Longs [[gnu::vector_size(4 * lanes)]] = u64;  // one for two pixels

// The same value in all lanes.
inline Ints all(i32 value) { return value - Ints{}; }
inline Words all(u32 value) { return value - Words{}; }
inline Reals all(f32 value) { return value - Reals{}; }

template <class V>
V least(V a, V b) {
    return a < b ? a : b;
}
template <class V>
V greatest(V a, V b) {
    return a > b ? a : b;
}

inline Reals real(Ints numbers) { return __builtin_convertvector(numbers, Reals); }

// Copies one lane into all lanes, straight from memory.
inline Reals spread(const Reals& each, u32 lane) { return all(reinterpret_cast<const f32*>(&each)[lane]); }

// Quads of four words are addressed in steps of two words, the size of a pair of texels.
constexpr i32 quadIndex(size_t bytes) { return i32(bytes / sizeof(gs::TexelPair)); }
inline __m128i quadAt(const void* start, i32 index) {
    return _mm_loadu_si128(
        reinterpret_cast<const __m128i*>(static_cast<const gs::TexelPair*>(start) + index));
}

// The alphas that a filter reads for each pixel.
inline Words gatherAlphas(const gs::TexelPair* texels, const i32* index) {
    const auto at = [=](size_t i) {
        return std::bit_cast<u32>(reinterpret_cast<const gs::TexelAlphas*>(texels + index[i])->alpha);
    };
    return [&]<size_t... i>(std::index_sequence<i...>) { return Words{at(i)...}; }
    (std::make_index_sequence<lanes>());
}

}  // namespace
}  // namespace platform::raster
