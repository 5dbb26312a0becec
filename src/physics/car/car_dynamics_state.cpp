#include <cmath>

#include "physics/car/car_dynamics.h"

namespace corvanta {
namespace {

constexpr f32 wetTrack = 0.1f;  // level from which on there is water

}  // namespace

void CarDynamics::JudgeState(f32 dt) {
    int soft = 0;
    for (int i = 0; i < wheelCount; ++i)
        soft += ground.offMesh[i] || surfaceKind(dynamics.surface[i]) >= OnGrass;
    offRoad = soft >= 3;
    upset = IsUpset();

    standingTime = dynamics.speed < 1 ? standingTime + dt : 0;
    SetFlag(CarDynamicsState::Standing, standingTime >= 1);
}

bool CarDynamics::IsUpset() const {
    const bool slides = dynamics.speed > 3 && state.ForwardSpeed() < dynamics.speed * 0.5f;
    return state.Up().y < 0.5f || slides;
}

// What the stages haven't written themselves.
void CarDynamics::Publish(f32 dt) {
    dynamics.motion *= 1 / dt;
    dynamics.angularVelocity = state.ToBody(state.angularVelocity);
    dynamics.slide = dynamics.speed > 3 ? std::abs(dot(state.velocity, state.Right())) / dynamics.speed : 0;
    dynamics.brake = drivetrain.brake;
    dynamics.throttle = drivetrain.throttle - drivetrain.brake;

    dynamics.rollingSpeed = dynamics.contactBits = 0;
    for (int i = 0; i < wheelCount; ++i) {
        dynamics.rollingSpeed += dynamics.wheelSpeed[i] * Tyres().Radius;
        if (dynamics.load[i] > 0)
            dynamics.contactBits |= groundedBits(i);
    }
    const bool swims = weather->wetlevel > wetTrack && dynamics.contactBits;
    dynamics.water = swims ? i8(127 * weather->wetlevel) : -1;

    FindGroundBelow();
    for (int i = 0; i < pieceCount; ++i)
        if (!pieces[i].piece.loose)
            pieces[i].piece.groundTriangle = i < wheelCount ? ground.triangles[i] : dynamics.groundTriangle;
}

}  // namespace corvanta
