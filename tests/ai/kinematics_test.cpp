#include "ai/kinematics.h"

#include <gtest/gtest.h>

namespace corvanta {
namespace {

constexpr f32 stepTime = 0.02f, cruisingSpeed = 60;  // s, m/s
constexpr MapVector alongZ{0, 1};

Kinematics carAtSpeed() { return Kinematics::FirstSeen({0, 0}, {0, cruisingSpeed}, alongZ, alongZ); }

TEST(Kinematics, KnowTheSpeedOfACarThatIsFirstSeen) {
    const MapVector askew{0.6f, 0.8f};
    const Kinematics motion = Kinematics::FirstSeen({}, {0, cruisingSpeed}, alongZ, askew);
    EXPECT_FLOAT_EQ(motion.forwardSpeed, cruisingSpeed);
    EXPECT_FLOAT_EQ(motion.lineSpeed, 0.8f * cruisingSpeed);
    EXPECT_EQ(motion.forwardAcceleration, 0);
}

TEST(Kinematics, FollowWhatACarCanDoAndBelieveInACrashLittleByLittle) {
    const struct {
        const char* name;
        f32 newSpeed;
        f32 acceleration, seenSpeed;
    } cases[] = {
        {"at an even cruisingSpeed", cruisingSpeed, 0, cruisingSpeed},
        {"braking", cruisingSpeed - 0.8f, -40, cruisingSpeed - 0.8f},
        {"into a wall", 0, -56.284f, cruisingSpeed - 1.12568f},
        {"hit from behind", cruisingSpeed + 10, 20.7546f, cruisingSpeed + 0.415092f},
    };
    for (const auto& row : cases) {
        Kinematics motion = carAtSpeed();
        const MapVector acceleration = motion.Update({0, row.newSpeed * stepTime}, alongZ, stepTime);
        EXPECT_NEAR(acceleration.z, (row.newSpeed - cruisingSpeed) / stepTime, 0.01f) << row.name;
        EXPECT_NEAR(motion.forwardAcceleration, row.acceleration, 0.01f) << row.name;
        EXPECT_NEAR(motion.forwardSpeed, row.seenSpeed, 0.001f) << row.name;
    }
}

}  // namespace
}  // namespace corvanta
