#include "sample/gen/circuit/centre_line.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace corvanta::samplegen {

Place Place::beside(f64 toTheRight) const {
    return {x + toTheRight * std::cos(heading), z - toTheRight * std::sin(heading), heading};
}

// Gauss's rule with three points, every few metres: exact to far below a millimetre.
Place CentreLine::Piece::at(f64 distance) const {
    constexpr f64 spread = 0.7745966692414834, weights[] = {5.0 / 18, 8.0 / 18, 5.0 / 18};
    const auto headingAt = [this](f64 s) { return start.heading + (curvature + growth * s / 2) * s; };

    Place place = start;
    const bool isStraight = curvature == 0 && growth == 0;
    const int steps = isStraight ? 1 : std::max(1, int(std::ceil(distance / 2)));
    const f64 step = distance / steps;
    for (int i = 0; i < steps; i++) {
        for (int point = 0; point < 3; point++) {
            const f64 heading = headingAt(step * (i + 0.5 + (point - 1) * spread / 2));
            place.x += step * weights[point] * std::sin(heading);
            place.z += step * weights[point] * std::cos(heading);
        }
    }
    place.heading = headingAt(distance);
    return place;
}

CentreLine::CentreLine(std::vector<Bend> bends) : chain(std::move(bends)) {
    for (const Bend& bend : chain)
        turn += bend.turn;
    std::vector<Bend*> open;
    for (Bend& bend : chain)
        if (bend.straight == computed)
            open.push_back(&bend);
    for (Bend* bend : open)
        bend->straight = 0;
    lay();
    if (open.size() != 2)
        return;

    // With no length for the two open straights, the chain's end misses its beginning by what they must
    // cover.
    const f64 first = at(open[0]->exit).heading, second = at(open[1]->exit).heading;
    const f64 area = std::sin(first) * std::cos(second) - std::cos(first) * std::sin(second);
    open[0]->straight = (end.z * std::sin(second) - end.x * std::cos(second)) / area;
    open[1]->straight = (end.x * std::cos(first) - end.z * std::sin(first)) / area;
    lay();
}

void CentreLine::moveTo(Place place) {
    start = place;
    lay();
}

void CentreLine::countFrom(f64 distance) {
    lead = distance;
    lay();
}

Place CentreLine::gap() const {
    return {end.x - start.x, end.z - start.z,
            end.heading - start.heading - std::copysign(2 * std::numbers::pi, turn)};
}

void CentreLine::lay() {
    pieces.clear();
    total = 0;
    end = start;
    const auto add = [this](f64 length, f64 curvature, f64 lastCurvature) {
        if (length <= 0)
            return;
        pieces.push_back({total, length, curvature, (lastCurvature - curvature) / length, end});
        end = pieces.back().at(length);
        total += length;
    };

    add(chain.back().straight, 0, 0);
    for (Bend& bend : chain) {
        const f64 curvature = std::copysign(1 / bend.radius, bend.turn);
        bend.entry = total - lead;
        add(bend.ramp, 0, curvature);
        add(bend.radius * std::abs(bend.turn) - bend.ramp, curvature, curvature);
        add(bend.ramp, curvature, 0);
        bend.exit = total - lead;
        if (&bend != &chain.back())
            add(bend.straight, 0, 0);
    }
}

const CentreLine::Piece& CentreLine::pieceAt(f64& station) const {
    station = std::fmod(station + lead, total);
    if (station < 0)
        station += total;
    const auto next = std::upper_bound(pieces.begin() + 1, pieces.end(), station,
                                       [](f64 place, const Piece& piece) { return place < piece.from; });
    const Piece& piece = next[-1];
    station -= piece.from;
    return piece;
}

Place CentreLine::at(f64 station) const {
    const Piece& piece = pieceAt(station);
    return piece.at(station);
}

f64 CentreLine::curvature(f64 station) const {
    const Piece& piece = pieceAt(station);
    return piece.curvature + piece.growth * station;
}

}  // namespace corvanta::samplegen
