#include "sample/gen/scenery/water.h"

#include <algorithm>
#include <cmath>

#include "sample/gen/common/shaping.h"
#include "sample/gen/image/noise.h"

namespace corvanta::samplegen::park {

Water::Water(const Circuit& on, const Table& seaTable, const Table& lakeTable) : circuit(on) {
    for (const Row& row : seaTable)
        seas.push_back({row.number("from"), row.number("to"), row["side"] == "left" ? -1.0 : 1.0,
                        row.number("shore"), f32(row.number("level")), row.has("quay")});
    for (const Row& row : lakeTable) {
        const Spot spot{row.number("station"), row.number("offset")};
        const f64 turn = row.has("turn") ? row.number("turn") * pi / 180 : 0;
        const f64 heading = circuit.line().at(spot.station).heading + turn;
        const f32 below = row.has("below") ? f32(row.number("below")) : 1.5f,
                  length = f32(row.number("length")) / 2, width = f32(row.number("width")) / 2;
        lakes.push_back({spot.on(circuit),
                         {f32(std::sin(heading)), 0, f32(std::cos(heading))},
                         length,
                         width,
                         lowestRoadNear(spot.on(circuit), std::max(length, width)) - below});
    }
}

// No lake may stand higher than the road beside it.
f32 Water::lowestRoadNear(v4f place, f32 reach) const {
    constexpr f32 margin = 60;
    f32 lowest = place.y;
    for (f64 station = 0; station < circuit.line().length(); station += 10)
        if (const v4f road = Spot{station, 0}.on(circuit); lengthXZ(road - place) < reach + margin)
            lowest = std::min(lowest, road.y);
    return lowest;
}

// A natural shore has bays. Where the sea ends along the road, the coast turns away.
f64 Water::shoreOf(const Sea& sea, f64 station) const {
    const f64 beyond = circuit.distanceTo(sea.from, sea.to, station), lap = circuit.line().length();
    const f32 bays = sea.isQuay ? 0 : noise(f32(station / lap), 0.5f, 24, 2, 170) - 0.5f;
    return sea.shore + 30 * bays + beyond * beyond / 70;
}

Water::Shore Water::at(v4f place, Spot nearest) const {
    Shore shore;
    const auto consider = [&](f32 out, f32 level, Shore::Kind kind) {
        if (out > shore.out)
            shore = {out, level, kind};
    };
    for (const Sea& sea : seas)
        if (nearest.offset * sea.side > 0)
            consider(f32(std::abs(nearest.offset) - shoreOf(sea, nearest.station)), sea.level,
                     sea.isQuay ? Shore::Quay : Shore::Beach);
    for (const Lake& lake : lakes) {
        const v4f way = place - lake.centre;
        const f32 along = dotXZ(way, lake.along) / lake.length,
                  across = (way.x * lake.along.z - way.z * lake.along.x) / lake.width;
        const f32 bays = 0.3f * (noise(place.x / 800, place.z / 800, 12, 2, 171) - 0.5f);
        consider((1 + bays - std::hypot(along, across)) * std::min(lake.length, lake.width), lake.level,
                 Shore::Bank);
    }
    return shore;
}

f32 Water::bed(const Shore& shore, f32 land) const {
    constexpr f32 slope = 0.07f, beach = 70, deepest = 4, hinterland = 250;
    if (shore.out < -hinterland)
        return land;
    if (shore.kind == Shore::Quay)
        return shore.out > 0 ? shore.level - deepest : std::max(land, shore.level + 1);
    if (shore.out < -beach)
        return std::max(land, shore.level + 0.6f);
    const f32 strand = shore.level - std::min(shore.out * slope, deepest);
    return std::lerp(strand, std::max(land, strand), smoothStep(-12, -beach, shore.out));
}

}  // namespace corvanta::samplegen::park
