#include "sample/gen/scenery/land.h"

#include <algorithm>
#include <cmath>

#include "sample/gen/common/shaping.h"
#include "sample/gen/common/side_by_side.h"
#include "sample/gen/image/noise.h"

namespace corvanta::samplegen::park {
namespace {

constexpr v4f latticeMiddle{520, 0, 540, 1};
constexpr v4f alongColumns{0.94f, 0, -0.341175f}, alongRows{0.341175f, 0, 0.94f};
constexpr f32 noiseSide = 4000;   // metres after which the land's noise repeats
constexpr f32 belowRoad = 0.35f;  // metres
constexpr f32 levelWidth = 42;    // metres beside the centre line before hills begin

f32 swell(v4f place, int cells, int octaves, u32 seed) {
    return noise(place.x / noiseSide, place.z / noiseSide, cells, octaves, seed) - 0.5f;
}

v4f bendAt(v4f place) { return v4f{swell(place, 9, 2, 80), 0, swell(place, 9, 2, 90)} * 130; }

struct Circle {
    v4f centre;
    f32 radius, height;
};

std::vector<Circle> circlesOf(const Circuit& circuit, const Table& table) {
    std::vector<Circle> circles;
    for (const Row& row : table)
        circles.push_back({Spot{row.number("station"), row.number("offset")}.on(circuit),
                           f32(row.number("radius")), row.has("height") ? f32(row.number("height")) : 0});
    return circles;
}

struct RoadSample {
    f64 station;
    v4f place, right;
};

// The road's heights, weighted by nearness, and its nearest place.
Land::Node besideRoad(v4f place, const std::vector<RoadSample>& road) {
    f64 heights = 0, weights = 0;
    const RoadSample* nearest = nullptr;
    f32 least = 1e30f;
    for (const RoadSample& sample : road) {
        const v4f way = place - sample.place;
        const f32 squared = dotXZ(way, way);
        const f64 softened = squared + 400, weight = 1 / (softened * softened * softened);
        heights += weight * sample.place.y;
        weights += weight;
        if (squared < least) {
            least = squared;
            nearest = &sample;
        }
    }
    place.y = f32(heights / weights) - belowRoad;
    return {
        place,
        {nearest->station, std::copysign(std::sqrt(least), dotXZ(place - nearest->place, nearest->right))},
        false};
}

void raise(Land::Node& node, const std::vector<Circle>& hills, const std::vector<Circle>& clearings,
           Land::Relief relief) {
    const f32 distance = node.distance();
    f32 rolling =
        (swell(node.place, 10, 3, 70) + 0.14f) * relief.rolling * smoothStep(levelWidth, 260, distance);
    for (const Circle& clearing : clearings) {
        const f32 outside = lengthXZ(node.place - clearing.centre) - clearing.radius;
        rolling *= smoothStep(10, 130, outside);
        node.isCleared |= outside < 0;
    }
    node.place.y += rolling + relief.rim * smoothStep(300, Land::reach, distance);
    for (const Circle& hill : hills) {
        const f32 out = lengthXZ(node.place - hill.centre) / hill.radius;
        node.place.y +=
            hill.height * std::exp(-out * out) * smoothStep(levelWidth - 10, 2 * levelWidth, distance);
    }
}

}  // namespace

Land::Land(const Circuit& circuit, const Table& hillTable, const Table& clearingTable, const Water& water,
           Relief relief)
    : nodes(size_t(columns + 1) * (rows + 1)) {
    std::vector<RoadSample> road;
    for (f64 station = 0; station < circuit.line().length(); station += 8) {
        const v4f place = Spot{station, 0}.on(circuit);
        road.push_back({station, place, Spot{station, 1}.on(circuit) - place});
    }
    const std::vector<Circle> hills = circlesOf(circuit, hillTable),
                              clearings = circlesOf(circuit, clearingTable);
    sideBySide(rows + 1, [&](size_t row) {
        for (int column = 0; column <= columns; column++) {
            Node& node = nodes[indexOf(column, int(row))] = besideRoad(onMap({f32(column), f32(row)}), road);
            raise(node, hills, clearings, relief);
            node.shore = water.at(node.place, node.nearest);
            node.place.y = water.bed(node.shore, node.place.y);
        }
    });
    sinkUnder(circuit);
}

// No cell may rise through the ground between the barriers, or through the strip of grass behind them.
void Land::sinkUnder(const Circuit& circuit) {
    constexpr f64 step = 4, margin = 6;
    for (f64 station = 0; station < circuit.line().length(); station += step) {
        const CrossSection section = circuit.section(station);
        const f64 end = section.points[CrossSection::pointCount - 1].offset + margin;
        for (f64 offset = section.points[0].offset - margin; offset < end; offset += step) {
            const v4f ground = Spot{station, offset}.on(circuit);
            const f32 excess = under(ground).y - (ground.y - belowRoad / 2);
            const auto [column, row] = inLattice(ground);
            for (int corner = 0; corner < 4 && excess > 0; corner++)
                nodes[indexOf(int(column) + corner % 2, int(row) + corner / 2)].place.y -= excess;
        }
    }
}

size_t Land::indexOf(int column, int row) {
    return size_t(std::clamp(row, 0, rows) * (columns + 1) + std::clamp(column, 0, columns));
}

v4f Land::onMap(LatticePlace place) {
    const v4f straight =
        latticeMiddle +
        (alongColumns * (place.column - columns / 2) + alongRows * (place.row - rows / 2)) * cellSide;
    return straight + bendAt(straight);
}

// The bend changes slowly, so that subtracting it again and again comes ever closer.
Land::LatticePlace Land::inLattice(v4f place) {
    v4f straight = place;
    for (int round = 0; round < 6; round++)
        straight = place - bendAt(straight);
    const v4f way = (straight - latticeMiddle) * (1 / cellSide);
    return {dotXZ(way, alongColumns) + columns / 2, dotXZ(way, alongRows) + rows / 2};
}

v4f Land::normal(int column, int row) const {
    const v4f perpendicular = cross(node(column, row + 1).place - node(column, row - 1).place,
                                    node(column + 1, row).place - node(column - 1, row).place);
    return perpendicular * (1 / length(perpendicular));
}

// Interpolates in the two triangles that a cell is drawn as.
v4f Land::at(f32 column, f32 row) const {
    const int left = int(column), low = int(row);
    const f32 u = column - f32(left), v = row - f32(low);
    const v4f right = node(left + 1, low).place, above = node(left, low + 1).place;
    if (u + v <= 1)
        return node(left, low).place * (1 - u - v) + right * u + above * v;
    return node(left + 1, low + 1).place * (u + v - 1) + right * (1 - v) + above * (1 - u);
}

v4f Land::under(v4f place) const {
    const auto [column, row] = inLattice(place);
    return {place.x, at(column, row).y, place.z, 1};
}

const Land::Node& Land::nodeNear(v4f place) const {
    const auto [column, row] = inLattice(place);
    return node(int(std::lround(column)), int(std::lround(row)));
}

}  // namespace corvanta::samplegen::park
