#include "physics/car/car_dynamics.h"

namespace corvanta {
namespace {

constexpr f32 bentToe = 0.03f;  // outwards, of a wheel whose suspension is broken
constexpr f32 heavySteering = 0.4f;

}  // namespace

void CarDynamics::Steer(f32 h, WheelSteps& wheels) {
    const SteeringModel& model = figures.steering;
    const f32 most = model.Rate * h * (telemetry.failures & HeavySteering ? heavySteering : 1);
    telemetry.steering += std::clamp(controls.steering - telemetry.steering, -most, most);

    const f32 fade = state.ForwardSpeed() / model.FadeSpeed;
    const f32 inner = telemetry.steering * model.Lock * model.LockScale / (1 + fade * fade);
    const f32 outer = inner * model.Ackermann;
    wheels[0].steer = inner < 0 ? inner : outer;
    wheels[1].steer = inner < 0 ? outer : inner;
    if (!Has(Suspensions))
        for (int i = 0; i < wheelCount; ++i)
            if (!Has(suspensionOf(i)))
                wheels[i].steer += isLeft(i) ? -bentToe : bentToe;
    telemetry.steerLeft = wheels[0].steer;
    telemetry.steerRight = wheels[1].steer;
}

}  // namespace corvanta
