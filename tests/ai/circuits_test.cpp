#include <map>

#include "database/track.h"
#include "sample/gen/circuit/events.h"
#include "tests/ai/racing_tally.h"
#include "tests/support/paths.h"

namespace corvanta {
namespace {

class Circuits : public testing::TestWithParam<std::string> {
protected:
    TestRaceSettings On(TestRaceSettings settings) const {
        settings.change = [track = StringRef(GetParam().c_str()).hash(),
                           further = settings.change](ServerOptions& options) {
            options.track = track;
            if (further)
                further(options);
        };
        return settings;
    }
};

INSTANTIATE_TEST_SUITE_P(, Circuits, testing::ValuesIn(samplegen::circuitKeys(sourcePath("sample/circuits"))),
                         [](const auto& circuit) { return circuit.param; });

TEST_P(Circuits, TwentyCarsRaceCleanlyWithAStopAndTheReplayIsTheSame) {
    for (const u32 seed : raceSeeds()) {
        SCOPED_TRACE(seed);
        MeasuredRace race(On({.seed = seed, .stopLap = 3}));
        race.Start();
        ASSERT_TRUE(race.RunToTheEnd());
        const RacingCounts counts = race.measures.Counts();
        std::printf("%s\n", counts.Text().c_str());
        EXPECT_LE(counts.touches, 2) << race.measures.ListIncidents();
        EXPECT_LE(counts.offs, 1) << race.measures.ListIncidents();
        EXPECT_EQ(counts.recoveries, 0) << race.measures.ListIncidents();
        EXPECT_EQ(race.World().FinishedCount(), 20);
        EXPECT_TRUE(race.ReplayEndsAsLive());
    }
}

TEST_P(Circuits, AWetLapBringsAllCarsHome) {
    MeasuredRace race(On({.laps = 1, .climate = HeavyRain}));
    race.Start();
    ASSERT_TRUE(race.RunToTheEnd());
    EXPECT_EQ(race.World().FinishedCount(), 20);
    EXPECT_EQ(race.measures.Counts().recoveries, 0) << race.measures.ListIncidents();
}

TEST_P(Circuits, CarsWithWornTyresComeThroughThePits) {
    MeasuredRace race(On({.laps = 3, .stopLap = 1, .level = 3}));
    race.Start();
    for (CarLogic* car : race.World().cars)
        for (const int rear : {2, 3})
            car->dynamics.telemetry.tyreWear[rear] = 0.9f;
    ASSERT_TRUE(race.RunToTheEnd());
    EXPECT_EQ(race.World().FinishedCount(), 20);
    EXPECT_TRUE(std::ranges::none_of(race.measures.incidents, [](const RacingMeasures::Incident& incident) {
        return incident.zone != Zone::Track && incident.kind != RacingMeasures::Incident::Touch;
    })) << race.measures.ListIncidents();
}

TEST_P(Circuits, TheAdvisedStopGainsTimeOverHalfTheDistanceAlone) {
    const auto timeWith = [this](bool advisedStop) {
        TestRaceMode race(On(
            {.cars = 1, .level = 3, .change = [](ServerOptions& options) { options.raceDistance = 0.5f; }}));
        RaceWorld& world = race.World();
        world.state.lapTotal = race.LapsOfDistance();
        world.switches.strategies = 1;
        CarLogic& car = race.Car(0);
        car.SetStrategy(advisedStop ? world.DefaultStrategy() : PitStrategy());
        race.Start();
        EXPECT_TRUE(race.RunUntil([&] { return car.IsRaceOver(); }, 5000));
        return car.outcome.time - world.raceStartTime;
    };
    EXPECT_LT(timeWith(true), timeWith(false));
}

TEST_P(Circuits, EachLevelLapsFasterThanTheOneBefore) {
    f32 slower = 1000, fuelPerLap = 0, wearPerLap = 0;  // fuel against what is planned
    for (int level = 0; level < 4; level++) {
        MeasuredRace race(On({.laps = 2, .cars = 1, .level = level}));
        race.Start();
        const CarDynamicsState& driving = race.Car(0).dynamics.telemetry;
        const f32 fuelAtStart = driving.fuel;
        ASSERT_TRUE(race.RunToTheEnd());
        EXPECT_LT(race.Car(0).state.bestLap.lap, slower) << level;
        slower = race.Car(0).state.bestLap.lap;
        fuelPerLap = (fuelAtStart - driving.fuel) / 2 / race.World().GetFuelForLaps(1);
        wearPerLap = *std::ranges::max_element(driving.tyreWear) / 2;
    }

    // The lap times of cars that aren't simulated follow from the circuit's record.
    const f32 record = 0.96f * slower;
    EXPECT_NEAR(g_Tracks.FindByName(GetParam().c_str())->LapRecord, record, 0.02f * record)
        << "its circuit.txt needs a figure \"lap record\"";

    // The cars carry a little more fuel than they burn. Over a full race their tyre wear adds up to the same
    // sum nearly everywhere: to less where tyres work so hard that worn ones would be changed too soon, and
    // to more where worn ones cost little time.
    const std::map<std::string, f32> otherTyres = {
        {"brisa", 3.3f}, {"suonio", 3.2f}, {"torremar", 2.6f}, {"saltpan", 6.9f}};
    const auto other = otherTyres.find(GetParam());
    EXPECT_NEAR(fuelPerLap, 0.98f, 0.03f);
    EXPECT_NEAR(wearPerLap * f32(g_Tracks.FindByName(GetParam().c_str())->laps),
                other == otherTyres.end() ? 3.6f : other->second, 0.2f);
}

}  // namespace
}  // namespace corvanta
