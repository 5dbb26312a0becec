#include <functional>

#include "audio/engine/car_audio.h"
#include "audio/engine/engine_sound_model.h"
#include "physics/car/failures.h"
#include "tests/audio/audio_test.h"

namespace corvanta {
namespace {

using Words = SentCommands::Words;

EngineSoundModel settledModel(const EngineInput& input, AcousticClass acoustics = AcousticClass::OnBoard,
                              int variant = 0) {
    EngineSoundModel model(acoustics);
    model.setUp(detailedEngineOf(variant), 18700);
    for (int i = 0; i < 300; i++)
        model.update(input, acoustics);
    return model;
}

TEST(EngineNoteModel, SettlesAtTheLevelsOfItsState) {
    const struct {
        const char* name;
        EngineInput input;
        f32 volume, pitch, fullLoad, coasting, high, low, loadLayer;
    } cases[] = {
        {"coasting", {.rpm = 14960}, 8000, 3276.8f, 0, 0.9f, 0, 0.1f, 0},
        {"free at the top", {.rpm = 19000, .throttle = 1}, 29500, 4096, 0, 0.1f, 0.9f, 0, 0},
        {"pulling",
         {.rpm = 16830, .throttle = 1, .load = 1},
         25580,
         3686.4f,
         0.63f,
         0.1f,
         0.135f,
         0.135f,
         32768},
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        const EngineSoundModel model = settledModel(c.input);
        EXPECT_NEAR(model.engine.level, c.volume, 1);
        EXPECT_NEAR(model.engine.pitch, c.pitch, 0.1);
        EXPECT_NEAR(model.fullLoadLevel / 32768, c.fullLoad, 0.001);
        EXPECT_NEAR(model.coastingLevel / 32768, c.coasting, 0.001);
        EXPECT_NEAR(model.highLevel / 32768, c.high, 0.001);
        EXPECT_NEAR(model.lowLevel / 32768, c.low, 0.001);
        EXPECT_NEAR(model.loadLayer.level, c.loadLayer, 1);
    }
}

TEST(EngineNoteModel, TheLimiterMakesItFlutterTenTimesASecond) {
    const EngineInput input{.rpm = 19000, .throttle = 1, .atLimiter = true};
    EngineSoundModel model = settledModel(input);
    std::vector<f32> levels, pitches;
    for (int i = 0; i < 10; i++) {
        model.update(input, AcousticClass::OnBoard);
        levels.push_back(model.engine.level);
        pitches.push_back(model.engine.pitch);
    }
    const auto [quietest, loudest] = std::ranges::minmax(levels);
    const auto [lowest, highest] = std::ranges::minmax(pitches);
    EXPECT_GT(loudest / quietest, 1.2f);
    EXPECT_GT(highest / lowest, 1.01f);
    EXPECT_NEAR(levels[0], levels[5], 100);
}

TEST(EngineNoteModel, TheWindIsLoudestAt100) {
    const struct {
        f32 kmh;
        AcousticClass acoustics;
        f32 level, rate;
    } cases[] = {{0, AcousticClass::OnBoard, 0, 0},
                 {50, AcousticClass::OnBoard, 5750, 7500},
                 {100, AcousticClass::OnBoard, 8000, 15000},
                 {100, AcousticClass::Cockpit, 6400, 15000},
                 {100, AcousticClass::Trackside, 2400, 15000},
                 {245, AcousticClass::OnBoard, 0, 37500}};
    for (const auto& [kmh, acoustics, level, rate] : cases) {
        const EngineSoundModel model = settledModel({.wheelKmh = kmh}, acoustics);
        EXPECT_NEAR(model.speedLayer.level, level, 1) << kmh;
        EXPECT_NEAR(model.speedLayer.pitch, rate * 4096 / 48000, 1) << kmh;
    }
}

TEST(EngineNoteModel, AShiftDipsTheNoteAndEndsInTheNewGear) {
    const struct {
        const char* name;
        int variant;
        AcousticClass acoustics;
        int toGear, updates;
    } cases[] = {{"up", 0, AcousticClass::Cockpit, 4, 7},
                 {"down", 0, AcousticClass::Cockpit, 2, 7},
                 {"trackside", 0, AcousticClass::Trackside, 4, 3},
                 {"historic up", 11, AcousticClass::Cockpit, 4, 16},
                 {"historic down", 11, AcousticClass::Cockpit, 2, 7},
                 {"beyond the gears", 0, AcousticClass::Cockpit, 8, 7}};
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        EngineInput input{.gear = 3, .rpm = 12000};
        EngineSoundModel model = settledModel(input, c.acoustics, c.variant);
        const f32 steady = model.engine.pitch;
        input.gear = c.toGear;
        model.update(input, c.acoustics);
        EXPECT_EQ(model.audibleShift(),
                  c.toGear > 3 ? EngineNoteModel::Shift::Up : EngineNoteModel::Shift::Down);
        EXPECT_LT(model.engine.pitch, steady - 100);

        int updates = 0;
        for (; model.gear == 3; updates++) {
            model.update(input, c.acoustics);
            EXPECT_EQ(model.audibleShift(), EngineNoteModel::Shift::None);
        }
        EXPECT_EQ(updates, c.updates);
        EXPECT_NEAR(model.rpm, c.toGear > 3 ? 12000 : 13000, 10);
        EXPECT_EQ(model.throttle, c.toGear > 3 ? 0 : 1);
    }
}

TEST(EngineNoteModel, VariantsBeyondTheTablesTakeTheNearestRow) {
    EXPECT_EQ(detailedEngineOf(-3).outsideSample, 28);
    EXPECT_EQ(detailedEngineOf(9).onBoardSample, 45);
    EXPECT_EQ(detailedEngineOf(99).outsideSample, 26);
    EXPECT_EQ(simpleEngineOf(-1).baseSample, 0);
    EXPECT_EQ(simpleEngineOf(99).lowSample, 4);
}

TEST_F(AudioTest, ACarAnnouncesAsManyVoicesAsItHas) {
    for (const bool isWatched : {false, true}) {
        SentCommands();
        const std::unique_ptr<EngineSound> sound = CreateEngineSound(player.car, isWatched);
        const SentCommands made;
        EXPECT_EQ(size_t(made.all("SND_CreateEmitter").at(0).at(0)), made.all("SND_CreateVoice").size());
    }
}

class CarSound : public AudioTest {
protected:
    CarSound() {
        player.Drive(200, 15000, 1);
        race.Frames(50);
    }
    CarDynamicsState& car = player.dynamics;
};

TEST_F(CarSound, EachGearChangeSoundsOnceAndEnds) {
    car.gear = 6;
    EXPECT_EQ(sentIn(30).all("SND_PlayVoice"), std::vector<Words>{{Clunk}});
    EXPECT_FALSE(platform::testing::voice(Clunk).playing);
    for (const int pop : {0, 1, 2, 3, 0}) {
        car.gear--;
        EXPECT_EQ(sentIn(12).all("SND_PlayVoice"), std::vector<Words>{{FirstPop + pop}});
        EXPECT_FALSE(platform::testing::voice(FirstPop + pop).playing);
    }
    player.SetRpm(1000);
    race.Frames(10);
    car.gear--;
    EXPECT_TRUE(sentIn(12).all("SND_PlayVoice").empty());
}

TEST_F(CarSound, APopNowAndThenLightsTheExhaustForAMoment) {
    int burning = 0;
    for (int frame = 0; frame < 20'000 && (!burning || player.car.backfireRequest); frame++) {
        car.gear = i8(burning ? car.gear : 3 + frame / 10 % 2);
        race.Update();
        burning += player.car.backfireRequest;
    }
    EXPECT_EQ(burning, 32);
}

TEST_F(CarSound, TheCameraChoosesTheSampleAndTheLevel) {
    race.camera->mode = CM_TVPod;
    const SentCommands onBoard = sentIn(5);
    EXPECT_EQ(onBoard.all("SND_ConfigureEngineVoice", Engine),
              std::vector<Words>({{0, idOf(27), 1232, 16, 4, 0}}));
    EXPECT_EQ(onBoard.value("SND_SetEngineLevel", Engine), (14000 - 2800) / 2);
    race.StandAt({10, 0, 0}, {});
    const SentCommands outside = sentIn(5);
    EXPECT_EQ(outside.all("SND_ConfigureEngineVoice", Engine).at(0).at(1), idOf(28));
    EXPECT_EQ(outside.value("SND_SetEngineLevel", Engine), 7000 / 2);
}

TEST_F(CarSound, HardBrakingSoundsOnceUntilTheThrottleOpens) {
    for (const auto& [throttle, plays] :
         {std::pair{-1.0f, 1u}, {0.3f, 0}, {-1, 0}, {1, 0}, {-0.7f, 0}, {-1, 1}}) {
        car.throttle = throttle;
        EXPECT_EQ(sentIn(5).all("SND_PlayVoice", Brakes).size(), plays) << throttle;
    }
}

TEST_F(CarSound, EachSurfaceHasItsSound) {
    constexpr i32 tarmac = 1, kerb = 9, grass = 17, gravel = 25;
    const struct {
        const char* name;
        i32 left, right;
        u32 slipFlags;
        int effect, volume, pitch;  // when it has settled
    } cases[] = {
        {"kerb", kerb, tarmac, 0, SE_Kerb, 26000, 1000},
        {"gravel beats kerb", kerb, gravel, 0, SE_GravelFast, 12288, 2800},
        {"grass", grass, grass, 0, -1, 0, 0},
        {"a lock on tarmac beats gravel", tarmac, gravel, slidingBit(0), SE_TyreSqueal, 16384, 750 + 1800},
        {"wheelspin", tarmac, tarmac, spinningBit(2) | spinningBit(3), SE_TyreSqueal, 15360, 750 + 1000},
        {"a slide on grass", grass, grass, slidingBit(0), SE_TyreSqueal, 8192, 750 + 900},
    };
    car.contactBits = 0xF0F;
    std::ranges::fill(car.slipAmount, 30);
    for (const auto& c : cases) {
        SCOPED_TRACE(c.name);
        for (int wheel = 0; wheel < wheelCount; wheel++)
            car.surface[wheel] = isLeft(wheel) ? c.left : c.right;
        car.slipFlags = c.slipFlags;
        const SentCommands sent = sentIn(120);
        EXPECT_EQ(sent.all("SND_PlayVoice", Surface).size(), c.effect >= 0);
        EXPECT_EQ(sent.has("SND_PlayVoice", Stones), c.right == gravel && !c.slipFlags);
        if (c.effect >= 0) {
            EXPECT_EQ(sent.value("SND_SetVoiceSound", Surface), idOf(c.effect));
            EXPECT_NEAR(sent.value("SND_SetVoiceVolume", Surface), c.volume, 8);
            EXPECT_NEAR(sent.value("SND_SetVoicePitch", Surface), c.pitch, 1);
        }

        std::ranges::fill(car.surface, tarmac);
        car.slipFlags = 0;
        race.Frames(70);
        EXPECT_FALSE(platform::testing::voice(Surface).playing || platform::testing::voice(Stones).playing);
    }
}

TEST_F(CarSound, AWetTrackHisses) {
    Published<WeatherState> weather({.wetlevel = 1, .rainlevel = 0.5f});
    const SentCommands wet = sentIn(5);
    EXPECT_EQ(wet.all("SND_PlayVoice"), std::vector<Words>{{Hiss}});
    EXPECT_NEAR(wet.value("SND_SetVoiceVolume", Hiss), 200 * 1.5 * 15 + 3500, 1);
    EXPECT_NEAR(wet.value("SND_SetVoicePitch", Hiss), 400 + 1792, 1);
    weather = WeatherState();
    EXPECT_EQ(sentIn(5).all("SND_StopVoice"), std::vector<Words>{{Hiss}});
}

TEST_F(CarSound, ImpactsSoundByWhatWasHit) {
    const struct {
        ContactKind kind;
        i32 floor;
        f32 speed;
        int effect, volume;
    } cases[] = {{LooseWheel, 0, 4, SE_StruckByWheel, 4096},
                 {LoosePart, 0, 50, SE_StruckByPart, 32768},
                 {CarContact, 0, 2, SE_LightContact, 25752},
                 {WallContact, 0, 20, SE_Crash, 21760},
                 {NoContact, 1, 40, SE_Crash, 32768}};
    for (const auto& c : cases) {
        car.contactKind = c.kind;
        car.contactFlag = c.floor;
        (c.floor ? car.floorImpactSpeed : car.impactSpeed) = c.speed;
        const SentCommands sent = sentIn(1);
        EXPECT_EQ(sent.value("SND_SetVoiceSound", FirstImpact), idOf(c.effect));
        EXPECT_EQ(sent.value("SND_SetVoiceVolume", FirstImpact), c.volume);
        car.contactKind = NoContact;
        car.contactFlag = 0;
        const SentCommands after = sentIn(60);
        EXPECT_FALSE(after.has("SND_PlayVoice", FirstImpact) || after.has("SND_PlayVoice", SecondImpact));
    }
}

TEST_F(CarSound, RubbingAlongABarrierIsNoBlow) {
    car.contactKind = WallContact;
    car.impactSpeed = 0.4f;
    EXPECT_TRUE(sentIn(100).all("SND_PlayVoice").empty());
    car.impactSpeed = 0.6f;
    EXPECT_TRUE(sentIn(1).has("SND_PlayVoice", FirstImpact));
}

TEST_F(CarSound, ImpactsTakeTurnsAndRest) {
    car.contactKind = WallContact;
    car.impactSpeed = 20;
    std::vector<std::pair<int, int>> played;  // frame and voice
    for (int frame = 0; frame < 40; frame++)
        for (const Words& voice : sentIn(1).all("SND_PlayVoice"))
            played.push_back({frame, voice[0]});
    EXPECT_EQ(played, (std::vector<std::pair<int, int>>{{0, FirstImpact}, {7, SecondImpact}}));
}

TEST_F(CarSound, AStalledEngineDiesAndStartsAgain) {
    car.failures = EngineStopped;
    const SentCommands dying = sentIn(5);
    EXPECT_EQ(dying.all("SND_StopVoice"), std::vector<Words>({{Engine}, {LoadLayer}}));
    EXPECT_EQ(dying.all("SND_PlayVoice"), std::vector<Words>{{Clunk}});
    EXPECT_EQ(dying.value("SND_SetVoiceSound", Clunk), idOf(SE_Stall));
    car.failures = 0;
    const SentCommands alive = sentIn(5);
    EXPECT_EQ(alive.all("SND_PlayVoice"), std::vector<Words>({{Engine}, {LoadLayer}}));
    EXPECT_EQ(alive.value("SND_SetVoiceSound", Clunk), idOf(SE_GearClunk));
}

TEST_F(CarSound, ACarInTheGarageIsSilentAndComesBackAlsoAcrossAPause) {
    player.logic.zone = Zone::Garage;
    EXPECT_EQ(sentIn(5).all("SND_StopVoice").size(), 15u);
    g_AudioManager->setPaused(true);
    player.logic.zone = Zone::GarageLine;
    race.Frames(2);
    g_AudioManager->setPaused(false);
    EXPECT_EQ(sentIn(5).all("SND_PlayVoice"), std::vector<Words>({{Engine}, {LoadLayer}, {Wind}}));
}

TEST_F(CarSound, NoNumberThatIsNotFiniteStays) {
    const f64 before = race.Hear(20).level();
    for (const f32 bad : {NAN, INFINITY, -3e38f}) {
        player.Drive(bad, bad, bad);
        EXPECT_LT(race.Hear(5).peak(), 1);
    }
    player.body.position = {0, 0, 0, 1};
    player.Drive(200, 15000, 1);
    race.Frames(100);
    const Recording after = race.Hear(20);
    EXPECT_NEAR(after.level(), before, 1);
    EXPECT_NEAR(after.strongestLine(1000, 1500), 1250, 5);
}

}  // namespace
}  // namespace corvanta
