// RaceWeekend: its race, the notices and results, and what the standings learn of it.

#include "modes/rule_words.h"
#include "modes/weekend/race_weekend.h"

namespace corvanta {
namespace {

ResultTime resultTimeOf(const RaceResultEntry& entry, i32 winnersLaps) {
    ResultTime result;
    if (entry.status == RaceResultEntry::Classified && entry.laps >= winnersLaps) {
        result.seconds = entry.time;
        return result;
    }
    result.kind = entry.status == RaceResultEntry::Classified ? ResultTime::lapped
                  : entry.status == RaceResultEntry::Retired  ? ResultTime::retired
                                                              : ResultTime::disqualified;
    result.laps = u32(entry.laps);
    return result;
}

}  // namespace

void RaceWeekend::SetUpRace() {
    using namespace ruleWords;
    constexpr f32 fullRaceTime = 7200;  // s
    constexpr u32 hardestLevel = 3;

    const QualifyingTable& grid = qualifying.Grid();
    progress.qualificationDone = 1;
    progress.canAdvanceTime = 0;
    qualifying.RecordGrid();
    ratings = {};

    world->SetSessionKind(SessionKind::Race);
    PlaceCarsByTable(grid);
    world->state.lapTotal = LapsOfDistance();
    world->state.raceBegun = world->switches.pitCall = 1;
    world->sessionStart = GameClock::Time();
    world->sessionTime = fullRaceTime * options.raceDistance;
    world->SetCarsAidLevel(CarFilter::All, options.raceDistance);

    const u32 forPlayers = options.difficulty >= hardestLevel ? hardestForPlayers : fullForPlayers;
    world->SetRuleFlags(CarFilter::AI, options.rules ? full : yellowOnly);
    world->SetRuleFlags(CarFilter::Players, options.rules ? forPlayers : yellowOnlyForPlayers);

    world->switches.strategies = StrategyEnabled();
    if (StrategyEnabled()) {
        world->RandomiseTeamStrategies(options.raceDistance);
        Player().SetCarStrategy(strategy);
    } else {
        world->SetCarsFuel(CarFilter::All, sprintFuel);
    }
}

void RaceWeekend::BeginRace() {
    ShowDriving();
    Player().states.StartFade(startFadeTime);
    world->ScheduleStartLights(0);
    Player().TakeControl();
    RequestReplayRestart();
}

void RaceWeekend::OnFlag(CarLogic& car) {
    if (&car != &PlayersCar())
        return;
    earnedPodium = car.state.racePosition < podiumPlaces;
    CompleteRace();
    callbacks.Schedule(showRaceResultsCall, this, resultsDelay);
}

void RaceWeekend::OnPitStopBegin(CarLogic& car) {
    GarageMode::OnPitStopBegin(car);
    if (!session && &car == &PlayersCar() && !car.IsRaceOver())
        Player().states.PushState("pitMenu");
}

void RaceWeekend::ScheduleNotice(const CarLogic& car, const LiveCall<RaceWeekend>& call) {
    constexpr f32 delay = 5;  // s
    if (!session && &car == &PlayersCar())
        callbacks.Schedule(call, this, delay);
}

void RaceWeekend::ShowNotice(StringRef stateName) {
    constexpr f32 untilResults = 4;  // s
    Player().states.PushState(stateName);
    CompleteRace();
    callbacks.Schedule(showRaceResultsCall, this, untilResults);
}

void RaceWeekend::ShowRaceResults() {
    Player().states.PopAllStates();
    ShowResultsTo(Player());
    Player().SetViewedCar(Leader());
}

void RaceWeekend::AbandonRace() {
    EndReplay();
    if (PlayersCar().IsPlayerCar() && !PlayersCar().IsRaceOver()) {
        PlayersCar().Disqualify(LeftTheRace);
        ratings.NotePlayerQuit();
    }
    callbacks.DropAll();
    CompleteRace();
    ShowMainScreen();
}

void RaceWeekend::CompleteRace() {
    if (results.IsComplete())
        return;
    CompleteResults();
    if (!isChampionship)
        return;
    RecordResults();
    if (isCareer)
        ratings.Record(*world, results.Entries(), *championship);
}

// If nobody has completed a lap, the winner gets the fastest lap.
void RaceWeekend::RecordResults() {
    const std::span entries = results.Entries();
    int position = 0;
    for (const RaceResultEntry& entry : entries)
        championship->AddResult(entry.driver, position++, resultTimeOf(entry, entries[0].laps));

    if (const CarLogic* const fastest = world->GetCar(world->state.fastestLapCar)) {
        championship->SetFastestLap({world->state.fastestLapTime, fastest->driverId});
    } else if (!entries.empty()) {
        const CarLogic& winner = *world->GetCar(i32(entries[0].carNumber));
        championship->SetFastestLap({world->GetFakeLapTime(winner).lap, winner.driverId});
    }
    championship->EndRound();
}

}  // namespace corvanta
