#include "sample/gen/records/race_plan.h"

#include <cmath>

namespace corvanta::samplegen {
namespace {

// Tyres wear so that stints of a quarter of the full distance are the quickest, wherever the race is. The
// test program "pit_plans" compares them with others.
constexpr int quartersOfRace = 4;

constexpr int mostStops = 4;

}  // namespace

// A little more than the cars burn at the highest level.
f32 fuelPerLap(f64 lapKm) {
    constexpr f64 unitsPerKm = 2.43;  // of 0.22 litres
    return f32(unitsPerKm * lapKm);
}

std::vector<Element> pitStopPlans(int fullLaps) {
    const struct {
        const char* name;
        int quarters;
    } distances[] = {{"Full", quartersOfRace}, {"75pc", 3}, {"50pc", 2}};

    std::vector<Element> elements;
    for (const auto& distance : distances) {
        const std::string load = std::string("Strat") + distance.name + "_";
        const f64 laps = std::ceil(f64(fullLaps) * distance.quarters / quartersOfRace);
        elements.push_back({load + "MaxStops", mostStops});
        elements.push_back({load + "DefaultStops", distance.quarters - 1});
        for (int stops = 1; stops <= mostStops; stops++)
            for (int stop = 1; stop <= stops; stop++)
                elements.push_back({load + std::to_string(stops) + "_StopLap_" + std::to_string(stop),
                                    int(std::lround(laps * stop / (stops + 1)))});
    }
    return elements;
}

}  // namespace corvanta::samplegen
