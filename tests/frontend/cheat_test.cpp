// The object "cheat", by what it does to a race.

#include "frontend/graph/frontend_lua.h"
#include "models/model_drawing.h"
#include "platform/testing.h"
#include "scenery/pit_crew/pit_crew.h"
#include "tests/game/mode_fixture.h"
#include "tests/support/lua_script.h"
#include "tests/support/test_race_mode.h"

namespace corvanta {
namespace {

using namespace sample_game;

class Cheats : public ModeFixture {
protected:
    Cheats() { openRegisteredLuaLibraries(script.L); }

    void InAPause(const char* text) {
        Player().RequestPause();
        EXPECT_EQ(script(text), "");
        Mode().Resume();
    }
    static const CarDynamicsState& Dynamics() { return PlayersCar().dynamics.telemetry; }
    static int CarsOnLastLap() {
        return int(std::ranges::count(World().cars, 2, [](const CarLogic* car) { return car->state.laps; }));
    }

    LuaScript script;
};

TEST_F(Cheats, ActOnTheCarOfThePlayerWhoHasPausedAndRestartTheReplay) {
    const struct {
        const char* text;
        bool (*holds)();
    } cases[] = {
        {"cheat.toggle_ai_control()", [] { return PlayersCar().IsAutoDriven(); }},
        {"cheat.advance_one_lap()", [] { return PlayersCar().state.laps == 1; }},
        {"for i = 1, 9 do cheat.advance_one_lap() end", [] { return PlayersCar().state.laps == 3; }},
        {"cheat.goto_last_lap()", [] { return PlayersCar().state.laps == 2 && CarsOnLastLap() == 1; }},
        {"cheat.send_player_and_superior_drivers_to_last_lap()",
         [] { return CarsOnLastLap() > 1 && CarsOnLastLap() < 20 && PlayersCar().state.laps == 2; }},
        {"cheat.detach_pieces(2) cheat.detach_pieces(2)", [] { return (~Dynamics().parts & 0x7f) == 4; }},
        {"cheat.detach_pieces(-3) cheat.detach_pieces(7) cheat.detach_pieces(33)",
         [] { return (~Dynamics().parts & 0x7f) == 1; }},
        {"cheat.detach_pieces(2) cheat.detach_pieces(5) cheat.attach_pieces(2)",
         [] { return (~Dynamics().parts & 0x7f) == 32; }},
        {"cheat.recover_car_to_racing_line()", [] { return Dynamics().speed < 1; }},
        {"cheat.apply_failure(2 ^ 31 + 4) cheat.apply_failure(-1)",
         [] { return Dynamics().failures == Misfire; }},
        {"cheat.apply_engine_failure()", [] { return Dynamics().failures == EngineFailure; }},
        {"cheat.apply_failure(4) cheat.repair_failures()", [] { return Dynamics().failures == 0; }},
        {"cheat.apply_failure(4) cheat.repair_all_failures()", [] { return Dynamics().failures == 0; }},
        {"cheat.retire()", [] { return Until([] { return PlayersCar().IsRaceOver(); }, 1) >= 0; }},
        {"cheat.make_ai_car_pit()",
         [] { return Driving([] { return PlayersCar().IsInPitSequence(); }, 100) >= 0; }},
        {"cheat.toggle_reverse_tracking()", [] { return std::exchange(g_ReverseTracking, 0) == 1; }},
    };
    Race(GameKind::Custom1P);
    Player().TakeControl();
    StateSnapshot underWay(ComponentRegistry::instance());
    underWay.Capture();
    for (const auto& c : cases) {
        SCOPED_TRACE(c.text);
        Mode().Restart();
        underWay.Restore();
        Player().TakeControl();
        Steps(70);
        ASSERT_TRUE(Mode().HasReplay());
        InAPause(c.text);
        EXPECT_FALSE(Mode().HasReplay());
        Steps(1);
        EXPECT_TRUE(c.holds());
    }
}

TEST_F(Cheats, DoNothingWithoutAGameOrAPauseOrInAReplay) {
    const char* const all =
        "cheat.retire() cheat.goto_last_lap() cheat.detach_pieces(1) cheat.select_weather(3)";
    EXPECT_EQ(script(all), "");
    EXPECT_EQ(script("cheat.apply_engine_failure()"), "");

    Race(GameKind::Custom1P);
    std::string before = raceBytes();
    script(all);
    EXPECT_TRUE(raceBytes() == before);

    Send(ModeEvent::Replay);
    before = raceBytes();
    InAPause(all);
    EXPECT_TRUE(raceBytes() == before);

    Send(ModeEvent::StopReplay);
    script("cheat.apply_engine_failure()");  // needs no pause
    EXPECT_EQ(Dynamics().failures, EngineFailure);
}

TEST_F(Cheats, FlipTheirOwnSwitchEach) {
    const auto switches = [] {
        return std::array<int, 5>{g_DrawSkinnedModels, g_DrawJointedModels, g_PitFuelRig, g_PitSignBoard,
                                  g_PitAnimStreams};
    };
    size_t index = 0;
    for (const std::string name : {"skinned", "jointed", "pits_fuel", "pits_sign", "pits_stream"}) {
        std::array expected{1, 1, 1, 1, 1};
        expected[index++] = 0;
        script("cheat.toggle_" + name + "()");
        EXPECT_EQ(switches(), expected) << name;
        script("cheat.toggle_" + name + "()");
    }
}

TEST_F(Cheats, HideAndShowTheHUD) {
    Race(GameKind::Custom1P);
    const auto picture = [] {
        SetVideo(Video::Pictures);
        Frames(3);
        SetVideo(Video::Blind);
        return platform::testing::frame();
    };
    // The panels of the HUD are the only dark things in front of the sky.
    const auto darkPixels = [](const platform::testing::Frame& frame) {
        int count = 0;
        for (u32 y = 0; y < 100; ++y)
            for (u32 x = 0; x < 90; ++x)
                count += (frame.at(x, y) >> 16 & 255) < 110;
        return count;
    };
    const int shown = darkPixels(picture());
    script("cheat.toggle_hud()");
    EXPECT_LT(darkPixels(picture()), shown / 2);
    script("cheat.toggle_hud()");
    EXPECT_GT(darkPixels(picture()), shown / 2);
}

}  // namespace
}  // namespace corvanta
