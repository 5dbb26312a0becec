#include "sample/gen/scenery/paint/far_land.h"

#include <algorithm>
#include <cmath>

#include "sample/gen/common/shaping.h"
#include "sample/gen/image/noise.h"

namespace corvanta::samplegen::park {
namespace {

using Hit = Relief::Hit;

// Treetops: how high they stand at a place, from 0 between them to 1.
f32 treetops(FarPlace place, f32 width, u32 seed, f32 point) {
    const f32 around = std::round(360 / width), x = place.round * around, y = place.out / width;
    f32 highest = 0;
    for (int i = 0; i < 9; i++) {
        const f32 column = std::floor(x) + f32(i % 3 - 1), row = std::floor(y) + f32(i / 3 - 1);
        const f32 wrapped = std::fmod(column + around, around);
        const f32 dx = x - column - lotOf(wrapped, row, seed), dy = y - row - lotOf(wrapped, row, seed + 1);
        const f32 grown = 0.4f + 0.6f * lotOf(wrapped, row, seed + 2);
        highest =
            std::max(highest, grown * (1 - std::pow(std::hypot(dx, dy) / (0.5f + 0.5f * grown), point)));
    }
    return highest;
}

// A height between the range's `low` and `high`, which summits reach without being cut off.
f32 between(const FarRange& range, f32 share) {
    constexpr f32 bent = 0.75f, room = 0.28f;
    if (share > bent)
        share = bent + room * (1 - std::exp((bent - share) / room));
    return std::lerp(range.low, range.high, share);
}

f32 hillsHeight(const FarRange& range, FarPlace place) {
    const f32 width = 16 + 2.4f * range.high;
    const f32 roll = 0.5f + 0.62f * swells(place, width, 3, range.seed);
    return between(range, roll) * smoothStep(0, 3 * range.high + 5, place.out);
}

// Hills that water has worn.
f32 moorsHeight(const FarRange& range, FarPlace place) {
    const f32 worn = crests(place, 1.2f * range.high + 4, 4, range.seed + 4) - 0.6f;
    return hillsHeight(range, place) + 0.3f * range.high * worn * smoothStep(0, 2 * range.high, place.out);
}

f32 woodedHeight(const FarRange& range, FarPlace place, f32 width, f32 height, f32 point) {
    return hillsHeight(range, place) + height * (treetops(place, width, range.seed + 5, point) - 0.4f);
}
f32 forestHeight(const FarRange& range, FarPlace place) {
    return woodedHeight(range, place, 0.9f, 0.55f, 1.8f);
}
f32 firsHeight(const FarRange& range, FarPlace place) { return woodedHeight(range, place, 0.5f, 0.7f, 1); }

f32 mountainsHeight(const FarRange& range, FarPlace place) {
    const f32 bend = 0.01f * swells(place, 18, 2, range.seed + 30);
    const f32 rock = crests({place.round + bend, place.out}, range.high + 6, 7, range.seed);
    const f32 massif = 0.78f + 0.5f * swells(place, 50, 2, range.seed + 9);
    return between(range, massif * (1.6f * rock - 0.3f)) * smoothStep(0, 1.7f * range.high, place.out);
}

// One mountain, with four ridges that meet on its top.
f32 hornHeight(const FarRange& range, FarPlace place) {
    const f32 middle = (range.from + range.to) / 2, width = 180 * (range.to - range.from);
    const f32 x = 360 * std::remainder(place.round - middle, 1.0f), y = place.out - 1.1f * width;
    const f32 away = std::hypot(x, 0.8f * y) / width, angle = std::atan2(0.8f * y, x + 0.16f * range.high);
    const f32 ribs = crests(place, 0.7f * range.high, 6, range.seed);
    const f32 flank = std::pow(away, 0.86f) * (1.02f + 0.24f * std::abs(std::sin(2 * angle + 0.5f)));
    return range.high * (1.02f - flank + 0.5f * (ribs - 0.45f) * smoothStep(0, 0.4f, away));
}

f32 foothills(const FarRange& range, FarPlace place) {
    return range.high * (0.05f + 0.2f * crests(place, 0.5f * range.high, 5, range.seed + 3)) *
           smoothStep(0, 0.8f * range.high, place.out);
}

// A crater on slopes that rain has cut into ribs; its middle is a share of the way round.
f32 coneHeight(const FarRange& range, FarPlace place, f32 middle, f32 size) {
    const f32 x = 360 * std::remainder(place.round - middle, 1.0f), y = place.out - 1.7f * range.high;
    const f32 away = std::hypot(x, y) / (1.25f * range.high * size), angle = std::atan2(y, x) / (2 * pi);
    const f32 bend = 0.03f * swell(place, 9, range.seed);
    const f32 gullies = crests({angle + bend, 9 * away}, 24, 4, range.seed + 10 + u32(64 * middle));
    const f32 slope = std::min(1.25f * std::exp(-1.7f * away), 1 - 0.3f * smoothStep(0.13f, 0, away));
    const f32 rough = crests(place, 0.5f * range.high, 5, range.seed + 3);
    return range.high * size *
           (slope + (0.26f * (gullies - 0.8f) + 0.16f * (rough - 0.5f)) * smoothStep(0.05f, 0.5f, away));
}

f32 volcanoHeight(const FarRange& range, FarPlace place) {
    return coneHeight(range, place, (range.from + range.to) / 2, 1);
}

f32 volcanoesHeight(const FarRange& range, FarPlace place) {
    constexpr int cones = 6;
    f32 height = foothills(range, place);
    for (int cone = 0; cone < cones; cone++) {
        const f32 middle = (f32(cone) + 0.6f * lotOf(f32(cone), 0, range.seed)) / cones;
        height =
            std::max(height, coneHeight(range, place, middle, 0.5f + 0.5f * lotOf(f32(cone), 3, range.seed)));
    }
    return height;
}

// Tables in tiers: below each wall lies a ledge of its rubble. Gullies part them into buttes.
f32 mesasHeight(const FarRange& range, FarPlace place) {
    const f32 cracks = 0.05f * std::abs(swells(place, 3.4f, 3, range.seed + 3)),
              gullies = 0.2f * smoothStep(0.22f, 0, std::abs(swells(place, 13, 2, range.seed + 5)));
    const f32 rock = 0.9f * swells(place, 30, 2, range.seed) - 0.1f - cracks - gullies;
    const f32 rubble = smoothStep(-0.34f, 0.02f, rock + 0.04f * swells(place, 3, 3, range.seed + 8));
    f32 height = 0.34f * rubble * rubble;
    constexpr struct {
        f32 edge, ledge, wall;
    } tiers[] = {{0, 0.06f, 0.22f}, {0.08f, 0.06f, 0.17f}, {0.2f, 0.03f, 0.1f}};
    for (const auto& [edge, ledge, wall] : tiers)
        height += wall * smoothStep(edge, edge + 0.02f, rock) +
                  ledge * smoothStep(edge + 0.02f, edge + 0.12f, rock);
    return range.high * height * smoothStep(0, 6, place.out) + 0.1f * swell(place, 6, range.seed + 7);
}

f32 dunesHeight(const FarRange& range, FarPlace place) {
    const f32 sand = crests({place.round, 0.6f * place.out}, 4 * range.high + 5, 2, range.seed);
    return between(range, 1.25f * sand - 0.15f) * smoothStep(0, 3 * range.high, place.out);
}

f32 terracesHeight(const FarRange& range, FarPlace place) {
    constexpr f32 step = 0.5f;
    const f32 hill = hillsHeight(range, place) / step, floor = std::floor(hill);
    return step * (floor + smoothStep(0.55f, 0.95f, hill - floor));
}

// Fields between hedges, and woods.
Colour farmland(const FarRange& range, const Hit& hit) {
    constexpr f32 around = 110;
    const f32 bend = swells(hit.place, 16, 3, range.seed + 11);
    const f32 strip = hit.place.out / 2.6f + 0.9f * bend, row = std::floor(strip);
    const f32 along = hit.place.round * around + 7 * lotOf(row, 0, range.seed) + 0.7f * bend,
              column = std::floor(along);
    const f32 kind = lotOf(std::fmod(column, around), row, range.seed + 12);
    const bool isJoined = kind > 0.5f;  // with the next one
    const f32 edge = std::min({strip - row, row + 1 - strip, isJoined ? 1 : along - column});
    const f32 crowns = treetops(hit.place, 0.8f, range.seed + 14, 1.6f);
    const f32 wood = smoothStep(0.2f, 0.24f, swells(hit.place, 8, 4, range.seed + 13) + 0.1f * crowns);
    const f32 hedge = smoothStep(0.16f, 0.06f, edge) * smoothStep(0.3f, 0.5f, crowns);
    return mix(ramp(range.colours, 0.25f + 0.85f * kind), shade(range.colours[0], 0.5f + 0.45f * crowns),
               std::max(wood, hedge));
}

// Heather, grass and stone, as the ground gives them room.
Colour moorland(const FarRange& range, const Hit& hit) {
    const f32 growth = 0.5f + 0.75f * swells(hit.place, 8, 4, range.seed + 11);
    const f32 gully = smoothStep(0.08f, 0, std::abs(swells(hit.place, 11, 2, range.seed + 12)));
    return shade(ramp(range.colours, growth), 1 - 0.25f * gully);
}

// Woods below, and ashes, the first colour, towards the top.
Colour volcanoColour(const FarRange& range, const Hit& hit) {
    const f32 up = hit.height / range.high + 0.2f * swells(hit.place, 6, 4, range.seed + 13);
    const f32 crowns = treetops(hit.place, 0.9f, range.seed + 14, 1.6f);
    const std::span woods = std::span(range.colours).subspan(1);
    return mix(
        shade(ramp(woods, 0.5f + 0.6f * swells(hit.place, 9, 4, range.seed + 11)), 0.75f + 0.4f * crowns),
        shade(range.colours[0], 1 + 0.3f * swells(hit.place, 3, 3, range.seed + 12)),
        smoothStep(0.42f, 0.68f, up));
}

Colour treesColour(const FarRange& range, const Hit& hit) {
    const f32 stand = 0.45f + 0.5f * swells(hit.place, 5, 3, range.seed + 11),
              tree = 0.35f *
                     (lotOf(std::floor(hit.place.round * 480), std::floor(hit.place.out), range.seed) - 0.5f);
    return ramp(range.colours, stand + tree);
}

Colour rock(std::span<const Colour> colours, u32 seed, const Hit& hit) {
    const f32 grain = swells(hit.place, 2.5f, 4, seed + 11),
              layers = swell({hit.place.round, 4 * hit.height + 6 * hit.place.round}, 3, seed + 12);
    return ramp(colours, 0.45f + 0.35f * grain + 0.2f * layers);
}

Colour rockColour(const FarRange& range, const Hit& hit) { return rock(range.colours, range.seed, hit); }

// The last colour is snow: it lies above a ragged line, and not on walls.
Colour snowyColour(const FarRange& range, const Hit& hit) {
    const f32 up = hit.height / range.high + 0.16f * swells(hit.place, 6, 4, range.seed + 13);
    const f32 snow = smoothStep(0.34f, 0.44f, up - 0.6f * smoothStep(0.66f, 0.42f, hit.level));
    return mix(rock(std::span(range.colours).first(range.colours.size() - 1), range.seed, hit),
               range.colours.back(), snow);
}

// Beds of rock run level through all of them; rain has stained them only a little.
Colour mesaColour(const FarRange& range, const Hit& hit) {
    const f32 bent = hit.height + 0.3f * swells(hit.place, 9, 3, range.seed + 12);
    // Swells are 0 at the corners of their lattice. Both ways lead past those, or regular lines would show.
    const FarPlace up{0.3f + 1.2f * bent / 360, 2 * bent}, along{hit.place.round, 0.6f + 0.8f * bent};
    const f32 beds = 0.5f + 0.55f * swells(up, 2.4f, 3, range.seed + 11),
              stains = 0.16f * swells(along, 1.2f, 3, range.seed + 13);
    const f32 rubble = smoothStep(0.35f, 0.7f, hit.level);
    return mix(ramp(range.colours, beds + stains), ramp(range.colours, 0.7f + 2 * stains), 0.75f * rubble);
}

// A step's edge is darker than what grows on it.
Colour terraceColour(const FarRange& range, const Hit& hit) {
    return shade(ramp(range.colours, 0.5f + 0.5f * swells(hit.place, 8, 3, range.seed + 11)),
                 0.62f + 0.4f * smoothStep(0.6f, 0.95f, hit.level));
}

Colour sandColour(const FarRange& range, const Hit& hit) {
    return ramp(range.colours, 0.6f + 0.3f * swells(hit.place, 7, 3, range.seed + 11));
}

}  // namespace

f32 FarRange::ShareAt(f32 round) const {
    constexpr f32 ending = 0.05f;
    const f32 length = to - from;
    if (length >= 1)
        return 1;
    const f32 along = std::fmod(round - from + 2, 1.0f), run = std::min(ending, length / 2.5f);
    return along > length ? 0 : smoothStep(0, run, along) * smoothStep(0, run, length - along);
}

const FarLand* FarLand::Named(const std::string& name) {
    constexpr bool alone = true;
    static constexpr FarLand all[] = {
        {"peaks", mountainsHeight, snowyColour, 2.2f, 2, 3},
        {"horn", hornHeight, snowyColour, 1.6f, 2, 3, alone},
        {"sierra", mountainsHeight, rockColour, 2.2f, 2},
        {"volcanoes", volcanoesHeight, volcanoColour, 1.75f, 2, 3},
        {"volcano", volcanoHeight, snowyColour, 1.75f, 2, 3, alone},
        {"mesas", mesasHeight, mesaColour, 0, 46},
        {"hills", hillsHeight, farmland, 3.2f, 6},
        {"moors", moorsHeight, moorland, 3.2f, 6},
        {"terraces", terracesHeight, terraceColour, 3.2f, 6},
        {"forest", forestHeight, treesColour, 3.2f, 6},
        {"firs", firsHeight, treesColour, 3.2f, 6},
        {"dunes", dunesHeight, sandColour, 3.2f, 4},
    };
    const FarLand* const land = std::ranges::find(all, name, &FarLand::name);
    return land == std::end(all) ? nullptr : land;
}

f32 lotOf(f32 column, f32 row, u32 seed) { return noise(column / 64, row / 64, 64, 1, seed); }

Colour inLight(Colour colour, f32 lit) {
    constexpr Colour shaded{0.42f, 0.5f, 0.68f}, sunlit{1.14f, 1.1f, 1.02f};
    return colour * mix(shaded, sunlit, lit);
}

}  // namespace corvanta::samplegen::park
