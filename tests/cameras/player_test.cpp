#include <gtest/gtest.h>

#include "devices/pad_manager.h"
#include "race/player/player_input.h"
#include "tests/support/device_test.h"
#include "tests/support/published.h"
#include "tests/support/test_race_mode.h"

namespace corvanta {
namespace {

// A player alone on the track. He has only buttons, as on the keyboard.
class Player : public DeviceTest {
protected:
    Player() {
        poll(10);
        race.Start();
    }

    void Frames(int count) {
        for (; count > 0; --count) {
            poll();
            view.Update(race.State() == ModeState::Running);
            race.Update();
        }
    }
    void Hold(const char* button, bool held) {
        input(String("0 pad0 ", held ? "press " : "release ", button, "\n").text);
    }
    void Tap(const char* button) {
        Hold(button, true);
        Frames(3);
        Hold(button, false);
        Frames(3);
    }

    // Drives gently along a line that is `aside` metres to the right of the racing line, until something
    // happens.
    bool DriveUntil(const std::function<bool()>& happens, f32 seconds,
                    const std::function<f32(int)>& aside = {}) {
        constexpr f32 speed = 18, ahead = 14;  // m/s, points
        for (int frame = 0; frame < seconds * 50 && !happens(); ++frame) {
            const int point = line.Wrap(car.state.lineIndex + int(ahead));
            const v4f target = Beside(point, aside ? aside(point) : 0);
            const f32 wanted = 2.0f * dot(target - car.Position(), car.dynamics.state.Right()) / ahead;
            const f32 steering = f32(view.Controls().steering) / CarControlBlock::fullLock;
            Hold("cross", car.Speed() < speed);
            Hold("square", car.Speed() > speed + 3);
            Hold("right", wanted > std::max(steering, 0.03f));
            Hold("left", wanted < std::min(steering, -0.03f));
            Frames(1);
        }
        return happens();
    }
    v4f Beside(int point, f32 toTheRight) const {
        const v4f along = line.GetDelta(point, 1);
        return line.points[point] +
               v4f(along.z, 0, -along.x, 0) * (toTheRight / std::sqrt(dotXZ(along, along)));
    }
    void StartRace() {
        ASSERT_TRUE(race.RunUntil([&] { return race.World().state.raceBegun != 0; }, 10));
    }

    const std::unique_ptr<PadManager> pads{new PadManager};
    TestRaceMode race{{.cars = 1, .playerCar = 0}};
    CarLogic& car = race.Car(0);
    const TrackData& track = race.World().trackData;
    const TrackLine& line = race.World().racingLine;
    const PlayerRecord& record = race.Player().record;
    ControllerEntry entry{StringRef("pad(0/0)").hash()};
    ViewInput view{"car00", entry};
};

TEST_F(Player, StartsSteersStopsForServiceAndGetsHisCarBack) {
    const v4f grid = car.Position();
    Hold("cross", true);
    Frames(300);
    EXPECT_LT(length(car.Position() - grid), 0.1f) << "before the lights are out";
    ASSERT_TRUE(DriveUntil([&] { return car.state.lineIndex > 1200; }, 90));
    EXPECT_EQ(car.state.laps, 0);
    EXPECT_FALSE(car.conduct.offTrack);

    Hold("r2", true);
    Tap("l2");
    EXPECT_EQ(record.lookBack, 1u);
    ASSERT_TRUE(DriveUntil([&] { return car.state.pitStopState == PitStopState::Accepted; }, 2));

    car.PlaceOnLine(track.pitEntryPoint - 80);
    Frames(2);
    if (car.state.pitStopState == PitStopState::None)
        Tap("l2");
    const auto pitLine = [&](int point) {
        const int onPitLine = track.pitLine->FindNearestPoint(line.points[point]);
        return onPitLine > 0 ? line.LocateAt(point, track.pitLine->points[onPitLine]).offset : 0;
    };
    ASSERT_TRUE(DriveUntil([&] { return car.IsInPitSequence(); }, 40, pitLine));
    EXPECT_EQ(record.inputEnabled, 0u);
    EXPECT_FALSE(race.HasReplay());
    ASSERT_TRUE(DriveUntil([&] { return car.PitPhase() == RaceState::InBox; }, 60));
    ASSERT_TRUE(DriveUntil([&] { return record.inputEnabled != 0; }, 60));
    EXPECT_TRUE(race.Player().IsCarHumanDriven());
    EXPECT_EQ(car.state.zone, Zone::Track);
    Frames(70);
    EXPECT_TRUE(race.ReplayEndsAsLive());
}

TEST_F(Player, IsNotTakenIntoThePitsFromEitherSideOfTheRoad) {
    StartRace();
    const int pitExit = track.racingLineEvents->FindPointOf({TrackEvent::Pits, TrackEvent::PitExit});
    for (const char* const edgeName : {"innerline", "outerline"}) {
        const TrackLine& edge = *track.curves->Find(edgeName);
        const auto besideTheEdge = [&](int point) {
            const f32 offset = -edge.Locate(line.points[point]).offset;
            return offset - std::copysign(1.0f, offset);
        };
        car.PlaceOnLine(track.pitEntryPoint - 100);
        Frames(2);
        const auto isPast = [&] { return std::abs(car.state.lineIndex - (pitExit + 60)) < 5; };
        EXPECT_TRUE(DriveUntil([&] { return isPast() || car.IsInPitSequence(); }, 120, besideTheEdge));
        EXPECT_FALSE(car.IsInPitSequence()) << edgeName << " at " << car.state.lineIndex;
    }
}

TEST_F(Player, PausesAndLosesHisController) {
    Hold("start", true);
    Frames(3);
    EXPECT_EQ(race.State(), ModeState::Paused);
    EXPECT_EQ(race.GetPausedDriverName(), StringRef("player0"));
    race.Resume();
    Frames(3);
    EXPECT_EQ(race.State(), ModeState::Running) << "the button is still held";

    Hold("start", false);
    Frames(3);
    race.Pause();  // as a loaded race begins
    Hold("start", true);
    race.Resume();
    Frames(3);
    EXPECT_EQ(race.State(), ModeState::Running) << "the button was pressed in the menu";

    input("0 pad0 pull\n");
    Frames(3);
    EXPECT_EQ(race.State(), ModeState::Stopped);
    race.Resume();
    Frames(1);
    EXPECT_EQ(race.State(), ModeState::Stopped);

    race.Player().eventsEnabled = false;
    race.Resume();
    Frames(1);
    EXPECT_EQ(race.State(), ModeState::Running);
}

}  // namespace
}  // namespace corvanta
