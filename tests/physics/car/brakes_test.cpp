#include "physics/car/brakes.h"

#include <gtest/gtest.h>

#include "physics/car/failures.h"
#include "physics/parameters/car_parameters.h"

namespace corvanta {
namespace {

TEST(Brakes, GiveAShareOfTheirTorqueByTheirStateAndTheWheelsSlip) {
    struct Case {
        const char* name;
        f32 share;
        f32 temperature = 500, wear = 0;
        u32 failures = 0;
        i32 antiLock = 0;
        f32 speed = 50;
    };
    const Case cases[] = {
        {"warm", 1},
        {"cold", 0.75f, 20},
        {"hot", 0.84f, 1150},
        {"glowing", 0.4f, 3000},
        {"worn", 0.75f, 500, 1},
        {"broken", 0.3f, 500, 0, brakeFailureOf(0)},
        {"another one is broken", 1, 500, 0, brakeFailureOf(1)},
        {"early anti-lock", 0.2f, 500, 0, 0, 1},
        {"late anti-lock", 1, 500, 0, 0, 3},
        {"lost anti-lock", 1, 500, 0, AntiLockLost, 1},
        {"anti-lock of a car that nearly stands", 1, 500, 0, 0, 1, 1},
    };
    const BrakeModel model;
    const CarRules rules;
    for (const Case& row : cases) {
        SCOPED_TRACE(row.name);
        CarDynamicsState car;
        car.brakeBias = 0.6f;
        car.brakeTemperature[0] = row.temperature;
        car.brakeWear[0] = row.wear;
        car.failures = row.failures;
        const BrakeInput input{.pedal = 0.5f,
                               .antiLock = row.antiLock,
                               .velocity = {0, 0, row.speed, 0},
                               .slipRatio = -0.125f,
                               .peakSlip = 0.1f};
        const f32 torque = Brakes(rules, car).Torque(model, input, 0.005f);
        EXPECT_NEAR(torque, row.share * model.MaxTorque * 0.5f * 0.3f, 1);
    }
}

}  // namespace
}  // namespace corvanta
