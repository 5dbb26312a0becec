#pragma once

#include "modes/quick/custom_mode.h"

namespace corvanta {

// The custom race of two players on a split screen. It ends when both are home or out, with the results on
// the first player's half, and a podium if the first one home was among the first three.
class Custom2P final : public CustomMode {
public:
    explicit Custom2P(ServerOptions& gameOptions);  // changes the options to what a custom race allows
    explicit Custom2P(Input& savedReplay);

    void Start() override;
    bool HasReplay() const override;

private:
    using CallForEach = LiveCall<Custom2P>[2];  // by player

    void SetUp();
    void OnFlag(CarLogic& car) override;
    void OnCarRetired(CarLogic& car) override { ScheduleNotice(car, showRetiredCalls); }
    void OnCarDisqualified(CarLogic& car) override { ScheduleNotice(car, showDisqualifiedCalls); }
    void ScheduleNotice(const CarLogic& car, const CallForEach& calls);
    void ShowNotice(PlayerDriver& player, StringRef stateName);
    template <int player>
    void ShowRetired() {
        ShowNotice(*drivers[player], "retire");
    }
    template <int player>
    void ShowDisqualified() {
        ShowNotice(*drivers[player], "disqual");
    }
    bool IsOthersRaceOver(const PlayerDriver& player) const;
    void EndRace(f32 untilResults);
    void ShowResults();
    void OnResultsDone() { ShowPodiumOrFinish(); }

    static const LiveCall<Custom2P> showResultsCall;
    static const CallForEach showRetiredCalls, showDisqualifiedCalls;
};

}  // namespace corvanta
