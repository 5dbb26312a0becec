#pragma once

#include <array>

#include "modes/hotseat/hotseat_table.h"
#include "modes/local_mode.h"

namespace corvanta {

// Up to four players, each with his own car, take turns at one controller; the AI drives the cars of players
// who are waiting. Each qualifies with one flying lap. They race from the back of the grid, and change after
// every stint.
//
// The race world keeps whose turn it is, so that restarts and replays have it too. The players are numbered
// in the order of their grid slots.
class Hotseat final : public LocalMode {
public:
    struct Parameters {
        u32 qualifyingRounds = 1;
        f32 stint = 0;  // s; less if needed for every player to have a turn before the race is over
    };

    Hotseat(ServerOptions& gameOptions, Parameters parameters);  // changes the options to the hot seat's
    explicit Hotseat(Input& savedReplay);

    // hotseat.cpp: the mode as a whole, and the qualifying.
    void Start() override;
    void Update() override;
    void Restart() override;
    void HandleEvent(ModeEvent event) override;
    void LeaveReplay() override;
    bool SaveGame(Output& stream) override { return SaveRace(stream); }
    bool LoadGame(Input& stream) override;
    bool LoadReplay(Input& stream) override;

    std::span<CarLogic* const> PlayerCars() const { return {playerCars.data(), playerCount}; }
    int FindPlayer(const CarLogic& car) const;  // -1 for an AI car
    CarLogic& CurrentCar() const { return *playerCars[world->hotseat.turnPlayer % playerCount]; }
    bool IsQualifying() const { return world->sessionKind != SessionKind::Race; }

private:
    static constexpr f32 changeDuration = 10;  // s: half of it to give up the car, half to get ready

    Hotseat(ServerOptions& gameOptions, Parameters parameters, size_t players);
    bool FindPlayerCars(size_t players);
    void SetUp();
    void SetUpQualifying(Parameters parameters);
    f32 FairStint() const;
    void PlacePlayersLast(std::span<CarLogic* const> order);
    void NumberPlayersByGrid();
    void FollowTurn();
    void AdvancePlayer();
    void SkipTurn();

    bool Offers(ModeEvent event) const override;
    void LapRule(CarLogic& car, f32 time) override;
    void OnLapCompleted(CarLogic& car) override;
    void PitStopRule(CarLogic& car) override;  // there is no service: the car is put back on the track
    void OnPitStopBegin(CarLogic& car) override;
    void OnPitStopEnd(CarLogic&) override {}
    void OnCarRetired(CarLogic& car) override { ShowNotice(car, "retire"); }
    void OnCarDisqualified(CarLogic& car) override { ShowNotice(car, "disqual"); }
    void ShowNotice(const CarLogic& car, StringRef stateName);

    void StartQualifyingRun();
    void CompleteQualifyingLap();
    void EndQualifyingTurn();
    bool IsQualifyingOver() const { return i32(world->hotseat.turnCount) >= world->state.lapTotal; }
    void FillTable(bool withTimes);
    void ShowQualifyingResults();
    void SkipToRace();

    // hotseat_race.cpp
    void SetUpRace();
    void BeginRace();
    bool IsChangeDue() const;
    void AfterDrivers() override;
    void StepRule() override;
    void CallOffChange();
    void ReleaseOutgoingPlayer();
    void PassToNextPlayer();
    void HandOverControl();
    bool CanSkipTurn() const;
    void SkipRaceTurn();
    void PassTurnOn();
    int PlayersRacing() const;
    bool HasSuccessor() const;  // another player who is still racing
    void OnFlag(CarLogic& car) override;
    void OnRaceOver();
    void AfterRaceResults() { ShowPodiumOrFinish(); }

    static const LiveCall<Hotseat> endQualifyingTurnCall, raceOverCall;
    static const BoundCallback<Hotseat> passToNextPlayerCall, handOverControlCall, releaseOutgoingPlayerCall;

    std::array<CarLogic*, ServerOptions::maxPlayers> playerCars{};
    size_t playerCount = 0;
    ReplayChannel* channel = nullptr;  // of the car whose turn it is
    Published<HotseatQualifyingTable> table;
    Published<ModeFlags> flags;
};

}  // namespace corvanta
