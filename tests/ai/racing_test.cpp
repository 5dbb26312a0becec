#include "core/published.h"
#include "tests/ai/racing_tally.h"
#include "tests/support/line_follower.h"
#include "world/component_registry.h"
#include "world/state_snapshot.h"

namespace corvanta {
namespace {

void makeArcade(ServerOptions& options) { options.arcade = 1; }

TEST(Racing, ACarAloneKeepsToTheLineAtItsLevelsPace) {
    constexpr struct { f32 fastest, slowest; } paces[] = {{91, 95}, {87, 91}, {83, 87}, {80, 84}};
    for (const int rate : {50, 60})
        for (int level = 0; level < 4; level++) {
            SCOPED_TRACE(testing::Message() << rate << " Hz, level " << level);
            MeasuredRace race({.laps = 3, .cars = 1, .rate = rate, .level = level});
            const CarLogic& car = race.Car(0);
            race.Start();
            f32 farthest = 0;
            ASSERT_TRUE(race.RunToTheEnd([&] {
                if (car.state.laps >= 1)
                    farthest = std::max(farthest, std::abs(car.tracking.lineOffset));
            }));
            EXPECT_EQ(race.measures.ListIncidents(), "");
            EXPECT_LE(farthest, 2);
            EXPECT_GE(car.state.bestLap.lap, paces[level].fastest);
            EXPECT_LE(car.state.bestLap.lap, paces[level].slowest);
        }
}

// The circuit has eleven braking points.
TEST(Racing, TheFieldStartsAndRacesCleanlyAndFasterAtEachLevel) {
    f32 slowerLap = 1000;
    for (int level = 0; level < 4; level++) {
        SCOPED_TRACE(level);
        RacingTally tally;
        for (const u32 seed : raceSeeds()) {
            MeasuredRace race({.seed = seed, .level = level});
            const RaceWorld& world = race.World();
            race.Start();
            tally.Run(race);
            EXPECT_LE(race.measures.slowestGetaway, 6) << seed;
            EXPECT_LE(race.measures.brakings, 17 * 5 * 20) << "the brake lights flicker with seed " << seed;
            if (level == 1) {
                EXPECT_LT(world.CarAtPosition(0).outcome.time - world.raceStartTime, 455) << seed;
            }
        }
        tally.ExpectCleanRacing("level " + std::to_string(level));
        EXPECT_LE(tally.MeanLap(), slowerLap - 0.5f);
        slowerLap = tally.MeanLap();
    }
}

// If each driver braked harder than the car ahead, or made room for every car that pulled out of the queue,
// those at its end would come to a stop.
TEST(Racing, TheFieldFlowsThroughTheHairpinInLapOne) {
    constexpr f32 crawl = 20 / 3.6f, patience = 1, gotAway = 20;  // m/s, s, m/s
    for (const u32 seed : raceSeeds()) {
        MeasuredRace race({.seed = seed, .laps = 1, .level = 1, .change = [](ServerOptions& options) {
                               options.track = StringRef("torremar").hash();
                           }});
        struct Watched {
            bool hasGotAway = false;
            f32 crawling = 0, longest = 0;  // s
        };
        std::array<Watched, maxRaceCars> cars;
        race.Start();
        ASSERT_TRUE(race.RunToTheEnd([&] {
            for (const CarLogic* const car : race.World().cars) {
                Watched& watched = cars[car->Index()];
                watched.hasGotAway |= car->Speed() > gotAway;
                const bool crawls = watched.hasGotAway && car->state.laps == 0 && car->Speed() < crawl;
                watched.crawling = crawls ? watched.crawling + GameClock::Step() : 0;
                watched.longest = std::max(watched.longest, watched.crawling);
            }
        }));
        EXPECT_LE(std::ranges::max(cars, {}, &Watched::longest).longest, patience) << seed;
        EXPECT_EQ(race.measures.ListIncidents(), "") << seed;
    }
}

TEST(Racing, QuickDriversBehindSlowOnesPassThemCleanly) {
    for (const char* const track : {"ashdene", "torremar"}) {
        RacingTally tally;
        for (const u32 seed : raceSeeds()) {
            MeasuredRace race(
                {.seed = seed, .laps = 10, .reverse = true, .change = [=](ServerOptions& options) {
                     options.track = StringRef(track).hash();
                 }});
            race.Start();
            tally.Run(race);
        }
        tally.ExpectCleanRacing(std::string("reverse grid on ") + track);
        EXPECT_GE(tally.PassesInFiveLaps(), 15) << track;
    }
}

TEST(Racing, TheBestDriverOnWornTyresIsPassedByAll) {
    for (const char* const track : {"ashdene", "polder"})
        for (const u32 seed : raceSeeds()) {
            SCOPED_TRACE(track + std::to_string(seed));
            MeasuredRace race({.seed = seed, .laps = 6, .cars = 4, .change = [=](ServerOptions& options) {
                                   options.track = StringRef(track).hash();
                               }});
            race.Start();
            std::ranges::fill(race.Car(0).dynamics.telemetry.tyreWear, 0.7f);
            ASSERT_TRUE(race.RunToTheEnd());
            EXPECT_EQ(race.World().CarAtPosition(3).Index(), 0);
            EXPECT_EQ(race.measures.ListIncidents(), "");
        }
}

TEST(Racing, RainSlowsTheField) {
    f32 laps[3];
    for (const WeatherKind kind : {Overcast, LightRain, HeavyRain}) {
        RacingTally tally;
        for (const u32 seed : raceSeeds()) {
            MeasuredRace race({.seed = seed, .laps = kind == Overcast ? 2 : 5, .climate = kind});
            race.Start();
            tally.Run(race);
        }
        if (kind != Overcast)
            tally.ExpectCleanRacing("climate " + std::to_string(kind));
        laps[kind - Overcast] = tally.MeanLap();
    }
    EXPECT_GT(laps[1], laps[0] * 1.02f);
    EXPECT_LT(laps[1], laps[2] * 0.98f);
    EXPECT_GE(laps[2], laps[0] * 1.08f);
    EXPECT_LE(laps[2], laps[0] * 1.18f);
}

TEST(Racing, AnArcadeRaceIsAsClean) {
    RacingTally tally;
    for (const u32 seed : raceSeeds()) {
        MeasuredRace race({.seed = seed, .change = makeArcade});
        race.Start();
        tally.Run(race);
    }
    tally.ExpectCleanRacing("arcade");
}

TEST(Racing, InAnArcadeRaceThoseAheadOfThePlayerWaitAndThoseBehindPush) {
    MeasuredRace race({.playerCar = 14, .change = makeArcade});
    race.Start();
    race.Run(5);
    std::vector<int> levels;
    for (int i = 0; i < 20; i++)
        levels.push_back(race.Driver(i).skillLevel);
    EXPECT_EQ(levels, (std::vector{4, 4, 4, 4, 4, 4, 3, 2, 1, 0, -1, -1, -2, -2, 4, 4, 3, 2, 1, 0}));
    EXPECT_LT(race.Driver(13).Skill().Scale(60), race.Driver(15).Skill().Scale(60));
}

bool isAboutToHit(const MeasuredRace& race, int player) {
    constexpr f32 ownLane = 2.2f, gap = 7, foresight = 0.5f;  // m, m, s
    const AIDriver& own = race.Driver(player);
    return std::ranges::any_of(race.World().cars, [&](const CarLogic* car) {
        const AIDriver& other = race.Driver(car->Index());
        const f32 distance = own.DistanceTo(other),
                  closing = own.motion.forwardSpeed - other.motion.forwardSpeed;
        return other.IsOnTrack() && distance > 0 && own.OffsetFrom(other) < ownLane && closing > 0 &&
               distance < gap + foresight * closing;
    });
}

TEST(Racing, TheFieldGetsPastASlowPlayer) {
    constexpr int player = 19, closeBehind = 60;
    int hits = 0, races = 0;
    for (const u32 seed : raceSeeds()) {
        MeasuredRace race({.seed = seed, .playerCar = player});
        const RaceWorld& world = race.World();
        const RacingLine& lines = *world.trackData.racingLines;
        Published<CarControlBlock> pad(StringRef("car19.playerinput").hash());
        LineFollower follower(world.racingLine, LineFollower::Closed, lines.bends, lines.samples.table);
        follower.style = {.topSpeed = 45, .bendShare = 0.8f, .braking = 10, .mostBrake = 0.35f};
        race.Start();

        std::array<f32, maxRaceCars> timeBehind{};
        f32 longest = 0;
        ASSERT_TRUE(race.RunToTheEnd([&] {
            // The slow player only sees the car right in front of him, so he lets the field go first.
            if (race.RaceTime() > 5) {
                pad = follower.Controls(race.Car(player).dynamics);
                if (isAboutToHit(race, player))
                    pad = {.brake = 60, .steering = pad.steering};
            }
            for (int i = 0; i < player; i++) {
                const int distance = world.racingLine.PointsBetween(race.Car(i).state.lineIndex,
                                                                    race.Car(player).state.lineIndex);
                const bool isBehind = distance > 0 && distance < closeBehind && !race.Car(i).IsRaceOver();
                timeBehind[i] = isBehind ? timeBehind[i] + GameClock::Step() : 0;
                longest = std::max(longest, timeBehind[i]);
            }
        }));
        EXPECT_EQ(race.Car(player).state.laps, 3) << "he drives, and is lapped";
        EXPECT_LT(longest, 30) << seed;
        hits += hitsOn(race, player);
        races++;
        std::printf("seed %u: at most %.1f s behind him, %d hits on him\n", seed, longest,
                    hitsOn(race, player));
    }
    EXPECT_LE(hits, races / 8);
}

// A player who is as fast as the AI's drivers on a straight, but slower in bends, and may brake earlier. He
// brakes for a car ahead only where he would hit it, and sooner in the thick of lap 1: a driver who lifts for
// a car that is already in the next bend is passed for that alone.
class SlowerPlayer {
public:
    SlowerPlayer(const MeasuredRace& measuredRace, int car, f32 shareOfSpeed, f32 braking, f32 mostBrake)
        : race(measuredRace),
          own(race.Driver(car)),
          bends(ScaledBends(*race.World().trackData.racingLines, shareOfSpeed)),
          follower(race.World().racingLine, LineFollower::Closed, bends,
                   race.World().trackData.racingLines->samples.table) {
        follower.style.braking = braking;
        follower.style.mostBrake = mostBrake;
    }

    CarControlBlock Controls() {
        constexpr f32 ownLane = 2.2f, distanceAtRest = 6.5f, headwayTime = 0.05f, fullBrakes = 6;
        const f32 braking = own.car.state.laps > 0 ? 20 : 4;
        CarControlBlock controls = follower.Controls(own.car.dynamics);
        const f32 speed = own.motion.forwardSpeed;
        f32 tooFast = 0;
        for (const CarLogic* const car : race.World().cars) {
            const AIDriver& other = race.Driver(car->Index());
            const f32 distance = own.DistanceTo(other),
                      spare = distance - distanceAtRest - headwayTime * speed;
            if (other.IsOnTrack() && distance > 0 && own.OffsetFrom(other) < ownLane)
                tooFast = std::max(tooFast, speed - other.motion.forwardSpeed -
                                                (spare > 0 ? std::sqrt(2 * braking * spare) : spare));
        }
        if (tooFast > 0) {
            controls.throttle = 0;
            controls.brake = std::max(controls.brake, u8(127 * std::min(tooFast / fullBrakes, 1.0f)));
        }
        controls.buttons = CarControlBlock::ByAI;  // for the same tyres and gears as the AI
        return controls;
    }

private:
    static std::vector<BendRecord> ScaledBends(const RacingLine& lines, f32 share) {
        std::vector<BendRecord> bends(lines.bends.begin(), lines.bends.end());
        for (BendRecord& bend : bends)
            if (f32& speed = bend.speeds[BendRecord::firstSimulationSpeed]; speed < BendRecord::flatOutSpeed)
                speed *= share;
        return bends;
    }

    const MeasuredRace& race;
    const AIDriver& own;
    const std::vector<BendRecord> bends;
    LineFollower follower;
};

TEST(Racing, ASlowerPlayerLosesPlaces) {
    constexpr int player = 8;
    constexpr struct {
        const char *name, *track;
        f32 shareOfSpeed;         // in bends
        f32 braking, mostBrake;   // m/s2 that he plans, of the pedal
        int leastLost, mostLost;  // in a race, after lap 1
    } rows[] = {{"3 % a lap in bends", "ashdene", 0.78f, 36, 1, 0, 1},
                {"10 % a lap in bends", "ashdene", 0.7f, 36, 1, 3, 5},
                {"6 % a lap in bends and before them", "ashdene", 0.8f, 20, 0.45f, 1, 3},
                {"10 % a lap where all bends are fast", "serralum", 0.76f, 20, 0.45f, 3, 5}};
    for (const auto& [name, track, shareOfSpeed, braking, mostBrake, leastLost, mostLost] : rows) {
        int lost = 0, hits = 0, races = 0;
        for (const u32 seed : raceSeeds()) {
            MeasuredRace race(
                {.seed = seed, .playerCar = player, .change = [track = track](ServerOptions& options) {
                     options.track = StringRef(track).hash();
                 }});
            const CarLogic& car = race.Car(player);
            Published<CarControlBlock> pad(hashStrings(car.name, ".playerinput"));
            SlowerPlayer driver(race, player, shareOfSpeed, braking, mostBrake);
            race.Start();
            const auto place = [&] {
                return int(std::ranges::find(race.World().Order(), player) - race.World().Order().begin()) +
                       1;
            };
            int afterLapOne = 0, atTheEnd = 0;
            ASSERT_TRUE(race.RunToTheEnd([&] {
                if (race.RaceTime() > 0)
                    pad = driver.Controls();
                if (car.state.laps == 1 && !afterLapOne)
                    afterLapOne = place();
                if (!car.IsRaceOver())
                    atTheEnd = place();
            }));
            std::printf("%s, seed %u: from place %d to %d, best lap %.2f s, %d hits on him\n", name, seed,
                        afterLapOne, atTheEnd, car.state.bestLap.lap, hitsOn(race, player));
            lost += atTheEnd - afterLapOne;
            hits += hitsOn(race, player);
            races++;
        }
        EXPECT_GE(lost, leastLost * races) << name;
        EXPECT_LE(lost, mostLost * races) << name;
        EXPECT_LE(hits, races / 8) << name;
    }
}

// All that the drivers go by beside a player must be saved with them.
TEST(Racing, EachStepRepeatsFromASavedStateBesideAPlayer) {
    constexpr int player = 8, rate = 10;
    MeasuredRace race({.laps = 2, .playerCar = player});
    Published<CarControlBlock> pad(hashStrings(race.Car(player).name, ".playerinput"));
    SlowerPlayer driver(race, player, 0.7f, 20, 0.45f);
    race.Start();
    int steps = 0, others = 0;
    ASSERT_TRUE(race.RunToTheEnd([&] {
        if (race.RaceTime() > 0)
            pad = driver.Controls();
        if (++steps % rate == 0)
            others += !race.NextStepRepeats();
    }));
    EXPECT_EQ(others, 0) << "of " << steps / rate;
}

// The computer must not drive as slowly as the other drivers have seen the player drive.
TEST(Racing, TheComputerDrivesASlowPlayersCarAtItsOwnPace) {
    const auto bestLap = [](int lapsOfPlayer) {
        MeasuredRace race({.laps = 5, .cars = 1, .playerCar = 0});
        Published<CarControlBlock> pad(hashStrings(race.Car(0).name, ".playerinput"));
        SlowerPlayer driver(race, 0, 0.7f, 15, 0.4f);
        race.Start();
        EXPECT_TRUE(race.RunUntil(
            [&] {
                if (race.RaceTime() > 0)
                    pad = driver.Controls();
                return race.Car(0).state.laps >= lapsOfPlayer;
            },
            400));
        race.Player().ReleaseControl();
        EXPECT_TRUE(race.RunUntil([&] { return race.Car(0).IsRaceOver(); }, 500));
        return race.Car(0).state.bestLap.lap;
    };
    const f32 after = bestLap(2), alone = bestLap(0);
    std::printf("%.2f s after a slow player, %.2f s by itself\n", after, alone);
    EXPECT_NEAR(after, alone, 0.5f);
}

TEST(Racing, TheFieldGetsRoundAStandingCar) {
    constexpr struct {
        const char* name;
        int car, point;  // -1: on the grid
        f32 from;        // s after the start
    } places[] = {{"main straight", 19, 100, 15}, {"hairpin", 19, 1560, 0.5f}, {"fifth slot", 4, -1, 0}};
    for (const auto& place : places) {
        SCOPED_TRACE(place.name);
        int hits = 0, recoveries = 0, races = 0;
        for (const u32 seed : raceSeeds()) {
            MeasuredRace race({.seed = seed, .laps = 2, .playerCar = place.car});
            Published<CarControlBlock> pad(hashStrings(race.Car(place.car).name, ".playerinput"),
                                           {.brake = 38});
            race.Start();
            race.RunUntil([&] { return race.RaceTime() > place.from; }, 60);
            if (place.point >= 0)
                race.Put(place.car, place.point, 0);
            ASSERT_TRUE(race.RunToTheEnd());
            EXPECT_EQ(race.World().FinishedCount(), 19) << seed;
            recoveries += race.measures.Counts().recoveries;
            hits += hitsOn(race, place.car);
            races++;
        }
        EXPECT_LT(hits, races);
        EXPECT_LE(recoveries, races) << "they drive round it, and aren't put past it";
        std::printf("%s, %d races: %d hits on it, %d recoveries\n", place.name, races, hits, recoveries);
    }
}

// The cars right behind the standing one must not creep up to it while others pass on the side that they
// need: they would have no room left to steer.
TEST(Racing, APlayerWhoStaysOnTheGridIsPassedWithoutACreepingQueue) {
    constexpr int player = 5;
    constexpr f32 patience = 20;  // s
    constexpr struct {
        const char* track;
        u32 seed = 3;
        bool hasLeader = false;  // a second player, who drives off from pole position
    } starts[] = {{"minasaki"}, {"serralum"}, {"kaltenau"}, {"saltpan", 6, true}};
    for (const auto& [track, seed, hasLeader] : starts) {
        SCOPED_TRACE(track);
        MeasuredRace race(
            {.seed = seed, .playerCar = player, .change = [name = track](ServerOptions& options) {
                 options.track = StringRef(name).hash();
             }});
        const CarLogic& standing = race.Car(player);
        Published<CarControlBlock> pad(hashStrings(standing.name, ".playerinput"), {.brake = 127});
        Published<CarControlBlock> leadersPad(hashStrings(race.Car(0).name, ".playerinput"),
                                              {.throttle = 127});
        race.Car(0).SetAutoDrive(!hasLeader);
        race.Start();
        ASSERT_TRUE(race.RunUntil([&] { return race.RaceTime() > 0; }, 20));
        const auto areAllPast = [&] {
            return std::ranges::all_of(race.World().cars, [&](const CarLogic* car) {
                return car == &standing || race.World().racingLine.PointsBetween(standing.state.lineIndex,
                                                                                 car->state.lineIndex) > 5;
            });
        };
        EXPECT_TRUE(race.RunUntil(areAllPast, patience));
        EXPECT_EQ(race.measures.ListIncidents(), "");
    }
}

// The AI's drivers have more grip at the start than the player. If they used it, they would leave him behind,
// and those who start behind him would have to brake.
TEST(Racing, TheFieldGetsAwayFromTheGridWithAPlayer) {
    constexpr f32 getaway = 4, mostFaster = 1.4f;  // s, times his speed
    constexpr int player = 19;
    constexpr std::pair<const char*, WeatherKind> starts[] = {
        {"kaltenau", Sunny}, {"polder", Sunny}, {"saltpan", Sunny}, {"polder", HeavyRain}};
    for (const auto& [track, weather] : starts) {
        SCOPED_TRACE(track);
        MeasuredRace race(
            {.climate = weather, .playerCar = player, .change = [name = track](ServerOptions& options) {
                 options.track = StringRef(name).hash();
             }});
        const CarLogic& car = race.Car(player);
        Published<CarControlBlock> pad(hashStrings(car.name, ".playerinput"), {.throttle = 127});
        race.Start();
        ASSERT_TRUE(race.RunUntil([&] { return race.RaceTime() > getaway; }, 30));
        EXPECT_LE(race.Car(0).Speed(), mostFaster * car.Speed());
    }
}

TEST(Racing, ADriverWhoLosesHisFrontWingReachesThePitsOnTheRoad) {
    for (const char* const track : {"fernholt", "valdora"}) {
        SCOPED_TRACE(track);
        MeasuredRace race({.laps = 3, .cars = 1, .level = 3, .change = [=](ServerOptions& options) {
                               options.track = StringRef(track).hash();
                           }});
        race.Start();
        ASSERT_TRUE(race.RunUntil([&] { return race.Car(0).state.laps == 1; }, 200));
        u32& parts = race.Car(0).dynamics.telemetry.parts;
        parts &= ~FrontWing;
        ASSERT_TRUE(race.RunToTheEnd());
        EXPECT_EQ(race.measures.ListIncidents(), "");
        EXPECT_EQ(parts, u32(AllParts)) << "the mechanics have fitted a new one";
    }
}

TEST(Racing, NobodyStaysStuck) {
    constexpr struct {
        const char* name;
        int point;
        f32 offset, angle;
    } mishaps[] = {{"backwards on the road", 1300, 0, 3.14f},
                   {"in the gravel", 1560, -24, -1},
                   {"against the pit wall", 100, 10, 1.57f}};
    for (const auto& [name, point, offset, angle] : mishaps) {
        MeasuredRace race({.cars = 1});
        const CarLogic& car = race.Car(0);
        race.Start();
        race.RunUntil([&] { return race.RaceTime() > 25; }, 60);
        race.Put(0, point, offset, 0, angle);
        const auto racesAgain = [&] {
            return car.tracking.advance > 30 * GameClock::Step() && std::abs(car.tracking.lineOffset) < 2;
        };
        race.Run(2);
        EXPECT_TRUE(race.RunUntil(racesAgain, 30)) << name;
        EXPECT_FALSE(car.IsOut()) << name;
    }
}

// Side by side where the road closes in, the two drivers must not wait for each other.
TEST(Racing, ALappedDriverDrivesOnBesideTheOneWhoLapsHim) {
    MeasuredRace race({.laps = 10, .cars = 2, .level = 3, .change = [](ServerOptions& options) {
                           options.track = StringRef("torremar").hash();
                       }});
    race.Start();
    race.RunUntil([&] { return race.RaceTime() > 25; }, 60);
    constexpr int lapping = 0, lapped = 1, bend = 2680;
    race.Car(lapping).state.laps++;
    race.Put(lapped, bend, 0, 20);
    race.Put(lapping, bend - 4, 3, 22);
    const auto isPast = [&](int car) { return race.Car(car).state.lineIndex > bend + 150; };
    EXPECT_TRUE(race.RunUntil([&] { return isPast(lapping) && isPast(lapped); }, 12));
    EXPECT_EQ(race.measures.ListIncidents(), "");
}

// A driver who leaves the pits comes to the first bend on its inside, and the racing line swings over to him
// with a faster car on it.
TEST(Racing, ADriverWhoLeavesThePitsKeepsToHisSideOfTheFirstBend) {
    constexpr struct {
        const char* track;
        int point;
    } exits[] = {{"montelio", 547}, {"brisa", 480}};
    for (const auto& [track, point] : exits) {
        SCOPED_TRACE(track);
        MeasuredRace race({.laps = 10, .cars = 2, .level = 3, .change = [=](ServerOptions& options) {
                               options.track = StringRef(track).hash();
                           }});
        race.Start();
        race.RunUntil([&] { return race.RaceTime() > 25; }, 60);
        for (CarLogic* const car : race.World().cars)
            car->state.laps++;
        race.Put(0, point - 5, 0, 90);
        race.Put(1, point, 11, 73);
        const auto isPast = [&](int car) { return race.Car(car).state.lineIndex > point + 180; };
        EXPECT_TRUE(race.RunUntil([&] { return isPast(0) && isPast(1); }, 12));
        EXPECT_EQ(race.measures.ListIncidents(), "");
    }
}

// A driver who breaks down rolls out of the way; a player may stand in the middle of a narrow road, or where
// the racing line crosses it.
TEST(Racing, ACarInTheWayHoldsNobodyUp) {
    constexpr struct {
        const char* track;
        int point;
        f32 speed;
        bool isPlayers;
    } places[] = {{"wattle", 4095, 10, false}, {"pineford", 1190, 60, false}, {"torremar", 3250, 30, false},
                  {"torremar", 2138, 0, true}, {"fernholt", 2014, 0, true},   {"ashdene", 4588, 0, true},
                  {"suonio", 2419, 0, true},   {"valcombe", 3701, 0, true}};
    for (const auto& [track, point, speed, isPlayers] : places) {
        SCOPED_TRACE(track + std::to_string(point));
        constexpr int cars = 10;
        MeasuredRace race(
            {.laps = 10,
             .cars = cars,
             .level = 3,
             .playerCar = isPlayers ? 0 : -1,
             .change = [=](ServerOptions& options) { options.track = StringRef(track).hash(); }});
        const CarLogic& inTheWay = race.Car(0);
        Published<CarControlBlock> pad(hashStrings(inTheWay.name, ".playerinput"), {.brake = 38});
        race.Start();
        race.RunUntil([&] { return race.RaceTime() > 25; }, 60);
        for (int i = 0; i < cars; i++)
            race.Put(i, i == 0 ? point : point - 200 - 20 * i, 0, i == 0 ? speed : std::max(speed, 30.0f));
        race.Run(2);
        if (!isPlayers)
            race.Car(0).dynamics.ApplyFailure(EndOfRun);
        const auto areAllPast = [&] {
            return std::ranges::all_of(race.World().cars, [&](const CarLogic* car) {
                return car == &inTheWay || race.World().racingLine.PointsBetween(inTheWay.state.lineIndex,
                                                                                 car->state.lineIndex) > 20;
            });
        };
        EXPECT_TRUE(race.RunUntil(areAllPast, 40));
        EXPECT_EQ(race.measures.ListIncidents(), "");
    }
}

TEST(Racing, ACarThatBreaksDownOnAHillDoesNotRollBack) {
    constexpr int uphill = 2400;
    MeasuredRace race(
        {.cars = 1, .change = [](ServerOptions& options) { options.track = StringRef("kaltenau").hash(); }});
    race.Start();
    race.RunUntil([&] { return race.RaceTime() > 1; }, 60);
    race.Put(0, uphill, 0, 20);
    race.Run(2);
    race.Car(0).dynamics.ApplyFailure(EndOfRun);
    const auto rollsBack = [&] { return race.Driver(0).work.lineVelocity.z < -1; };
    EXPECT_FALSE(race.RunUntil(rollsBack, 25));
}

// A driver who stopped and waited for the player would be run into.
TEST(Racing, APlayerWhoReversesOnAStraightIsPassedAtSpeed) {
    constexpr int cars = 10, firstBehind = 150, gap = 25;  // points
    constexpr struct {
        const char* track;
        int point;
    } straights[] = {{"polder", 400},   {"ashdene", 450},   {"torremar", 330},
                     {"kaltenau", 360}, {"minasaki", 3780}, {"fernholt", 310}};
    for (const auto& [track, point] : straights) {
        SCOPED_TRACE(track);
        MeasuredRace race({.laps = 10, .cars = cars, .playerCar = 0, .change = [=](ServerOptions& options) {
                               options.track = StringRef(track).hash();
                           }});
        const CarLogic& player = race.Car(0);
        Published<CarControlBlock> pad(hashStrings(player.name, ".playerinput"));
        race.Start();
        race.RunUntil([&] { return race.RaceTime() > 25; }, 60);
        for (int i = 0; i < cars; i++)
            race.Put(i, i == 0 ? point : point - firstBehind - gap * i, 0, i == 0 ? 0 : 60.0f);
        race.Run(5);
        pad = {.brake = 127};
        const auto areAllPast = [&] {
            return std::ranges::all_of(race.World().cars, [&](const CarLogic* car) {
                return car == &player || race.World().racingLine.PointsBetween(player.state.lineIndex,
                                                                               car->state.lineIndex) > 5;
            });
        };
        EXPECT_TRUE(race.RunUntil(areAllPast, 12));
        EXPECT_LT(race.Driver(0).work.lineVelocity.z, -8) << "he still comes back at them";
        EXPECT_EQ(hitsOn(race, 0), 0);
    }
}

TEST(Racing, OnTheirLapHomeDriversGetRoundAPlayerWhoStandsInABend) {
    constexpr int cars = 6, player = 0, gap = 20;
    for (const int bend : {1484, 2914}) {  // at the second, drivers block each other
        SCOPED_TRACE(bend);
        MeasuredRace race({.cars = cars, .playerCar = player, .change = [](ServerOptions& options) {
                               options.track = StringRef("kaltenau").hash();
                           }});
        const RaceWorld& world = race.World();
        race.Start();
        race.RunUntil([&] { return race.RaceTime() > 25; }, 60);
        race.Put(player, bend, 0);
        race.Car(player).SetAutoDrive(false);
        race.Car(player).dynamics.Hold();
        for (int i = 1; i < cars; i++) {
            race.Put(i, bend - 150 - gap * i, 0, 20);
            race.Car(i).SetFinished();
        }
        const auto areAllPast = [&] {
            return std::ranges::all_of(world.cars, [&](const CarLogic* car) {
                return car->Index() == player ||
                       world.racingLine.PointsBetween(bend, car->state.lineIndex) > 20;
            });
        };
        EXPECT_TRUE(race.RunUntil(areAllPast, 40));
    }
}

TEST(Racing, GoesTheSameWayFromAStateInTheThickOfLapOneAndAnotherFromAnotherSeed) {
    constexpr int steps = 1000;
    const auto placesAfterARun = [](MeasuredRace& race) {
        race.Run(steps);
        std::vector<f32> places;
        for (const CarLogic* const car : race.World().cars)
            places.push_back(car->Position().x);
        return places;
    };
    std::vector<f32> places[2];
    for (const u32 seed : {1, 2}) {
        MeasuredRace race({.seed = seed});
        race.Start();
        ASSERT_TRUE(race.RunUntil([&] { return race.Car(10).state.lineIndex > 820; }, 60));
        StateSnapshot snapshot(ComponentRegistry::instance());
        snapshot.Capture();
        places[seed - 1] = placesAfterARun(race);
        const std::string bytes = raceBytes();
        snapshot.Restore();
        race.Run(steps);
        EXPECT_TRUE(raceBytes() == bytes);
    }
    EXPECT_NE(places[0], places[1]);
}

}  // namespace
}  // namespace corvanta
