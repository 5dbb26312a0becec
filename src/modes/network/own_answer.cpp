#include "modes/network/own_answer.h"

#include <algorithm>

#include "physics/car/car_dynamics.h"
#include "world/game_clock.h"

namespace corvanta {
namespace {

// What controls do within a round trip. More comes of a spin, in which the two games' physics soon differ.
constexpr f32 mostTwist = 2;    // rad/s
constexpr f32 mostTurn = 0.3f;  // rad

}  // namespace

void OwnAnswer::Forget() {
    count = 0;
    given.reset();
}

void OwnAnswer::Note(const CarDynamics& car) {
    if (car.telemetry.contactKind != NoContact)
        Forget();  // only the master knows how that goes on
    if (!given)
        return;
    const v4f up = car.state.Up(), push = car.state.velocity - given->velocity;
    steps[count++ % steps.size()] = {push - up * dot(push, up),
                                     dot(car.state.angularVelocity - given->angularVelocity, up),
                                     dot(car.state.angularVelocity, up) * GameClock::Step()};
}

void OwnAnswer::AddTo(RigidBodyState& body, f32 carried, f32 lacking) {
    const u32 known = std::min(count, u32(steps.size()));
    f32 turn = -dot(body.angularVelocity, body.Up()) * std::min(carried, f32(known) * GameClock::Step());
    f32 twist = 0;
    for (u32 age = 0; age < known; ++age) {
        const Step& step = steps[(count - 1 - age) % steps.size()];
        const f32 later = lacking / GameClock::Step() - f32(age);
        turn += step.turn * std::clamp(later, 0.0f, 1.0f);
        // The record's motion was measured over two steps, and is a step older than its pose.
        const f32 share = std::clamp(later + 1, 0.0f, 1.0f);
        body.velocity = body.velocity + step.push * share;
        twist += step.twist * share;
    }
    body.angularVelocity = body.angularVelocity + body.Up() * std::clamp(twist, -mostTwist, mostTwist);
    body.rows = Matrix::RotationY(std::clamp(turn, -mostTurn, mostTurn)) * body.rows;
    given = body;
}

}  // namespace corvanta
