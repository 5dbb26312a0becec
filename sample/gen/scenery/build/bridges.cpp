// What spans the road. Legs and piers stand behind the barriers.

#include <algorithm>
#include <cmath>

#include "sample/gen/scenery/build/build.h"
#include "sample/gen/scenery/kit.h"

namespace corvanta::samplegen::park::build {
namespace {

constexpr f32 headroom = 6.5f;  // metres under a beam
constexpr Colour girderBlue = rgb(0x24385C);

// A closed girder, with as many banners on each face as fit. The middle one may be another.
void bannerGirder(const Builder& frame, f32 left, f32 right, f32 height, f32 depth, Patch outer,
                  Patch middle) {
    frame.tinted(girderBlue)
        .slab(Material::Paint, {left, headroom, -depth / 2}, {right, headroom + height, depth / 2});
    const f32 inner = height - 0.3f;
    const int count = int((right - left) / (inner * Signs::bannerShape) - 0.7f) / 2 * 2 + 1;
    const f32 width = (right - left - 0.3f) / f32(count);
    for (const f32 turn : {0.0f, pi})
        for (int i = -count / 2; i <= count / 2; i++)
            frame.moved({(left + right) / 2}, turn)
                .lit(Lighting::None)
                .tinted(grey(0.92f))
                .panel(Material::Banners, {f32(i) * width, headroom + 0.15f, -depth / 2 - 0.25f}, width,
                       inner, i == 0 ? middle : outer);
}

// The frames of the stone bridge look along the road.
constexpr f32 bridgeHalfDepth = 12, archHalfSpan = 18.5f, springing = 2.2f, archRise = 5.6f;
constexpr f32 deckHeight = 9.2f, parapetHeight = 1.1f;
constexpr f32 wingEnd = 36, rampEnd = 95;

f32 archHeight(f32 x) {
    const f32 share = std::min(1.0f, std::abs(x) / archHalfSpan);
    return springing + archRise * std::sqrt(1 - share * share);
}

void bridgeFace(const Site& site, const Builder& face) {
    constexpr int stones = 16;
    constexpr f32 z = -bridgeHalfDepth, top = deckHeight + parapetHeight, ring = 0.9f;
    const Builder dressed = face.tinted({1.22f, 1.2f, 1.14f});
    for (int i = 0; i < stones; i++) {
        const f32 a = -archHalfSpan * std::cos(pi * f32(i) / stones),
                  b = -archHalfSpan * std::cos(pi * f32(i + 1) / stones);
        const v4f left{a, archHeight(a), z}, right{b, archHeight(b), z}, proud{0, 0, -0.2f};
        const f32 level = std::max(left.y, right.y);  // above it the courses run level
        face.wall(Material::Stone, {a, level, z}, {b, level, z}, top - level);
        const v4f low = left.y < right.y ? left : right;
        face.quad(Material::Stone, {low, low + v4f{0.01f}, {a, level, z}, {b, level, z}});
        face.tinted(grey(0.8f))
            .quad(Material::Stone, {v4f{a, left.y, 0}, {b, right.y, 0}, left + proud, right + proud});
        const auto outer = [&](v4f p) {
            return v4f{p.x * (1 + ring / archHalfSpan), springing + (p.y - springing) * (1 + ring / archRise),
                       z} +
                   proud;
        };
        dressed.quad(Material::Stone, {left + proud, right + proud, outer(left), outer(right)});
    }
    for (const f32 side : {-1.0f, 1.0f}) {
        const auto [near, far] = std::minmax({side * archHalfSpan, side * wingEnd});
        face.wall(Material::Stone, {near, -2, z}, {far, -2, z}, top + 2);
        const f32 buttress = side * (archHalfSpan + 2.4f);
        dressed.box(Material::Stone, {buttress - 1.2f, -2, z - 1}, {buttress + 1.2f, top + 0.7f, z + 0.6f});
        face.moved({side * archHalfSpan, 0, z / 2}, side * pi / 2)
            .tinted(grey(0.8f))
            .wall(Material::Stone, {z / 2, -1}, {-z / 2, -1}, springing + 1);
    }
    dressed.box(Material::Concrete, {-wingEnd, top, z - 0.25f}, {wingEnd, top + 0.3f, z + 0.7f});
    face.wall(Material::Stone, {wingEnd, deckHeight, z + 0.5f}, {-wingEnd, deckHeight, z + 0.5f},
              parapetHeight);
    for (const f32 x : {-8.0f, 0.0f, 8.0f})
        face.panel(Material::Banners, {x, top - 1.55f, z - 0.45f}, 6, 1.5f, site.signs.banner(2));
}

// The earth bank that carries the farm track up, on the right of the frame.
void embankment(Site& site, const Builder& frame, Dice& dice) {
    constexpr f32 spread = 16;
    const Builder grass = frame.lit(Lighting::Open);
    const auto atFoot = [&](f32 x, f32 z) {
        return v4f{x, site.land.under(frame.toWorld({x, 0, z})).y - frame.toWorld({}).y - 0.5f, z};
    };
    const v4f front{wingEnd - 3, deckHeight, -bridgeHalfDepth + 0.2f}, back{front.x, deckHeight, -front.z};
    const v4f frontEnd = atFoot(rampEnd, front.z), backEnd = atFoot(rampEnd, back.z);
    const v4f frontFoot = atFoot(front.x, front.z - spread), backFoot = atFoot(front.x, back.z + spread);
    grass.quad(Material::Meadow, {front, frontEnd, back, backEnd});
    const auto onTrack = [&](v4f edge, v4f otherEdge) {
        return edge + (otherEdge - edge) * 0.395f + upwards * 0.2f;
    };
    grass.quad(Material::Gravel, {onTrack(front, back), onTrack(frontEnd, backEnd), onTrack(back, front),
                                  onTrack(backEnd, frontEnd)});
    grass.quad(Material::Meadow, {frontFoot, frontEnd, front, front});
    grass.quad(Material::Meadow, {backEnd, backFoot, back, back});
    grass.quad(Material::Meadow, {atFoot(archHalfSpan + 3, front.z), frontFoot, front, front});
    grass.quad(Material::Meadow, {backFoot, atFoot(archHalfSpan + 3, back.z), back, back});
    for (const auto& [top, foot] :
         {std::pair{front, frontFoot}, {back, backFoot}, {front, frontEnd}, {back, backEnd}})
        for (f32 down = 0.1f; down < 1; down += dice.between(0.15f, 0.3f))
            bush(site, frame.toWorld(top + (foot - top) * down), dice.between(3.5f, 6.5f), dice);
}

}  // namespace

// A gantry's bays are stretched to the road's width. There is one bay, or an even number, so that a sign in
// the middle covers whole ones. The start's lamps hang under the gantry.
void gantry(Site& site, Kit& kit) {
    const Row& kind = site.chosen("gantry");
    const f32 bayWidth = f32(kind.number("metres"));
    const Spot lamps = site.things.at("startlights").front().spot;
    const f32 left = f32(site.barrier(Side::Left, lamps.station)) - 0.2f,
              right = Circuit::pitWallFront + 0.1f;
    const Builder frame = site.alongRoad(lamps);
    Dice dice(161);
    kit.Assemble(kind, "post", frame.moved({left}, pi), dice, 0);
    kit.Assemble(kind, "post", frame.moved({right}), dice, 0);
    const int pairs = int(std::round((right - left) / bayWidth / 2)), bays = std::max(1, 2 * pairs);
    const f32 width = (right - left) / f32(bays);
    for (int bay = 0; bay < bays; bay++)
        kit.Assemble(kind, "bay",
                     frame.moved({left + (f32(bay) + 0.5f) * width}).stretched(width / bayWidth, 1), dice,
                     bay);
    if (kind.has("middle"))
        kit.Assemble(kind, "middle",
                     frame.moved({(left + right) / 2}).stretched(pairs > 0 ? width / bayWidth : 1, 1), dice,
                     0);
}

void footbridge(Site& site, const Builder&, Spot spot) {
    constexpr f32 height = 3, depth = 2.6f, towerWidth = 4;
    const Builder frame = site.alongRoad(spot);
    const f32 left = f32(site.barrier(Side::Left, spot.station)) - 1.5f,
              right = f32(site.barrier(Side::Right, spot.station)) + 1.5f;
    const Patch sponsor = site.signs.banner(int(spot.station));
    bannerGirder(frame, left, right, height, depth, sponsor, sponsor);
    for (const f32 x : {left - towerWidth / 2, right + towerWidth / 2}) {
        const Builder stairs = frame.moved({x});
        constexpr f32 half = towerWidth / 2, top = headroom + height + 0.4f;
        stairs.walls(Material::Sheeting, {-half, -1, -half}, {half, top, half});
        stairs.tinted(girderBlue).lathe(Material::Paint, 4, {{half * 1.7f, top}, {0, top + 1.3f}});
        for (const f32 turn : {0.0f, pi})
            stairs.moved({}, turn).wall(Material::Glazing, {-0.9f, 2, -half - 0.1f}, {0.9f, 2, -half - 0.1f},
                                        6.8f, Patch{0, 0, 0.25f, 2});
        site.claim(stairs.toWorld({}), 9);
    }
}

void stoneBridge(Site& site, const Builder&, Spot spot) {
    const Builder frame = site.alongRoad(spot);
    Dice dice(130);
    for (const f32 turn : {0.0f, pi}) {
        bridgeFace(site, frame.moved({}, turn));
        embankment(site, frame.moved({}, turn), dice);
    }
    const auto deck = [&](Material material, f32 half, f32 height) {
        frame.quad(material, {v4f{-wingEnd, height, -half},
                              {wingEnd, height, -half},
                              {-wingEnd, height, half},
                              {wingEnd, height, half}});
    };
    deck(Material::Meadow, bridgeHalfDepth, deckHeight + 0.05f);
    deck(Material::Gravel, 2.5f, deckHeight + 0.2f);
    site.claim(frame, {-rampEnd, 0, -bridgeHalfDepth - 8}, {rampEnd, 0, bridgeHalfDepth + 8});
}

}  // namespace corvanta::samplegen::park::build
