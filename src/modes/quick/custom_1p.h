#pragma once

#include "modes/quick/custom_mode.h"

namespace corvanta {

// The custom race of one player. It ends with the results, after his flag, retirement or disqualification.
class Custom1P final : public CustomMode {
public:
    explicit Custom1P(ServerOptions& gameOptions);  // changes the options to what a custom race allows
    explicit Custom1P(Input& savedReplay);

    void Restart() override;

private:
    void SetUp();
    bool OffersToSaveReplay() const override { return false; }
    void OnFlag(CarLogic& car) override;
    void OnCarRetired(CarLogic& car) override { ScheduleNotice(car, showRetiredCall); }
    void OnCarDisqualified(CarLogic& car) override { ScheduleNotice(car, showDisqualifiedCall); }
    void ScheduleNotice(const CarLogic& car, const LiveCall<Custom1P>& call);
    void ShowNotice(StringRef stateName);
    void ShowRetired() { ShowNotice("retire"); }
    void ShowDisqualified() { ShowNotice("disqual"); }
    void ShowResults();

    static const LiveCall<Custom1P> showResultsCall, showRetiredCall, showDisqualifiedCall;
};

}  // namespace corvanta
