#include "physics/car/failures.h"

#include <gtest/gtest.h>

#include "tests/support/car_world.h"
#include "world/component_registry.h"

namespace corvanta {
namespace {

class FailuresTest : public ::testing::Test {
protected:
    FailuresTest() {
        ComponentRegistry::instance().currentSeed = &seed;
        cars.options.scaleFailures = 1e6f;  // every few metres
    }
    ~FailuresTest() override { ComponentRegistry::instance().currentSeed = nullptr; }

    u32 seed = 1;
    CarWorld cars;
};

TEST_F(FailuresTest, StrikeOnlyTheKindsThatMay) {
    struct Case {
        const char* name;
        u32 aids;
        u32 ghostModel;
        u32 failures;
    };
    const u32 some = Misfire | punctureOf(1) | gearFailureOf(7);
    for (const Case& row :
         {Case{"none", 0, 0, 0}, {"some", some, 0, some}, {"a ghost's model", some, 1, 0}}) {
        SCOPED_TRACE(row.name);
        ReferenceCar car;
        car.ghostModel = row.ghostModel;
        car.SetAids(row.aids);
        car.dynamics.distance = 1000;
        cars.Step(1);
        EXPECT_EQ(car.dynamics.failures, row.failures);
        car.RepairFailures();
        EXPECT_EQ(car.dynamics.failures, 0u);
        car.dynamics.distance = 2000;
        cars.Step(1);
        EXPECT_EQ(car.dynamics.failures, row.failures) << "again";
    }
}

TEST_F(FailuresTest, StrikeByTheRuleAndAfterSomeWay) {
    for (const u32 rule : {0, 1}) {
        cars.options.failures = rule;
        ReferenceCar car;
        car.RepairFailures();
        car.dynamics.distance = 1000;
        cars.Step(1);
        EXPECT_EQ(car.dynamics.failures != 0, rule == 1);
    }

    cars.options.scaleFailures = 1;
    ReferenceCar old;
    old.dynamics.distance = 1e9f;
    old.SetAids(0x7fffffff);
    cars.Step(1);
    EXPECT_EQ(old.dynamics.failures, 0u) << "what lies behind a car doesn't count";
}

// 300 km with the four kinds that may stop an AI's car: it is one car in seven.
TEST_F(FailuresTest, ComeAsOftenInAShortRaceAsInALongOne) {
    cars.options.scaleFailures = 1;
    ReferenceCar car;
    for (const f32 level : {1.0f, 0.1f}) {
        car.SetAidLevel(level);
        int failed = 0;
        constexpr int races = 20000;
        for (int i = 0; i < races; ++i) {
            car.dynamics.distance = 0;
            car.RepairFailures();
            car.SetAids(DriveShaftBroken | bearingFailureOf(0) | FuelPressureLost | OilPressureLost);
            car.dynamics.distance = 300000 * level;
            cars.Step(1);
            failed += car.dynamics.failures != 0;
        }
        EXPECT_NEAR(f32(failed) / races, 0.14f, 0.01f) << level;
    }
}

TEST_F(FailuresTest, RepeatWithTheSameSeed) {
    ReferenceCar car;
    const auto draw = [&] {
        seed = 7;
        car.SetAids(0x7fffffff);
        CarStateBuffer state;
        car.SaveState(state);
        return std::to_array(state.failureAt);
    };
    EXPECT_EQ(draw(), draw());
}

TEST_F(FailuresTest, OfTheDriveEndTheRunAfterTwoSeconds) {
    for (const u32 failure : {u32(DriveShaftBroken), bearingFailureOf(3), u32(OilPressureLost)}) {
        ReferenceCar car;
        car.ApplyFailure(failure);
        cars.Step(99);
        EXPECT_EQ(car.dynamics.failures, failure);
        cars.Step(2);
        EXPECT_EQ(car.dynamics.failures, failure | EndOfRun);
        car.RepairFailures();
        cars.Step(200);
        EXPECT_EQ(car.dynamics.failures, 0u);
    }
}

TEST_F(FailuresTest, OfTheDriveCountFromTheLastOne) {
    ReferenceCar car;
    car.ApplyFailure(DriveShaftBroken);
    cars.Step(60);
    car.ApplyFailure(OilPressureLost);
    cars.Step(99);
    EXPECT_FALSE(car.dynamics.failures & EndOfRun);
    cars.Step(2);
    EXPECT_TRUE(car.dynamics.failures & EndOfRun);
}

TEST_F(FailuresTest, LetAnEngineThatStoppedByChanceStartAgain) {
    ReferenceCar car;
    car.SetAids(EngineStopped);
    car.dynamics.distance = 1000;
    cars.Step(1);
    EXPECT_EQ(car.dynamics.failures, EngineStopped);
    cars.Step(248);
    EXPECT_EQ(car.dynamics.failures, EngineStopped);
    cars.Step(3);
    EXPECT_EQ(car.dynamics.failures, 0u) << "and it runs on";

    car.ApplyFailure(EngineStopped);
    cars.Step(300);
    EXPECT_EQ(car.dynamics.failures, EngineStopped) << "stopped on purpose";
}

}  // namespace
}  // namespace corvanta
