#include "race/player/player_input.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "devices/pad_port.h"
#include "devices/wheels/wheel_port.h"
#include "physics/car/car_ground.h"
#include "platform/numbers.h"
#include "world/game_clock.h"

namespace corvanta {
namespace {

using Controls = CarControlBlock;
using ForceEffect = platform::wheels::ForceEffect;

enum PadConfiguration : u32 { PedalsOnButtons, PedalsOnStick, PedalsOnTriggers };
enum PadAxis { leftStickX = 0, rightStickY = 3 };
enum WheelAxis { wheelSteering = 0, wheelThrottle = 2, wheelBrake = 3 };

struct Binding {
    u32 controls;
    Button button;
    Button withPedalsOnTriggers = button;
};
constexpr Binding bindings[] = {
    {Controls::GearUp, buttonR1},
    {Controls::GearDown, buttonL1},
    {Controls::AdjustUp | Controls::ViewAhead, buttonUp},
    {Controls::AdjustDown | Controls::ViewBehind, buttonDown},
    {Controls::PitRequest, buttonL2, buttonLeftStick},
    {Controls::LookBack, buttonR2, buttonSquare},
    {Controls::Pause, buttonStart},
    {Controls::ViewNext, buttonRight},
    {Controls::ViewPrevious, buttonLeft},
    {Controls::ChangeCamera, buttonTriangle},
    {Controls::OtherAdjustment, buttonCircle},
    {Controls::Accept, buttonCross},
    {Controls::Accept, buttonSelect},
};
constexpr u32 readWithoutControl = Controls::Pause | Controls::Accept | Controls::AnyButton;

constexpr f32 stickDeadZone = 0.1f;
constexpr f32 steeringCurves[] = {2, 1.5f, 1};  // exponents, by sensitivity
constexpr f32 turnInRate = 3, returnRate = 6;   // locks a second, by buttons

constexpr f32 motorPerImpulse = 20;     // levels of the large motor for each N s
constexpr f32 rumbleFromSpeed = 5;      // m/s
constexpr f32 fullCentringSpeed = 60;   // m/s
constexpr f32 standingCentring = 0.2f;  // share of the full force
constexpr ForceEffect::Kind wheelEffects[] = {
    ForceEffect::Sine,     ForceEffect::Square,   ForceEffect::Constant, ForceEffect::Spring,
    ForceEffect::Triangle, ForceEffect::Constant, ForceEffect::Spring};
constexpr int centringEffect = 3;  // the first spring

bool isHeld(const InputDevice& device, Button button) { return device.buttons >> button & 1; }

// Buttons without a sensor are pressed fully.
f32 pressure(const InputDevice& pad, Button button) {
    return pad.analog[button] > 0 ? pad.analog[button] : f32(isHeld(pad, button));
}

// From 0 at the edge of the dead zone to 1.
f32 deflection(f32 axis) { return std::max(axis - stickDeadZone, 0.0f) / (1 - stickDeadZone); }

bool runsOffTarmac(const CarDynamicsState& car) {
    for (int i = 0; i < wheelCount; ++i) {
        if (car.contactBits >> i & 1 && surfaceKind(car.surface[i]) != OnTarmac)
            return true;
    }
    return false;
}

}  // namespace

ViewInput::Car::Car(StringRef name)
    : input(hashStrings(name, ".playerinput")), dynamics(hashStrings(name, ".dynamics")) {}

ViewInput::ViewInput(StringRef carName, const ControllerEntry& entry) : controller(&entry) {
    SetCar(carName);
}

ViewInput::~ViewInput() { StopFeedback(); }

void ViewInput::SetCar(StringRef carName) {
    car.reset();
    if (!carName.empty())
        car.emplace(carName);
    Publish();
}

void ViewInput::SetViewport(const ControllerEntry& entry) {
    if (entry.device != controller->device)
        StopFeedback();
    controller = &entry;
}

void ViewInput::Update(bool inputAllowed) {
    InputDevice* const device = GetDeviceState();
    if (!device || !inputAllowed) {
        controls.buttons = device ? ReadButtons(*device) & readWithoutControl : Controls::ControllerMissing;
        Pause();
        return;
    }
    controls.buttons = ReadButtons(*device);
    menusButtons =
        menuHasButtons ? ~(Controls::Pause | Controls::AnyButton) : menusButtons & controls.buttons;
    controls.buttons &= ~menusButtons;
    if (device->GetForceFeedback())
        SetPedalsAndSteering(device->axes[wheelThrottle], device->axes[wheelBrake],
                             device->axes[wheelSteering]);
    else
        ReadPad(*device);
    Publish();
    GiveFeedback(*device);
}

void ViewInput::Pause() {
    buttonSteering = 0;
    menusButtons = ~readWithoutControl;
    SetPedalsAndSteering(0, 0, 0);
    Publish();
    StopFeedback();
}

u32 ViewInput::ReadButtons(const InputDevice& device) const {
    const bool onTriggers = controller->kind == 0 && controller->configuration == PedalsOnTriggers;
    u32 buttons = device.buttons ? u32(Controls::AnyButton) : 0;
    for (const Binding& binding : bindings) {
        if (isHeld(device, onTriggers ? binding.withPedalsOnTriggers : binding.button))
            buttons |= binding.controls;
    }
    return buttons;
}

void ViewInput::ReadPad(const InputDevice& pad) {
    const f32 steering = SteerPad(pad);
    switch (controller->configuration) {
        case PedalsOnStick:
            return SetPedalsAndSteering(deflection(-pad.axes[rightStickY]), deflection(pad.axes[rightStickY]),
                                        steering);
        case PedalsOnTriggers:
            return SetPedalsAndSteering(pressure(pad, buttonR2), pressure(pad, buttonL2), steering);
        default:
            return SetPedalsAndSteering(pressure(pad, buttonCross), pressure(pad, buttonSquare), steering);
    }
}

f32 ViewInput::SteerPad(const InputDevice& pad) {
    const f32 stick = pad.axes[leftStickX];
    if (const f32 way = deflection(std::abs(stick)); way > 0) {
        buttonSteering = 0;
        const size_t curve = std::min<size_t>(controller->sensitivity, std::size(steeringCurves) - 1);
        return std::copysign(std::pow(way, steeringCurves[curve]), stick);
    }
    const f32 wanted = f32(isHeld(pad, buttonRight)) - f32(isHeld(pad, buttonLeft));
    const bool returns = wanted == 0 || wanted * buttonSteering < 0;
    const f32 most = (returns ? returnRate : turnInRate) * GameClock::Step();
    buttonSteering += std::clamp((returns ? 0 : wanted) - buttonSteering, -most, most);
    return buttonSteering;
}

void ViewInput::SetPedalsAndSteering(f32 throttle, f32 brake, f32 steering) {
    controls.SetThrottle(throttle);
    controls.SetBrake(brake);
    controls.SetSteering(steering);
}

void ViewInput::Publish() {
    if (car)
        car->input = controls;
}

void ViewInput::GiveFeedback(InputDevice& device) {
    if (!car)
        return;
    const CarDynamicsState& dynamics = *car->dynamics;
    if (PadVibration* const motors = device.GetVibration(); motors && controller->vibration) {
        motors->port.SetLargeMotor(
            u8(std::min(platform::truncToUnsigned(dynamics.collisionStrength * motorPerImpulse), 255u)));
        motors->port.SetSmallMotor(dynamics.speed > rumbleFromSpeed && runsOffTarmac(dynamics));
    }
    if (WheelForceFeedback* const forces = device.GetForceFeedback(); forces && controller->forceFeedback) {
        WheelPort& wheel = forces->port;
        if (wheel.GetEffectCount() == 0) {  // the effects last until the wheel is unplugged
            for (const ForceEffect::Kind kind : wheelEffects)
                wheel.CreateEffect(kind);
            givesForces = false;
        }
        if (!std::exchange(givesForces, true)) {
            wheel.SetProperty2(false);
            wheel.StartEffect(centringEffect);
        }
        const f32 share =
            std::lerp(standingCentring, 1.0f, std::min(dynamics.speed / fullCentringSpeed, 1.0f));
        const i32 force = platform::truncToInt(share * 255), stiffness = platform::truncToInt(share * 100);
        wheel.SetEffect6(centringEffect, 0, 0, force, force, stiffness, stiffness);
    }
}

// Without the game's forces a wheel centres by its own spring.
void ViewInput::StopFeedback() {
    const bool gaveForces = std::exchange(givesForces, false);
    InputDevice* const device = GetDeviceState();
    if (!device)
        return;
    if (PadVibration* const motors = device->GetVibration())
        motors->port.StopVibration();
    if (WheelForceFeedback* const forces = device->GetForceFeedback(); forces && gaveForces) {
        forces->port.StopEffect(centringEffect);
        forces->port.SetProperty2(true);
    }
}

}  // namespace corvanta
