// What a race sounds like with the sample disc's banks.

#include <numeric>

#include "audio/sound_emitter.h"
#include "core/memory/memory.h"
#include "platform/host_heap.h"
#include "sound/voice_handle_table.h"
#include "tests/audio/audio_test.h"

namespace corvanta {
namespace {

class Hearing : public AudioTest {
protected:
    Hearing() { player.Drive(150, 16000, 1); }

    // The manager sets the race's buses anew in every frame, so the other buses go to a group without volume.
    static void solo(std::initializer_list<int> buses) {
        constexpr int muted = 7;
        SoundClient::setGroupVolume(muted, 0);
        for (const int bus : {FocusCarBus, OtherCarsBus, AmbienceBus})
            SoundClient::setBusGroup(bus, std::ranges::count(buses, bus) ? effectsGroup : muted);
    }
    f64 levelOf(int bus, int frames = 25) {
        solo({bus});
        race.Frames(50);
        return race.Hear(frames).level();
    }
    void fillGrid() {
        for (int i = 1; i < 20; i++)
            race.AddRival({i % 2 ? 4.0f : 0, 0, 8 * f32(i - 10) + 4}, i).Drive(0, 18000, 1);
    }
};

TEST_F(Hearing, EveryEnginesNoteIsItsFirings) {
    race.Frames(1);
    for (int team = 0; team < 10; team++) {
        for (const auto& [rpm, throttle] : {std::pair{4008.0f, 0.0f}, {11000, -1}, {18700, 1}}) {
            player.driver.soundid = 2 * team;
            static_cast<SoundEmitter&>(*player.sound).setCar(&player.car);
            player.Drive(0, rpm, throttle);
            race.Frames(15);
            const f64 note = rpm / 12;
            EXPECT_NEAR(race.Hear(15).strongestLine(0.75 * note, 1.25 * note), note, 0.01 * note) << team;
        }
    }
}

// A hum would have most of its power in the note of its firings.
TEST_F(Hearing, AnEngineAtIdleBurblesAndDoesNotHum) {
    constexpr f32 rpm = 4008, note = rpm / 12;
    for (const CameraMode mode : {CM_TVPod, CM_Driver}) {
        for (int team = 0; team < 10; team++) {
            race.camera->mode = mode;
            player.driver.soundid = 2 * team;
            static_cast<SoundEmitter&>(*player.sound).setCar(&player.car);
            player.Drive(0, rpm, 0);
            solo({FocusCarBus});
            race.Frames(30);
            const std::vector<f64> power = race.Hear(100).spectrum();
            const auto powerOf = [&](f64 lowHz, f64 highHz) {
                const f64 lines = f64(power.size() - 1) / (Recording::rate / 2);
                return std::accumulate(power.begin() + i64(lowHz * lines),
                                       power.begin() + i64(highHz * lines), 0.0);
            };
            EXPECT_GT(powerOf(500, 2000), powerOf(note - 4, note + 4)) << team;
        }
    }
}

TEST_F(Hearing, ThePlayersEngineHasNoDopplerShift) {
    player.Drive(320, 15000, 1);
    race.camera->mode = CM_Chase;
    race.Frames(30);
    EXPECT_NEAR(race.Hear(20).strongestLine(900, 1600), 1250, 3);
}

TEST_F(Hearing, ARivalAlongsideIsHeardOnHisSideAndAlmostAsLoud) {
    race.AddRival({-5, 0, 0}).Drive(150, 16000, 1);
    const f64 own = levelOf(FocusCarBus);
    EXPECT_NEAR(levelOf(OtherCarsBus), own, 6);
    const Recording rival = race.Hear(25);
    EXPECT_GT(rival.level(Recording::Left), rival.level(Recording::Right) + 10);
}

TEST_F(Hearing, APassingCarCrossesAsThePictureShowsItAndItsNoteFalls) {
    player.Drive(80 * 3.6f, 15000, 1);
    player.body.position.z = -160;
    race.StandAt({12, 3, 0}, {});
    solo({FocusCarBus});
    const auto isShownLeft = [&](f32 z) {
        return race.View().viewport.ProjectToScreen({0, 0, z, 1}).x < 2048;
    };
    ASSERT_NE(isShownLeft(-1), isShownLeft(1));
    const auto [from, to] = isShownLeft(-1) ? std::pair{Recording::Left, Recording::Right}
                                            : std::pair{Recording::Right, Recording::Left};

    const Recording pass = race.Hear(200), coming = pass.part(0.6, 1), going = pass.part(3, 3.4);
    EXPECT_GT(coming.level(from), coming.level(to) + 10);
    EXPECT_GT(going.level(to), going.level(from) + 10);
    EXPECT_NEAR(coming.strongestLine(1300, 2000), 1250 * 340 / 260.0, 20);
    EXPECT_NEAR(going.strongestLine(800, 1200), 1250 * 340 / 420.0, 20);
    EXPECT_GT(pass.part(1.9, 2.1).level(), coming.level() + 10);
}

TEST_F(Hearing, ACutLeavesNeitherHoleNorClick) {
    player.Drive(0, 15000, 1);
    race.StandAt({12, 3, 0}, {});
    solo({FocusCarBus});
    race.Frames(50);
    const Recording before = race.Hear(25);
    race.StandAt({-300, 3, 0}, {});
    const Recording cut = race.Hear(5);
    EXPECT_GT(cut.quietestLevel(0.005), before.level() - 10);
    EXPECT_LT(cut.largestStep(), 1.5f * before.largestStep());
    EXPECT_LT(race.Hear(100).last(0.2).level(), before.level() - 25);
}

TEST_F(Hearing, TheEngineStandsAboveAmbienceWindAndLoad) {
    for (const CameraMode mode : {CM_Driver, CM_TVPod, CM_Chase}) {
        race.camera->mode = mode;
        const f64 car = levelOf(FocusCarBus), ambience = levelOf(AmbienceBus, 400);
        SoundClient::queue<snd::SND_StopStreamVoice>(1);
        const f64 windAndLoad = levelOf(FocusCarBus);
        SoundClient::queue<snd::SND_StartStreamVoice>(1);
        const f64 engine = 10 * std::log10(std::pow(10, car / 10) - std::pow(10, windAndLoad / 10));
        EXPECT_GT(engine, ambience + 4);
        EXPECT_GT(engine, windAndLoad + 4);
        EXPECT_GT(ambience, -45);
    }
}

TEST_F(Hearing, TheCrowdNeverDropsOut) {
    const f64 usual = levelOf(AmbienceBus, 400);
    EXPECT_GT(race.Hear(1000).quietestLevel(0.1), usual - 6);
}

TEST_F(Hearing, AStartAtFullVolumeStaysBelowFullScale) {
    fillGrid();
    player.Drive(0, 18000, 1);
    g_AudioManager->setGroupVolume(effectsGroup, 1);
    const Recording start = race.Hear(100);
    EXPECT_GT(start.level(), -14);
    EXPECT_LT(start.peak(), 32767 / 32768.0f);
}

TEST_F(Hearing, APauseAndVolume0AreSilent) {
    race.AddRival({5, 0, 0}).Drive(150, 16000, 1);
    race.camera->mode = CM_ExteriorA;
    const f64 racing = race.Hear(200).last(1).level();
    g_AudioManager->setPaused(true);
    EXPECT_LT(race.Hear(110).last(0.2).level(), -60);
    g_AudioManager->setPaused(false);
    EXPECT_NEAR(race.Hear(50).level(), racing, 2);
    g_AudioManager->setGroupVolume(effectsGroup, 0);
    EXPECT_EQ(race.Hear(100).last(0.2).peak(), 0);
}

TEST_F(Hearing, ASteadyFrameOf20CarsSendsOneBufferAndAllocatesNothing) {
    fillGrid();
    race.Frames(10);
    const auto recordsSent = [] { return platform::testing::iopRecords(SoundClient::channel).size(); };
    const size_t records = recordsSent();
    ASSERT_LT(records, 1000u);
    const u64 game = Memory::GetAllocationCount(), host = platform::hostAllocations;
    race.Frames(10);
    EXPECT_EQ(Memory::GetAllocationCount(), game);
    EXPECT_EQ(platform::hostAllocations, host);
    EXPECT_EQ(recordsSent(), records + 10 * 2);  // a copy and a run
}

TEST(RacesInARow, LeaveNothingBehindAndSoundAfterAQuitFromThePause) {
    HeardCars::StartEngine();
    SoundClient::flush();
    const u32 objects = platform::testing::soundObjects();
    const int handles = VoiceHandleTable::usedCount();
    for (int round = 0; round < 20; round++) {
        HeardCars race({v4f()});
        race.AddPlayer();
        for (int i = 1; i < 20; i++)
            race.AddRival({});
        race.Frames(5);
        for (const int voice : {1, 4, 6}) {  // crowd, swoosh and engine
            const f64 place = platform::testing::voice(voice).place;
            race.Frames(1);
            EXPECT_NE(platform::testing::voice(voice).place, place) << round << ", voice " << voice;
        }
        g_AudioManager->setPaused(true);
    }
    SoundClient::flush();
    EXPECT_EQ(platform::testing::soundObjects(), objects);
    EXPECT_EQ(VoiceHandleTable::usedCount(), handles);
}

}  // namespace
}  // namespace corvanta
