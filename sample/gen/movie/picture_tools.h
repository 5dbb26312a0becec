#pragma once

#include <algorithm>
#include <bit>
#include <cmath>

#include "core/maths/vector.h"
#include "sample/gen/image/picture.h"

namespace corvanta::samplegen::intro {

inline v4f channels(const Colour& colour) { return std::bit_cast<v4f>(colour); }
inline Colour toColour(const v4f& value) { return std::bit_cast<Colour>(value); }

// Interpolates between the pixels about a place. Beyond an edge the picture goes on like its edge.
inline v4f between(const Picture& picture, f32 x, f32 y) {
    x = std::clamp(x - 0.5f, 0.0f, f32(picture.width - 1));
    y = std::clamp(y - 0.5f, 0.0f, f32(picture.height - 1));
    const int left = int(x), top = int(y), right = std::min(left + 1, picture.width - 1);
    const auto row = [&](int at) {
        return channels(picture.at(left, at)) * (f32(left) + 1 - x) +
               channels(picture.at(right, at)) * (x - f32(left));
    };
    return row(top) * (f32(top) + 1 - y) + row(std::min(top + 1, picture.height - 1)) * (y - f32(top));
}

// The picture's colour as of a texture that repeats.
inline v4f sampled(const Picture& picture, f32 s, f32 t) {
    return between(picture, (s - std::floor(s)) * f32(picture.width),
                   (t - std::floor(t)) * f32(picture.height));
}

// Takes the mean over this many pixels to each side, and that twice.
Picture blurred(Picture picture, int across, int down);

}  // namespace corvanta::samplegen::intro
