#pragma once

#include "modes/quick/arcade_mode.h"

namespace corvanta {

// The arcade race of two players on a split screen. The first of them to take the flag ends the race. A
// player whose meter is empty waits for the other, or in a duel has lost.
class Arcade2P final : public ArcadeMode {
public:
    Arcade2P(ServerOptions& gameOptions, bool isDuel);  // changes the options to the arcade's
    explicit Arcade2P(Input& savedReplay);

    void Start() override;
    bool HasReplay() const override;

    bool IsDuel() const { return duel; }

private:
    void SetUp();
    bool OffersToSaveReplay() const override { return false; }
    void AfterDrivers() override { CheckMeters(); }
    void OnFlag(CarLogic& car) override;
    u32 ReplayWord() const override { return duel; }
    void TakeReplayWord(u32 word) override { duel = word != 0; }

    void CheckMeters();
    bool IsMeterEmpty(const PlayerDriver& player) const;
    void TakeOutOfRace(PlayerDriver& player);
    void ShowResults();

    static const LiveCall<Arcade2P> showResultsCall, finishGameCall;

    bool duel = false;
    PlayerDriver* firstHome = nullptr;
};

}  // namespace corvanta
