#pragma once

#include "modes/qualifying_table.h"
#include "modes/weekend/weekend_session.h"

namespace corvanta {

// Qualifying has two rounds. The cars go out one at a time for one flying lap, each when the car before it
// has begun its flying lap. In the second round the slowest car of the first goes first, and the second
// round's table is the grid.
class Qualifying final : public WeekendSession {
public:
    static constexpr u32 roundCount = 2;

    using WeekendSession::WeekendSession;

    void SetUp() override;
    void GoOn() override;
    void Complete() override;
    bool Offers(ModeEvent event) const override;
    bool BeginPlayersRun() override;  // only when it is his turn

    void LapRule(CarLogic& car) override;
    void GarageRule(CarLogic& car) override;
    void StepRule() override;
    void OnLapCompleted(CarLogic& car) override;
    void AfterStep() override;

    void SkipRuns();      // makes up the times before the player's run, or after it the rest of the round's
    void FinishRounds();  // a player who hasn't had his run gets no time

    // The tables outlast the session, unless it was left unfinished.
    const QualifyingTable& FirstRound() const { return firstRound; }
    const QualifyingTable& SecondRound() const { return secondRound; }
    const QualifyingTable& Grid();  // made up if there is none
    void TakeTables(const QualifyingTable& first, const QualifyingTable& second);
    void ForgetUnfinished();
    void RecordGrid() const;  // in the standings

private:
    void SetUpRound(f32 seconds);
    void SetUpSecondRound();
    void CompleteRound();
    void BuildTable(QualifyingTable& table) const;

    void SendOutNextRunner();
    bool IsPlayersRunOver() const;
    void MakeUpRun(CarLogic& car);

    WeekendProgress& Runs() const { return world->weekend; }
    std::span<i16> RunningOrder() const { return {Runs().runningOrder.data(), world->cars.size()}; }
    u32 RunningOrderIndex(const CarLogic& car) const;
    bool HasBeenSentOut(const CarLogic& car) const { return RunningOrderIndex(car) < Runs().runsStarted; }
    // These are null beyond the running order.
    CarLogic* Runner(u32 index) const;
    CarLogic* CurrentRunner() const { return Runner(Runs().runsStarted - 1); }
    CarLogic* NextRunner() const { return Runner(Runs().runsStarted); }

    Published<QualifyingTable> firstRound{StringRef("qualresultsA").hash()};
    Published<QualifyingTable> secondRound{StringRef("qualresultsB").hash()};
};

}  // namespace corvanta
