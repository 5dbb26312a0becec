#include "platform/gfx/raster/tile.h"

#include <emmintrin.h>

#include "platform/gfx/gs_memory.h"

namespace platform::raster {
namespace {

using V = __m128i;

V masked(V value, u32 mask) { return _mm_and_si128(value, _mm_set1_epi32(i32(mask))); }
V merged(V value, V old, u32 oldMask) {
    const V mask = _mm_set1_epi32(i32(oldMask));
    return _mm_or_si128(_mm_and_si128(mask, old), _mm_andnot_si128(mask, value));
}

// How four pixels of a buffer are kept in four words of memory.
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
    static V load(V v) {
        const V red = masked(_mm_slli_epi32(v, 3), 0xF8), green = masked(_mm_slli_epi32(v, 6), 0xF800);
        const V blue = masked(_mm_slli_epi32(v, 9), 0xF80000),
                alpha = masked(_mm_slli_epi32(v, 16), 0x80000000);
        return _mm_or_si128(_mm_or_si128(red, green), _mm_or_si128(blue, alpha));
    }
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

struct Buffer {
    u32 format, page, width64;
    i32 x, y, rows;
};

V* at(u32* pixels, i32 x, i32 y) { return reinterpret_cast<V*>(pixels + y * tileWidth + x); }
const V* at(const u32* pixels, i32 x, i32 y) {
    return reinterpret_cast<const V*>(pixels + y * tileWidth + x);
}

// Calls column(x, y, words) for each column of 64 bytes: two rows of 8 words. x and y are the place of its
// first pixel in the tile.
template <class F>
void forColumns(const Buffer& buffer, i32 blockWidth, F&& column) {
    for (i32 y = 0; y < buffer.rows; y += 8) {
        for (i32 x = 0; x < tileWidth; x += blockWidth) {
            const u32 place = gs::pixelPlace(buffer.format, buffer.page * 32, buffer.width64,
                                             u32(buffer.x + x), u32(buffer.y + y));
            V* const block = reinterpret_cast<V*>(gs::memory() + place / 2);
            for (i32 i = 0; i < 4; i++)
                column(x, y + 2 * i, block + 4 * i);
        }
    }
}

// The words of a column hold pairs of the upper row and pairs of the lower one in turn.
template <class Kind>
void loadWords(const Buffer& buffer, u32* pixels) {
    forColumns(buffer, 8, [&](i32 x, i32 y, const V* words) {
        for (i32 i = 0; i < 2; i++) {
            const V left = words[2 * i], right = words[2 * i + 1];
            *at(pixels, x + 4 * i, y) = Kind::load(_mm_unpacklo_epi64(left, right));
            *at(pixels, x + 4 * i, y + 1) = Kind::load(_mm_unpackhi_epi64(left, right));
        }
    });
}

template <class Kind>
void storeWords(const Buffer& buffer, const u32* pixels) {
    forColumns(buffer, 8, [&](i32 x, i32 y, V* words) {
        for (i32 i = 0; i < 2; i++) {
            const V upper = *at(pixels, x + 4 * i, y), lower = *at(pixels, x + 4 * i, y + 1);
            words[2 * i] = Kind::store(_mm_unpacklo_epi64(upper, lower), words[2 * i]);
            words[2 * i + 1] = Kind::store(_mm_unpackhi_epi64(upper, lower), words[2 * i + 1]);
        }
    });
}

// Of 16-bit formats a word holds the pixel at x and the one at x + 8.
template <class Kind>
void loadHalfwords(const Buffer& buffer, u32* pixels) {
    forColumns(buffer, 16, [&](i32 x, i32 y, const V* words) {
        for (i32 i = 0; i < 2; i++) {
            const V rows[2] = {_mm_unpacklo_epi64(words[2 * i], words[2 * i + 1]),
                               _mm_unpackhi_epi64(words[2 * i], words[2 * i + 1])};
            for (i32 row = 0; row < 2; row++) {
                *at(pixels, x + 4 * i, y + row) = Kind::load(masked(rows[row], 0xFFFF));
                *at(pixels, x + 4 * i + 8, y + row) = Kind::load(_mm_srli_epi32(rows[row], 16));
            }
        }
    });
}

template <class Kind>
void storeHalfwords(const Buffer& buffer, const u32* pixels) {
    const auto pairs = [&](i32 x, i32 y) {
        return _mm_or_si128(Kind::store(*at(pixels, x, y)),
                            _mm_slli_epi32(Kind::store(*at(pixels, x + 8, y)), 16));
    };
    forColumns(buffer, 16, [&](i32 x, i32 y, V* words) {
        for (i32 i = 0; i < 2; i++) {
            const V upper = pairs(x + 4 * i, y), lower = pairs(x + 4 * i, y + 1);
            words[2 * i] = _mm_unpacklo_epi64(upper, lower);
            words[2 * i + 1] = _mm_unpackhi_epi64(upper, lower);
        }
    });
}

Buffer colourBuffer(const Target& target, const Tile& tile) {
    return {target.format, target.page, target.width64, tile.x, tile.y, rowsOfTile(target)};
}

Buffer depthBuffer(const Target& target, const Tile& tile) {
    return {target.depthFormat, target.depthPage, target.width64, tile.x, tile.y, rowsOfTile(target)};
}

}  // namespace

void loadColour(const Target& target, Tile& tile) {
    const Buffer buffer = colourBuffer(target, tile);
    switch (target.format) {
        case gs::CT32:
            return loadWords<Words>(buffer, tile.colour);
        case gs::CT24:
            return loadWords<Colour24>(buffer, tile.colour);
        default:
            return loadHalfwords<Colour16>(buffer, tile.colour);
    }
}

void storeColour(const Target& target, const Tile& tile) {
    const Buffer buffer = colourBuffer(target, tile);
    switch (target.format) {
        case gs::CT32:
            return storeWords<Words>(buffer, tile.colour);
        case gs::CT24:
            return storeWords<Colour24>(buffer, tile.colour);
        default:
            return storeHalfwords<Colour16>(buffer, tile.colour);
    }
}

void loadDepth(const Target& target, Tile& tile) {
    const Buffer buffer = depthBuffer(target, tile);
    switch (target.depthFormat) {
        case gs::Z32:
            return loadWords<Words>(buffer, tile.depth);
        case gs::Z24:
            return loadWords<Depth24>(buffer, tile.depth);
        default:
            return loadHalfwords<Halfwords>(buffer, tile.depth);
    }
}

void storeDepth(const Target& target, const Tile& tile) {
    const Buffer buffer = depthBuffer(target, tile);
    switch (target.depthFormat) {
        case gs::Z32:
            return storeWords<Words>(buffer, tile.depth);
        case gs::Z24:
            return storeWords<Depth24>(buffer, tile.depth);
        default:
            return storeHalfwords<Halfwords>(buffer, tile.depth);
    }
}

}  // namespace platform::raster
