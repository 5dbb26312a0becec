#include "physics/car/gearbox.h"

#include <algorithm>
#include <cmath>

#include "physics/car/drivetrain.h"
#include "physics/car/failures.h"
#include "physics/parameters/car_parameters.h"

namespace corvanta {
namespace {

constexpr f32 changePause = 0.15f;  // s, between the starts of two changes

}  // namespace

f32 Gearbox::Ratio(i32 gear) const {
    if (gear == 0)
        return 0;
    return gear < 0 ? -model.Reverse : model.Ratio[gear - 1];
}

// The next forward gear that hasn't failed, or 0.
i32 Gearbox::WholeGear(i32 from, i32 step) const {
    for (i32 gear = from + step; gear >= 1 && gear <= model.GearCount; gear += step)
        if (!(car.failures & gearFailureOf(gear)))
            return gear;
    return 0;
}

void Gearbox::ShiftTo(i32 gear) {
    if (IsChanging() || state.sinceChange < changePause || gear == car.gear)
        return;
    state.nextGear = gear;
    state.changeTime = gear > car.gear ? model.UpTime : model.DownTime;
    state.sinceChange = 0;
    car.Set(CarDynamicsState::ChangingGear, true);
}

void Gearbox::JumpOut(f32 time) {
    state = {.nextGear = car.gear, .changeTime = std::max(state.changeTime, std::min(time, longestChange))};
    car.Set(CarDynamicsState::ChangingGear, true);
}

void Gearbox::Run(const GearboxInput& input, f32 h) {
    state.sinceChange += h;
    if (IsChanging()) {
        state.changeTime = std::max(state.changeTime - h, 0.0f);
        if (state.changeTime == 0) {
            car.gear = i8(state.nextGear);
            car.Set(CarDynamicsState::ChangingGear, false);
        }
        return;
    }
    if (car.Is(CarDynamicsState::Held))
        return;

    const i32 gear = car.gear, higher = WholeGear(gear, 1), lower = WholeGear(gear, -1);
    if (gear > 0 && car.failures & gearFailureOf(gear))
        ShiftTo(lower ? lower : higher);
    else if (input.isAutomatic)
        ChangeByItself(input, higher, lower);
    else
        ChangeByButtons(input, higher, lower);
}

void Gearbox::ChangeByItself(const GearboxInput& input, i32 higher, i32 lower) {
    const f32 most = engine.MaxSpeed;
    if (car.gear == 0)
        ShiftTo(higher);
    if (car.gear <= 0)
        return;
    // The speed over the road counts too, so that wheelspin doesn't cause an upshift.
    if (higher && car.engineSpeed > model.UpSpeed * most &&
        input.rollingSpeed * Ratio(car.gear) > 0.9f * most)
        ShiftTo(higher);
    else if (lower && input.rollingSpeed * Ratio(lower) < model.DownSpeed * most)
        ShiftTo(lower);
}

// Neutral and reverse come below the lowest gear, for a car that stands.
void Gearbox::ChangeByButtons(const GearboxInput& input, i32 higher, i32 lower) {
    const i32 gear = car.gear;
    if (input.up && (higher || gear < 0))
        ShiftTo(gear < 0 ? 0 : higher);
    if (!input.down)
        return;
    if (lower) {
        if (input.rollingSpeed * Ratio(lower) <= overspeed * engine.CutSpeed)
            ShiftTo(lower);
    } else if (gear >= 0 && std::abs(input.forwardSpeed) < turningSpeed) {
        ShiftTo(gear > 0 ? 0 : -1);
    }
}

}  // namespace corvanta
