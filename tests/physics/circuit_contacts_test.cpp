#include <gtest/gtest.h>

#include <memory>
#include <random>

#include "core/string.h"
#include "core/trigonometry.h"
#include "database/sod_mesh.h"
#include "modes/session/game_databases.h"
#include "sample/gen/circuit.h"
#include "startup.h"
#include "tests/booted_iop.h"
#include "tests/physics/car_world.h"

// Cars of the sample disc between the walls of its circuit.
namespace corvanta {
namespace {

class CircuitContacts : public ::testing::Test {
protected:
    CircuitContacts() {
        bootedIOP();
        MountArchives({});
        LoadGameDatabases();
        mesh.Load("tracks/ashdene/ash");
        g_SodMesh = &mesh;
    }
    ~CircuitContacts() override { g_SodMesh = nullptr; }

    static std::unique_ptr<CarDynamics> NewCar(int number) {
        return std::make_unique<CarDynamics>(String("car", dec(number)), HString(),
                                             StringRef("corrin").hash(), "ashdene", false);
    }

    // How far a point of the car is behind a wall.
    f32 Overlap(const CarDynamics& car, v4f point) const {
        i32 triangle = car.dynamics.groundTriangle;
        f32 height;
        SodEdgeContact border;
        const v4f place = car.state.position + car.state.ToWorld(point);
        return mesh.FindGround(place, height, triangle, border) ? border.distance : 0;
    }

    SodMesh mesh;
};

TEST_F(CircuitContacts, ACarSlidesAlongThePitWall) {
    constexpr f32 angle = 20 * 3.14159265f / 180;
    for (const i32 hz : {50, 60}) {
        SCOPED_TRACE(hz);
        CarWorld cars(hz);
        const auto car = NewCar(0);
        car->PlaceAt({2, 0, 100, 0}, angle);
        car->state.velocity = car->state.Forward() * 50;
        std::ranges::fill(car->dynamics.wheelSpeed, 50 / TyreModel().Radius);
        cars.world.subSteps = 1;
        int touches = 0;
        for (int step = 0; step < 400; ++step) {
            cars.Step(1);
            touches += car->dynamics.contactKind == WallContact;
            for (const f32 side : {-0.88f, 0.88f})
                for (const f32 end : {2.7f, -1.95f})
                    ASSERT_LT(Overlap(*car, {side, 0, end, 0}), 0.2f) << step;
            ASSERT_GT(car->state.Up().y, 0.99f) << step;
        }
        EXPECT_GT(touches, 0);
        EXPECT_GT(car->state.velocity.z, 30);
    }
}

// All over the circuit, forwards and backwards, into walls and each other.
TEST_F(CircuitContacts, RecklessDriversStayOnTheCircuit) {
    const samplegen::Circuit circuit(SAMPLE_TABLES "/circuit.txt");
    std::mt19937 random(1);
    const auto draw = [&random](f32 from, f32 to) { return from + (to - from) * f32(random()) * 0x1p-32f; };
    CarWorld cars;
    cars.options.damage = cars.options.damageRetire = 1;
    std::vector<std::unique_ptr<CarDynamics>> field;
    for (int i = 0; i < 20; ++i)
        field.push_back(NewCar(i));

    int touches = 0;
    for (int step = 0; step < 4000; ++step) {
        for (const auto& car : field) {
            if (step % 1000 == 0) {
                const samplegen::Place place = circuit.line().at(draw(0, f32(circuit.line().length())));
                car->ResetDamageAndTyres();
                car->PlaceAt({f32(place.x), 0, f32(place.z), 0}, f32(place.heading) + draw(-0.5f, 0.5f));
                car->state.velocity = car->state.Forward() * draw(-20, 85);
            }
            if (step % 50 == 0)
                car->SetControls({.throttle = u8(draw(0, 128)),
                                  .brake = u8(draw(0, 1) < 0.2f ? 100 : 0),
                                  .steering = i16(draw(-15000, 15000))});
        }
        cars.Step(1);
        for (const auto& car : field) {
            touches += car->dynamics.contactKind != NoContact;
            ASSERT_EQ(Overlap(*car, {}), 0) << step;
            ASSERT_GT(car->state.Up().y, 0.9f) << step;
        }
    }
    EXPECT_GT(touches, 1000);

    int loose = 0;
    for (const LooseBody* piece : cars.world.looseBodies) {
        v4f ground = piece->state.position;
        i32 triangle = -1;
        if (!piece->state.active)
            continue;
        ++loose;
        EXPECT_TRUE(mesh.SnapToGround(ground, triangle));
        EXPECT_NEAR(piece->state.position.y, ground.y + piece->height, 0.05f);
    }
    EXPECT_GT(loose, 10);
}

}  // namespace
}  // namespace corvanta
