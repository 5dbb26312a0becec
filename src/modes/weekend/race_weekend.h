#pragma once

#include "database/championship.h"
#include "modes/weekend/career_ratings.h"
#include "modes/weekend/garage_mode.h"
#include "modes/weekend/practice.h"
#include "modes/weekend/qualifying.h"

namespace corvanta {

// A Grand Prix for one player: up to five practice sessions, two rounds of qualifying and the race. It starts
// in its race session; the scripts' commands take it to the others. As a round of a championship it is
// recorded once, and quitting simulates the rest of it.
class RaceWeekend final : public GarageMode {
public:
    // Changes the options to a weekend's. The standings, if there are any, must outlive the weekend.
    RaceWeekend(ServerOptions& gameOptions, Championship* standings, bool career);
    RaceWeekend(Input& saved, Championship* standings);  // a saved game or a saved replay

    void Start() override;
    void Update() override;
    void Restart() override;
    void End() override;
    void HandleEvent(ModeEvent event) override;
    bool ReplayEnabled() const override { return !isChampionship && GarageMode::ReplayEnabled(); }

    void BeginSession(Session number);  // does nothing once the round is recorded
    void SkipSession();                 // to the main screen, or from the race to the weekend's end
    void LeaveGarage() override;
    void ShowMonitor(bool on);  // through the television cameras; only from the garage

    // Outside their sessions these do nothing.
    void AdvanceQuarterHour();
    void SkipQualifyingRuns();

    WeatherKind NextSessionsWeather() const;
    bool StrategyEnabled() const;
    PitStrategy Strategy() const { return StrategyEnabled() ? strategy : PitStrategy(); }
    void SetStrategy(const PitStrategy& plan) { strategy = plan; }  // for the next race set-up
    void ShowDriverPoints(bool fromScripts);  // else the next screen after a race follows
    void ShowTeamPoints(bool fromScripts);

    // For the weekend's practice and qualifying.
    Championship* Standings() const { return isChampionship ? championship : nullptr; }
    f32 TimeRemaining() const;
    void StartSessionNow();
    void PlaceCarsByTable(const QualifyingTable& table);
    void FetchPlayer();  // puts him into his garage at once
    void RewindKeepingSetup();

    // weekend_saving.cpp
    bool CanSaveGame() const override;
    bool SaveGame(Output& stream) override;
    bool SaveReplay(Output& stream) override;
    // These read what follows the opening and the kind of the saved form.
    bool LoadGame(Input& stream) override;
    bool LoadReplay(Input& stream) override;

private:
    void SetUp();
    void AddStates();
    void EnterChampionship();

    void BeginForecastWith(Session first);
    i32 ForecastStep(Session number) const;
    void Enter(Session number);
    void StartSession(Session number);
    void ClearWorld();
    void OpenGarages();
    void FitTyres(WeatherKind kind);
    bool IsRoundRecorded() const { return isChampionship && results.IsComplete(); }

    void ShowMainScreen();
    void ChooseMonitorsCar();
    OverlayMode OverlayInGarage() const override { return OverlayMode::SessionMonitor; }

    bool Offers(ModeEvent event) const override;
    bool OffersToSaveReplay() const override { return false; }
    void LapRule(CarLogic& car, f32 time) override;
    void GarageRule(CarLogic& car) override;
    void OutRule(CarLogic& car) override;
    void StepRule() override;
    void OnLapCompleted(CarLogic& car) override;
    void OnCarInGarage(CarLogic& car) override;

    // weekend_race.cpp
    void SetUpRace();
    void BeginRace();
    void OnFlag(CarLogic& car) override;
    void OnPitStopBegin(CarLogic& car) override;
    void OnCarRetired(CarLogic& car) override { ScheduleNotice(car, showRetiredCall); }
    void OnCarDisqualified(CarLogic& car) override { ScheduleNotice(car, showDisqualifiedCall); }
    void ScheduleNotice(const CarLogic& car, const LiveCall<RaceWeekend>& call);
    void ShowNotice(StringRef stateName);
    void ShowRetired() { ShowNotice("retire"); }
    void ShowDisqualified() { ShowNotice("disqual"); }
    void ShowRaceResults();
    void AbandonRace();   // the player is disqualified, and the results are made up
    void CompleteRace();  // once
    void RecordResults();

    // weekend_saving.cpp
    struct Saved;
    bool Read(Input& stream, Saved& saved) const;
    bool ResumeSession(Input& stream, const Saved& saved);

    static const LiveCall<RaceWeekend> showRaceResultsCall, showRetiredCall, showDisqualifiedCall,
        sendPlayerToGarageCall;

    Championship* const championship;
    bool isChampionship = false;
    bool isCareer = false;
    bool isMonitorOn = false;
    bool pointsFromScripts = false;  // scripts have opened the points screen, and no other follows it
    PitStrategy strategy;            // the player's; the track's default until he changes it
    CareerRatings ratings;
    Practice practice{*this, world.get(), progress};
    Qualifying qualifying{*this, world.get(), progress};
    WeekendSession* session = &practice;  // the current or the last one; null in the race
};

}  // namespace corvanta
