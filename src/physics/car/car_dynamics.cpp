#include "physics/car/car_dynamics.h"

#include <algorithm>
#include <cmath>

#include "core/data_registry.h"
#include "core/maths/trigonometry.h"
#include "core/text/string.h"
#include "database/geometry/sod_mesh.h"
#include "physics/car/car_state_buffer.h"
#include "physics/car/hull.h"
#include "physics/car/machine.h"
#include "physics/car/steering.h"
#include "physics/physics_world.h"
#include "world/server_options.h"
#include "world/weather_state.h"

namespace corvanta {
namespace {

v4f directionOf(f32 heading) { return {sinf(heading), 0, cosf(heading), 0}; }

// How far a direction points to the right of a heading; for small angles, the angle.
f32 offHeading(v4f direction, f32 heading) {
    const v4f wanted = directionOf(heading);
    return direction.x * wanted.z - direction.z * wanted.x;
}

// atan2f is too coarse for a car that must not move when it is held.
f32 headingOf(v4f direction) {
    const f32 rough = atan2f(direction.x, direction.z);
    return rough + offHeading(direction, rough);
}

// A ghost's model burns, wears and heats nothing.
CarRules rulesFor(const ServerOptions& options, bool isGhostModel) {
    const auto holds = [=](u32 option) { return option && !isGhostModel; };
    return {.fuelUsage = holds(options.fuelUsage),
            .engineHeating = holds(options.engineHeating),
            .tyreWear = holds(options.tyreWear),
            .tyreHeating = holds(options.tyreHeating),
            .brakeWear = holds(options.brakeWear),
            .brakeHeating = holds(options.brakeHeating),
            .launchControl = bool(options.launchControl)};
}

}  // namespace

CarDynamics::CarDynamics(StringRef carName, HString, HString team, StringRef track, bool isGhost)
    : RigidBody(carName),
      ghost(isGhost),
      ghostModel(isGhost),
      world(g_PhysicsWorld),
      options(world ? world->options : PhysicsWorld::DefaultOptions()),
      key(hashStrings(carName, ".dynamics")),
      machine(std::make_unique<Machine>(*this, carName)) {
    SetSolid(!isGhost);
    if (options.damage)
        partChecks = AllParts;
    machine->reliability.state.allowed = options.failures ? allFailures : 0;
    telemetry.parts = AllParts;
    telemetry.brakeBias = 0.55f;
    telemetry.tractionControl = 1;
    telemetry.fuel = 30;
    telemetry.gear = 1;
    std::ranges::fill(telemetry.travel, restTravel);
    DataRegistry::Subscribe(StringRef(WeatherState::name).hash(), &weather);
    LoadModels(team, track);

    DataRegistry::Publish(key, &telemetry, sizeof telemetry);
    if (world) {
        world->Join(*this);
        state.active = 1;
    }
}

CarDynamics::~CarDynamics() {
    if (world)
        std::erase(world->cars, this);
    DataRegistry::Withdraw(key);
    DataRegistry::Unsubscribe(StringRef(WeatherState::name).hash(), &weather);
}

void CarDynamics::LoadModels(HString team, StringRef track) {
    SetFigures(CarFigures(team, track, options.arcade == 1));
}

void CarDynamics::SetFigures(const CarFigures& newFigures) {
    machine->figures = newFigures;
    telemetry.compound = telemetry.softness = 0;
    machine->bodywork.UseFigures();
    UseFigures();
    SetFuel(telemetry.fuel);
    ReadWeather();
    machine->tyres.Renew(machine->ground.state.airTemperature);
    machine->brakes.Renew(machine->ground.state.airTemperature);
}

void CarDynamics::UseFigures() {
    const CarFigures& figures = machine->figures;
    telemetry.fuelCapacity = figures.chassis.FuelCapacity;
    telemetry.maxEngineSpeed = figures.engine.MaxSpeed;
    telemetry.revLimit = figures.engine.RevLimit;
    telemetry.bodyOffset = {0, figures.chassis.OffsetY, figures.chassis.OffsetZ, 0};
    const f32 front = figures.suspension.CamberFront, rear = figures.suspension.CamberRear;
    std::ranges::copy(std::array{-front, front, rear, -rear}, telemetry.camber);
    inertia = {figures.chassis.InertiaPitch, figures.chassis.InertiaYaw, figures.chassis.InertiaRoll, 0};
    Weigh();
    machine->suspension.UseFigures();
    machine->bodywork.MeasureFootprint();
}

void CarDynamics::Weigh() {
    const ChassisModel& chassis = machine->figures.chassis;
    mass = chassis.Mass + telemetry.fuel * chassis.FuelDensity;
}

void CarDynamics::ReadWeather() {
    machine->ground.ReadWeather(*weather, *machine->figures.track, machine->TyresInUse());
}

f32 CarDynamics::Heading() const { return headingOf(state.Forward()); }

void CarDynamics::PlaceAt(v4f position, f32 heading) { PlaceOn(-1, position, heading); }

void CarDynamics::PlaceOn(i32 triangle, v4f position, f32 heading) {
    v4f spot = position, up = {0, 1, 0, 0};
    if (!hasGroundMesh())
        spot.y = 0;
    else if (g_SodMesh->SnapToGround(spot, triangle))
        up = g_SodMesh->Plane(triangle);
    spot.w = up.w = 0;

    // Along the slope, without a change of the heading.
    v4f forward = directionOf(heading);
    forward.y = -dot(forward, up) / up.y;
    forward *= 1 / length(forward);
    state.rows = {cross(up, forward), up, forward, {0, 0, 0, 1}};
    state.position = spot + up * machine->figures.chassis.CgHeight;

    machine->ground.PutOn(triangle, spot, up);
    Stop();
    std::ranges::fill(telemetry.travel, restTravel);
    machine->drivetrain.Reset();
    telemetry.steering = telemetry.steerLeft = telemetry.steerRight = 0;
    wallRun = {};
    lostInKnocks = 0;
    ReleaseHold();
}

void CarDynamics::Stop() {
    state.velocity = state.angularVelocity = {};
    telemetry.motion = telemetry.angularVelocity = {};
    telemetry.speed = telemetry.slide = telemetry.rollingSpeed = 0;
    std::ranges::fill(telemetry.wheelSpeed, 0.0f);
    machine->tyres.state = {};
    machine->tyres.JudgeSlip();
}

void CarDynamics::Hold() {
    telemetry.Set(CarDynamicsState::Held, true);
    heldPlace = {state.position.x, state.position.z, Heading(), state.position.y};
    Stop();
}

void CarDynamics::ReleaseHold() { telemetry.Set(CarDynamicsState::Held, false); }

bool CarDynamics::IsAtRest() const { return state.Up().y < 0.5f && telemetry.speed < 2; }

// Wheels come off only if damage may end a car's race, or if a mode checks parts with the damage rule off.
u32 CarDynamics::BreakableParts() const {
    if (ghostModel)
        return 0;
    return options.damage && !options.damageRetire ? partChecks & ~Wheels : partChecks;
}

void CarDynamics::DetachPieces(u32 mask) { machine->bodywork.Detach(mask); }
void CarDynamics::AttachPieces(u32 mask) { machine->bodywork.Attach(mask); }

void CarDynamics::ResetDamageAndTyres() {
    AttachPieces(AllParts);
    telemetry.parts = AllParts;
    machine->tyres.Renew(machine->ground.state.airTemperature);
    machine->brakes.Renew(machine->ground.state.airTemperature);
}

void CarDynamics::ApplyFailure(u32 mask) { machine->reliability.Apply(mask); }
void CarDynamics::RepairFailures() { machine->reliability.Repair(); }
void CarDynamics::AllowFailures(u32 mask) { machine->reliability.Allow(mask); }
u32 CarDynamics::AllowedFailures() const { return machine->reliability.state.allowed; }
void CarDynamics::SetFailureScale(f32 scale) { machine->reliability.SetScale(scale); }

f32 CarDynamics::WeatherGrip() const { return machine->ground.state.weatherGrip; }
f32 CarDynamics::WornGrip() const { return machine->tyres.WornGrip(machine->TyresInUse()); }

void CarDynamics::PreStep(f32 dt) {
    CheckState();
    machine->ground.FollowJump(state.position);
    Weigh();
    ReadWeather();
    machine->rules = rulesFor(options, ghostModel);
    telemetry.motion = {};
    telemetry.collisionStrength = telemetry.impactSpeed = telemetry.floorImpactSpeed = 0;
    telemetry.contactKind = NoContact;
    telemetry.contactFlag = 0;
    constexpr f32 braking = 40;  // m/s2: a car that loses no more has gained nothing by its knocks
    lostInKnocks = std::max(lostInKnocks - braking * dt, 0.0f);
    machine->drivetrain.ReadPedals(dt);
    machine->reliability.Run(!ghostModel, dt);
}

void CarDynamics::FindSlipstream(std::span<CarDynamics* const> cars) {
    f32& slipstream = machine->aerodynamics.slipstream;
    slipstream = 0;
    if (ghost)
        return;
    for (const CarDynamics* car : cars)
        if (car != this && !car->ghost && car->state.solid)
            slipstream = std::max(slipstream, wakeDepth(state, car->state, car->telemetry.speed));
}

// All stages see the speeds at the start of the sub-step.
void CarDynamics::ForceStage(f32 h) {
    const CarFigures& figures = machine->figures;
    const TyreModel& tyre = machine->TyresInUse();
    WheelSteps wheels;
    AddForce({0, -mass * gravity, 0, 0});
    machine->aerodynamics.PushBody(tyre);
    steer(figures.steering, machine->controls.steering, state.ForwardSpeed(), telemetry, h, wheels);
    machine->drivetrain.Drive(tyre, machine->tyres.RearSlide(), h, wheels);
    machine->suspension.FindMounts(wheels);
    machine->ground.FindUnderWheels(*figures.track, wheels);
    machine->suspension.ApplySprings(tyre, h, wheels);
    machine->RollWheels(wheels, h);
    supportHull(figures.suspension.RideReference - figures.chassis.CgHeight, wheels, *this, telemetry, h);
}

void CarDynamics::IntegrateStage(f32 h) {
    totalForce = force;
    totalTorque = torque;
    acceleration = force * (1 / mass);
    Integrate(h);
    TouchWalls(h);
    if (IsHeld())
        StayInPlace();
    telemetry.motion += state.ToBody(acceleration) * h;
    telemetry.speed = length(state.velocity);
    if (std::isfinite(telemetry.speed))
        telemetry.distance += telemetry.speed * h;
}

// A held car may only settle on its springs.
void CarDynamics::StayInPlace() {
    state.position.x = heldPlace.x;
    state.position.z = heldPlace.z;
    state.velocity.x = state.velocity.z = 0;
    state.angularVelocity.y = 0;
    acceleration.x = acceleration.z = 0;
    std::ranges::fill(telemetry.wheelSpeed, 0.0f);

    const f32 turned = offHeading(state.Forward(), heldPlace.heading);
    for (v4f* row : {&state.rows.r0, &state.rows.r1, &state.rows.r2})
        *row -= v4f{row->z, 0, -row->x, 0} * turned;
}

void CarDynamics::ForgetSubSteps() {
    Stop();
    acceleration = totalForce = totalTorque = {};
    lostInKnocks = 0;
    machine->brakes.ForgetWork();
    machine->drivetrain.Idle();
    telemetry.steering = telemetry.steerLeft = telemetry.steerRight = 0;
    telemetry.collisionStrength = telemetry.impactSpeed = telemetry.floorImpactSpeed = 0;
    std::ranges::fill(telemetry.travel, restTravel);
    std::ranges::fill(telemetry.load, 0.0f);
    std::ranges::fill(telemetry.wheelAngle, 0.0f);
    std::ranges::fill(telemetry.groundHeight, state.position.y - machine->figures.chassis.CgHeight);
}

void CarDynamics::PostStep(f32 dt) {
    if (!CheckState())
        ForgetSubSteps();
    const f32 air = machine->ground.state.airTemperature;
    constexpr f32 hardKnock = 25;   // m/s
    constexpr f32 recovery = 0.1f;  // s for each m/s
    if (lostInKnocks > hardKnock)
        machine->drivetrain.gearbox.JumpOut(recovery * lostInKnocks);
    machine->bodywork.BreakHitParts(BreakableParts());
    machine->bodywork.ClearPieces(dt);
    machine->drivetrain.engine.BurnAndHeat(air, machine->aerodynamics.slipstream, dt);
    machine->tyres.HeatAndWear(machine->TyresInUse(), air, machine->figures.track->TarmacTyreWearRate, dt);
    machine->tyres.Soil(dt);
    machine->tyres.JudgeSlip();
    machine->brakes.HeatAndWear(machine->BrakesInUse(), air, dt);
    JudgeState(dt);
    Publish(dt);
    machine->controls.gearUp = machine->controls.gearDown = false;
}

}  // namespace corvanta
