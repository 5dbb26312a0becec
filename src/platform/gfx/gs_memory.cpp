#include "platform/gfx/gs_memory.h"

#include <algorithm>
#include <cstdio>

#include "platform/gfx/blind.h"
#include "platform/gfx/contents_hash.h"
#include "platform/gfx/gs_columns.h"
#include "platform/gfx/raster/raster.h"
#include "platform/graphics.h"
#include "platform/gs_values.h"

namespace platform::gs {
namespace {

alignas(8192) constinit u8 bytes[memorySize] = {};

constinit u64 lastDrawing = u64(1) << 63;
constinit u64 changeCount = 0;

// The rectangle that waits for its pixels.
struct Transfer {
    const PageLayout* layout;  // null: none does
    u32 block, width64;
    u32 left, top, width, height;
    u32 x, y;  // of the next pixel, counted from the rectangle's first
    u8 cut[3];
    u32 cutBytes;  // of a 24-bit pixel that goes on in the next piece

    void advance(u32 pixels) {
        x += pixels;
        y += x / width;
        x %= width;
    }
};
constinit Transfer transfer = {};

constexpr u32 lastCoordinate = 2047;  // what lies beyond is dropped
constexpr u32 readAhead = 4096;  // bytes; the rows of a column are read in turn, which no processor foresees

void beforeWriting(const Buffer& buffer, const Transfer& t) {
    const u32 right = std::min(t.left + t.width - 1, lastCoordinate);
    const u32 bottom = std::min(t.top + t.height - 1, lastCoordinate);
    raster::beforeChange(t.block, buffer.blocksTo(right, bottom));
    forBlocks(buffer, t.left, t.top, right, bottom, [](u32 block) { stamps[block] = 0; });
    changeCount++;
}

// `used` is the number of bits of a pixel in the data.

template <u32 used>
void writePixels(const Buffer& buffer, u32 x, u32 y, u32 count, const u8* data, u32 firstPixel) {
    if (x > lastCoordinate || y > lastCoordinate)
        return;
    const PixelRow row(buffer, bytes, y);
    for (u32 i = 0; i < std::min(count, lastCoordinate + 1 - x); i++) {
        const u32 bit = (firstPixel + i) * used;
        u32 value = 0;
        std::memcpy(&value, data + bit / 8, (used + 7) / 8);
        row.set<used>(x + i, value >> bit % 8);
    }
}

// Writes as many rows as make whole columns, and returns their number: 0 when the next ones don't.
template <u32 used>
u32 writeColumns(const Buffer& buffer, const Transfer& t, const u8* data, u32 pixels) {
    constexpr u32 across = columnWidth(used), down = columnHeight(used);
    const u32 x = t.left, y = t.top + t.y;
    const u32 rows = std::min(t.height - t.y, pixels / t.width) / down * down;
    if (buffer.layout.bits != used || t.x || x % across || t.width % across || y % down ||
        x + t.width > lastCoordinate + 1 || y + rows > lastCoordinate + 1)
        return 0;
    const u32 width = t.width, rowBytes = width * used / 8;
    const bool overwritesItself = x + width > buffer.pagesAcross << buffer.layout.pageX ||
                                  buffer.blocksTo(x + width - 1, t.top + t.height - 1) > memoryBlocks;
    const bool stampsNow = !graphics::blind && !overwritesItself;
    const u8* ahead = data + readAhead;
    for (u32 row = 0; row < rows; row += down, data += down * rowBytes) {
        const PixelRow places(buffer, bytes, y + row);
        for (u32 i = 0; i < width; i += across, ahead += 64) {
            __builtin_prefetch(ahead);
            const u32 column = places.place(x + i) / columnPlaces;
            columnFromRows<used>(data + i * used / 8, rowBytes, column % 2).write(bytes + column * 64);
        }
        // A row of blocks that is complete gets its stamps while it is still in the nearest cache.
        if (stampsNow && (y + row + down) % (1u << buffer.layout.blockY) == 0)
            forBlocks(buffer, x, y + row, x + width - 1, y + row, hashBlock);
    }
    return rows;
}

// Writes the next pixels, as many as can go together, and returns their number.
template <u32 used>
u32 writeSome(const Buffer& buffer, const Transfer& t, const u8* data, u32 firstPixel, u32 pixels) {
    if (const u32 rows = writeColumns<used>(buffer, t, data + firstPixel * used / 8, pixels))
        return rows * t.width;
    const u32 count = std::min(pixels, t.width - t.x);
    writePixels<used>(buffer, t.left + t.x, t.top + t.y, count, data, firstPixel);
    return count;
}

u32 writeSome(const Buffer& buffer, const Transfer& t, const u8* data, u32 firstPixel, u32 pixels) {
    switch (buffer.layout.used) {
        case 4:
            return writeSome<4>(buffer, t, data, firstPixel, pixels);
        case 8:
            return writeSome<8>(buffer, t, data, firstPixel, pixels);
        case 16:
            return writeSome<16>(buffer, t, data, firstPixel, pixels);
        case 24:
            return writeSome<24>(buffer, t, data, firstPixel, pixels);
        default:
            return writeSome<32>(buffer, t, data, firstPixel, pixels);
    }
}

void readWordsOfPage(const Buffer& buffer, u32 x, u32 y, u32 width, u32 height, u32* to, u32 stride) {
    for (u32 row = 0, rows; row < height; row += rows) {
        const u32 firstRow = (y + row) % 2;
        rows = std::min(2 - firstRow, height - row);
        const PixelRow places(buffer, bytes, y + row);
        for (u32 i = 0, count; i < width; i += count) {
            const u32 first = (x + i) % 8;
            count = std::min(8 - first, width - i);
            const u32 at = places.place(x + i) / columnPlaces * 64;
            __builtin_prefetch(bytes + (at + pagePlaces / 2) % memorySize);
            const Column column = Column::read(bytes + at);
            u32* const target = to + row * stride + i;
            if (count < 8) {
                u32 words[2][8];
                rowsFromColumn<32>(column, false, reinterpret_cast<u8*>(words), sizeof words[0]);
                for (u32 k = 0; k < rows; k++)
                    std::copy_n(words[firstRow + k] + first, count, target + k * stride);
            } else if (rows == 2) {
                column.row[0].write(target);
                column.row[1].write(target + stride);
            } else {
                Words(firstRow ? column.row[1] : column.row[0]).write(target);
            }
        }
    }
}

}  // namespace

u8* memory() { return bytes; }

// Page by page, which is the order of memory.
void readWords(const Buffer& buffer, u32 x, u32 y, u32 width, u32 height, u32* to, u32 stride) {
    constexpr u32 pageWidth = 64, pageHeight = 32;
    for (u32 row = 0, rows; row < height; row += rows) {
        rows = std::min(pageHeight - (y + row) % pageHeight, height - row);
        for (u32 i = 0, count; i < width; i += count) {
            count = std::min(pageWidth - (x + i) % pageWidth, width - i);
            readWordsOfPage(buffer, x + i, y + row, count, rows, to + row * stride + i, stride);
        }
    }
}

void startTransfer(u64 bitbltbuf, u64 trxpos, u64 trxreg) {
    transfer = {};
    transfer.block = BitBltBuf::block.of(bitbltbuf);
    transfer.width64 = BitBltBuf::width64.of(bitbltbuf);
    transfer.left = TrxPos::x.of(trxpos);
    transfer.top = TrxPos::y.of(trxpos);
    transfer.width = TrxReg::width.of(trxreg);
    transfer.height = TrxReg::height.of(trxreg);
    if (transfer.width && transfer.height)
        transfer.layout = pageLayout(BitBltBuf::format.of(bitbltbuf));
}

void transferData(const void* data, u32 size) {
    Transfer& t = transfer;
    if (!t.layout || size == 0)
        return;
    const Buffer buffer(*t.layout, t.block, t.width64);
    beforeWriting(buffer, t);

    const u8* from = static_cast<const u8*>(data);
    const u32 used = t.layout->used;
    if (t.cutBytes) {
        const u32 missing = 3 - t.cutBytes;
        std::memcpy(t.cut + t.cutBytes, from, missing);
        writePixels<24>(buffer, t.left + t.x, t.top + t.y, 1, t.cut, 0);
        t.advance(1);
        from += missing;
        size -= missing;
        t.cutBytes = 0;
    }

    const u32 pixels = size * 8 / used;
    for (u32 done = 0; done < pixels && t.y < t.height;) {
        const u32 count = writeSome(buffer, t, from, done, pixels - done);
        done += count;
        t.advance(count);
    }
    if (used == 24) {
        t.cutBytes = size % 3;
        std::memcpy(t.cut, from + size - t.cutBytes, t.cutBytes);
    }
    if (t.y >= t.height)
        t.layout = nullptr;
}

u64 hashBlock(u32 block) { return stamps[block] = (contentsHash(bytes + block * 256, 256) >> 1) | 1; }

void stampDrawn(u32 firstBlock, u32 blocks) {
    for (u32 i = 0; i < blocks; i++)
        stamps[(firstBlock + i) % memoryBlocks] = ++lastDrawing;
    changeCount++;
}

u64 changes() { return changeCount; }

}  // namespace platform::gs

namespace platform::graphics {

void readImage(u32 block, u32 width64, u32 format, u32 x, u32 y, u32 w, u32 h, void* to) {
    if (format != gs::CT32) {
        std::printf("GS: can't read pixels of format 0x%02X back\n", format);
        return;
    }
    finishDrawing();
    const gs::Buffer buffer(*gs::pageLayout(format), block, width64);
    gs::readWords(buffer, x, y, w, h, static_cast<u32*>(to), w);
}

}  // namespace platform::graphics
