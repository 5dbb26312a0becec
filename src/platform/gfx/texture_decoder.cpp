#include "platform/gfx/texture_decoder.h"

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

// Whole columns of a picture with one byte for each pixel.
void decodeBytes(const Buffer& buffer, const Rectangle& from, const u32* colours, u32* to, u32 stride) {
    for (u32 y = 0; y < from.height; y += 4) {
        for (u32 x = 0; x < from.width; x += 16) {
            u8 indices[4][16];
            const u32 place = buffer.place(from.x + x, from.y + y);
            bytesFromColumn(memory() + place / 128 * 64, (from.y + y) / 4 % 2, indices[0], 16);
            for (u32 row = 0; row < 4; row++)
                for (u32 i = 0; i < 16; i++)
                    to[(y + row) * stride + x + i] = colours[indices[row][i]];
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
        return decodePixels(buffer, from, to, stride, [&](u32 pixel) { return colourOf16(pixel, texa); });

    u32 colours[256];
    colourTable().colours(1u << layout.used, texa, colours);
    if (layout.bits == 8 && x % 16 == 0 && y % 4 == 0 && width % 16 == 0 && height % 4 == 0)
        return decodeBytes(buffer, from, colours, to, stride);
    decodePixels(buffer, from, to, stride, [&](u32 pixel) { return colours[pixel]; });
}

}  // namespace platform::gs
