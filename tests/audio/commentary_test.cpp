#include <gtest/gtest.h>

#include <functional>

#include "audio/audio_manager.h"
#include "audio/commentary/commentator.h"
#include "cars/car_model.h"
#include "database/driver.h"
#include "tests/support/sample_game.h"
#include "tests/support/sound_commands.h"
#include "tests/support/sound_recording.h"

namespace corvanta {
namespace {

using Events = std::vector<SpeechEvent>;

struct Commentary : testing::Test {
    using enum SpeechEvent;

    Commentary() {
        sample_game::Start();
        SentCommands();
    }

    static Events said() {
        Events events;
        for (const SentCommands::Words& words : SentCommands().all("SND_PlaySpeech"))
            events.push_back(SpeechEvent(words.at(1)));
        return events;
    }

    // The race stands still; the test writes its blocks and moves its clock.
    static CarLogicState& playersCar() {
        const SceneContext& scene = *SceneContext::current;
        return const_cast<CarLogicState&>(*scene.cars[size_t(scene.playerSlots[0])]->logic);
    }
    static void startRace() {
        race().startState = StartState::UnderWay;
        race().raceBegun = 1;
    }
    static TrackState& race() { return const_cast<TrackState&>(*Subscription<TrackState>()); }
    static void pass(f32 seconds) {
        constexpr f32 step = 0.1f;
        for (f32 passed = 0; passed < seconds - step / 2; passed += step) {
            const_cast<ServerBlock&>(*SceneContext::current->server).time += step;
            g_AudioManager->update();
            platform::testing::mixSeconds(step);
        }
    }
    static void moveTo(i32 position, f32 seconds = 3) {
        playersCar().runningPosition = position;
        pass(seconds);
    }
    static void finishAs(i32 position) {
        playersCar().raceState = RaceState::Finished;
        moveTo(position);
        playersCar().arcadeMeter = 0;  // the commentator has signed off
        pass(1);
    }
    static void setMeter(f32 level) {
        playersCar().arcadeMeter = level;
        pass(2);
    }
    static void lapIn(f32 seconds) {
        race().fastestLapTime = playersCar().lastLap.lap = seconds;
        pass(2);
    }
    static void beginLastLap() {
        playersCar().laps = race().lapTotal - 1;
        pass(3);
    }
};

TEST_F(Commentary, TellsWhatHappensToThePlayer) {
    const struct {
        const char* name;
        std::function<void()> happen;  // 11 s into the race, in ninth place
        Events events;
    } cases[] = {
        {"a good start", [] { moveTo(5); }, {GoodStart}},
        {"a poor start", [] { moveTo(19); }, {PoorStart}},
        {"places",
         [] { pass(5), moveTo(12, 11), moveTo(9, 11), moveTo(2); },
         {PlaceLost, PlaceWon, PlaceWonInFront}},
        {"a place that is won back at once", [] { pass(5), moveTo(9, 0.5f), moveTo(8); }, {}},
        {"a second change too soon", [] { pass(5), moveTo(9), moveTo(10, 9); }, {PlaceLost}},
        {"fastest laps", [] { lapIn(90), lapIn(89), lapIn(89); }, {FastestLap}},
        {"the last lap", [] { beginLastLap(), beginLastLap(); }, {LastLapAhead}},
        {"a win", [] { finishAs(0); }, {Won}},
        {"second", [] { finishAs(1); }, {FinishedSecond}},
        {"third", [] { finishAs(2); }, {FinishedThird}},
        {"tenth", [] { finishAs(9); }, {}},
        {"eleventh", [] { finishAs(10); }, {FinishedBehind}},
        {"the meter",
         [] { setMeter(90), setMeter(84), pass(9), setMeter(20), setMeter(0), finishAs(0); },
         {MeterLow, MeterNearlyEmpty, MeterEmpty}},
    };
    for (const auto& each : cases) {
        sample_game::Create(GameKind::Arcade1P);
        pass(3);
        startRace();
        pass(8);
        ASSERT_EQ(said(), (Events{Introduction, Start})) << each.name;
        each.happen();
        EXPECT_EQ(said(), each.events) << each.name;
    }
}

TEST_F(Commentary, APhraseWaitsForTheLastAndAPauseHoldsIt) {
    sample_game::Create(GameKind::Custom1P);
    pass(6);
    startRace();
    pass(0.1f);
    said();
    g_AudioManager->setPaused(true);
    beginLastLap();
    EXPECT_EQ(said(), Events{});
    g_AudioManager->setPaused(false);
    pass(1);
    EXPECT_EQ(said(), Events{});
    pass(3);
    EXPECT_EQ(said(), Events{LastLapAhead});
}

TEST_F(Commentary, TheRaceIsQuieterWhileTheCommentatorSpeaks) {
    const auto crowdAfter = [](f32 seconds) {  // -1 where it stays
        SentCommands();
        pass(seconds);
        return SentCommands().value("SND_SetBusVolume", AmbienceBus);
    };
    for (const int volume : {1, 0}) {
        SCOPED_TRACE(volume);
        sample_game::Script("game.volumecommentrytv(" + std::to_string(volume) + ")");
        sample_game::Create(GameKind::Custom1P);
        pass(15);
        startRace();
        EXPECT_EQ(crowdAfter(0.8f), volume ? 4915 : -1);
        EXPECT_EQ(crowdAfter(10), volume ? 8192 : -1);
    }
}

TEST_F(Commentary, TheWelcomeEndsBeforeAnArcadeRaceStarts) {
    sample_game::Create(GameKind::Arcade1P);
    for (int frame = 0; frame < 500 && race().startState != StartState::UnderWay; frame++)
        sample_game::Frames(1);
    EXPECT_EQ(said(), (Events{Introduction, Start}));
}

TEST_F(Commentary, PracticeIsIntroducedButHasNoStart) {
    sample_game::Create(GameKind::Custom1P);
    race().startState = StartState::UnderWay;
    pass(10);
    EXPECT_EQ(said(), Events{Introduction});
}

TEST_F(Commentary, ARaceThatWasQuitHasNoCommentaryBehindItsResults) {
    Server& mode = sample_game::Create(GameKind::Arcade1P);
    sample_game::Frames(1000);
    said();
    mode.Pause();
    mode.HandleEvent(ModeEvent::Quit);
    pass(20);
    EXPECT_EQ(said(), Events{});
}

TEST_F(Commentary, AFinishIsToldEvenIfTheResultsCameInBetween) {
    sample_game::Create(GameKind::Custom1P);
    startRace();
    pass(20);
    beginLastLap();
    said();
    playersCar().raceState = RaceState::Finished;
    moveTo(0, 0.1f);
    race().startState = StartState::ResultsShown;
    pass(5);
    EXPECT_EQ(said(), Events{Won});
}

TEST_F(Commentary, TheLastLapOfARaceThatBeganInTheGarageIsTold) {
    sample_game::Create(GameKind::Custom1P);
    playersCar().laps = 9;  // of a practice
    pass(10);
    g_AudioManager->resetCommentary();
    playersCar().laps = -1;
    startRace();
    pass(5);
    said();
    beginLastLap();
    g_AudioManager->resetCommentary();
    pass(5);
    EXPECT_EQ(said(), Events{LastLapAhead});
}

TEST_F(Commentary, ACareersPlayerIsNotCalledByTheNameOfTheDriverBeforeHim) {
    sample_game::Create(GameKind::Custom1P);
    const SceneContext& scene = *SceneContext::current;
    Driver& driver = const_cast<Driver&>(*scene.cars[size_t(scene.playerSlots[0])]->driver);
    driver.soundid = 6;
    const std::pair<const char*, i32> cases[] = {{"wyre", 16}, {"Reedham", 20}, {"Smith", 21 + 8}};
    for (const auto& [surname, number] : cases) {
        driver.name = number == 16 ? "wyre" : playerRefName;
        driver.surname = surname;
        g_AudioManager->resetCommentary();
        startRace();
        SentCommands();
        pass(1);
        beginLastLap();
        EXPECT_EQ(SentCommands().all("SND_PlaySpeech").back().at(2), number) << surname;
        playersCar().laps = 0;
    }
}

TEST_F(Commentary, ARestartedRaceIsIntroducedAgain) {
    Server& mode = sample_game::Create(GameKind::Custom1P);
    for (int round = 0; round < 2; ++round) {
        sample_game::Frames(450);
        EXPECT_EQ(said(), (Events{Introduction, Start})) << round;
        mode.Pause();
        mode.HandleEvent(ModeEvent::Restart);
        mode.Resume();
        SceneContext::current->NotifyLayers();
    }
}

}  // namespace
}  // namespace corvanta
