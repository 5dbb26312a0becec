// The podium: a stage with steps, a table for the trophies and a backdrop, before a wall of sponsors.

#include "platform/numbers.h"
#include "sample/gen/ceremony/stage.h"
#include "sample/gen/scenery/build/build.h"

namespace corvanta::samplegen::park::build {
namespace {

constexpr Colour podiumNavy = rgb(0x1C2A45), podiumWhite = rgb(0xF0F2F4), podiumGold = rgb(0xF5C030);

// Builds a block in a frame on the podium's floor, which looks at the stage as its cameras do.
Builder stageBlock(const Builder& floor, const stage::Block& block, Colour sides, Colour top) {
    constexpr f32 edge = 0.035f, shadowReach = 0.35f, lift = 0.015f;
    const auto [x, z, halfWidth, halfDepth, height] = block;
    const Builder middle = floor.moved({-x, 0, -z});
    middle.tinted(sides).walls(Material::Paint, {-halfWidth, 0, -halfDepth},
                               {halfWidth, height - edge, halfDepth});
    middle.tinted(top).box(Material::Paint, {-halfWidth, height - edge, -halfDepth},
                           {halfWidth, height, halfDepth});
    const f32 left = halfWidth + shadowReach, front = halfDepth + shadowReach;
    middle.lit(Lighting::None)
        .quad(Material::CastShadow,
              {v4f{-left, lift, -front}, {left, lift, -front}, {-left, lift, front}, {left, lift, front}},
              Patch::cell(1, 2, 1, 0));
    return middle.moved({0, 0, -halfDepth - 0.02f});  // at the foot of its front
}

void stageFurniture(Site& site, const Builder& floor) {
    constexpr Colour medals[] = {podiumGold, rgb(0xB8C0CC), rgb(0xC87838)};
    const Glyphs glyphs = readGlyphs();
    for (int place = 0; place < int(std::size(stage::steps)); place++) {
        const stage::Block& step = stage::steps[place];
        const Builder front = stageBlock(floor, step, podiumWhite, medals[place]).tinted(podiumNavy);
        const Glyph& digit = glyphs.at('1' + place);
        const f32 unit = 0.055f * step.height;
        const auto onFront = [&](Point p) {
            return v4f{(p.x - digit.width / 2) * unit, (p.y + 3.6f) * unit, 0};
        };
        for (const Curve& line : digit.lines) {
            const std::vector<Point> points = line.points();
            for (size_t i = 1; i < points.size(); i++) {
                const v4f from = onFront(points[i - 1]), to = onFront(points[i]);
                const v4f along = platform::safeNormalise(to - from) * unit, left{-along.y, along.x, 0};
                const v4f start = from - along * 0.4f, end = to + along * 0.4f;
                front.quad(Material::Paint, {start - left, end - left, start + left, end + left});
            }
        }
    }
    stageBlock(floor, stage::table, podiumNavy, podiumWhite)
        .panel(Material::CircuitName, {0, 0.2f, 0}, 1.8f, 0.45f, Patch{});
    for (const f32 side : {-1.0f, 1.0f}) {
        stage::Block screen = stage::screen;
        screen.x *= side;
        const Builder front = stageBlock(floor, screen, podiumNavy, podiumWhite);
        front.tinted(grey(0.9f)).wall(Material::Chequer, {-1.2f, 0.15f, 0}, {1.2f, 0.15f, 0}, 1.6f);
        front.panel(Material::Banners, {0, 1.9f, 0}, 2.4f, 0.6f, site.signs.banner(side < 0 ? 1 : 0));
    }
}

// Rays and a wreath of laurel round the winner: nothing that could be taken for a driver or hide his face.
void stageBackdrop(Site& site, const Builder& floor) {
    constexpr int rays = 40, leaves = 11;
    constexpr f32 wreathRadius = 1.3f, leafLength = 0.36f, nameHeight = 0.9f;
    constexpr f32 half = stage::backdrop.halfWidth, top = stage::backdrop.height - nameHeight - 0.1f;
    constexpr v4f centre{0, 2.15f, 0};
    const Builder front = stageBlock(floor, stage::backdrop, podiumNavy, podiumGold);
    const auto towards = [](f32 angle) { return v4f{std::sin(angle), std::cos(angle), 0}; };
    const auto onEdge = [&](f32 angle) {
        const v4f way = towards(angle);
        return centre +
               way * (1 / std::max({std::abs(way.x) / half, way.y / (top - centre.y), -way.y / centre.y}));
    };
    for (int ray = 0; ray < rays; ray++) {
        const f32 angle = 2 * pi * f32(ray) / rays, halfAngle = pi / rays;
        front.lit(Lighting::None)
            .tinted(ray % 2 ? rgb(0x14244A) : rgb(0x1C3468))
            .quad(Material::Paint, {onEdge(angle + halfAngle), onEdge(angle - halfAngle), centre, centre});
        for (Corner& corner : std::span(site.scene.faces.back().corners).last(2))
            corner.tint = ray % 2 ? rgb(0x4C80D8) : rgb(0x6CA0F0);  // as if a spotlight shone on it
    }
    for (const f32 side : {-1.0f, 1.0f})
        for (int i = 0; i < leaves; i++)
            for (const f32 splay : {-0.4f, 0.55f}) {
                const f32 angle = side * std::lerp(2.75f, 0.6f, f32(i) / (leaves - 1));
                const f32 growth = angle - side * (pi / 2 + splay);
                const v4f stem = centre + towards(angle) * wreathRadius,
                          along = towards(growth) * (leafLength / 2);
                const v4f across = towards(growth + pi / 2) * (leafLength / 6);
                front.moved({0, 0, -0.03f})
                    .tinted(shade(podiumGold, splay < 0 ? 1.15f : 0.9f))
                    .quad(Material::Paint,
                          {stem, stem + along + across, stem + along - across, stem + along * 2});
            }
    front.panel(Material::CircuitName, {0, top + 0.03f, -0.02f}, 4 * nameHeight, nameHeight, Patch{});
    for (const f32 side : {-1.0f, 1.0f}) {
        front.tinted(podiumGold)
            .beam(Material::Paint, {side * half, 0, 0}, {side * half, stage::backdrop.height, 0}, 0.12f);
        front.panel(Material::Banners, {side * (half - 0.85f), top + 0.3f, -0.02f}, 1.4f, 0.35f,
                    site.signs.banner(side < 0 ? 0 : 1));
    }
}

// Flowers along the foot of the backdrop.
void stageFlowers(Site& site, const Builder& floor) {
    constexpr Colour petals[] = {rgb(0xFFFFFF), rgb(0xFFD830), rgb(0xFF7A1A), rgb(0xF04868)};
    constexpr f32 half = stage::backdrop.halfWidth, z = -stage::backdrop.z - 0.45f, height = 0.75f,
                  size = 0.04f;
    hedge(site, floor.toWorld({-half, 0, z}), floor.toWorld({half, 0, z}), height);
    Dice dice(3);
    for (int i = 0; i < 160; i++)
        floor.moved({dice.around(half), dice.between(0.1f, 0.6f * height), z - 0.38f})
            .tinted(dice.oneOf(petals))
            .quad(Material::Paint, {v4f{0, -size}, v4f{size, 0}, v4f{-size, 0}, v4f{0, size}});
}

}  // namespace

void podium(Site& site, const Builder& frame, Spot) {
    constexpr f32 half = 8, back = 4.5f, height = 6;
    frame.tinted(rgb(0xB82834)).box(Material::Paint, {-half, -1, -5}, {half, 0.1f, back});
    frame.tinted(podiumNavy).box(Material::Paint, {-half, 0, back}, {half, height, back + 0.6f});
    const Builder floor = frame.moved({0, 0.1f, 0});
    stageFurniture(site, floor);
    stageBackdrop(site, floor);
    stageFlowers(site, floor);
    for (int i = 0; i < 30; i++)
        frame.panel(Material::Banners, {f32(i % 6) * 2.6f - 6.5f, 0.9f + f32(i / 6), back - 0.1f}, 2.2f,
                    0.55f, site.signs.banner(i + i / 6 * 3));
    for (const f32 side : {-1.0f, 1.0f}) {
        const Builder wing = frame.moved({side * (half + 2.4f), 0, back - 1.6f}, side * 0.62f);
        wing.tinted(podiumWhite).box(Material::Sheeting, {-3, -1, 0}, {3, height + 0.6f, 0.6f});
        wing.tinted(grey(0.9f)).wall(Material::Chequer, {-2.4f, 0.6f, -0.1f}, {2.4f, 0.6f, -0.1f}, 3.6f);
        wing.panel(Material::Banners, {0, 4.7f, -0.1f}, 5.2f, 1.3f, site.signs.banner(side < 0 ? 0 : 1));
        hedge(site, frame.toWorld({side * half, 0, -5}), frame.toWorld({side * (half + 3.5f), 0, 0.5f}),
              1.1f);
    }
    for (size_t i = 0; i < 3; i++)
        flagPole(site, frame.moved({f32(i) * 5 - 5, height, back + 0.3f}), i == 1 ? 5 : 4, 2 + 3 * i);
}

}  // namespace corvanta::samplegen::park::build
