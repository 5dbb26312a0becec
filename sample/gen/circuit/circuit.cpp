#include "sample/gen/circuit/circuit.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <stdexcept>

#include "core/maths/easing.h"

namespace corvanta::samplegen {
namespace {

// From the road's edge outwards.
constexpr f64 kerbWidth = 1, kerbHeight = 0.05;

constexpr f64 pitLaneEdge = 22;  // on the far side, to the right of the centre line
constexpr f64 pitLaneWidth = 8;
constexpr f64 leastIsland = 2;    // of grass between road and lane
constexpr f64 leastShoulder = 3;  // from the lane to a wall
constexpr f64 pitsMerge = 18;

std::vector<Bend> bendsOf(const Table& table) {
    std::vector<Bend> bends;
    for (const Row& row : table) {
        const f64 turn = row.number("turn") * std::numbers::pi / 180, radius = row.number("radius");
        const f64 usualRamp = std::min(2.8 * std::sqrt(radius), 0.7 * radius * std::abs(turn));
        bends.push_back({
            .name = row["name"],
            .turn = turn,
            .radius = radius,
            .ramp = row.has("ramp") ? row.number("ramp") : usualRamp,
            .straight = row["straight"] == "*" ? CentreLine::computed : row.number("straight"),
        });
    }
    if (bends.empty())
        throw std::runtime_error("a circuit needs a table of bends");
    return bends;
}

}  // namespace

Circuit::Circuit(const std::string& itsFolder)
    : folder(itsFolder),
      tables(readTables(folder + "/circuit.txt")),
      centreLine(bendsOf(table("bends"))),
      worked(table("figures"), centreLine) {
    centreLine.moveTo(worked.start);
    centreLine.countFrom(worked.stationZero);
    for (size_t i = 0; i < centreLine.bends().size(); i++)
        gravelBends.push_back(endsInGravel(i));

    for (const Row& row : table("heights")) {
        if (row.number("station") >= centreLine.length())
            row.fail("the lap ends at " + std::to_string(int(centreLine.length())) + " m");
        heights.push_back({row.number("station"), row.number("height")});
    }
    if (heights.empty())
        heights.push_back({0, 0});
    joinHeights();

    constexpr f64 anywhere = 99;
    for (const Row& row : table("tunnels"))
        shades.push_back({row.number("from"), row.number("to"), -anywhere, anywhere, 90});
    for (const Row& row : table("shade"))
        shades.push_back({row.number("from"), row.number("to"), row.number("left"), row.number("right"),
                          u8(row.integer("light"))});
    shades.push_back({108, 258, garagesFront, anywhere, 170});
}

// Gravel is where cars arrive fast enough to need it, unless the table says otherwise.
bool Circuit::endsInGravel(size_t number) const {
    const std::vector<Bend>& bends = centreLine.bends();
    const Row& row = table("bends")[number];
    if (row.has("run-off"))
        return row["run-off"] == "gravel";
    return !worked.isStreet && bends[number].radius < 130 && straightBefore(number) >= 100;
}

bool Circuit::needsBrakes(size_t number) const {
    const f64 radius = centreLine.bends()[number].radius, straight = straightBefore(number);
    return (radius < 70 && straight >= 100) || (radius < 130 && straight >= 400);
}

f64 Circuit::straightBefore(size_t number) const {
    const std::vector<Bend>& bends = centreLine.bends();
    return bends[(number + bends.size() - 1) % bends.size()].straight;
}

// A cubic curve through the marks without a jump in slope or curvature. The equations for the bows are solved
// in rounds, each of which leaves less than half of the error.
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
    constexpr f64 change = 60;
    const f64 share = std::min(1.0, distanceTo(worked.startWidthFrom, worked.startWidthTo, station) / change);
    return std::lerp(worked.startWidth, worked.roadWidth, share);
}

u8 Circuit::shade(f64 station, f64 offset) const {
    for (const Shade& area : shades)
        if (distanceTo(area.from, area.to, station) == 0 && offset > area.left && offset < area.right)
            return area.light;
    return 255;
}

// Kerbs lie where cars cut a bend and where they are carried out of it.
Surface Circuit::kerbOrVerge(Side side, f64 station) const {
    for (const Bend& bend : centreLine.bends()) {
        const f64 third = (bend.exit - bend.entry) / 3;
        const f64 distance = bend.isRight() == (side == Right)
                                 ? distanceTo(bend.entry + third, bend.exit - third, station)
                                 : distanceTo(bend.exit, bend.exit + 50, station);
        if (distance == 0)
            return Kerb;
    }
    return verge();
}

f64 Circuit::runOffWidth(Side side, f64 station) const {
    f64 width = worked.narrowRunOff;
    for (size_t i = 0; const Bend& bend : centreLine.bends()) {
        const f64 entry = bend.entry - (gravelBends[i++] ? worked.brakingZone : 0);
        if (bend.isRight() != (side == Right))
            width = std::max(width, worked.wideRunOff - distanceTo(entry, bend.exit, station) / 4);
    }
    return width;
}

Surface Circuit::runOffSurface(Side side, f64 station) const {
    for (size_t i = 0; const Bend& bend : centreLine.bends())
        if (gravelBends[i++] && bend.isRight() != (side == Right) &&
            distanceTo(bend.entry - worked.brakingZone, bend.exit, station) == 0)
            return Gravel;
    return verge();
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
    return 1 - smoothStep(distanceTo(worked.pitLaneFrom, worked.pitLaneTo, station) / worked.pitLaneMerge);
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
    const f64 edge = roadWidth(station) / 2, kerbEnd = edge + kerbWidth,
              vergeEnd = kerbEnd + worked.vergeWidth;
    const auto addRoad = [&](int strips) {
        for (int i = 0; i < strips; i++)
            add(edge * (2.0 * i / strips - 1), Tarmac);
    };
    const Surface leftKerb = kerbOrVerge(Left, station), rightKerb = kerbOrVerge(Right, station);
    const f64 leftBack = leftKerb == Kerb ? kerbHeight : 0, rightBack = rightKerb == Kerb ? kerbHeight : 0;

    add(-std::min(vergeEnd + runOffWidth(Left, station), insideLimit(Left, station)),
        runOffSurface(Left, station));
    add(-vergeEnd, verge());
    add(-kerbEnd, leftKerb, leftBack);

    const f64 laneEnd = pitLaneEnd(station);
    const f64 rightRunOff = runOffWidth(Right, station), rightLimit = insideLimit(Right, station);
    if (laneEnd == kerbEnd) {
        addRoad(8);
        add(edge, rightKerb);
        add(kerbEnd, verge(), rightBack);
        add(vergeEnd, runOffSurface(Right, station));
        add(std::min(vergeEnd + rightRunOff, rightLimit), NoGround);
        return section;
    }

    // Between road and lane there is only tarmac until they are well apart.
    const f64 lane = std::max(edge, laneEnd - pitLaneWidth);
    const f64 toPits = distanceTo(worked.pitsFrom, worked.pitsTo, station),
              mix = std::max(0.0, 1 - toPits / pitsMerge);
    const bool pits = toPits == 0, areApart = lane - edge > leastIsland;
    const auto addBetween = [&](f64 offset, Surface surface, f64 height = 0) {
        add(std::min(offset, lane), areApart ? surface : Tarmac, height);
    };
    addRoad(5);
    addBetween(edge, rightKerb);
    addBetween(std::lerp(kerbEnd, pitWallFront, mix), pits ? NoGround : verge(), rightBack);
    addBetween(std::lerp(vergeEnd, pitWallBack, mix), pits ? Tarmac : verge());
    add(lane, Tarmac);
    add(laneEnd, pits ? Tarmac : verge());
    const f64 shoulderEnd = laneEnd + std::max(worked.vergeWidth, worked.isStreet ? leastShoulder : 0);
    add(std::lerp(shoulderEnd, garagesFront, mix), pits ? Tarmac : runOffSurface(Right, station));
    add(std::min(std::lerp(shoulderEnd + rightRunOff, garagesBack, mix), rightLimit), NoGround);
    return section;
}

}  // namespace corvanta::samplegen
