#include "platform/movie/macroblocks.h"

#include <algorithm>
#include <array>
#include <cstring>

#include "platform/movie/codec_library.h"

namespace platform::movie {
namespace {

using LumaRow = std::array<u8, largestSide>;
using ChromaRow = std::array<i16, largestSide>;  // differences from grey, in eighths
using BlockRow = std::array<u32, macroblockSide>;

// Rows and columns beyond the picture repeat its edge.
void readLuma(const AVFrame& picture, i32 y, LumaRow& row) {
    const u8* const from = picture.data[0] + std::min(y, picture.height - 1) * picture.linesize[0];
    std::copy_n(from, picture.width, row.begin());
    std::fill(row.begin() + picture.width, row.end(), from[picture.width - 1]);
}

// Samples are on the even columns, between two rows. They are interpolated: without that, red edges show
// steps.
void readChroma(const AVFrame& picture, i32 plane, i32 y, ChromaRow& row) {
    const i32 columns = (picture.width + 1) / 2, lastRow = (picture.height - 1) / 2;
    const auto line = [&](i32 number) {
        return picture.data[plane] + std::clamp(number, 0, lastRow) * picture.linesize[plane];
    };
    const u8 *const near = line(y / 2), *const far = line(y / 2 + (y % 2 ? 1 : -1));
    i32 right = 3 * near[columns - 1] + far[columns - 1] - 4 * 128;
    std::fill(row.begin() + 2 * columns, row.end(), i16(2 * right));
    for (i32 x = columns - 1; x >= 0; x--) {
        const i32 here = 3 * near[x] + far[x] - 4 * 128;
        row[2 * x] = i16(2 * here);
        row[2 * x + 1] = i16(here + right);
        right = here;
    }
}

BlockRow toColours(const u8* luma, const i16* blueness, const i16* redness) {
    const auto channel = [](f32 value) { return u32(i32(std::min(std::max(value + 0.5f, 0.0f), 255.0f))); };
    BlockRow pixels;
    for (i32 x = 0; x < macroblockSide; x++) {
        const f32 light = f32(luma[x] - 16) * (255.0f / 219), cb = blueness[x], cr = redness[x];
        pixels[x] = channel(light + cr * (1.596f / 8)) |
                    channel(light - cb * (0.392f / 8) - cr * (0.813f / 8)) << 8 |
                    channel(light + cb * (2.017f / 8)) << 16 | 0x80000000;
    }
    return pixels;
}

void store(const BlockRow& pixels, PixelDepth depth, u8* to) {
    if (depth == PixelDepth::Bits32) {
        std::memcpy(to, pixels.data(), sizeof pixels);
        return;
    }
    std::array<u16, macroblockSide> narrow;
    std::ranges::transform(pixels, narrow.begin(), [](u32 pixel) {
        return u16((pixel >> 3 & 0x1F) | (pixel >> 6 & 0x3E0) | (pixel >> 9 & 0x7C00) | 0x8000);
    });
    std::memcpy(to, narrow.data(), sizeof narrow);
}

}  // namespace

void writeMacroblocks(const AVFrame& picture, BlockOrder order, PixelDepth depth, u8* macroblocks) {
    const i32 columns = macroblocksAlong(picture.width), rows = macroblocksAlong(picture.height);
    const i32 rowBytes = macroblockSide * (depth == PixelDepth::Bits32 ? 4 : 2);
    LumaRow luma;
    ChromaRow blueness, redness;
    for (i32 y = 0; y < rows * macroblockSide; y++) {
        readLuma(picture, y, luma);
        readChroma(picture, 1, y, blueness);
        readChroma(picture, 2, y, redness);
        for (i32 column = 0, row = y / macroblockSide; column < columns; column++) {
            const i32 x = column * macroblockSide;
            const i32 block = order == BlockOrder::ByRows ? row * columns + column : column * rows + row;
            store(toColours(&luma[x], &blueness[x], &redness[x]), depth,
                  macroblocks + (block * macroblockSide + y % macroblockSide) * rowBytes);
        }
    }
}

}  // namespace platform::movie
