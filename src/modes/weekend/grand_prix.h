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
    void Skip() override;  // to the weekend's end
    bool Offers(ModeEvent event) const override;
    void FetchPlayer() override {}

    void LapRule(CarLogic& car, f32 time) override;
    void GarageRule(CarLogic&) override {}
    void OutRule(CarLogic&) override {}
    void OnFlag(CarLogic& car);
    void OnPitStopBegin(CarLogic& car) override;
    void OnCarInGarage(CarLogic&) override {}
    void OnCarOut(CarLogic& car) override;
    void AfterStep() override;

    void Abandon();  // the player is disqualified, and the results are made up

private:
    void Complete() override;  // once

    void ShowNotice(StringRef stateName);
    void ShowRetired() { ShowNotice("retire"); }
    void ShowDisqualified() { ShowNotice("disqual"); }
    void ShowResults();
    void RecordResults();

    static const LiveCall<GrandPrix> showResultsCall, showRetiredCall, showDisqualifiedCall;

    CareerRatings ratings;
};

}  // namespace corvanta
