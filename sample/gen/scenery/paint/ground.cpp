#include "sample/gen/scenery/paint/ground.h"

#include <cmath>

#include "sample/gen/common/dice.h"
#include "sample/gen/common/shaping.h"
#include "sample/gen/image/noise.h"

namespace corvanta::samplegen::park::paint {
namespace {

// The two ruts that a tractor leaves in a crop.
void tramlines(Canvas& canvas, Colour colour) {
    for (const f32 x : {0.46f, 0.54f})
        canvas.fill({x * f32(canvas.width) - 1.5f, 0, 3, f32(canvas.height)}, colour);
}

}  // namespace

// Stones in tar, laid in lanes: the seams between them run with the road.
Picture asphalt() {
    Canvas canvas = cloudy(256, {rgb(0x727476), rgb(0x7A7B7D), rgb(0x838383)}, 3, 1);
    streak(canvas, 9, 0.045f, 2);
    speckle(canvas, 6000, 0.55f, {rgb(0xB0ACA4, 0.42f), rgb(0x3A3B3E, 0.5f), rgb(0x918D86, 0.5f)}, 4);
    canvas.grain(0.08f, 5);
    canvas.fill({0, 0, 2.5f, 256}, rgb(0x26272A, 0.3f));
    canvas.fill({2.5f, 0, 5, 256}, rgb(0xA8A6A0, 0.12f));
    return canvas;
}

Picture concrete() {
    Canvas canvas = cloudy(128, {rgb(0x9C9A94), rgb(0xA9A7A0), rgb(0xB2B0A9)}, 4, 6);
    canvas.grain(0.035f, 7);
    canvas.fill({0, 0, 128, 1.2f}, rgb(0x55544F, 0.55f));
    canvas.fill({0, 0, 1.2f, 128}, rgb(0x55544F, 0.55f));
    return canvas;
}

Picture kerb() {
    Canvas canvas(64, 128, rgb(0xF0F0EC));
    canvas.fill({0, 0, 64, 64}, rgb(0xC8202E));
    for (f32 y = 0; y < 128; y += 16)
        canvas.fill({6, y, 58, 6}, grey(0, 0.1f), grey(0, 0));
    canvas.each([](f32 u, f32 v, Colour& colour) {
        const f32 rubber = smoothStep(0.45f, 0.8f, noise(u * 8, v, 1, 3, 8)) * (1 - u);
        colour = mix(colour, rgb(0x303034), 0.5f * rubber + 0.3f * smoothStep(0.93f, 1, u));
    });
    canvas.grain(0.04f, 9);
    return canvas;
}

Picture mownGrass() {
    Canvas canvas = cloudy(256, {rgb(0x55713C), rgb(0x5E7A42), rgb(0x6C8549)}, 6, 10);
    canvas.mottle(40, 2, 0.06f, 11);
    speckle(canvas, 3000, 0.8f, {rgb(0x8AA052, 0.35f), rgb(0x35502A, 0.35f)}, 12);
    canvas.grain(0.09f, 13);
    canvas.each([](f32, f32 v, Colour& colour) {
        colour = shade(colour, 0.91f + 0.18f * smoothStep(-0.2f, 0.2f, std::sin(2 * pi * v)));
    });
    return canvas;
}

Picture gravel() {
    Canvas canvas = cloudy(128, {rgb(0xB3A488), rgb(0xBFB193), rgb(0xC9BC9F)}, 4, 14);
    furrow(canvas, 8, rgb(0x8C7E66, 0.28f));
    speckle(canvas, 2200, 0.7f, {rgb(0xE6DCC6, 0.6f), rgb(0x7A6E5A, 0.5f)}, 15);
    canvas.grain(0.07f, 16);
    return canvas;
}

Picture meadow() {
    Canvas canvas = cloudy(256, {rgb(0x566E3C), rgb(0x647B44), rgb(0x71854B), rgb(0x868F56)}, 6, 17);
    canvas.mottle(48, 2, 0.06f, 18);
    speckle(canvas, 700, 1.3f, {rgb(0x3F5A2C, 0.35f), rgb(0x9AA05A, 0.3f)}, 19);
    speckle(canvas, 500, 0.5f, {rgb(0xE8E6D0, 0.55f), rgb(0xD8CC6A, 0.55f)}, 20);
    canvas.grain(0.06f, 21);
    return canvas;
}

Picture wheat() {
    Canvas canvas = cloudy(128, {rgb(0xB8A25C), rgb(0xC2AD66), rgb(0xCCB872)}, 4, 22);
    streak(canvas, 12, 0.04f, 23);
    tramlines(canvas, rgb(0x7C6C3C, 0.55f));
    canvas.grain(0.06f, 24);
    return canvas;
}

Picture rowCrop() {
    Canvas canvas = cloudy(128, {rgb(0x4F7739), rgb(0x59823F), rgb(0x658A45)}, 4, 25);
    furrow(canvas, 12, rgb(0x46482A, 0.45f));
    tramlines(canvas, rgb(0x6B6040, 0.5f));
    canvas.grain(0.08f, 26);
    return canvas;
}

Picture ploughed() {
    Canvas canvas = cloudy(128, {rgb(0x7A6246), rgb(0x866D4E), rgb(0x917858)}, 4, 27);
    furrow(canvas, 16, rgb(0x4E3D2C, 0.45f));
    canvas.grain(0.08f, 28);
    return canvas;
}

Picture water() {
    Canvas canvas = cloudy(64, {rgb(0x5A7F9C), rgb(0x668CAA), rgb(0x7A9DB8)}, 4, 29);
    streak(canvas, 6, 0.04f, 30);
    return canvas;
}

Picture paintedLine() {
    Canvas canvas(64, 64, rgb(0xEEEEE8, 0));
    canvas.fill({32 * (1 - lineShare), 0, 64 * lineShare, 64}, rgb(0xEEEEE8, 0.92f));
    canvas.mottle(8, 3, 0.03f, 31);
    return canvas;
}

// A newer patch, an older one, and two cracks that were sealed, each in a quarter of the width.
Picture repairs() {
    constexpr Colour tar = rgb(0x18181C), worn = rgb(0xB0ACA2);
    constexpr f32 cell = 64;
    Canvas canvas(256, 128, withAlpha(tar, 0));
    for (const auto& [left, filling] :
         {std::pair{0.0f, withAlpha(tar, 0.26f)}, {cell, withAlpha(worn, 0.2f)}}) {
        const Area patch{left + 6, 4, 52, 120};
        canvas.fill(patch, filling);
        for (const f32 x : {patch.x, patch.x + patch.width - 1.5f})
            canvas.fill({x, patch.y, 1.5f, patch.height}, withAlpha(tar, 0.35f));
        for (const f32 y : {patch.y, patch.y + patch.height - 0.8f})
            canvas.fill({patch.x, y, patch.width, 0.8f}, withAlpha(tar, 0.35f));
    }

    Dice dice(37);
    for (const f32 left : {2 * cell, 3 * cell})
        for (Point from : {Point{left + 20, 4}, Point{left + 42, 40}})
            for (int bend = 0; bend < 14; bend++) {
                const auto within = [&](f32 x) { return std::clamp(x, left + 8, left + 56); };
                const Point to{within(from.x + dice.around(5)), from.y + 6};
                canvas.line(from, to, 1.5f, withAlpha(tar, 0.42f));
                if (dice.chance(0.25f))
                    canvas.line(to, {within(to.x + dice.around(24)), to.y + 2}, 1, withAlpha(tar, 0.35f));
                from = to;
            }
    return canvas;
}

// Laid by thousands of tyres: darkest where the wheels run, and dying away to both sides.
Picture rubberedLine() {
    Canvas canvas(64, 128);
    canvas.each([](f32 u, f32 v, Colour& colour) {
        const f32 fromMiddle = std::abs(u - 0.5f);
        const f32 wheelTracks = 0.72f + 0.28f * smoothStep(0.15f, 0, std::abs(fromMiddle - 0.17f));
        const f32 streaks = 0.6f + 0.8f * noise(u * 12, v, 1, 3, 32);
        colour = rgb(0x1A1A1E, smoothStep(0.5f, 0.18f, fromMiddle) * wheelTracks * streaks * 0.85f);
    });
    return canvas;
}

Picture skidMarks() {
    constexpr f32 track = 46;  // pixels between left and right wheels
    Canvas canvas(128, 128, rgb(0x141416, 0));
    Dice dice(33);
    for (int car = 0; car < 9; car++) {
        const f32 x = dice.between(12, 116 - track), drift = dice.around(7),
                  weight = dice.between(0.12f, 0.4f);
        const int start = 2 + dice.below(60), length = 30 + dice.below(34);
        for (int y = 0; y < length; y++) {
            const f32 along = f32(y) / f32(length);
            for (const f32 wheel : {0.0f, track})
                canvas.fill({x + wheel + drift * along * along - 4, f32(start + y), 8, 1},
                            rgb(0x141416, weight * std::sqrt(std::sin(pi * along))));
        }
    }
    return canvas;
}

Picture castShadows() {
    Canvas canvas(128, 64);
    canvas.each([](f32 u, f32 v, Colour& colour) {
        const f32 x = std::abs(std::fmod(u * 2, 1.0f) * 2 - 1), y = std::abs(v * 2 - 1);
        const f32 ragged = std::hypot(x, y) + 0.5f * (noise(u * 2, v, 6, 2, 34) - 0.5f);
        const f32 depth = u < 0.5f ? smoothStep(0.85f, 0.62f, ragged)
                                   : smoothStep(0.95f, 0.75f, x) * smoothStep(0.95f, 0.75f, y);
        colour = rgb(0x060C18, 0.46f * depth);
    });
    return canvas;
}

Picture glints(f32 least) {
    Canvas canvas(128, 128);
    Dice dice(35);
    canvas.each([&](f32 u, f32 v, Colour& colour) {
        const f32 polish = 0.6f * noise(u * 4, v, 2, 3, 36) + dice.between(0, 0.4f);
        colour = grey(1, std::lerp(least, 2 * least, polish));
    });
    return canvas;
}

}  // namespace corvanta::samplegen::park::paint
