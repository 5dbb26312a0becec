#include <gtest/gtest.h>

#include "core/published.h"
#include "database/track.h"
#include "race/pit/pit_anim_sync_state.h"
#include "race/pit/pit_service.h"
#include "race/pit/pit_stop_controller.h"
#include "tests/support/published.h"
#include "tests/support/staged_race.h"

namespace corvanta {
namespace {

void useFuel(ServerOptions& options) { options.fuelUsage = 1; }

// The second car becomes the first one's team-mate.
void pairFirstCars(ServerOptions& options) {
    const auto mate = std::ranges::find(options.drivers + 1, std::end(options.drivers),
                                        options.drivers[0].team, &ServerOptions::Entry::team);
    std::swap(options.drivers[1].team, mate->team);
}

void driveIntoTheBox(StagedRace& race, CarLogic& car) {
    race.DriveToPitEntry(car);
    ASSERT_TRUE(race.DriveThroughPitsUntil(car, [&] { return car.state.raceState == RaceState::InBox; }));
}

void driveOutOfThePits(StagedRace& race, CarLogic& car) {
    ASSERT_TRUE(race.DriveThroughPitsUntil(car, [&] { return car.IsOnTrack(); }));
}

TEST(PitStop, APlannedStopFromTheCallToTheExit) {
    StagedRace race(2, useFuel);
    RaceWorld& world = *race.world;
    CarLogic& car = race.Car(1);
    world.switches.strategies = 1;
    car.SetStrategy({.stopCount = 2, .stopLaps = {2, 7}});
    EXPECT_FLOAT_EQ(car.dynamics.telemetry.fuel, world.GetFuelForLaps(4));
    race.StartFlying();
    race.DriveTo(car, race.LapLength() + race.WayOf(world.trackData.pitEntryPoint) - 30);
    EXPECT_EQ(car.state.zone, Zone::PitEntrance);
    EXPECT_EQ(car.state.pitStopState, PitStopState::CalledIn);
    EXPECT_EQ(car.state.serviceKind, ServiceKind::Routine);

    race.DriveToPitEntry(car);
    std::string route;  // race state, zone and speed limit, as they change
    f32 timeInBox = 0;
    race.DriveThroughPitsUntil(car, [&] {
        const std::string now{char('0' + int(car.state.raceState)), char('0' + int(car.state.zone)),
                              car.dynamics.pitLimitRule ? 'L' : '-', ' '};
        if (!route.ends_with(now))
            route += now;
        timeInBox += car.dynamics.IsHeld() ? GameClock::Step() : 0;
        return car.IsOnTrack();
    });
    EXPECT_EQ(route, "41- 41L 53L 63L 91L 91- 06- ");
    EXPECT_NEAR(timeInBox, aiStopTime, 0.001);
    EXPECT_EQ(race.hooks, "lap1 begin1 lap1 end1 ");
    EXPECT_FLOAT_EQ(car.dynamics.telemetry.fuel, world.GetFuelForLaps(7));

    race.DriveTo(car, 6.7f * race.LapLength());
    EXPECT_EQ(race.hooks, "lap1 begin1 lap1 end1 lap1 lap1 lap1 lap1 ");
    EXPECT_EQ(car.state.pitStopState, PitStopState::CalledIn);
}

TEST(PitStop, AnAICarStopsForANeedOnce) {
    const struct {
        const char* name;
        WeatherKind weather;
        void (*cause)(CarDynamics&);
        ServiceKind service;
        TyreType tyres;
    } rows[] = {
        {"rear wing", Sunny, [](CarDynamics& car) { car.DetachPieces(RearWing); }, ServiceKind::PartsAndFuel,
         DryTyres},
        {"puncture", Sunny, [](CarDynamics& car) { car.ApplyFailure(punctureOf(1)); }, ServiceKind::Repair,
         DryTyres},
        {"fuel", Sunny, [](CarDynamics& car) { car.SetFuel(2); }, ServiceKind::Routine, DryTyres},
        {"damp", LightRain, [](CarDynamics& car) { car.ChangeTyres(DryTyres); }, ServiceKind::WeatherTyres,
         IntermediateTyres},
        {"wet", HeavyRain, [](CarDynamics& car) { car.ChangeTyres(DryTyres); }, ServiceKind::WeatherTyres,
         WetTyres},
        {"dry", Sunny, [](CarDynamics& car) { car.ChangeTyres(WetTyres); }, ServiceKind::WeatherTyres,
         DryTyres},
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(row.name);
        StagedRace race(2, [&](ServerOptions& options) {
            options.fuelUsage = 1;
            options.climate = row.weather;
        });
        CarLogic& car = race.Car(1);
        EXPECT_EQ(car.dynamics.telemetry.compound, row.tyres);
        race.StartFlying();
        row.cause(car.dynamics);
        driveIntoTheBox(race, car);
        EXPECT_EQ(car.state.serviceKind, row.service);
        driveOutOfThePits(race, car);
        EXPECT_EQ(car.dynamics.telemetry.compound, row.tyres);
        race.DriveTo(car, 2.1f * race.LapLength());

        car.GotoLastLap();  // no need counts in the last lap
        row.cause(car.dynamics);
        race.DriveTo(car, 3.1f * race.LapLength());
        EXPECT_EQ(race.hooks, "begin1 lap1 end1 lap1 lap1 ");
    }
}

TEST(PitStop, AnEarlyStopStandsInForAPlannedOneNearby) {
    for (const auto& [plannedLap, nextStop, fuelLaps] : {std::tuple(4, 1, 11), std::tuple(5, 0, 6)}) {
        StagedRace race(2, useFuel);
        CarLogic& car = race.Car(1);
        race.world->switches.strategies = 1;
        car.SetStrategy({.stopCount = 1, .stopLaps = {plannedLap}});
        race.StartFlying();
        car.dynamics.SetFuel(1);
        race.DriveToPitEntry(car);
        driveOutOfThePits(race, car);
        EXPECT_EQ(car.pit.NextStop(), nextStop) << plannedLap;
        EXPECT_FLOAT_EQ(car.dynamics.telemetry.fuel, race.world->GetFuelForLaps(fuelLaps)) << plannedLap;
    }
}

TEST(PitStop, TeamMatesInOneLapAreServedOneAfterTheOther) {
    StagedRace race(2, pairFirstCars);
    race.StartFlying();
    CarLogic &first = race.Car(0), &second = race.Car(1);
    for (CarLogic* car : {&first, &second}) {
        car->CallIntoPits(0);
        race.DriveToPitEntry(*car);
    }
    for (int step = 0; step < 20; ++step, race.Step())
        race.MoveThroughPits(first);

    std::string states;  // of the two, as they change
    EXPECT_TRUE(race.DriveThroughPitsUntil(second, [&] {
        race.MoveThroughPits(first);
        const std::string now{char('0' + int(first.state.raceState)), char('0' + int(second.state.raceState)),
                              ' '};
        if (!states.ends_with(now))
            states += now;
        return second.IsOnTrack();
    }));
    EXPECT_NE(states.find("67 97 95 96 "), states.npos) << states;
    EXPECT_TRUE(first.pit.IsServed() && second.pit.IsServed());
}

TEST(PitStop, APlayersRequest) {
    using enum PitStopState;
    StagedRace race(2, pairFirstCars);
    race.StartFlying();
    CarLogic& car = race.Car(0);
    Published<CarControlBlock> pad(StringRef("car00.playerinput").hash());
    car.SetAutoDrive(false);
    const struct {
        const char* name;
        u32 isAllowed;
        PitStopState mate;
        bool presses;
        f32 seconds;
        PitStopState state;
    } steps[] = {
        {"not in this mode", 0, None, true, 0.5f, None},
        {"asked", 1, None, true, 0.5f, Requested},
        {"taken back", 1, None, true, 0.9f, Withdrawn},
        {"and never answered", 1, None, false, 0.2f, None},
        {"asked while the team-mate comes", 1, CalledIn, true, 1.1f, Refused},
        {"no use in asking again", 1, None, true, 2.7f, Refused},
        {"forgotten", 1, None, false, 0.3f, None},
        {"accepted", 1, None, true, 1.1f, Accepted},
        {"called off", 1, None, true, 0.1f, Withdrawn},
    };
    for (const auto& step : steps) {
        race.world->switches.pitCall = step.isAllowed;
        PitStopController::SetState(race.Car(1), step.mate);
        pad.buttons = step.presses ? u32(CarControlBlock::PitRequest) : 0;
        race.Wait(step.seconds);
        pad.buttons = 0;
        race.Step();
        EXPECT_EQ(car.state.pitStopState, step.state) << step.name;
    }
}

TEST(PitStop, APlayerIsCalledInOnceInTheLapOfAPlannedStop) {
    StagedRace race(1);
    race.StartFlying();
    CarLogic& car = race.Car(0);
    car.SetAutoDrive(false);
    race.world->switches.pitCall = race.world->switches.strategies = 1;
    car.SetStrategy({.stopCount = 1, .stopLaps = {2}});
    race.DriveTo(car, 0.9f * race.LapLength());
    EXPECT_EQ(car.state.pitStopState, PitStopState::None);
    race.DriveTo(car, 1.6f * race.LapLength());
    EXPECT_EQ(car.state.pitStopState, PitStopState::CalledIn);

    PitStopController::OnRequestButton(car);
    race.Wait(1.1f);
    race.DriveTo(car, 1.8f * race.LapLength());
    EXPECT_EQ(car.state.pitStopState, PitStopState::None);
    race.DriveTo(car, 2.6f * race.LapLength());
    EXPECT_EQ(car.state.pitStopState, PitStopState::CalledIn) << "the stop is still to come";
}

TEST(PitStop, ACarWhoseFailureHasPassedIsNoLongerCalledIn) {
    StagedRace race(2);
    race.StartFlying();
    CarLogic& car = race.Car(1);
    car.dynamics.ApplyFailure(punctureOf(1));
    race.DriveTo(car, 0.6f * race.LapLength());
    EXPECT_EQ(car.state.pitStopState, PitStopState::CalledIn);
    car.dynamics.RepairFailures();
    race.Step();
    EXPECT_EQ(car.state.pitStopState, PitStopState::None);
}

TEST(PitStop, MendsAllThatIsBroken) {
    for (const bool isCalledFirst : {false, true}) {
        StagedRace race(2);
        race.StartFlying();
        CarLogic& car = race.Car(1);
        if (isCalledFirst)
            car.CallIntoPits(0);
        car.dynamics.ApplyFailure(punctureOf(0));
        if (!isCalledFirst)
            car.CallIntoPits(0);
        car.dynamics.DetachPieces(Nose);
        driveIntoTheBox(race, car);
        driveOutOfThePits(race, car);
        EXPECT_EQ(car.dynamics.telemetry.failures, 0u);
        EXPECT_EQ(car.dynamics.telemetry.parts, AllParts);
    }
}

TEST(PitStop, APenaltyWaitsUntilTheCarIsMendedButNotBeyondItsLastLap) {
    const struct {
        const char* name;
        f32 nose, call, entry;  // the laps in which it is lost, the car is called in, and it comes
        ServiceKind service;
    } rows[] = {
        {"lost before the call", 0.3f, 0.4f, 0, ServiceKind::Parts},
        {"lost after the call", 0.4f, 0.3f, 0, ServiceKind::Parts},
        {"lost in the last lap", 3.4f, 3.3f, 3, ServiceKind::StopAndGo},
        {"comes only in the last lap", 0.3f, 0.4f, 3, ServiceKind::StopAndGo},
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(row.name);
        StagedRace race(1, [](ServerOptions& options) { options.rulesRetire = 1; });
        race.StartFlying();
        CarLogic& car = race.Car(0);
        car.conduct.penalty = CarStatus::StopAndGo;
        car.SetAutoDrive(false);  // a player may drive on past the pits
        const auto loseNose = [&] {
            race.DriveTo(car, row.nose * race.LapLength());
            car.dynamics.DetachPieces(Nose);
        };
        if (row.nose < row.call)
            loseNose();
        race.DriveTo(car, row.call * race.LapLength());
        car.CallIntoPits(0);
        if (row.nose > row.call)
            loseNose();
        race.DriveTo(car, (row.entry + 0.5f) * race.LapLength());
        car.SetAutoDrive(true);
        driveIntoTheBox(race, car);
        EXPECT_EQ(car.state.serviceKind, row.service);
        driveOutOfThePits(race, car);
        EXPECT_EQ(car.conduct.penalty == 0, row.service == ServiceKind::StopAndGo);
        EXPECT_FALSE(car.IsOut());
    }
}

TEST(PitStop, AHumanEntersOnlyByDrivingIntoTheLane) {
    for (const u32 pitCall : {0u, 1u}) {
        StagedRace race(1);
        race.StartFlying();
        race.world->SetRuleFlags(CarFilter::All, 0);  // no penalty has to be served
        race.world->switches.pitCall = pitCall;
        CarLogic& car = race.Car(0);
        car.SetAutoDrive(false);
        const TrackData& track = race.circuit.track;
        const f32 entry = race.WayOf(track.pitEntryPoint);
        constexpr f32 onTheRoad = -0.2f, runningWide = 1.5f;  // m beyond its edge
        for (const auto& [isRight, beyond] :
             {std::pair(false, onTheRoad), {true, onTheRoad}, {false, runningWide}, {true, runningWide}}) {
            race.Jump(car, entry - 50);
            for (f32 way = entry - 50; way < entry + f32(track.pitLine->pointCount) + 50;
                 ++way, race.Step()) {
                const LineEdges& road =
                    track.racingLines->edgeTable[race.world->racingLine.Wrap(track.finishPoint + int(way))];
                race.Put(car, way, 50, isRight ? road.positive + beyond : road.negative - beyond);
            }
        }
        ASSERT_FALSE(car.IsInPitSequence());

        for (const bool hasPits : {false, true}) {
            race.hasPits = hasPits;
            race.Jump(car, entry);
            for (int point = 0; point < race.world->pitLane.firstSpeedMarker && car.IsOnTrack();
                 ++point, race.Step())
                race.PutOnLine(car, *track.pitLine, f32(point), 40);
            EXPECT_EQ(car.IsInPitSequence(), hasPits);
        }
        EXPECT_TRUE(car.IsAutoDriven());
        EXPECT_EQ(car.state.serviceKind, pitCall ? ServiceKind::DriveThrough : ServiceKind::Routine);
        driveOutOfThePits(race, car);
        EXPECT_EQ(car.pit.IsServed(), !pitCall);
    }
}

TEST(PitStop, APlayersStopTakesAsLongWithAndWithoutACrew) {
    constexpr f32 lightLoad = 5;  // litres
    const struct {
        const char* name;
        f32 started, done, release;  // by the crew, in s after the car has come; 0 never
        u32 lost;                    // pieces of the car, on its way to the pits
        f32 seconds, fuel;           // 0: as planned
        TyreType tyres;
    } rows[] = {
        {"no crew", 0, 0, 0, 0, tyreChangeTime, 0, DryTyres},
        {"the crew of an earlier stop", -30, -25, -24, 0, tyreChangeTime, 0, DryTyres},
        {"a crew", -5, 7, 7.4f, 0, tyreChangeTime, 0, WetTyres},
        {"a crew that is never done", -5, 0, 0, 0, tyreChangeTime, 0, WetTyres},
        {"refuelling cut short", -5, 1.5f, 3, 0, tyreChangeTime, lightLoad + 1.5f * fuelFlow, WetTyres},
        {"a nose, without a crew", 0, 0, 0, Nose, noseChangeTime, 0, DryTyres},
        {"a nose, with a crew", -5, 7, 14, Nose, noseChangeTime, 0, WetTyres},
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(row.name);
        StagedRace race(1, useFuel);
        race.StartFlying();
        CarLogic& car = race.Car(0);
        car.dynamics.SetFuel(lightLoad);
        car.CallIntoPits(0);
        car.dynamics.DetachPieces(row.lost);
        driveIntoTheBox(race, car);

        const f32 arrival = GameClock::Time(), planned = race.world->GetFuelForLaps(11);
        const auto at = [&](f32 seconds) { return seconds == 0 ? 0 : arrival + seconds; };
        const Published<ClientPitAnimState> crew(StringRef("ClientPitAnimState").hash(),
                                                 {.tyreType = WetTyres,
                                                  .crewStarted = at(row.started),
                                                  .serviceDone = at(row.done),
                                                  .releaseTime = at(row.release)});
        PitAnimSyncState sync;
        sync.Start(car);
        EXPECT_FLOAT_EQ(published<ServerPitAnimState>("ServerPitAnimState").fuelTarget, planned);
        while (car.dynamics.IsHeld() && GameClock::Time() < arrival + 70)
            race.Step();
        EXPECT_NEAR(GameClock::Time() - arrival, row.seconds, 0.03);
        EXPECT_NEAR(car.dynamics.telemetry.fuel, row.fuel ? row.fuel : planned, 0.3);
        EXPECT_EQ(car.dynamics.telemetry.compound, row.tyres);
        sync.End();
        EXPECT_EQ(published<ServerPitAnimState>("ServerPitAnimState").carNumber, 0);
    }
}

TEST(PitStop, APracticeRunFromGarageToGarage) {
    StagedRace race(2);
    RaceWorld& world = *race.world;
    CarLogic& car = race.Car(1);
    world.SetSessionKind(SessionKind::Practice);
    world.ScheduleSessionStart();
    world.ScheduleAiRuns(false, world.sessionStart, 1500);
    const v4f garage = car.Position();
    EXPECT_LT(lengthXZ(garage - world.trackData.garage->entries[car.pitSlot].position), 1);
    while (car.state.zone == Zone::Garage && GameClock::Time() < 901)
        race.Step();

    driveOutOfThePits(race, car);
    EXPECT_EQ(car.state.sessionPhase, SessionPhase::OutLap);
    race.DriveTo(car, 1.1f * race.LapLength());
    EXPECT_EQ(car.state.sessionPhase, SessionPhase::FlyingLap);
    EXPECT_TRUE(car.state.lastLap.lap > 0 && !car.state.bestLap.IsValid());
    race.DriveTo(car, 2.1f * race.LapLength());
    EXPECT_EQ(car.state.sessionPhase, SessionPhase::InLap);
    EXPECT_EQ(car.state.racePosition, 0);

    race.DriveToPitEntry(car);
    EXPECT_TRUE(race.DriveThroughPitsUntil(car, [&] { return car.state.zone == Zone::Garage; }));
    EXPECT_EQ(race.hooks, "garage1 end1 lap1 lap1 begin1 garage1 ");
    EXPECT_EQ(car.state.sessionPhase, SessionPhase::BeforeRun);
    EXPECT_TRUE(car.dynamics.IsHeld() && car.IsInPitSequence() && car.pit.RouteEntry() == car.GarageEntry());
    EXPECT_EQ(car.Position(), garage);
    EXPECT_EQ(race.Car(0).state.zone, Zone::Garage);  // nobody sends a player out
}

TEST(PitLane, ACarFollowsWhatStandsInItsWay) {
    const struct {
        const char* name;
        f32 ownAside, ownSpeed;
        f32 ahead, aside, speed;  // the other car
        f32 followingSpeed;
    } rows[] = {
        {"standing ahead", 0, 20, 20, 0, 0, 12},
        {"driving ahead", 0, 20, 10, 0, 15, 17},
        {"too near", 0, 20, 6, 0, 0, 0},
        {"far ahead", 0, 20, 45, 0, 0, PitLane::freeRoad},
        {"behind", 0, 20, -10, 0, 20, PitLane::freeRoad},
        {"standing beside the lane", 0, 20, 20, 6, 0, PitLane::freeRoad},
        {"pulling out", 0, 20, 20, 6, 3, 15},
        {"coming, while it would pull out", 6, 0, -20, 0, 20, 0},
        {"coming beyond the line, while it would pull out", 6, 0, -10, -3, 7, 0},
        {"standing back, while it would pull out", 6, 0, -20, 0, 0, PitLane::freeRoad},
    };
    StagedRace race(2);
    const PitLane& lane = race.world->pitLane;
    const int point = lane.turnOff[RacingLine::firstPitStop];
    const auto put = [&](CarLogic& car, f32 ahead, f32 aside, f32 speed) {
        car.ResetToPitGarage();
        race.PutOnLine(car, lane.Line(RacingLine::pitLine), f32(point) + ahead, speed, aside);
        car.pit.PutOnPitLine(point + int(ahead));
    };
    for (const auto& row : rows) {
        put(race.Car(0), 0, row.ownAside, row.ownSpeed);
        put(race.Car(1), row.ahead, row.aside, row.speed);
        EXPECT_NEAR(lane.GetFollowingSpeed(race.Car(0)), row.followingSpeed, 0.1) << row.name;
    }
}

TEST(PitLane, CarsArePutOnFreePlaces) {
    StagedRace race(2, pairFirstCars);
    CarLogic &wreck = race.Car(0), &car = race.Car(1);
    wreck.ResetToPitGarage();
    car.ResetToPitGarage();
    EXPECT_GT(lengthXZ(wreck.Position() - car.Position()), 10);

    car.pit.PutOnPitLine(wreck.pit.PitLineIndex() - 8);
    race.PutOnLine(car, *race.circuit.track.pitLine, f32(car.pit.PitLineIndex()), 0);
    race.Wait(10);
    wreck.Retire(Accident);
    race.Wait(19.9f);
    EXPECT_LT(car.pit.PitLineIndex(), wreck.pit.PitLineIndex());
    race.Wait(0.2f);
    EXPECT_EQ(car.pit.PitLineIndex(), wreck.pit.PitLineIndex() + 11);
    EXPECT_EQ(wreck.state.raceState, RaceState::Retired);
    EXPECT_TRUE(wreck.IsPresent());
    race.Wait(10);
    EXPECT_FALSE(wreck.IsPresent()) << "a player's wreck blocks nobody either";
}

std::vector<i32> stopLapsOf(const CarLogic& car) {
    return {car.pit.Strategy().stopLaps, car.pit.Strategy().stopLaps + car.pit.Strategy().stopCount};
}

TEST(Strategy, IsCutToWhatMakesSense) {
    const struct {
        PitStrategy wanted;
        std::vector<i32> laps;
    } rows[] = {
        {{.stopCount = 99, .stopLaps = {1, 3, 5, 9}}, {1, 3, 5, 9}},
        {{.stopCount = -1, .stopLaps = {3}}, {}},
        {{.stopCount = 4, .stopLaps = {0, 6, 6, 2}}, {6}},
        {{.stopCount = 3, .stopLaps = {10, INT32_MIN, 4}}, {4}},
    };
    StagedRace race(1);
    for (const auto& row : rows) {
        race.Car(0).SetStrategy(row.wanted);
        EXPECT_EQ(stopLapsOf(race.Car(0)), row.laps);
    }
}

TEST(Strategy, TeamMatesStopAroundTheTracksPlanForThePresentDistance) {
    StagedRace race(20, [](ServerOptions& options) { options.laps = 3; });
    RaceWorld& world = *race.world;
    EXPECT_TRUE(stopLapsOf(race.Car(5)).empty());
    world.state.lapTotal = world.track.laps;
    world.RandomiseTeamStrategies(1);

    const PitStrategy usual = world.DefaultStrategy();
    ASSERT_GT(usual.stopCount, 0);
    for (const CarLogic* car : world.Cars(CarFilter::AI)) {
        const CarLogic& mate = *car->GetTeamMate();
        const i32 shift = stopLapsOf(*car).at(0) - usual.stopLaps[0];
        EXPECT_NE(shift, 0) << "a player who is his team-mate has the usual plan";
        if (!mate.IsPlayerCar()) {
            EXPECT_EQ(stopLapsOf(mate).at(0), usual.stopLaps[0] - shift);
        }
    }
}

}  // namespace
}  // namespace corvanta
