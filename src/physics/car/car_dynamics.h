#pragma once

#include <memory>
#include <span>

#include "physics/car/car_control_block.h"
#include "physics/car/car_dynamics_state.h"
#include "physics/car/failures.h"
#include "physics/rigid_body.h"
#include "world/component.h"

namespace corvanta {

class LooseBody;
class PhysicsWorld;
struct CarFigures;
struct CarStateBuffer;
struct DriverSetup;
struct Impact;
struct ServerOptions;
struct WeatherState;

// One car: a body on four wheels, with all that makes it drive and all that can break. It joins the current
// physics world, takes its driver's controls before each game step, and publishes what it does.
//
// This class sets the order of the stages in a step; machine.h lists the stages themselves. A stage writes
// what everybody may know to `telemetry`, and what only later stages need to the WheelSteps.
class CarDynamics : public RigidBody, public Component {
public:
    CarDynamics(StringRef carName, HString driver, HString team, StringRef track, bool isGhost);
    ~CarDynamics() override;

    void LoadModels(HString team, StringRef track);  // call it again to make this another team's car
    void SetFigures(const CarFigures& newFigures);

    // Driving.
    void SetControls(const CarControlBlock& block);
    void SetBrakeBias(f32 frontShare);  // 0.2 to 0.8
    void SetTractionLevel(f32 level);   // 0 to 1
    void SetAutomaticGears(bool on);
    void SetAntiLock(i32 level);  // 0 off, 1 to 3

    // In the garage.
    void SetFuel(f32 litres);
    void ChangeTyres(i32 type);               // 0 dry, 1 intermediate, 2 wet
    void GetSetup(DriverSetup& setup) const;  // from `tyres` to `fuelCapacity`
    void ApplySetup(const DriverSetup& setup);

    // Places.
    f32 Heading() const;                      // 0 along z, growing to the right
    void PlaceAt(v4f position, f32 heading);  // upright on the ground, at rest, not held
    void Hold();                              // until released, placed, restored, or taken back from the AI
    void ReleaseHold();
    bool IsHeld() const { return telemetry.Is(CarDynamicsState::Held); }
    bool IsAtRest() const;    // tipped over and nearly stopped
    f32 WeatherGrip() const;  // share of its tyres' grip that water leaves
    f32 WornGrip() const;     // share of its tyres' grip that wear leaves

    // Damage, by CarParts.
    void DetachPieces(u32 mask);
    void AttachPieces(u32 mask);
    void ResetDamageAndTyres();

    // Failures, a bit each.
    void ApplyFailure(u32 mask);
    void RepairFailures();
    void AllowFailures(u32 mask);  // failures that may strike by chance
    u32 AllowedFailures() const;
    void SetFailureScale(f32 scale);  // of the distance until a failure: 1 for a full race

    // The whole state, as it is captured and saved.
    void SaveState(CarStateBuffer& buffer) const;
    void LoadState(const CarStateBuffer& buffer);  // may be another car's: `solid` and `ghostModel` stay
    u32 GetStateSize() const override;
    void Capture(void* holder) const override;  // holders are CarStateBuffers
    void Restore(const void* holder) override;
    void Copy(const void* from, void* to) const override;
    void Save(Output& stream) const override;
    bool Load(Input& stream) override;

    // The world calls these, in this order: TouchCar to IntegrateStage in every sub-step.
    void PreStep(f32 dt);
    void FindSlipstream(std::span<CarDynamics* const> cars);
    bool IsNear(const RigidBody& other) const;  // enough to touch it
    void TouchCar(CarDynamics& other);
    void TouchPiece(LooseBody& piece);
    void ForceStage(f32 h);
    void IntegrateStage(f32 h);
    void PostStep(f32 dt);

    CarDynamicsState telemetry;

    // Of the last sub-step, in the world's axes.
    v4f acceleration, totalForce, totalTorque;

    u32 offRoad = 0;  // at least three wheels are on grass or gravel, or off the mesh
    u32 upset = 0;    // tipped over, or sliding sideways

    // Rules that the game modes set.
    u32 partChecks = 0;    // CarParts that can be damaged
    const u32 ghost;       // touches no other car
    u32 ghostModel;        // burns, wears, heats and breaks nothing
    u32 pitLimitRule = 1;  // the AI keeps the speed limit in the pits
    i32 pitStopPoints = 0;

private:
    struct Machine;
    struct Place {
        f32 x = 0, z = 0, heading = 0, y = 0;
    };
    // Walls that the car touches in quick succession.
    struct WallRun {
        f32 timeLeft = 0;  // s, for the next touch to belong to the run; 0 if there is no run
        f32 heading = 0;   // along the last wall
        f32 bend = 0;      // rad between the first wall and the last
        f32 push = 0;      // m/s of push to the side that the car hasn't been braked for yet
    };

    // Calls `copy` with each value of the car and its place in the buffer.
    template <class Car, class Buffer, class Function>
    static void ForEachSaved(Car& car, Buffer& buffer, Function copy);
    void TakeState(const CarStateBuffer& buffer);

    // After a change of the figures.
    void UseFigures();
    void Weigh();
    void ReadWeather();
    u32 BreakableParts() const;
    void FitTyres(i32 type, i32 softness);  // numbers as in a set-up; does nothing if there are no such tyres

    // As PlaceAt, but walks over the mesh from `triangle` to the position instead of searching for it; -1
    // searches.
    void PlaceOn(i32 triangle, v4f position, f32 heading);
    void StayInPlace();
    void Stop();
    void ForgetSubSteps();  // after results that weren't finite

    // Contacts: contacts.cpp.
    void TouchWalls(f32 h);  // once the body has moved
    void FollowWall(v4f normal, v4f course);
    void ReturnToTrack();
    void Meet(ContactKind kind, v4f point, Impact impact);
    void Note(ContactKind kind, Impact impact);

    // Once a game step, after the sub-steps: car_dynamics_state.cpp.
    void JudgeState(f32 dt);
    bool IsUpset() const;
    void Publish(f32 dt);

    PhysicsWorld* world = nullptr;
    const ServerOptions& options;  // of the game mode
    const WeatherState* weather;   // zeros while there is none
    const HString key;
    friend PhysicsWorld;

    const std::unique_ptr<Machine> machine;
    Place heldPlace;
    WallRun wallRun;
    f32 standingTime = 0;
    f32 lostInKnocks = 0;  // m/s, less what the brakes could have taken off since
};

inline bool CarDynamics::IsNear(const RigidBody& other) const {
    constexpr f32 reach = 6;  // m between the centres of two cars
    const v4f way = other.state.position - state.position;
    return dotXZ(way, way) < reach * reach;
}

}  // namespace corvanta
