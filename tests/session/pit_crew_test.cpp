// Pit stops with the crew, in a custom race that is shown as a race weekend is.
// PIT_PICTURES names a folder for a picture of each half second.

#include <cstdlib>

#include "core/memory/memory.h"
#include "platform/numbers.h"
#include "platform/testing.h"
#include "race/pit/pit_anim_sync_state.h"
#include "race/pit/pit_service.h"
#include "scenery/pit_crew/pit_crew_scene.h"
#include "session/race_session.h"
#include "tests/game/mode_fixture.h"
#include "tests/support/png_file.h"

namespace corvanta {
namespace {

using namespace sample_game;

constexpr f32 frameSeconds = 0.02f;

// Takes the view's camera to the pit wall.
class PitWallCamera : public SceneObject {
public:
    PitWallCamera() : SceneObject(RL_Interface, updates) {}

    void Update(FrameContext*) override {
        SceneView& view = SceneContext::current->GetView(0);
        const v4f box = g_TrackData->pitBoxes[size_t(view.ownCar->team->teamno)].r3;
        const v4f along = platform::safeNormalise(g_TrackData->pitBoxes[1].r3 - g_TrackData->pitBoxes[0].r3);
        constexpr v4f up{0, 1, 0, 0};
        const v4f eye = box + along * 6.5f - cross(up, along) * 7 + up * 4.5f;
        view.camera.transform = Matrix::FromDirections(platform::safeNormalise(box + along - eye), up);
        view.camera.transform.r3 = eye;
        view.camera.UpdateViewports();
    }
};

class PitCrewTest : public ModeFixture {
protected:
    void TearDown() override {
        service.End();
        Script("game.playercount(1)");
    }

    static RaceSession& Session() { return *RaceSession::current; }
    static const PitCrew& Crew() { return Session().GetPitCrew()->Crew(); }
    static const CarDynamicsState& Driving() { return PlayersCar().dynamics.telemetry; }
    static CarModel& Model() { return *Session().GetCar(PlayersCar().state.carNumber); }
    static bool Is(RaceState state) { return PlayersCar().state.raceState == state; }

    void Begin(GameKind kind = GameKind::Custom1P) {
        service.End();
        ASSERT_EQ(Script("game.entrantcount(2) game.lapcount(12)"), "");
        Create(kind);
        Session().options.kind = GameKind::RaceWeekend;
        Session().RaceScene();
        ASSERT_EQ(Script("game.start_Pitcrew()"), "");
        Player().HandCarToAI();
        ASSERT_GE(Until([] { return PlayersCar().state.laps == 0; }, 30), 0);
    }

    // Runs frames until `holds` is true. Returns how long that took, in s.
    f32 Play(const std::function<bool()>& holds, int mostSeconds = 60) {
        int frames = 0;
        for (; frames < mostSeconds * 50 && !holds(); frames++) {
            const bool films = folder && Crew().Stop().car && ++filmed % 25 >= 22;
            SetVideo(films ? Video::Pictures : Video::Blind);
            Frames(1);
            if (films && filmed % 25 == 24)
                writeFrame(std::string(folder) + '/' +
                               testing::UnitTest::GetInstance()->current_test_info()->name() +
                               std::to_string(1000 + filmed / 25) + ".png",
                           platform::testing::frame());
        }
        EXPECT_TRUE(holds());
        return f32(frames) * frameSeconds;
    }
    void Wait(f32 seconds) {
        Play([end = Session().Time() + seconds] { return Session().Time() >= end; });
    }
    void Press(const std::string& button) {
        Act("pad0 press " + button);
        Wait(0.05f);
        Act("pad0 release " + button);
        Wait(0.05f);
    }

    // Drives the player's car into the pit lane, with little fuel.
    void ComeIn(ServiceKind kind = ServiceKind::Routine) {
        CarLogic& car = PlayersCar();
        Player().HandCarToAI();
        car.PlaceOnLine(World().racingLine.Wrap(World().trackData.pitEntryPoint - 40));
        car.dynamics.SetFuel(5);
        car.CallIntoPits(0);
        car.state.serviceKind = kind;
        Play([] { return Is(RaceState::Pitting); });
        service.Start(car);
    }
    static void DriveDownLane() {  // without pictures
        ASSERT_GE(Until([] { return !Is(RaceState::Pitting); }, 60), 0);
    }
    void ReachBox() {
        DriveDownLane();
        Play([] { return Is(RaceState::InBox); });
    }
    f32 Stand() {
        ReachBox();
        return Play([] { return !Is(RaceState::InBox); });
    }
    void LeaveLane() {
        Wait(folder ? 3 : 0);
        ASSERT_GE(Until([] { return Is(RaceState::Racing); }, 60), 0);
        Frames(1);
    }

    static bool CarIsWhole() {
        const auto isShown = [](const auto& piece) {
            return piece.instance.renderFlags == CarMeshInstance::Shown;
        };
        return std::ranges::all_of(Model().parts, isShown) && std::ranges::all_of(Model().wheels, isShown);
    }
    static std::vector<Matrix> CopiesPlaces() {
        std::vector<Matrix> places;
        for (const CarMeshInstance* copy : Crew().Copies().instances)
            places.push_back(copy->worldMatrix);
        return places;
    }
    // How often a piece of the car is shown within a hand's width of a place.
    static int PiecesAt(const CarMeshInstance& own, v4f place) {
        const auto isThere = [&](const CarMeshInstance* piece) {
            return piece->renderFlags == CarMeshInstance::Shown && piece->meshes == own.meshes &&
                   length(piece->worldMatrix.r3 - place) < 0.03f;
        };
        return isThere(&own) + int(std::ranges::count_if(Crew().Copies().instances, isThere));
    }
    static void ExpectEachPieceOnceInItsPlace() {
        for (const CarPartSlot& part : Model().parts)
            EXPECT_EQ(PiecesAt(part.instance, part.instance.worldMatrix.r3), 1);
        for (const CarWheelSlot& wheel : Model().wheels)
            EXPECT_EQ(PiecesAt(wheel.instance, wheel.instance.worldMatrix.r3), 1);
    }

    PitAnimSyncState service;
    const char* const folder = std::getenv("PIT_PICTURES");
    int filmed = 0;
};

TEST_F(PitCrewTest, WithoutAKeyTheCarLeavesOnItsCompoundWithThePlannedFuel) {
    Begin();
    const PitWallCamera camera;
    World().weather.state.wetlevel = 0.5f;
    PlayersCar().dynamics.ChangeTyres(WetTyres);
    ComeIn();
    const f32 planned = PlayersCar().pit.PlannedFuel();
    ASSERT_GT(planned, 15);

    DriveDownLane();
    Play([] { return Crew().Stop().holdsCar; });
    EXPECT_FALSE(CarIsWhole());
    ExpectEachPieceOnceInItsPlace();
    const u64 allocations = Memory::GetAllocationCount();
    Wait(2.2f);
    EXPECT_NEAR(Session().pitLift.value_or(v4f{}).y, 0.07f, 0.01f);
    for (const CarWheelSlot& wheel : Model().wheels)
        EXPECT_EQ(PiecesAt(wheel.instance, wheel.instance.worldMatrix.r3 * Crew().Stop().lift), 0);
    Play([] { return Crew().IsReleasable(); });
    EXPECT_TRUE(folder || Memory::GetAllocationCount() == allocations);
    ExpectEachPieceOnceInItsPlace();

    Play([] { return Is(RaceState::LeavingPits); }, 1);
    EXPECT_EQ(Driving().compound, WetTyres);
    EXPECT_NEAR(Driving().fuel, planned, 0.1f);
    Wait(0.1f);
    EXPECT_TRUE(CarIsWhole());
    LeaveLane();
    EXPECT_FALSE(Crew().Stop().car);
    EXPECT_FALSE(Session().pitActivity);
}

TEST_F(PitCrewTest, WithoutAKeyWrongTyresAreChangedForTheRightOnes) {
    Begin();
    const struct {
        const char* name;
        f32 wetness;
        TyreType before, after;
        ServiceKind service;
    } rows[] = {
        {"on slicks in heavy rain", 1, DryTyres, WetTyres, ServiceKind::WeatherTyres},
        {"on slicks in light rain", 0.5f, DryTyres, IntermediateTyres, ServiceKind::WeatherTyres},
        {"for a new nose, too", 1, DryTyres, WetTyres, ServiceKind::PartsAndFuel},
        {"on wet tyres in the dry", 0, WetTyres, DryTyres, ServiceKind::WeatherTyres},
    };
    for (const auto& row : rows) {
        SCOPED_TRACE(row.name);
        World().weather.state.wetlevel = row.wetness;
        PlayersCar().dynamics.ChangeTyres(row.before);
        ComeIn(row.service);
        Stand();
        EXPECT_EQ(Driving().compound, row.after);
        LeaveLane();
    }
}

TEST_F(PitCrewTest, RightChoosesTheNextCompoundAndCrossCutsTheRefuellingShort) {
    Begin();
    ComeIn();
    Press("cross");  // still the throttle
    Wait(1);
    Press("left");
    Press("right");
    Press("cross");
    Wait(0.5f);
    Press("right");
    ReachBox();
    Wait(1);
    Press("cross");
    Stand();
    EXPECT_EQ(Driving().compound, IntermediateTyres);
    EXPECT_NEAR(Driving().fuel, 5 + 12, 2);
    EXPECT_LT(Driving().fuel, PlayersCar().pit.PlannedFuel() - 3);
    Wait(2);
}

TEST_F(PitCrewTest, ACarWithoutItsNoseLeavesWithOne) {
    Begin();
    const PitWallCamera camera;
    PlayersCar().dynamics.DetachPieces(Nose | FrontWing);
    ComeIn(ServiceKind::PartsAndFuel);
    EXPECT_NEAR(Stand(), noseChangeTime, 0.3f);
    Wait(0.1f);
    EXPECT_EQ(Driving().parts & AllParts, AllParts);
    EXPECT_TRUE(CarIsWhole());
    Wait(3);
}

TEST_F(PitCrewTest, TheCrewIsDoneWhenARivalLeavesWithANewNose) {
    Begin();
    const PitWallCamera camera;
    CarLogic& rival = *World().cars[size_t(1 - PlayersCar().Index())];
    Player().SetViewedCar(&rival);
    rival.dynamics.DetachPieces(Nose | FrontWing);
    rival.PlaceOnLine(World().racingLine.Wrap(World().trackData.pitEntryPoint - 40));
    rival.CallIntoPits(0);
    Play([&] { return rival.state.raceState == RaceState::InBox; }, 90);
    EXPECT_NEAR(Play([&] { return rival.state.raceState != RaceState::InBox; }), aiStopTime, 0.3f);
    EXPECT_TRUE(Crew().IsPastHold());
    Wait(3);
}

TEST_F(PitCrewTest, APenaltyStopChangesNothing) {
    Begin();
    ComeIn(ServiceKind::StopAndGo);
    Press("right");
    ReachBox();
    const f32 fuel = Driving().fuel;
    Wait(3);
    EXPECT_TRUE(CarIsWhole());
    EXPECT_NEAR(Stand(), tyreChangeTime - 3, 0.3f);
    EXPECT_EQ(Driving().compound, DryTyres);
    EXPECT_LE(Driving().fuel, fuel);
}

TEST_F(PitCrewTest, AStopThatIsBrokenOffLeavesAWholeCar) {
    const std::pair<const char*, void (*)()> interruptions[] = {
        {"restart", [] { Send(ModeEvent::Restart); }},
        {"another car", [] { Player().SetViewedCar(World().cars[size_t(1 - PlayersCar().Index())]); }},
        {"no crew", [] { Session().RemovePitCrew(); }}};
    for (const auto& [name, interrupt] : interruptions) {
        Begin();
        ComeIn();
        ReachBox();
        Wait(2);
        ASSERT_FALSE(CarIsWhole()) << name;
        interrupt();
        Frames(4);
        EXPECT_TRUE(CarIsWhole()) << name;
        EXPECT_FALSE(Session().pitLift) << name;
    }
}

TEST_F(PitCrewTest, APauseFreezesTheCrew) {
    Begin();
    ComeIn();
    ReachBox();
    Wait(2);
    Mode().Pause();
    Frames(1);
    const std::vector<Matrix> before = CopiesPlaces();
    Frames(100);
    EXPECT_TRUE(CopiesPlaces() == before);
    Mode().Resume();
    EXPECT_NEAR(Stand(), tyreChangeTime - 2, 0.3f);
}

TEST_F(PitCrewTest, AStopTakesAsLongWithTwoViewsAndWithoutTheHUD) {
    Begin();
    ComeIn();
    RenderLayers::records[RL_HUD].renderEnabled = false;
    EXPECT_NEAR(Stand(), tyreChangeTime, 0.3f);
    RenderLayers::records[RL_HUD].renderEnabled = true;

    Act("pad1 plug analogue");
    Frames(20);
    ASSERT_EQ(Script(R"(secondPlayer()
        for player = 2, 1, -1 do
            game.playercurrent(player)
            game.grid(player, game.playerdriver(), game.playerteam())
        end)"),
              "");
    Begin(GameKind::Custom2P);
    ASSERT_EQ(Session().views.size(), 2u);
    ComeIn();
    EXPECT_NEAR(Stand(), tyreChangeTime, 0.3f);
}

TEST_F(PitCrewTest, FurtherStopsTakeNoMoreMemory) {
    Begin();
    std::vector<int> used;
    for (int stop = 0; stop < 3; stop++) {
        ComeIn();
        Stand();
        LeaveLane();
        used.push_back(Memory::GetUsedBytes());
    }
    EXPECT_EQ(used[2], used[1]);
}

}  // namespace
}  // namespace corvanta
