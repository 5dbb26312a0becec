#pragma once

#include "sample/gen/common/lettering.h"
#include "sample/gen/image/picture.h"

// For pictures that fill the screen.
namespace corvanta::samplegen {

constexpr int posterSide = 512;         // pixels
constexpr f32 screenAspect = 4.0f / 3;  // they are shown wider than high

void lay(Picture& picture, const Picture& layer, int left = 0, int top = 0);  // by the layer's alpha

// Sizes are pixels; the anchor is the part of the text that stands at x.
enum class Anchor { Left, Middle, Right };
void write(Picture& picture, const Lettering& text, f32 x, f32 baseline, f32 height, Colour colour,
           Anchor anchor = Anchor::Middle);

}  // namespace corvanta::samplegen
