// The sound of the whole game. Recordings are left in the build's folder "results".

#include <gtest/gtest.h>

#include <filesystem>

#include "audio/audio_manager.h"
#include "audio/engine/engine_sound_model.h"
#include "cars/car_model.h"
#include "modes/weekend/race_weekend.h"
#include "sample/gen/sound/speech.h"
#include "session/race_session.h"
#include "sound/voice_handle_table.h"
#include "tests/support/paths.h"
#include "tests/support/sample_game.h"
#include "tests/support/sound_commands.h"
#include "tests/support/sound_recording.h"
#include "view/scene_context.h"

namespace corvanta {
namespace {

class HeardGame : public ::testing::Test {
protected:
    static constexpr f64 frameSeconds = 0.02;

    HeardGame() { sample_game::Start(); }

    static const CarModel& driveAlone(GameKind kind) {
        EXPECT_EQ(sample_game::Script("game.entrantcount(1) local driver, team = game.grid(1) "
                                      "game.playerdriver(driver) game.playerteam(team)"),
                  "");
        sample_game::Create(kind);
        sample_game::Frames(1);
        return *SceneContext::current->cars.at(0);
    }
    static Recording hear(int frames) {
        platform::testing::soundHeard();
        sample_game::Frames(frames);
        return platform::testing::soundHeard();
    }
};

TEST_F(HeardGame, TheNoteFollowsTheEngineSpeed) {
    constexpr int lateFrames = 5, shiftFrames = 12;
    const CarModel& car = driveAlone(GameKind::Arcade1P);
    std::vector<EngineInput> states;
    Recording heard;
    for (int frame = 0; frame < 700; frame++) {
        if (frame == 80 || frame == 580) {
            sample_game::Act(frame == 80 ? "pad0 press cross" : "pad0 release cross");
            sample_game::Act(frame == 80 ? "pad0 release square" : "pad0 press square");
        }
        heard += hear(1);
        states.push_back(EngineInput::of(*car.dynamics));
    }
    ASSERT_GE(std::ranges::max(states, {}, &EngineInput::gear).gear, 5);

    int measured = 0;
    for (size_t frame = 30; frame + 2 < states.size(); frame++) {
        const auto around = std::span(states).subspan(frame - shiftFrames, shiftFrames + 2);
        if (!std::ranges::all_of(around,
                                 [&](const EngineInput& state) { return state.gear == states[frame].gear; }))
            continue;
        const auto [lowest, highest] =
            std::ranges::minmax(around.last(lateFrames + 2), {}, &EngineInput::rpm);
        const f64 low = lowest.rpm / 12, high = highest.rpm / 12, time = f64(frame) * frameSeconds;
        const f64 note = heard.part(time - 0.02, time + 0.04).strongestLine(0.8 * low, 1.2 * high);
        EXPECT_TRUE(note > 0.96 * low && note < 1.04 * high)
            << note << " Hz at " << time << " s, not " << low << " to " << high;
        measured++;
    }
    EXPECT_GT(measured, 450);
}

TEST_F(HeardGame, ACarThatGoesStraightOnMeetsGravelAndWall) {
    for (const std::string climate : {"sunny", "heavyrain"}) {
        SCOPED_TRACE(climate);
        sample_game::Script("game.climate(game." + climate + ")");
        SentCommands();
        driveAlone(GameKind::Custom1P);
        sample_game::Act("pad0 press cross");
        hear(1200).writeWav(resultPath("straight_on_" + climate + ".wav"));

        const std::vector<SentCommands::Words> chosen = SentCommands().all("SND_SetVoiceSound");
        for (const SoundEffect effect : {SE_Stones, SE_Crash}) {
            const i32 id = g_AudioManager->getSound(effect)->id;
            EXPECT_TRUE(std::ranges::any_of(chosen, [id](const auto& words) { return words[1] == id; }))
                << effect;
        }
        sample_game::Script("j4exec.ShutDownGame()");
    }
}

TEST_F(HeardGame, AStartOf20CarsPausesAndLeavesNothingBehind) {
    SoundClient::flush();
    const u32 objects = platform::testing::soundObjects();
    const int handles = VoiceHandleTable::usedCount();
    // The race would get quieter for the commentator.
    ASSERT_EQ(sample_game::Script("game.volumesfx(1) game.volumecommentrytv(0)"), "");
    sample_game::Create(GameKind::Custom1P);
    sample_game::Act("pad0 press cross");
    const Recording start = hear(600);
    start.writeWav(resultPath("start.wav"));
    EXPECT_EQ(VoiceHandleTable::usedCount(), 153 + 1);  // and the commentator
    EXPECT_GT(start.last(8).quietestLevel(0.2), -20);
    EXPECT_LT(start.peak(), 32767 / 32768.0f);

    sample_game::Tap("start");
    ASSERT_TRUE(SceneContext::current->paused);
    EXPECT_LT(hear(110).last(0.2).level(), -60);
    Server::current->Resume();
    EXPECT_GT(hear(25).level(), -20);

    sample_game::Script("game.volumesfx(0)");
    EXPECT_EQ(hear(100).last(0.2).peak(), 0);
    sample_game::Script("j4exec.ShutDownGame()");
    SoundClient::flush();
    EXPECT_EQ(platform::testing::soundObjects(), objects);
    EXPECT_EQ(VoiceHandleTable::usedCount(), handles);
}

TEST_F(HeardGame, AWeekendsRaceIsCalledWhenItsLightsGoOut) {
    sample_game::Create(GameKind::RaceWeekend);
    RaceWeekend& weekend = dynamic_cast<RaceWeekend&>(*Server::current);
    weekend.Post(WeekendCommand(i32(WeekendCommand::FirstSession) + i32(Session::Race)));
    const auto startIsCalled = [] {
        return std::ranges::any_of(SentCommands().all("SND_PlaySpeech"), [](const auto& words) {
            return SpeechEvent(words.at(1)) == SpeechEvent::Start;
        });
    };
    SentCommands();
    for (int frames = 0; !startIsCalled(); frames++) {
        ASSERT_LT(frames, 1000);
        hear(1);
    }
    EXPECT_EQ(weekend.World().state.lightPhase, TrackState::lightsOut);
    EXPECT_NEAR(GameClock::Time(), weekend.World().raceStartTime, 0.1);
}

TEST_F(HeardGame, TheCrowdFillsTheGridAndThePodium) {
    sample_game::Script("game.volumecommentrytv(0)");
    sample_game::Create(GameKind::Spectator);
    EXPECT_GT(hear(300).last(1).level(), -37);
    RaceSession::current->StartPodium();
    EXPECT_GT(hear(500).last(2).level(), -48);
}

// The test's output lists what the commentator says, with its time.
TEST_F(HeardGame, TheCommentatorTellsARaceFromStartToFlag) {
    std::filesystem::current_path(sourcePath("sample"));
    const samplegen::PhraseBook book(samplegen::Tongue::English);
    ASSERT_EQ(sample_game::Script("game.lapcount(2)"), "");
    sample_game::Create(GameKind::Custom1P);
    Server::current->DriverAt(0)->HandCarToAI();
    const SceneContext& scene = *SceneContext::current;
    const CarLogicState& player = *scene.cars.at(size_t(scene.playerSlots[0]))->logic;
    std::vector<SpeechEvent> told;
    SentCommands();
    for (int frame = 0, framesLeft = 300; framesLeft > 0; frame++, framesLeft -= player.HasFinished()) {
        hear(1);
        for (const SentCommands::Words& words : SentCommands().all("SND_PlaySpeech")) {
            const SpeechMessage said{
                SpeechEvent(words.at(1)), words[2], words[3], words[4], words[5], words[6]};
            std::printf("%5.1f s  %s\n", frame * frameSeconds, book.textOf(said).c_str());
            told.push_back(said.event);
            EXPECT_TRUE(said.position == -1 || said.position == player.runningPosition);
        }
    }
    const auto timesTold = [&](SpeechEvent event) { return std::ranges::count(told, event); };
    EXPECT_EQ(told.at(0), SpeechEvent::Introduction);
    EXPECT_EQ(told.at(1), SpeechEvent::Start);
    EXPECT_EQ(timesTold(SpeechEvent::LastLapAhead) + timesTold(SpeechEvent::LastLapBehind), 1);
}

}  // namespace
}  // namespace corvanta
