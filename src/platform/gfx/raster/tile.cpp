#include "platform/gfx/raster/tile.h"

#include <algorithm>

#include "platform/gfx/gs_layout.h"
#include "platform/gfx/gs_memory.h"
#include "platform/gfx/pixel_colours.h"

namespace platform::raster {
namespace {

using V = __m128i;

V masked(V value, u32 mask) { return _mm_and_si128(value, _mm_set1_epi32(i32(mask))); }

// Convert four pixels of a tile from and to halfwords, which have zeros above them here.
struct Colour16 {
    static u32 place(u32 x, u32 y) { return Tile::place(x, y); }
    static V load(V v) { return gs::coloursOf16(v, u64(0x80) << gs::TexA::alpha1.first); }
    static V store(V v) {
        const V red = masked(_mm_srli_epi32(v, 3), 0x1F), green = masked(_mm_srli_epi32(v, 6), 0x3E0);
        const V blue = masked(_mm_srli_epi32(v, 9), 0x7C00), alpha = masked(_mm_srli_epi32(v, 16), 0x8000);
        return _mm_or_si128(_mm_or_si128(red, green), _mm_or_si128(blue, alpha));
    }
};
struct Depth16 {
    static u32 place(u32 x, u32 y) { return Tile::depthPlace(Tile::place(x, y)); }
    static V load(V v) { return v; }
    static V store(V v) { return v; }
};

// The part of one buffer that a tile covers.
struct Area {
    gs::Buffer buffer;
    u32 x, y;

    Area(u32 format, u32 page, u32 width64, const Tile& tile)
        : buffer(*gs::pageLayout(format), page * gs::pageBlocks, width64), x(u32(tile.x)), y(u32(tile.y)) {}

    bool hasWords() const { return buffer.layout.bits == 32; }
    u32* page() const {
        return reinterpret_cast<u32*>(gs::memory() +
                                      buffer.place(x, y) / gs::pagePlaces * gs::pagePlaces / 2);
    }

    // A block of 16 x 8 halfwords has the order of two blocks of words, with the left one in the lower
    // halves. Calls visit(four words of the block, four pixels of its left half, four of its right half).
    template <class Kind, class F>
    void forHalfwords(u32* pixels, F&& visit) const {
        for (u32 top = 0; top < tileHeight; top += 8) {
            for (u32 left = 0; left < tileWidth; left += 16) {
                V* const block = reinterpret_cast<V*>(gs::memory() + buffer.place(x + left, y + top) / 2);
                V* const first = reinterpret_cast<V*>(pixels + Kind::place(left, top));
                V* const second = reinterpret_cast<V*>(pixels + Kind::place(left + 8, top));
                for (u32 i = 0; i < 16; i++)
                    visit(block[i], first[i], second[i]);
            }
        }
    }

    template <class Kind>
    void load(u32* pixels) const {
        if (hasWords())
            return void(std::copy_n(page(), tilePixels, pixels));
        forHalfwords<Kind>(pixels, [](V pairs, V& left, V& right) {
            left = Kind::load(masked(pairs, 0xFFFF));
            right = Kind::load(_mm_srli_epi32(pairs, 16));
        });
    }

    template <class Kind>
    void store(u32* pixels) const {
        if (hasWords())
            return void(std::copy_n(pixels, tilePixels, page()));
        forHalfwords<Kind>(pixels, [](V& pairs, V left, V right) {
            pairs = _mm_or_si128(Kind::store(left), _mm_slli_epi32(Kind::store(right), 16));
        });
    }
};

// Fetching a page at once is much quicker than a line at a time, as primitives reach it.
void fetchPage(const u32* pixels) {
#pragma GCC unroll 8
    for (i32 i = 0; i < tilePixels; i += 16)
        __builtin_prefetch(pixels + i);
}

Area colourArea(const Target& t, const Tile& tile) { return {t.format, t.page, t.width64, tile}; }
Area depthArea(const Target& t, const Tile& tile) { return {t.depthFormat, t.depthPage, t.width64, tile}; }

}  // namespace

Tile::Tile(const Target& whole, i32 left, i32 top, bool usesDepth) : x(left), y(top), target(whole) {
    const Area colours = colourArea(target, *this);
    colour = colours.hasWords() ? colours.page() : colourCopy;
    if (colour == colourCopy)
        colours.load<Colour16>(colour);
    else
        fetchPage(colour);
    if (!usesDepth)
        return;
    const Area depths = depthArea(target, *this);
    depth = depths.hasWords() && depths.page() != colours.page() ? depths.page() : depthCopy;
    if (depth == depthCopy)
        depths.load<Depth16>(depth);
    else
        fetchPage(depth);
}

Tile::Tile(i32 left, i32 top) : x(left), y(top), colour(colourCopy) { std::ranges::fill(colourCopy, 0); }

void Tile::store(bool withDepth) const {
    if (colour == colourCopy)
        colourArea(target, *this).store<Colour16>(colour);
    if (withDepth && depth == depthCopy)
        depthArea(target, *this).store<Depth16>(depth);
}

}  // namespace platform::raster
