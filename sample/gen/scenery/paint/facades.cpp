#include "sample/gen/scenery/paint/facades.h"

#include <cmath>

#include "sample/gen/common/dice.h"
#include "sample/gen/common/shaping.h"

namespace corvanta::samplegen::park::paint {
namespace {

constexpr Colour glassTop = rgb(0x7C96AA), glassBottom = rgb(0x1C262F);

// A wall is darker under its eaves and streaked by rain.
Canvas plastered(int width, int height, Colour wall, u32 seed) {
    Canvas canvas(width, height, wall);
    canvas.mottle(3, 4, 0.03f, seed);
    canvas.grain(0.02f, seed);
    return canvas;
}

void glass(Canvas& canvas, Area area) { canvas.fill(area, glassTop, glassBottom); }

// Panes in a frame, with a sill below and the wall's shade above them.
void window(Canvas& canvas, Area area, int columns, int rows, Colour frame) {
    canvas.fill({area.x - 1, area.y - 2, area.width + 2, 2}, grey(0, 0.18f));
    canvas.fill(area, frame);
    const Area inner = area.inset(2);
    const f32 width = inner.width / f32(columns), height = inner.height / f32(rows);
    for (int i = 0; i < columns * rows; i++) {
        const f32 down = f32(i / columns) / f32(rows);
        const Area pane{inner.x + f32(i % columns) * width, inner.y + down * inner.height, width, height};
        canvas.fill(pane.inset(0.8f), mix(glassTop, glassBottom, down),
                    mix(glassTop, glassBottom, down + 0.6f / f32(rows)));
    }
    canvas.fill({area.x - 2, area.y + area.height, area.width + 4, 2}, shade(frame, 0.92f));
    canvas.fill({area.x - 1, area.y + area.height + 2, area.width + 2, 3}, grey(0, 0.16f), grey(0, 0));
}

void arch(Canvas& canvas, Area area, Colour colour) {
    const f32 radius = area.width / 2;
    for (f32 y = 0; y < area.height; y++) {
        const f32 up = std::max(0.0f, radius - y - 0.5f);
        const f32 half = std::sqrt(std::max(0.0f, radius * radius - up * up));
        canvas.fill({area.x + radius - half, area.y + y, 2 * half, 1}, colour);
    }
}

}  // namespace

Picture shutteredFront(const Colours& colours) {
    Canvas canvas = plastered(128, 64, colours[0], 300);
    canvas.fill({0, 62, 128, 2}, shade(colours[0], 0.86f));
    for (const f32 x : {32.0f, 96.0f}) {
        window(canvas, {x - 10, 13, 20, 38}, 2, 3, colours[1]);
        const bool isClosed = x > 64;  // one of them keeps the sun out
        for (const f32 side : {-1.0f, 1.0f}) {
            const f32 left = isClosed ? x + (side < 0 ? -9.5f : 0.0f) : x + side * 16 - 5.5f;
            canvas.fill({left, 13, isClosed ? 9.5f : 11.0f, 38}, colours[2]);
            for (f32 y = 15; y < 50; y += 3)
                canvas.fill({left + 1, y, 8.5f, 1}, grey(0, 0.28f));
        }
    }
    return canvas;
}

Picture sashFront(const Colours& colours) {
    Canvas canvas = plastered(128, 64, colours[0], 302);
    for (const f32 x : {32.0f, 96.0f})
        window(canvas, {x - 12, 14, 24, 36}, 2, 2, colours[1]);
    canvas.fill({0, 0, 128, 2.5f}, shade(colours[1], 0.9f));
    return canvas;
}

Picture clapboardFront(const Colours& colours) {
    Canvas canvas = plastered(128, 64, colours[0], 304);
    for (f32 y = 0; y < 64; y += 4)
        canvas.fill({0, y, 128, 1.1f}, grey(0, 0.26f));
    for (const f32 x : {32.0f, 96.0f}) {
        canvas.fill({x - 15, 11, 30, 41}, colours[1]);
        window(canvas, {x - 12, 14, 24, 35}, 2, 2, colours[1]);
    }
    canvas.fill({0, 0, 3, 64}, colours[1]);
    return canvas;
}

Picture timberedFront(const Colours& colours) {
    Canvas canvas = plastered(128, 64, colours[0], 306);
    const Colour wood = colours[1];
    for (const f32 x : {0.0f, 64.0f}) {
        canvas.line({x + 3, 62}, {x + 17, 4}, 4, wood);
        canvas.line({x + 61, 62}, {x + 47, 4}, 4, wood);
        canvas.fill({x + 16, 0, 4, 64}, wood);
        canvas.fill({x + 44, 0, 4, 64}, wood);
        canvas.fill({x + 16, 48, 32, 3.5f}, wood);
        window(canvas, {x + 21, 14, 22, 31}, 2, 2, rgb(0xF0ECE0));
        canvas.fill({x - 2.5f, 0, 5, 64}, wood);
        for (f32 i = 0; i < 6; i++)  // geraniums
            canvas.disc({x + 22 + i * 4, 47}, 2.4f, int(i) % 2 ? rgb(0xC83C40) : rgb(0x4A6A34));
    }
    canvas.fill({0, -3, 128, 6}, wood);
    canvas.grain(0.03f, 307);
    return canvas;
}

Picture balconyFront(const Colours& colours) {
    Canvas canvas = plastered(128, 64, colours[0], 308);
    canvas.fill({5, 8, 118, 42}, shade(colours[0], 0.62f),
                shade(colours[0], 0.8f));  // shade within the loggia
    for (const f32 x : {9.0f, 67.0f}) {
        glass(canvas, {x, 13, 52, 47});
        for (f32 post = 0; post < 53; post += 13)
            canvas.fill({x + post - 0.6f, 13, 1.2f, 47}, shade(colours[0], 0.95f));
    }
    canvas.fill({62, 0, 4, 64}, colours[0]);
    canvas.fill({0, 0, 128, 8}, colours[0], shade(colours[0], 0.9f));
    canvas.fill({0, 42, 128, 17}, withAlpha(colours[1], 0.72f));
    canvas.fill({0, 41, 128, 2}, shade(colours[0], 1.02f));
    canvas.fill({0, 59, 128, 5}, shade(colours[0], 0.96f));
    return canvas;
}

Picture galleryFront(const Colours& colours) {
    Canvas canvas = plastered(128, 64, colours[0], 310);
    for (const f32 x : {32.0f, 96.0f}) {
        canvas.fill({x - 12, 9, 24, 51}, colours[1]);
        canvas.fill({x - 9, 12, 18, 48}, shade(colours[1], 0.55f));
        canvas.fill({x - 0.7f, 12, 1.4f, 48}, colours[1]);
        for (f32 y = 15; y < 36; y += 4)
            canvas.fill({x - 8, y, 16, 1.2f}, shade(colours[1], 0.85f));
    }
    canvas.fill({0, 2, 128, 4}, grey(0, 0.2f));
    for (f32 x = 2; x < 128; x += 5)
        canvas.fill({x, 41, 1.8f, 19}, shade(colours[1], 0.8f));
    canvas.fill({0, 39, 128, 3}, colours[1]);
    canvas.fill({0, 59, 128, 5}, shade(colours[1], 0.9f));
    return canvas;
}

Picture towerFront(const Colours& colours) {
    Canvas canvas(64, 64);
    canvas.fill(canvas.whole(), shade(colours[0], 1.15f), shade(colours[0], 0.75f));
    Dice dice(312);
    for (f32 y = 0; y < 64; y += 16)
        for (f32 x = 0; x < 64; x += 16)
            canvas.fill({x, y, 16, 16}, mix(rgb(0xDCE6EC, 0.35f), rgb(0x0C141C, 0.4f), dice.between(0, 1)));
    for (f32 at = 0; at < 64; at += 16) {
        canvas.fill({at, 0, 2, 64}, colours[1]);
        canvas.fill({0, at, 64, 5}, colours[1]);
    }
    return canvas;
}

Picture shopFront(const Colours& colours) {
    Canvas canvas = plastered(256, 64, shade(colours[0], 0.95f), 314);
    for (int shop = 0; shop < 4; shop++) {
        const f32 x = f32(shop) * 64;
        canvas.fill({x + 5, 20, 54, 44}, rgb(0x3A3028));
        glass(canvas, {x + 7, 24, 34, 32});
        canvas.fill({x + 44, 24, 13, 40}, shop % 2 ? rgb(0x5A3A28) : rgb(0x2E4A44));
        for (f32 i = 0; i < 6; i++)  // what is laid out
            canvas.disc({x + 10 + i * 6, 52}, 3, rgb(i < 3 ? 0xD09048 : 0xB84838, 0.8f));
        const Colour cloth = colours[1 + size_t(shop) % (colours.size() - 1)];
        for (int stripe = 0; stripe < 10; stripe++)
            canvas.fill({x + 2 + f32(stripe) * 6, 9, 6, 17}, shade(stripe % 2 ? rgb(0xF4F0E6) : cloth, 1.05f),
                        shade(stripe % 2 ? rgb(0xF4F0E6) : cloth, 0.85f));
        canvas.fill({x + 2, 26, 60, 6}, grey(0, 0.4f), grey(0, 0));
    }
    return canvas;
}

Picture arcade(const Colours& colours) {
    Canvas canvas = plastered(128, 128, colours[0], 316);
    for (f32 y = 0; y < 128; y += 8)
        canvas.fill({0, y, 128, 0.8f}, grey(0, 0.13f));
    for (const f32 x : {0.0f, 64.0f}) {
        arch(canvas, {x + 8, 22, 48, 106}, shade(colours[0], 1.14f));
        arch(canvas, {x + 12, 26, 40, 102}, colours[1]);
        canvas.fill({x + 12, 90, 40, 38}, withAlpha(shade(colours[0], 0.6f), 0),
                    withAlpha(shade(colours[0], 0.6f), 0.7f));
    }
    canvas.fill({0, 0, 128, 7}, shade(colours[0], 1.12f));
    canvas.fill({0, 7, 128, 4}, grey(0, 0.3f), grey(0, 0));
    return canvas;
}

Picture castleFront(const Colours& colours) {
    Canvas canvas = plastered(128, 128, colours[0], 318);
    for (f32 y = 0; y < 128; y += 9)
        canvas.fill({0, y, 128, 0.7f}, grey(0, 0.1f));
    for (const f32 x : {32.0f, 96.0f}) {
        canvas.fill({x - 17, 20, 34, 84}, colours[1]);
        window(canvas, {x - 12, 26, 24, 74}, 2, 5, shade(colours[1], 1.03f));
        canvas.fill({x - 19, 14, 38, 6}, shade(colours[1], 0.95f));
    }
    canvas.fill({0, 0, 128, 8}, shade(colours[1], 0.96f));
    canvas.fill({0, 8, 128, 4}, grey(0, 0.25f), grey(0, 0));
    return canvas;
}

Picture hangarDoors(const Colours& colours) {
    Canvas canvas(128, 64, colours[0]);
    for (f32 x = 0; x < 128; x += 8)
        canvas.fill({x, 0, 2, 64}, grey(0, 0.16f));
    canvas.fill({0, 8, 128, 9}, rgb(0x3C4A56));
    for (f32 x = 0; x < 128; x += 32)
        canvas.fill({x - 1, 0, 3, 64}, shade(colours[0], 0.7f));
    canvas.fill({0, 50, 128, 14}, colours[1]);
    canvas.mottle(4, 3, 0.05f, 320);
    return canvas;
}

Picture litPanels(const Colours& colours) {
    Canvas canvas = plastered(128, 64, colours[0], 322);
    canvas.fill({0, 0, 128, 64}, grey(0, 0), grey(0, 0.55f));
    canvas.fill({0, 0, 128, 6}, grey(0, 0.6f));
    canvas.fill({0, 6, 128, 20}, withAlpha(colours[1], 0.7f), withAlpha(colours[1], 0));
    for (const f32 x : {6.0f, 70.0f}) {
        canvas.fill({x, 6, 52, 4}, colours[1]);
        canvas.fill({x + 55, 10, 1.5f, 54}, grey(0, 0.3f));
    }
    canvas.fill({0, 47, 128, 3}, rgb(0xC8A030));
    return canvas;
}

Picture concreteBarrier(const Colours& colours) {
    Canvas canvas = plastered(128, 32, colours[0], 324);
    canvas.fill({0, 0, 128, 6}, colours[1]);
    for (f32 x = 0; x < 128; x += 64) {
        canvas.fill({x, 0, 1.5f, 32}, grey(0, 0.5f));
        canvas.disc({x + 16, 13}, 1.6f, grey(0, 0.5f));
        canvas.disc({x + 48, 13}, 1.6f, grey(0, 0.5f));
    }
    canvas.fill({0, 22, 128, 10}, grey(0, 0), grey(0, 0.3f));
    Dice dice(325);
    for (int i = 0; i < 9; i++) {  // of tyres and paint that touched it
        const f32 x = dice.between(0, 90), y = dice.between(14, 27);
        canvas.line({x, y}, {x + dice.between(12, 36), y + dice.around(1.5f)}, dice.between(0.7f, 2),
                    grey(0.1f, 0.3f));
    }
    return canvas;
}

Picture dryStone(const Colours& colours) {
    Canvas canvas(256, 64, shade(colours[0], 0.45f));
    Dice dice(326);
    for (f32 y = 54; y > 8; y -= 7)
        for (f32 x = 0, length = 0; x < 256; x += length) {
            length = dice.between(8, 20);
            const Colour stone = ramp(colours, dice.between(0, 1));
            canvas.ellipse({x + length / 2, y + dice.around(1.5f)}, length / 2, 4, stone);
            canvas.ellipse({x + length / 2, y - 1.2f}, length / 2.6f, 1.6f,
                           withAlpha(shade(stone, 1.2f), 0.7f));
        }
    for (f32 x = 0; x < 256; x += 8)  // the coping stands on edge
        canvas.ellipse({x + 4, 6}, 3.8f, dice.between(5, 7), ramp(colours, dice.between(0.3f, 1)));
    canvas.grain(0.06f, 327);
    return canvas;
}

}  // namespace corvanta::samplegen::park::paint
