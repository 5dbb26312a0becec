#include "sample/gen/image/poster.h"

#include <algorithm>

namespace corvanta::samplegen {

void lay(Picture& picture, const Picture& layer, int left, int top) {
    for (int y = std::max(0, -top); y < std::min(layer.height, picture.height - top); y++)
        for (int x = std::max(0, -left); x < std::min(layer.width, picture.width - left); x++) {
            const Colour& over = layer.at(x, y);
            Colour& pixel = picture.at(left + x, top + y);
            pixel = mix(pixel, {over.r, over.g, over.b}, over.a);
        }
}

void write(Picture& picture, const Lettering& text, f32 x, f32 baseline, f32 height, Colour colour,
           Anchor anchor) {
    constexpr int parts = 4;
    const f32 scale = 10 / height, width = text.width() / scale / screenAspect;
    const f32 left = x - width * f32(anchor) / 2;
    const int top = std::max(0, int(baseline - height * 1.5f)),
              bottom = std::min(picture.height - 1, int(baseline + height * 0.5f));
    const int first = std::max(0, int(left - height / 2)),
              last = std::min(picture.width - 1, int(left + width + height / 2));
    for (int row = top; row <= bottom; row++)
        for (int column = first; column <= last; column++) {
            int inked = 0;
            for (int i = 0; i < parts * parts; i++) {
                const f32 px = f32(column) + (f32(i % parts) + 0.5f) / parts,
                          py = f32(row) + (f32(i / parts) + 0.5f) / parts;
                inked += text.covers((px - left) * screenAspect * scale, (baseline - py) * scale);
            }
            Colour& pixel = picture.at(column, row);
            pixel = mix(pixel, colour, f32(inked) / (parts * parts));
        }
}

}  // namespace corvanta::samplegen
