#include "sample/gen/scenery/build/shapes.h"

#include <algorithm>
#include <cmath>
#include <span>

namespace corvanta::samplegen::park::build {
namespace {

v4f half(v4f size) { return {size.x / 2, 0, size.z / 2}; }

// As many windows as fit, and none of them cut. Below the ground the lowest row of the picture goes on.
void walls(const Builder& frame, Material look, v4f size, const ShapeExtra& extra) {
    constexpr f32 lowest = 0.985f;
    const Point bay = frame.sizeOf(look);
    const f32 storeys = std::max(1.0f, std::round(size.y / bay.y));
    const v4f out = half(size);
    const v4f feet[] = {-out, {out.x, 0, -out.z}, out, {-out.x, 0, out.z}};
    for (size_t i = 0; i < std::size(feet); i++) {
        const v4f left = feet[i], right = feet[(i + 1) % 4];
        const f32 bays = std::max(1.0f, std::round(length(right - left) / bay.x));
        frame.wall(look, left, right, size.y, Patch{0, 0, bays, storeys});
        if (extra.footing > 0)
            frame.wall(look, left - upwards * extra.footing, right - upwards * extra.footing, extra.footing,
                       Patch{0, lowest, bays, lowest});
    }
}

void box(const Builder& frame, Material look, v4f size, const ShapeExtra& extra) {
    frame.box(look, upwards * -extra.footing - half(size), half(size) + upwards * size.y);
}

void slab(const Builder& frame, Material look, v4f size, const ShapeExtra&) {
    frame.slab(look, -half(size), half(size) + upwards * size.y);
}

Builder::Roof roofOf(v4f size) { return {size.x, size.z, 0, size.y}; }
void roof(const Builder& frame, Material look, v4f size, const ShapeExtra&) {
    frame.slopes(look, roofOf(size));
}
void gables(const Builder& frame, Material look, v4f size, const ShapeExtra&) {
    frame.gables(look, roofOf(size));
}

// Slopes on all four sides; over a square they meet in a point.
void hip(const Builder& frame, Material look, v4f size, const ShapeExtra&) {
    constexpr f32 overhang = 0.4f;
    const v4f out = half(size) + v4f{overhang, 0, overhang};
    const f32 alongX = std::max(0.0f, out.x - out.z), alongZ = std::max(0.0f, out.z - out.x);
    const v4f corners[] = {-out, {out.x, 0, -out.z}, out, {-out.x, 0, out.z}};
    const v4f tops[] = {{-alongX, size.y, -alongZ},
                        {alongX, size.y, -alongZ},
                        {alongX, size.y, alongZ},
                        {-alongX, size.y, alongZ}};
    for (size_t i = 0; i < 4; i++)
        frame.quad(look, {corners[i], corners[(i + 1) % 4], tops[i], tops[(i + 1) % 4]});
}

int sidesFor(f32 diameter) { return diameter < 1 ? 5 : diameter < 5 ? 8 : 12; }

// The column's upper diameter is the third size; without one it doesn't taper.
void column(const Builder& frame, Material look, v4f size, const ShapeExtra& extra) {
    frame.lathe(look, sidesFor(size.x), {{size.x / 2, -extra.footing}, {size.z / 2, size.y}, {0, size.y}});
}

void cone(const Builder& frame, Material look, v4f size, const ShapeExtra&) {
    frame.lathe(look, sidesFor(size.x), {{size.x / 2, 0}, {0, size.y}});
}

void dome(const Builder& frame, Material look, v4f size, const ShapeExtra&) {
    const auto ring = [&](f32 angle) {
        return Point{size.x / 2 * std::cos(angle), size.y * std::sin(angle)};
    };
    frame.lathe(look, sidesFor(size.x), {ring(0), ring(0.45f), ring(0.9f), ring(1.25f), {0, size.y}});
}

// Half a barrel, whose round ends are lunettes.
constexpr int staves = 8;
v4f onVault(v4f size, int stave, f32 z) {
    const f32 angle = pi * f32(stave) / staves;
    return {-size.x / 2 * std::cos(angle), size.y * std::sin(angle), z};
}

void vault(const Builder& frame, Material look, v4f size, const ShapeExtra&) {
    const f32 front = -size.z / 2, back = size.z / 2;
    for (int i = 0; i < staves; i++)
        frame.quad(look, {onVault(size, i, front), onVault(size, i + 1, front), onVault(size, i, back),
                          onVault(size, i + 1, back)});
}

void lunette(const Builder& frame, Material look, v4f size, const ShapeExtra&) {
    for (int i = 0; i < staves; i++) {
        const v4f left = onVault(size, i, 0), right = onVault(size, i + 1, 0);
        frame.quad(look, {v4f{left.x}, v4f{right.x}, left, right});
    }
}

// One bay of an arcade or a viaduct, open below.
void arch(const Builder& frame, Material look, v4f size, const ShapeExtra& extra) {
    constexpr int stones = 6;
    const f32 radius = size.x * 0.39f, crown = size.y - std::max(0.06f * size.y, 0.1f * size.x);
    const f32 rise = std::min(radius, crown * 0.8f), end = size.x / 2;
    const auto at = [&](int stone) {
        const f32 angle = pi * f32(stone) / stones;
        return v4f{-radius * std::cos(angle), crown - rise + rise * std::sin(angle)};
    };
    for (const f32 turn : {0.0f, pi}) {
        const Builder face = frame.moved({}, turn);
        const v4f front{0, 0, -size.z / 2};
        for (const f32 side : {-1.0f, 1.0f}) {
            const auto [left, right] = std::minmax({side * end, side * radius});
            face.wall(look, front + v4f{left, -extra.footing}, front + v4f{right, -extra.footing},
                      size.y + extra.footing);
        }
        for (int i = 0; i < stones; i++)
            face.quad(look, {at(i) + front, at(i + 1) + front, front + v4f{at(i).x, size.y},
                             front + v4f{at(i + 1).x, size.y}});
        face.moved({-radius}, -pi / 2)
            .wall(look, {-size.z / 2, -extra.footing}, {size.z / 2, -extra.footing},
                  crown - rise + extra.footing);
    }
    const Builder below = frame.shaded(0.75f);
    for (int i = 0; i < stones; i++)
        below.quad(look, {at(i) - v4f{0, 0, size.z / 2}, at(i) + v4f{0, 0, size.z / 2},
                          at(i + 1) - v4f{0, 0, size.z / 2}, at(i + 1) + v4f{0, 0, size.z / 2}});
    frame.quad(look, {v4f{-end, size.y, -size.z / 2},
                      {end, size.y, -size.z / 2},
                      {-end, size.y, size.z / 2},
                      {end, size.y, size.z / 2}});
}

void beam(const Builder& frame, Material look, v4f size, const ShapeExtra& extra) {
    frame.beam(look, {}, extra.to, size.x);
}

// The cable sags.
void cable(const Builder& frame, Material look, v4f size, const ShapeExtra& extra) {
    constexpr int pieces = 8;
    const auto at = [&](int piece) {
        const f32 share = f32(piece) / pieces;
        return extra.to * share - upwards * (0.2f * length(extra.to) * share * (1 - share));
    };
    for (int i = 0; i < pieces; i++)
        frame.beam(look, at(i), at(i + 1), size.x);
}

void panel(const Builder& frame, Material look, v4f size, const ShapeExtra&) {
    const Point part = frame.sizeOf(look);
    frame.panel(look, {}, size.x, size.y,
                Patch{0, 0, std::max(1.0f, std::round(size.x / part.x)),
                      std::max(1.0f, std::round(size.y / part.y))});
}

void level(const Builder& frame, Material look, v4f size, const ShapeExtra&) {
    const v4f out = half(size);
    frame.quad(look, {-out, v4f{out.x, 0, -out.z}, v4f{-out.x, 0, out.z}, out});
}

// The ramp rises towards its back.
void ramp(const Builder& frame, Material look, v4f size, const ShapeExtra&) {
    const v4f out = half(size);
    const v4f left{-out.x, 0, -out.z}, right{out.x, 0, -out.z}, leftBack{-out.x, 0, out.z}, up{0, size.y};
    frame.quad(look, {left, right, leftBack + up, out + up});
    frame.wall(look, out, leftBack, size.y);
    frame.quad(look, {leftBack, left, leftBack + up, left});
    frame.quad(look, {right, out, right, out + up});
}

// A boat's body along x, its bow to the right.
void hull(const Builder& frame, Material look, v4f size, const ShapeExtra&) {
    const struct {
        f32 x, beam, height;
    } ribs[] = {{-0.5f, 0.78f, 1}, {-0.1f, 1, 0.96f}, {0.25f, 0.78f, 1.05f}, {0.5f, 0, 1.3f}};
    const auto edge = [&](size_t rib, f32 side, bool isKeel) {
        const auto [x, beamShare, height] = ribs[rib];
        return v4f{size.x * (isKeel ? x * 0.93f : x), isKeel ? -1 : size.y * height,
                   side * size.z / 2 * beamShare * (isKeel ? 0.7f : 1)};
    };
    for (size_t i = 0; i + 1 < std::size(ribs); i++) {
        for (const f32 side : {-1.0f, 1.0f})
            frame.quad(look, {edge(i, side, true), edge(i + 1, side, true), edge(i, side, false),
                              edge(i + 1, side, false)});
        frame.shaded(0.9f).quad(
            look, {edge(i, -1, false), edge(i + 1, -1, false), edge(i, 1, false), edge(i + 1, 1, false)});
    }
    frame.quad(look, {edge(0, 1, true), edge(0, -1, true), edge(0, 1, false), edge(0, -1, false)});
}

// Rings of a body that no hand has made, each as a share of its width and its height.
void ragged(const Builder& frame, Material look, v4f size, Dice& dice, std::span<const Point> outline,
            f32 roughness) {
    constexpr int sides = 11;
    f32 reach[sides];
    for (f32& share : reach)
        share = 1 + dice.around(roughness);
    const auto at = [&](Point point, int side) {
        const f32 angle = 2 * pi * f32(side) / sides, out = point.x / 2 * reach[side % sides];
        return v4f{out * size.x * std::sin(angle), point.y * size.y, -out * size.z * std::cos(angle)};
    };
    for (size_t ring = 0; ring + 1 < outline.size(); ring++)
        for (int side = 0; side < sides; side++)
            frame.quad(look, {at(outline[ring], side), at(outline[ring], side + 1),
                              at(outline[ring + 1], side), at(outline[ring + 1], side + 1)});
}

void mesa(const Builder& frame, Material look, v4f size, const ShapeExtra& extra) {
    constexpr Point outline[] = {{1.35f, -0.15f}, {0.98f, 0.32f}, {0.84f, 0.36f},
                                 {0.78f, 0.97f},  {0.7f, 1},      {0, 1.01f}};
    ragged(frame, look, size, extra.dice, outline, 0.2f);
}

void mound(const Builder& frame, Material look, v4f size, const ShapeExtra& extra) {
    constexpr Point outline[] = {{1.15f, -0.2f}, {0.82f, 0.3f}, {0.5f, 0.72f}, {0.2f, 0.95f}, {0, 1}};
    ragged(frame, look, size, extra.dice, outline, 0.12f);
}

constexpr std::pair<const char*, ShapeBuilder> shapeBuilders[] = {
    {"walls", walls}, {"box", box},       {"slab", slab},   {"roof", roof},   {"gables", gables},
    {"hip", hip},     {"column", column}, {"cone", cone},   {"dome", dome},   {"arch", arch},
    {"beam", beam},   {"cable", cable},   {"panel", panel}, {"level", level}, {"ramp", ramp},
    {"hull", hull},   {"mesa", mesa},     {"mound", mound}, {"vault", vault}, {"lunette", lunette},
};

}  // namespace

ShapeBuilder shapeNamed(const std::string& name) {
    for (const auto& [known, build] : shapeBuilders)
        if (name == known)
            return build;
    return nullptr;
}

}  // namespace corvanta::samplegen::park::build
