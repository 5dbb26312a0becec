#pragma once

#include "database/championship.h"
#include "modes/qualifying_table.h"
#include "modes/weekend/career_ratings.h"
#include "modes/weekend/garage_mode.h"

namespace corvanta {

// A Grand Prix for one player: up to five practice sessions, two rounds of qualifying and the race. It starts
// in its race session; the scripts' commands take it to the others. As a round of a championship it is
// recorded once, and quitting plays out what is left of it.
class RaceWeekend final : public GarageMode {
public:
    // Changes the options to a weekend's. The standings, if there are any, outlive it.
    RaceWeekend(ServerOptions& gameOptions, Championship* standings, bool career);
    RaceWeekend(Input& saved, Championship* standings);  // a saved game or a saved replay

    // race_weekend.cpp: the sessions and the pause menu.
    void Start() override;
    void Update() override;
    void Restart() override;
    void End() override;
    bool OptionEnabled(ModeEvent event) const override;
    void HandleEvent(ModeEvent event) override;
    bool ReplayEnabled() const override { return !isChampionship && GarageMode::ReplayEnabled(); }

    void BeginSession(Session session);  // nothing once the round is recorded
    void SkipSession();                  // to the main screen; from the race, to the weekend's end
    void LeaveGarage() override;         // nothing when he has finished, or it isn't his turn
    void ShowMonitor(bool on);           // through the television's cameras; only from the garage

    void OnLapCompleted(CarLogic& car) override;
    void OnPitStopBegin(CarLogic& car) override;
    void OnCarInGarage(CarLogic& car) override;
    void OnCarRetired(CarLogic& car) override { OnCarOut(car, showRetiredCall); }
    void OnCarDisqualified(CarLogic& car) override { OnCarOut(car, showDisqualifiedCall); }

    // These two do nothing outside their sessions.
    void AdvanceQuarterHour();  // to a second past the next one
    void SkipQualifyingRuns();  // makes up the times before the player's run, or after it those of the round

    // weekend_race.cpp
    bool StrategyEnabled() const;
    PitStrategy Strategy() const { return StrategyEnabled() ? strategy : PitStrategy(); }
    void SetStrategy(const PitStrategy& plan);  // for the next race set-up
    void ShowDriverPoints(bool fromScripts);    // else the screens that follow a race go on from it
    void ShowTeamPoints(bool fromScripts);

    // weekend_saving.cpp
    bool CanSaveGame() const override;
    bool SaveGame(Output& stream) override;
    bool LoadGame(Input& stream) override;  // from behind the opening and the kind of the saved form
    bool SaveReplay(Output& stream) override;
    bool LoadReplay(Input& stream) override;  // likewise

private:
    static constexpr u32 qualifyingRounds = 2;
    static constexpr i32 lapsAfterFlyingLap = 2;  // that a car has completed then, with its out lap

    void SetUp();
    void AddStates();
    void EnterChampionship();
    void StartSession(Session session);
    void ClearWorld();
    void StartSessionNow();
    void ChooseMonitorsCar();
    void ShowMainScreen();
    void RewindKeepingSetup();
    void FitTyres(WeatherKind kind);
    f32 TimeRemaining() const;
    bool IsRoundRecorded() const { return isChampionship && results.IsComplete(); }
    OverlayMode OverlayInGarage() const override { return OverlayMode::SessionMonitor; }
    void AfterDrivers() override;

    // weekend_practice.cpp
    void SetUpPractice();
    void UpdatePractice();
    void AdvanceTime(f32 time);
    void EndPracticeOf(CarLogic& car);
    void OnPracticeLap(CarLogic& car);
    void OnPracticeRunOver(CarLogic& car);

    // weekend_qualifying.cpp
    void SetUpQualifying();
    void SetUpRound(f32 seconds);
    void UpdateQualifying();
    void SendOutNextRunner();
    void StartPlayerRun();
    bool IsPlayersRunOver() const;
    void OnQualifyingLap(CarLogic& car);
    void OnQualifyingRunOver(CarLogic& car);
    void MakeUpRun(CarLogic& car);
    void CompleteQualifyingRound();
    void SetupSecondRound();
    void FinishQualifyingRounds();
    void BuildQualifyingTable(QualifyingTable& table) const;
    void SimulateQualifying();
    void RecordQualifying();
    std::span<i16> RunningOrder() const { return {world->weekend.runningOrder.data(), world->cars.size()}; }
    u32 RunningOrderIndex(const CarLogic& car) const;
    bool HasBeenSentOut(const CarLogic& car) const {
        return RunningOrderIndex(car) < world->weekend.runsStarted;
    }
    CarLogic* Runner(u32 index) const;  // null beyond the running order, as with the next two
    CarLogic* CurrentRunner() const { return Runner(world->weekend.runsStarted - 1); }
    CarLogic* NextRunner() const { return Runner(world->weekend.runsStarted); }

    // weekend_race.cpp
    void SetUpRace();
    void PlaceCarsByTable(const QualifyingTable& table);
    void StartRace();
    void OnRaceLap(CarLogic& car);
    void OnCarOut(CarLogic& car, const BoundCallback<RaceWeekend>& notice);
    void ShowNotice(StringRef stateName);
    void ShowRetired() { ShowNotice("retire"); }
    void ShowDisqualified() { ShowNotice("disqual"); }
    void ShowRaceResults();
    void AbandonRace();
    void CompleteRound();
    void RecordChampionshipRound();

    // weekend_saving.cpp
    struct Saved;
    bool Read(Input& stream, Saved& saved) const;
    bool ResumeSession(Input& stream, const Saved& saved);
    void TakeTables(const Saved& saved);

    static const BoundCallback<RaceWeekend> showRaceResultsCall, showRetiredCall, showDisqualifiedCall,
        sendPlayerToGarageCall;

    Championship* const championship;
    bool isChampionship = false;
    bool isCareer = false;
    bool isMonitorOn = false;
    bool pointsFromScripts = false;  // the screen of points that is shown leads nowhere
    PitStrategy strategy;            // the player's: the track's until he changes it
    CareerRatings ratings;
    Published<QualifyingTable> firstRound{StringRef("qualresultsA").hash()};
    Published<QualifyingTable> secondRound{StringRef("qualresultsB").hash()};  // the grid
};

}  // namespace corvanta
