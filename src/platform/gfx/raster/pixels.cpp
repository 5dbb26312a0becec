#include <emmintrin.h>

#include <algorithm>
#include <bit>
#include <cmath>

#include "platform/gfx/raster/painter.h"
#include "platform/gfx/raster/values.h"

// Draws one pixel after another, with every step as the drawing hardware does it.
namespace platform::raster {
namespace {

using Real = __m128;

struct Colour {
    i32 c[4];  // R, G, B, A
};

constexpr i32 limit(i32 value) { return std::clamp(value, 0, 255); }

// Both give the lowest number when the value is out of range, as their packed forms do.
i32 truncated(f32 value) { return _mm_cvttss_si32(_mm_set_ss(value)); }
i32 nearest(f32 value) { return _mm_cvtss_si32(_mm_set_ss(value)); }

Colour unpack(u32 pixel) {
    return {{i32(pixel & 255), i32(pixel >> 8 & 255), i32(pixel >> 16 & 255), i32(pixel >> 24)}};
}

// u and v in sixteenths of a texel on level 0.
Colour sample(const Paint& paint, i32 number, bool linear, f32 u, f32 v) {
    const TextureLevels& levels = paint.level;
    const auto wrapped = [&](i16 TextureLevels::Both::*axis, i32 texel) {
        const auto entry = [&](const TextureLevels::Both* row) { return row[number].*axis >> 4; };
        const i32 reduced = (texel & entry(levels.keep)) | entry(levels.set);
        return u32(std::min(std::max(reduced, entry(levels.low)), entry(levels.high)));
    };
    const auto texel = [&](i32 x, i32 y) {
        const gs::TexelPairs level = {levels.pairs + levels.first[number], u32(levels.step[number].v),
                                      levels.variety};
        return unpack(level.texel(wrapped(&TextureLevels::Both::u, x), wrapped(&TextureLevels::Both::v, y)));
    };
    i32 at[2] = {nearest(u * levels.scale[number]), nearest(v * levels.scale[number])}, part[2] = {};
    for (int axis = 0; axis < 2; axis++) {
        if (linear) {
            at[axis] = i32(u32(at[axis]) - 8);
            part[axis] = at[axis] & 15;
        }
        at[axis] >>= 4;
    }
    if (!linear)
        return texel(at[0], at[1]);
    const Colour corner[4] = {texel(at[0], at[1]), texel(at[0] + 1, at[1]), texel(at[0], at[1] + 1),
                              texel(at[0] + 1, at[1] + 1)};
    Colour result;
    for (int i = 0; i < 4; i++) {
        const i32 upper = corner[0].c[i] * (16 - part[0]) + corner[1].c[i] * part[0];
        const i32 lower = corner[2].c[i] * (16 - part[0]) + corner[3].c[i] * part[0];
        result.c[i] = (upper * (16 - part[1]) + lower * part[1]) >> 8;
    }
    return result;
}

// Base 2, with an error below 0.01.
f32 logarithm(f32 value) {
    const u32 bits = std::bit_cast<u32>(value) & 0x7FFFFFFF;
    const f32 part = std::bit_cast<f32>((bits & 0x7FFFFF) | 0x3F800000) - 1;
    return f32(i32(bits >> 23) - 127) + (part + part * (1 - part) * 0.34375f);
}

Colour texel(const Paint& paint, f32 u, f32 v, f32 q) {
    const i32 level = nearest(paint.levelBias - logarithm(q) * paint.levelScale);  // in sixteenths
    if (level <= 0)
        return sample(paint, 0, paint.magnifyLinear, u, v);
    if (paint.levels == Paint::Levels::First)
        return sample(paint, 0, paint.minifyLinear, u, v);
    if (paint.levels == Paint::Levels::Nearest)
        return sample(paint, std::min((level + 8) >> 4, paint.lastLevel), paint.minifyLinear, u, v);
    const i32 upper = std::min(level >> 4, paint.lastLevel), lower = std::min(upper + 1, paint.lastLevel);
    const Colour near = sample(paint, upper, paint.minifyLinear, u, v);
    const Colour far = sample(paint, lower, paint.minifyLinear, u, v);
    Colour result;
    for (int i = 0; i < 4; i++)
        result.c[i] = (near.c[i] * (16 - (level & 15)) + far.c[i] * (level & 15)) >> 4;
    return result;
}

void applyTexture(const Paint& paint, const Colour& t, Colour& colour) {
    using enum Paint::Function;
    const i32 alpha = colour.c[3];
    for (int i = 0; i < 3; i++) {
        const i32 product = t.c[i] * colour.c[i] >> 7;
        colour.c[i] = paint.function == Decal      ? t.c[i]
                      : paint.function == Modulate ? limit(product)
                                                   : limit(product + alpha);
    }
    if (!paint.textureAlpha)
        return;
    colour.c[3] = paint.function == Modulate    ? limit(t.c[3] * alpha >> 7)
                  : paint.function == Highlight ? limit(t.c[3] + alpha)
                                                : t.c[3];
}

void applyFog(const Paint& paint, i32 fog, Colour& colour) {
    for (int i = 0; i < 3; i++)
        colour.c[i] = (colour.c[i] * fog + paint.fogColour[i] * (256 - fog)) >> 8;
}

void applyBlending(const Paint& paint, const Colour& destination, Colour& colour) {
    const i32 factor = paint.c == Paint::SourceAlpha        ? colour.c[3]
                       : paint.c == Paint::DestinationAlpha ? destination.c[3]
                                                            : paint.fixed;
    for (int i = 0; i < 3; i++) {
        const i32 choice[3] = {colour.c[i], destination.c[i], 0};
        const i32 sum = ((choice[paint.a] - choice[paint.b]) * factor >> 7) + choice[paint.d];
        colour.c[i] = paint.clampColour ? limit(sum) : sum & 255;
    }
}

struct Pixel {
    Colour colour;
    f32 texture[4];  // S, T, Q, fog
    u32 depth;
};

void draw(const Paint& paint, const Pixel& pixel, bool perspective, u32& stored, u32& storedDepth) {
    Colour colour = pixel.colour;
    if (paint.textured) {
        const f32 scale = perspective ? 1 / pixel.texture[2] : 1;
        const f32 u = pixel.texture[0] * scale, v = pixel.texture[1] * scale;
        applyTexture(paint, texel(paint, u, v, pixel.texture[2]), colour);
    }
    if (paint.fogged)
        applyFog(paint, limit(truncated(pixel.texture[3])), colour);

    u32 written = ~paint.keep;
    bool depthWritten = paint.depthWrite;
    if (paint.alphaTest) {
        const bool inside = colour.c[3] >= paint.alphaLow && colour.c[3] <= paint.alphaHigh;
        if (inside == paint.alphaInverted) {
            written &= paint.failColour;
            depthWritten = depthWritten && paint.failDepth;
        }
    }
    if (paint.destinationTest && !((stored ^ paint.destinationFlip) >> 31))
        return;
    const u32 depth = std::min(pixel.depth, paint.depthLimit);
    if (paint.depthTest == Paint::Depth::GreaterEqual && depth < (storedDepth & paint.depthLimit))
        return;
    if (paint.depthTest == Paint::Depth::Greater && depth <= (storedDepth & paint.depthLimit))
        return;
    if (paint.blend)
        applyBlending(paint, unpack(stored), colour);
    const u32 value = u32(colour.c[0] | colour.c[1] << 8 | colour.c[2] << 16) | u32(colour.c[3]) << 24;
    stored = (value & written) | (stored & ~written);
    if (depthWritten)
        storedDepth = (storedDepth & ~paint.depthLimit) | depth;
}

void drawRows(const Paint& paint, const Values& values, const DepthPlane& depth, const Rows& rows,
              Tile& tile) {
    u32 noDepth = 0;
    for (i32 row = rows.top; row < rows.bottom; row++) {
        const f32 down = f32(tile.y + row) - values.y0;
        for (i32 column = rows.run[row].left; column < rows.run[row].right; column++) {
            const f32 right = f32(tile.x + column) - values.x0;
            const auto at = [&](Real start, Real stepRight, Real stepDown, int i) {
                return (start[i] + down * stepDown[i]) + right * stepRight[i];
            };
            Pixel pixel;
            for (int i = 0; i < 4; i++) {
                pixel.colour.c[i] =
                    limit(truncated(at(values.colour, values.colourRight, values.colourDown, i)));
                pixel.texture[i] = at(values.texture, values.textureRight, values.textureDown, i);
            }
            pixel.depth = u32(depth.at(tile.x + column, tile.y + row) >> 32);
            const u32 place = Tile::place(u32(column), u32(row));
            draw(paint, pixel, values.perspective, tile.colour[place],
                 tile.depth ? tile.depth[Tile::depthPlace(place)] : noDepth);
        }
    }
}

}  // namespace

void paintPixels(const Paint& paint, std::span<const Shape> shapes, Tile& tile) {
    for (const Shape& shape : shapes)
        if (Rows rows; findRows(paint, shape, tile, rows))
            drawRows(paint, valuesOf(paint, shape), depthOf(paint, shape), rows, tile);
}

}  // namespace platform::raster
