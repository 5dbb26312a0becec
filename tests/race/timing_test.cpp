#include <gtest/gtest.h>

#include "tests/support/staged_race.h"

namespace corvanta {
namespace {

TEST(Timing, LapsAndSectorsAreTimedBelowTheStep) {
    for (const int rate : {50, 60}) {
        StagedRace race(1, [&](ServerOptions& options) { options.framerate = u8(rate); });
        race.StartFlying();
        CarLogic& car = race.Car(0);
        constexpr f32 pointsPerStep = 17;
        race.DriveTo(car, 2.1f * race.LapLength(), pointsPerStep);

        const f32 speed = pointsPerStep * f32(rate);
        const f32 first = race.WayOf(race.circuit.track.split1Point);
        const f32 second = race.WayOf(race.circuit.track.split2Point);
        const LapTimes& lap = car.state.bestLap;
        EXPECT_EQ(car.state.laps, 2);
        EXPECT_NEAR(lap.lap, race.LapLength() / speed, 1e-4);
        EXPECT_NEAR(lap.sectors[0], first / speed, 1e-4);
        EXPECT_NEAR(lap.sectors[1], (second - first) / speed, 1e-4);
        EXPECT_NEAR(lap.sectors[2], (race.LapLength() - second) / speed, 1e-4);
        EXPECT_EQ(race.world->state.fastestLapTime, lap.lap);
        EXPECT_EQ(race.world->state.fastestLapCar, 1);
    }
}

TEST(Timing, TheCarThatCrossesFirstWithinAStepWins) {
    const struct {
        const char* name;
        f32 from[2], to[2];  // of the two cars, from the finish line
        int winner;
        f32 gap;  // in steps
    } rows[] = {
        {"a pass before the line", {-1, -1.5f}, {0.25f, 1.5f}, 1, 0.3f},
        {"a pass after the line", {-0.2f, -1.5f}, {0.8f, 1.5f}, 0, 0.3f},
        {"the later car leads", {-1.5f, -0.2f}, {1.5f, 0.8f}, 1, 0.3f},
    };
    StagedRace race(2);
    for (const auto& row : rows) {
        SCOPED_TRACE(row.name);
        race.world->SetGridOrder({});
        race.StartFlying();
        race.onLap = [&](CarLogic& car) {
            EXPECT_EQ(car.state.racePosition, race.world->FinishedCount());
            car.SetFinished();
        };
        for (const int i : {0, 1})
            race.Jump(race.Car(i), row.from[i]);
        for (const int i : {0, 1})
            race.Put(race.Car(i), row.to[i]);
        race.Step();
        race.DriveTo(race.Car(1 - row.winner), 500);

        const CarLogic &winner = race.Car(row.winner), &second = race.Car(1 - row.winner);
        EXPECT_EQ(race.world->FinishedCount(), 2);
        EXPECT_EQ(race.world->state.leaderCar, winner.state.carNumber);
        EXPECT_EQ(second.state.runningPosition, 1);
        EXPECT_NEAR(second.state.intervalAhead, row.gap * GameClock::Step(), 2e-4);
    }
}

TEST(Timing, BackOverTheLineAndOnAgainGainsNoLap) {
    StagedRace race(1);
    race.StartFlying();
    CarLogic& car = race.Car(0);
    const f32 lap = race.LapLength();
    race.DriveTo(car, lap + 5);
    const f32 start = car.state.currentLap.start;
    for (const f32 way : {lap - 0.1f, lap - 30, lap + 0.1f, lap - 2, lap + 30}) {
        race.DriveTo(car, way, 1);
        EXPECT_NEAR(car.RaceDistance(), way / lap, 1e-5);
    }
    EXPECT_EQ(car.state.laps, 1);
    EXPECT_EQ(car.state.currentLap.start, start);
    EXPECT_EQ(race.hooks, "lap0 ");
}

TEST(Timing, ALapWithAJumpCountsButSetsNoBestTime) {
    const struct {
        const char* name;
        std::function<void(StagedRace&, CarLogic&)> jump;  // in the second lap
    } rows[] = {
        {"a short cut",
         [](StagedRace& race, CarLogic& car) { race.DriveTo(car, race.LapLength() + 500, 400); }},
        {"put back on the track, beyond the line",
         [](StagedRace& race, CarLogic& car) {
             race.DriveTo(car, 2 * race.LapLength() - 4);
             race.Jump(race.Car(1), -3);
             car.ResetOntoTrack();
             race.Step();
             EXPECT_NEAR(car.state.lapFraction * race.LapLength(), 16, 0.1);
             race.Put(car, 2 * race.LapLength() + 16);
         }},
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(row.name);
        StagedRace race(2);
        race.StartFlying();
        CarLogic& car = race.Car(0);
        race.DriveTo(car, race.LapLength() + 100);
        row.jump(race, car);
        race.DriveTo(car, 2 * race.LapLength() + 100);
        EXPECT_EQ(car.state.laps, 2);
        EXPECT_GT(car.state.lastLap.lap, 0);
        EXPECT_FALSE(car.state.lastLap.IsValid() || car.state.bestLap.IsValid());
    }
}

TEST(Timing, ACarWhoseRaceIsOverKeepsItsPlaceAndCountsNoMore) {
    StagedRace race;
    race.StartFlying();
    race.Car(1).Retire(Accident);
    race.DriveTo(race.Car(0), race.LapLength() + 1);
    race.Car(0).SetFinished();
    race.DriveTo(race.Car(0), 2.5f * race.LapLength());
    race.DriveTo(race.Car(3), race.LapLength() - 1);

    EXPECT_EQ(race.Car(0).state.laps, 1);
    EXPECT_EQ(race.world->GetCarsInRaceOrder(),
              (std::vector{&race.Car(0), &race.Car(3), &race.Car(2), &race.Car(1)}));
    EXPECT_EQ(race.Car(1).state.racePosition, 1);
    EXPECT_EQ(race.Car(1).state.runningPosition, 3);
}

TEST(Timing, ACarStillOnItsWayWhenTheRaceEndsShowsItsGap) {
    StagedRace race(2);
    race.StartFlying();
    race.DriveTo(race.Car(1), race.LapLength() - 100);
    race.onLap = [&](CarLogic&) {
        for (CarLogic* car : race.world->cars)
            car->SetFinished();
    };
    race.DriveTo(race.Car(0), race.LapLength() + 1);
    const f32 flag = GameClock::Time();
    race.DriveTo(race.Car(1), race.LapLength() + 1);
    EXPECT_NEAR(race.Car(1).state.intervalAhead, GameClock::Time() - flag, 0.05f);
    EXPECT_EQ(race.Car(1).state.laps, 0);
}

TEST(Timing, NeighboursInTheRaceAndOnTheRoad) {
    StagedRace race(3);
    race.StartFlying();
    race.DriveTo(race.Car(2), 2 * race.LapLength() + 900);  // between the others, and leading
    const CarLogicState &leader = race.Car(2).state, &second = race.Car(0).state;
    EXPECT_EQ(std::pair(leader.carAhead, leader.carBehind), std::pair(0, 1));
    EXPECT_EQ(std::pair(leader.nextOnTrack, leader.previousOnTrack), std::pair(1, 2));
    EXPECT_EQ(second.nextOnTrack, 2);
    EXPECT_EQ(std::pair(leader.lapsToBehind, second.lapsToAhead), std::pair(1, 1));
}

TEST(Timing, PracticeIsOrderedByBestLaps) {
    StagedRace race(20);
    race.world->SetSessionKind(SessionKind::Practice);
    race.world->StartSession();
    race.world->SimulateAiLaps(2, false);
    std::vector<CarLogic*> order = race.world->GetCarsInRaceOrder();
    EXPECT_EQ(order.back(), &race.Car(0));  // the player has no time
    order.pop_back();
    EXPECT_TRUE(
        std::ranges::is_sorted(order, {}, [](const CarLogic* car) { return car->state.bestLap.lap; }));
    EXPECT_EQ(race.world->state.fastestLapCar, order[0]->state.carNumber);
    EXPECT_EQ(order[0]->state.laps, 2);
}

TEST(Tracking, EventsAreHeardInBothDirections) {
    StagedRace race(2);
    TrackEvents& events = *race.circuit.track.racingLineEvents;
    const auto at = [&](int way) {
        return race.world->racingLine.Wrap(race.circuit.track.finishPoint + way);
    };
    events.AddAt(at(1010), {TrackEvent::Tunnel, TrackEvent::TunnelIn});
    events.AddAt(at(1020), {TrackEvent::VisibleBend, TrackEvent::BendStart, 77 << 16 | 6});
    events.AddAt(at(1030), {TrackEvent::Tunnel, TrackEvent::TunnelOut});
    race.StartFlying();
    const CarLogicState& player = race.Car(0).state;
    const struct {
        f32 way;
        u32 sheltered;
        i32 corner;
    } stops[] = {{1020.5f, 1, 6}, {1019.5f, 1, -1}, {1009.5f, 0, -1}, {1030.5f, 0, 6}, {1029.5f, 1, 6}};
    for (const auto& stop : stops) {
        race.DriveTo(race.Car(0), stop.way);
        EXPECT_EQ(std::pair(player.sheltered, player.nextCorner), std::pair(stop.sheltered, stop.corner))
            << stop.way;
    }
    race.DriveTo(race.Car(1), 1020.5f);
    EXPECT_EQ(race.Car(1).state.nextCorner, -1);

    const BendRecord& bend = race.circuit.track.racingLines->bends[9];
    race.DriveTo(race.Car(1), race.WayOf(bend.own.middle));
    EXPECT_EQ(std::pair(race.Car(1).tracking.currentSection, race.Car(1).tracking.currentBend),
              std::pair(9, 9));
}

}  // namespace
}  // namespace corvanta
