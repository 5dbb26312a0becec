#pragma once

#include <span>
#include <string>
#include <vector>

#include "sample/gen/common/lettering.h"
#include "sample/gen/image/picture.h"

namespace corvanta::samplegen::park {

constexpr Colour rgb(u32 hex, f32 alpha = 1) {
    return {f32(hex >> 16) / 255, f32(hex >> 8 & 255) / 255, f32(hex & 255) / 255, alpha};
}
constexpr Colour operator*(Colour a, Colour b) { return {a.r * b.r, a.g * b.g, a.b * b.b, a.a * b.a}; }

using Colours = std::vector<Colour>;

Colour ramp(std::span<const Colour> colours, f32 share);  // evenly spaced from 0 to 1

struct Area {
    f32 x, y, width, height;  // from the upper left corner

    Area inset(f32 by) const { return {x + by, y + by, width - 2 * by, height - 2 * by}; }
};

// A picture to paint shapes on, with soft edges. Places are in pixels. What leaves it at one side comes back
// at the other, so that textures repeat.
class Canvas : public Picture {
public:
    using Picture::Picture;

    Area whole() const { return {0, 0, f32(width), f32(height)}; }

    void fill(Area area, Colour colour) { fill(area, colour, colour); }
    void fill(Area area, Colour top, Colour bottom);
    void ellipse(Point centre, f32 radiusX, f32 radiusY, Colour colour);
    void disc(Point centre, f32 radius, Colour colour) { ellipse(centre, radius, radius, colour); }
    void line(Point from, Point to, f32 thickness, Colour colour);
    void write(const Lettering& text, Area area, Colour colour);  // as high as the area, narrowed if need be

    // Makes the picture lighter and darker by a share of its brightness: in clouds of `cells` cells a side,
    // or pixel by pixel.
    void mottle(int cells, int octaves, f32 strength, u32 seed);
    void grain(f32 strength, u32 seed);

    // Calls paint(u, v, colour) for every pixel, with places from 0 to 1.
    template <class Paint>
    void each(const Paint& paint) {
        for (int y = 0; y < height; y++)
            for (int x = 0; x < width; x++)
                paint((f32(x) + 0.5f) / f32(width), (f32(y) + 0.5f) / f32(height), at(x, y));
    }

private:
    template <class Paint>
    void cover(Area area, const Paint& colourAt);
};

// Noise mapped on colours, and spread so that it reaches the outer ones.
Canvas cloudy(int side, const Colours& colours, int cells, u32 seed);
// Lighter and darker in long streaks down the picture.
void streak(Canvas& canvas, int across, f32 strength, u32 seed);
void speckle(Canvas& canvas, int count, f32 radius, const Colours& colours, u32 seed);
void furrow(Canvas& canvas, int count, Colour hollow);  // `count` of them, down the picture

}  // namespace corvanta::samplegen::park
