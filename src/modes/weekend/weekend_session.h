#pragma once

#include "modes/server.h"
#include "modes/weekend/weekend_state.h"

namespace corvanta {

class RaceWeekend;

// One of a race weekend's sessions. The weekend passes on to the one that is under way what the race tells
// it: to its rules in replays too, which lead to the same progress again, and to all else in the living game
// alone. Unless a session says otherwise, the cars run from garage to garage, and nobody is out for good.
class WeekendSession {
public:
    explicit WeekendSession(RaceWeekend& raceWeekend);
    virtual ~WeekendSession() = default;
    WeekendSession(const WeekendSession&) = delete;

    virtual u32 PlayersFailures() const;  // those that may strike his car
    virtual void SetUp() = 0;
    virtual void Begin();                        // when the cars have come to rest
    virtual void BeginAgain();                   // from the restored start
    virtual void GoOn();                         // from a saved game
    virtual void Skip();                         // to the main screen
    virtual bool Offers(ModeEvent event) const;  // in the pause menu
    virtual void LeaveGarage() {}                // the player, if he may
    virtual void FetchPlayer();                  // into his garage, at once

    virtual void LapRule(CarLogic& car, f32 time) = 0;
    virtual void GarageRule(CarLogic& car);
    virtual void OutRule(CarLogic& car);
    virtual void StepRule() {}

    virtual void OnLapCompleted(CarLogic&) {}
    virtual void OnPitStopBegin(CarLogic&) {}
    virtual void OnCarInGarage(CarLogic& car);
    virtual void OnCarOut(CarLogic&) {}  // retired or disqualified
    virtual void AfterStep() {}

protected:
    virtual void Complete() = 0;  // what a session that is skipped leaves for the next

    CarLogic& PlayersCar() const;

    RaceWeekend& weekend;
    RaceWorld* const world;  // null only when the weekend was refused
    WeekendState& progress;
};

}  // namespace corvanta
