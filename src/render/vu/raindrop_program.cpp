#include <algorithm>
#include <cmath>

#include "platform/numbers.h"
#include "render/vu/programs.h"

namespace corvanta::vu {
namespace {

// A drop is a lens over a small copy of the frame.
constexpr f32 frameCorner = 1792, framePixels = 512;  // in drawing coordinates
constexpr f32 copyTexels = 32;
constexpr f32 lensReach = 10;  // how far from the drop its rim looks, in texels

constexpr f32 rimJitter = 0.2f;  // fraction of the radius by which a corner may be further in
constexpr f32 dropReach = 1024;  // pixels from the frame's middle beyond which nothing is drawn

f32 shareFrom(u32 seed, u32 number) { return f32(scramble(seed, number) >> 8) * 0x1p-24f; }

u32 texelOf(f32 place, f32 towardsRim) {
    const f32 texel = (place - frameCorner) * (copyTexels / framePixels) - towardsRim * lensReach;
    return u32(platform::toFixed4(std::clamp(texel, 0.5f, copyTexels - 0.5f)));
}

// Writes texel and place for each vertex of the fan. The seed turns the rim and dents it.
void writeFan(const RaindropParameters& shape, f32 x, f32 y, f32 radius, u32 seed, Quadword* to) {
    constexpr u32 corners = RaindropParameters::fanSize - 2;
    const f32 turn = shareFrom(seed, corners) * 2 - 1;  // the tangent of half the angle
    const f32 cosine = (1 - turn * turn) / (1 + turn * turn), sine = 2 * turn / (1 + turn * turn);
    for (u32 i = 0; i < RaindropParameters::fanSize; i++) {
        const f32* const unit = shape.fan[i].real;
        const f32 dent = 1 - rimJitter * shareFrom(seed, i % corners);
        const f32 dx = (unit[0] * cosine - unit[1] * sine) * dent,
                  dy = (unit[0] * sine + unit[1] * cosine) * dent;
        *to++ = {{texelOf(x, dx), texelOf(y, dy)}};
        *to++ = {{u32(platform::toFixed4(x + dx * radius)), u32(platform::toFixed4(y + dy * radius))}};
    }
}

}  // namespace

// A chunk is the view's centre with the count in w, and for each drop: x and y in pixels from there, a seed,
// and the radius in pixels, whose lowest byte is the alpha.
void drawRaindropChunk(Vu1& unit, Loop) {
    const RaindropParameters& shape = parametersAt<RaindropParameters>(unit, raindropParameters);
    const Quadword centre = unit.in(0);
    const Records drops(unit, 1, 1, centre.word[3]);

    Quadword packet[2 + 2 * RaindropParameters::fanSize] = {shape.tag, shape.colour};
    for (const Quadword& drop : std::span(drops.first, drops.count)) {
        const f32 x = centre.real[0] + drop.real[0], y = centre.real[1] + drop.real[1], radius = drop.real[3];
        const auto isNear = [radius](f32 place) {
            return std::abs(place - (frameCorner + framePixels / 2)) + std::abs(radius) <= dropReach;
        };
        if (!isNear(x) || !isNear(y))
            continue;
        packet[1].word[3] = drop.word[3] & 255;
        writeFan(shape, x, y, radius, drop.word[2], packet + 2);
        unit.kick(packet, u32(std::size(packet)));
    }
}

}  // namespace corvanta::vu
