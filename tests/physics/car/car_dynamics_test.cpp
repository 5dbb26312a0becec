#include "physics/car/car_dynamics.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstring>
#include <limits>

#include "core/text/string.h"
#include "physics/car/car_state_buffer.h"
#include "tests/support/car_world.h"
#include "tests/support/published.h"

namespace corvanta {
namespace {

constexpr f32 nan = std::numeric_limits<f32>::quiet_NaN();

TEST(CarDynamics, PublishesItselfAndItsPieces) {
    const StringRef pieces[] = {".wheel_fl", ".wheel_fr",  ".wheel_rr", ".wheel_rl",
                                ".nose",     ".frontwing", ".rearwing"};
    {
        const ReferenceCar car("car07");
        EXPECT_EQ(published<CarDynamicsState>("car07.dynamics").parts, AllParts);
        EXPECT_EQ(published<RigidBodyState>("car07.rigidbody").solid, 1u);
        for (const StringRef piece : pieces) {
            EXPECT_EQ(published<RigidBodyState>(String("car07", piece, ".rigidbody")).solid, 1u)
                << piece.text;
            EXPECT_EQ(published<PieceState>(String("car07", piece)).groundTriangle, -1) << piece.text;
        }
    }
    EXPECT_EQ(published<CarDynamicsState>("car07.dynamics").parts, 0u);
    EXPECT_EQ(published<PieceState>("car07.nose").groundTriangle, 0);
}

TEST(CarDynamics, StandsUprightWhereItIsPlaced) {
    ReferenceCar car;
    car.state.velocity = {1, 2, 3, 0};
    car.telemetry.gear = 5;
    car.telemetry.engineSpeed = 1500;
    car.telemetry.steerLeft = car.telemetry.tyreSlip[0] = 0.2f;
    car.telemetry.flags = CarDynamicsState::ChangingGear | CarDynamicsState::BrakeReleased;
    car.Hold();
    car.PlaceAt({3, 7, -20, 1}, 0.5f);
    EXPECT_EQ(car.state.position, (v4f{3, 0.28f, -20, 0})) << "on flat ground, whatever the height asked for";
    EXPECT_EQ(car.state.Up(), (v4f{0, 1, 0, 0}));
    EXPECT_NEAR(car.state.Forward().x, 0.4794f, 0.0005f);
    EXPECT_NEAR(car.state.Right().z, -0.4794f, 0.0005f);
    EXPECT_EQ(car.state.velocity, v4f());
    EXPECT_EQ(car.telemetry.gear, 1);
    EXPECT_EQ(car.telemetry.steerLeft, 0) << "before the next step, which a paused game doesn't make";
    EXPECT_EQ(car.telemetry.tyreSlip[0], 0);
    EXPECT_EQ(car.telemetry.engineSpeed, 420) << "it idles";
    EXPECT_EQ(car.telemetry.engineTemperature, 69);
    EXPECT_EQ(car.telemetry.flags, 0u);
    EXPECT_FALSE(car.IsHeld());
}

TEST(CarDynamics, KeepsItsPlaceAndHeadingWhileItIsHeld) {
    CarWorld cars;
    ReferenceCar car;
    car.PlaceAt({3, 0, -20, 0}, 0.5f);
    car.Hold();
    const v4f forward = car.state.Forward();
    for (int i = 0; i < 100; ++i) {
        car.AddForce({5000, 0, 9000, 0}, car.state.position + v4f{0, 0, 2, 0});
        cars.Step(1);
    }
    EXPECT_EQ(car.state.position.x, 3);
    EXPECT_EQ(car.state.position.z, -20);
    EXPECT_NEAR(car.state.Forward().x, forward.x, 1e-4f);
    EXPECT_EQ(car.state.angularVelocity.y, 0);
}

TEST(CarDynamics, IsReleasedWhenAPlayerTakesItBack) {
    ReferenceCar car;
    const CarControlBlock player{.throttle = 127}, ai{.throttle = 127, .buttons = CarControlBlock::ByAI};
    car.state.velocity = {0, 0, 9, 0};
    car.Hold();
    EXPECT_EQ(car.state.velocity, v4f());
    car.SetControls(player);
    EXPECT_TRUE(car.IsHeld()) << "a pedal ends no hold";
    car.SetControls(ai);
    EXPECT_TRUE(car.IsHeld());
    car.SetControls(player);
    EXPECT_FALSE(car.IsHeld());
}

TEST(CarDynamics, IsUpsetWhenItSlidesOrHasTippedOver) {
    struct Case {
        const char* name;
        f32 lean;
        v4f velocity;
        bool upset, atRest;
    };
    const Case cases[] = {
        {"stands", 0, {}, false, false},
        {"drives", 0, {3, 0, 10, 0}, false, false},
        {"slides", 0, {10, 0, 3, 0}, true, false},
        {"goes backwards", 0, {0, 0, -10, 0}, true, false},
        {"lies on its side", 1.5f, {}, true, true},
        {"rolls over", 1.5f, {0, 0, 20, 0}, true, false},
    };
    for (const Case& row : cases) {
        CarWorld cars;
        ReferenceCar car;
        car.state.rows = Matrix::RotationZ(row.lean);
        car.state.position.y += 0.3f * row.lean;
        car.state.velocity = row.velocity;
        cars.Step(1);
        EXPECT_EQ(bool(car.upset), row.upset) << row.name;
        EXPECT_EQ(car.IsAtRest(), row.atRest) << row.name;
    }
}

TEST(CarDynamics, IsOffTheRoadWithThreeWheels) {
    for (int wheels = 0; wheels <= wheelCount; ++wheels) {
        CarWorld cars;
        ReferenceCar car;
        std::fill_n(car.telemetry.surface, wheels, 17);  // grass
        cars.Step(1);
        EXPECT_EQ(bool(car.offRoad), wheels >= 3) << wheels;
    }
}

TEST(CarDynamics, BringsSettingsIntoTheirRange) {
    ReferenceCar car;
    struct Case {
        const char* name;
        void (CarDynamics::*set)(f32 value);
        f32 CarDynamicsState::*setting;
        f32 value, result;
    };
    const Case cases[] = {
        {"brake bias", &CarDynamics::SetBrakeBias, &CarDynamicsState::brakeBias, 0.9f, 0.8f},
        {"brake bias, not a number", &CarDynamics::SetBrakeBias, &CarDynamicsState::brakeBias, nan, 0.8f},
        {"traction control", &CarDynamics::SetTractionLevel, &CarDynamicsState::tractionControl, -1, 0},
        {"fuel beyond the tank", &CarDynamics::SetFuel, &CarDynamicsState::fuel, 500, 95},
        {"fuel", &CarDynamics::SetFuel, &CarDynamicsState::fuel, 20, 20},
        {"fuel, not a number", &CarDynamics::SetFuel, &CarDynamicsState::fuel, nan, 20},
    };
    for (const Case& row : cases) {
        (car.*row.set)(row.value);
        EXPECT_EQ(car.telemetry.*row.setting, row.result) << row.name;
    }
}

TEST(CarDynamics, TakesControlsBeyondTheirRangeAsFull) {
    CarWorld cars;
    ReferenceCar car;
    car.SetControls({.throttle = 255, .brake = 255, .steering = 32767});
    car.SetAntiLock(4);
    car.SetFailureScale(0);
    cars.Step(50);
    EXPECT_EQ(car.telemetry.steering, 1);
    EXPECT_EQ(car.telemetry.brake, 1);
    EXPECT_EQ(car.telemetry.throttle, 0) << "less the brake";
    CarStateBuffer state;
    car.SaveState(state);
    EXPECT_EQ(state.antiLock, 3);
    EXPECT_EQ(state.failureScale, 0.01f);
}

TEST(CarDynamics, GoesOnFromItsLastPlaceWhenSomebodySpoilsIt) {
    CarWorld cars;
    ReferenceCar car;
    cars.Step(2);
    const v4f place = car.state.position;
    car.state.position.x = nan;
    cars.Step(1);
    EXPECT_LT(length(car.state.position - place), 0.01f);
}

TEST(CarDynamics, TakesASetUpWithinItsRanges) {
    CarWorld cars;
    ReferenceCar car;
    DriverSetup setup;
    car.GetSetup(setup);
    EXPECT_EQ(setup.gearCount, 7);
    EXPECT_EQ(setup.fuel, 30);
    setup.wings[0] = 0.012f;
    car.ApplySetup(setup);

    setup.gearRatios[0] = 18;
    setup.gearRatios[1] = 100;
    setup.wings[0] = nan;
    setup.rideHeight = 0.07f;
    setup.camber[0] = 0.05f;
    setup.camber[1] = 0.03f;
    setup.gearCount = 1000;
    setup.fuel = 50;
    std::memset(setup.brakes.text, 'x', sizeof setup.brakes.text);
    car.ApplySetup(setup);

    DriverSetup taken;
    car.GetSetup(taken);
    EXPECT_EQ(taken.gearRatios[0], 18);
    EXPECT_EQ(taken.gearRatios[1], 21.5f);
    EXPECT_EQ(taken.wings[0], 0.012f) << "as it was";
    EXPECT_EQ(taken.rideHeight, 0.07f);
    EXPECT_EQ(taken.gearCount, 7);
    EXPECT_EQ(taken.fuel, 50);
    EXPECT_EQ(std::to_array(car.telemetry.camber), (std::array{-0.05f, 0.05f, 0.03f, -0.03f}));
    cars.Step(250);
    EXPECT_NEAR(car.state.position.y, 0.27f, 0.002f) << "a centimetre lower";
}

}  // namespace
}  // namespace corvanta
