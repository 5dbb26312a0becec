// What the scripts of screens see of a weekend and a test drive.

#include "database/track.h"
#include "frontend/graph/frontend_lua.h"
#include "frontend/objects/garage.h"
#include "modes/weekend/lap_statistics.h"
#include "session/race_session.h"
#include "tests/game/mode_fixture.h"
#include "tests/support/line_follower.h"
#include "tests/support/lua_script.h"

namespace corvanta {
namespace {

using namespace sample_game;

class GarageScripts : public ModeFixture {
protected:
    GarageScripts() { openRegisteredLuaLibraries(script.L); }

    void Send(const std::string& command) {
        script("raceweekend.event(raceweekend.event_" + command + ")");
        Frames(2);
    }

    LuaScript script;
};

TEST_F(GarageScripts, AnswerNilInOtherGames) {
    for (const bool hasGame : {false, true}) {
        if (hasGame)
            Create(GameKind::Custom1P);
        EXPECT_EQ(script("garage.wing(0), raceweekend.current_session(), sessionmonitor():mode()"),
                  "nil nil nil");
        script("garage.update_server() raceweekend.event(raceweekend.event_quit) raceweekend.strategy(1, 2)");
    }
    EXPECT_EQ(Mode().State(), ModeState::Running);
}

TEST_F(GarageScripts, EveryWholeValueComesBackFromTheCarAsItWasSet) {
    Create(GameKind::TestDrive);
    EXPECT_EQ(script(R"(
        garage.default_setup()
        local function check(name, least, most, step, ...)
            for value = math.ceil(least), most, step do
                local arguments = { ... }
                arguments[#arguments + 1] = value
                garage[name](unpack(arguments))
                garage.update_server()
                garage.default_setup()
                assert(garage[name](...) == value, name .. " " .. value .. " is " .. garage[name](...))
            end
        end
        local function checkRange(name, step, ...)
            check(name, garage[name .. "_min"](...), garage[name .. "_max"](...), step, ...)
        end
        for index = 0, 1 do
            for _, name in ipairs { "wing", "camber", "brakebias" } do checkRange(name, 1, index) end
            for _, name in ipairs { "antiroll", "bump_damping", "rebound_damping" } do checkRange(name, 37, index) end
        end
        for gear = 1, garage.gear_count() do checkRange("gear_ratio", 1, gear) end
        checkRange("steering_lock", 1)
        checkRange("ride_height", 1)
        check("fuel", 3, raceweekend.strategy_maxlaps(), 1)
        check("braketype", 0, 2, 1)
        for _, name in ipairs { "downforce_priority", "car_balance", "gearing_bias", "car_ride", "compound" } do
            check(name, 0, 1, 1)
        end)"),
              "");
}

TEST_F(GarageScripts, TheGarageClampsIgnoresAndReverts) {
    Create(GameKind::TestDrive);
    const std::string wings = script("garage.default_setup() garage.backup_setup() return garage.wing(0)");
    const std::pair<const char*, const char*> cases[] = {
        {"garage.steering_lock(90) return garage.steering_lock()", "80"},
        {"garage.wing(0, 7.5) garage.wing(0, 0 / 0) return garage.wing(0), garage.wing(2)", "8 0"},
        {"garage.fuel(1) return garage.fuel()", "3"},
        {"garage.car_balance(1) garage.camber(1, 0) return garage.car_balance()", "2"},
        {"garage.braketype(0) garage.braketype(7) return garage.braketype()", "0"},
        {"garage.gear_ratio(8, 10) garage.brakebias(5, 30) return garage.gear_ratio(0)", ""},
    };
    for (const auto& [text, answer] : cases)
        EXPECT_EQ(script(text), answer) << text;
    EXPECT_EQ(
        script("garage.update_server() garage.revert_setup() garage.default_setup() return garage.wing(0)"),
        wings);

    Garage::get()->setup = {};
    EXPECT_EQ(script("garage.update_server() garage.default_setup() return garage.wing(0)"), wings);
}

// The highest speed in m/s at which a line follower keeps the car near the line through the bend Hollow Oak.
f32 speedThroughBend11(CarLogic& car) {
    constexpr int runUp = 3700, bendStart = 3772, bendEnd = 4011;  // points
    struct FollowerInput : CarInputSource {
        CarControlBlock GetControls() const override { return controls; }
        CarControlBlock controls;
    } input;
    car.SetInputSource(&input);
    f32 best = 0;
    for (f32 limit = 45; limit < 85; limit += 0.5f) {
        LineFollower driver(car.world.racingLine, LineFollower::Closed,
                            car.world.trackData.racingLines->bends);
        driver.style = {.topSpeed = limit, .bendShare = 3};
        car.Repair();
        car.PlaceOnLine(runUp);
        driver.Place(car.dynamics, runUp);
        car.dynamics.state.velocity = car.dynamics.state.Forward() * limit;
        int steps = 0;
        while (driver.Way() < bendEnd && std::abs(driver.Aside()) < 3 && car.state.zone == Zone::Track &&
               steps < 1000) {
            input.controls = driver.Controls(car.dynamics);
            Steps(1);
            steps += driver.Way() >= bendStart;
        }
        if (driver.Way() < bendEnd)
            break;
        best = (bendEnd - bendStart) / (f32(steps) * GameClock::Step());
    }
    car.UsePlayerInput();
    return best;
}

TEST_F(GarageScripts, WingsForSpeedAreFasterOnTheStraightAndSlowerInABend) {
    Script("game.entrantcount(1) game.difficulty(game.professional)");
    f32 topSpeed[2] = {}, bendSpeed[2];
    for (const int forGrip : {0, 1}) {
        Create(GameKind::TestDrive);
        script("garage.default_setup() garage.fuel(12) garage.downforce_priority(" + std::to_string(forGrip) +
               ") garage.update_server() pause.leave_garage()");
        Driving(
            [&] {
                topSpeed[forGrip] = std::max(topSpeed[forGrip], PlayersCar().Speed());
                return PlayersCar().state.laps == 2;
            },
            300);
        bendSpeed[forGrip] = speedThroughBend11(PlayersCar());
        std::printf("wings %d: top speed %.0f km/h, bend 11 %.0f km/h\n", forGrip, topSpeed[forGrip] * 3.6,
                    bendSpeed[forGrip] * 3.6);
    }
    EXPECT_GT(topSpeed[0], topSpeed[1] + 2);
    EXPECT_LT(bendSpeed[0], bendSpeed[1] - 0.5f);
}

TEST_F(GarageScripts, APresetGivesBackWhatItHasReplaced) {
    Create(GameKind::TestDrive);
    DriverSetup own;
    Player().GetSetup(own);
    script(
        "garage.default_setup() garage.downforce_priority(0) garage.car_balance(1) "
        "garage.downforce_priority(1) "
        "garage.downforce_priority(2) garage.update_server()");
    DriverSetup setup;
    Player().GetSetup(setup);
    EXPECT_EQ(std::to_array(setup.wings), std::to_array(own.wings));
    EXPECT_NE(std::to_array(setup.antiRoll), std::to_array(own.antiRoll)) << "only its own values";
}

TEST_F(GarageScripts, ChosenTyresHoldForOneSession) {
    Create(GameKind::RaceWeekend);
    World().weather.forecast.fill(Sunny);
    Send("practice_f1");
    script("garage.default_setup() garage.tyres(garage.tyres_wet) garage.update_server()");
    Send("quit_session");
    for (const auto& [session, tyres] : {std::pair{"practice_f2", "2"}, {"race", "0"}}) {
        Send(session);
        EXPECT_EQ(PlayersCar().dynamics.telemetry.compound, std::stoi(tyres)) << session;
    }
}

TEST_F(GarageScripts, CommandsArriveInOrderAndTheReadersFollow) {
    Script("game.racedistance(game.difficulty(), 1) game.fuelusage(game.difficulty(), true)");
    Create(GameKind::RaceWeekend);
    Frames(2);
    EXPECT_EQ(script("raceweekend.current_session(), raceweekend.overlay_requested()"), "6 false");
    script("raceweekend.event(raceweekend.event_practice_s1)");
    Send("advance_time");
    EXPECT_EQ(
        script("raceweekend.current_session(), raceweekend.overlay_requested(), raceweekend.overlay_mode(), "
               "raceweekend.time_remaining_str(), raceweekend.race_lapcount()"),
        "3 true 2 29:59 50");

    script("raceweekend.strategy(9, 20, 10, 30)");
    Send("race");
    const PitStrategy& plan = PlayersCar().pit.Strategy();
    EXPECT_EQ(std::vector(plan.stopLaps, plan.stopLaps + plan.stopCount), (std::vector{20, 30}));

    script("raceweekend.viewport(rectangle(100, 400, 200, 300))");
    const Viewport& picture = RaceSession::current->GetView(0).viewport;
    EXPECT_EQ((std::array{picture.x, picture.y, picture.width, picture.height}),
              (std::array{100, 0, 200, 112}));
}

TEST_F(GarageScripts, ATestDriveListsItsLastSixLapsOnce) {
    Script("game.entrantcount(1)");
    Create(GameKind::TestDrive);
    Frames(2);
    EXPECT_EQ(script("pause.is_in_garage(), unpack(pause.testdrive_lap_times()[6][4])"),
              "true --:--.--- --- false");
    EXPECT_EQ(Menu(), "0 1 3 ");
    script("pause.leave_garage()");
    std::vector<f32> times;
    for (int lap = 1; lap <= 7; ++lap) {
        PlayersCar().dynamics.SetFuel(20);
        ASSERT_GE(Driving([=] { return PlayersCar().state.laps == lap; }, 150), 0);
        times.insert(times.begin(), PlayersCar().state.lastLap.lap);
    }
    EXPECT_EQ(Menu(), "0 1 2 3 7 ");
    ModeFixture::Send(ModeEvent::JumpToGarage);
    script("pause.leave_garage()");
    Steps(100);

    const auto listed = published<LapStatistics>(LapStatistics::name);
    ASSERT_EQ(listed.count, 6u);
    for (u32 row = 0; row < listed.count; ++row)
        EXPECT_EQ(listed.laps[row].times.lap, times[row]);
    const int best = int(std::min_element(times.begin(), times.begin() + 6) - times.begin()) + 1;
    EXPECT_EQ(script("pause.testdrive_lap_times()[" + std::to_string(best) + "][4][3]"), "true");
    EXPECT_NEAR(listed.laps[0].speeds[3] * times[0], World().track.lapLengthKm * 1000, 100);
}

}  // namespace
}  // namespace corvanta
