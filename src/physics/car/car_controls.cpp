#include <algorithm>
#include <cmath>

#include "physics/car/machine.h"

namespace corvanta {
namespace {

// Takes a setting from outside: clamped to its range, or ignored if it isn't finite.
void set(f32& setting, f32 value, f32 lowest, f32 highest) {
    if (std::isfinite(value))
        setting = std::clamp(value, lowest, highest);
}

}  // namespace

void CarDynamics::SetControls(const CarControlBlock& block) {
    using State = CarDynamicsState;
    CarControls& controls = machine->controls;
    controls.throttle = block.Throttle();
    controls.brake = block.Brake();
    controls.steering = block.Steering();

    // A button changes gear once for each press.
    const bool up = block.buttons & CarControlBlock::GearUp, down = block.buttons & CarControlBlock::GearDown;
    controls.gearUp = up && !telemetry.Is(State::GearUpPressed);
    controls.gearDown = down && !telemetry.Is(State::GearDownPressed);
    telemetry.Set(State::GearUpPressed, up);
    telemetry.Set(State::GearDownPressed, down);

    const bool byAI = block.buttons & CarControlBlock::ByAI;
    if (telemetry.IsDrivenByAI() && !byAI)
        ReleaseHold();
    telemetry.Set(State::Automatic, byAI);
}

void CarDynamics::SetBrakeBias(f32 frontShare) { set(telemetry.brakeBias, frontShare, 0.2f, 0.8f); }
void CarDynamics::SetTractionLevel(f32 level) { set(telemetry.tractionControl, level, 0, 1); }
void CarDynamics::SetAutomaticGears(bool on) { machine->controls.automaticGears = on; }
void CarDynamics::SetAntiLock(i32 level) { machine->controls.antiLock = std::clamp(level, 0, 3); }

void CarDynamics::SetFuel(f32 litres) {
    set(telemetry.fuel, litres, 0, telemetry.fuelCapacity);
    telemetry.Set(CarDynamicsState::LowFuel, false);
    telemetry.Set(CarDynamicsState::OutOfFuel, false);
}

void CarDynamics::ChangeTyres(i32 type) { FitTyres(type, telemetry.softness); }

void CarDynamics::FitTyres(i32 type, i32 softness) {
    CarFigures& figures = machine->figures;
    const TyreModel* const fresh = type >= 0 && type <= 2 ? figures.FindTyres(type, softness) : nullptr;
    if (!fresh)
        return;
    figures.tyres = fresh;
    telemetry.compound = i8(type);
    telemetry.softness = softness == 1;
    machine->tyres.Renew(machine->ground.state.airTemperature);
}

void CarDynamics::GetSetup(DriverSetup& setup) const {
    machine->figures.GetSetup(setup);
    setup.tyres = telemetry.compound;
    setup.compound = telemetry.softness;
    setup.unusedB = 0;
    setup.fuel = telemetry.fuel;
    setup.fuelCapacity = telemetry.fuelCapacity;
}

void CarDynamics::ApplySetup(const DriverSetup& setup) {
    machine->figures.ApplySetup(setup);
    SetFuel(setup.fuel);
    if (setup.tyres != telemetry.compound || setup.compound != telemetry.softness)
        FitTyres(setup.tyres, setup.compound);
    UseFigures();
}

}  // namespace corvanta
