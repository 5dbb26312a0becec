#include "physics/car/car_dynamics.h"

#include "core/data_registry.h"
#include "core/maths/trigonometry.h"
#include "core/text/string.h"
#include "database/sod_mesh.h"
#include "physics/physics_world.h"
#include "world/server_options.h"

namespace corvanta {
namespace {

constexpr f32 placedEngineTemperature = 69;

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

}  // namespace

CarDynamics::CarDynamics(StringRef carName, HString, HString team, StringRef track, bool isGhost)
    : RigidBody(carName),
      ghost(isGhost),
      ghostModel(isGhost),
      world(g_PhysicsWorld),
      options(world ? world->options : PhysicsWorld::DefaultOptions()),
      key(hashStrings(carName, ".dynamics")),
      pieces{LooseBody(String(carName, ".wheel_fl"), 12, LooseWheel),
             LooseBody(String(carName, ".wheel_fr"), 12, LooseWheel),
             LooseBody(String(carName, ".wheel_rr"), 12, LooseWheel),
             LooseBody(String(carName, ".wheel_rl"), 12, LooseWheel),
             LooseBody(String(carName, ".nose"), 8, LoosePart),
             LooseBody(String(carName, ".frontwing"), 10, LoosePart),
             LooseBody(String(carName, ".rearwing"), 10, LoosePart)} {
    SetSolid(!isGhost);
    if (options.damage)
        partChecks = AllParts;
    failing.allowed = options.failures ? allFailures : 0;
    telemetry.parts = AllParts;
    telemetry.brakeBias = 0.55f;
    telemetry.tractionControl = 1;
    telemetry.fuel = 30;
    telemetry.gear = 1;
    std::ranges::fill(telemetry.travel, restTravel);
    DataRegistry::Subscribe(StringRef("weather").hash(), &weather);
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
    DataRegistry::Unsubscribe(StringRef("weather").hash(), &weather);
}

void CarDynamics::LoadModels(HString team, StringRef track) {
    SetFigures(CarFigures(team, track, options.arcade == 1));
}

void CarDynamics::SetFigures(const CarFigures& newFigures) {
    figures = newFigures;
    telemetry.compound = telemetry.softness = 0;
    FitPieces();
    UseFigures();
    SetFuel(telemetry.fuel);
    ReadWeather();
    RenewTyres();
    RenewBrakes();
}

void CarDynamics::UseFigures() {
    telemetry.fuelCapacity = figures.chassis.FuelCapacity;
    telemetry.maxEngineSpeed = figures.engine.MaxSpeed;
    telemetry.revLimit = figures.engine.RevLimit;
    telemetry.bodyOffset = {0, figures.chassis.OffsetY, figures.chassis.OffsetZ, 0};
    const f32 front = figures.suspension.CamberFront, rear = figures.suspension.CamberRear;
    std::ranges::copy(std::array{-front, front, rear, -rear}, telemetry.camber);
    inertia = {figures.chassis.InertiaPitch, figures.chassis.InertiaYaw, figures.chassis.InertiaRoll, 0};
    Weigh();
    SetPreloads();
    MeasureFootprint();
}

void CarDynamics::Weigh() { mass = figures.chassis.Mass + telemetry.fuel * figures.chassis.FuelDensity; }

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
    state.position = spot + up * figures.chassis.CgHeight;

    ground.triangles.fill(triangle);
    contacts.triangles.fill(triangle);
    telemetry.groundTriangle = triangle;
    telemetry.groundNormal = up;
    std::ranges::fill(telemetry.groundHeight, spot.y);
    std::ranges::fill(telemetry.surface, triangle < 0 ? 0 : g_SodMesh->Surface(triangle));

    Stop();
    std::ranges::fill(telemetry.travel, restTravel);
    drivetrain = {};
    telemetry.steering = telemetry.steerLeft = telemetry.steerRight = 0;
    telemetry.gear = 1;
    telemetry.engineSpeed = figures.engine.IdleSpeed;
    telemetry.engineTemperature = placedEngineTemperature;
    SetFlag(CarDynamicsState::ChangingGear, false);
    SetFlag(CarDynamicsState::BrakeReleased, false);
    ReleaseHold();
}

void CarDynamics::Stop() {
    state.velocity = state.angularVelocity = {};
    telemetry.motion = telemetry.angularVelocity = {};
    telemetry.speed = telemetry.slide = telemetry.rollingSpeed = 0;
    std::ranges::fill(telemetry.wheelSpeed, 0.0f);
    tyres = {};
    JudgeSlip();
}

void CarDynamics::Hold() {
    hold = 1;
    SetFlag(CarDynamicsState::Held, true);
    heldPlace = {state.position.x, state.position.z, Heading(), state.position.y};
    Stop();
}

void CarDynamics::ReleaseHold() {
    hold = 0;
    SetFlag(CarDynamicsState::Held, false);
}

bool CarDynamics::IsAtRest() const { return state.Up().y < 0.5f && telemetry.speed < 2; }

void CarDynamics::PreStep(f32 dt) {
    CheckState();
    FollowJump();
    Weigh();
    ReadWeather();
    telemetry.motion = {};
    telemetry.collisionStrength = telemetry.impactSpeed = telemetry.floorImpactSpeed = 0;
    telemetry.contactKind = NoContact;
    telemetry.contactFlag = 0;
    ReadPedals(dt);
    StrikeFailures(dt);
}

void CarDynamics::ForceStage(f32 h) {
    WheelSteps wheels;
    AddForce({0, -mass * gravity, 0, 0});
    ApplyAerodynamics();
    Steer(h, wheels);
    Drive(h, wheels);
    FindGround(wheels);
    Suspend(h, wheels);
    RollWheels(h, wheels);
    SupportHull(h, wheels);
}

void CarDynamics::IntegrateStage(f32 h) {
    totalForce = force;
    totalTorque = torque;
    acceleration = force * (1 / mass);
    Integrate(h);
    TouchWalls();
    if (hold)
        StayInPlace();
    telemetry.motion += state.ToBody(acceleration) * h;
    telemetry.speed = length(state.velocity);
    if (std::isfinite(telemetry.speed))
        telemetry.distance += telemetry.speed * h;
}

// It may only sink and settle on its springs.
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
    brakes = {};
    drivetrain.work = drivetrain.demand = 0;
    telemetry.engineSpeed = figures.engine.IdleSpeed;
    telemetry.steering = telemetry.steerLeft = telemetry.steerRight = 0;
    telemetry.collisionStrength = telemetry.impactSpeed = telemetry.floorImpactSpeed = 0;
    std::ranges::fill(telemetry.travel, restTravel);
    std::ranges::fill(telemetry.load, 0.0f);
    std::ranges::fill(telemetry.wheelAngle, 0.0f);
    std::ranges::fill(telemetry.groundHeight, state.position.y - figures.chassis.CgHeight);
}

void CarDynamics::PostStep(f32 dt) {
    if (!CheckState())
        ForgetSubSteps();
    TakeDamage();
    ClearPieces(dt);
    RunEngine(dt);
    WearTyres(dt);
    SoilTyres(dt);
    JudgeSlip();
    WearBrakes(dt);
    JudgeState(dt);
    Publish(dt);
    controls.gearUp = controls.gearDown = false;
}

}  // namespace corvanta
