#pragma once

#include "modes/server.h"
#include "modes/weekend/weekend_state.h"

namespace corvanta {

class RaceWeekend;

// A session of a race weekend in which the cars go out from their garages and return to them: any but the
// race. The weekend passes on to the current session what the race tells it: to its rules in replays too,
// where they lead to the same progress again, and to all else only in the live game.
class WeekendSession {
public:
    WeekendSession(RaceWeekend& raceWeekend, RaceWorld* raceWorld, WeekendState& state)
        : weekend(raceWeekend), world(raceWorld), progress(state) {}
    virtual ~WeekendSession() = default;
    WeekendSession(const WeekendSession&) = delete;

    virtual void SetUp() = 0;
    virtual void Begin() {}                      // when the cars have come to rest in their garages
    virtual void GoOn() {}                       // from a saved game
    virtual void Complete() = 0;                 // when it is skipped: prepares what the next one needs
    virtual bool Offers(ModeEvent event) const;  // in the pause menu
    virtual bool BeginPlayersRun() = 0;          // false: he must stay in his garage

    virtual void LapRule(CarLogic& car) = 0;
    virtual void GarageRule(CarLogic& car) = 0;
    virtual void StepRule() = 0;

    virtual void OnLapCompleted(CarLogic&) {}
    virtual void AfterStep() {}

protected:
    CarLogic& PlayersCar() const;

    RaceWeekend& weekend;
    RaceWorld* const world;  // null only when the weekend was refused
    WeekendState& progress;
};

}  // namespace corvanta
