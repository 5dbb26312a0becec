#include <gtest/gtest.h>

#include "core/published.h"
#include "race/car/arcade_car_meter.h"
#include "race/pit/pit_stop_controller.h"
#include "tests/support/staged_race.h"

namespace corvanta {
namespace {

TEST(RaceControl, FlagsComeAndGoWithTheirCause) {
    const struct {
        const char* name;
        f32 ahead, speed, toTheRight;  // the other car
        i32 laps;                      // the other car's lead
        u32 status;
    } rows[] = {
        {"standing far ahead", 202, 0, 0, 0, 0},
        {"standing ahead", 199, 0, 0, 0, CarStatus::Yellow},
        {"standing near, on the line", 48, 4, 0, 0, CarStatus::YellowWaved | CarStatus::YellowOnLine},
        {"standing near, beside the line", 40, 0, 4, 0, CarStatus::YellowWaved},
        {"standing behind", -10, 0, 0, 0, 0},
        {"driving ahead", 40, 6, 0, 0, 0},
        {"racing behind", -20, 50, 0, 0, 0},
        {"lapping from far behind", -62, 50, 0, 1, 0},
        {"lapping", -59, 50, 0, 1, CarStatus::Blue},
        {"lapping again, near", -23, 50, 0, 2, CarStatus::BlueWaved},
        {"has lapped", 5, 50, 0, 1, 0},
        {"a lap down", -20, 50, 0, -1, 0},
    };
    StagedRace race(2);
    race.StartFlying();
    CarLogic &car = race.Car(0), &other = race.Car(1);
    for (const auto& row : rows) {
        other.state.laps = row.laps;
        race.Jump(other, 1000 + row.ahead, row.speed, row.toTheRight);
        EXPECT_EQ(car.state.status & CarStatus::AnyYellow, 0u) << row.name << ", at once";
        race.Wait(1.1f);
        EXPECT_EQ(car.state.status, row.status) << row.name;

        car.ruleWord = 0;
        race.Step();
        EXPECT_EQ(car.state.status, 0u) << row.name << ", without the rule";
        car.ruleWord = ~0u;
        race.Jump(other, 3000);
        race.Step();
        EXPECT_EQ(car.state.status, 0u) << row.name << ", gone";
    }
}

TEST(RaceControl, NoYellowFlagInTheOpening) {
    StagedRace race;
    race.world->SetRuleFlags(CarFilter::All, ~0u);
    race.world->StartRace();
    race.Wait(19.9f);
    EXPECT_EQ(race.Car(3).state.status, 0u);
    race.Wait(0.2f);
    EXPECT_TRUE(race.Car(3).state.status & CarStatus::YellowWaved);
}

TEST(RaceControl, ADriverWhoStandsWhereHeIsAboutToTurnInIsAnObstructionToo) {
    StagedRace race(2);
    race.StartFlying();
    const f32 entry = race.WayOf(race.world->trackData.pitEntryPoint);
    race.Jump(race.Car(0), entry - 60);
    race.Jump(race.Car(1), entry - 30, 0);
    race.Car(1).CallIntoPits(0);
    race.Wait(1.1f);
    EXPECT_EQ(race.Car(1).state.zone, Zone::PitEntrance);
    EXPECT_TRUE(race.Car(0).state.status & CarStatus::YellowWaved);
}

TEST(RaceControl, TheCarBehindIsBlamedForAContact) {
    StagedRace race(2);
    race.StartFlying();
    race.Jump(race.Car(1), 995.5f);
    for (const f32 strength : {500.0f, 0.0f}) {
        for (CarLogic* car : race.world->cars) {
            car->dynamics.telemetry.contactKind = CarContact;
            car->dynamics.telemetry.collisionStrength = strength;
        }
        race.Step();
    }
    EXPECT_EQ(race.Car(0).state.status, CarStatus::Contact);
    EXPECT_EQ(race.Car(1).state.status, CarStatus::Contact | CarStatus::Incident);
    race.Wait(3);
    EXPECT_EQ(race.Car(1).state.status, CarStatus::Incident);
    race.Wait(7);
    EXPECT_EQ(race.Car(1).state.status, 0u);
}

TEST(RaceControl, TheWrongWayIsShownUntilTheCarIsBackWhereItTurned) {
    StagedRace race(1);
    race.StartFlying();
    CarLogic& car = race.Car(0);
    const std::pair<f32, bool> stops[] = {
        {982, false}, {975, true}, {-2000, true}, {995, true}, {1003, false}};
    for (const auto& [way, isShown] : stops) {
        race.DriveTo(car, way, 1);
        EXPECT_EQ(bool(car.state.status & CarStatus::WrongWay), isShown) << way;
    }
    g_ReverseTracking = 1;
    race.DriveTo(car, 900, 1);
    g_ReverseTracking = 0;
    EXPECT_EQ(car.state.status, 0u);
}

void cutAcrossTheGrass(StagedRace& race, CarLogic& car, f32 seconds, f32 firstSpeed = 50) {
    const f32 way = f32(car.RaceDistance()) * race.LapLength();
    race.Put(car, way, firstSpeed, -20);
    race.Step();
    race.Put(car, way, 50, -20);
    race.Wait(seconds);
    race.Put(car, way);
    race.Step();
}

TEST(RaceControl, AFastStayOffTheTrackIsAPlayersOffence) {
    const struct {
        const char* name;
        int car;
        u32 rules;
        f32 seconds, firstSpeed;
        u32 status;
    } rows[] = {
        {"stop and go", 0, ~0u, 2.1f, 50, CarStatus::StopAndGo},
        {"reprimand", 0, CarStatus::Reprimand, 2.1f, 50, CarStatus::Reprimand},
        {"short", 0, ~0u, 1.9f, 50, 0},
        {"slowed down", 0, ~0u, 3, 29, 0},
        {"an AI car", 1, ~0u, 3, 50, 0},
    };
    StagedRace race(2);
    for (const auto& row : rows) {
        race.world->SetGridOrder({});
        race.StartFlying();
        race.world->SetRuleFlags(CarFilter::All, row.rules);
        cutAcrossTheGrass(race, race.Car(row.car), row.seconds, row.firstSpeed);
        EXPECT_EQ(race.Car(row.car).state.status, row.status) << row.name;
    }
}

TEST(RaceControl, APenaltyThatIsIgnored) {
    constexpr u32 stop = CarStatus::StopAndGo, reprimand = CarStatus::Reprimand;
    const struct {
        const char* name;
        u32 rules, rulesRetire;
        u32 statusAfterLap[4];
        RaceState end;
    } rows[] = {
        {"disqualifies", ~0u, 1, {stop, stop, stop | CarStatus::Black, 0}, RaceState::Disqualified},
        {"lapses", ~0u, 0, {stop, stop, stop | CarStatus::Black, 0}, RaceState::Racing},
        {"is a reprimand", reprimand, 1, {reprimand, 0, 0, 0}, RaceState::Racing},
    };
    for (const auto& row : rows) {
        StagedRace race(1, [&](ServerOptions& options) { options.rulesRetire = row.rulesRetire & 1; });
        race.StartFlying();
        CarLogic& car = race.Car(0);
        car.ruleWord = row.rules;
        cutAcrossTheGrass(race, car, 3);
        for (int lap = 0; lap < 4; ++lap) {
            race.DriveTo(car, f32(lap + 1) * race.LapLength() + 10);
            EXPECT_EQ(car.state.status, row.statusAfterLap[lap]) << row.name << ", lap " << lap;
        }
        EXPECT_EQ(car.state.raceState, row.end) << row.name;
    }
}

TEST(RaceControl, AStopAndGoIsServedEvenInItsLastLap) {
    StagedRace race(1, [](ServerOptions& options) { options.rulesRetire = 1; });
    race.StartFlying();
    CarLogic& car = race.Car(0);
    cutAcrossTheGrass(race, car, 3);
    race.DriveTo(car, 3.5f * race.LapLength());
    car.dynamics.SetFuel(5);
    car.CallIntoPits(0);
    PitStopController::OnRequestButton(car);  // the player can't call this stop off
    race.DriveToPitEntry(car);
    ASSERT_TRUE(race.DriveThroughPitsUntil(car, [&] { return car.IsOnTrack(); }));
    EXPECT_EQ(race.hooks, "lap0 lap0 lap0 begin0 lap0 end0 ");
    EXPECT_EQ(car.state.status, 0u);
    EXPECT_EQ(car.dynamics.telemetry.fuel, 5);
}

TEST(RaceControl, ReasonsToRetire) {
    const struct {
        const char* name;
        bool byOptions;  // they let damage and failures end a race
        f32 speed;
        void (*harm)(CarDynamics&);
        i32 reason;
    } rows[] = {
        {"end of the run", false, 50, [](CarDynamics& car) { car.ApplyFailure(EndOfRun); }, Mechanical},
        {"engine, standing", true, 0, [](CarDynamics& car) { car.ApplyFailure(EngineFailure); }, Mechanical},
        {"engine, rolling", true, 2, [](CarDynamics& car) { car.ApplyFailure(EngineFailure); }, 0},
        {"engine, not by the options", false, 0, [](CarDynamics& car) { car.ApplyFailure(EngineFailure); },
         0},
        {"a wheel", true, 50, [](CarDynamics& car) { car.DetachPieces(0x4); }, Accident},
        {"a wheel, not by the options", false, 50, [](CarDynamics& car) { car.DetachPieces(0x4); }, 0},
        {"a wing", true, 0, [](CarDynamics& car) { car.DetachPieces(RearWing); }, 0},
        {"dry, standing", false, 0, [](CarDynamics& car) { car.SetFuel(0); }, OutOfFuel},
        {"dry, rolling", false, 2, [](CarDynamics& car) { car.SetFuel(0); }, 0},
    };
    StagedRace race(2, [](ServerOptions& options) { options.fuelUsage = 1; });
    CarLogic& car = race.Car(1);
    for (const auto& row : rows) {
        SCOPED_TRACE(row.name);
        race.world->options.damageRetire = race.world->options.failuresRetire = row.byOptions;
        race.world->SetGridOrder({});
        car.dynamics.SetFuel(20);
        race.StartFlying();
        race.hooks.clear();
        row.harm(car.dynamics);
        race.Put(car, 750, row.speed);
        race.Wait(1);
        EXPECT_EQ(car.outcome.retireReason, row.reason);
        EXPECT_EQ(race.hooks, row.reason ? "retired1 " : "");
        EXPECT_EQ(car.state.raceState == RaceState::Retired, row.reason != 0);
    }
}

TEST(RaceControl, AWreckIsTakenAwayUnlessItIsAPlayers) {
    StagedRace race(3);
    race.StartFlying();
    race.Jump(race.Car(1), 600, 0);
    race.Car(0).Retire(Accident);
    race.Car(1).Disqualify(0);
    race.Wait(29.9f);
    EXPECT_EQ(race.Car(2).state.status, CarStatus::Yellow);
    race.Wait(0.2f);
    EXPECT_TRUE(race.Car(0).IsPresent());
    EXPECT_TRUE(!race.Car(1).IsPresent() && !race.Car(1).dynamics.state.solid &&
                race.Car(1).dynamics.IsHeld());
    EXPECT_EQ(race.Car(2).state.status, 0u);
}

TEST(RaceControl, AStuckAICarIsPutBack) {
    const struct {
        const char* name;
        f32 playerAhead, playerSpeed;
        f32 recoveryTime;
        bool retires;  // when it is stuck for the third time
    } rows[] = {
        {"alone", 500, 50, 8, true},
        {"while a car comes", -100, 50, 18, true},
        {"in a queue", 12, 0, 8, false},
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(row.name);
        StagedRace race(2);
        race.StartFlying();
        CarLogic& car = race.Car(1);
        race.Jump(race.Car(0), 750 + row.playerAhead, row.playerSpeed);
        race.Put(car, 750, 0, 1);
        race.Wait(row.recoveryTime - 0.1f);
        EXPECT_NEAR(car.tracking.lineOffset, 1, 0.1);
        race.Wait(0.6f);
        EXPECT_NEAR(car.tracking.lineOffset, 0, 0.1);
        race.Wait(2 * row.recoveryTime + 1);
        EXPECT_EQ(car.outcome.retireReason, row.retires ? Stuck : 0);
        EXPECT_FALSE(race.Car(0).IsRaceOver());
    }
}

TEST(RaceControl, OnItsLapHomeAStuckCarIsPutBackEachTime) {
    StagedRace race(2);
    race.StartFlying();
    race.Jump(race.Car(0), 1250);
    CarLogic& car = race.Car(1);
    for (int times = 0; times < 4; times++) {
        if (times == 1)
            car.SetFinished();
        race.Put(car, 750, 0, 1);
        race.Wait(9);
        EXPECT_NEAR(car.tracking.lineOffset, 0, 0.1) << times;
    }
}

TEST(RaceControl, APlayersStuckCarIsPutBackWhileTheAIDrivesForHimInTheHotSeat) {
    const struct {
        const char* name;
        f32 stint;  // s
        bool byAI;
        f32 offsetAfterwards;
    } rows[] = {{"his turn", 60, false, 1}, {"another's turn", 60, true, 0}, {"no hot seat", 0, true, 1}};
    for (const auto& row : rows) {
        SCOPED_TRACE(row.name);
        StagedRace race(2);
        race.StartFlying();
        race.world->hotseat.stint = row.stint;
        CarLogic& car = race.Car(0);
        car.SetAutoDrive(row.byAI);
        race.Jump(race.Car(1), 1250);
        for (int times = 0; times < 4; times++) {
            race.Put(car, 750, 0, 1);
            race.Wait(9);
            EXPECT_NEAR(car.tracking.lineOffset, row.offsetAfterwards, 0.1);
        }
        EXPECT_FALSE(car.IsRaceOver());
    }
}

TEST(CarControls, ComeFromWhoeverDrives) {
    StagedRace race(1);
    race.StartFlying();
    CarLogic& car = race.Car(0);
    const Published<CarControlBlock> player(StringRef("car00.playerinput").hash(), {.throttle = 1});
    const Published<CarControlBlock> ai(StringRef("car00.aiinput").hash(), {.throttle = 2, .brake = 13});
    const auto throttleOfAStep = [&] {
        race.Step();
        return car.GetControls().throttle;
    };
    EXPECT_EQ(throttleOfAStep(), 2);
    EXPECT_EQ(car.state.status, CarStatus::RearLight);
    car.SetAutoDrive(false);
    EXPECT_EQ(throttleOfAStep(), 1);
    car.UseDefaultInput();
    EXPECT_EQ(throttleOfAStep(), 0);
    car.ResetToPitGarage();
    EXPECT_EQ(throttleOfAStep(), 2);
}

TEST(CarControls, ButtonsAdjustTheCarOnceForEachPress) {
    StagedRace race(1);
    race.StartFlying();
    CarLogic& car = race.Car(0);
    car.SetAutoDrive(false);
    Published<CarControlBlock> player(StringRef("car00.playerinput").hash());
    const auto press = [&](u32 button) {
        for (const u32 held : {button, button, 0u}) {
            player.buttons = held;
            race.Step();
        }
        return std::pair(car.dynamics.telemetry.brakeBias, car.dynamics.telemetry.tractionControl);
    };
    EXPECT_EQ(press(CarControlBlock::AdjustDown), std::pair(0.55f, 1.0f));
    race.world->switches.adjustments = 1;
    EXPECT_EQ(press(CarControlBlock::AdjustUp), std::pair(0.35f, 1.0f));
    EXPECT_EQ(press(CarControlBlock::AdjustUp), std::pair(0.35f, 1.0f));
    EXPECT_EQ(press(CarControlBlock::AdjustDown), std::pair(0.55f, 1.0f));
    press(CarControlBlock::OtherAdjustment);
    EXPECT_EQ(press(CarControlBlock::AdjustDown), std::pair(0.55f, 0.25f));
}

TEST(ArcadeCarMeter, LosesByCrashesAndGainsByLaps) {
    StagedRace race(1);
    race.StartFlying();
    CarLogic& car = race.Car(0);
    ArcadeCarMeter meter(car, 15);
    const auto settledAt = [&](f32 speed) {
        car.dynamics.telemetry.speed = speed;
        for (int step = 0; step < 200; ++step)
            meter.Update();
        return car.state.arcadeMeter;
    };
    EXPECT_EQ(settledAt(49), 100);  // braking
    EXPECT_NEAR(settledAt(37.5f), 80, 0.001);
    car.state.laps = 1;
    EXPECT_NEAR(settledAt(50), 84, 0.001);
    car.ResetOntoTrack();
    race.Step();
    EXPECT_NEAR(settledAt(0), 84, 0.001);
    settledAt(90);
    EXPECT_EQ(settledAt(0), 0);
    meter.SetValue(100);
    meter.Update();
    EXPECT_EQ(meter.Shown(), 0.5f);
}

}  // namespace
}  // namespace corvanta
