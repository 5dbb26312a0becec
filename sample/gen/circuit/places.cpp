#include "sample/gen/circuit/places.h"

#include <algorithm>
#include <numbers>

namespace corvanta::samplegen {

namespace {

f64 barrierAt(const Circuit& circuit, f64 station, bool isRight) {
    return circuit.section(station).points[isRight ? CrossSection::pointCount - 1 : 0].offset;
}

// The game looks for the barrier in twentieths of the distance from the racing line, and must find it first.
f64 behindBarrier(const Circuit& circuit, f64 station, bool isRight) {
    const f64 barrier = barrierAt(circuit, station, isRight);
    return barrier + std::copysign(std::max(1.5, std::abs(barrier) / 14), barrier);
}

// The given offset or, where the barrier stands too near to that, a place behind the barrier.
f64 offsetInside(const Circuit& circuit, f64 station, f64 offset) {
    constexpr f64 leastRoom = 0.9;
    return std::abs(barrierAt(circuit, station, offset > 0)) - std::abs(offset) < leastRoom
               ? behindBarrier(circuit, station, offset > 0)
               : offset;
}

// The side is 1 where offsets go to the right, otherwise -1.
f64 offsetOfThing(const Circuit& circuit, const Row& row, int number, f64 station, f64 side) {
    const std::string& text = row["offset"];
    const bool isRight = (side > 0) != text.starts_with('-');
    const f64 outwards = isRight ? 1 : -1, edge = circuit.roadWidth(station) / 2;
    if (text.ends_with("fence"))
        return behindBarrier(circuit, station, isRight);
    if (text.ends_with("barrier")) {
        const f64 before = std::abs(barrierAt(circuit, station, isRight)) - 1;
        return before > edge + 1 ? outwards * before : behindBarrier(circuit, station, isRight);
    }
    if (text.starts_with("edge"))
        return offsetInside(circuit, station, outwards * (edge + std::stod(text.substr(4))));
    const std::vector<f64> offsets = row.numbers("offset");
    return side * offsets[size_t(number) % offsets.size()];
}

f64 stationFrom(const Circuit& circuit, const Row& row) {
    if (!row.has("from"))
        return 0;
    const std::map<std::string, f64> places = {{"pit line", circuit.figures().pitLineFrom},
                                               {"pit exit", circuit.figures().pitLaneTo},
                                               {"1/4 lap", circuit.line().length() / 4},
                                               {"3/4 lap", circuit.line().length() * 3 / 4}};
    const auto place = places.find(row["from"]);
    if (place == places.end())
        row.fail("no place is called '" + row["from"] + "'");
    return place->second;
}

std::vector<Bend> bendsOf(const Circuit& circuit, const Row& row) {
    const std::vector<Bend>& bends = circuit.line().bends();
    std::vector<Bend> chosen;
    for (const std::string& word : row.words("bends"))
        for (size_t i = 0; i < bends.size(); i++)
            if (word == "all" || (word == "slow" && circuit.needsBrakes(i)) || word == std::to_string(i + 1))
                chosen.push_back(bends[i]);
    return chosen;
}

void placeRow(const Circuit& circuit, const Row& row, f64 from, f64 side, std::vector<Thing>& things) {
    for (int i = 0; i < row.integer("count"); i++) {
        const f64 station = row.number("station") + i * row.number("step") + from;
        const f64 heading =
            circuit.line().at(station).heading + row.number("heading") * std::numbers::pi / 180;
        things.push_back({{station, offsetOfThing(circuit, row, i, station, side)},
                          row.number("height"),
                          std::remainder(heading, 2 * std::numbers::pi)});
    }
}

}  // namespace

v4f Spot::on(const Circuit& circuit, f64 height) const {
    const Place place = circuit.line().at(station).beside(offset);
    return {f32(place.x), f32(circuit.height(station) + height), f32(place.z), 1};
}

Things placeThings(const Circuit& circuit) {
    Things things;
    for (const Row& tunnel : circuit.table("tunnels")) {
        const f64 middle = (tunnel.number("from") + tunnel.number("to")) / 2;
        things["audio_swoosh"].push_back({{middle, 0}, 0, circuit.line().at(middle).heading});
    }
    const auto place = [&](const Row& row) {
        std::vector<Thing>& kind = things[row["section"]];
        if (!row.has("bends"))
            return placeRow(circuit, row, stationFrom(circuit, row), 1, kind);
        for (const Bend& bend : bendsOf(circuit, row))
            placeRow(circuit, row, bend.entry, bend.isRight() ? -1 : 1, kind);
    };
    const Table& own = circuit.table("places");
    std::ranges::for_each(own, place);
    const Table usual = readTables(circuit.folder + "/../../tables/places.txt").at("places");
    for (const Row& row : usual)
        if (std::ranges::none_of(own, [&](const Row& other) { return other["section"] == row["section"]; }))
            place(row);
    return things;
}

}  // namespace corvanta::samplegen
