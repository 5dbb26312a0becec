#include "physics/car/steering.h"

#include <algorithm>

#include "physics/car/failures.h"
#include "physics/parameters/car_parameters.h"

namespace corvanta {
namespace {

constexpr f32 bentToe = 0.03f;
constexpr f32 heavySteering = 0.4f;

}  // namespace

void steer(const SteeringModel& model, f32 wanted, f32 forwardSpeed, CarDynamicsState& car, f32 h,
           WheelSteps& wheels) {
    const f32 most = model.Rate * h * (car.failures & HeavySteering ? heavySteering : 1);
    car.steering += std::clamp(wanted - car.steering, -most, most);

    const f32 fade = forwardSpeed / model.FadeSpeed;
    const f32 inner = car.steering * model.Lock * model.LockScale / (1 + fade * fade);
    const f32 outer = inner * model.Ackermann;
    wheels[0].steer = inner < 0 ? inner : outer;
    wheels[1].steer = inner < 0 ? outer : inner;
    if (!car.Has(Suspensions))
        for (int i = 0; i < wheelCount; ++i)
            if (!car.Has(suspensionOf(i)))
                wheels[i].steer += isLeft(i) ? -bentToe : bentToe;
    car.steerLeft = wheels[0].steer;
    car.steerRight = wheels[1].steer;
}

}  // namespace corvanta
