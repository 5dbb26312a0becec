#include <gtest/gtest.h>

#include <cstring>
#include <random>

#include "core/published.h"
#include "tests/support/measured_race.h"
#include "world/component_registry.h"

namespace corvanta {
namespace {

// A race that is past its opening, for cars that are put where a test wants them.
struct RaceUnderWay : MeasuredRace {
    explicit RaceUnderWay(int cars, int playerCar = -1)
        : MeasuredRace({.cars = cars, .playerCar = playerCar}) {
        Start();
        RunUntil([&] { return RaceTime() > 0; }, 20);
        world->openingEnd = 0;
    }
};

bool hasSoundControls(const AIDriver& driver) {
    const auto [throttle, brake, steering] = driver.outputs;
    return throttle >= 0 && throttle <= 1 && brake >= 0 && brake <= 1 && std::abs(steering) <= 1;
}

TEST(AITraffic, FindsItsSetsAcrossTheLinesWrap) {
    const struct {
        const char* name;
        int ahead;
        f32 speed;
        bool alongside, inStoppingRange, nearAhead;
    } cases[] = {
        {"just ahead, beside him", 4, 20, true, true, true},
        {"just behind, beside him", -3, 20, true, true, false},
        {"a length and a half behind", -8, 20, false, false, false},
        {"at the end of the near range", 59, 20, false, false, true},
        {"beyond it", 60, 20, false, false, false},
        {"beyond it, but where he would stop", 80, 80, false, true, false},
        {"beyond that too", 90, 80, false, false, false},
    };
    RaceUnderWay race(2);
    for (const int point : {-2, 1})
        for (const auto& row : cases) {
            SCOPED_TRACE(row.name);
            race.Put(0, point, 0, row.speed);
            race.Put(1, point + row.ahead, 4, row.speed);
            race.Run(1);
            const AITrafficBlock& block = race.Driver(0).traffic;
            EXPECT_EQ(block.alongside.Has(1), row.alongside);
            EXPECT_EQ(block.inStoppingRange.Has(1), row.inStoppingRange);
            EXPECT_EQ(block.nearAhead.Has(1), row.nearAhead);
        }
}

TEST(AITraffic, LinesCarsUpBesideTheHeadOfTheirGroupAndOverlooksAbsentOnes) {
    RaceUnderWay race(4);
    race.Put(0, 100, 0.5f, 30);
    race.Put(1, 100, 4, 30);
    race.Put(2, 100, 7, 30);
    race.Put(3, 100, 10, 30);
    race.Car(3).SetSolid(false);
    race.Run(1);
    for (int i = 0; i < 3; i++) {
        EXPECT_EQ(race.Driver(i).traffic.slot, i);
        EXPECT_NEAR(race.Driver(i).traffic.slotLateral, 0.5f + 2.3f * f32(i), 0.05f);
        EXPECT_FALSE(race.Driver(i).traffic.alongside.Has(3));
    }
}

TEST(AITraffic, EngagesACarThatIsHeldUpUntilItHasBeenFreeForLonger) {
    AITrafficBlock block;
    const auto stepsUntilItChanges = [&](bool isHeld) {
        int steps = 0;
        for (const bool engaged = block.engaged; bool(block.engaged) == engaged && steps < 1000; steps++)
            block.CountHeldUp(isHeld);
        return steps;
    };
    EXPECT_EQ(stepsUntilItChanges(true), 25);
    EXPECT_EQ(stepsUntilItChanges(false), 100);
    block.impaired = true;
    EXPECT_EQ(stepsUntilItChanges(false), 1);
}

TEST(AIDriver, FollowsAtASpeedThatDependsOnTheGap) {
    RaceUnderWay race(2);
    for (const auto& [ahead, speed] : {std::pair{5, 35.8f}, {20, 92.6f}}) {
        race.Put(0, 100, 0, 50);
        race.Put(1, 100 + ahead, 0, 50);
        race.Run(1);
        EXPECT_NEAR(race.Driver(0).FollowSpeed(race.Driver(1)), speed, 0.3f);
    }
}

TEST(AIDriver, TakesTheOneNarrowGapPastASlowCarOnEitherSide) {
    using enum LateralGapSet::Code;
    const std::pair<LateralRange, LateralGapSet::Code> roads[] = {
        {{-4.5f, 2}, NegativeSide}, {{-2, 4.5f}, PositiveSide}, {{-2, 2}, NoGap}};
    RaceUnderWay race(2);
    AIDriver& driver = race.Driver(0);
    for (const auto& [band, gap] : roads) {
        race.Put(0, 100, 0, 50);
        race.Put(1, 130, 0, 30);
        race.Run(1);
        driver.work.band = race.Driver(1).work.band = band;
        driver.traffic.followList.Add(1);
        driver.GapStage();
        EXPECT_EQ(driver.lane.gapCode, gap) << band.negative << " to " << band.positive;
    }
}

TEST(AIDriver, LeavesTheStraightToAPlayerWhoHasPulledOutAndLapsFaster) {
    const struct {
        const char* name;
        f32 lap, offset;
        bool eases;
    } cases[] = {{"quicker and beside his line", 90, 3, true},
                 {"quicker and still behind him", 90, 0, false},
                 {"as quick", 94.9f, 3, false},
                 {"without a lap", LapTimes::none, 3, false}};
    for (const auto& row : cases) {
        SCOPED_TRACE(row.name);
        RaceUnderWay race(2, 1);
        race.Put(0, 100, 0, 60);
        race.Put(1, 88, row.offset, 60);
        race.Car(0).state.bestLap = {.lap = 95};
        race.Car(1).state.bestLap = {.lap = row.lap};
        race.Run(3);
        EXPECT_EQ(race.Driver(0).outputs.throttle < 0.5f, row.eases);
        EXPECT_EQ(race.Driver(0).outputs.brake, 0);
    }
}

// Without its guard, each of these scenes ends in a touch or off the road.
TEST(AIGuards, KeepCarsApartAndOnTheRoad) {
    struct Placed {
        int point;
        f32 offset, speed;
    };
    const struct {
        const char* name;
        Placed first, second;
    } scenes[] = {
        {"side by side towards the line", {300, 6, 60}, {295, 2.5f, 63}},
        {"side by side where the line swings across", {1070, 3.2f, 42}, {1067, 0, 42}},
        {"side by side through the hairpin", {1500, 3, 25}, {1499, 0, 25}},
        {"side by side through the chicane", {3340, -3, 40}, {3339, 0, 40}},
    };
    for (const auto& [name, first, second] : scenes) {
        RaceUnderWay race(2);
        race.Put(0, first.point, first.offset, first.speed);
        race.Put(1, second.point, second.offset, second.speed);
        race.Run(400);
        EXPECT_EQ(race.measures.ListIncidents(), "") << name;
    }
}

TEST(AIGuards, ACarThatPullsAsideStaysOnTheRoadInBends) {
    RaceUnderWay race(1);
    race.Put(0, 900, -5, 25);
    race.Car(0).SetFinished();
    race.Run(6500);
    EXPECT_EQ(race.measures.ListIncidents(), "");
}

TEST(AIGuards, NobodyPassesWhereTheRoadClosesOnHim) {
    RaceUnderWay race(2);
    const auto targetWith = [&](f32 offset) {
        race.Put(0, 2530, offset, 65);
        race.Put(1, 2555, 0, 45);
        race.Run(1);
        return race.Driver(0).plan.targetSpeed;
    };
    EXPECT_LT(targetWith(3.2f), 55);
    EXPECT_GT(targetWith(-3.2f), 65);
}

TEST(AIBadInput, ALoadedStateOfRandomBytesCanBeDrivenOn) {
    std::mt19937 random(5);
    RaceUnderWay race(20);
    for (int round = 0; round < 30; round++) {
        for (int i = 0; i < 20; i++) {
            std::array<u32, sizeof(AIDriverState) / 4> words;
            AIDriverState& state = race.Driver(i);
            std::memcpy(words.data(), &state, sizeof state);
            for (u32& word : words)
                if (random() % (1 + 4 * round) == 0)  // at first all, later a few
                    word = u32(random());
            std::memcpy(static_cast<void*>(&state), words.data(), sizeof state);
        }
        for (const ComponentRegistry::Entry& entry : ComponentRegistry::instance().Components())
            entry.component->AfterLoad();
        race.Run(100);
        for (int i = 0; i < 20; i++)
            ASSERT_TRUE(hasSoundControls(race.Driver(i))) << round;
    }
}

TEST(AIBadInput, OnATrackWhoseTablesAreZerosCarsCrawl) {
    MeasuredRace race({.cars = 4});
    RaceWorld& world = race.World();
    RacingLine& lines = *world.trackData.racingLines;
    const auto clear = [](std::vector<BendRecord>& bends, auto& edges, auto& lookAhead) {
        for (BendRecord& bend : bends) {
            std::ranges::fill(bend.speeds, 0.0f);
            bend.own.span = bend.inner.span = bend.outer.span = 0;
        }
        std::ranges::fill(edges, LineEdges{});
        std::ranges::fill(lookAhead, LookAhead{});
    };
    clear(lines.bends, lines.edgeTable, lines.samples.table);
    for (LineEntry& entry : lines.entries)
        clear(entry.bends, entry.pointTable, entry.records);
    world.ai.reset();
    world.ai = std::make_unique<RacingField>(world);
    for (CarLogic* const car : world.cars)
        world.ai->AddDriver(*car);

    race.Start();
    race.Car(3).ResetToPitGarage();
    for (int step = 0; step < 2000; step++) {
        race.Run(1);
        for (int i = 0; i < 4; i++)
            ASSERT_TRUE(hasSoundControls(race.Driver(i)) && race.Car(i).Speed() < 12) << step;
    }
    EXPECT_GT(race.Car(0).Speed(), 4);
}

TEST(AIBadInput, TwentyCarsOnOneSpotAndAPlayerComingTheWrongWay) {
    RaceUnderWay race(20, 0);
    Published<CarControlBlock> pad(StringRef("car00.playerinput").hash(), {.throttle = 60});
    for (int i = 0; i < 20; i++)
        race.Put(i, 100, 0);
    race.Run(100);
    race.Put(0, 400, 0, 30, 3.14f);
    race.Run(1500);
    for (int i = 0; i < 20; i++)
        EXPECT_TRUE(hasSoundControls(race.Driver(i)));
}

}  // namespace
}  // namespace corvanta
