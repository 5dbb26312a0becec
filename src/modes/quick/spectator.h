#pragma once

#include "modes/local_mode.h"
#include "modes/qualifying_table.h"

namespace corvanta {

// A race of AI cars that the player watches. The demo is short, can't be paused and ends at any button.
class Spectator final : public LocalMode {
public:
    Spectator(ServerOptions& gameOptions, bool isDemo);  // changes the options to the full rules
    explicit Spectator(Input& savedReplay);

    void Start() override;
    void Restart() override;  // with new random draws
    void LeaveReplay() override;

private:
    void SetUp();
    void SetUpRace();
    void FillQualifyingTable();
    void StartRace();
    void AfterDrivers() override;
    void LapRule(CarLogic& car, f32 time) override { TakeFlag(car, time, LastCarRunning::TakesFlag); }
    void OnFlag(CarLogic& car) override;
    void Classify();
    void OnRaceOver();

    StringRef ViewStateName() const { return demo ? "Demo" : "Spectator"; }

    static const LiveCall<Spectator> raceOverCall;

    const bool demo = false;
    Published<QualifyingTable> qualifying{StringRef("qualresultsB").hash()};  // made up, to fit the grid
};

}  // namespace corvanta
