#include "physics/car/car_ground.h"

#include <gtest/gtest.h>

#include <cmath>

#include "core/data_registry.h"
#include "physics/car/car_state_buffer.h"
#include "tests/physics/manoeuvres.h"
#include "tests/support/loaded_ground.h"
#include "world/weather_state.h"

namespace corvanta {
namespace {

constexpr f32 groundHeight = 5;

// A level road to the right of x = 0 and another surface to the left, both 20 m wide.
LoadedGround roadWithVerge(u8 surface) {
    samplegen::GroundMesh ground;
    for (const f32 z : {-20.0f, 500.0f})
        for (const f32 x : {-20.0f, 0.0f, 20.0f})
            ground.vertices.push_back({x, groundHeight, z, 0});
    for (const int left : {0, 1}) {
        const u8 kind = left == 0 ? surface : u8(samplegen::Tarmac);
        ground.add(left, left + 1, left + 4, kind, 255);
        ground.add(left, left + 4, left + 3, kind, 255);
    }
    ground.linkNeighbours();
    return LoadedGround(ground);
}

TEST(CarGround, HasEightSurfacesOfEachKind) {
    const std::pair<i32, SurfaceKind> cases[] = {
        {0, OnTarmac}, {8, OnTarmac},  {9, OnKerb},    {16, OnKerb},   {17, OnGrass},
        {24, OnGrass}, {25, OnGravel}, {32, OnGravel}, {33, OnTarmac}, {-1, OnTarmac}};
    for (const auto& [surface, kind] : cases)
        EXPECT_EQ(surfaceKind(surface), kind) << surface;
}

TEST(CarGround, HoldsAndSoilsEachWheelInItsOwnWay) {
    struct Case {
        const char* name;
        u8 surface;
        f32 dirt, grass;  // of the left wheels after a second and a half
    };
    const Case cases[] = {
        {"road", samplegen::Tarmac, 0, 0},       {"kerb", samplegen::Kerb, 0, 0},
        {"grass", samplegen::Grass, 0, 0.75f},   {"earth", samplegen::Earth, 0.75f, 0},
        {"gravel", samplegen::Gravel, 0.75f, 0},
    };
    f32 roadSpeed = 0;
    for (const Case& row : cases) {
        SCOPED_TRACE(row.name);
        const LoadedGround ground = roadWithVerge(row.surface);
        DrivenCar drive(50);
        drive.RollAt(20);
        drive.Drive(1);
        const CarDynamicsState& car = drive.car.telemetry;
        for (int i = 0; i < wheelCount; ++i) {
            EXPECT_EQ(car.surface[i], isLeft(i) ? row.surface : u8(samplegen::Tarmac)) << i;
            EXPECT_NEAR(car.tyreDirt[i], isLeft(i) ? row.dirt : 0, 0.02f) << i;
            EXPECT_NEAR(car.tyreGrass[i], isLeft(i) ? row.grass : 0, 0.02f) << i;
            EXPECT_FLOAT_EQ(car.groundHeight[i], groundHeight) << "without bumps";
        }

        // Half of the car's weight rolls on this surface for a second.
        roadSpeed = row.surface == samplegen::Tarmac ? drive.Speed() : roadSpeed;
        const f32 drag = TrackModel().surfaces[surfaceKind(row.surface)].drag;
        EXPECT_NEAR(roadSpeed - drive.Speed(), drag * 9.81f / 2, 0.12f);
    }

    DrivenCar soiled(50);
    std::ranges::fill(soiled.car.telemetry.tyreDirt, 0.5f);
    std::ranges::fill(soiled.car.telemetry.tyreGrass, 0.5f);
    soiled.Drive(1);
    EXPECT_NEAR(soiled.car.telemetry.tyreDirt[0], 0.4f, 0.01f) << "a road cleans them";
    EXPECT_NEAR(soiled.car.telemetry.tyreGrass[0], 0.4f, 0.01f);

    const LoadedGround gravel = roadWithVerge(samplegen::Gravel);
    DrivenCar parked(50);
    parked.Drive(1);
    EXPECT_EQ(parked.car.telemetry.tyreDirt[0], 0);
}

TEST(CarGround, GoesOnBesideTheMeshAsItWas) {
    const LoadedGround ground = roadWithVerge(samplegen::Grass);
    CarWorld cars;
    ReferenceCar car;
    car.PlaceAt({-19, 0, 0, 0}, 0);
    cars.Step(5);
    car.state.position.x = -20;
    car.Hold();
    cars.Step(200);
    for (int i = 0; i < wheelCount; ++i) {
        EXPECT_FLOAT_EQ(car.telemetry.groundHeight[i], groundHeight) << i;
        EXPECT_EQ(car.telemetry.surface[i], samplegen::Grass) << i;
        EXPECT_GT(car.telemetry.load[i], 0) << i;
    }
}

// In a network race another machine says where a car is.
TEST(CarGround, IsFoundAnewWhereACarIsPut) {
    samplegen::GroundMesh roads;
    for (const v4f middle : {v4f{0, 5, 0, 0}, v4f{100, 2, 0, 0}}) {
        const int first = int(roads.vertices.size());
        for (const v4f corner : {v4f{-10, 0, -50, 0}, v4f{10, 0, -50, 0}, v4f{10, 0, 50, 0}})
            roads.vertices.push_back(middle + corner);
        roads.vertices.push_back(middle + v4f{-10, 0, 50, 0});
        roads.add(first, first + 1, first + 2, samplegen::Tarmac, 255);
        roads.add(first, first + 2, first + 3, samplegen::Tarmac, 255);
    }
    roads.linkNeighbours();
    const LoadedGround ground(roads);
    CarWorld cars;
    ReferenceCar car;
    SetRolling(car, 20);
    cars.Step(10);
    car.state.position += {100, -3, 0, 0};
    cars.Step(10);
    EXPECT_NEAR(car.state.position.x, 100, 0.01f);
    EXPECT_NEAR(car.state.position.y, 2.28f, 0.02f);
    EXPECT_GT(car.telemetry.speed, 15);
    EXPECT_GE(car.telemetry.groundTriangle, 2) << "of the second road";

    car.PlaceAt({300, 0, 0, 0}, 0);
    cars.Step(1);
    EXPECT_EQ(car.telemetry.surface[0], 0) << "of no road";
    EXPECT_TRUE(car.offRoad);
    car.state.position = {100, 2.28f, 0, 0};
    cars.Step(2);
    EXPECT_EQ(car.telemetry.surface[0], samplegen::Tarmac);
    car.state.position.x = 109.5f;
    car.state.velocity = {5, 0, 0, 0};
    cars.Step(1);
    EXPECT_EQ(car.telemetry.contactKind, WallContact);
}

TEST(CarGround, IsFoundAnewWhenItsTriangleBelongsToAnotherTrack) {
    samplegen::GroundMesh triangle;
    triangle.vertices = {{-9, 0, -9, 0}, {9, 0, -9, 0}, {0, 0, 9, 0}};
    triangle.add(0, 1, 2, samplegen::Grass, 255);
    const LoadedGround ground(triangle);
    CarWorld cars;
    ReferenceCar car;
    for (const f32 x : {0.0f, 40.0f}) {
        CarStateBuffer state;
        car.SaveState(state);
        state.body.position.x = x;
        state.telemetry.groundTriangle = state.wheelTriangles[0] = 1000000;
        car.LoadState(state);
        cars.Step(1);
        EXPECT_EQ(car.telemetry.groundTriangle, x == 0 ? 0 : -1);
    }
}

// The middle of the car finds its way past the gap, but its left wheels don't.
TEST(CarGround, IsFoundAnewWhereACarIsPutBehindAGapBesideIt) {
    samplegen::GroundMesh road;
    for (const f32 z : {-50.0f, 40.0f, 60.0f, 150.0f})
        for (const f32 x : {-20.0f, -0.3f, 20.0f})
            road.vertices.push_back({x, 0, z, 0});
    for (const int corner : {0, 1, 4, 6, 7}) {
        road.add(corner, corner + 1, corner + 4, samplegen::Tarmac, 255);
        road.add(corner, corner + 4, corner + 3, samplegen::Tarmac, 255);
    }
    road.linkNeighbours();
    const LoadedGround ground(road);
    CarWorld cars;
    ReferenceCar car;
    SetRolling(car, 20);
    cars.Step(10);
    car.state.position.z += 80;
    cars.Step(1);
    EXPECT_EQ(car.telemetry.contactKind, NoContact);
    EXPECT_NEAR(car.state.position.x, 0, 0.01f);
}

// A road that a wall parts from z = 0 on, half a metre thick. To its left is grass.
LoadedGround roadWithWall() {
    samplegen::GroundMesh ground;
    ground.vertices = {{-20, 0, -50, 0}, {20, 0, -50, 0}, {-20, 0, 0, 0},   {0, 0, 0, 0},   {20, 0, 0, 0},
                       {-20, 0, 90, 0},  {0, 0, 90, 0},   {0.5f, 0, 90, 0}, {20, 0, 90, 0}, {0.5f, 0, 0, 0}};
    for (const auto& [a, b, c] : {std::array{0, 1, 3}, {0, 3, 2}, {1, 4, 9}, {1, 9, 3}, {9, 4, 8}, {9, 8, 7}})
        ground.add(a, b, c, samplegen::Tarmac, 255);
    ground.add(2, 3, 6, samplegen::Grass, 255);
    ground.add(2, 6, 5, samplegen::Grass, 255);
    ground.linkNeighbours();
    return LoadedGround(ground);
}

TEST(CarGround, IsFoundAgainByWheelsThatWereBehindAWall) {
    const LoadedGround ground = roadWithWall();
    CarWorld cars;
    ReferenceCar car;
    car.PlaceAt({2, 0, 20, 0}, 0);
    CarStateBuffer state;
    car.SaveState(state);
    state.wheelTriangles[0] = 6;  // on the grass
    state.telemetry.surface[0] = samplegen::Grass;
    car.LoadState(state);
    cars.Step(1);
    EXPECT_EQ(car.telemetry.surface[0], samplegen::Tarmac);
}

TEST(CarGround, KeepsACarOnItsSideOfAWallThatACornerHasBeenBehind) {
    const LoadedGround ground = roadWithWall();
    CarWorld cars;
    ReferenceCar car;
    constexpr f32 beside = 1.35f;  // 5 cm too near
    car.PlaceAt({beside, 0, 20, 0}, 0);
    CarStateBuffer state;
    car.SaveState(state);
    state.cornerTriangles[0] = 6;  // on the grass
    car.LoadState(state);
    cars.Step(10);
    EXPECT_GT(car.state.position.x, beside);
}

TEST(CarGround, HasNoWallUnderACarThatHasMetItsEnd) {
    const LoadedGround ground = roadWithWall();
    for (const f32 heading : {-2.4f, -1.6f, -1.2f, -0.8f, -0.15f, 0.0f, 0.15f, 0.8f, 1.2f, 1.6f, 2.4f})
        for (const f32 aside : {-1.0f, -0.5f, 0.0f, 0.5f, 1.0f})
            for (const f32 speed : {5.0f, 20.0f, 50.0f}) {
                CarWorld cars;
                ReferenceCar car;
                const v4f ahead = {std::sin(heading), 0, std::cos(heading), 0};
                car.PlaceAt(v4f{0.25f, 0, 0, 0} + v4f{ahead.z, 0, -ahead.x, 0} * aside - ahead * 9, heading);
                car.state.velocity = ahead * speed;
                car.SetControls({.throttle = 127});
                cars.Step(100);
                for (f32 z = 0.1f; z < 80; z += 0.5f) {
                    const v4f wall = car.state.ToBody(v4f{0.25f, 0, z, 0} - car.state.position);
                    ASSERT_FALSE(std::abs(wall.x) < 0.7f && std::abs(wall.z) < 1.7f)
                        << heading << ", " << aside << ", " << speed;
                }
            }
}

TEST(CarGround, IsAskedForNineTimesAndNeverSearched) {
    const LoadedGround ground = roadWithVerge(samplegen::Grass);
    CarWorld cars;
    ReferenceCar first("car00"), second("car01");
    first.PlaceAt({-10, 0, 0, 0}, 0);
    second.PlaceAt({10, 0, 0, 0}, 0);
    ground.mesh.queries = ground.mesh.searches = 0;
    for (int step = 0; step < 300; ++step) {
        for (CarDynamics* car : cars.world.cars)
            car->SetControls({.throttle = 127});
        cars.Step(1);
    }
    EXPECT_EQ(ground.mesh.queries, 2 * 300 * (8 * cars.world.subSteps + 1));
    EXPECT_EQ(ground.mesh.searches, 0u);

    first.PlaceAt({-100, 0, 0, 0}, 0);
    ground.mesh.searches = 0;
    cars.Step(100);
    EXPECT_LE(ground.mesh.searches, 100u) << "a car beside the mesh searches once a game step";
}

TEST(CarGround, IsSlipperyWhenWet) {
    WeatherState weather;
    DataRegistry::Publish(StringRef("weather").hash(), &weather, sizeof weather);
    const auto stop = [&weather](f32 wetness) {
        weather.wetlevel = wetness;
        return Stop(50, 50).distance;
    };
    const auto aiDeceleration = [&weather](f32 wetness) {
        weather.wetlevel = wetness;
        return AIBraking(50, 50).deceleration;
    };
    const f32 dry = stop(0), damp = stop(0.5f), wet = stop(1);
    EXPECT_GT(damp, dry * 1.15f);
    EXPECT_GT(wet, damp * 1.3f);
    EXPECT_LT(wet, dry * 2.5f);
    EXPECT_EQ(aiDeceleration(1), aiDeceleration(0)) << "the AI plans without a look at the weather";
    weather.averageTemperature = 35;
    EXPECT_EQ(ReferenceCar().telemetry.tyreTemperature[0], 35);
    DataRegistry::Withdraw(StringRef("weather").hash());
}

}  // namespace
}  // namespace corvanta
