#include <gtest/gtest.h>

#include "core/data_registry.h"
#include "tests/physics/driven_car.h"
#include "tests/support/published.h"
#include "world/weather_state.h"

namespace corvanta {
namespace {

using State = CarDynamicsState;

// What pictures, sound and the player's screen read.
TEST(PublishedCar, TellsWhatItDoes) {
    struct Case {
        const char* name;
        void (*drive)(DrivenCar& drive);
        i64 (*value)(const State& car);
        i64 wanted;
    };
    const auto stand = [](DrivenCar& drive) { drive.Drive(1.1f); };
    const auto fly = [](DrivenCar& drive) {
        drive.car.state.position.y = 5;
        drive.Drive(0.1f);
    };
    const auto spin = [](DrivenCar& drive) {
        drive.car.ApplyFailure(TractionControlLost);
        drive.Drive(1.1f);
        drive.throttle = 1;
        drive.Drive(0.25f);
    };
    const auto lock = [](DrivenCar& drive) {
        drive.car.ApplyFailure(AntiLockLost);
        drive.RollAt(40);
        drive.brake = 1;
        drive.Drive(0.5f);
    };
    const auto overrev = [](DrivenCar& drive) {
        drive.car.SetAutomaticGears(false);
        drive.RollAt(80);
        drive.car.telemetry.gear = 1;
        drive.Drive(0.5f);
    };
    const auto breakWheels = [](DrivenCar& drive) {
        drive.Drive(0.1f);
        drive.car.DetachPieces(Wheels);
        drive.Drive(0.1f);
    };
    const auto bendSuspension = [](DrivenCar& drive) {
        drive.car.telemetry.parts &= ~suspensionOf(0);
        drive.Drive(1);
    };
    const auto tumble = [](DrivenCar& drive) {
        drive.car.PlaceAt({}, 1.5708f);
        drive.car.state.position.y = 50;
        drive.car.state.angularVelocity = {0, 0, 1, 0};
        drive.Drive(0.02f);
    };
    const auto revOut = [](DrivenCar& drive) {
        drive.car.SetAutomaticGears(false);
        drive.throttle = 1;
        drive.Drive(10);
    };
    const auto beginInNeutral = [](DrivenCar& drive) {
        drive.car.telemetry.gear = 0;
        drive.Drive(0.5f);
    };
    const auto roll = [](DrivenCar& drive) { drive.RollAt(20); };
    const auto gear = [](const State& car) { return i64(car.gear); };
    const auto pitchesBack = [](const State& car) { return i64(car.angularVelocity.x < -0.9f); };
    const auto rolling = [](const State& car) { return i64(car.rollingSpeed + 0.5f); };
    const auto isWarmer = [](const State& car) { return i64(car.engineTemperature > 69.5f); };
    const auto travel = [](const State& car) { return i64(car.travel[0] * 1000); };
    const auto engineSpeed = [](const State& car) { return i64(car.engineSpeed); };
    const auto brake = [](DrivenCar& drive) {
        drive.RollAt(40);
        drive.brake = 1;
        drive.Drive(0.3f);
    };
    const auto brakeWithSlip = [](DrivenCar& drive) {
        drive.car.SetAntiLock(3);
        drive.RollAt(40);
        drive.brake = 1;
        drive.Drive(0.3f);
    };
    const auto wheelsOnGround = [](const State& car) { return i64(car.contactBits); };
    const auto leftWheel = [](const State& car) { return i64(car.steerLeft * 1000); };
    const auto skids = [](const State& car) { return i64(car.slipAmount[0] >= 25); };
    const auto slipsWildly = [](const State& car) { return i64(car.wheelSpeed[2] > 90); };
    const auto tyreHeat = [](const State& car) { return i64(car.tyreTemperature[0]); };
    const auto brakeHeat = [](const State& car) { return i64(car.brakeTemperature[0]); };
    const auto revLimit = [](const State& car) { return i64(car.revLimit); };
    const auto slips = [](const State& car) { return i64(car.slipFlags); };
    const auto stands = [](const State& car) { return i64(car.flags & State::Standing); };
    const auto water = [](const State& car) { return i64(car.water); };
    const Case cases[] = {
        {"standing: wheels on the ground", stand, wheelsOnGround, 0xf0f},
        {"standing: slip", stand, slips, 0},
        {"standing: flag", stand, stands, State::Standing},
        {"standing: water", stand, water, 63},
        {"standing: brakes, which are as warm as the air", stand, brakeHeat, 25},
        {"standing: rev limit", stand, revLimit, 1958},
        {"standing: the engine warms up", stand, isWarmer, 1},
        {"rolling: all wheels together", roll, rolling, 80},
        {"tumbling: about the body's axes", tumble, pitchesBack, 1},
        {"automatic, but in neutral: gear", beginInNeutral, gear, 1},
        {"in first gear for long: engine speed", revOut, engineSpeed, 1988},
        {"standing: tyres, which only a rule lets cool", stand, tyreHeat, 95},
        {"flying: wheels on the ground", fly, wheelsOnGround, 0},
        {"flying: water", fly, water, -1},
        {"without wheels: wheels on the ground", breakWheels, wheelsOnGround, 0},
        {"with a bent suspension: travel", bendSuspension, travel, 200},
        {"with a bent suspension: angle of the wheel", bendSuspension, leftWheel, -30},
        {"spinning its wheels: slip", spin, slips, 0xc0},
        {"spinning its wheels: wildly", spin, slipsWildly, 1},
        {"spinning its wheels: flag", spin, stands, 0},
        {"spinning its wheels: gear", spin, gear, 1},
        {"with locked wheels: slip", lock, slips, 0xf00},
        {"braking with anti-lock: heard", brake, skids, 0},
        {"braking with less of it: heard", brakeWithSlip, skids, 1},
        {"in too low a gear: engine speed", overrev, engineSpeed, 2029},
    };
    WeatherState weather{.wetlevel = 0.5f};
    DataRegistry::Publish(StringRef("weather").hash(), &weather, sizeof weather);
    for (const Case& row : cases) {
        DrivenCar drive(50);
        row.drive(drive);
        EXPECT_EQ(row.value(published<State>("car00.dynamics")), row.wanted) << row.name;
    }
    DataRegistry::Withdraw(StringRef("weather").hash());
}

TEST(PublishedCar, ItsWheelsTurnWithoutJumps) {
    DrivenCar drive(50);
    drive.RollAt(20);
    const State& car = drive.car.telemetry;
    for (int step = 0; step < 100; ++step) {
        const f32 before = car.wheelAngle[0];
        drive.Step();
        EXPECT_LE(std::abs(car.wheelAngle[0]), 3.1416f);
        EXPECT_NEAR(std::cos(car.wheelAngle[0] - before), std::cos(car.wheelSpeed[0] * 0.02f), 0.01f);
    }
}

TEST(PublishedCar, HearsItsFloorHitTheGroundOnce) {
    DrivenCar drive(50);
    drive.car.state.position.y += 1;
    f32 heard = 0;
    int touches = 0;
    for (int step = 0; step < 200; ++step) {
        drive.Step();
        touches += drive.car.telemetry.contactFlag;
        heard += drive.car.telemetry.floorImpactSpeed;
    }
    EXPECT_EQ(touches, 1);
    EXPECT_NEAR(heard, 4, 0.5f) << "m/s, after a fall of a metre";
}

}  // namespace
}  // namespace corvanta
