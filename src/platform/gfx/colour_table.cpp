#include "platform/gfx/colour_table.h"

#include <cstdio>

#include "platform/gfx/first_time.h"
#include "platform/gfx/gs_columns.h"
#include "platform/gfx/gs_memory.h"
#include "platform/gfx/pixel_colours.h"
#include "platform/gfx/raster/raster.h"
#include "platform/gs_values.h"

namespace platform::gs {
namespace {

constinit ColourTable loadedTable;

// Where the table came from.
struct Source {
    u32 place, format, rows;
    u64 changes;
    bool operator==(const Source&) const = default;
};
constinit Source source = {};

// In each 32 entries, 8 to 15 are stored below the first 8, and the other half to their right. So a column of
// words holds 16 consecutive entries.
void readEntries(const Buffer& buffer, u32 width, u32 height) {
    u32* const entry = loadedTable.entry;
    for (u32 y = 0; y < height; y += 2) {
        for (u32 x = 0; x < width; x += 8) {
            u32* const to = entry + y * 16 + x * 2;
            if (buffer.layout.used == 32) {
                const Column column = Column::read(memory() + buffer.place(x, y) / 2);
                column.row[0].write(to);
                column.row[1].write(to + 8);
                continue;
            }
            for (u32 i = 0; i < 16; i++)
                to[i] = PixelRow(buffer, memory(), y + i / 8)[x + i % 8];
        }
    }
}

}  // namespace

void ColourTable::colours(u32 count, u64 texa, u32* to) const {
    for (u32 i = 0; i < count; i++)
        to[i] = halfwords ? colourOf16(entry[i], texa) : entry[i];
}

const ColourTable& colourTable() { return loadedTable; }

void loadColourTable(u64 tex0) {
    const u32 load = Tex0::tableLoad.of(tex0);
    const PageLayout* const texture = load ? pageLayout(Tex0::format.of(tex0)) : nullptr;
    if (!texture || texture->used > 8)
        return;
    static FirstTime firstTime;
    if (Tex0::tablePlace.of(tex0) && firstTime())
        std::printf("GS: colour tables are read from their start, in blocks, whatever CSM and CSA say\n");
    const PageLayout* const layout = pageLayout(Tex0::tableFormat.of(tex0));
    if (!layout)
        return;

    // Loading unchanged colours again makes no difference, so conditional loads need no special case.
    const u32 size = texture->used == 8 ? 16 : 8, rows = texture->used == 8 ? 16 : 2;
    const Buffer buffer(*layout, Tex0::tableBlock.of(tex0), 1);
    raster::beforeChange(Tex0::tableBlock.of(tex0), buffer.blocksTo(size - 1, rows - 1));
    const Source next = {buffer.base, layout->format, rows, changes()};
    if (next == source)
        return;
    source = next;
    writeUploads(Tex0::tableBlock.of(tex0), buffer.blocksTo(size - 1, rows - 1));

    readEntries(buffer, size, rows);
    loadedTable.halfwords = layout->used == 16;
    loadedTable.number++;
}

}  // namespace platform::gs
