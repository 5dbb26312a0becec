#include "modes/race_results.h"

#include <gtest/gtest.h>

#include "modes/qualifying_table.h"
#include "tests/support/test_race_mode.h"

namespace corvanta {
namespace {

// A race of ten laps, 500 s after the start, whose cars the test puts in their places. With this seed no
// projection retires a car.
class Results : public testing::Test {
protected:
    Results() { GameClock::SetTime(500); }

    CarLogic& Put(int index, i32 laps, f32 fraction, f32 lastLap = 80) {
        CarLogic& car = race.Car(index);
        car.state.laps = laps;
        car.state.lapFraction = fraction;
        car.state.lastLap.lap = lastLap;
        return car;
    }
    void Flag(int index, i32 laps, f32 time) {
        CarLogic& car = Put(index, laps, 0.001f);
        car.SetFinished();
        results.AddFinisher(car, time);
    }
    std::string Table() const {
        std::string table;
        for (const RaceResultEntry& entry : results.Entries())
            table += std::to_string(entry.carNumber - 1) + entry.StatusName()[0] +
                     std::to_string(entry.laps) + " ";
        return table;
    }

    TestRaceMode race{{.seed = 2, .laps = 10, .cars = 8, .playerCar = 7}};
    RaceResults results{"table"};
};

TEST_F(Results, CarryTheOthersToTheEndOfTheirLap) {
    Flag(1, 10, 490.25f);
    Flag(0, 9, 495);
    results.AddRetired(race.Car(1));
    Put(2, 9, 0.75f);
    Put(3, 0, 0.5f);
    Put(4, 9, 0.9f).Retire(OutOfFuel);
    Put(5, -1, 0.99f).Retire(Accident);
    Put(6, 9, 0.95f).Disqualify(1);
    Put(7, 9, 0.5f);
    results.Complete(race.World());

    EXPECT_EQ(Table(), "1c10 2c10 0c9 4r9 3r0 5r0 6d9 7d9 ");
    EXPECT_EQ(results.Entries()[0].time, 490.25f);
    EXPECT_NEAR(results.Entries()[1].time, 520, 0.1f);
    EXPECT_EQ(results.Entries()[3].reason, OutOfFuel);
    EXPECT_EQ(results.Entries()[0].driver, StringRef(race.Car(1).GetDriverName()).hash());
    EXPECT_TRUE(std::ranges::all_of(race.World().cars, &CarLogic::IsRaceOver));
    results.Reset();
    EXPECT_EQ(Table(), "");
}

TEST_F(Results, LeaveTheOthersInTheirOrderAndOnTheWinnersLap) {
    race.World().UpdateRaceOrder();
    Flag(7, 10, 490);
    for (int car = 0; car < 7; car++)
        Put(car, 9, 0.3f + 0.1f * f32(car));
    results.Complete(race.World());
    race.World().UpdateRaceOrder();

    for (int place = 0; place < 8; place++) {
        const CarLogic& car = race.World().CarAtPosition(place);
        EXPECT_EQ(car.Index(), 7 - place);
        EXPECT_EQ(car.state.lapsToBehind, 0) << place;
    }
}

TEST_F(Results, ClassifyTheWholeFieldOfASingleLap) {
    race.World().state.lapTotal = 1;
    Flag(7, 1, 490);
    for (int car = 0; car < 7; car++)
        Put(car, 0, 0.9f - 0.1f * f32(car), LapTimes::none);
    results.Complete(race.World());

    EXPECT_EQ(Table(), "7c1 0c1 1c1 2c1 3c1 4c1 5c1 6c1 ");
}

TEST_F(Results, CarryAllToTheEndOfARaceThatNobodyHasFinished) {
    Put(0, 6, 0.25f);
    Put(1, 6, 0.5f);
    Put(2, 3, 0.9f);  // more than two laps down
    Put(3, -1, 0.99f, LapTimes::none);
    Put(4, 0, 0.3f, LapTimes::none);
    for (const int out : {5, 6})
        Put(out, 0, 0.5f).Retire(Accident);
    Put(7, 7, 0);
    results.Complete(race.World());

    const auto entries = results.Entries();
    ASSERT_EQ(Table().substr(0, 14), "1c10 0c10 2c8 ");
    EXPECT_NEAR(entries[0].time, 500 + 3.5f * 80, 0.5f);
    EXPECT_EQ(entries[0].lapsBeforeProjection, 6);
    for (const RaceResultEntry& entry : entries.first(5)) {
        EXPECT_GE(entry.time, entries[0].time);
        EXPECT_LT(entry.time, entries[0].time + 90) << "flagged within a lap of the winner";
    }
    EXPECT_EQ(Table().substr(Table().size() - 12), "5r0 6r0 7d7 ");
}

TEST_F(Results, JudgeACarThatHasJustStoppedByItsOtherLaps) {
    Put(0, 3, 0.5f, 112).state.bestLap.lap = 80;
    for (int car = 1; car < 7; car++)
        Put(car, 3, 0.4f - 0.05f * f32(car)).state.bestLap.lap = 80;
    Put(7, 3, 0).Retire(Accident);
    results.Complete(race.World());

    EXPECT_EQ(Table(), "0c10 1c10 2c10 3c10 4c10 5c10 6c10 7r3 ");
}

TEST_F(Results, DontTakeALapFromTheGridForThePaceOfTheOthers) {
    for (int car = 0; car < 7; car++) {
        CarLogic& driven = Put(car, 1, 0.5f - 0.02f * f32(car), 100 + 5 * f32(car));
        driven.state.bestLap = driven.state.lastLap;
    }
    Put(7, 1, 0.3f).Retire(Accident);
    results.Complete(race.World());

    for (const RaceResultEntry& entry : results.Entries().first(7))
        EXPECT_EQ(entry.laps, 10) << entry.carNumber;
}

TEST(QualifyingTable, KeepsTheTwentyBestInOrder) {
    QualifyingTable table;
    const auto timed = [](u32 driver, f32 time) {
        return QualifyingEntry{QualifyingEntry::Timed, {driver}, time, 0};
    };
    table.Insert({.driver = {1}, .value = 5});
    table.Insert(timed(2, 90));
    table.Insert({.driver = {3}, .value = 4});
    table.Insert(timed(4, 80));
    table.Insert(timed(5, 90));
    std::string order;
    for (const QualifyingEntry& entry : table.Entries())
        order += std::to_string(entry.driver.value);
    EXPECT_EQ(order, "42531");

    for (u32 driver = 10; driver < 27; ++driver)
        table.Insert(timed(driver, 85));
    table.Insert(timed(30, 91));
    EXPECT_EQ(table.count, 20u);
    EXPECT_EQ(table.entries[19].driver.value, 5u);
}

}  // namespace
}  // namespace corvanta
