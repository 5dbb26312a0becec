#include "physics/physics_world.h"
#include "physics/loose_body.h"

#include <gtest/gtest.h>

#include "tests/support/car_world.h"

namespace corvanta {
namespace {

TEST(PhysicsWorld, CutsAStepIntoSubStepsByItsRate) {
    struct Case {
        i32 hz;
        u32 subSteps;
        f32 stepTime;
    };
    PhysicsWorld world(nullptr);
    for (const Case row : {Case{50, 4, 0.02f}, {60, 3, 1 / 60.0f}, {30, 3, 1 / 60.0f}}) {
        world.SetRate(row.hz);
        EXPECT_EQ(world.subSteps, row.subSteps) << row.hz;
        EXPECT_FLOAT_EQ(world.StepTime(), row.stepTime) << row.hz;
    }
}

TEST(PhysicsWorld, MovesItsCarsUnlessItIsPaused) {
    CarWorld cars;
    ReferenceCar car;
    car.state.velocity = {0, 0, 10, 0};
    cars.Step(1);
    const f32 moved = car.state.position.z;
    EXPECT_NEAR(moved, 0.2f, 0.01f);

    cars.world.paused = 1;
    cars.Step(1);
    EXPECT_EQ(car.state.position.z, moved);
}

TEST(PhysicsWorld, AndItsCarsCanEndInAnyOrder) {
    auto first = std::make_unique<CarWorld>();
    const ReferenceCar car;
    EXPECT_EQ(first->world.looseBodies.size(), size_t(pieceCount));
    {
        const ReferenceCar other("car01");
        EXPECT_EQ(first->world.cars.size(), 2u);
    }
    EXPECT_EQ(first->world.cars, std::vector<CarDynamics*>{const_cast<ReferenceCar*>(&car)});

    CarWorld second;
    first.reset();
    EXPECT_EQ(g_PhysicsWorld, &second.world) << "only its own pointer is cleared";
    second.Step(1);
}

}  // namespace
}  // namespace corvanta
