#pragma once

#include "modes/weekend/career_ratings.h"
#include "modes/weekend/weekend_session.h"

namespace corvanta {

// The race of a weekend, its notices and results, and what the standings learn of it.
class GrandPrix final : public WeekendSession {
public:
    using WeekendSession::WeekendSession;

    void AddCallbackKinds();

    u32 PlayersFailures() const override;
    void SetUp() override;
    void Begin() override;
    void BeginAgain() override;
    void Update() override;
    void Skip() override;  // to the weekend's end
    bool Offers(ModeEvent event) const override;
    void FetchPlayer() override {}

    void OnLap(CarLogic& car, f32 time) override;
    void OnPitStopBegin(CarLogic& car) override;
    void OnCarInGarage(CarLogic&) override {}
    void OnCarOut(CarLogic& car) override;

    void Abandon();  // the player is disqualified, and the results are made up

private:
    void Complete() override;  // once

    void ShowNotice(StringRef stateName);
    void ShowRetired() { ShowNotice("retire"); }
    void ShowDisqualified() { ShowNotice("disqual"); }
    void ShowResults();
    void RecordResults();

    static const BoundCallback<GrandPrix> showResultsCall, showRetiredCall, showDisqualifiedCall;

    CareerRatings ratings;
};

}  // namespace corvanta
