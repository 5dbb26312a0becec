#include "physics/car/drivetrain.h"

#include <algorithm>
#include <cmath>

#include "physics/car/failures.h"
#include "physics/parameters/car_figures.h"

namespace corvanta {
namespace {

using State = CarDynamicsState;

constexpr f32 restingPedal = 0.05f;  // below it a pedal counts as released
constexpr f32 pressedBrake = 0.35f;  // above it the brake pedal asks for reverse
constexpr f32 fullBrake = 0.99f;     // with more than this the AI wants its car to stand
constexpr f32 askingTime = 0.3f;     // s that the AI must press the brake pedal to get reverse
constexpr f32 fastestReverse = 12;   // m/s
constexpr f32 launchSpeed = 28;      // m/s, up to which the launch control helps
constexpr f32 launchLevel = 0.9f;
constexpr f32 placedEngineTemperature = 69;

// Traction control: the share of the throttle with which the rear wheels neither spin nor slide away.
f32 tractionShare(f32 level, const TyreModel& tyre, f32 rearSlide, f32 wheelSpeed, f32 forward) {
    constexpr f32 slowest = 3;  // m/s, the least that spin is measured against
    constexpr f32 allowedSlip = 0.7f, cutRate = 1.2f, deepestCut = 0.95f;
    const f32 spin =
        (tyre.Radius * wheelSpeed - forward) / std::max(std::abs(forward), slowest) / tyre.SlipLong;
    const f32 slip = std::hypot(std::max(spin, 0.0f), rearSlide / tyre.SlipSide);
    return 1 - level * std::clamp((slip - allowedSlip) * cutRate, 0.0f, deepestCut);
}

// The torque, N m, that a limited-slip differential moves to the other wheel from one that turns faster by
// this difference.
f32 differentialTorque(const GearboxModel& gearbox, f32 speedDifference) {
    return std::clamp(gearbox.DiffLock * speedDifference, -gearbox.DiffMax, gearbox.DiffMax);
}

}  // namespace

Drivetrain::Drivetrain(const CarFigures& carFigures, const CarRules& carRules,
                       const CarControls& driversControls, const RigidBodyState& carBody,
                       CarDynamicsState& published)
    : engine(carFigures.engine, carRules, published),
      gearbox(carFigures.gearbox, carFigures.engine, published),
      figures(carFigures),
      rules(carRules),
      controls(driversControls),
      body(carBody),
      car(published) {}

void Drivetrain::Idle() {
    engine.state = {};
    car.engineSpeed = figures.engine.IdleSpeed;
}

void Drivetrain::Reset() {
    Idle();
    gearbox.state = {};
    pedals = {};
    car.gear = 1;
    car.engineTemperature = placedEngineTemperature;
    car.Set(State::ChangingGear, false);
    car.Set(State::BrakeReleased, false);
}

bool Drivetrain::HasAutomaticGears() const { return car.IsDrivenByAI() || controls.automaticGears; }

void Drivetrain::ReadPedals(f32 dt) {
    if (HasAutomaticGears())
        ChooseDirection(dt);
    const bool exchanged = HasAutomaticGears() && car.gear < 0 && !car.Is(State::Held) && !WantsToStand();
    pedals.throttle = exchanged ? controls.brake : controls.throttle;
    pedals.brake = exchanged ? controls.throttle : controls.brake;
}

// With automatic gears the brake pedal drives a standing car backwards, and the throttle forwards again. To
// reverse, a player must release the brake and press it again. The AI just holds it, but not fully down: that
// would keep the car standing.
void Drivetrain::ChooseDirection(f32 dt) {
    const f32 forward = body.ForwardSpeed();
    const bool stands = std::abs(forward) < turningSpeed, isHeld = car.Is(State::Held);
    const bool pressed = controls.brake > pressedBrake;
    bool released = car.Is(State::BrakeReleased);
    released = stands && (released || controls.brake < restingPedal) && !(isHeld && pressed);
    car.Set(State::BrakeReleased, released);

    const bool asks = stands && pressed && controls.throttle < restingPedal && !isHeld;
    const bool isAI = car.IsDrivenByAI();
    pedals.reverseTime = asks && isAI && !WantsToStand() ? pedals.reverseTime + dt : 0;
    if (isHeld)
        return;
    if (car.gear < 0) {
        if ((controls.throttle > restingPedal || WantsToStand()) && forward > -turningSpeed)
            gearbox.ShiftToLowest();
    } else if (isAI ? pedals.reverseTime >= askingTime : asks && released) {
        gearbox.ShiftTo(-1);
    }
}

bool Drivetrain::WantsToStand() const { return car.IsDrivenByAI() && controls.brake > fullBrake; }

void Drivetrain::Drive(const TyreModel& tyre, f32 rearSlide, f32 h, WheelSteps& wheels) {
    const f32 forward = body.ForwardSpeed();
    gearbox.Run({HasAutomaticGears(), controls.gearUp, controls.gearDown, forward, forward / tyre.Radius}, h);

    // The clutch slips while the wheels would turn the engine below its bite speed.
    const EngineModel& model = figures.engine;
    const f32 left = car.wheelSpeed[3], right = car.wheelSpeed[2], mean = (left + right) / 2;
    const f32 ratio = car.Is(State::Held) || gearbox.IsChanging() ? 0 : gearbox.Ratio(car.gear);
    const f32 bite = model.IdleSpeed + (model.LaunchSpeed - model.IdleSpeed) * pedals.throttle;
    const f32 driven = ratio * mean;  // below 0 while the car rolls against its gear
    const Clutch clutch = ratio == 0 ? Clutch::Open : driven >= bite ? Clutch::Closed : Clutch::Slipping;
    engine.Follow(clutch == Clutch::Open ? FreeSpeed(mean) : std::max(driven, bite), h);

    const f32 crankTorque = engine.Torque(Throttle(tyre, rearSlide), clutch, h);
    const f32 drive = crankTorque * ratio * figures.gearbox.Efficiency / 2;
    const f32 balance = differentialTorque(figures.gearbox, left - right);
    wheels[2].driveTorque = drive + balance;
    wheels[3].driveTorque = drive - balance;
    wheels[2].driveInertia = wheels[3].driveInertia =
        clutch == Clutch::Closed ? model.Inertia * ratio * ratio / 2 : 0;
}

// The speed of the engine while it drives nothing, rad/s. During a gear change it matches the next gear.
f32 Drivetrain::FreeSpeed(f32 wheelSpeed) const {
    const EngineModel& model = figures.engine;
    if (gearbox.IsChanging() && !car.Is(State::Held))
        return std::max(std::abs(gearbox.Ratio(gearbox.state.nextGear) * wheelSpeed), model.IdleSpeed);
    return model.IdleSpeed + (model.CutSpeed - model.IdleSpeed) * pedals.throttle;
}

// The pedal's throttle, as far as the driving aids let it through.
f32 Drivetrain::Throttle(const TyreModel& tyre, f32 rearSlide) const {
    f32 throttle = pedals.throttle;
    if (throttle > 0)
        throttle *= tractionShare(TractionLevel(), tyre, rearSlide,
                                  std::max(car.wheelSpeed[2], car.wheelSpeed[3]), body.ForwardSpeed());
    if (car.gear < 0)
        throttle *= 0.5f * std::clamp((fastestReverse - car.speed) / 3, 0.0f, 1.0f);
    return throttle;
}

// The level of traction control; launch control raises it off the line.
f32 Drivetrain::TractionLevel() const {
    if (car.gear < 0 || car.failures & TractionControlLost)
        return 0;
    const f32 level = car.IsDrivenByAI() ? 1 : car.tractionControl;
    const bool launches = rules.launchControl && car.gear == 1 && body.ForwardSpeed() < launchSpeed;
    return launches ? std::max(level, launchLevel) : level;
}

}  // namespace corvanta
