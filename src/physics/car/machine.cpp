#include "physics/car/machine.h"

#include "world/server_options.h"

namespace corvanta {

CarDynamics::Machine::Machine(CarDynamics& dynamics, StringRef carName)
    : body(dynamics.state),
      car(dynamics.telemetry),
      ground(dynamics.telemetry),
      suspension(figures, dynamics, dynamics.telemetry),
      tyres(rules, dynamics, dynamics.telemetry),
      brakes(rules, dynamics.telemetry),
      drivetrain(figures, rules, controls, body, dynamics.telemetry),
      aerodynamics(figures, dynamics, car),
      bodywork(carName, figures, suspension, ground.state, body, dynamics.telemetry),
      reliability(dynamics.options.scaleFailures, dynamics.telemetry) {}

void CarDynamics::Machine::RollWheels(const WheelSteps& wheels, f32 h) {
    const TyreModel& tyre = TyresInUse();
    for (int i = 0; i < wheelCount; ++i) {
        const Traction traction = tyres.Grip(tyre, i, wheels[i], h);
        const f32 braking = brakes.Torque(BrakesInUse(),
                                          {.wheel = i,
                                           .pedal = drivetrain.pedals.brake,
                                           .antiLock = car.IsDrivenByAI() ? 1 : controls.antiLock,
                                           .velocity = body.VelocityAt(wheels[i].contact),
                                           .slipRatio = tyres.state.slipRatio[i],
                                           .peakSlip = tyre.SlipLong},
                                          h);
        tyres.Spin(tyre, i, wheels[i], traction, braking, h);
    }
}

}  // namespace corvanta
