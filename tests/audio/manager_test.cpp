#include <set>

#include "audio/sound_emitter.h"
#include "tests/audio/audio_test.h"
#include "tests/support/console.h"

namespace corvanta {
namespace {

using Manager = AudioTest;
using Commands = std::vector<SentCommands::Words>;

TEST_F(Manager, TheFirstUpdateStartsTheRacesSounds) {
    player.dynamics.gear = 1;  // without a clunk
    EXPECT_EQ(sentIn(1).all("SND_PlayVoice"),
              Commands({{Engine}, {LoadLayer}, {Wind}, {SwooshA}, {SwooshB}, {FirstSwell}}));
    EXPECT_TRUE(sentIn(100).all("SND_PlayVoice").empty());

    g_AudioManager->stopRace();
    g_AudioManager->startRace({});
    EXPECT_FALSE(sentIn(1).has("SND_PlayVoice", SwooshA)) << "on a track without points";
}

TEST_F(Manager, EachCameraHasItsMixAtOnce) {
    const struct {
        CameraMode mode;
        Commands depth;
        f32 own, others, ambience;  // 0 where it stays
    } cases[] = {{CM_Trackside, {{12288}}, 0.75f, 0.75f, 1}, {CM_Lookback, {}, 0, 0, 0},
                 {CM_ExteriorB, {{8192}}, 0.85f, 0, 0.85f},  {CM_Chase, {{6144}}, 1, 0.7f, 0.8f},
                 {CM_WheelHub, {{2048}}, 0, 0.65f, 0.75f},   {CM_Inertial, {{0}}, 0, 0.5f, 0.65f}};
    race.Frames(3);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.mode);
        race.camera->mode = c.mode;
        const SentCommands sent = sentIn(10);
        EXPECT_EQ(sent.all("SND_SetEffectDepth"), c.depth);
        for (const auto& [bus, level] : {std::pair{5, c.own}, {6, c.others}, {7, c.ambience}})
            EXPECT_EQ(sent.all("SND_SetBusVolume", bus), level ? Commands{{int(level * 32768)}} : Commands())
                << bus;
    }
}

TEST_F(Manager, TheDetailedSoundFollowsTheWatchedCar) {
    HeardCar &second = race.AddRival({}, 4), &third = race.AddRival({}, 21);
    const auto carOf = [](const HeardCar& owner) { return static_cast<SoundEmitter&>(*owner.sound).car; };
    race.Frames(3);
    SentCommands();
    g_AudioManager->setFocusCar(&player.car);
    EXPECT_EQ(SentCommands().text, "");

    g_AudioManager->setFocusCar(&second.car);
    EXPECT_EQ(SentCommands().all("SND_ConfigureEngineVoice", Engine).at(0).at(1), idOf(32));
    EXPECT_EQ(carOf(second), &player.car);
    const SentCommands restarted = sentIn(1);
    EXPECT_TRUE(restarted.has("SND_PlayVoice", Engine) && restarted.has("SND_PlayVoice", RivalBase));

    g_AudioManager->setFocusCar(nullptr);
    race.Frames(1);
    g_AudioManager->setFocusCar(&third.car);
    EXPECT_EQ(SentCommands().all("SND_ConfigureEngineVoice", Engine),
              Commands({{0, idOf(23), 1232, 16, 3, 0}}));
    EXPECT_EQ(carOf(player), &third.car);
    EXPECT_EQ(carOf(third), &second.car);
}

TEST_F(Manager, ACarTooManyStaysSilent) {
    for (int i = 0; i < 19; i++)
        race.AddRival({});
    EXPECT_EQ(printed([&] { race.AddRival({}); }), "Sound: more than 20 cars, one stays silent\n");
    EXPECT_EQ(sentIn(1).all("SND_CommitEmitter").size(), 20u);
}

TEST_F(Manager, TheSwooshSwellsLateAndFadesSlowly) {
    const struct {
        const char* name;
        f32 behind, speed;
        f32 level, pitch;
    } cases[] = {{"coming", -5, 100, 0.262144f, 420 / 320.0f},
                 {"going", 5, 100, 0.64f, 220 / 320.0f},
                 {"slowly", 5, 37.5f, 0.16f, 282.5f / 320},
                 {"out of reach", 25, 100, 0, 0}};
    f32 offset = 2;
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        player.body.velocity.z = c.speed;
        for (int frame = 0; frame < 60; frame++) {
            SentCommands();
            player.body.position = {0, 0, 1e4f + c.behind, 1};
            race.Update();
        }
        const SentCommands sent;
        offset = c.level ? offset : 0;
        EXPECT_NEAR(sent.value("SND_SetVoiceVolume", SwooshA), c.level * 16384, 2);
        EXPECT_NEAR(sent.value("SND_SetVoiceVolume", SwooshB), c.level * 32768, 2);
        EXPECT_NEAR(sent.value("SND_SetVoicePitch", SwooshB),
                    (c.pitch + offset) * f32(g_AudioManager->getSound(47)->basePitch), 1);
    }
}

using Crowd = AudioTest;

TEST_F(Crowd, TwoVoicesSwellInTurnAndAPauseHoldsThem) {
    EXPECT_EQ(sentIn(96).value("SND_SetVoiceVolume", FirstSwell), 8000);
    g_AudioManager->setPaused(true);
    EXPECT_FALSE(sentIn(250).has("SND_SetVoiceVolume", FirstSwell));
    g_AudioManager->setPaused(false);
    EXPECT_NEAR(sentIn(1).value("SND_SetVoiceVolume", FirstSwell), 8000, 100);

    for (int frame = 0; frame < 1000; frame++) {
        const SentCommands sent = sentIn(1);
        const int sum =
            sent.value("SND_SetVoiceVolume", FirstSwell) + sent.value("SND_SetVoiceVolume", SecondSwell);
        ASSERT_NEAR(sum, frame < 95 ? 8168 + frame * 84 : 16000, 200) << frame;
    }
}

// A swell is over before its loop begins again, and the next ones have other pitches.
TEST_F(Crowd, ItDoesNotRepeatWithin20Seconds) {
    std::vector<int> pitches;
    for (int frame = 0; frame < 50 * 60; frame++) {
        const SentCommands sent = sentIn(1);
        for (const int voice : {FirstSwell, SecondSwell})
            if (sent.has("SND_SetVoicePitch", voice))
                pitches.push_back(sent.value("SND_SetVoicePitch", voice));
    }
    constexpr size_t swellsIn20Seconds = 6;
    ASSERT_GT(pitches.size(), 2 * swellsIn20Seconds);
    for (size_t i = 0; i + swellsIn20Seconds <= pitches.size(); i++)
        EXPECT_EQ(std::set(pitches.begin() + i, pitches.begin() + i + swellsIn20Seconds).size(),
                  swellsIn20Seconds)
            << i;
}

TEST_F(Crowd, ItsExcitementFollowsTheWatchedCar) {
    const struct {
        const char* name;
        int position, laps;
        f32 fraction;
        f32 otherCars;  // the bus's level tells the crowd's kind
    } steps[] = {{"running", 4, 1, 0.2f, 0.5f},
                 {"a place lost", 5, 1, 0.25f, 0.5f},
                 {"a place gained", 4, 1, 0.3f, 0.4f},
                 {"near the line", 4, 1, 0.95f, 0.35f},
                 {"well behind the line", 4, 2, 0.15f, 0.4f},
                 {"a lap on", 4, 2, 0.3f, 0.5f},
                 {"the lead", 0, 2, 0.4f, 0.35f},
                 {"lost again", 4, 2, 0.45f, 0.5f}};
    int level = 0;
    for (const auto& step : steps) {
        player.logic.runningPosition = step.position;
        player.logic.laps = step.laps;
        player.logic.lapFraction = step.fraction;
        for (const SentCommands::Words& next : sentIn(40).all("SND_SetBusVolume", 6)) {
            EXPECT_TRUE(level == 0 || std::abs(next[0] - level) <= 165) << step.name;
            level = next[0];
        }
        EXPECT_NEAR(level, step.otherCars * 32768, 1) << step.name;
    }

    player.logic.runningPosition = 0;
    const SentCommands wild = sentIn(400);
    EXPECT_EQ(wild.all("SND_SetSoundGroupValue").back().at(1), 2);
    EXPECT_EQ(std::max(std::ranges::max(wild.all("SND_SetVoiceVolume", FirstSwell)),
                       std::ranges::max(wild.all("SND_SetVoiceVolume", SecondSwell)))[0],
              32768);
}

TEST_F(Crowd, ShoutsAndCheersComeInTheirTime) {
    EXPECT_TRUE(sentIn(300).all("SND_PlayOneShot").empty());
    const SentCommands early = sentIn(500);
    EXPECT_FALSE(early.has("SND_PlayVoice", Cheer));
    EXPECT_GE(early.all("SND_PlayOneShot").size(), 2u);
    for (const SentCommands::Words& shot : early.all("SND_PlayOneShot", idOf(SE_CrowdShout))) {
        EXPECT_TRUE(shot[0] >= 1024 && shot[0] < 3072) << shot[0];
        EXPECT_EQ(shot[1], g_AudioManager->getSound(SE_CrowdShout)->basePitch * 3 / 4);
        EXPECT_EQ(shot[4], AmbienceBus);
    }
    const SentCommands later = sentIn(1560);
    EXPECT_TRUE(later.has("SND_PlayVoice", Cheer));
    EXPECT_GE(later.value("SND_SetVoiceVolume", Cheer), 24576);
}

using Listeners = AudioTest;

TEST_F(Listeners, AfterACutTheOldOneSinksAway) {
    race.StandAt({10, 9, 0}, {});
    race.Frames(3);
    race.StandAt({50, 9, 0}, {});
    const SentCommands cut = sentIn(100);
    EXPECT_EQ(cut.all("SND_EnableListener").size(), 1u);
    EXPECT_TRUE(cut.all("SND_DisableListener").empty());

    const i32 fresh = cut.all("SND_EnableListener")[0][0], old = 3 - fresh;
    const i32 carHeight = i32(StandingCar::centreOfMassHeight * 4096);
    EXPECT_EQ(cut.all("SND_SetListenerPosition", fresh).back(),
              SentCommands::Words({50 * 4096, carHeight, 0, 4096}));
    EXPECT_EQ(cut.all("SND_SetListenerPosition", old).back(),
              SentCommands::Words({10 * 4096, carHeight - 350 * 4096, 0, 4096}));
    EXPECT_EQ(sentIn(1).all("SND_DisableListener"), Commands{{old}});
}

TEST_F(Listeners, TheFirstTwoViewsHaveOneEach) {
    for (const int index : {1, 2}) {
        SceneView& view = *race.views.emplace_back(std::make_unique<SceneView>("more"));
        view.index = index;
        view.director = race.View().director;
        view.camera.SetTransform({.r3 = {f32(index), 0, 0, 1}});
    }
    const SentCommands sent = sentIn(1);
    EXPECT_EQ(sent.all("SND_EnableListener"), Commands({{1}, {2}}));
    EXPECT_EQ(sent.all("SND_SetListenerPosition").size(), 2u);
    EXPECT_EQ(sent.value("SND_SetListenerPosition", 2), 4096);
    EXPECT_LT(sent.value("SND_SetBusVolume", OtherCarsBus), 0.5f * 32768) << "both hear every car";
}

TEST_F(Listeners, NobodyListensWithoutACamera) {
    race.Frames(3);
    race.camera->mode = CM_None;
    EXPECT_EQ(sentIn(3).all("SND_DisableListener"), Commands{{1}});
}

}  // namespace
}  // namespace corvanta
