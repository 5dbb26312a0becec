#pragma once

#include "database/championship.h"
#include "modes/weekend/garage_mode.h"
#include "modes/weekend/grand_prix.h"
#include "modes/weekend/practice.h"
#include "modes/weekend/qualifying.h"

namespace corvanta {

// A Grand Prix for one player: up to five practice sessions, two rounds of qualifying and the race. It starts
// in its race session; the scripts' commands take it to the others. As a round of a championship it is
// recorded once, and quitting plays out what is left of it.
class RaceWeekend final : public GarageMode {
public:
    // Changes the options to a weekend's. The standings, if there are any, outlive it.
    RaceWeekend(ServerOptions& gameOptions, Championship* standings, bool career);
    RaceWeekend(Input& saved, Championship* standings);  // a saved game or a saved replay

    void Start() override;
    void Update() override;
    void Restart() override;
    void End() override;
    void HandleEvent(ModeEvent event) override;
    bool ReplayEnabled() const override { return !isChampionship && GarageMode::ReplayEnabled(); }

    void BeginSession(Session number);  // nothing once the round is recorded
    void SkipSession() { session->Skip(); }
    void LeaveGarage() override { session->LeaveGarage(); }
    void ShowMonitor(bool on);  // through the television's cameras; only from the garage

    // These two do nothing outside their sessions.
    void AdvanceQuarterHour();
    void SkipQualifyingRuns();

    WeatherKind NextSessionsWeather() const;
    bool StrategyEnabled() const;
    PitStrategy Strategy() const { return StrategyEnabled() ? strategy : PitStrategy(); }
    void SetStrategy(const PitStrategy& plan) { strategy = plan; }  // for the next race set-up
    void ShowDriverPoints(bool fromScripts);  // else the screens that follow a race go on from it
    void ShowTeamPoints(bool fromScripts);

    // weekend_saving.cpp
    bool CanSaveGame() const override;
    bool SaveGame(Output& stream) override;
    bool SaveReplay(Output& stream) override;
    // From behind the opening and the kind of the saved form.
    bool LoadGame(Input& stream) override;
    bool LoadReplay(Input& stream) override;

private:
    friend class WeekendSession;  // these four hold the rules of its sessions
    friend class Practice;
    friend class Qualifying;
    friend class GrandPrix;

    void SetUp();
    void AddStates();
    void EnterChampionship();

    void BeginForecastWith(Session first);
    i32 ForecastStep(Session number) const;
    void Enter(Session number);
    void StartSession(Session number);
    void ClearWorld();
    void StartSessionNow();
    void RewindKeepingSetup();
    void PlaceCarsByTable(const QualifyingTable& table);
    void FitTyres(WeatherKind kind);
    f32 TimeRemaining() const;
    bool IsRoundRecorded() const { return isChampionship && results.IsComplete(); }

    void ShowMainScreen();
    void ChooseMonitorsCar();
    OverlayMode OverlayInGarage() const override { return OverlayMode::SessionMonitor; }

    bool Offers(ModeEvent event) const override;
    bool OffersToSaveReplay() const override { return false; }
    void LapRule(CarLogic& car, f32 time) override { session->LapRule(car, time); }
    void GarageRule(CarLogic& car) override { session->GarageRule(car); }
    void OutRule(CarLogic& car) override { session->OutRule(car); }
    void StepRule() override;
    void OnLapCompleted(CarLogic& car) override { session->OnLapCompleted(car); }
    void OnFlag(CarLogic& car) override { race.OnFlag(car); }
    void OnPitStopBegin(CarLogic& car) override;
    void OnCarInGarage(CarLogic& car) override { session->OnCarInGarage(car); }
    void OnCarRetired(CarLogic& car) override { session->OnCarOut(car); }
    void OnCarDisqualified(CarLogic& car) override { session->OnCarOut(car); }

    // weekend_saving.cpp
    struct Saved;
    bool Read(Input& stream, Saved& saved) const;
    bool ResumeSession(Input& stream, const Saved& saved);

    static const LiveCall<RaceWeekend> sendPlayerToGarageCall;

    Championship* const championship;
    bool isChampionship = false;
    bool isCareer = false;
    bool isMonitorOn = false;
    bool pointsFromScripts = false;  // the screen of points that is shown leads nowhere
    PitStrategy strategy;            // the player's: the track's until he changes it
    Practice practice{*this};
    Qualifying qualifying{*this};
    GrandPrix race{*this};
    WeekendSession* session = &practice;  // that which is under way, or was last
};

}  // namespace corvanta
