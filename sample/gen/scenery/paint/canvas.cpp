#include "sample/gen/scenery/paint/canvas.h"

#include <algorithm>
#include <cmath>

#include "core/maths/trigonometry.h"
#include "sample/gen/common/dice.h"
#include "sample/gen/image/noise.h"

namespace corvanta::samplegen::park {
namespace {

Colour thinned(Colour colour, f32 share) {
    return withAlpha(colour, colour.a * std::clamp(share, 0.0f, 1.0f));
}

// How much of a pixel lies between two places, by its middle.
f32 overlap(f32 middle, f32 from, f32 to) {
    return std::max(0.0f, std::min(middle + 0.5f, to) - std::max(middle - 0.5f, from));
}

}  // namespace

Colour ramp(std::span<const Colour> colours, f32 share) {
    const f32 place = std::clamp(share, 0.0f, 1.0f) * f32(colours.size() - 1);
    const size_t below = std::min(size_t(place), colours.size() - 2);
    return mix(colours[below], colours[below + 1], place - f32(below));
}

// Lays colourAt(x, y) over each pixel that the area touches.
template <class Paint>
void Canvas::cover(Area area, const Paint& colourAt) {
    for (int y = int(std::floor(area.y)); f32(y) < area.y + area.height; y++)
        for (int x = int(std::floor(area.x)); f32(x) < area.x + area.width; x++) {
            const Colour over = colourAt(f32(x) + 0.5f, f32(y) + 0.5f);
            if (over.a <= 0)
                continue;
            Colour& under = at((x % width + width) % width, (y % height + height) % height);
            const f32 alpha = over.a + under.a * (1 - over.a);
            under = withAlpha(mix(under, over, over.a / alpha), alpha);
        }
}

void Canvas::fill(Area area, Colour top, Colour bottom) {
    cover(area, [&](f32 x, f32 y) {
        return thinned(mix(top, bottom, std::clamp((y - area.y) / area.height, 0.0f, 1.0f)),
                       overlap(x, area.x, area.x + area.width) * overlap(y, area.y, area.y + area.height));
    });
}

void Canvas::ellipse(Point centre, f32 radiusX, f32 radiusY, Colour colour) {
    const Area bounds{centre.x - radiusX, centre.y - radiusY, 2 * radiusX, 2 * radiusY};
    cover(bounds.inset(-0.5f), [&](f32 x, f32 y) {
        const f32 u = (x - centre.x) / radiusX, v = (y - centre.y) / radiusY;
        return thinned(colour, (1 - std::sqrt(u * u + v * v)) * std::min(radiusX, radiusY) + 0.5f);
    });
}

void Canvas::line(Point from, Point to, f32 thickness, Colour colour) {
    const f32 dx = to.x - from.x, dy = to.y - from.y;
    const Area bounds{std::min(from.x, to.x), std::min(from.y, to.y), std::abs(dx), std::abs(dy)};
    cover(bounds.inset(-thickness / 2 - 1), [&](f32 x, f32 y) {
        const f32 along =
            std::clamp(((x - from.x) * dx + (y - from.y) * dy) / (dx * dx + dy * dy), 0.0f, 1.0f);
        const f32 distance = std::hypot(x - from.x - along * dx, y - from.y - along * dy);
        return thinned(colour, overlap(distance, -thickness / 2, thickness / 2));
    });
}

void Canvas::write(const Lettering& text, Area area, Colour colour) {
    constexpr f32 inkHeight = 12;  // of lettering; the pen reaches beyond the capitals
    constexpr int parts = 3;
    const f32 scaleY = inkHeight / area.height, scaleX = std::max(scaleY, text.width() / area.width);
    const Point middle{area.x + area.width / 2, area.y + area.height / 2};
    cover(area.inset(-area.height / 4), [&](f32 x, f32 y) {
        int hits = 0;
        for (int i = 0; i < parts * parts; i++)
            hits +=
                text.covers((x + f32(i % parts - 1) / parts - middle.x) * scaleX + text.width() / 2,
                            (middle.y - y - f32(i / parts - 1) / parts) * scaleY + Glyph::capitalHeight / 2);
        return thinned(colour, f32(hits) / (parts * parts));
    });
}

void Canvas::mottle(int cells, int octaves, f32 strength, u32 seed) {
    each([&](f32 u, f32 v, Colour& colour) {
        colour = shade(colour, 1 + strength * 4 * (noise(u, v, cells, octaves, seed) - 0.5f));
    });
}

void Canvas::grain(f32 strength, u32 seed) {
    Dice dice(seed);
    for (Colour& colour : pixels)
        colour = shade(colour, 1 + dice.around(strength));
}

// Noise mapped on colours, and spread so that it reaches the outer ones.
Canvas cloudy(int side, const Colours& colours, int cells, u32 seed) {
    Canvas canvas(side, side);
    canvas.each([&](f32 u, f32 v, Colour& colour) {
        colour = ramp(colours, 0.5f + 1.8f * (noise(u, v, cells, 4, seed) - 0.5f));
    });
    return canvas;
}

// Lighter and darker in long streaks down the picture.
void streak(Canvas& canvas, int across, f32 strength, u32 seed) {
    canvas.each([&](f32 u, f32 v, Colour& colour) {
        colour = shade(colour, 1 + strength * 4 * (noise(u * f32(across), v, 2, 3, seed) - 0.5f));
    });
}

void speckle(Canvas& canvas, int count, f32 radius, const Colours& colours, u32 seed) {
    Dice dice(seed);
    for (int i = 0; i < count; i++) {
        const Point place{dice.between(0, f32(canvas.width)), dice.between(0, f32(canvas.height))};
        const f32 size = radius * dice.between(0.6f, 1.3f);
        canvas.disc(place, size, dice.oneOf(colours));
    }
}

// Draws this many furrows down the picture.
void furrow(Canvas& canvas, int count, Colour hollow) {
    canvas.each([&](f32 u, f32 v, Colour& colour) {
        const f32 depth = 0.5f + 0.5f * std::sin(2 * pi * u * f32(count));
        colour = mix(colour, withAlpha(hollow, 1), hollow.a * depth * (0.4f + 1.2f * noise(u, v, 8, 2, 77)));
    });
}

}  // namespace corvanta::samplegen::park
