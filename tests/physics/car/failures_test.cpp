#include "physics/car/failures.h"
#include "physics/car/car_state_buffer.h"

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
        u32 allowed;
        u32 ghostModel;
        u32 failures;
    };
    const u32 some = Misfire | punctureOf(1) | gearFailureOf(7);
    for (const Case& row :
         {Case{"none", 0, 0, 0}, {"some", some, 0, some}, {"a ghost's model", some, 1, 0}}) {
        SCOPED_TRACE(row.name);
        ReferenceCar car;
        car.ghostModel = row.ghostModel;
        car.AllowFailures(row.allowed);
        car.telemetry.distance = 1000;
        cars.Step(1);
        EXPECT_EQ(car.telemetry.failures, row.failures);
        car.RepairFailures();
        EXPECT_EQ(car.telemetry.failures, 0u);
        car.telemetry.distance = 2000;
        cars.Step(1);
        EXPECT_EQ(car.telemetry.failures, row.failures) << "again";
    }
}

TEST_F(FailuresTest, StrikeByTheRuleAndAfterSomeWay) {
    for (const u32 rule : {0, 1}) {
        cars.options.failures = rule;
        ReferenceCar car;
        car.RepairFailures();
        car.telemetry.distance = 1000;
        cars.Step(1);
        EXPECT_EQ(car.telemetry.failures != 0, rule == 1);
    }

    cars.options.scaleFailures = 1;
    ReferenceCar old;
    old.telemetry.distance = 1e9f;
    old.AllowFailures(allFailures);
    cars.Step(1);
    EXPECT_EQ(old.telemetry.failures, 0u) << "what lies behind a car doesn't count";
}

// Over 236 km and over a fifth of that alike, one race in nine ends with a failure, and one in nine sees a
// lesser failure, whichever kinds are allowed.
TEST_F(FailuresTest, AreAsFrequentInAnyRaceOfAPlayerAndOfAnAICar) {
    constexpr u32 ofAICar = runEnders & ~bearingFailures, lesser = allFailures & ~runEnders;
    constexpr int races = 20000;
    cars.options.scaleFailures = 1;
    ReferenceCar car;
    for (const auto& [kinds, level] :
         {std::pair(allFailures, 1.0f), {allFailures, 0.2f}, {ofAICar, 0.2f}, {lesser, 0.5f}}) {
        SCOPED_TRACE(kinds);
        car.SetFailureScale(level);
        int ended = 0, harmed = 0;
        for (int i = 0; i < races; ++i) {
            car.telemetry.distance = 0;
            car.RepairFailures();
            car.AllowFailures(kinds);
            car.telemetry.distance = 236000 * level;
            cars.Step(1);
            ended += (car.telemetry.failures & ~lesser) != 0;
            harmed += (car.telemetry.failures & lesser) != 0;
        }
        EXPECT_NEAR(f32(ended) / races, kinds & ofAICar ? 0.11f : 0, 0.01f);
        EXPECT_NEAR(f32(harmed) / races, kinds & lesser ? 0.11f : 0, 0.01f);
    }
}

TEST_F(FailuresTest, RepeatWithTheSameSeed) {
    ReferenceCar car;
    const auto draw = [&] {
        seed = 7;
        car.AllowFailures(allFailures);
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
        EXPECT_EQ(car.telemetry.failures, failure);
        cars.Step(2);
        EXPECT_EQ(car.telemetry.failures, failure | EndOfRun);
        car.RepairFailures();
        cars.Step(200);
        EXPECT_EQ(car.telemetry.failures, 0u);
    }
}

TEST_F(FailuresTest, OfTheDriveCountFromTheLastOne) {
    ReferenceCar car;
    car.ApplyFailure(DriveShaftBroken);
    cars.Step(60);
    car.ApplyFailure(OilPressureLost);
    cars.Step(99);
    EXPECT_FALSE(car.telemetry.failures & EndOfRun);
    cars.Step(2);
    EXPECT_TRUE(car.telemetry.failures & EndOfRun);
}

TEST_F(FailuresTest, LetAnEngineThatStoppedByChanceStartAgain) {
    ReferenceCar car;
    car.AllowFailures(EngineStopped);
    car.telemetry.distance = 1000;
    cars.Step(1);
    EXPECT_EQ(car.telemetry.failures, EngineStopped);
    cars.Step(248);
    EXPECT_EQ(car.telemetry.failures, EngineStopped);
    cars.Step(3);
    EXPECT_EQ(car.telemetry.failures, 0u) << "and it runs on";

    car.ApplyFailure(EngineStopped);
    cars.Step(300);
    EXPECT_EQ(car.telemetry.failures, EngineStopped) << "stopped on purpose";
}

}  // namespace
}  // namespace corvanta
