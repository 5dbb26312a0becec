#pragma once

#include <optional>
#include <vector>

#include "core/published.h"
#include "core/subscription.h"
#include "core/text/string.h"
#include "physics/car/car_control_block.h"
#include "physics/parameters/driver_setup.h"
#include "race/player/overlay_state_machine.h"
#include "race/player/player_record.h"
#include "world/server_callback_queue.h"

namespace corvanta {

class CarLogic;
class RaceWorld;
struct PitStrategy;

// The help that a player gets with his car.
struct DrivingAids {
    i32 antiLock = 0;     // 0 off, 1 to 3
    u32 gears = 0;        // 0 automatic, else by hand
    bool arcade = false;  // automatic gears and full traction control
};

// A human in a game: which car he drives, which he watches, whether he has control, and the screens that the
// mode shows him. He is no component: when a race is restored, the mode must set all of this.
class PlayerDriver {
public:
    PlayerDriver(StringRef playerName, CarLogic& ownCar, DrivingAids drivingAids);

    void Update();  // once a step, after the physics

    // Who drives his car.
    void TakeControl();
    void ReleaseControl();
    void ResumeHumanDriving();     // leaves his view and HUD as they are
    void HandCarToAI();            // leaves his view and HUD as they are
    void SetAutoControl(bool on);  // leaves his view, his HUD and the car's aids as they are
    bool IsCarHumanDriven() const;
    static const BoundCallback<PlayerDriver> takeControlCall, releaseControlCall, resumeHumanDrivingCall,
        handCarToAICall;

    // His cars, or null. Changing them doesn't change who drives.
    CarLogic* ControlledCar() const { return car; }
    CarLogic* ViewedCar() const;
    void SetControlledCar(CarLogic* controlled);
    void SetViewedCar(const CarLogic* viewed);
    void SetCar(CarLogic* both);
    enum class Viewable { Racers, Ghosts };  // in either case only those that are shown and not in the pits
    void CycleViewedCar(u32 buttons, Viewable viewable = Viewable::Racers);
    CarControlBlock Controls() const { return input ? **input : CarControlBlock(); }  // whoever drives
    RaceWorld& World() const { return world; }

    ControlMode GetControlMode() const { return record.controlMode; }
    void SetControlMode(ControlMode mode) { record.controlMode = mode; }
    void SetInputEnabled(bool on) { record.inputEnabled = on; }
    void AllowInput(bool on) { record.inputAllowed = on; }  // not while menus have his buttons

    // His buttons.
    void PushHandler(DriverHandler& handler) { handlers.push_back(&handler); }
    void RemoveHandler(DriverHandler& handler) { std::erase(handlers, &handler); }
    void HandleEvent(u32 buttons);  // what they do without a handler: pause, or stop without a controller
    void RequestPause();
    void SchedulePause(f32 delay);
    void Resume();  // after a pause, whoever caused it

    // His car's set-up. A set-up with a number that isn't finite is ignored.
    void GetSetup(DriverSetup& setup) const;
    void ApplySetup(const DriverSetup& setup);
    void PublishSetup() { GetSetup(defaultSetup); }  // after the mode has changed the car's fuel or tyres
    void SetCarStrategy(const PitStrategy& strategy);

    // Cheats, on his car; he must have one.
    void ToggleAIControl();
    void AdvanceOneLap();
    void GotoLastLap();
    void SendToLastLap();  // his car and all cars ahead of it
    void MakeCarPit();
    void RetireDriver();
    void DetachPieces(u32 mask);
    void AttachPieces(u32 mask);
    void RecoverCarToRacingLine();
    void ApplyFailure(u32 mask);
    void RepairFailures();

    const String name;
    Published<PlayerRecord> record;
    OverlayStateMachine states;
    DrivingAids aids;
    i32 compound = 0;  // of the last set-up

    bool paused = false;  // he has paused the mode
    bool pauseAllowed = true;
    bool eventsEnabled = true;  // else neither his pause button nor a lost controller stops the mode
    u32 enabledButtons = ~u32(CarControlBlock::LookBack);

private:
    void FitAids();
    void MeasureGaps();

    RaceWorld& world;
    CarLogic* car = nullptr;
    std::optional<Subscription<CarControlBlock>> input;  // published for `car`
    u32 heldButtons = 0;
    std::vector<DriverHandler*> handlers;  // the newest last
    Published<DriverSetup> defaultSetup;
};

}  // namespace corvanta
