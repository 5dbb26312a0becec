#include <numeric>

#include "core/memory/memory.h"
#include "tests/ai/racing_tally.h"

namespace corvanta {
namespace {

// How the cars of a race drive through the pits.
class PitWatch {
public:
    explicit PitWatch(const MeasuredRace& watched) : race(watched), world(watched.World()) {}

    void Look() {  // after each step
        constexpr int stepsPerLook = 4;
        if (steps++ % stepsPerLook != 0)
            return;
        const PitLane& lane = world.pitLane;
        for (const CarLogic* const car : world.cars) {
            RaceState& before = phases[car->Index()];
            const CarPitState& pit = car->pit;
            const RaceState phase = car->PitPhase();
            if (phase == RaceState::InBox && before != RaceState::InBox) {
                stops[car->Index()]++;
                const v4f box = world.trackData.pits->entries[car->PitBox()].position;
                farthestFromBox = std::max(farthestFromBox, lengthXZ(box - car->Position()));
            }
            if (phase == RaceState::EnteringGarage)
                longestWayToGarage = std::max(longestWayToGarage, GameClock::Time() - pit.PhaseTime());
            if (car->IsInPitSequence() && pit.PitLineIndex() >= lane.firstSpeedMarker &&
                pit.PitLineIndex() <= lane.lastSpeedMarker)
                fastest = std::max(fastest, car->Speed());
            before = phase;
        }
    }

    void ExpectOrder() const {
        constexpr int mergingPoints = 250;
        EXPECT_LE(farthestFromBox, 1);
        EXPECT_LE(fastest, world.pitLane.speedLimit + 0.1f);
        const int entry = world.trackData.pitEntryPoint;
        const int exit = world.racingLine.FindNearestPoint(world.trackData.pitLine->points.back());
        for (const RacingMeasures::Incident& incident : race.measures.incidents) {
            const bool isNear =
                std::abs(world.racingLine.PointsBetween(entry, incident.lineIndex)) < mergingPoints ||
                std::abs(world.racingLine.PointsBetween(exit, incident.lineIndex)) < mergingPoints;
            const bool isInLane = incident.zone != Zone::Track && incident.zone != Zone::PitEntrance;
            EXPECT_FALSE(isInLane || (isNear && incident.kind == RacingMeasures::Incident::Hit))
                << "car " << incident.car << " at point " << incident.lineIndex << ", " << incident.time
                << " s";
        }
    }

    std::array<int, maxRaceCars> stops{};
    f32 longestWayToGarage = 0;  // s

private:
    const MeasuredRace& race;
    const RaceWorld& world;
    std::array<RaceState, maxRaceCars> phases{};
    int steps = 0;
    f32 farthestFromBox = 0, fastest = 0;
};

TEST(PitDriving, EachCarStopsAtItsBoxAndLosesHalfAMinuteWithoutAllocating) {
    RacingTally tally;
    for (const u32 seed : raceSeeds()) {
        SCOPED_TRACE(seed);
        MeasuredRace race({.seed = seed, .stopLap = 2});
        race.Start();
        race.Run(10);
        PitWatch watch(race);
        std::array<std::array<f32, 6>, maxRaceCars> lapEnds{};
        const u64 allocations = Memory::GetAllocationCount();
        u64 allocationsAtTheEnd = 0;
        tally.Run(race, [&] {
            watch.Look();
            for (const CarLogic* const car : race.World().cars)
                if (car->state.laps >= 0 && car->state.laps < 5)  // -1 before the start line
                    lapEnds[car->Index()][car->state.laps] = car->tracking.lineTime[0];
            if (race.World().FinishedCount() == 0)
                allocationsAtTheEnd = Memory::GetAllocationCount();
        });
        watch.ExpectOrder();
        EXPECT_LE(allocationsAtTheEnd - allocations, 2u) << "only the two functions that watch the race";
        for (const CarLogic* const car : race.World().cars) {
            std::array<f32, 6>& laps = lapEnds[car->Index()];
            laps[5] = car->outcome.time;
            std::adjacent_difference(laps.begin(), laps.end(), laps.begin());
            std::sort(laps.begin() + 2, laps.end());  // the stop makes two of the last four laps longer
            const f32 loss = laps[5] + laps[4] - laps[3] - laps[2];
            EXPECT_EQ(watch.stops[car->Index()], 1);
            // Half the field stops in the same lap. The car in the first box waits there until the others
            // have passed.
            EXPECT_TRUE(loss >= 20 && loss <= 50) << car->name.text << " loses " << loss;
        }
    }
    tally.ExpectCleanRacing("stops");
}

TEST(PitDriving, TwentyCarsAreServedInOneLap) {
    for (const u32 seed : raceSeeds()) {
        SCOPED_TRACE(seed);
        MeasuredRace race({.seed = seed, .laps = 2, .stopLap = 1});
        for (CarLogic* const car : race.World().cars)
            car->SetStrategy({.stopCount = 1, .stopLaps = {1}});
        race.Start();
        PitWatch watch(race);
        ASSERT_TRUE(race.RunToTheEnd([&] { watch.Look(); }));
        watch.ExpectOrder();
        EXPECT_EQ(std::ranges::count(watch.stops, 1), 20);
    }
}

TEST(PitDriving, InPracticeAllCarsSetATimeAndReturnToTheirGarages) {
    for (const u32 seed : raceSeeds()) {
        SCOPED_TRACE(seed);
        MeasuredRace race({.seed = seed, .laps = 400});
        const RaceWorld& world = race.World();
        race.StartPractice();
        race.Run(10);
        for (CarLogic* const car : world.cars)
            race.Callbacks().Schedule(CarLogic::sendOutOfGarageCall, car,
                                      f32((car->Index() * 7 + seed * 3) % 20));
        PitWatch watch(race);
        const auto isBack = [](const CarLogic* car) {
            return car->state.zone == Zone::Garage && car->state.bestLap.lap > 0;
        };
        EXPECT_TRUE(
            race.RunUntil([&] { return watch.Look(), std::ranges::all_of(world.cars, isBack); }, 500));
        watch.ExpectOrder();
        EXPECT_LT(watch.longestWayToGarage, 10);
    }
}

TEST(PitDriving, APlayerWhoSpinsIntoTheLaneIsDrivenThroughItWhole) {
    constexpr f32 speed = 8;  // m/s, down the lane wherever the car points
    for (const int pointsIn : {60, 120}) {
        for (const f32 turn : {0.5f, -1.6f, 2.2f, 3.1f}) {
            SCOPED_TRACE(std::to_string(pointsIn) + " m in, turned by " + std::to_string(turn));
            MeasuredRace race({.laps = 9, .cars = 1, .playerCar = 0});
            race.Start();
            race.Run(600);
            CarLogic& car = race.Car(0);
            const PitLane& lane = race.World().pitLane;
            const TrackLine& line = lane.Line(RacingLine::pitLine);
            const int point = lane.separation + pointsIn;
            const v4f ahead = line.GetDelta(point, 1);
            car.PlaceAt(line.points[point], std::atan2(ahead.x, ahead.z) + turn, Zone::Track);
            car.dynamics.state.velocity = ahead * speed;

            ASSERT_TRUE(race.RunUntil([&] { return car.IsInPitSequence(); }, 1));
            EXPECT_TRUE(race.RunUntil([&] { return car.IsOnTrack(); }, 35));
            EXPECT_EQ(car.dynamics.telemetry.parts, u32(AllParts));
        }
    }
}

TEST(PitDriving, AWreckWhereThePitLineBeginsHoldsNobodyUp) {
    constexpr int cars = 10, pointsIn = 15, gap = 40, nobody = -1;
    for (const int player : {nobody, 0}) {
        SCOPED_TRACE(player);
        MeasuredRace race(
            {.laps = 10, .cars = cars, .playerCar = player, .change = [](ServerOptions& options) {
                 options.track = StringRef("valcombe").hash();
             }});
        const RaceWorld& world = race.World();
        const int entry = world.trackData.pitEntryPoint;
        race.Start();
        race.RunUntil([&] { return race.RaceTime() > 25; }, 60);
        for (int i = 0; i < cars; i++)
            race.Put(i, world.racingLine.Wrap(entry - 150 - gap * i), 0, 25);
        CarLogic& wreck = race.Car(0);
        if (player != nobody)
            race.Player().ReleaseControl();
        wreck.CallIntoPits(0);
        ASSERT_TRUE(race.RunUntil([&] { return wreck.IsInPitSequence(); }, 30));
        wreck.PutOnPitLine(pointsIn, CarLogic::Jump::WithinLap);
        wreck.dynamics.ApplyFailure(EndOfRun);
        const auto areAllPast = [&] {
            return std::ranges::all_of(world.cars, [&](const CarLogic* car) {
                return car == &wreck || world.racingLine.PointsBetween(entry, car->state.lineIndex) > 100;
            });
        };
        EXPECT_TRUE(race.RunUntil(areAllPast, 25)) << "it is removed after 30 s";
    }
}

// Cars in the pits can't steer round him.
TEST(PitDriving, APlayerWhoStandsOnThePitLineHoldsNobodyUpForLong) {
    for (const bool isAtItsEnd : {false, true}) {
        SCOPED_TRACE(isAtItsEnd);
        MeasuredRace race({.laps = 10, .cars = 4, .playerCar = 0});
        const PitLane& lane = race.World().pitLane;
        const TrackLine& line = lane.Line(RacingLine::pitLine);
        race.Start();
        race.RunUntil([&] { return race.RaceTime() > 25; }, 60);
        const int place = isAtItsEnd ? line.pointCount - 2 : lane.lastSpeedMarker + 20;
        const v4f ahead = line.GetDelta(place, 1);
        CarLogic& player = race.Car(0);
        player.PlaceAt(line.points[place], std::atan2(ahead.x, ahead.z), Zone::Track);
        player.SetAutoDrive(false);
        player.dynamics.Hold();
        for (const int i : {1, 2, 3})
            race.Car(i).ResetToPitGarage();
        const auto areOut = [&] {
            return std::ranges::none_of(race.World().cars,
                                        [](const CarLogic* car) { return car->IsInPitSequence(); });
        };
        EXPECT_TRUE(race.RunUntil(areOut, 60));
        race.Run(100);
        EXPECT_EQ(race.measures.Counts().touches, 0);
    }
}

TEST(PitDriving, OverHalfTheDistanceTheStrategiesWorkOut) {
    MeasuredRace race({.laps = 25, .change = [](ServerOptions& options) { options.raceDistance = 0.5f; }});
    RaceWorld& world = race.World();
    world.switches.strategies = 1;
    world.RandomiseTeamStrategies(0.5f);
    race.Start();
    PitWatch watch(race);
    RacingTally tally;
    tally.Run(race, [&] { watch.Look(); });
    tally.ExpectCleanRacing("half the distance");
    watch.ExpectOrder();
    for (const CarLogic* const car : world.cars) {
        EXPECT_NE(car->outcome.retireReason, OutOfFuel);
        EXPECT_GE(watch.stops[car->Index()], 1);
    }
}

TEST(PitDriving, WhenRainBeginsEveryCarChangesTyresAndNoneTwiceForOneKind) {
    MeasuredRace race({.change = [](ServerOptions& options) { options.weatherSteps = 2; }});
    RaceWorld& world = race.World();
    race.Start();
    race.Run(3000);
    world.weather.forecast[1] = HeavyRain;
    world.weather.SetForecastStep(1, false);

    PitWatch watch(race);
    std::array<u32, maxRaceCars> kindsFitted{};
    ASSERT_TRUE(race.RunToTheEnd([&] {
        watch.Look();
        for (const CarLogic* const car : world.cars)
            kindsFitted[car->Index()] |= 1u << car->dynamics.telemetry.compound;
    }));
    watch.ExpectOrder();
    for (int i = 0; i < maxRaceCars; i++) {
        EXPECT_GE(watch.stops[i], 1) << i;
        EXPECT_EQ(watch.stops[i], std::popcount(kindsFitted[i]) - 1) << i;
    }
}

}  // namespace
}  // namespace corvanta
