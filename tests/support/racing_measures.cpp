#include "tests/support/racing_measures.h"

#include <algorithm>
#include <cstdio>

#include "world/game_clock.h"

namespace corvanta {

RacingCounts& RacingCounts::operator+=(const RacingCounts& more) {
    touches += more.touches;
    hits += more.hits;
    hitsInLapOne += more.hitsInLapOne;
    offs += more.offs;
    recoveries += more.recoveries;
    passes += more.passes;
    return *this;
}

std::string RacingCounts::Text() const {
    char text[160];
    std::snprintf(text, sizeof text, "%d touches, %d hits, %d in lap 1, %d offs, %d recoveries, %d passes",
                  touches, hits, hitsInLapOne, offs, recoveries, passes);
    return text;
}

RacingMeasures::RacingMeasures(const RaceWorld& raceWorld) : world(raceWorld), cars(world.cars.size()) {
    incidents.reserve(2000);
    for (const CarLogic* const car : world.cars) {
        Watched& watched = cars[car->Index()];
        watched.laps.reserve(100);
        watched.laps.emplace_back();
        watched.placements = car->tracking.placements;
        watched.zone = car->state.zone;
    }
}

void RacingMeasures::Observe() {
    constexpr f32 betweenOffs = 3;  // s
    for (const CarLogic* const car : world.cars) {
        Watched& watched = cars[car->Index()];
        ObservePace(*car, watched);
        if (car->IsInPitSequence() || car->IsOut() || car->dynamics.telemetry.parts != AllParts)
            watched.laps.back().isClean = false;

        ObserveContact(*car, watched);
        if (car->dynamics.offRoad && !watched.wasOffRoad &&
            GameClock::Time() >= watched.lastOff + betweenOffs) {
            watched.lastOff = GameClock::Time();
            Note(Incident::Off, *car);
        }
        const auto isDriving = [](Zone zone) { return zone != Zone::Garage && zone != Zone::Grid; };
        if (car->tracking.placements != watched.placements && isDriving(watched.zone) &&
            isDriving(car->state.zone))
            Note(Incident::Recovery, *car);

        watched.wasOffRoad = car->dynamics.offRoad;
        watched.placements = car->tracking.placements;
        watched.zone = car->state.zone;
    }
}

void RacingMeasures::ObservePace(const CarLogic& car, Watched& watched) {
    constexpr f32 getawaySpeed = 30;
    if (car.state.laps >= int(watched.laps.size())) {
        watched.laps.back().end = car.tracking.lineTime[0];
        watched.laps.emplace_back();
        if (car.state.laps > 1) {
            flyingTime += car.state.lastLap.lap;
            flyingLaps++;
        }
    }
    const bool isBraking = car.state.status & CarStatus::RearLight;
    brakings += isBraking && !watched.wasBraking && !car.IsRaceOver();
    watched.wasBraking = isBraking;
    if (world.state.raceBegun && !watched.hasGotAway) {
        slowestGetaway = GameClock::Time() - world.raceStartTime;
        watched.hasGotAway = car.Speed() > getawaySpeed;
    }
}

// The hardest contact within a second says what kind of touch it was.
void RacingMeasures::ObserveContact(const CarLogic& car, Watched& watched) {
    constexpr f32 hitSpeed = 5;
    const CarDynamicsState& body = car.dynamics.telemetry;
    if (body.contactKind != WallContact && body.contactKind != CarContact)
        return;
    if (watched.lastTouch < 0 || GameClock::Time() >= incidents[watched.lastTouch].time + 1) {
        watched.lastTouch = int(incidents.size());
        Note(Incident::Touch, car);
    }
    if (body.impactSpeed > hitSpeed) {
        incidents[watched.lastTouch].kind = Incident::Hit;
        watched.laps.back().isClean = false;
    }
}

void RacingMeasures::Note(Incident::Kind kind, const CarLogic& car) {
    std::vector<Lap>& laps = cars[car.Index()].laps;
    incidents.push_back({kind, car.Index(), int(laps.size()), GameClock::Time(), car.Position(),
                         car.state.lineIndex, car.state.zone});
    if (kind != Incident::Touch)
        laps.back().isClean = false;
}

RacingCounts RacingMeasures::Counts() const {
    RacingCounts counts{.passes = Passes()};
    for (const Incident& incident : incidents) {
        const bool isHit = incident.kind == Incident::Hit;
        counts.touches += isHit || incident.kind == Incident::Touch;
        counts.hits += isHit;
        counts.hitsInLapOne += isHit && incident.lap == 1;
        counts.offs += incident.kind == Incident::Off;
        counts.recoveries += incident.kind == Incident::Recovery;
    }
    return counts;
}

std::string RacingMeasures::ListIncidents() const {
    constexpr const char* kinds[] = {"touch", "hit", "off", "recovery"};
    std::string list;
    for (const Incident& incident : incidents)
        list += std::string(kinds[incident.kind]) + " of car " + std::to_string(incident.car) + " at point " +
                std::to_string(incident.lineIndex) + " in lap " + std::to_string(incident.lap) + "\n";
    return list;
}

int RacingMeasures::Passes() const {
    int passes = 0;
    for (size_t first = 0; first < cars.size(); first++)
        for (size_t second = 0; second < first; second++) {
            const std::vector<Lap>&a = cars[first].laps, &b = cars[second].laps;
            for (size_t lap = 1; lap + 1 < std::min(a.size(), b.size()); lap++)
                passes += a[lap].isClean && b[lap].isClean &&
                          (a[lap].end < b[lap].end) != (a[lap - 1].end < b[lap - 1].end);
        }
    return passes;
}

}  // namespace corvanta
