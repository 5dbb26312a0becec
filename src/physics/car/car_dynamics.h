#pragma once

#include <array>
#include <span>

#include "physics/car/aerodynamics.h"
#include "physics/car/brakes.h"
#include "physics/car/car_control_block.h"
#include "physics/car/car_controls.h"
#include "physics/car/car_dynamics_state.h"
#include "physics/car/car_ground.h"
#include "physics/car/car_state_buffer.h"
#include "physics/car/contacts.h"
#include "physics/car/drivetrain.h"
#include "physics/car/failures.h"
#include "physics/car/suspension.h"
#include "physics/car/tyres.h"
#include "physics/car/wheel_step.h"
#include "physics/loose_body.h"
#include "physics/parameters/car_figures.h"
#include "physics/parameters/driver_setup.h"
#include "physics/rigid_body.h"
#include "world/component.h"
#include "world/weather_state.h"

namespace corvanta {

struct ServerOptions;
struct SodEdgeContact;

// One car: a body on four wheels, with all that makes it drive and all that can break. It joins the current
// physics world, takes its driver's controls before each game step, and publishes what it does.
//
// A step goes through stages, each with a file and a small state of its own. What a stage finds out for
// everybody stands in `telemetry`; what only the following stages need is handed on in the wheels' steps.
class CarDynamics : public RigidBody, public Component {
public:
    CarDynamics(StringRef carName, HString driver, HString team, StringRef track, bool isGhost);
    ~CarDynamics() override;

    void LoadModels(HString team, StringRef track);  // again for another team's car on the same body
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
    void GetSetup(DriverSetup& setup) const;  // its tyres to its fuel capacity
    void ApplySetup(const DriverSetup& setup);

    // Places.
    f32 Heading() const;                      // 0 along z, to the right from there
    void PlaceAt(v4f position, f32 heading);  // upright on the ground, standing, free to go
    void Hold();                              // until released, placed, restored, or taken back from the AI
    void ReleaseHold();
    bool IsAtRest() const;                                  // tipped over and nearly stopped
    f32 WeatherGrip() const { return ground.weatherGrip; }  // share of its tyres' grip that water leaves
    f32 WornGrip() const;                                   // and that wear leaves

    // Damage, by CarParts.
    void DetachPieces(u32 mask);
    void AttachPieces(u32 mask);
    void ResetDamageAndTyres();

    // Failures, a bit each.
    void ApplyFailure(u32 mask);
    void RepairFailures();
    void AllowFailures(u32 mask);  // those that may strike by chance
    u32 AllowedFailures() const { return failing.allowed; }
    void SetFailureScale(f32 scale);  // how far the car drives until then: 1 for a full race

    // The whole state, as it is captured and saved.
    void SaveState(CarStateBuffer& buffer) const;
    void LoadState(const CarStateBuffer& buffer);  // of another car, too: `solid` and `ghostModel` stay
    u32 GetStateSize() const override { return sizeof(CarStateBuffer); }
    void Capture(void* holder) const override;  // into a CarStateBuffer, as all that follow
    void Restore(const void* holder) override;
    void Copy(const void* from, void* to) const override;
    void Save(Output& stream) const override;
    bool Load(Input& stream) override;

    // The world calls these, in this order.
    void PreStep(f32 dt);
    void FindSlipstream(std::span<CarDynamics* const> cars);
    bool IsNear(const RigidBody& other) const;  // enough to touch it
    void TouchCar(CarDynamics& other);          // these four in every sub-step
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
    u32 partChecks = 0;  // CarParts that can be damaged
    u32 hold = 0;
    const u32 ghost;       // touches no other car
    u32 ghostModel;        // burns, wears, heats and breaks nothing
    u32 pitLimitRule = 1;  // the AI keeps the speed limit in the pits
    i32 pitStopPoints = 0;

private:
    struct Place {
        f32 x = 0, z = 0, heading = 0, y = 0;
    };

    // Calls copy for each value of the car with its place in the buffer.
    template <class Car, class Buffer, class Function>
    static void ForEachSaved(Car& car, Buffer& buffer, Function copy);

    void TakeState(const CarStateBuffer& buffer);

    // Once a game step, before the sub-steps.
    void FollowJump();            // car_ground.cpp
    void ReadWeather();           // car_ground.cpp
    void ReadPedals(f32 dt);      // drivetrain.cpp
    void StrikeFailures(f32 dt);  // failures.cpp
    void DrawFailures();

    // A sub-step's forces. All stages find the speeds as they were at its start.
    void ApplyAerodynamics();                           // aerodynamics.cpp
    void Steer(f32 h, WheelSteps& wheels);              // steering.cpp
    void Drive(f32 h, WheelSteps& wheels);              // drivetrain.cpp
    void FindGround(WheelSteps& wheels);                // car_ground.cpp
    void Suspend(f32 h, WheelSteps& wheels);            // suspension.cpp
    void RollWheels(f32 h, const WheelSteps& wheels);   // tyres.cpp
    void SupportHull(f32 h, const WheelSteps& wheels);  // suspension.cpp

    // Parts of these stages.
    void FindTriangle(int i, WheelStep& wheel);                               // car_ground.cpp
    Traction ApplyTyreForces(int i, f32 h, const WheelStep& wheel);           // tyres.cpp
    void SpinWheel(int i, f32 h, const WheelStep& wheel, Traction traction);  // tyres.cpp
    f32 BrakeTorque(int i, f32 h, const WheelStep& wheel);                    // brakes.cpp

    // Gears and engine: drivetrain.cpp.
    void ChooseDirection(f32 dt);
    bool WantsToStand() const;
    f32 Ratio(i32 gear) const;
    i32 WholeGear(i32 from, i32 step) const;
    void ShiftTo(i32 gear);
    void ChangeGear(f32 h);
    void ChangeByItself(i32 higher, i32 lower);
    void ChangeByButtons(i32 higher, i32 lower);
    f32 CrankTorque(bool isClosed);
    f32 TractionLevel() const;

    // Contacts: contacts.cpp.
    void TouchWalls();  // once the body has moved
    bool FindBorder(v4f corner, i32& triangle, SodEdgeContact& border) const;
    void ReturnToTrack();
    void Meet(ContactKind kind, v4f point, Impact impact);
    void Note(ContactKind kind, Impact impact);
    void MeasureFootprint();

    // Damage: damage.cpp.
    void TakeHit(v4f place, f32 speed);
    void TakeDamage();         // once a game step, after the sub-steps
    void ClearPieces(f32 dt);  // once a game step, after the sub-steps
    void FitPieces();          // gives the loose pieces their shapes
    v4f PlaceOf(int piece) const;

    // Once a game step, after the sub-steps.
    void RunEngine(f32 dt);   // drivetrain.cpp: fuel and heat
    void WearTyres(f32 dt);   // tyres.cpp
    void SoilTyres(f32 dt);   // car_ground.cpp
    void JudgeSlip();         // tyres.cpp
    void WearBrakes(f32 dt);  // brakes.cpp
    void JudgeState(f32 dt);  // car_dynamics_state.cpp
    bool IsUpset() const;     // car_dynamics_state.cpp
    void Publish(f32 dt);     // car_dynamics_state.cpp
    void FindGroundBelow();   // car_ground.cpp

    // As PlaceAt, without a search: the way to the position leads from that triangle.
    void PlaceOn(i32 triangle, v4f position, f32 heading);
    void StayInPlace();
    void Stop();
    void ForgetSubSteps();  // whose results weren't finite

    // After a change of the figures.
    void UseFigures();
    void Weigh();
    void SetPreloads();                     // suspension.cpp
    void FitTyres(i32 type, i32 softness);  // as in a set-up; nothing when there are none
    void RenewTyres();
    void RenewBrakes();

    const TyreModel& Tyres() const { return IsAutomatic() ? *figures.aiTyres : *figures.tyres; }
    const BrakeModel& Brakes() const { return IsAutomatic() ? *figures.aiBrakes : *figures.brakes; }
    bool IsAutomatic() const { return telemetry.flags & CarDynamicsState::Automatic; }
    bool IsChangingGear() const { return telemetry.flags & CarDynamicsState::ChangingGear; }
    bool HasAutomaticGears() const { return IsAutomatic() || controls.automaticGears; }
    i32 AntiLock() const { return IsAutomatic() ? 1 : controls.antiLock; }
    f32 TractionControl() const { return IsAutomatic() ? 1 : telemetry.tractionControl; }
    bool Counts(u32 option) const { return option && !ghostModel; }  // a rule of the mode
    bool Has(u32 parts) const { return (telemetry.parts & parts) == parts; }
    void SetFlag(CarDynamicsState::Flags flag, bool on) {
        telemetry.flags = on ? telemetry.flags | flag : telemetry.flags & ~flag;
    }

    CarControls controls;
    GroundState ground;
    SuspensionState suspension;
    TyreState tyres;
    DrivetrainState drivetrain;
    BrakeState brakes;
    AeroState aero;
    ContactState contacts;
    FailureState failing;
    Place heldPlace;
    f32 standingTime = 0;

    PhysicsWorld* world = nullptr;
    const ServerOptions& options;  // of the game mode
    const WeatherState* weather;   // zeros while there is none
    const HString key;
    friend PhysicsWorld;

    CarFigures figures;
    std::array<LooseBody, pieceCount> pieces;  // in the order of their CarParts
};

static_assert(sizeof(CarDynamics) <= 8192);

inline bool CarDynamics::IsNear(const RigidBody& other) const {
    constexpr f32 reach = 6;  // m between the centres of two cars
    const v4f way = other.state.position - state.position;
    return dotXZ(way, way) < reach * reach;
}

}  // namespace corvanta
