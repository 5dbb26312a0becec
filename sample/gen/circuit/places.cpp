#include "sample/gen/circuit/places.h"

#include <algorithm>
#include <numbers>

namespace corvanta::samplegen {

namespace {

// The side is 1 where offsets go to the right, else -1.
f64 offsetOfThing(const Circuit& circuit, const Row& row, int number, f64 station, f64 side) {
    constexpr f64 behindBarrier = 1.5;
    if (!row["offset"].ends_with("fence")) {
        const std::vector<f64> offsets = row.numbers("offset");
        return side * offsets[number % offsets.size()];
    }
    const CrossSection section = circuit.section(station);
    const bool isRight = (side > 0) != row["offset"].starts_with('-');
    const f64 barrier = section.points[isRight ? CrossSection::pointCount - 1 : 0].offset;
    // The game looks for the barrier in twentieths of the way from the racing line, and has to find it first.
    return barrier + std::copysign(std::max(behindBarrier, std::abs(barrier) / 14), barrier);
}

}  // namespace

v4f Spot::on(const Circuit& circuit, f64 height) const {
    const Place place = circuit.line().at(station).beside(offset);
    return {f32(place.x), f32(circuit.height(station) + height), f32(place.z), 1};
}

Things placeThings(const Circuit& circuit, const Table& table) {
    Things things;
    for (const Row& row : table) {
        const auto addRow = [&](f64 from, f64 side) {
            for (int i = 0; i < row.integer("count"); i++) {
                const f64 station = row.number("station") + i * row.number("step") + from;
                const f64 heading =
                    circuit.line().at(station).heading + row.number("heading") * std::numbers::pi / 180;
                things[row["section"]].push_back({{station, offsetOfThing(circuit, row, i, station, side)},
                                                  row.number("height"),
                                                  std::remainder(heading, 2 * std::numbers::pi)});
            }
        };
        const std::vector<Bend>& bends = circuit.line().bends();
        const auto addAtBend = [&](const Bend& bend) { addRow(bend.entry, bend.isRight() ? -1 : 1); };
        if (row["bends"] == "all")
            std::ranges::for_each(bends, addAtBend);
        else if (row.has("bends"))
            for (const f64 number : row.numbers("bends"))
                addAtBend(bends.at(size_t(number) - 1));
        else
            addRow(0, 1);
    }
    return things;
}

}  // namespace corvanta::samplegen
