#include "sample/gen/circuit/circuit.h"

#include <algorithm>
#include <cmath>
#include <numbers>

#include "core/maths/easing.h"

namespace corvanta::samplegen {
namespace {

constexpr f64 stationZero = 170;  // metres behind the last bend

// From the road's edge outwards.
constexpr f64 kerbWidth = 1, kerbHeight = 0.05, vergeWidth = 2.5;
constexpr f64 narrowRunOff = 6, wideRunOff = 19;
constexpr f64 brakingZone = 80;  // before a bend with gravel, where cars also leave the road

// The pit lane runs beside the road between these stations and takes some way to get there and back.
constexpr f64 pitLaneFrom = 4480, pitLaneTo = 480, pitLaneMerge = 150;
constexpr f64 pitLaneEdge = 22;  // on the far side, to the right of the centre line
constexpr f64 pitLaneWidth = 8;
constexpr f64 leastIsland = 2;  // of grass between road and lane

// Here the pit wall stands between them, with the signal stand behind it, and the garages on the far side.
constexpr f64 pitsFrom = 4640, pitsTo = 480, pitsMerge = 18;

std::vector<Bend> bendsOf(const Table& table) {
    std::vector<Bend> bends;
    for (const Row& row : table)
        bends.push_back({
            .name = row["name"],
            .turn = row.number("turn") * std::numbers::pi / 180,
            .radius = row.number("radius"),
            .ramp = row.number("ramp"),
            .straight = row["straight"] == "*" ? CentreLine::computed : row.number("straight"),
            .gravel = row["run-off"] == "gravel",
            .speed = row.number("speed"),
            .picture = row.integer("picture"),
        });
    return bends;
}

}  // namespace

Circuit::Circuit(const std::string& file) : Circuit(readTables(file)) {}

Circuit::Circuit(std::map<std::string, Table> tables) : centreLine(bendsOf(tables["bends"]), stationZero) {
    for (const Row& row : tables["heights"])
        heights.push_back({row.number("station"), row.number("height")});
    joinHeights();
    for (const Row& row : tables["shade"])
        shades.push_back({row.number("from"), row.number("to"), row.number("left"), row.number("right"),
                          u8(row.integer("light"))});
}

// A cubic curve through the marks without a jump in slope or bow. The equations for the bows are solved by
// going round: each round leaves less than half of the error.
void Circuit::joinHeights() {
    const int count = int(heights.size());
    for (int round = 0; round < 60; round++) {
        for (int i = 0; i < count; i++) {
            HeightMark& mark = heights[i];
            const HeightMark &before = heights[(i + count - 1) % count], &after = heights[(i + 1) % count];
            const f64 back = distanceAlong(before.station, mark.station);
            const f64 on = distanceAlong(mark.station, after.station);
            const f64 bend = (after.height - mark.height) / on - (mark.height - before.height) / back;
            mark.bow = (6 * bend - back * before.bow - on * after.bow) / (2 * (back + on));
        }
    }
}

f64 Circuit::height(f64 station) const {
    const int count = int(heights.size());
    int next = 0;
    while (next < count && heights[next].station <= distanceAlong(0, station))
        next++;
    const HeightMark &from = heights[(next + count - 1) % count], &to = heights[next % count];
    const f64 length = distanceAlong(from.station, to.station);
    const f64 b = distanceAlong(from.station, station) / length, a = 1 - b;
    return a * from.height + b * to.height +
           ((a * a * a - a) * from.bow + (b * b * b - b) * to.bow) * length * length / 6;
}

f64 Circuit::distanceAlong(f64 from, f64 to) const {
    const f64 distance = std::fmod(to - from, centreLine.length());
    return distance < 0 ? distance + centreLine.length() : distance;
}

f64 Circuit::distanceTo(f64 from, f64 to, f64 station) const {
    const f64 beyond = distanceAlong(to, station), before = distanceAlong(station, from);
    return distanceAlong(from, station) <= distanceAlong(from, to) ? 0 : std::min(beyond, before);
}

f64 Circuit::roadWidth(f64 station) const {
    return 16 - 2 * std::min(1.0, distanceTo(4680, 780, station) / 60);
}

u8 Circuit::shade(f64 station, f64 offset) const {
    for (const Shade& area : shades)
        if (distanceTo(area.from, area.to, station) == 0 && offset > area.left && offset < area.right)
            return area.light;
    return 255;
}

// Kerbs lie where cars cut a bend and where they are carried out of it.
Surface Circuit::kerbOrGrass(Side side, f64 station) const {
    for (const Bend& bend : centreLine.bends()) {
        const f64 third = (bend.exit - bend.entry) / 3;
        const f64 distance = bend.isRight() == (side == Right)
                                 ? distanceTo(bend.entry + third, bend.exit - third, station)
                                 : distanceTo(bend.exit, bend.exit + 50, station);
        if (distance == 0)
            return Kerb;
    }
    return Grass;
}

f64 Circuit::runOffWidth(Side side, f64 station) const {
    f64 width = narrowRunOff;
    for (const Bend& bend : centreLine.bends())
        if (bend.isRight() != (side == Right)) {
            const f64 entry = bend.entry - (bend.gravel ? brakingZone : 0);
            width = std::max(width, wideRunOff - distanceTo(entry, bend.exit, station) / 4);
        }
    return width;
}

Surface Circuit::runOffSurface(Side side, f64 station) const {
    for (const Bend& bend : centreLine.bends())
        if (bend.gravel && bend.isRight() != (side == Right) &&
            distanceTo(bend.entry - brakingZone, bend.exit, station) == 0)
            return Gravel;
    return Grass;
}

// On the inside of a bend the ground ends well before the bend's centre.
f64 Circuit::insideLimit(Side side, f64 station) const {
    f64 limit = 1000;
    for (const Bend& bend : centreLine.bends())
        if (bend.isRight() == (side == Right))
            limit = std::min(limit, 0.6 * bend.radius + distanceTo(bend.entry, bend.exit, station) / 2);
    return limit;
}

f64 Circuit::wayToPitLane(f64 station) const {
    return 1 - smoothStep(distanceTo(pitLaneFrom, pitLaneTo, station) / pitLaneMerge);
}

// The lane's right edge. It comes off the road's edge and returns to it.
f64 Circuit::pitLaneEnd(f64 station) const {
    return std::lerp(roadWidth(station) / 2 + kerbWidth, pitLaneEdge, wayToPitLane(station));
}

f64 Circuit::pitLane(f64 station) const { return pitLaneEnd(station) - pitLaneWidth / 2; }

CrossSection Circuit::section(f64 station) const {
    CrossSection section;
    CrossSection::Point* next = section.points;
    const auto add = [&next](f64 offset, Surface surface, f64 height = 0) {
        *next++ = {offset, height, surface};
    };
    const f64 edge = roadWidth(station) / 2, kerbEnd = edge + kerbWidth, vergeEnd = kerbEnd + vergeWidth;
    const auto addRoad = [&](int strips) {
        for (int i = 0; i < strips; i++)
            add(edge * (2.0 * i / strips - 1), Tarmac);
    };
    const Surface leftKerb = kerbOrGrass(Left, station), rightKerb = kerbOrGrass(Right, station);
    const f64 leftBack = leftKerb == Kerb ? kerbHeight : 0, rightBack = rightKerb == Kerb ? kerbHeight : 0;

    add(-std::min(vergeEnd + runOffWidth(Left, station), insideLimit(Left, station)),
        runOffSurface(Left, station));
    add(-vergeEnd, Grass);
    add(-kerbEnd, leftKerb, leftBack);

    const f64 laneEnd = pitLaneEnd(station);
    const f64 rightRunOff = runOffWidth(Right, station), rightLimit = insideLimit(Right, station);
    if (laneEnd == kerbEnd) {
        addRoad(8);
        add(edge, rightKerb);
        add(kerbEnd, Grass, rightBack);
        add(vergeEnd, runOffSurface(Right, station));
        add(std::min(vergeEnd + rightRunOff, rightLimit), NoGround);
        return section;
    }

    // Between road and lane there is only tarmac until they are well apart.
    const f64 lane = std::max(edge, laneEnd - pitLaneWidth);
    const f64 toPits = distanceTo(pitsFrom, pitsTo, station), mix = std::max(0.0, 1 - toPits / pitsMerge);
    const bool pits = toPits == 0, areApart = lane - edge > leastIsland;
    const auto addBetween = [&](f64 offset, Surface surface, f64 height = 0) {
        add(std::min(offset, lane), areApart ? surface : Tarmac, height);
    };
    addRoad(5);
    addBetween(edge, rightKerb);
    addBetween(std::lerp(kerbEnd, pitWallFront, mix), pits ? NoGround : Grass, rightBack);
    addBetween(std::lerp(vergeEnd, pitWallBack, mix), pits ? Tarmac : Grass);
    add(lane, Tarmac);
    add(laneEnd, pits ? Tarmac : Grass);
    add(std::lerp(laneEnd + vergeWidth, garagesFront, mix), pits ? Tarmac : runOffSurface(Right, station));
    add(std::min(std::lerp(laneEnd + vergeWidth + rightRunOff, garagesBack, mix), rightLimit), NoGround);
    return section;
}

}  // namespace corvanta::samplegen
