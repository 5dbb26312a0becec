#pragma once

#include "modes/local_mode.h"
#include "modes/weekend/garage_states.h"

namespace corvanta {

// What the race weekend and the test drive share: sessions in which the cars go out from their garages and
// return to them, and one player, who gets the scripts' screens while his car is in its garage.
class GarageMode : public LocalMode {
public:
    static GarageMode* Current() { return dynamic_cast<GarageMode*>(current); }  // null in other games

    // The command is carried out after a step's update of the drivers, one command a step.
    void Post(WeekendCommand command) { screen->Post(command); }

    virtual void LeaveGarage();  // does nothing unless the player is in it
    void SendPlayerToGarage() { PlayersCar().ReturnToGarage(); }
    void ApplySetup(const DriverSetup& setup);  // changed tyres are fitted for the next session, too
    bool IsPlayerInGarage() const { return PlayersCar().state.zone == Zone::Garage; }

    // Sessions.
    static constexpr i32 practiceLapLimit = 400;
    void SetUpRuns(i32 lapLimit, f32 seconds);  // all cars in their garages, fuelled
    void ScheduleRuns(bool onlyFridayTesters);  // of the AI cars, over the whole session
    void Refuel(CarLogic& car) const;

    const WeekendState& Progress() const { return progress; }

protected:
    using LocalMode::LocalMode;

    // Set-up.
    template <class Screen, class Mode>
    void AddPlayerWith(Mode& mode) {
        auto state = std::make_unique<Screen>(AddPlayer(CarOfPlayer(0)), mode);
        screen = state.get();
        Player().states.AddState(std::move(state));
        FinishSetUp();
    }
    void AllowFailures(u32 ofPlayersCar);  // `ofPlayersCar` counts only if failures can't end his race

    // The player.
    virtual OverlayMode OverlayInGarage() const = 0;
    void ShowScreen(OverlayMode overlay);
    void ShowDriving();  // no screen, and the player's own cameras on his own car
    void EndReplay();    // an instant replay, if one is shown, and the recording
    void AfterDrivers() override { screen->ExecuteNext(); }

    void GarageRule(CarLogic& car) override;
    void OutRule(CarLogic& car) override;
    void OnPitStopEnd(CarLogic& car) override;
    void OnCarInGarage(CarLogic& car) override;

    Published<WeekendState> progress;

private:
    void FinishSetUp();
    f32 FuelForRun() const;  // litres
    u32 RuleWordInSessions(const CarLogic& car) const;

    GarageState* screen = nullptr;  // owned by the player's state machine
};

}  // namespace corvanta
