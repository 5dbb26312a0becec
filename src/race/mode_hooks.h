#pragma once

#include "world/server_callback_queue.h"

namespace corvanta {

class CarLogic;

// What a race and its players tell the game mode that runs them. A hook may place, finish or retire any car.
class ModeHooks {
public:
    virtual ServerCallbackQueue& Callbacks() = 0;

    virtual bool HasPits() const { return true; }  // else a human who drives into the pit lane drives on

    // Also at the first crossing after a start. The time is the game clock's, of the crossing itself.
    virtual void OnLapCompleted(CarLogic&, f32 /*time*/) {}
    virtual void OnPitStopBegin(CarLogic&) {}
    virtual void OnPitStopEnd(CarLogic&) {}
    virtual void OnCarInGarage(CarLogic&) {}
    virtual void OnCarRetired(CarLogic&) {}
    virtual void OnCarDisqualified(CarLogic&) {}

    virtual void Stop() {}  // a controller is lost
    virtual void PauseFromDriver() {}
    virtual void SchedulePauseFromDriver(f32 /*delay*/) {}

protected:
    ~ModeHooks() = default;
};

}  // namespace corvanta
