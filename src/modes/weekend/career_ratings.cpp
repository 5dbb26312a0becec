#include "modes/weekend/career_ratings.h"

#include <algorithm>

#include "database/championship.h"
#include "race/race_world.h"

namespace corvanta {

void CareerRatings::CountIncidents(const RaceWorld& world) {
    for (const CarLogic* car : world.cars) {
        Conduct& noted = conduct[car->Index()];
        if (!car->IsRaceOver())
            noted.penalised = car->state.status & CarStatus::AnyPenalty;
        const i32 lap = std::max(car->state.laps, 0);
        if (car->state.status & CarStatus::Incident && lap > noted.lastIncidentLap &&
            world.state.phase != RacePhase::Over) {
            noted.lastIncidentLap = lap;
            ++noted.incidentLaps;
        }
    }
}

void CareerRatings::Record(const RaceWorld& world, std::span<const RaceResultEntry> results,
                           Championship& standings) const {
    constexpr i32 fastestLap = 300, penalty = -500, disqualified = -2000, quit = -500, ownFault = -750,
                  incidentLap = -50;
    for (const RaceResultEntry& entry : results) {
        const CarLogic& car = *world.GetCar(i32(entry.carNumber));
        const Conduct& noted = conduct[car.Index()];
        i32 value = noted.incidentLaps * incidentLap;
        if (car.state.carNumber == world.state.fastestLapCar)
            value += fastestLap;
        if (noted.penalised)
            value += penalty;
        if (entry.status == RaceResultEntry::Disqualified)
            value += disqualified;
        if (entry.status == RaceResultEntry::Retired && entry.reason != Mechanical)
            value += ownFault;
        if (playerQuit && car.IsPlayerCar())
            value += quit;
        standings.SetDriverValue(entry.driver, value);
    }
}

}  // namespace corvanta
