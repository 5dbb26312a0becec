#pragma once

#include "modes/quick/arcade_mode.h"

namespace corvanta {

// The arcade race of one player, alone or as a round of a season. His game is over when his meter is empty,
// and his season when he isn't among the first eight.
class Arcade1P final : public ArcadeMode {
public:
    Arcade1P(ServerOptions& gameOptions, bool isSeason);  // changes the options to the arcade's
    explicit Arcade1P(Input& savedReplay);

    void Start() override;
    void End() override;
    bool ReplayEnabled() const override { return ArcadeMode::ReplayEnabled() && !season; }

    void OnResultsDone();  // what follows the results screen

private:
    void SetUp();
    bool IsStepping() const override {
        return State() == ModeState::Running || State() == ModeState::Finishing;
    }
    void AfterDrivers() override;
    void LapRule(CarLogic& car, f32 time) override;
    void OnFlag(CarLogic& car) override;

    void CloseRace();
    void ShowGameOver();
    void ShowResults() { ShowResultsTo(Player()); }
    bool IsMeterEmpty();
    bool PlayerQualified(size_t places);

    static const LiveCall<Arcade1P> showResultsCall, finishGameCall;

    const bool season = false;
};

}  // namespace corvanta
