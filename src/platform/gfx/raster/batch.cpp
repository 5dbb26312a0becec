#include "platform/gfx/raster/batch.h"

#include <algorithm>
#include <atomic>
#include <bitset>
#include <cstring>

#include "platform/gfx/gs_memory.h"
#include "platform/gfx/raster/spans.h"
#include "platform/gfx/raster/workers.h"

namespace platform::raster::batch {
namespace {

constexpr u32 maxPrimitives = 32768, maxPaints = 1024, maxChunks = 16384;
constexpr i32 tilesAcross = 2048 / tileWidth, tilesDown = 2048 / 32;
constexpr u32 pages = gs::memorySize / 8192;

struct Waiting {
    gs::Vertex vertices[3];
    u16 paint;
    Primitive primitive;
};

// Numbers of primitives that touch one tile, in the order of drawing.
struct Chunk {
    u16 primitives[30];
    u16 count;
    u16 next;
};
static_assert(sizeof(Chunk) == 64 && maxChunks <= 65536 && maxPrimitives <= 65536);

struct Bin {
    u16 first, last;  // chunks
    bool used, usesDepth, writesDepth;
};

Waiting waiting[maxPrimitives];
Paint paints[maxPaints];
SpanRoutine routines[maxPaints];
Chunk chunks[maxChunks];
Bin bins[tilesAcross * tilesDown];
u16 usedBins[tilesAcross * tilesDown];
u32 waitingCount = 0, paintCount = 0, chunkCount = 0, usedBinCount = 0;

Target target;
bool depthChosen = false;  // the target's depth buffer is in use
std::bitset<pages> colourPages, depthPages;
i32 firstRow = tilesDown, lastRow = 0;  // of tiles that are touched

std::atomic<u32> nextBin = 0;  // of those in use, when workers take them

u32 pageOf(u32 format, u32 firstPage, i32 x, i32 y) {
    const i32 height =
        format == gs::CT32 || format == gs::CT24 || format == gs::Z32 || format == gs::Z24 ? 32 : 64;
    return (firstPage + u32(y / height) * target.width64 + u32(x / tileWidth)) % pages;
}

bool addTo(Bin& bin, i32 number, i32 tileX, i32 tileY, const Paint& paint) {
    if (!bin.used || chunks[bin.last].count == std::size(chunks[0].primitives)) {
        if (chunkCount == maxChunks)
            return false;
        const u16 added = u16(chunkCount++);
        chunks[added].count = 0;
        if (!bin.used) {
            bin = {added, added, true, false, false};
            usedBins[usedBinCount++] = u16(&bin - bins);
            colourPages.set(pageOf(target.format, target.page, tileX, tileY));
        }
        chunks[bin.last].next = added;
        bin.last = added;
    }
    Chunk& chunk = chunks[bin.last];
    chunk.primitives[chunk.count++] = u16(number);
    if (paint.usesDepth() && !bin.usesDepth) {
        bin.usesDepth = true;
        depthPages.set(pageOf(target.depthFormat, target.depthPage, tileX, tileY));
    }
    bin.writesDepth |= paint.depthWrite;
    return true;
}

void drawTile(const Bin& bin, Tile& tile) {
    const i32 number = i32(&bin - bins), height = rowsOfTile(target);
    tile.x = number % tilesAcross * tileWidth;
    tile.y = number / tilesAcross * height;
    loadColour(target, tile);
    if (bin.usesDepth)
        loadDepth(target, tile);
    for (const Chunk* chunk = &chunks[bin.first];; chunk = &chunks[chunk->next]) {
        for (u32 i = 0; i < chunk->count; i++) {
            const Waiting& next = waiting[chunk->primitives[i]];
            const Paint& paint = paints[next.paint];
            const Box part = {std::max(paint.left, tile.x), std::max(paint.top, tile.y),
                              std::min(paint.right, tile.x + tileWidth),
                              std::min(paint.bottom, tile.y + height)};
            Rows rows;
            if (!findRows(paint, next.primitive, next.vertices, part, tile.x, tile.y, rows))
                continue;
            Values values;
            findValues(paint, next.primitive, next.vertices, values);
            routines[next.paint](paint, values, rows, tile);
        }
        if (chunk == &chunks[bin.last])
            break;
    }
    storeColour(target, tile);
    if (bin.writesDepth)
        storeDepth(target, tile);
}

void drawTiles() {
    Tile tile;
    for (u32 i; (i = nextBin++) < usedBinCount;)
        drawTile(bins[usedBins[i]], tile);
}

// Two tiles may lie on the same page when the buffers overlap or go round the end of memory.
bool tilesAreApart() {
    const i32 height = rowsOfTile(target);
    const u32 rows = u32(lastRow - firstRow + 1);
    return (colourPages & depthPages).none() && rows * u32(height / 32) * target.width64 <= pages;
}

}  // namespace

bool isEmpty() { return waitingCount == 0; }

bool accepts(const Target& next, bool usesDepth) {
    if (isEmpty())
        return true;
    if (next.page != target.page || next.width64 != target.width64 || next.format != target.format)
        return false;
    return !usesDepth || !depthChosen ||
           (next.depthPage == target.depthPage && next.depthFormat == target.depthFormat);
}

bool covers(u32 firstBlock, u32 blocks) {
    if (isEmpty() || blocks == 0)
        return false;
    const u32 count = std::min((firstBlock % 32 + blocks + 31) / 32, pages);
    for (u32 i = 0; i < count; i++) {
        const u32 page = (firstBlock / 32 + i) % pages;
        if (colourPages[page] || depthPages[page])
            return true;
    }
    return false;
}

i32 addPaint(const Target& next, const Paint& paint) {
    if (paintCount == maxPaints)
        return -1;
    const Target before = target;
    target = next;
    if (depthChosen) {
        target.depthPage = before.depthPage;
        target.depthFormat = before.depthFormat;
    }
    depthChosen |= paint.usesDepth();
    paints[paintCount] = paint;
    routines[paintCount] = fastestRoutine(paint);
    return i32(paintCount++);
}

bool add(i32 paint, Primitive primitive, const gs::Vertex* vertices, const Box& box) {
    if (waitingCount == maxPrimitives)
        return false;
    const i32 height = rowsOfTile(target), heightLog2 = height == 32 ? 5 : 6;
    const i32 left = box.left / tileWidth, right = (box.right - 1) / tileWidth;
    const i32 top = box.top >> heightLog2, bottom = (box.bottom - 1) >> heightLog2;
    if (chunkCount + u32((right - left + 1) * (bottom - top + 1)) > maxChunks)
        return false;
    Waiting& next = waiting[waitingCount];
    constexpr u8 vertexCount[] = {1, 2, 3, 2};
    std::memcpy(next.vertices, vertices, vertexCount[int(primitive)] * sizeof(gs::Vertex));
    next.paint = u16(paint);
    next.primitive = primitive;
    for (i32 row = top; row <= bottom; row++)
        for (i32 column = left; column <= right; column++)
            addTo(bins[row * tilesAcross + column], i32(waitingCount), column * tileWidth, row * height,
                  paints[paint]);
    waitingCount++;
    firstRow = std::min(firstRow, top);
    lastRow = std::max(lastRow, bottom);
    return true;
}

void draw() {
    constexpr u32 tilesWorthWaking = 4;
    nextBin = 0;
    if (usedBinCount >= tilesWorthWaking && tilesAreApart())
        workTogether(drawTiles);
    else
        drawTiles();
    for (u32 page = 0; page < pages; page++)
        if (colourPages[page] || depthPages[page])
            gs::stampDrawn(page * 32, 32);
    for (u32 i = 0; i < usedBinCount; i++)
        bins[usedBins[i]].used = false;
    waitingCount = paintCount = chunkCount = usedBinCount = 0;
    depthChosen = false;
    colourPages.reset();
    depthPages.reset();
    firstRow = tilesDown;
    lastRow = 0;
}

}  // namespace platform::raster::batch
