// A weekend's race of 25 laps, in which the player's car comes to its crew.

#include "game/game_factory.h"
#include "modes/weekend/race_weekend.h"
#include "scenery/pit_crew/pit_crew_scene.h"
#include "session/race_session.h"
#include "tests/game/mode_fixture.h"
#include "tests/support/key_driver.h"
#include "tests/support/test_race_mode.h"
#include "world/state_snapshot.h"

namespace corvanta {
namespace {

using namespace sample_game;

class DrivenPitStop : public ModeFixture {
protected:
    static constexpr GameKind kind = GameKind::RaceWeekend;

    static const CarDynamicsState& Dynamics() { return PlayersCar().dynamics.telemetry; }
    static const PitStop& Stop() { return RaceSession::current->GetPitCrew()->Crew().Stop(); }
    static int WayTo(int point) {
        return World().racingLine.PointsBetween(PlayersCar().state.lineIndex, point);
    }

    static void BeginRaceOnDryTyres(int climate) {
        Script("game.gamemode(" + std::to_string(int(kind)) + ") j4exec.set_options_from_fe()");
        g_ServerOptions.fuelUsage = g_ServerOptions.tyreWear = g_ServerOptions.forceClimate = 1;
        g_ServerOptions.climate = u8(climate);
        g_ServerOptions.failures = 0;
        g_ServerOptions.raceDistance = 0.5f;
        CreateGame(kind);
        Script("game.start_Pitcrew()");
        auto& round = dynamic_cast<RaceWeekend&>(Mode());
        round.SetStrategy({.stopCount = 1, .stopLaps = {1}});
        round.Post(WeekendCommand::Race);
        Steps(1);
        PlayersCar().dynamics.ChangeTyres(DryTyres);
    }

    // Runs frames until `holds` is true.
    static void Watch(int seconds, const std::function<bool()>& holds) {
        for (int frames = 0; frames < seconds * 50 && !holds(); frames++)
            Frames(1);
        EXPECT_TRUE(holds());
    }
    // Drives by keys until the car is there, and then releases all keys.
    static void Drive(KeyDriver keys, f32 topSpeed, const std::function<bool()>& isThere) {
        keys.eyes.style = {.topSpeed = topSpeed, .bendShare = 0.65f, .braking = 6, .mostBrake = 0.4f};
        for (int looks = 0; looks < 600 && !isThere(); looks++) {
            keys.ChooseKeys();
            for (int frame = 0; frame < KeyDriver::reactionFrames && !isThere(); frame++)
                Frames(1);
        }
        for (const char* key : {"left", "right", "cross", "square"})
            KeyDriver::Hold(key, false);
        EXPECT_TRUE(isThere());
    }

    static void DriveInAndOut();
};

void DrivenPitStop::DriveInAndOut() {
    const TrackData& track = World().trackData;
    CarLogic& car = PlayersCar();
    Player().TakeControl();
    Tap("l2");
    constexpr f32 onDryTyres = 16, onWetTyres = 25;  // m/s
    Drive(KeyDriver(car), onDryTyres, [&] { return WayTo(track.pitEntryPoint) <= 1; });
    EXPECT_EQ(car.state.pitStopState, PitStopState::Accepted);
    EXPECT_TRUE(Stop().car && Stop().sequence.tyres && Stop().sequence.fuel);
    Drive(KeyDriver(car, KeyDriver::PitLine()), onDryTyres, [&] { return car.IsInPitSequence(); });

    ASSERT_TRUE(Stop().car && Stop().sequence.tyres);
    const f32 fuelBefore = Dynamics().fuel;
    Frames(75);
    Tap("right");
    Tap("right");
    Watch(60, [&] { return car.state.raceState == RaceState::InBox; });
    EXPECT_EQ(Dynamics().compound, DryTyres) << "steering has chosen nothing";
    Watch(60, [] { return Player().IsCarHumanDriven(); });
    EXPECT_EQ(Dynamics().compound, WetTyres);
    EXPECT_GT(Dynamics().fuel, fuelBefore + 10);
    EXPECT_TRUE(car.pit.IsServed());

    const f32 speed = car.Speed();
    EXPECT_LT(speed, World().pitLane.speedLimit + 1);
    const int exit = World().racingLine.FindNearestPoint(track.pitLine->points.back());
    Drive(KeyDriver(car, KeyDriver::PitLine()), onWetTyres, [&] { return WayTo(exit) <= 1; });
    Drive(KeyDriver(car), onWetTyres, [&] { return car.state.lapFraction > 0.3f; });
    EXPECT_EQ(car.conduct.penalty, 0u);
    EXPECT_TRUE(car.dynamics.telemetry.parts == AllParts && !car.IsInPitSequence());
}

TEST_F(DrivenPitStop, LeavesTheSameRaceWithAndWithoutPictures) {
    BeginRaceOnDryTyres(Sunny);
    ASSERT_GE(
        Driving([] { return PlayersCar().state.laps == 0 && PlayersCar().state.lapFraction > 0.5f; }, 90), 0);
    Mode().MakeCarPit("player0");
    StateSnapshot called(ComponentRegistry::instance());
    called.Capture();

    std::string races[2];
    for (const bool hasPictures : {false, true}) {
        called.Restore();
        const auto isServed = [] { return PlayersCar().pit.IsServed() && !PlayersCar().IsInPitSequence(); };
        bool hadCrew = false;
        for (int steps = 0; steps < 120 * 50 && !isServed(); steps++) {
            Player().HandCarToAI();
            hasPictures ? void(Frames(1)) : Steps(1);
            hadCrew |= Stop().holdsCar;
        }
        ASSERT_TRUE(isServed());
        EXPECT_EQ(hadCrew, hasPictures);
        races[hasPictures] = raceBytes();
    }
    EXPECT_TRUE(races[0] == races[1]);
}

TEST_F(DrivenPitStop, InTheRainHisCrewGivesHimWetTyresAndFuelAlsoInAResumedRace) {
    BeginRaceOnDryTyres(HeavyRain);
    ASSERT_EQ(World().state.lapTotal, 25);
    Steps(40 * 50);             // the field goes ahead, so nobody is near when the player slows down
    constexpr int runUp = 440;  // points, from a slow bend: the player is on dry tyres in the wet
    ASSERT_GE(Driving(
                  [] {
                      return PlayersCar().state.laps == 0 && PlayersCar().state.lapFraction > 0.5f &&
                             WayTo(World().trackData.pitEntryPoint) < runUp;
                  },
                  200),
              0);
    const std::string saved = savedBytes([](Output& stream) { EXPECT_TRUE(Mode().SaveGame(stream)); });
    DriveInAndOut();
    ASSERT_GE(Driving([] { return PlayersCar().IsRaceOver(); }, 4000), 0);
    EXPECT_EQ(PlayersCar().state.raceState, RaceState::Finished);

    BytesInput stream(saved);
    LoadSavedGame(kind, stream);
    ASSERT_TRUE(HasCurrentGame());
    Script("game.start_Pitcrew()");
    Frames(10);
    Mode().Resume();
    DriveInAndOut();
}

}  // namespace
}  // namespace corvanta
