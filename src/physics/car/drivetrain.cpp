#include "physics/car/drivetrain.h"

#include "physics/car/car_dynamics.h"
#include "physics/physics_world.h"
#include "world/server_options.h"

namespace corvanta {
namespace {

constexpr f32 restingPedal = 0.05f;  // below it a pedal counts as released
constexpr f32 pressedBrake = 0.35f;  // above it the brake pedal asks for reverse
constexpr f32 fullBrake = 0.99f;     // with more than this the AI wants its car to stand
constexpr f32 askingTime = 0.3f;     // s, of the AI's brake pedal
constexpr f32 turningSpeed = 1;      // m/s, below which a car can change its direction
constexpr f32 changePause = 0.15f;   // s, between the starts of two changes
constexpr f32 overspeed = 1.02f;     // of the engine's CutSpeed, never exceeded
constexpr f32 fastestReverse = 12;   // m/s
constexpr f32 launchSpeed = 28;      // m/s, up to which the launch control helps
constexpr f32 launchLevel = 0.9f;
constexpr f32 revTime = 0.02f;  // s, in which the engine follows wheels and throttle

constexpr u32 noDrive = EndOfRun | EngineStopped | DriveShaftBroken | FuelPressureLost | OilPressureLost;

// At full throttle.
f32 torqueAt(const EngineModel& engine, f32 speed) {
    constexpr int last = std::extent_v<decltype(EngineModel::Torque)> - 1;
    const f32 place = std::clamp(speed / engine.MaxSpeed, 0.0f, 1.0f) * last;
    const int i = std::min(platform::truncToInt(place), last - 1);
    return engine.Torque[i] + (engine.Torque[i + 1] - engine.Torque[i]) * (place - f32(i));
}

// What failures, and the degrees above its heat limit, leave of the engine's torque.
f32 powerShare(u32 failures, f32 overheating) {
    constexpr f32 lossPerDegree = 0.01f, leastShare = 0.5f;
    f32 share = 1;
    for (const auto& [failure, rest] :
         {std::pair{Misfire, 0.8f}, {EngineFailure, 0.5f}, {ClutchSlips, 0.85f}})
        if (failures & failure)
            share *= rest;
    return overheating > 0 ? share * std::max(leastShare, 1 - lossPerDegree * overheating) : share;
}

// Traction control: the share of the throttle with which the rear wheels neither spin nor slide away.
f32 tractionShare(f32 level, const TyreModel& tyre, const TyreState& tyres, f32 wheelSpeed, f32 forward) {
    constexpr f32 slowest = 3;  // m/s, the least that spin is measured against
    constexpr f32 allowedSlip = 0.7f, cutRate = 1.2f, deepestCut = 0.95f;
    const f32 spin =
        (tyre.Radius * wheelSpeed - forward) / std::max(std::abs(forward), slowest) / tyre.SlipLong;
    const f32 slide = std::max(std::abs(tyres.slipAngle[2]), std::abs(tyres.slipAngle[3])) / tyre.SlipSide;
    const f32 slip = std::hypot(std::max(spin, 0.0f), slide);
    return 1 - level * std::clamp((slip - allowedSlip) * cutRate, 0.0f, deepestCut);
}

}  // namespace

void CarDynamics::ReadPedals(f32 dt) {
    if (HasAutomaticGears())
        ChooseDirection(dt);
    const bool exchanged = HasAutomaticGears() && telemetry.gear < 0 && !hold && !WantsToStand();
    drivetrain.throttle = exchanged ? controls.brake : controls.throttle;
    drivetrain.brake = exchanged ? controls.throttle : controls.brake;
}

// With automatic gears the brake pedal drives a standing car backwards, and the throttle forwards again. A
// player presses the brake anew for it; the AI holds it, but not fully down: that keeps its car standing.
void CarDynamics::ChooseDirection(f32 dt) {
    const f32 forward = state.ForwardSpeed();
    const bool stands = std::abs(forward) < turningSpeed;
    const bool pressed = controls.brake > pressedBrake;
    bool released = telemetry.flags & CarDynamicsState::BrakeReleased;
    released = stands && (released || controls.brake < restingPedal) && !(hold && pressed);
    SetFlag(CarDynamicsState::BrakeReleased, released);

    const bool asks = stands && pressed && controls.throttle < restingPedal && !hold;
    drivetrain.reverseTime = asks && IsAutomatic() && !WantsToStand() ? drivetrain.reverseTime + dt : 0;
    if (hold)
        return;
    if (telemetry.gear < 0) {
        if ((controls.throttle > restingPedal || WantsToStand()) && forward > -turningSpeed)
            ShiftTo(WholeGear(0, 1));
    } else if (IsAutomatic() ? drivetrain.reverseTime >= askingTime : asks && released) {
        ShiftTo(-1);
    }
}

bool CarDynamics::WantsToStand() const { return IsAutomatic() && controls.brake > fullBrake; }

f32 CarDynamics::Ratio(i32 gear) const {
    if (gear == 0)
        return 0;
    return gear < 0 ? -figures.gearbox.Reverse : figures.gearbox.Ratio[gear - 1];
}

// The next forward gear that hasn't failed, or 0.
i32 CarDynamics::WholeGear(i32 from, i32 step) const {
    for (i32 gear = from + step; gear >= 1 && gear <= figures.gearbox.GearCount; gear += step)
        if (!(telemetry.failures & gearFailureOf(gear)))
            return gear;
    return 0;
}

void CarDynamics::ShiftTo(i32 gear) {
    if (IsChangingGear() || drivetrain.sinceChange < changePause || gear == telemetry.gear)
        return;
    drivetrain.nextGear = gear;
    drivetrain.changeTime = gear > telemetry.gear ? figures.gearbox.UpTime : figures.gearbox.DownTime;
    drivetrain.sinceChange = 0;
    SetFlag(CarDynamicsState::ChangingGear, true);
}

void CarDynamics::ChangeGear(f32 h) {
    drivetrain.sinceChange += h;
    if (IsChangingGear()) {
        drivetrain.changeTime = std::max(drivetrain.changeTime - h, 0.0f);
        if (drivetrain.changeTime == 0) {
            telemetry.gear = i8(drivetrain.nextGear);
            SetFlag(CarDynamicsState::ChangingGear, false);
        }
        return;
    }
    if (hold)
        return;

    const i32 gear = telemetry.gear, higher = WholeGear(gear, 1), lower = WholeGear(gear, -1);
    if (gear > 0 && telemetry.failures & gearFailureOf(gear))
        ShiftTo(lower ? lower : higher);
    else if (HasAutomaticGears())
        ChangeByItself(higher, lower);
    else
        ChangeByButtons(higher, lower);
}

void CarDynamics::ChangeByItself(i32 higher, i32 lower) {
    const GearboxModel& gearbox = figures.gearbox;
    const f32 rolling = state.ForwardSpeed() / Tyres().Radius, most = figures.engine.MaxSpeed;
    if (telemetry.gear == 0)
        ShiftTo(higher);
    if (telemetry.gear <= 0)
        return;
    // The road's speed counts too: spinning wheels don't change up.
    if (higher && telemetry.engineSpeed > gearbox.UpSpeed * most &&
        rolling * Ratio(telemetry.gear) > 0.9f * most)
        ShiftTo(higher);
    else if (lower && rolling * Ratio(lower) < gearbox.DownSpeed * most)
        ShiftTo(lower);
}

// Neutral and reverse lie below the lowest gear, for a car that stands.
void CarDynamics::ChangeByButtons(i32 higher, i32 lower) {
    const i32 gear = telemetry.gear;
    const f32 forward = state.ForwardSpeed();
    if (controls.gearUp && (higher || gear < 0))
        ShiftTo(gear < 0 ? 0 : higher);
    if (!controls.gearDown)
        return;
    if (lower) {
        if (forward / Tyres().Radius * Ratio(lower) <= overspeed * figures.engine.CutSpeed)
            ShiftTo(lower);
    } else if (gear >= 0 && std::abs(forward) < turningSpeed) {
        ShiftTo(gear > 0 ? 0 : -1);
    }
}

void CarDynamics::Drive(f32 h, WheelSteps& wheels) {
    ChangeGear(h);

    // The clutch slips while the wheels would turn the engine below its bite speed.
    const EngineModel& engine = figures.engine;
    const f32 left = telemetry.wheelSpeed[3], right = telemetry.wheelSpeed[2], mean = (left + right) / 2;
    const bool changes = IsChangingGear();
    const f32 ratio = hold || changes ? 0 : Ratio(telemetry.gear);
    const f32 bite = engine.IdleSpeed + (engine.LaunchSpeed - engine.IdleSpeed) * drivetrain.throttle;
    const f32 driven = ratio * mean;  // below 0 while the car rolls against its gear
    const bool isClosed = ratio != 0 && driven >= bite;

    f32 target = std::max(driven, bite);
    if (changes && !hold)
        target = std::max(std::abs(Ratio(drivetrain.nextGear) * mean), engine.IdleSpeed);
    else if (ratio == 0)
        target = engine.IdleSpeed + (engine.CutSpeed - engine.IdleSpeed) * drivetrain.throttle;
    target = std::min(target, overspeed * engine.CutSpeed);
    telemetry.engineSpeed += (target - telemetry.engineSpeed) * std::min(1.0f, h / revTime);

    drivetrain.demand = 0;
    const f32 crankTorque = ratio != 0 ? CrankTorque(isClosed) : 0;
    drivetrain.work += std::max(crankTorque, 0.0f) * telemetry.engineSpeed * h;

    const GearboxModel& gearbox = figures.gearbox;
    const f32 drive = crankTorque * ratio * gearbox.Efficiency / 2;
    const f32 balance = std::clamp(gearbox.DiffLock * (left - right), -gearbox.DiffMax, gearbox.DiffMax);
    wheels[2].driveTorque = drive + balance;
    wheels[3].driveTorque = drive - balance;
    wheels[2].driveInertia = wheels[3].driveInertia = isClosed ? engine.Inertia * ratio * ratio / 2 : 0;
}

// At the crank, while a gear is in.
f32 CarDynamics::CrankTorque(bool isClosed) {
    if (telemetry.flags & CarDynamicsState::OutOfFuel || telemetry.failures & noDrive)
        return 0;
    f32 throttle = drivetrain.throttle;
    if (throttle > 0)
        throttle *=
            tractionShare(TractionLevel(), Tyres(), tyres,
                          std::max(telemetry.wheelSpeed[2], telemetry.wheelSpeed[3]), state.ForwardSpeed());
    if (telemetry.gear < 0)
        throttle *= 0.5f * std::clamp((fastestReverse - telemetry.speed) / 3, 0.0f, 1.0f);
    drivetrain.demand = throttle;

    const EngineModel& engine = figures.engine;
    const f32 speed = telemetry.engineSpeed;
    const f32 limiter = platform::safeDivide(engine.CutSpeed - speed, engine.CutSpeed - engine.RevLimit);
    const f32 overheating =
        Counts(options.engineHeating) ? telemetry.engineTemperature - engine.HeatLimit : 0;
    const f32 pull = throttle * torqueAt(engine, speed) * std::clamp(limiter, 0.0f, 1.0f) *
                     powerShare(telemetry.failures, overheating);
    const f32 friction = isClosed ? engine.FrictionBase + engine.FrictionSpeed * speed : 0;
    return pull - (1 - throttle) * friction;
}

// The launch control raises it off the line.
f32 CarDynamics::TractionLevel() const {
    if (telemetry.gear < 0 || telemetry.failures & TractionControlLost)
        return 0;
    const bool launches = options.launchControl && telemetry.gear == 1 && state.ForwardSpeed() < launchSpeed;
    return launches ? std::max(TractionControl(), launchLevel) : TractionControl();
}

void CarDynamics::RunEngine(f32 dt) {
    const EngineModel& engine = figures.engine;
    const f32 strongest = *std::ranges::max_element(engine.Torque);
    telemetry.engineLoad =
        platform::safeDivide(drivetrain.demand * torqueAt(engine, telemetry.engineSpeed), strongest);

    if (Counts(options.fuelUsage)) {
        const f32 burnt = engine.IdleFuel * dt + engine.FuelPerMJ * drivetrain.work * megajoulesPerJoule;
        telemetry.fuel = std::max(telemetry.fuel - burnt, 0.0f);
        SetFlag(CarDynamicsState::LowFuel, telemetry.fuel < g_lowFuelThreshold);
        SetFlag(CarDynamicsState::OutOfFuel, telemetry.fuel == 0);
    }
    drivetrain.work = 0;

    // Degrees above the air's temperature: always, at full load, without airflow, in another car's wake.
    constexpr f32 baseHeat = 45, loadHeat = 35, standingHeat = 40, wakeHeat = 15;
    constexpr f32 fullAirflow = 30;  // m/s
    const f32 stale = 1 - std::min(1.0f, telemetry.speed / fullAirflow);
    const f32 settled = ground.ambientTemperature + baseHeat + loadHeat * telemetry.engineLoad +
                        standingHeat * stale + wakeHeat * aero.slipstream;
    telemetry.engineTemperature += (settled - telemetry.engineTemperature) * dt / engine.HeatTime;
}

}  // namespace corvanta
