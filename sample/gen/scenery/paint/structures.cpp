#include "sample/gen/scenery/paint/structures.h"

#include <cmath>

#include "sample/gen/common/dice.h"
#include "sample/gen/common/shaping.h"

namespace corvanta::samplegen::park::paint {
namespace {

constexpr Colour whitewash = rgb(0xECEAE2), paneTop = rgb(0x6A869C), paneBottom = rgb(0x202A34);

struct Masonry {
    f32 course;             // pixels high
    f32 shortest, longest;  // pixels of a block
    f32 joint;
    Colour mortar, dark, light;
};

// Blocks in courses, each lit along its top.
Canvas laid(const Masonry& wall, u32 seed) {
    constexpr f32 side = 128;
    Canvas canvas{int(side), int(side), wall.mortar};
    Dice dice(seed);
    for (f32 y = 0; y < side; y += wall.course) {
        const f32 start =
            wall.shortest == wall.longest ? y / wall.course * wall.longest / 2 : dice.between(0, side);
        for (f32 x = 0, length = 0; x < side; x += length) {
            length = dice.between(wall.shortest, wall.longest);
            if (side - x - length < wall.shortest)
                length = side - x;
            const Colour colour = mix(wall.dark, wall.light, dice.between(0, 1));
            canvas.fill(Area{start + x, y, length, wall.course}.inset(wall.joint / 2), shade(colour, 1.07f),
                        shade(colour, 0.9f));
        }
    }
    canvas.mottle(3, 4, 0.07f, seed);
    canvas.grain(0.05f, seed);
    return canvas;
}

void paintPanes(Canvas& canvas, Area area, int columns, int rows) {
    canvas.fill(area, whitewash);
    const Area inner = area.inset(2.5f);
    const f32 width = inner.width / f32(columns), height = inner.height / f32(rows);
    for (int i = 0; i < columns * rows; i++) {
        const f32 down = f32(i / columns) / f32(rows);
        const Area pane{inner.x + f32(i % columns) * width, inner.y + down * inner.height, width, height};
        canvas.fill(pane.inset(1.2f), mix(paneTop, paneBottom, down + 0.2f),
                    mix(paneTop, paneBottom, down * 0.5f + 0.6f));
    }
}

void paintArch(Canvas& canvas, Area area, Colour colour) {
    for (f32 y = 0; y < area.height; y++) {
        const f32 width = area.width * std::sqrt(std::min(1.0f, (y + 0.5f) / (area.height * 0.35f)));
        canvas.fill({area.x + (area.width - width) / 2, area.y + y, width, 1}, colour);
    }
}

// Each cell is 64 pixels square.
void paintFitting(Canvas& canvas, Fitting fitting) {
    const f32 x = f32(int(fitting) % 4 * 64), y = f32(int(fitting) / 4 * 64);
    const auto part = [&](f32 left, f32 top, f32 width, f32 height) {
        return Area{x + left, y + top, width, height};
    };
    const Point middle{x + 32, y + 32};
    switch (fitting) {
        case Fitting::Window:
            canvas.fill(part(2, 2, 60, 60), rgb(0xB8AE98));
            paintPanes(canvas, part(6, 9, 52, 47), 3, 2);
            break;
        case Fitting::ShutteredWindow:
            canvas.fill(part(2, 4, 60, 52), rgb(0x3C5E50));
            paintPanes(canvas, part(16, 4, 32, 52), 2, 3);
            for (f32 i = 0; i < 9; i++)
                canvas.disc({x + 16 + i * 4, y + 56}, 3.5f, int(i) % 2 ? rgb(0xC84048) : rgb(0x47662F));
            break;
        case Fitting::Door:
            canvas.fill(part(2, 2, 60, 61), whitewash);
            canvas.fill(part(10, 7, 44, 56), rgb(0x34506E));
            paintPanes(canvas, part(19, 12, 26, 15), 2, 1);
            for (const f32 left : {16.0f, 35.0f})
                canvas.fill(part(left, 35, 13, 22), rgb(0x263C54));
            break;
        case Fitting::LancetWindow:
            paintArch(canvas, part(3, 2, 58, 60), rgb(0xC4BAA2));
            paintArch(canvas, part(12, 7, 40, 52), rgb(0x28303E));
            canvas.fill(part(30, 10, 4, 49), rgb(0xB0A68E));
            canvas.fill(part(12, 30, 40, 1.5f), rgb(0x8E8574));
            break;
        case Fitting::Clock:
            canvas.disc(middle, 29, rgb(0xD8B858));
            canvas.disc(middle, 25, rgb(0x1E2C4A));
            for (f32 hour = 0; hour < 12; hour++)
                canvas.disc(
                    {middle.x + 20 * std::sin(hour * pi / 6), middle.y + 20 * std::cos(hour * pi / 6)}, 2,
                    rgb(0xE8D080));
            canvas.line(middle, {x + 32, y + 14}, 3, rgb(0xE8D080));
            canvas.line(middle, {x + 43, y + 39}, 3.5f, rgb(0xE8D080));
            break;
        case Fitting::Louvres:
            paintArch(canvas, part(3, 2, 58, 60), rgb(0xC4BAA2));
            paintArch(canvas, part(11, 7, 42, 52), rgb(0x1E1C1A));
            for (f32 top = 24; top < 58; top += 7)
                canvas.fill(part(11, top, 42, 3), rgb(0x6B5F50));
            break;
        case Fitting::GarageWall:
            canvas.fill(part(0, 0, 64, 64), rgb(0xE4E6E8));
            canvas.fill(part(3, 44, 34, 20), rgb(0x484C54));  // tool chests, screens above them, tyres
            for (f32 i = 0; i < 4; i++) {
                canvas.fill(part(4, 46 + i * 4.5f, 32, 1), rgb(0xB8BCC4));
                canvas.fill(part(4 + i * 8.3f, 26, 7, 9), rgb(0x4A86B8), rgb(0x14202C));
                canvas.fill(part(42, 37 + i * 6.7f, 8, 6), rgb(0x202024));
                canvas.fill(part(52, 37 + i * 6.7f, 8, 6), rgb(0x202024));
            }
            break;
        case Fitting::CarWindows:
            canvas.fill(part(0, 0, 64, 64), grey(0.95f));
            canvas.fill(part(6, 12, 52, 48), rgb(0x4A5A68), rgb(0x181E24));
            break;
    }
}

// What people wear who came without a flag: mostly quiet colours.
constexpr u32 plainClothes[] = {0xD8D4CC, 0xC8CCD0, 0xB8B0A0, 0x8C9098, 0x5C6470, 0x3C4454, 0x2C303C,
                                0x6C7C94, 0x4C6080, 0x7C8468, 0x8C6C58, 0xA89478, 0xE4E0D8, 0x9CACBC};

// Seen from the knees up and lit from the left, in a place of 16 by 32 pixels whose lower middle is given.
void paintSpectator(Canvas& canvas, Point foot, Colour shirt, bool isFan, Dice& dice) {
    constexpr u32 skins[] = {0xE8BC9C, 0xDCAC88, 0xE4B090, 0xC8946C, 0xA06C48, 0x6C4630};
    constexpr u32 hairs[] = {0x2A2018, 0x4A3420, 0x1A1614, 0x7A5A30, 0xB89C60, 0xA8A8A4};
    const Colour skin = rgb(dice.oneOf(skins));
    const f32 x = foot.x + dice.around(1), neck = foot.y - dice.between(17, 22);

    canvas.fill({x - 6, foot.y - 8, 12, 8}, rgb(0x242A36), rgb(0x10131A));
    canvas.ellipse({x, neck + 3.5f}, 6.4f, 3.5f, shade(shirt, 1.08f));
    canvas.fill({x - 5.7f, neck + 3, 11.4f, foot.y - neck - 9}, shade(shirt, 1.08f), shade(shirt, 0.6f));
    canvas.fill({x + 1.5f, neck + 1.5f, 4.2f, foot.y - neck - 8}, withAlpha(shade(shirt, 0.45f), 0.5f));
    for (const f32 side : {-1.0f, 1.0f}) {
        const Point elbow{x + side * 5.8f, neck + 8};
        if (dice.chance(isFan ? 0.25f : 0.06f)) {
            canvas.line({elbow.x, neck + 2}, {elbow.x, neck - 7}, 2.2f, skin);
            continue;
        }
        canvas.line({x + side * 5, neck + 3}, elbow, 2.6f, shade(shirt, side < 0 ? 0.9f : 0.6f));
        canvas.line(elbow, {x + side * 2, neck + 12}, 2.1f, shade(skin, 0.8f));
    }
    const bool hasCap = dice.chance(isFan ? 0.7f : 0.25f);
    canvas.ellipse({x, neck - 4.6f}, 3.4f, 3.8f, hasCap ? shade(shirt, 1.05f) : rgb(dice.oneOf(hairs)));
    canvas.ellipse({x + dice.around(0.7f), neck - 2.4f}, 2.8f, 3.1f, skin);
    canvas.fill({x + 0.8f, neck - 5, 2, 5.5f}, withAlpha(shade(skin, 0.5f), 0.4f));
    if (dice.chance(0.3f))
        canvas.fill({x - 2.4f, neck - 3.6f, 4.8f, 1.3f}, grey(0.1f, 0.8f));  // sunglasses
}

// Friends sit together: one in two groups has come in its country's or its team's colour.
struct Group {
    Group(const Colours& fans, Dice& dice) : isFan(dice.chance(0.5f)), colour(dice.oneOf(fans)) {}

    bool isFan;
    Colour colour;

    Colour Shirt(Dice& dice) const {
        return shade(isFan && dice.chance(0.85f) ? colour : rgb(dice.oneOf(plainClothes)),
                     dice.between(0.88f, 1.05f));
    }
};

}  // namespace

Picture plainPaint() {
    Canvas canvas(32, 32, grey(0.94f));
    canvas.mottle(4, 3, 0.018f, 60);
    return canvas;
}

Picture steelRail() {
    Canvas canvas(128, 64, rgb(0x2C3428));
    canvas.fill({60, 0, 7, 64}, rgb(0x6A6E72));
    constexpr Colour profile[] = {rgb(0xDCE0E4), rgb(0xB4B9BE), rgb(0x70757C),
                                  rgb(0xD0D4D8), rgb(0xA9AEB4), rgb(0x666B72)};
    for (f32 top = 0; top < 57; top += 19.5f) {
        for (f32 y = 0; y < 17; y++)
            canvas.fill({0, top + y, 128, 1}, ramp(profile, y / 16));
        canvas.fill({57, top, 1, 17}, grey(0.2f, 0.5f));
        canvas.fill({58, top, 10, 17}, grey(0.2f, 0.14f));
        canvas.disc({63.5f, top + 8}, 1.3f, grey(0.25f));
    }
    canvas.fill(canvas.whole(), grey(0.1f, 0.14f));  // dirt
    canvas.mottle(4, 3, 0.05f, 61);
    return canvas;
}

Picture tyreWall() {
    constexpr Colour stacks[] = {rgb(0xE4E4E0), rgb(0xBC242C)};
    Canvas canvas(128, 64, rgb(0x0E0E10));
    canvas.each([&](f32 u, f32 v, Colour& colour) {
        const f32 across = std::fmod(u * 6, 1.0f), down = std::fmod(v * 5, 1.0f);
        const Colour rubber = v < 0.8f ? stacks[int(u * 2)] : rgb(0x34343A);
        const f32 round = std::pow(std::sin(pi * across), 0.45f) * smoothStep(1.05f, 0.7f, down);
        colour = mix(colour, rubber, round * (0.75f + 0.25f * smoothStep(0, 0.2f, down)));
    });
    canvas.mottle(6, 3, 0.06f, 62);
    return canvas;
}

Picture wireFence() {
    constexpr Colour wire = rgb(0x8C9296);
    Canvas canvas(128, 128, withAlpha(wire, 0));
    for (f32 place = 4; place < 128; place += 8) {
        canvas.fill({place, 6, 0.5f, 120}, withAlpha(wire, 0.7f));
        canvas.fill({0, place + 2, 128, 0.5f}, withAlpha(wire, 0.7f));
    }
    for (const f32 y : {6.0f, 46.0f, 86.0f})
        canvas.fill({0, y, 128, 1.2f}, withAlpha(wire, 0.9f));
    canvas.fill({62, 2, 4, 125}, rgb(0x5C6268));
    return canvas;
}

Picture lattice() {
    constexpr Colour steel = grey(0.92f);
    Canvas canvas(64, 64, withAlpha(steel, 0));
    canvas.line({0, 4}, {32, 60}, 4.5f, shade(steel, 0.85f));
    canvas.line({32, 60}, {64, 4}, 4.5f, shade(steel, 0.85f));
    canvas.fill({0, -7, 64, 14}, steel);
    return canvas;
}

// The seats have people's colours, so that a stand looks full from beyond the distance to which its crowd is
// drawn.
Picture seats(const Colours& fans) {
    constexpr int side = 16, seatsOfGroup = 4;
    constexpr Colour shadow = rgb(0x1C2028), skin = rgb(0xD0A080);
    Canvas canvas(128, 128, shadow);
    Dice dice(72);
    for (int seat = 0; seat < 64; seat += seatsOfGroup) {
        const Group group(fans, dice);
        for (int i = seat; i < seat + seatsOfGroup; i++) {
            const f32 x = f32(i % 8 * side), y = f32(i / 8 * side);
            const Colour shirt = shade(group.Shirt(dice), 0.9f);
            canvas.fill({x + 2, y + 4, 12, 9}, shirt, shade(shirt, 0.6f));
            canvas.disc({x + 8, y + 3}, 3, skin);
        }
    }
    return canvas;
}

Picture sheeting() {
    Canvas canvas(64, 64, grey(0.9f));
    for (f32 x = 0; x < 64; x += 16) {
        canvas.fill({x, 0, 3, 64}, grey(0.68f));
        canvas.fill({x + 3, 0, 2, 64}, grey(0.98f));
    }
    canvas.mottle(2, 3, 0.025f, 63);
    return canvas;
}

Picture glazing() {
    Canvas canvas(128, 64);
    canvas.fill(canvas.whole(), rgb(0x86AACB), rgb(0x2C3E52));
    canvas.mottle(2, 2, 0.09f, 64);
    Dice dice(65);
    for (f32 x = 5; x < 124; x += dice.between(6, 20)) {  // guests behind the glass
        const Colour figure = mix(rgb(0x141C28, 0.6f), rgb(0xD0C8C0, 0.45f), dice.between(0, 1));
        canvas.disc({x, 33}, 2.1f, figure);
        canvas.fill({x - 3, 36, 6, 26}, figure);
    }
    for (f32 x = 0; x < 128; x += 32)
        canvas.fill({x - 1, 0, 2, 64}, rgb(0xD9DCE0));
    canvas.fill({0, 15, 128, 1.2f}, rgb(0xB9BDC3));
    canvas.fill({0, -2, 128, 4}, rgb(0xD9DCE0));
    return canvas;
}

Picture chequer() {
    Canvas canvas(64, 64, rgb(0xEAEAE4));
    canvas.fill({0, 0, 32, 32}, rgb(0x222226));
    canvas.fill({32, 32, 32, 32}, rgb(0x222226));
    canvas.grain(0.04f, 66);
    return canvas;
}

Picture stone() { return laid({128.0f / 12, 13, 30, 1.3f, rgb(0x756D5E), rgb(0x988D78), rgb(0xC2B69C)}, 67); }
Picture brick() { return laid({128.0f / 24, 16, 16, 0.9f, rgb(0xA89C8C), rgb(0x8A4A36), rgb(0xB26C4C)}, 68); }
Picture roofTiles() { return laid({8, 8, 8, 1, grey(0.42f), grey(0.66f), grey(0.9f)}, 69); }
Picture planks() { return laid({8, 50, 100, 1.2f, grey(0.4f), grey(0.8f), grey(0.92f)}, 70); }

Picture fittings() {
    Canvas canvas(256, 128, rgb(0xA09884, 0));
    for (int i = 0; i <= int(Fitting::CarWindows); i++)
        paintFitting(canvas, Fitting(i));
    return canvas;
}

Picture crowd(const Colours& fans) {
    constexpr f32 width = 16, height = 32, cell = 4 * width;
    Canvas canvas(256, 128, rgb(0x3C3A40, 0));
    Dice dice(71);
    for (f32 bottom = height; bottom <= 128; bottom += height)
        for (f32 left = 0; left < 256; left += cell) {
            const Group group(fans, dice);
            for (f32 x = width / 2; x < cell; x += width)
                paintSpectator(canvas, {left + x, bottom - 1}, group.Shirt(dice), group.isFan, dice);
        }
    for (Colour& colour : canvas.pixels)  // whatever isn't quite clear hides what is drawn behind it later
        colour = withAlpha(shade(colour, 0.9f), colour.a > 0.4f ? 1 : 0);
    return canvas;
}

}  // namespace corvanta::samplegen::park::paint
