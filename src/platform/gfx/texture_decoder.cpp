#include "platform/gfx/texture_decoder.h"

#include "platform/gfx/colour_table.h"
#include "platform/gfx/gs_columns.h"
#include "platform/gfx/gs_memory.h"
#include "platform/gfx/pixel_colours.h"

namespace platform::gs {
namespace {

struct Rectangle {
    u32 x, y, width, height;
};

template <class F>
void decodePixels(const Buffer& buffer, const Rectangle& from, u32* to, u32 stride, F&& colour) {
    for (u32 y = 0; y < from.height; y++) {
        const PixelRow row(buffer, memory(), from.y + y);
        for (u32 x = 0; x < from.width; x++)
            to[y * stride + x] = colour(row[from.x + x]);
    }
}

bool isWhole(const Rectangle& from, u32 bits) {
    const u32 across = columnWidth(bits), down = columnHeight(bits);
    return from.x % across == 0 && from.y % down == 0 && from.width % across == 0 && from.height % down == 0;
}

// Calls decode(column, its number, where its first texel goes) for each column.
template <class F>
void forColumns(const Buffer& buffer, const Rectangle& from, u32* to, u32 stride, F&& decode) {
    const u32 across = columnWidth(buffer.layout.bits), down = columnHeight(buffer.layout.bits);
    for (u32 y = 0; y < from.height; y += down) {
        const PixelRow row(buffer, memory(), from.y + y);
        for (u32 x = 0; x < from.width; x += across) {
            const u32 number = row.place(from.x + x) / columnPlaces;
            decode(Column::read(memory() + number * 64), number, to + y * stride + x);
        }
    }
}

void decodeHalfwords(const Buffer& buffer, const Rectangle& from, u64 texa, u32* to, u32 stride) {
    if (!isWhole(from, 16))
        return decodePixels(buffer, from, to, stride, [&](u32 pixel) { return colourOf16(pixel, texa); });
    forColumns(buffer, from, to, stride, [&](const Column& column, u32, u32* texels) {
        for (u32 i = 0; i < 4; i++) {
            const __m128i pairs = column.row[i / 2].half[i % 2];
            u8* const four = reinterpret_cast<u8*>(texels + i / 2 * stride + i % 2 * 4);
            setQuadword(four, coloursOf16(pairs, texa));
            setQuadword(four + 32, coloursOf16(_mm_srli_epi32(pairs, 16), texa));
        }
    });
}

template <u32 bits>
void decodeIndices(const Buffer& buffer, const Rectangle& from, const u32* colours, u32* to, u32 stride) {
    if (buffer.layout.bits != bits || !isWhole(from, bits))
        return decodePixels(buffer, from, to, stride, [&](u32 pixel) { return colours[pixel]; });
    forColumns(buffer, from, to, stride, [=](const Column& column, u32 number, u32* texels) {
        constexpr u32 across = columnWidth(bits), down = columnHeight(bits);
        u8 indices[down][across];
        rowsFromColumn<bits>(column, number % 2, indices[0], sizeof indices[0]);
        for (u32 y = 0; y < down; y++)
#pragma GCC unroll 16
            for (u32 x = 0; x < across; x++)
                texels[y * stride + x] = colours[indices[y][x]];
    });
}

}  // namespace

void decodeTexels(const Buffer& buffer, u64 texa, u32 x, u32 y, u32 width, u32 height, u32* to, u32 stride) {
    const PageLayout& layout = buffer.layout;
    const Rectangle from = {x, y, width, height};
    if (layout.used == 32)
        return readWords(buffer, x, y, width, height, to, stride);
    if (layout.used == 24)
        return decodePixels(buffer, from, to, stride, [&](u32 pixel) { return colourOf24(pixel, texa); });
    if (layout.used == 16)
        return decodeHalfwords(buffer, from, texa, to, stride);

    u32 colours[256];
    colourTable().colours(1u << layout.used, texa, colours);
    if (layout.used == 8)
        decodeIndices<8>(buffer, from, colours, to, stride);
    else
        decodeIndices<4>(buffer, from, colours, to, stride);
}

}  // namespace platform::gs
