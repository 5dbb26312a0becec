#include "platform/gfx/raster/batch.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "platform/gfx/gs_layout.h"
#include "platform/gfx/gs_memory.h"

namespace platform::raster {
namespace {

// What is written next was last read by other cores; fetching it early saves most of the wait.
void fetchForWriting(const void* line) {
    asm volatile("prefetchw %0" : : "m"(*static_cast<const char*>(line)));
}

}  // namespace

u32 Batch::pageOf(u32 format, u32 firstPage, i32 column, i32 row) const {
    const gs::Buffer buffer(*gs::pageLayout(format), firstPage * gs::pageBlocks, target.width64);
    return buffer.block(u32(column * tileWidth), u32(row * tileHeight)) / gs::pageBlocks;
}

u16 Batch::newChunk() {
    for (u32 entry = 0; entry < chunkSize && chunkCount + 4 < maxChunks; entry += 64 / sizeof(Entry))
        fetchForWriting(&entries[(chunkCount + 4) * chunkSize + entry]);
    return u16(chunkCount++);
}

[[gnu::noinline]] void Batch::extend(Bin& bin) {
    const u16 next = entries[bin.end].first = newChunk();
    bin.end = next * chunkSize;
    bin.chunks += bin.chunks < 255;
}

[[gnu::noinline]] void Batch::addUses(Bin& bin, u8 uses, i32 column, i32 row) {
    if (bin.uses == 0) {
        bin.first = newChunk();
        bin.end = bin.first * chunkSize;
        bin.chunks = 1;
        firstRow = usedBinCount ? std::min(firstRow, row) : row;
        lastRow = usedBinCount ? std::max(lastRow, row) : row;
        usedBins[usedBinCount++] = u16(&bin - bins);
        const u32 page = pageOf(target.format, target.page, column, row);
        gs::writeUploads(page * gs::pageBlocks, gs::pageBlocks);
        colourPages.set(page);
        writtenPages.set(page);
    }
    if (uses & UsesDepth) {
        const u32 page = pageOf(target.depthFormat, target.depthPage, column, row);
        gs::writeUploads(page * gs::pageBlocks, gs::pageBlocks);
        depthPages.set(page);
        if (uses & WritesDepth)
            writtenPages.set(page);
    }
    bin.uses |= uses;
}

// Successive primitives of the bin that have the same paint go to its painter together.
void Batch::drawTile(const Bin& bin) const {
    const i32 number = i32(&bin - bins);
    Tile tile(target, number % tilesAcross * tileWidth, number / tilesAcross * tileHeight,
              bin.uses & UsesDepth);
    Shape shapes[128];
    u32 held = 0, paint = entries[bin.first * chunkSize].paint;
    const auto paintHeld = [&] { painters[paint](paints[paint], {shapes, std::exchange(held, 0)}, tile); };
    for (u32 at = bin.first * chunkSize; at != bin.end; at++) {
        if (at % chunkSize == chunkSize - 1)
            at = entries[at].first * chunkSize;
        const Entry next = entries[at];
        if (next.paint != paint || held == std::size(shapes))
            paintHeld();
        paint = next.paint;
        __builtin_prefetch(&vertices[next.first]);
        __builtin_prefetch(&vertices[next.first + 2]);
        shapes[held++] = {&vertices[next.first], next.primitive};
    }
    paintHeld();
    tile.store(bin.uses & WritesDepth);
}

bool Batch::drawNextTile() {
    const u32 next = nextBin++;
    if (next >= usedBinCount)
        return false;
    drawTile(bins[usedBins[next]]);
    drawnBins++;
    return true;
}

bool Batch::isWorthSharing() const {
    // Two tiles may be on the same page when the buffers overlap or wrap around the end of memory.
    const u32 rows = u32(lastRow - firstRow + 1);
    const bool apart = (colourPages & depthPages).none() && rows * target.width64 <= pages;
    return usedBinCount >= 4 && apart;
}

void Batch::putFullestTilesFirst() {
    std::ranges::sort(usedBins, usedBins + usedBinCount, std::greater(),
                      [&](u16 bin) { return bins[bin].chunks; });
}

void Batch::clear() {
    for (u32 page = 0; page < pages; page++)
        if (writtenPages[page])
            gs::stampDrawn(page * 32, 32);
    for (u32 i = 0; i < usedBinCount; i++)
        bins[usedBins[i]].uses = 0;
    vertexCount = count = paintCount = chunkCount = usedBinCount = 0;
    nextBin = drawnBins = 0;
    depthChosen = false;
    colourPages.reset();
    depthPages.reset();
    writtenPages.reset();
}

bool Batch::accepts(const Target& next, bool usesDepth) const {
    if (isEmpty())
        return true;
    if (next.page != target.page || next.width64 != target.width64 || next.format != target.format)
        return false;
    return !usesDepth || !depthChosen ||
           (next.depthPage == target.depthPage && next.depthFormat == target.depthFormat);
}

bool Batch::covers(u32 firstBlock, u32 blocks) const {
    if (isEmpty() || blocks == 0)
        return false;
    const u32 touched = std::min((firstBlock % 32 + blocks + 31) / 32, pages);
    for (u32 i = 0; i < touched; i++) {
        const u32 page = (firstBlock / 32 + i) % pages;
        if (colourPages[page] || depthPages[page])
            return true;
    }
    return false;
}

u32 Batch::addPaint(const Target& next, const Paint& paint) {
    const Target before = target;
    target = next;
    if (depthChosen) {
        target.depthPage = before.depthPage;
        target.depthFormat = before.depthFormat;
    }
    depthChosen |= paint.usesDepth();
    paints[paintCount] = paint;
    painters[paintCount] = painterFor(paint);
    paintUses[paintCount] =
        UsesColour | (paint.usesDepth() ? UsesDepth : 0) | (paint.depthWrite ? WritesDepth : 0);
    return paintCount++;
}

bool Batch::hasRoom() const {
    return vertexCount + 3 <= maxVertices && chunkCount + tilesAcross * tilesDown <= maxChunks;
}

void Batch::add(u32 paint, Primitive primitive, const gs::Vertex* added, u32 known, const Box& box) {
    constexpr u8 vertexCounts[] = {1, 2, 3, 2};
    const u32 first = vertexCount - known, number = vertexCounts[int(primitive)];
    fetchForWriting(&vertices[first + 16]);
    fetchForWriting(&vertices[first + 18]);
    for (u32 i = 0; i < 3; i++)
        vertices[first + i] = added[std::min(i, number - 1)];
    vertexCount = first + number;
    count++;

    const Entry entry = {u16(first), u16(paint), primitive};
    const u8 uses = paintUses[paint];
    const i32 left = i32(u32(box.left) / tileWidth), right = i32(u32(box.right - 1) / tileWidth);
    const i32 top = i32(u32(box.top) / tileHeight), bottom = i32(u32(box.bottom - 1) / tileHeight);
    for (i32 row = top; row <= bottom; row++) {
        for (i32 column = left; column <= right; column++) {
            Bin& bin = bins[row * tilesAcross + column];
            if (uses & ~bin.uses)
                addUses(bin, uses, column, row);
            if (bin.end % chunkSize == chunkSize - 1)
                extend(bin);
            entries[bin.end++] = entry;
        }
    }
}

}  // namespace platform::raster
