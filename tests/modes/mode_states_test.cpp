#include "modes/mode_states.h"

#include <gtest/gtest.h>

#include "race/player/screen_states.h"
#include "tests/support/published.h"
#include "tests/support/test_race_mode.h"

namespace corvanta {
namespace {

class ModeStates : public testing::Test {
protected:
    ModeStates() { race.Start(); }

    template <class State, class... Arguments>
    void Add(StringRef name, Arguments... arguments) {
        machine.AddState(std::make_unique<State>(name, race.Player(), arguments...));
    }
    void Answer(StringRef name, i32 argument) { MessageQueue::Sender("").Post(name.hash(), argument); }
    void Press(u32 buttons) {
        input.buttons = buttons;
        race.Update();
        input.buttons = 0;
        race.Update();
    }
    bool CanPause() {
        Press(CarControlBlock::Pause);
        const bool paused = race.State() == ModeState::Paused;
        race.Resume();
        race.Update();
        return paused;
    }
    static bool Shows(StringRef name) {
        return published<OverlayState>("player0.overlay").key == name.hash();
    }
    static i32 Animation() { return published<AnimationBlock>("Animation").number; }

    TestRaceMode race{{.cars = 4, .playerCar = 1}};
    OverlayStateMachine& machine = race.Player().states;
    Published<CarControlBlock> input{StringRef("car01.playerinput").hash()};
    int calls = 0;
};

TEST_F(ModeStates, TellTheModeOfAnAnswerOrAPopButNotOfAnAbort) {
    Add<ModeCallbackState>("results", [&] { ++calls; });
    machine.PushState("RESULTS");
    Answer("results", 0);
    race.Run(2);
    EXPECT_TRUE(Shows("results"));
    Answer("results", 7);
    Answer("results", 7);
    race.Run(3);
    EXPECT_TRUE(Shows(""));
    EXPECT_EQ(calls, 1);

    machine.PushState("results");
    race.Run(1);
    EXPECT_TRUE(Shows("results")) << "the old answer is gone";
    machine.PushState("results");
    machine.PopAllStates();
    EXPECT_EQ(calls, 1);
    machine.PushState("results");
    machine.PopState();
    EXPECT_EQ(calls, 2);
}

TEST_F(ModeStates, SurviveACallbackThatPopsAllAndPushesAnother) {
    Add<BlockingState>("below");
    Add<TimedState>("notice", 1.0f);
    Add<AnimationState>("podium", AnimationBlock::Podium, [&] {
        machine.PopAllStates();
        machine.PushState("notice");
    });
    for (const char* name : {"below", "Replay", "podium", "below", "unknown"})
        machine.PushState(name);
    EXPECT_TRUE(Shows("podium"));
    EXPECT_EQ(Animation(), 2);
    EXPECT_FALSE(CanPause());

    Answer("podium", 1);
    race.Run(1);
    EXPECT_TRUE(Shows("notice"));
    EXPECT_EQ(Animation(), 0);
    EXPECT_EQ(race.Player().GetControlMode(), ControlMode::Driving);
    EXPECT_TRUE(CanPause()) << "no handler is left";
    race.Run(50);
    EXPECT_TRUE(Shows(""));
}

TEST_F(ModeStates, ThatFinishedGoWithTheOneThatTheyPushed) {
    Add<WaitState>("points");
    Add<ModeCallbackState>("results", [&] { machine.PushState(++calls == 1 ? "results" : "points"); });
    machine.PushState("results");
    for (const char* shown : {"results", "points"}) {
        Answer("results", 1);
        race.Run(1);
        EXPECT_TRUE(Shows(shown));
    }
    machine.PopState();
    EXPECT_TRUE(Shows(""));
    EXPECT_EQ(calls, 2);
}

TEST_F(ModeStates, ShowTheirTimeAndTheFade) {
    Add<TimedState>("notice", 4.0f);
    machine.PushState("notice");
    machine.StartFade(1);
    race.Run(25);
    EXPECT_NEAR(published<OverlayState>("player0.overlay").fade, 0.5f, 1e-4f);
    race.Run(175);
    EXPECT_EQ(published<OverlayState>("player0.overlay").time, 4);
    EXPECT_EQ(published<OverlayState>("player0.overlay").fade, 0);
    race.Run(1);
    EXPECT_TRUE(Shows(""));
}

TEST_F(ModeStates, OfTwoCeremoniesPublishTheLaterOne) {
    Add<AnimationState>("walk", AnimationBlock::GridWalk, nullptr);
    Add<AnimationState>("podium", AnimationBlock::Podium, nullptr);
    machine.PushState("walk");
    machine.PopAllStates();
    EXPECT_EQ(Animation(), 1);
    machine.PushState("podium");
    EXPECT_EQ(Animation(), 2);
    machine.PopState();
    EXPECT_EQ(Animation(), 0);
}

TEST_F(ModeStates, AreNoMoreThanTheListHolds) {
    for (int i = 0; i < OverlayList::maxStates; ++i)
        Add<WaitState>(dec(i));
    const auto list = published<OverlayList>("player0.overlaylist");
    EXPECT_EQ(list.count, 48);
    EXPECT_EQ(list.keys[0], StringRef("Replay").hash());
    machine.PushState("47");
    EXPECT_TRUE(Shows(""));
}

TEST_F(ModeStates, LetTheViewerOfAReplayChooseACar) {
    const PlayerRecord& record = race.Player().record;
    machine.PushState("Replay");
    EXPECT_EQ(record.controlMode, ControlMode::Watching);
    for (const i32 number : {3, 5, -1}) {
        Answer("Replay", ReplayViewState::selectCar);
        Answer("Replay", number);
        race.Run(1);
        EXPECT_EQ(record.viewedCar, 3);
    }

    race.Car(3).SetSolid(false);
    const struct {
        u32 button;
        i32 viewed;
    } presses[] = {{CarControlBlock::ViewAhead, 2},    {CarControlBlock::ViewAhead, 1},
                   {CarControlBlock::ViewAhead, 3},    {CarControlBlock::ViewBehind, 1},
                   {CarControlBlock::ViewPrevious, 2}, {CarControlBlock::ViewNext, 1}};
    for (const auto& [button, viewed] : presses) {
        Press(button);
        EXPECT_EQ(record.viewedCar, viewed) << button;
    }
    EXPECT_TRUE(CanPause());
}

TEST_F(ModeStates, SendACarOutOfItsGarageAndServeIt) {
    machine.AddState(std::make_unique<SyncStateA>(race.Player()));
    machine.AddState(std::make_unique<PitMenuState>(race.Player()));
    race.Car(1).ReturnToGarage();
    machine.PushState("LeavingGarage");
    EXPECT_EQ(race.Car(1).PitPhase(), RaceState::LeavingPits);

    machine.PushState("pitMenu");
    EXPECT_EQ(published<ServerPitAnimState>("ServerPitAnimState").carNumber, 2);
    machine.PopAllStates();
    EXPECT_EQ(published<ServerPitAnimState>("ServerPitAnimState").carNumber, 0);
}

}  // namespace
}  // namespace corvanta
