#pragma once

#include "platform/movie.h"

struct AVFrame;

namespace platform::movie {

constexpr i32 macroblocksAlong(i32 pixels) { return (pixels + macroblockSide - 1) / macroblockSide; }

enum class BlockOrder { ByRows, ByColumns };
enum class PixelDepth { Bits32, Bits16 };

// Converts a 4:2:0 picture in the video range of BT.601, whose sides are at most largestSide.
void writeMacroblocks(const AVFrame& picture, BlockOrder order, PixelDepth depth, u8* macroblocks);

}  // namespace platform::movie
