#include "modes/network/predicted_car.h"

#include <gtest/gtest.h>

#include "modes/network/car_state_record.h"
#include "world/game_clock.h"

namespace corvanta {
namespace {

// A car that goes straight on at 50 m/s in its master's game. By the physics of the player's own game it
// turns a little, and tends to 53 m/s.
class DriftingCar : public testing::Test {
protected:
    static constexpr f32 speed = 50, step = 0.02f, delay = 0.3f;  // the last from a step to its record

    DriftingCar() {
        GameClock::SetRate(50);
        body.position = MastersPlace();
        body.velocity = {0, 0, speed, 0};
        car.Begin(body, time);
    }

    v4f MastersPlace() const { return {0, 0, speed * f32(time), 0}; }
    CarStateRecord RecordNow(v4f aside = {}, Quaternion turn = {{0, 0, 0, 1}}) const {
        CarStateRecord made;
        made.time = f32(time) - delay;
        made.SetPose(MastersPlace() - v4f{0, 0, speed * delay, 0} + aside, turn);
        return made;
    }
    bool Drive(int steps, f32 stall = 0) {
        bool follows = true;
        for (int i = 0; i < steps; ++i) {
            time += step + std::exchange(stall, 0);
            body.velocity.z += (speed + 3 - body.velocity.z) * step;
            body.position = body.position + body.velocity * step;
            body.rows = Matrix::RotationY(0.1f * step) * body.rows;
            if (i % 2)
                record = RecordNow();
            follows &= car.Follow(body, time, record, false);
        }
        return follows;
    }

    PredictedCar car;
    RigidBodyState body;
    f64 time = 7;
    CarStateRecord record = RecordNow();
};

TEST_F(DriftingCar, StaysWhereItsMasterWillHaveIt) {
    for (const f32 stall : {0.0f, 0.1f}) {
        EXPECT_TRUE(Drive(200, stall));
        EXPECT_LT(length(body.position - MastersPlace()), 1);
        EXPECT_LT(std::abs(body.Forward().x), 0.1f);
    }
}

TEST_F(DriftingCar, BeginsAnewAfterWhatNobodyForesees) {
    ASSERT_TRUE(Drive(50));
    const struct {
        const char* name;
        v4f aside;
        Quaternion turn;
    } cases[] = {
        {"put elsewhere", {9, 0, 0, 0}, {{0, 0, 0, 1}}},
        {"spun", {}, {{0, 0.7f, 0, 0.7f}}},
        {"on its side", {}, {{0, 0, 0.7f, 0.7f}}},
    };
    time += step;
    for (const auto& [name, aside, turn] : cases) {
        PredictedCar copy = car;
        RigidBodyState copiedBody = body;
        EXPECT_FALSE(copy.Follow(copiedBody, time, RecordNow(aside, turn), false)) << name;
    }
    EXPECT_FALSE(Drive(1, 0.5f)) << "its machine stood still";
}

}  // namespace
}  // namespace corvanta
