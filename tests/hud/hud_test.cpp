#include <gtest/gtest.h>

#include <deque>

#include "core/memory/memory.h"
#include "core/published.h"
#include "database/driver.h"
#include "database/track.h"
#include "hud/hud_manager.h"
#include "hud/online_status.h"
#include "tests/support/flat_drawing.h"
#include "tests/support/paths.h"
#include "tests/support/png_file.h"
#include "tests/support/sample_circuit.h"
#include "tests/support/still_scene.h"

namespace corvanta {
namespace {

// Eight cars that stand still in the order of their numbers, and whose blocks the tests write. The player has
// the fourth.
class Hud : public testing::Test, protected StillScene {
protected:
    struct Car {
        Car(int number, StringRef name)
            : logic(hashStrings(name, ".logic")),
              dynamics(hashStrings(name, ".dynamics")),
              body(hashStrings(name, ".rigidbody")),
              model(name, nullptr, &g_Drivers[number - 1], DriverKind::First, CarModelRole::Race, "") {
            logic.runningPosition = logic.racePosition = number - 1;
            logic.carAhead = number - 1;
            logic.carBehind = number + 1;
            logic.laps = 0;
            logic.currentLap.start = 0;
            logic.intervalAhead = 0.25f * f32(number);
            dynamics.revLimit = 2000;
            dynamics.parts = AllParts;
            body.position.z = 200 - 40 * f32(number);
        }
        Published<CarLogicState> logic;
        Published<CarDynamicsState> dynamics;
        Published<RigidBodyState> body;
        CarModel model;
    };

    static void SetUpTestSuite() {
        startFlatDrawing();
        LoadSampleDatabases();
    }
    Hud() {
        track = &g_Tracks[0];
        for (int number = 1; number <= 8; number++)
            cars.push_back(&field.emplace_back(number, String("car", dec(number))).model);
        race.carCount = 8;
        race.lapTotal = 5;
        race.leaderCar = 1;
        player.viewedCar = player.controlledCar = 4;
        player.inputEnabled = 1;
        controller.hudOptions = &wanted;
    }

    void start(GameKind kind, int viewCount = 1) {
        const HUDManager::Player one{controller, "player0"};
        hud = viewCount == 1 ? std::make_unique<HUDManager>(kind, one)
                             : std::make_unique<HUDManager>(kind, one, one);
    }
    // Draws frames of 0.1 s for this long, and returns the last one.
    FlatDrawing after(f32 seconds) {
        for (int frames = int(seconds * 10 + 0.5f);; frames--) {
            clock.time += 0.1001f;
            FlatDrawing drawn([&] { hud->Render(&view); });
            if (frames <= 1)
                return drawn;
        }
    }
    bool shows(f32 seconds, const std::string& part) {
        return after(seconds).text().find(part) != std::string::npos;
    }
    Car& own() { return field[3]; }
    std::string nameOf(int number) { return g_Drivers[number - 1].abbrev.text; }

    Published<TrackState> race;
    Published<PlayerRecord> player{StringRef("player0").hash()};
    std::deque<Car> field;
    HUDOptions wanted;
    ControllerEntry controller;
    SceneView view{"view"};
    std::unique_ptr<HUDManager> hud;
};

TEST_F(Hud, HasTheElementsOfItsKindOfGameInTheirPlaces) {
    using enum GameKind;
    const struct {
        GameKind kind;
        int views;
        const char* labels;  // each with the y of its top edge
    } cases[] = {
        {Arcade1P, 1, "FASTEST 23 CONDITION 433 POSITION 24 KM/H 456 "},
        {Custom1P, 1, "FASTEST 23 TRACTION 463 POSITION 24 KM/H 456 "},
        {RaceWeekend, 1, "FASTEST 23 TRACTION 463 KM/H 456 "},
        {RaceWeekendCareer, 1, "FASTEST 23 TRACTION 463 KM/H 456 "},
        {Hotseat, 1, "FASTEST 23 TRACTION 463 KM/H 456 "},
        {TimeAttack, 1, "TARGET 23 FASTEST 63 TRACTION 463 KM/H 456 "},
        {CareerMultiLapTurn, 1, "TARGET 23 TOTAL 63 TRACTION 463 KM/H 456 "},
        {NetTimeAttack, 1, "TIME LEFT 23 FASTEST 103 TOP 5 183 PING 325 TRACTION 463 POSITION 24 KM/H 456 "},
        {Arcade2P, 2,
         "FASTEST 23 CONDITION 177 POSITION 24 KM/H 134 FASTEST 279 CONDITION 433 KM/H 456 POSITION 346 "},
    };
    own().dynamics.speed = 27.78f;
    for (const auto& [kind, viewCount, labels] : cases) {
        start(kind, viewCount);
        const FlatDrawing drawn = after(0.1f);
        std::string found;
        for (const FlatDrawing::Line& line : drawn.lines)
            if (std::string("|TIME LEFT|TARGET|FASTEST|TOTAL|TOP 5|PING|CONDITION|TRACTION|POSITION|KM/H|")
                    .find('|' + line.text + '|') != std::string::npos)
                found += line.text + ' ' + std::to_string(line.place.top) + ' ';
        EXPECT_EQ(found, labels) << int(kind);
        writeFrame(resultPath("hud" + std::to_string(int(kind)) + ".png"), drawn.picture);
    }
}

TEST_F(Hud, FollowsTheOptionsAfterAResetAndHidesWithoutControl) {
    own().dynamics.speed = 27.78f;
    own().dynamics.gear = -1;
    own().dynamics.brakeBias = 0.555f;
    start(GameKind::Custom1P);
    const FlatDrawing before = after(0.1f);
    for (const char* part : {"1/5|", "|56/44|", "POSITION|4|/8|", "|R|1|0|0|KM/H"})
        EXPECT_NE(before.text().find(part), std::string::npos) << part << " in " << before.text();

    wanted.position = 0;
    wanted.speedUnits = 1;
    paused = true;
    hud->Reset();
    const FlatDrawing changed = after(0.1f);
    EXPECT_TRUE(changed.text().ends_with("|R|6|2|MPH")) << changed.text();
    EXPECT_EQ(changed.line(nameOf(4))->place.top, before.line(nameOf(4))->place.top - 68);

    player.inputEnabled = 0;
    EXPECT_EQ(after(0.1f).text(), "");
}

TEST_F(Hud, ShowsTheMostUrgentFlagAndLetsItFade) {
    start(GameKind::Custom1P);
    const auto clothAfter = [&](f32 seconds) { return after(seconds).picture.at(46, 372) & 0xC0C0C0; };
    const u32 none = clothAfter(0.1f);
    own().logic.status = CarStatus::Yellow | CarStatus::Blue;
    EXPECT_EQ(clothAfter(0.1f) & 0x808080, 0x008080u);
    own().logic.status = 0;
    EXPECT_NEAR(after(0.3f).spriteAt(46, 372)->colour >> 24, 76, 1);
    EXPECT_EQ(clothAfter(0.4f), none);

    own().logic.status = CarStatus::StopAndGo | CarStatus::Green;
    EXPECT_TRUE(shows(0.1f, "PENALTY"));
}

TEST_F(Hud, WarnsOfCornersAndAfterASecondOfTheWrongWay) {
    start(GameKind::Custom1P);
    const struct {
        const char* name;
        i32 corner;
        u32 status;
        f32 speed, seconds;
        std::optional<u32> colour;
        bool mirrored = false;
    } steps[] = {
        {"slow enough", 1, 0, 27, 0.1f, rgba(0, 102, 0, 127)},
        {"far too fast for a left turn", 8, 0, 45, 0.1f, rgba(127, 0, 0, 127), true},
        {"fading", -1, 0, 45, 0.3f, rgba(127, 0, 0, 76), true},
        {"no such corner", 10, 0, 45, 0.4f, {}},
        {"a spin", -1, CarStatus::WrongWay, 0, 0.9f, {}},
        {"the wrong way", -1, CarStatus::WrongWay, 0, 0.3f, rgba(127, 0, 0, 127), true},
    };
    own().logic.cornerReference = 30;
    for (const auto& step : steps) {
        own().logic.nextCorner = step.corner;
        own().logic.status = step.status;
        own().dynamics.speed = step.speed;
        const FlatDrawing drawn = after(step.seconds);
        const FlatDrawing::Sprite* const sign = drawn.spriteAt(256, 70);
        EXPECT_EQ(sign ? std::optional(sign->colour) : std::nullopt, step.colour) << step.name;
        EXPECT_EQ(sign && sign->texels.left > 0, step.mirrored) << step.name;
    }
}

TEST_F(Hud, TellsADriverWhoIsHeldUpAtAWallHowToReverse) {
    const struct {
        const char* name;
        f32 speed, throttle;
        u32 automaticGears;
        const char* hint;
    } cases[] = {{"full throttle", 0.1f, 1, 1, "To reverse, let go of the brake"},
                 {"on the brake", 0, -1, 1, "To reverse, let go of the brake"},
                 {"with a manual gearbox", 0, 1, 0, "To reverse, shift down"},
                 {"on the move", 3, 1, 1, nullptr},
                 {"at rest", 0, 0, 1, nullptr}};
    race.phase = RacePhase::Running;
    for (const auto& [name, speed, throttle, automaticGears, hint] : cases) {
        SCOPED_TRACE(name);
        controller.automaticGears = automaticGears;
        own().dynamics.speed = speed;
        own().dynamics.throttle = throttle;
        start(GameKind::Custom1P);
        EXPECT_FALSE(shows(2.5f, "To reverse"));
        EXPECT_EQ(shows(1, hint ? hint : "To reverse"), hint != nullptr);
        own().dynamics.speed = 2;
        EXPECT_FALSE(shows(0.1f, "To reverse"));
    }
}

TEST_F(Hud, SaysWhatHappensToTheCarAlsoWithoutControl) {
    const struct {
        const char* sentence;
        void (*happens)(CarLogicState& logic, CarDynamicsState& dynamics);
    } cases[] = {
        {"No fuel left", [](auto&, auto& dynamics) { dynamics.flags = CarDynamicsState::OutOfFuel; }},
        {"The car has broken down", [](auto&, auto& dynamics) { dynamics.failures = EndOfRun; }},
        {"The car has lost a wheel", [](auto&, auto& dynamics) { dynamics.parts &= ~1u; }},
        {"Take Control  3.4", [](auto& logic, auto&) { logic.timeToControl = 3.45f; }},
        {"The car drives itself in the pit lane",
         [](auto& logic, auto&) { logic.pitStopState = PitStopState::InSequence; }},
        {"Penalty: stop in the pits within 2 laps",
         [](auto& logic, auto&) { logic.status = CarStatus::StopAndGo; }},
        {"Penalty: stop in the pits on this lap",
         [](auto& logic, auto&) { logic.status = CarStatus::StopAndGo | CarStatus::Black; }},
        {"Fuel for one more lap", [](auto& logic, auto&) { logic.fuelLaps = 0.9f; }},
        {"Fuel for two more laps", [](auto& logic, auto&) { logic.fuelLaps = 1.9f; }},
        {"Pit stop at the end of this lap",
         [](auto& logic, auto&) { logic.pitStopState = PitStopState::CalledIn; }},
        {"This lap doesn't count",
         [](auto& logic, auto&) {
             logic.sessionPhase = SessionPhase::FlyingLap;
             logic.currentLap.discounted = 1;
         }},
    };
    player.inputEnabled = 0;
    const CarLogicState logic = own().logic;
    const CarDynamicsState dynamics = own().dynamics;
    start(GameKind::RaceWeekend);
    for (const auto& [sentence, happens] : cases) {
        happens(own().logic, own().dynamics);
        EXPECT_EQ(after(0.1f).text(), sentence);
        own().logic = logic;
        own().dynamics = dynamics;
        EXPECT_EQ(after(0.1f).text(), "");
    }
    own().logic.fuelLaps = 1.9f;
    own().logic.laps = 4;
    EXPECT_EQ(after(0.1f).text(), "") << "it lasts to the end";
}

TEST_F(Hud, RemindsAPlayerOfHisPenaltyWhenHeLeavesThePits) {
    start(GameKind::RaceWeekend);
    for (const auto& [status, sentence] :
         {std::pair(u32(CarStatus::StopAndGo), "Penalty: stop in the pits within 2 laps"),
          {CarStatus::StopAndGo | CarStatus::Black, "Penalty: stop in the pits on this lap"}}) {
        own().logic.pitStopState = PitStopState::InSequence;
        own().logic.status = status;
        after(10);
        own().logic.pitStopState = PitStopState::None;
        EXPECT_TRUE(shows(0.1f, sentence)) << sentence;
    }
}

TEST_F(Hud, ARetiredCarIsListedWithThePlaceThatItHasDroppedTo) {
    field[4].logic.racePosition = 1;  // as when it stopped
    start(GameKind::Custom1P);
    EXPECT_TRUE(shows(0.1f, nameOf(4) + "|4|" + nameOf(5) + "|5|"));
}

TEST_F(Hud, ARetiredCarsOldPlaceDoesNotMoveTheRunningOrderOrStopIt) {
    const struct {
        int number, oldPosition;
    } retirements[] = {{2, 0}, {3, 1}, {4, 0}};  // the first row's car, one below it, the viewed one
    for (const auto [number, oldPosition] : retirements) {
        auto& logic = field[size_t(number - 1)].logic;
        logic.racePosition = oldPosition;
        start(GameKind::Custom1P);
        EXPECT_TRUE(shows(0.1f, nameOf(2) + "|2|" + nameOf(3) + "|3|" + nameOf(4) + "|4|" + nameOf(5) +
                                    "|5|" + nameOf(6) + "|6|"))
            << number;
        logic.racePosition = logic.runningPosition;
    }
}

TEST_F(Hud, TheRunningOrderEndsWithTheLastCarThatCounts) {
    start(GameKind::NetSimulation);
    EXPECT_TRUE(shows(0.1f, nameOf(5) + "|5|"));
    race.carCount = 4;
    EXPECT_TRUE(shows(0.1f, nameOf(1) + "|1|" + nameOf(2) + "|2|" + nameOf(3) + "|3|" + nameOf(4) + "|4|"));
    EXPECT_FALSE(shows(0.1f, nameOf(5)));
}

TEST_F(Hud, GapsComeAtATimingLineAndGoAgain) {
    start(GameKind::Custom1P);
    EXPECT_TRUE(shows(0.1f, nameOf(2) + "|2|" + nameOf(3) + "|3|" + nameOf(4) + "|4|" + nameOf(5) + "|5|" +
                                nameOf(6) + "|6|"));

    own().logic.splitIndex = 1;
    player.gapAhead = 1;
    EXPECT_LT(after(0.2f).line("P4")->place.left, 0) << "it slides in";
    EXPECT_TRUE(shows(0.4f, "|6|+ 1.750|")) << "to the feed's first row";
    for (const f32 growing : {0.5f, 0.75f, 1.0f}) {
        player.gapBehind = growing;
        after(0.1f);
    }
    player.gapBehind = 1.125f;
    EXPECT_TRUE(shows(0.1f, "P4|" + nameOf(3) + "|+ 1.000|" + nameOf(5) + "|- 1.12|"));
    const FlatDrawing settled = after(0.1f);
    writeFrame(resultPath("hud_gaps.png"), settled.picture);
    EXPECT_NE(settled.line("- 1.125"), nullptr);
    EXPECT_TRUE(shows(2.9f, "- 1.125"));
    EXPECT_FALSE(shows(1.4f, "P4") || shows(0.1f, "+"));

    own().logic.splitIndex = 2;
    own().logic.lapsToAhead = 2;
    EXPECT_TRUE(shows(1, "+2 LAPS"));
    own().logic.racePosition = 2;
    EXPECT_FALSE(shows(1.3f, "P4")) << "a pass ends it";
}

TEST_F(Hud, TheLapTimeRestsAtTheLinesOfALapThatItHasSeenFromItsStart) {
    CarLogicState& car = own().logic;
    race.referenceLap = {{20, 30, 30}, 80};
    car.laps = -1;
    start(GameKind::TimeAttack);
    EXPECT_TRUE(shows(0.1f, "TARGET|1.20.000|FASTEST|1.20.000|CURRENT|-.--.---"));
    car.laps = 0;
    car.currentLap.start = clock.time;
    EXPECT_TRUE(shows(0.5f, "CURRENT|0.00.50|"));

    car.splitIndex = 1;
    car.currentLap.sectors[0] = 21.25f;
    EXPECT_TRUE(shows(3, "+ 1.250|CURRENT|0.21.250|"));
    EXPECT_TRUE(shows(0.2f, "1.20.000|CURRENT|0.03.70|"));

    car.splitIndex = 0;
    car.laps = 1;
    car.lastLap = {.lap = 79.5f, .discounted = 1};
    const FlatDrawing atTheLine = after(0.1f);
    EXPECT_NE(atTheLine.line("- 0.500"), nullptr);
    EXPECT_EQ(atTheLine.line("1.19.500")->colour, rgba(127, 0, 0, 127));

    const Published<ModeFlags> mode(StringRef(ModeFlags::name).hash(), {.onOutLap = true});
    EXPECT_TRUE(shows(3.2f, "CURRENT|-.--.---"));
}

TEST_F(Hud, ATestDrivesNewBestLapIsComparedWithTheOneBefore) {
    CarLogicState& car = own().logic;
    car.laps = -1;
    car.bestLap = {{20, 30, 30}, 80};
    start(GameKind::TestDrive);
    after(0.1f);
    car.laps = 0;
    car.splitIndex = 2;
    after(3.3f);
    car.splitIndex = 0;
    car.laps = 1;
    car.lastLap = car.bestLap = {{20, 30, 29.5f}, 79.5f};
    EXPECT_TRUE(shows(0.1f, "- 0.500"));
}

TEST_F(Hud, ShowsWhatTheOnlineGameTells) {
    start(GameKind::NetTimeAttack);
    EXPECT_TRUE(shows(0.1f, "POSITION|--|/0"));
    struct : OnlineStatus {
        i32 clientCount() const override { return 3; }
        f32 routerLatency() const override { return 0.401f; }
        std::optional<i32> standing() const override { return 2; }
        std::optional<f32> topTime(int place) const override {
            return place == 0 ? std::optional(81.5f) : std::nullopt;
        }
    } status;
    OnlineStatus::set(&status);
    EXPECT_TRUE(shows(0.1f, "POSITION|2|/3") && shows(0.1f, "TOP 5|1.21.500|-.--.---"));
    EXPECT_EQ(after(0.1f).picture.at(88, 331) & 0x808080, 0x000080u) << "the lamp is red";
    OnlineStatus::set(nullptr);
}

TEST_F(Hud, TheMapMarksRivalsInsideItsPanelAndAllocatesNothing) {
    start(GameKind::Custom1P);
    const FlatDrawing drawn = after(0.1f);
    const auto colourAt = [&](u32 x, u32 y) { return drawn.picture.at(x, y) & 0x808080; };
    EXPECT_EQ(colourAt(466, 261), 0x000080u) << "the own car, in the middle";
    EXPECT_EQ(colourAt(466, 261 - 15), 0x008080u) << "the one ahead, 40 m on";
    EXPECT_EQ(colourAt(466, 261 + 15), 0x008000u) << "the one behind";
    EXPECT_EQ(colourAt(466, 261 - 45), 0x800000u) << "the leader";
    for (u32 y = 190; y < 400; y++)
        ASSERT_EQ(drawn.picture.at(415, y), drawn.picture.at(300, 300)) << y;

    u64 allocations = 0;
    for (int frame = 0; frame < 100; frame++) {
        clock.time += 0.1f;
        own().logic.splitIndex = frame / 40;
        player.gapAhead = player.gapBehind = 1;
        FlatDrawing([&] {
            const u64 before = Memory::GetAllocationCount();
            hud->Render(&view);
            allocations += Memory::GetAllocationCount() - before;
        });
    }
    EXPECT_EQ(allocations, 0u);
    hud.reset();
    EXPECT_EQ(FontCache::size() + ImageCache::size(), 2u) << "the captions' font and the white texture";
}

}  // namespace
}  // namespace corvanta
