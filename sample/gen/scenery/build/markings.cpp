// Paint and rubber on the road.

#include <algorithm>
#include <cmath>
#include <functional>

#include "sample/gen/common/shaping.h"
#include "sample/gen/scenery/build/build.h"
#include "sample/gen/scenery/paint/ground.h"

namespace corvanta::samplegen::park::build {
namespace {

constexpr f64 markingLift = 0.03;  // metres, so that the road doesn't show through
constexpr f64 lineWidth = 0.25;
constexpr Colour whitePaint{1, 1, 1}, yellowPaint{1.02f, 0.86f, 0.22f};

using Course = std::function<f64(f64 station)>;

// A strip that follows the road.
struct Ribbon {
    Material material;
    f64 from, to, width;
    Course offset;
    std::function<Colour(f64 station)> tint = [](f64) { return whitePaint; };
    Patch across = {};  // of the texture
};

void lay(Site& site, const Ribbon& ribbon) {
    const f64 repeat = site.scene.look(ribbon.material).size.y;
    const auto corner = [&](f64 station, f32 u) {
        return Corner{
            site.at({station, ribbon.offset(station) + (u - 0.5) * ribbon.width}, markingLift),
            {std::lerp(ribbon.across.left, ribbon.across.right, u), f32((station - ribbon.from) / repeat)},
            ribbon.tint(station)};
    };
    for (f64 near = ribbon.from, far = 0; near < ribbon.to; near = far) {
        far = std::min(ribbon.to, near + (site.circuit.line().curvature(near + 4) == 0 ? 8 : 3));
        site.scene.add(ribbon.material, Lighting::None,
                       {corner(near, 0), corner(near, 1), corner(far, 0), corner(far, 1)});
    }
}

void paintAlong(Site& site, f64 from, f64 to, const Course& offset, Colour colour = whitePaint,
                f64 width = lineWidth) {
    lay(site, {Material::Line, from, to, width / paint::lineShare, offset, [=](f64) { return colour; }});
}

void paintAlong(Site& site, f64 from, f64 to, f64 offset, Colour colour = whitePaint, f64 width = lineWidth) {
    paintAlong(
        site, from, to, [=](f64) { return offset; }, colour, width);
}

void paintAcross(Site& site, f64 station, f64 left, f64 right, f64 width, Colour colour = whitePaint) {
    const auto corner = [&](f32 u, f64 offset) {
        return Corner{site.at({station + (u - 0.5) * width / paint::lineShare, offset}, markingLift),
                      {u, f32(offset / 8)},
                      colour};
    };
    site.scene.add(Material::Line, Lighting::None,
                   {corner(0, left), corner(1, left), corner(0, right), corner(1, right)});
}

// Where the pit lane leaves the road and where it comes back, the road's line is dashed.
void paintEdges(Site& site) {
    constexpr f64 halfLane = 3.8, step = 8, dash = 4;
    const Circuit& circuit = site.circuit;
    const f64 lap = circuit.line().length();
    const Course right = [&](f64 station) { return circuit.roadWidth(station) / 2 - lineWidth; };
    paintAlong(site, 0, lap, [&](f64 station) { return -right(station); });
    for (f64 station = 0; station < lap; station += step) {
        const f64 end = std::min(station + step, lap), middle = station + step / 2;
        const bool hasLane = circuit.wayToPitLane(middle) > 0;
        const bool areApart = circuit.pitLane(middle) - halfLane > right(middle);
        paintAlong(site, station, hasLane && !areApart ? station + dash : end, right);
        if (hasLane)
            paintAlong(site, station, end, [&](f64 here) { return circuit.pitLane(here) + halfLane; });
        if (areApart)
            paintAlong(site, station, end, [&](f64 here) { return circuit.pitLane(here) - halfLane; });
    }
}

void paintGrid(Site& site) {
    constexpr f64 beforeCar = 3.1, halfSlot = 1.35, bracket = 1.6, line = 0.16;
    for (const Thing& slot : site.things.at("grid")) {
        const f64 front = slot.spot.station + beforeCar, middle = slot.spot.offset;
        paintAcross(site, front, middle - halfSlot - line / 2, middle + halfSlot + line / 2, line);
        for (const f64 side : {-halfSlot, halfSlot})
            paintAlong(site, front - bracket, front, middle + side, whitePaint, line);
        paintAcross(site, front - 1.4, middle - 2.3, middle - halfSlot - 0.2, 0.14, yellowPaint);

        const f64 start = slot.spot.station - 4;  // of the rubber that earlier starts have left
        lay(site, {Material::RubberedLine, start, start + 24, 3.4, [=](f64) { return middle; },
                   [=](f64 station) {
                       return grey(1, station == start + 8 ? 0.3f : station == start + 16 ? 0.15f : 0);
                   }});
    }
}

void paintPitBoxes(Site& site) {
    constexpr f64 halfLength = 3.6, halfWidth = 1.7;
    for (const Thing& box : site.things.at("pits")) {
        const auto [station, offset] = box.spot;
        for (const f64 side : {-1.0, 1.0}) {
            paintAlong(site, station - halfLength, station + halfLength, offset + side * halfWidth,
                       yellowPaint);
            paintAcross(site, station + side * halfLength, offset - halfWidth, offset + halfWidth, lineWidth,
                        yellowPaint);
        }
    }
}

void paintTimingLines(Site& site) {
    const CircuitFigures& figures = site.circuit.figures();
    const f64 edge = site.circuit.roadWidth(figures.finish) / 2;
    site.alongRoad({figures.finish, 0})
        .lit(Lighting::None)
        .moved(upwards * markingLift)
        .quad(
            Material::Chequer,
            {v4f{f32(-edge), 0, -1.2f}, {f32(edge), 0, -1.2f}, {f32(-edge), 0, 1.2f}, {f32(edge), 0, 1.2f}});
    for (const f64 station : {figures.limitFrom, figures.limitTo})
        paintAcross(site, station, site.circuit.pitLane(station) - 4, site.circuit.pitLane(station) + 4, 0.5);
}

void repair(Site& site) {
    constexpr int kinds = 4;
    const Point size = site.scene.look(Material::Repairs).size;
    Dice dice(u32(site.circuit.line().length()));  // other places on each circuit
    for (f64 station = 300; station < site.circuit.line().length(); station += dice.between(25, 90)) {
        const f64 offset = dice.around(4.6f);
        lay(site, {.material = Material::Repairs,
                   .from = station,
                   .to = station + size.y,
                   .width = size.x * dice.between(0.6f, 1.1f),
                   .offset = [=](f64) { return offset; },
                   .across = Patch::cell(dice.below(kinds), kinds, 1, 0)});
    }
}

void sealJoints(Site& site) {
    constexpr f64 step = 1, width = 0.12;
    constexpr Colour tar{0.16f, 0.16f, 0.18f};
    for (f64 station = step; station < site.circuit.line().length(); station += step)
        if (haveJoint(site, station - step, station)) {
            const f64 half = site.circuit.roadWidth(station) / 2;
            paintAcross(site, station, -half, half, width, tar);
        }
}

// The line is darkest where tyres work hardest.
void rubberIn(Site& site) {
    const Circuit& circuit = site.circuit;
    const Course line = [&](f64 station) { return site.plan.ideal.offset(station); };
    const auto darkness = [&](f64 station) {
        f32 work = 0;
        for (const Bend& bend : circuit.line().bends())
            work = std::max(work,
                            smoothStep(130, 0, f32(circuit.distanceTo(bend.entry, bend.exit - 20, station))));
        return grey(1, 0.44f + 0.24f * work);
    };
    lay(site, {Material::RubberedLine, 0, circuit.line().length(), 5, line, darkness});

    constexpr f64 slowBend = 50;  // m/s
    const f64 length = site.scene.look(Material::SkidMarks).size.y;
    Dice dice(110);
    for (size_t i = 0; const Bend& bend : circuit.line().bends()) {
        const f64 speed = speedIn(i++, circuit, site.plan.ideal);
        for (int layer = 0; layer < 2 && speed < slowBend; layer++) {
            const f64 from = bend.entry - 45 - 40 * layer, aside = dice.around(0.5f);
            lay(site, {Material::SkidMarks, from, from + length, 4.5,
                       [&](f64 station) { return line(station) * 0.88 + aside; }});
        }
    }
}

}  // namespace

void markings(Site& site) {
    sealJoints(site);
    repair(site);
    rubberIn(site);
    paintEdges(site);
    paintGrid(site);
    paintPitBoxes(site);
    paintTimingLines(site);
}

}  // namespace corvanta::samplegen::park::build
