#include <cmath>

#include "physics/car/machine.h"
#include "world/weather_state.h"

namespace corvanta {
namespace {

constexpr f32 wetTrack = 0.1f;  // level above which there is water on the track

}  // namespace

void CarDynamics::JudgeState(f32 dt) {
    offRoad = machine->ground.IsOffRoad();
    upset = IsUpset();

    standingTime = telemetry.speed < 1 ? standingTime + dt : 0;
    telemetry.Set(CarDynamicsState::Standing, standingTime >= 1);
}

bool CarDynamics::IsUpset() const {
    const bool slides = telemetry.speed > 3 && state.ForwardSpeed() < telemetry.speed * 0.5f;
    return state.Up().y < 0.5f || slides;
}

// Fills in the telemetry that the stages haven't written themselves.
void CarDynamics::Publish(f32 dt) {
    telemetry.motion *= 1 / dt;
    telemetry.angularVelocity = state.ToBody(state.angularVelocity);
    telemetry.slide =
        telemetry.speed > 3 ? std::abs(dot(state.velocity, state.Right())) / telemetry.speed : 0;
    const Pedals& pedals = machine->drivetrain.pedals;
    telemetry.brake = pedals.brake;
    telemetry.throttle = pedals.throttle - pedals.brake;

    telemetry.rollingSpeed = telemetry.contactBits = 0;
    for (int i = 0; i < wheelCount; ++i) {
        telemetry.rollingSpeed += telemetry.wheelSpeed[i] * machine->TyresInUse().Radius;
        if (telemetry.load[i] > 0)
            telemetry.contactBits |= groundedBits(i);
    }
    const bool swims = weather->wetlevel > wetTrack && telemetry.contactBits;
    telemetry.water = swims ? i8(127 * weather->wetlevel) : -1;

    machine->ground.FindBelow(state.position);
    machine->bodywork.CarryPieces();
}

}  // namespace corvanta
