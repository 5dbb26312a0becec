#include "platform/gfx/raster/tile.h"

#include "platform/gfx/gs_columns.h"
#include "platform/gfx/gs_layout.h"
#include "platform/gfx/gs_memory.h"
#include "platform/gfx/pixel_colours.h"

namespace platform::raster {
namespace {

using V = __m128i;

V masked(V value, u32 mask) { return _mm_and_si128(value, _mm_set1_epi32(i32(mask))); }
V merged(V value, V old, u32 oldMask) {
    const V mask = _mm_set1_epi32(i32(oldMask));
    return _mm_or_si128(_mm_and_si128(mask, old), _mm_andnot_si128(mask, value));
}

// How four pixels of a tile are kept in four words of memory.
struct Words {
    static V load(V words) { return words; }
    static V store(V pixels, V) { return pixels; }
};
struct Colour24 {
    static V load(V words) { return merged(words, _mm_set1_epi32(i32(0x80000000)), 0xFF000000); }
    static V store(V pixels, V old) { return merged(pixels, old, 0xFF000000); }
};
struct Depth24 {
    static V load(V words) { return masked(words, 0x00FFFFFF); }
    static V store(V pixels, V old) { return merged(pixels, old, 0xFF000000); }
};

// And in four halfwords; what is loaded and stored here has zeros above them.
struct Colour16 {
    static V load(V v) { return gs::coloursOf16(v, u64(0x80) << gs::TexA::alpha1.first); }
    static V store(V v) {
        const V red = masked(_mm_srli_epi32(v, 3), 0x1F), green = masked(_mm_srli_epi32(v, 6), 0x3E0);
        const V blue = masked(_mm_srli_epi32(v, 9), 0x7C00), alpha = masked(_mm_srli_epi32(v, 16), 0x8000);
        return _mm_or_si128(_mm_or_si128(red, green), _mm_or_si128(blue, alpha));
    }
};
struct Halfwords {
    static V load(V v) { return v; }
    static V store(V v) { return v; }
};

struct Area {
    gs::Buffer buffer;
    i32 x, y, rows;
};

V& at(u32* pixels, i32 x, i32 y) { return *reinterpret_cast<V*>(pixels + y * tileWidth + x); }
const V& at(const u32* pixels, i32 x, i32 y) {
    return *reinterpret_cast<const V*>(pixels + y * tileWidth + x);
}

// Calls change(column, x, y) for each column; x and y are the place of its first pixel in the tile.
template <class F>
void forColumns(const Area& area, F&& change) {
    const i32 blockWidth = 1 << area.buffer.layout.blockX;
    for (i32 y = 0; y < area.rows; y += 8) {
        for (i32 x = 0; x < tileWidth; x += blockWidth) {
            u8* const block = gs::memory() + area.buffer.place(u32(area.x + x), u32(area.y + y)) / 2;
            for (i32 i = 0; i < 4; i++)
                change(block + 64 * i, x, y + 2 * i);
        }
    }
}

template <class Kind>
void loadWords(const Area& area, u32* pixels) {
    forColumns(area, [&](const u8* column, i32 x, i32 y) {
        const gs::Column words = gs::Column::read(column);
        for (i32 i = 0; i < 4; i++)
            at(pixels, x + i % 2 * 4, y + i / 2) = Kind::load(words.row[i / 2].half[i % 2]);
    });
}

template <class Kind>
void storeWords(const Area& area, const u32* pixels) {
    forColumns(area, [&](u8* column, i32 x, i32 y) {
        gs::Column words = gs::Column::read(column);
        for (i32 i = 0; i < 4; i++)
            words.row[i / 2].half[i % 2] =
                Kind::store(at(pixels, x + i % 2 * 4, y + i / 2), words.row[i / 2].half[i % 2]);
        words.write(column);
    });
}

// Of 16-bit formats a word holds the pixel at x and the one at x + 8.
template <class Kind>
void loadHalfwords(const Area& area, u32* pixels) {
    forColumns(area, [&](const u8* column, i32 x, i32 y) {
        const gs::Column words = gs::Column::read(column);
        for (i32 i = 0; i < 4; i++) {
            const V pairs = words.row[i / 2].half[i % 2];
            at(pixels, x + i % 2 * 4, y + i / 2) = Kind::load(masked(pairs, 0xFFFF));
            at(pixels, x + i % 2 * 4 + 8, y + i / 2) = Kind::load(_mm_srli_epi32(pairs, 16));
        }
    });
}

template <class Kind>
void storeHalfwords(const Area& area, const u32* pixels) {
    forColumns(area, [&](u8* column, i32 x, i32 y) {
        gs::Column words;
        for (i32 i = 0; i < 4; i++) {
            const V left = Kind::store(at(pixels, x + i % 2 * 4, y + i / 2));
            const V right = Kind::store(at(pixels, x + i % 2 * 4 + 8, y + i / 2));
            words.row[i / 2].half[i % 2] = _mm_or_si128(left, _mm_slli_epi32(right, 16));
        }
        words.write(column);
    });
}

// Colour and depth formats differ, so one of them tells all about a buffer.
void load(const Area& area, u32* pixels) {
    switch (area.buffer.layout.format) {
        case gs::CT32:
        case gs::Z32:
            return loadWords<Words>(area, pixels);
        case gs::CT24:
            return loadWords<Colour24>(area, pixels);
        case gs::Z24:
            return loadWords<Depth24>(area, pixels);
        case gs::Z16:
        case gs::Z16S:
            return loadHalfwords<Halfwords>(area, pixels);
        default:
            return loadHalfwords<Colour16>(area, pixels);
    }
}

void store(const Area& area, const u32* pixels) {
    switch (area.buffer.layout.format) {
        case gs::CT32:
        case gs::Z32:
            return storeWords<Words>(area, pixels);
        case gs::CT24:
            return storeWords<Colour24>(area, pixels);
        case gs::Z24:
            return storeWords<Depth24>(area, pixels);
        case gs::Z16:
        case gs::Z16S:
            return storeHalfwords<Halfwords>(area, pixels);
        default:
            return storeHalfwords<Colour16>(area, pixels);
    }
}

Area areaOf(const Target& target, u32 format, u32 page, const Tile& tile) {
    return {
        {*gs::pageLayout(format), page * gs::pageBlocks, target.width64}, tile.x, tile.y, rowsOfTile(target)};
}
Area colourOf(const Target& target, const Tile& tile) {
    return areaOf(target, target.format, target.page, tile);
}
Area depthOf(const Target& target, const Tile& tile) {
    return areaOf(target, target.depthFormat, target.depthPage, tile);
}

}  // namespace

void loadColour(const Target& target, Tile& tile) { load(colourOf(target, tile), tile.colour); }
void storeColour(const Target& target, const Tile& tile) { store(colourOf(target, tile), tile.colour); }
void loadDepth(const Target& target, Tile& tile) { load(depthOf(target, tile), tile.depth); }
void storeDepth(const Target& target, const Tile& tile) { store(depthOf(target, tile), tile.depth); }

}  // namespace platform::raster
