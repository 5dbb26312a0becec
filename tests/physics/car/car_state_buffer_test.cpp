#include "physics/car/car_state_buffer.h"

#include <gtest/gtest.h>

#include <cmath>
#include <cstring>
#include <limits>

#include "core/streams/memory_streams.h"
#include "tests/support/car_world.h"
#include "tests/support/loaded_ground.h"

namespace corvanta {
namespace {

// Drives with controls that change all the time.
void drive(CarWorld& cars, CarDynamics& car, int steps) {
    for (int i = 0; i < steps; ++i) {
        car.SetControls(
            {.throttle = u8(i % 128), .brake = u8(i % 200 > 150 ? 100 : 0), .steering = i16(i * 37)});
        cars.Step(1);
    }
}

CarStateBuffer stateOf(const CarDynamics& car) {
    CarStateBuffer buffer;
    car.SaveState(buffer);
    return buffer;
}

bool equal(const CarStateBuffer& a, const CarStateBuffer& b) { return std::memcmp(&a, &b, sizeof a) == 0; }

TEST(CarState, GoesOnExactlyAsTheCarThatGaveIt) {
    CarWorld cars;
    ServerOptions& rules = cars.options;
    rules.fuelUsage = rules.tyreWear = rules.tyreHeating = rules.brakeWear = rules.brakeHeating = 1;
    rules.engineHeating = rules.damage = rules.damageRetire = 1;
    ReferenceCar car;
    car.SetAntiLock(2);
    drive(cars, car, 300);
    const CarStateBuffer start = stateOf(car);
    drive(cars, car, 500);
    const CarStateBuffer end = stateOf(car);
    EXPECT_FALSE(equal(start, end));

    car.Restore(&start);
    EXPECT_TRUE(equal(stateOf(car), start));
    drive(cars, car, 500);
    EXPECT_TRUE(equal(stateOf(car), end));
}

// Other code reads these before the restored car moves on.
TEST(CarState, HoldsTheForcesAndConditionsOfTheLastStep) {
    CarWorld cars;
    ReferenceCar car;
    car.state.velocity = {10, 0, 3, 0};
    cars.Step(1);
    const CarStateBuffer start = stateOf(car);
    const v4f acceleration = car.acceleration, force = car.totalForce, torque = car.totalTorque;
    EXPECT_GT(length(acceleration), 1);
    EXPECT_TRUE(car.upset);

    car.PlaceAt({}, 0);
    cars.Step(50);
    EXPECT_FALSE(car.upset);
    car.Restore(&start);
    EXPECT_EQ(car.acceleration, acceleration);
    EXPECT_EQ(car.totalForce, force);
    EXPECT_EQ(car.totalTorque, torque);
    EXPECT_TRUE(car.upset);
    EXPECT_EQ(car.telemetry.reservedA[0], v4f()) << "of what is published";
}

TEST(CarState, OfAnotherCarLeavesAGhostAGhost) {
    ReferenceCar car;
    CarDynamics ghost("ghost0", {}, {}, "", true);
    car.PlaceAt({5, 0, 50, 0}, 1);
    ghost.LoadState(stateOf(car));
    EXPECT_EQ(ghost.state.position, car.state.position);
    EXPECT_FALSE(ghost.state.solid);
    EXPECT_TRUE(ghost.ghostModel);
}

TEST(CarState, IsSavedWholeAndRefusedWhenCutShort) {
    CarWorld cars;
    ReferenceCar car;
    drive(cars, car, 50);
    CarStateBuffer saved;
    OutputMem output(&saved, sizeof saved);
    car.Save(output);
    EXPECT_EQ(u32(output.written()), car.GetSaveSize());

    drive(cars, car, 50);
    const CarStateBuffer present = stateOf(car);
    InputMem tooShort(&saved, sizeof saved - 1);
    EXPECT_FALSE(car.Load(tooShort));
    EXPECT_TRUE(equal(stateOf(car), present));

    InputMem whole(&saved, sizeof saved);
    EXPECT_TRUE(car.Load(whole));
    EXPECT_TRUE(equal(stateOf(car), saved));
}

TEST(CarState, FromADamagedFileIsBroughtIntoItsRanges) {
    CarWorld cars;
    ReferenceCar car;
    for (const u8 byte : {0xff, 0x7f, 0x80, 0x41}) {
        CarStateBuffer damaged;
        std::memset(static_cast<void*>(&damaged), byte, sizeof damaged);
        InputMem stream(&damaged, sizeof damaged);
        EXPECT_TRUE(car.Load(stream));

        const CarStateBuffer taken = stateOf(car);
        EXPECT_TRUE(taken.body.IsSound()) << int(byte);
        EXPECT_EQ(taken.telemetry.groundTriangle, -1) << int(byte);
        EXPECT_EQ(taken.wheelTriangles[3], -1) << int(byte);
        EXPECT_LE(taken.telemetry.compound, 2) << int(byte);
        EXPECT_LE(taken.telemetry.gear, 7) << int(byte);
        EXPECT_LE(taken.nextGear, 7) << int(byte);
        EXPECT_LE(u32(taken.antiLock), 3u) << int(byte);
        EXPECT_TRUE(std::isfinite(taken.rests[0].restTime)) << int(byte);
        EXPECT_GE(taken.telemetry.tyreWear[0], 0) << int(byte);
        EXPECT_LE(taken.telemetry.tyreWear[0], 1) << int(byte);
        EXPECT_LE(taken.telemetry.fuel, taken.telemetry.fuelCapacity) << int(byte);
        cars.Step(10);
        EXPECT_TRUE(car.state.IsSound()) << int(byte);
    }
}

TEST(CarState, FromAFileStandsOnlyOnTrianglesThatThereAre) {
    samplegen::GroundMesh triangle;
    triangle.vertices = {{-9, 0, -9, 0}, {9, 0, -9, 0}, {0, 0, 9, 0}};
    triangle.add(0, 1, 2, samplegen::Tarmac, 255);
    const LoadedGround ground(triangle);
    ReferenceCar car;
    CarStateBuffer state = stateOf(car);
    for (const i32 stored : {0, 1}) {
        state.telemetry.groundTriangle = stored;
        InputMem stream(&state, sizeof state);
        EXPECT_TRUE(car.Load(stream));
        EXPECT_EQ(car.telemetry.groundTriangle, stored == 0 ? 0 : -1);
    }
}

}  // namespace
}  // namespace corvanta
