#include "race/race_world.h"
#include "database/track.h"

#include <gtest/gtest.h>

#include <cstring>
#include <random>
#include <set>

#include "core/streams/memory_streams.h"
#include "database/team.h"
#include "tests/support/console.h"
#include "tests/support/published.h"
#include "tests/support/staged_race.h"
#include "world/component_registry.h"

namespace corvanta {
namespace {

TEST(RaceWorld, PutsTheOptionsCarsOnTheGridAndPublishesThem) {
    {
        StagedRace race(20);
        EXPECT_EQ(published<TrackState>("track").carCount, 20);
        EXPECT_EQ(published<TrackState>("track").leaderCar, 1);
        std::set<i32> garages;
        for (const CarLogic* car : race.world->cars) {
            const auto block = published<CarLogicState>(String(car->name, ".logic"));
            EXPECT_EQ(block.racePosition, car->Index());
            EXPECT_EQ(block.zone, Zone::Grid);
            EXPECT_LT(lengthXZ(car->Position() - race.circuit.track.grid->entries[car->Index()].position),
                      0.1f);
            EXPECT_EQ(car->pitSlot / 2, car->team->teamno);
            garages.insert(car->pitSlot);
        }
        EXPECT_EQ(garages.size(), 20u);
    }
    EXPECT_EQ(published<TrackState>("track").carCount, 0);
    EXPECT_EQ(published<CarLogicState>("car00.logic").carNumber, 0);
    EXPECT_EQ(published<WeatherState>("weather").kind, 0);
    EXPECT_TRUE(ComponentRegistry::instance().Components().empty());
}

TEST(RaceWorld, ReplacesUnknownDriversAndTeamsAndRefusesACarTooMany) {
    Console console;
    StagedRace race(20, [](ServerOptions& options) {
        options.drivers[0].driver = options.drivers[0].team = StringRef("nobody").hash();
    });
    EXPECT_EQ(race.world->AddCar("car20", race.Car(1).driverId, race.Car(1).team->name.hash(), 0), nullptr);
    const std::string text = console.text();

    EXPECT_EQ(std::ranges::count(race.world->cars, race.Car(0).driverId, &CarLogic::driverId), 1);
    EXPECT_NE(race.Car(0).GetDriverName(), "");
    EXPECT_EQ(race.Car(0).GetTeamMate(), nullptr);
    EXPECT_EQ(race.world->options.drivers[0].driver, race.Car(0).driverId);
    for (const char* line : {"Unknown driver", "Unknown team", "car20 is left out"})
        EXPECT_NE(text.find(line), text.npos) << line;
}

TEST(RaceWorld, AGhostTakesNoPart) {
    StagedRace race(2);
    const CarLogic& model = race.Car(0);
    CarLogic& ghost =
        *race.world->AddCar("ghost", model.driverId, model.team->name.hash(), CarLogic::GhostCar);
    race.world->StartRace();
    ghost.state.laps = 5;
    race.Step();
    EXPECT_EQ(ghost.state.racePosition, 2);
    EXPECT_FALSE(ghost.state.solid);
    EXPECT_FALSE(ghost.IsAutoDriven());
    EXPECT_TRUE(ghost.dynamics.IsHeld());
    EXPECT_NE(model.GetTeamMate(), &ghost);
}

TEST(RaceStart, TheLampsComeOnOneByOneAndNoCarMovesBefore) {
    StagedRace race;
    race.world->ScheduleStartLights(0);
    race.Wait(2.5f);
    race.world->ScheduleStartLights(0.5f);  // the first sequence gives way
    race.Wait(1.4f);
    EXPECT_EQ(race.world->state.lightPhase, TrackState::noLights);
    race.Wait(0.2f);
    for (i32 lamps = 0; lamps <= TrackState::allLamps; ++lamps) {
        EXPECT_EQ(race.world->state.lightPhase, lamps);
        EXPECT_TRUE(race.Car(1).dynamics.IsHeld());
        race.Wait(lamps < TrackState::allLamps ? 1 : 3);
    }
    EXPECT_EQ(race.world->state.lightPhase, TrackState::lightsOut);
    EXPECT_EQ(race.world->state.phase, RacePhase::Running);
    EXPECT_NEAR(race.world->raceStartTime, 3 + 6 + 2, 1.02);
    EXPECT_EQ(race.Car(1).state.zone, Zone::Track);
    EXPECT_FALSE(race.Car(1).dynamics.IsHeld());
}

TEST(RaceStart, AnArcadeRaceStartsWithoutLights) {
    StagedRace race;
    race.world->ScheduleArcadeStart();
    race.Wait(4);
    EXPECT_NEAR(race.world->raceStartTime, 3.6, 0.021);
    EXPECT_FALSE(race.world->state.lightsShown);
}

TEST(RaceStart, ANewGridBeginsEveryCarsRaceAnew) {
    StagedRace race;
    race.StartFlying();
    race.Car(3).dynamics.DetachPieces(Nose);
    race.Car(3).Retire(Accident);
    race.Car(1).SetFinished();
    race.Wait(31);
    ASSERT_FALSE(race.Car(3).state.solid);

    race.world->SetGridOrder(std::array{&race.Car(3), &race.Car(1)});
    race.Step();
    EXPECT_EQ(race.world->GetCarsInRaceOrder(),
              (std::vector{&race.Car(3), &race.Car(1), &race.Car(0), &race.Car(2)}));
    for (const CarLogic* car : race.world->cars) {
        EXPECT_TRUE(car->IsPresent() && car->dynamics.state.solid && !car->IsRaceOver());
        EXPECT_EQ(car->outcome.retireReason, 0);
        EXPECT_EQ(car->state.laps, -1);
        EXPECT_EQ(car->dynamics.telemetry.parts, AllParts);
    }
    EXPECT_EQ(race.world->state.phase, RacePhase::NotStarted);
}

TEST(RaceStart, ARandomGridHasThePlayerLast) {
    StagedRace race(20);
    const std::vector<CarLogic*> grid = race.world->BuildRandomGrid();
    EXPECT_EQ(grid.back(), &race.Car(0));
    EXPECT_TRUE(std::ranges::is_permutation(grid, race.world->cars));
    EXPECT_NE(grid, race.world->BuildRandomGrid());
}

TEST(Weather, FollowsAChangeOfTheForecastSmoothly) {
    StagedRace race(1, [](ServerOptions& options) { options.weatherSteps = 2; });
    Weather& weather = race.world->weather;
    weather.forecast[1] = HeavyRain;
    weather.SetForecastStep(7, false);
    race.Wait(10);
    const auto rainy = published<WeatherState>("weather");
    EXPECT_NEAR(rainy.rainlevel, 0.5, 0.001);
    EXPECT_NEAR(rainy.wetlevel, 10 / 120.0, 0.001);
    EXPECT_TRUE(rainy.israining && !rainy.iswet && rainy.kind == HeavyRain);

    weather.SetForecastStep(1, true);
    weather.SetForecastStep(0, false);
    race.Wait(60);
    EXPECT_NEAR(weather.state.wetlevel, 0.9, 0.001);
    EXPECT_TRUE(!weather.state.israining && weather.state.iswet && !weather.state.iscloudy);
}

TEST(Weather, TheForecastIsDrawnFromTheTracksTendencies) {
    LoadSampleDatabases();
    const struct {
        const char* name;
        i32 climate, forced;
        f32 changeability, badBias;
        std::vector<WeatherKind> last;  // what the last of five steps may be
    } rows[] = {
        {"forced", Overcast, 1, 1, 1, {Overcast}},
        {"chosen, getting worse", Sunny, 0, 1, 1, {HeavyRain}},
        {"chosen, getting better", HeavyRain, 0, 1, 0, {Sunny}},
        {"drawn, bad and steady", 0, 1, 0, 1, {LightRain, HeavyRain}},
        {"drawn, good and steady", 9, 1, 0, 0, {Sunny, Overcast}},
    };
    for (const auto& row : rows) {
        Track track("ashdene");
        track.ChangeabilityFactor = row.changeability;
        track.BadWeatherBias = row.badBias;
        ServerOptions options;
        options.climate = row.climate;
        options.forceClimate = row.forced;
        options.weatherSteps = 5;
        EXPECT_EQ(std::ranges::count(row.last, Weather(track, options).GetStateAtStep(99)), 1) << row.name;
    }
}

TEST(Furniture, IsKnockedOverUntilTheCarsAreReset) {
    StagedRace race(1);
    const std::vector<FurniturePiece>& pieces = race.world->furniture.Pieces();
    ASSERT_FALSE(pieces.empty());
    race.Car(0).PlaceAt(pieces.back().position + v4f{1, 0, 0, 0}, 0, Zone::Track);
    race.Step();
    EXPECT_FALSE(pieces.back().standing);
    EXPECT_TRUE(pieces.front().standing);
    race.world->ResetAllCars();
    EXPECT_TRUE(pieces.back().standing);
}

std::string savedBytesOfRace() {
    std::string bytes(ComponentRegistry::instance().GetSaveSize(), '\0');
    OutputMem stream(bytes.data(), int(bytes.size()));
    ComponentRegistry::instance().SaveAll(stream);
    return bytes;
}

bool loadBytesOfRace(const std::string& bytes) {
    InputMem stream(bytes.data(), int(bytes.size()));
    return ComponentRegistry::instance().LoadAll(stream);
}

TEST(RaceWorld, TheChecksAfterALoadLeaveASoundRaceAlone) {
    StagedRace race;
    race.StartFlying();
    race.DriveTo(race.Car(0), 2.1f * race.LapLength());
    race.Car(2).Retire(Mechanical);
    race.Car(3).ReturnToGarage();
    race.Car(1).CallIntoPits(0);
    race.DriveToPitEntry(race.Car(1));
    race.DriveThroughPitsUntil(race.Car(1), [&] { return race.Car(1).dynamics.IsHeld(); });
    race.Car(0).ResetOntoTrack();

    const std::string saved = savedBytesOfRace();
    race.world->SetGridOrder({});
    ASSERT_TRUE(loadBytesOfRace(saved));
    EXPECT_TRUE(savedBytesOfRace() == saved);
}

// Small numbers get past a check more often than random words do.
TEST(RaceWorld, RunsOnAfterLoadingNonsense) {
    StagedRace race;
    const std::string sound = savedBytesOfRace();
    std::mt19937 random(1);
    Console console;
    for (int round = 0; round < 40; ++round) {
        std::string bytes = sound;
        for (size_t at = race.callbacks.GetSaveSize(); at + 8 < bytes.size(); at += 4) {
            const u32 word = round % 2 ? u32(random()) : u32(random() % 12) - 1;
            std::memcpy(&bytes[at], &word, sizeof word);
        }
        ASSERT_TRUE(loadBytesOfRace(bytes));
        for (int step = 0; step < 100; ++step) {
            race.Step();
            race.circuit.world.Step();
        }
        EXPECT_TRUE(std::ranges::is_permutation(race.world->GetCarsInRaceOrder(), race.world->cars));
        for (const CarLogic* car : race.world->cars)
            EXPECT_TRUE(car->state.lapFraction >= 0 && car->state.lapFraction < 1);
    }
}

}  // namespace
}  // namespace corvanta
