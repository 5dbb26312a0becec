#include "tests/support/key_driver.h"

#include "race/race_world.h"
#include "tests/support/sample_game.h"

namespace corvanta {

KeyDriver::KeyDriver(const CarLogic& playersCar)
    : eyes(playersCar.world.racingLine, LineFollower::Closed, playersCar.world.trackData.racingLines->bends),
      car(playersCar) {
    eyes.style.bendShare = 0.9f;
    eyes.style.braking = 20;
}

KeyDriver::KeyDriver(const CarLogic& playersCar, PitLine)
    : eyes(*playersCar.world.trackData.pitLine, LineFollower::Open,
           playersCar.world.trackData.racingLines->entries[RacingLine::pitLine].bends),
      car(playersCar) {}

void KeyDriver::Hold(const char* button, bool down) {
    sample_game::Act(std::string(down ? "pad0 press " : "pad0 release ") + button);
}

void KeyDriver::ChooseKeys() {
    const CarControlBlock wanted = eyes.Controls(car.dynamics);
    const RigidBodyState& body = car.dynamics.state;
    const f32 sight = 6 + 0.45f * car.Speed();  // m
    const v4f ahead = body.ToBody(eyes.PointAt(eyes.Way() + sight) - body.position);
    const f32 turnRate = 2 * car.Speed() * ahead.x / (sight * sight);  // rad/s, on an arc to that point
    const f32 lacking = turnRate - dot(body.angularVelocity, body.Up());
    Hold("right", lacking > 0.03f && turnRate > 0);
    Hold("left", lacking < -0.03f && turnRate < 0);
    Hold("cross", wanted.throttle > 60);
    Hold("square", wanted.brake > 15);
}

}  // namespace corvanta
