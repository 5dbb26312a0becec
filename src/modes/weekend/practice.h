#pragma once

#include "modes/weekend/weekend_session.h"

namespace corvanta {

// Any of the five practice sessions: everybody runs as he likes until time is up.
class Practice final : public WeekendSession {
public:
    using WeekendSession::WeekendSession;

    void SetUp() override;
    void Begin() override;
    void Complete() override;
    bool BeginPlayersRun() override { return !progress.playerFinished; }

    void LapRule(CarLogic& car) override;
    void GarageRule(CarLogic& car) override;
    void StepRule() override;

    void AdvanceQuarterHour();  // to a second past the next quarter of an hour

private:
    void AdvanceTime(f32 time);
    void EndFor(CarLogic& car);
    bool IsFridayTest() const { return progress.session == Session::FridayTest; }
};

}  // namespace corvanta
