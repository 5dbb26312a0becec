#include "sample/gen/track/race_plan.h"

#include <algorithm>
#include <cmath>

namespace corvanta::samplegen {
namespace {

// Tyres wear so that stints of a quarter of the full distance are the quickest at nearly all circuits; the
// others have a table "pit stops". The test program "pit_plans" compares them.
constexpr int quartersOfRace = 4;

constexpr int mostStops = 4;

}  // namespace

// Fitted to the laps that the computer drives at the highest level: on each of eighteen circuits fuel is
// right to 2 % and wear to 4 %. The rear tyres wear most, since they drive the car as well as hold it in
// bends.
LapDemands::LapDemands(const TrackPlan& plan) {
    constexpr f64 drag = 0.0009;          // 1/m, of the air and within the engine
    constexpr f64 downforce = 0.0004;     // s2/m2, of the car's weight
    constexpr f64 wearByDriving = 10;     // weight, against that of turning
    constexpr f64 fuelForWork = 3.25e-4;  // 4 % more than the cars burn
    constexpr f64 wearForWork = 4.24e-8;
    constexpr int span = 7;

    const std::vector<v4f>& points = plan.racingLine().line.points;
    const int count = int(points.size());
    const auto way = [&](int from, int to) {
        return points[size_t(to % count)] - points[size_t(from % count)];
    };
    for (int i = 0; i < count; i++) {
        const v4f on = way(i, i + 1), before = way(i + count - span, i), after = way(i, i + span);
        const f64 length = std::hypot(on.x, on.z);
        const f64 turn =
            std::atan2(before.x * after.z - before.z * after.x, before.x * after.x + before.z * after.z);

        const f64 speed = plan.speedAt(i), next = plan.speedAt((i + 1) % count);
        braking += std::max(speed * speed - next * next, 0.0) / 2 / count;
        const f64 turning = speed * speed * turn / span;
        const f64 driving =
            std::max((next * next - speed * speed) / (2 * length) + drag * speed * speed, 0.0);
        fuel += fuelForWork * driving * length;
        tyres += wearForWork * (turning * turning + wearByDriving * driving * driving) /
                 (1 + downforce * speed * speed) * length;
    }
}

const char* LapDemands::brakeSize() const {
    return braking < 2.5 ? "thin" : braking < 5 ? "medium" : "thick";
}

// Where tyres work harder than usual, worn ones cost more time, and would be changed too soon.
f64 LapDemands::wearRate(int fullLaps) const {
    constexpr f64 tyresForRace = 3.41, usualWork = 3.5;
    const f64 work = tyres * fullLaps;
    return std::round(100 * tyresForRace / work * std::min(usualWork / work, 1.0)) / 100;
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
