#pragma once

#include "modes/race_results.h"
#include "modes/server.h"

namespace corvanta {

// What all modes with players at this machine share: the players, the order of a step, the end of a race,
// restart, instant and saved replays, and the pause menu. A mode's constructor must stop once IsReady() is
// false.
class LocalMode : public Server {
public:
    void Update() override;
    void Restart() override;  // the players view and drive their own cars again

    bool OptionEnabled(ModeEvent event) const final;
    void HandleEvent(ModeEvent event) override;

    void ShowReplay() override;  // does nothing without a recorded frame
    void LeaveReplay() override;
    bool SaveReplay(Output& stream) override;
    bool LoadReplay(Input& stream) override;

    PlayerDriver& Player() const { return *drivers[0]; }  // the first, or the only one
    CarLogic& PlayersCar() const { return *Player().ControlledCar(); }
    const RaceResults& Results() const { return results; }
    i32 LapsOfDistance() const;  // the options' share of the track's full race; at least 1

protected:
    using Server::Server;

    // Set-up. KeepPlayers keeps at most `count` players and gives the other cars to the AI. HasPlayers
    // refuses the mode unless `count` players have a car each; it is false if the mode isn't ready.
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
    void CreateRecorder();                 // and the restart snapshot; once all cars and players exist
    void ShowSavedReplay(Input& saved);    // last in a constructor from a saved replay
    static constexpr f32 sprintFuel = 30;  // litres, for a race without stops
    static constexpr f32 shortestWithStops = 0.5f;  // of the full distance

    // The start. A restart goes back to the moment of MarkStart.
    static constexpr f32 startFadeTime = 1;  // s
    void GiveControlToPlayers();
    void MarkStart();      // and starts the recorder
    void RestoreStart();   // and clears results, podium and screens
    void UseOtherDraws();  // so that the race takes another course

    // The pause menu of the live game. In a replay it is the same in all modes, except for saving the replay.
    virtual bool Offers(ModeEvent event) const;
    virtual bool OffersToSaveReplay() const { return true; }

    // A step: StepRace, AfterPhysics, the drivers, AfterDrivers, StepRule, the recorder. AfterPhysics and
    // AfterDrivers are hooks: they come before the rule, and not in replays.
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
    virtual void OnFlag(CarLogic&) {}                             // a hook: the car is in the results by now
    void DeclareRaceOver();
    bool IsRaceOver() const { return world->state.phase == RacePhase::Over; }
    int CarsRunning() const;
    void CompleteResults();                    // once
    static constexpr f32 resultsDelay = 3;     // s from a lone player's flag to his results
    void ShowResultsTo(PlayerDriver& player);  // the AI takes his car, and the recording ends
    CarLogic* Leader() const { return world->GetCar(world->state.leaderCar); }
    static constexpr i32 podiumPlaces = 3;
    void ShowPodiumOrFinish();

    // A word that each mode can use as it likes in a saved replay.
    virtual u32 ReplayWord() const { return options.framerate; }
    virtual void TakeReplayWord(u32) {}

    // All components, as a saved game holds them. If the saved race can't be read, the running one stays as
    // it is.
    static bool SaveRace(Output& stream);
    bool LoadRace(Input& stream);

    RaceResults results{"results"};
    bool earnedPodium = false;
    bool loadedReplay = false;  // there is no live race to go back to
};

}  // namespace corvanta
