#pragma once

#include "world/server_callback_queue.h"

namespace corvanta {

class CarLogic;

// What a race and its players tell the game mode that runs them.
//
// A replay is the race simulated again, and tells the mode everything again. So a mode answers with rules and
// with hooks. Rules hold in replays too: they may place, finish or retire any car, and change nothing but the
// components. Hooks may do anything, since they are called only in the live game. Each event below calls its
// rule first, then its hook. In a step it is the other way round: LocalMode calls the hook AfterDrivers
// before StepRule, because the hot seat needs that order.
class ModeHooks {
public:
    virtual ServerCallbackQueue& Callbacks() = 0;

    virtual bool IsLive() const { return true; }   // else a replay is shown
    virtual bool HasPits() const { return true; }  // else a human who drives into the pit lane keeps control

    // Also called at the first crossing after a start. The time is that of the crossing, on the game clock.
    void TellLapCompleted(CarLogic& car, f32 time);
    void TellPitStopBegin(CarLogic& car);
    void TellPitStopEnd(CarLogic& car);
    void TellCarInGarage(CarLogic& car);
    void TellCarRetired(CarLogic& car);
    void TellCarDisqualified(CarLogic& car);

    virtual void Stop() {}  // a controller is lost
    virtual void PauseFromDriver() {}
    virtual void SchedulePauseFromDriver(f32 /*delay*/) {}

protected:
    ~ModeHooks() = default;

    virtual void LapRule(CarLogic&, f32 /*time*/) {}
    virtual void PitStopRule(CarLogic&) {}
    virtual void GarageRule(CarLogic&) {}
    virtual void OutRule(CarLogic&) {}  // retired or disqualified

    virtual void OnLapCompleted(CarLogic&) {}
    virtual void OnPitStopBegin(CarLogic&) {}
    virtual void OnPitStopEnd(CarLogic&) {}
    virtual void OnCarInGarage(CarLogic&) {}
    virtual void OnCarRetired(CarLogic&) {}
    virtual void OnCarDisqualified(CarLogic&) {}
};

}  // namespace corvanta
