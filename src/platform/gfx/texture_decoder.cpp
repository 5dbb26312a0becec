#include "platform/gfx/texture_decoder.h"

#include <type_traits>

#include "platform/gfx/colour_table.h"
#include "platform/gfx/gs_columns.h"
#include "platform/gfx/gs_memory.h"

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

// Of pictures with so many bits for each pixel, most are whole columns.
template <u32 bits, class F>
void decodeColumns(const Buffer& buffer, const Rectangle& from, u32* to, u32 stride, F&& colour) {
    constexpr u32 across = columnWidth(bits), down = columnHeight(bits);
    if (from.x % across || from.y % down || from.width % across || from.height % down)
        return decodePixels(buffer, from, to, stride, colour);
    for (u32 y = 0; y < from.height; y += down) {
        for (u32 x = 0; x < from.width; x += across) {
            std::conditional_t<bits == 16, u16, u8> pixels[down][across];
            const u32 column = buffer.column(from.x + x, from.y + y);
            rowsFromColumn<bits>(Column::read(memory() + column * 64), column % 2,
                                 reinterpret_cast<u8*>(pixels), sizeof pixels[0]);
            for (u32 row = 0; row < down; row++)
                for (u32 i = 0; i < across; i++)
                    to[(y + row) * stride + x + i] = colour(pixels[row][i]);
        }
    }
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
        return decodeColumns<16>(buffer, from, to, stride,
                                 [&](u32 pixel) { return colourOf16(pixel, texa); });

    u32 colours[256];
    colourTable().colours(1u << layout.used, texa, colours);
    const auto fromTable = [&](u32 pixel) { return colours[pixel]; };
    if (layout.bits == 8)
        return decodeColumns<8>(buffer, from, to, stride, fromTable);
    if (layout.bits == 4)
        return decodeColumns<4>(buffer, from, to, stride, fromTable);
    decodePixels(buffer, from, to, stride, fromTable);
}

}  // namespace platform::gs
