#include "modes/network/remote_car.h"

#include <gtest/gtest.h>

#include <cmath>
#include <functional>

#include "track/track_line.h"
#include "world/game_clock.h"

namespace corvanta {
namespace {

class FollowedCar : public testing::Test {
protected:
    static constexpr f32 radius = 100, speed = 50, turnRate = speed / radius;

    FollowedCar() { GameClock::SetRate(50); }

    // The record of a car that goes round a bend to the right.
    static CarStateRecord At(f32 time) {
        const f32 heading = turnRate * time;
        CarStateRecord record{.time = time, .controls = {100, 0, 2000, 0}};
        record.SetPose({radius * (1 - std::cos(heading)), 0, radius * std::sin(heading), 0},
                       {{0, std::sin(heading / 2), 0, std::cos(heading / 2)}});
        return record;
    }
    void Take(const CarStateRecord& record, f32 now) { car.Take(record, now, track); }
    RigidBodyState BodyAt(f32 now) const {
        RigidBodyState body;
        ApplyCarRecord(car.CarriedTo(now), body);
        car.GiveMotion(body, now);
        return body;
    }

    const TrackLine track{"line", {{0, 0, 0, 0}, {0, 0, 2000, 0}, {2000, 0, 2000, 0}}};
    RemoteCar car;
};

TEST_F(FollowedCar, GoesOnBetweenItsRecords) {
    CarStateRecord stampedLate = At(3.04f);
    stampedLate.time += 0.001f;
    Take(At(3), 3.05f);
    Take(stampedLate, 3.09f);

    const RigidBodyState body = BodyAt(3.141f);
    EXPECT_TRUE(body.IsSound());
    EXPECT_LT(length(body.position - At(3.14f).Position()), 0.2f);
    EXPECT_NEAR(std::atan2(body.Forward().x, body.Forward().z), turnRate * 3.14f, 0.002f);
    EXPECT_NEAR(length(body.velocity), speed, 0.05f);
    EXPECT_NEAR(body.angularVelocity.y, turnRate, 0.005f);
    EXPECT_EQ(car.Controls(3.14f), stampedLate.controls);
}

TEST_F(FollowedCar, KeepsItsSpeedWhateverLiesBetweenTwoRecords) {
    const struct {
        const char* name;
        f32 driven, late;  // s; the stamp says more than the simulation has done
    } cases[] = {
        {"a late stamp", 0.04f, 0.02f},
        {"a stall", 0.04f, 0.3f},
        {"a lost record", 0.08f, 0},
        {"a lost record and an early stamp", 0.08f, -0.005f},
        {"a lost record and a stall", 0.08f, 0.1f},
    };
    for (const auto& [name, driven, late] : cases) {
        car = {};
        Take(At(3), 3);
        Take(At(3.04f), 3.04f);
        CarStateRecord record = At(3.04f + driven);
        record.time += late;
        Take(record, record.time);
        EXPECT_NEAR(length(BodyAt(record.time).velocity), speed, 0.5f) << name;
    }
}

TEST_F(FollowedCar, DoesNotLeapToARecordThatComesBeforeItsTime) {
    Take(At(3), 2.98f);
    Take(At(3.04f), 3.02f);
    EXPECT_LT(length(BodyAt(3.02f).position - At(3.02f).Position()), 0.05f);
}

TEST_F(FollowedCar, ComesToRestWithoutRecords) {
    Take(At(3), 3);
    Take(At(3.04f), 3.04f);
    EXPECT_NEAR(length(BodyAt(4).position - At(3.04f).Position()), speed * 0.25f, 0.1f);
    EXPECT_EQ(car.Controls(4).throttle, 100);

    Take(At(3.04f), 4);  // the same once more is no sign of life
    EXPECT_EQ(car.Controls(4.1f), CarControlBlock());
    EXPECT_EQ(BodyAt(4.1f).velocity, v4f());
}

TEST_F(FollowedCar, TakesNoSpeedFromAJumpAndNoControlsBeyondTheirRange) {
    CarStateRecord elsewhere = At(3.04f);
    elsewhere.position[2] = 2500;
    elsewhere.controls = {255, 200, -32000, CarControlBlock::ByAI};
    Take(At(3), 3);
    Take(elsewhere, 3.04f);
    EXPECT_EQ(BodyAt(3.1f).position, elsewhere.Position());
    EXPECT_EQ(car.Controls(3.1f), (CarControlBlock{127, 127, -15000, CarControlBlock::ByAI}));
}

TEST_F(FollowedCar, SkipsRecordsThatMakeNoSense) {
    using Record = CarStateRecord;
    const std::pair<const char*, std::function<void(Record&)>> faults[] = {
        {"no time", [](Record& record) { record.time = NAN; }},
        {"older", [](Record& record) { record.time = 2; }},
        {"from the future", [](Record& record) { record.time = 1e9f; }},
        {"no place", [](Record& record) { record.position[1] = INFINITY; }},
        {"off the track", [](Record& record) { record.position[0] = -1100; }},
        {"in the sky", [](Record& record) { record.position[1] = 1e30f; }},
        {"no rotation", [](Record& record) { std::ranges::fill(record.rotation, 0.0f); }},
        {"a rotation that isn't finite", [](Record& record) { record.rotation[2] = NAN; }},
    };
    Take(At(3), 3);
    for (const auto& [name, spoil] : faults) {
        Record record = At(3.04f);
        record.controls.throttle = 1;
        spoil(record);
        Take(record, 3.04f);
        EXPECT_EQ(BodyAt(3.04f).position, At(3).Position()) << name;
        EXPECT_EQ(car.Controls(3.04f).throttle, 100) << name;
    }
}

}  // namespace
}  // namespace corvanta
