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
    u32 block, format, entries;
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
    const u32 load = u32(tex0 >> 61);
    const PageLayout* const texture = load ? pageLayout(tex0 >> 20 & 63) : nullptr;
    if (!texture || texture->used > 8)
        return;
    if (tex0 >> 55 & 63) {
        static bool told = false;
        if (!told)
            std::printf(
                "GS: colour tables are read from their start and in blocks, whatever CSM and CSA say\n");
        told = true;
    }

    // Loading unchanged colours again makes no difference, so the ways to load on a condition need no care.
    const Source next = {u32(tex0 >> 37 & 0x3FFF), u32(tex0 >> 51 & 15), texture->used == 8 ? 256u : 16u, 0};
    const PageLayout* const layout = pageLayout(next.format);
    if (!layout)
        return;
    const Buffer buffer(*layout, next.block, 1);
    const u32 width = next.entries == 256 ? 16 : 8, height = next.entries / width;
    raster::beforeChange(next.block, buffer.blocksTo(width - 1, height - 1));
    Source now = next;
    now.changes = changes();
    if (now == source)
        return;
    source = now;

    for (u32 i = 0; i < next.entries; i++) {
        const u32 x = next.entries == 256 ? i % 8 + (i >> 4 & 1) * 8 : i % 8;
        const u32 y = next.entries == 256 ? i / 32 * 2 + (i >> 3 & 1) : i / 8;
        table.entry[i] = PixelRow(buffer, memory(), y)[x];
    }
    table.halfwords = layout->used == 16;
    table.number++;
}

}  // namespace platform::gs
