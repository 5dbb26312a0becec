#include "platform/gfx/colour_table.h"

#include <cstdio>

#include "platform/gfx/gs_memory.h"
#include "platform/gfx/gs_texture.h"
#include "platform/gfx/raster/raster.h"

namespace platform::gs {
namespace {

constinit ColourTable table;

// Where the table came from.
struct Source {
    u32 place, format, rows;
    u64 changes;
    bool operator==(const Source&) const = default;
};
constinit Source source = {};

}  // namespace

u32 colourOf16(u32 pixel, u64 texa) {
    const u32 colour = (pixel & 0x1F) << 3 | (pixel & 0x3E0) << 6 | (pixel & 0x7C00) << 9;
    if (pixel == 0 && (texa >> 15 & 1))
        return 0;
    return colour | u32(texa >> (pixel >> 15) * 32) << 24;
}

u32 colourOf24(u32 pixel, u64 texa) { return pixel == 0 && (texa >> 15 & 1) ? 0 : pixel | u32(texa) << 24; }

void ColourTable::colours(u32 count, u64 texa, u32* to) const {
    for (u32 i = 0; i < count; i++)
        to[i] = halfwords ? colourOf16(entry[i], texa) : entry[i];
}

const ColourTable& colourTable() { return table; }

void loadColourTable(u64 tex0) {
    const u32 load = field(tex0, 61, 3);
    const PageLayout* const texture = load ? pageLayout(field(tex0, 20, 6)) : nullptr;
    if (!texture || texture->used > 8)
        return;
    if (field(tex0, 55, 6)) {
        static bool told = false;
        if (!told)
            std::printf("GS: colour tables are read from their start, in blocks, whatever CSM and CSA say\n");
        told = true;
    }
    const PageLayout* const layout = pageLayout(field(tex0, 51, 4));
    if (!layout)
        return;

    // Loading unchanged colours again makes no difference, so the ways to load on a condition need no care.
    const u32 size = texture->used == 8 ? 16 : 8, rows = texture->used == 8 ? 16 : 2;
    const Buffer buffer(*layout, field(tex0, 37, 14), 1);
    raster::beforeChange(field(tex0, 37, 14), buffer.blocksTo(size - 1, rows - 1));
    const Source next = {buffer.base, layout->format, rows, changes()};
    if (next == source)
        return;
    source = next;

    // Of each 32 entries, 8 to 15 lie below the first 8, and the other half to the right.
    for (u32 y = 0; y < rows; y++) {
        const PixelRow row(buffer, memory(), y);
        for (u32 x = 0; x < size; x++)
            table.entry[y / 2 * 32 + y % 2 * 8 + x / 8 * 16 + x % 8] = row[x];
    }
    table.halfwords = layout->used == 16;
    table.number++;
}

}  // namespace platform::gs
