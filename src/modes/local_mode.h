#pragma once

#include "modes/race_results.h"
#include "modes/server.h"

namespace corvanta {

// What the modes with players at this machine share: these players, the order of a step, the end of a race,
// restart, instant and saved replays, and the pause menu. A mode's constructor goes on only while IsReady().
class LocalMode : public Server {
public:
    void Update() override;
    void Restart() override;  // the players view and drive their own cars again

    bool OptionEnabled(ModeEvent event) const final;
    void HandleEvent(ModeEvent event) override;

    void ShowReplay() override;  // nothing without a recorded frame
    void LeaveReplay() override;
    bool SaveReplay(Output& stream) override;
    bool LoadReplay(Input& stream) override;

    PlayerDriver& Player() const { return *drivers[0]; }  // the first, or the only one
    CarLogic& PlayersCar() const { return *Player().ControlledCar(); }
    const RaceResults& Results() const { return results; }
    i32 LapsOfDistance() const;  // the options' share of the track's full race; at least 1

protected:
    using Server::Server;

    // Set-up. KeepPlayers gives the others' cars to the AI. HasPlayers refuses the mode unless each has a car
    // of his own, and is false unless it is ready.
    static ServerOptions& KeepPlayers(ServerOptions& gameOptions, int count);
    bool HasPlayers(int count);
    PlayerDriver& AddPlayer(CarLogic& car, bool arcadeHandling = false);  // "player0", then "player1"
    CarLogic& CarOfPlayer(int index) const { return *world->cars[options.playerControlled[index]]; }
    template <class State, class... Arguments>
    static void AddState(PlayerDriver& player, StringRef stateName, Arguments&&... arguments) {
        player.states.AddState(
            std::make_unique<State>(stateName, player, std::forward<Arguments>(arguments)...));
    }
    PlayerDriver& OtherPlayer(const PlayerDriver& player) const {
        return *drivers[1 - DriverIndexOf(&player)];
    }
    static constexpr u32 replayFrames = 960;
    void CreateRecorder();                 // and the restart snapshot; when all cars and players are there
    void ShowSavedReplay(Input& saved);    // the last act of a constructor from a saved replay
    static constexpr f32 sprintFuel = 30;  // litres, for a race without stops
    static constexpr f32 shortestWithStops = 0.5f;  // of the full distance

    // The start. The race begins again, at a restart, from where MarkStart has found it.
    static constexpr f32 startFadeTime = 1;  // s
    void GiveControlToPlayers();
    void MarkStart();      // and the recorder begins
    void RestoreStart();   // without results, podium and screens
    void UseOtherDraws();  // or the race would go the same way again

    // The pause menu of the living game. That of a replay is the same in all modes, but for saving it.
    virtual bool Offers(ModeEvent event) const;
    virtual bool OffersToSaveReplay() const { return true; }

    // A step: StepRace, AfterPhysics, the drivers, AfterDrivers, StepRule, the recorder. Of the mode's own
    // three, a replay has only the rule.
    virtual bool IsStepping() const { return State() == ModeState::Running; }
    virtual void AfterPhysics() {}
    virtual void AfterDrivers() {}
    virtual void StepRule() {}

    // In the pits the AI drives a player's car, and nothing is recorded.
    void OnPitStopBegin(CarLogic& car) override;
    void OnPitStopEnd(CarLogic& car) override;

    // The end. Once the leader has driven the distance, each car takes the flag as it completes its lap.
    enum class LastCarRunning { DrivesOn, TakesFlag };
    void TakeFlag(CarLogic& car, f32 time, LastCarRunning rule);  // a LapRule
    virtual void OnFlag(CarLogic&) {}                             // a hook: the car is in the results now
    void DeclareRaceOver();
    bool IsRaceOver() const { return world->state.phase == RacePhase::Over; }
    int CarsRunning() const;
    void CompleteResults();                    // once
    static constexpr f32 resultsDelay = 3;     // s from a lone player's flag to his results
    void ShowResultsTo(PlayerDriver& player);  // the AI takes his car, and the recording ends
    CarLogic* Leader() const { return world->GetCar(world->state.leaderCar); }
    static constexpr i32 podiumPlaces = 3;
    void ShowPodiumOrFinish();

    // The word of its own that a mode keeps in a saved replay.
    virtual u32 ReplayWord() const { return options.framerate; }
    virtual void TakeReplayWord(u32) {}

    // All components, as a saved game holds them. A race that can't be read stays as it was.
    static bool SaveRace(Output& stream);
    bool LoadRace(Input& stream);

    RaceResults results{"results"};
    bool earnedPodium = false;
    bool loadedReplay = false;  // there is no live race to go back to
};

}  // namespace corvanta
