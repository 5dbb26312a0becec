#pragma once

#include <cmath>

#include "sample/gen/common/lettering.h"
#include "sample/gen/image/picture.h"

namespace corvanta::samplegen {

// A picture whose colour is asked for in pixels.
inline Picture paintPixels(int width, int height, const std::function<Colour(f32 x, f32 y)>& colourAt) {
    return drawPicture(width, height,
                       [&](f32 x, f32 y) { return colourAt(x * f32(width), y * f32(height)); });
}

inline Colour withOpacity(Colour colour, f32 alpha) { return {colour.r, colour.g, colour.b, alpha}; }

// Whether a line of text covers a place. The text is `height` pixels high and has its middle at 0, 0; y
// counts downwards.
inline bool coversCentred(const Lettering& text, f32 height, f32 x, f32 y) {
    return text.covers(x * 10 / height + text.width() / 2, 5 - y * 10 / height);
}

}  // namespace corvanta::samplegen
