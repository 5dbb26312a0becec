#include "modes/weekend/grand_prix.h"

#include "modes/rule_words.h"
#include "modes/weekend/race_weekend.h"
#include "physics/car/failures.h"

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

constinit const LiveCall<GrandPrix> GrandPrix::showResultsCall(&GrandPrix::ShowResults),
    GrandPrix::showRetiredCall(&GrandPrix::ShowRetired),
    GrandPrix::showDisqualifiedCall(&GrandPrix::ShowDisqualified);

void GrandPrix::AddCallbackKinds() {
    weekend.AddCallsOn(*this, {&showResultsCall, &showRetiredCall, &showDisqualifiedCall});
}

u32 GrandPrix::PlayersFailures() const { return allFailures & ~runEnders; }

void GrandPrix::SetUp() {
    using namespace ruleWords;
    constexpr f32 fullRaceTime = 7200;  // s

    const ServerOptions& options = weekend.Options();
    const QualifyingTable& grid = weekend.qualifying.Grid();
    progress.qualificationDone = 1;
    progress.canAdvanceTime = 0;
    weekend.qualifying.RecordGrid();
    ratings = {};

    world->SetSessionKind(SessionKind::Race);
    weekend.PlaceCarsByTable(grid);
    world->state.lapTotal = weekend.LapsOfDistance();
    world->state.raceBegun = world->switches.pitCall = 1;
    world->sessionStart = world->raceStartTime = GameClock::Time();  // it may be quit before the lights
    world->sessionTime = fullRaceTime * options.raceDistance;
    world->SetCarsAidLevel(CarFilter::All, options.raceDistance);

    const u32 forPlayers =
        options.difficulty >= RaceWeekend::hardestLevel ? hardestForPlayers : fullForPlayers;
    world->SetRuleFlags(CarFilter::AI, options.rules ? full : yellowOnly);
    world->SetRuleFlags(CarFilter::Players, options.rules ? forPlayers : yellowOnlyForPlayers);

    world->switches.strategies = weekend.StrategyEnabled();
    if (weekend.StrategyEnabled()) {
        world->RandomiseTeamStrategies(options.raceDistance);
        weekend.Player().SetCarStrategy(weekend.strategy);
    } else {
        world->SetCarsFuel(CarFilter::All, RaceWeekend::sprintFuel);
    }
}

void GrandPrix::Begin() {
    weekend.ShowDriving();
    weekend.Player().states.StartFade(RaceWeekend::startFadeTime);
    world->ScheduleStartLights(0);
    weekend.Player().TakeControl();
    weekend.RequestReplayRestart();
}

void GrandPrix::BeginAgain() {
    ratings = {};
    weekend.Player().TakeControl();
}

void GrandPrix::AfterStep() {
    if (weekend.isCareer)
        ratings.CountIncidents(*world);
}

void GrandPrix::Skip() {
    Abandon();
    weekend.End();
}

bool GrandPrix::Offers(ModeEvent event) const {
    return event == ModeEvent::Quit || (event == ModeEvent::RestartRace && weekend.ReplayEnabled()) ||
           (event == ModeEvent::SaveGame && weekend.CanSaveGame());
}

void GrandPrix::LapRule(CarLogic& car, f32 time) {
    weekend.TakeFlag(car, time, RaceWeekend::LastCarRunning::TakesFlag);
}

void GrandPrix::OnFlag(CarLogic& car) {
    if (&car != &PlayersCar())
        return;
    weekend.earnedPodium = car.state.racePosition < RaceWeekend::podiumPlaces;
    Complete();
    weekend.callbacks.Schedule(showResultsCall, this, RaceWeekend::resultsDelay);
}

void GrandPrix::OnPitStopBegin(CarLogic& car) {
    if (&car == &PlayersCar() && !car.IsRaceOver())
        weekend.Player().states.PushState("pitMenu");
}

void GrandPrix::OnCarOut(CarLogic& car) {
    constexpr f32 delay = 5;  // s
    const bool isRetired = car.state.raceState == RaceState::Retired;
    if (&car == &PlayersCar())
        weekend.callbacks.Schedule(isRetired ? showRetiredCall : showDisqualifiedCall, this, delay);
}

void GrandPrix::ShowNotice(StringRef stateName) {
    constexpr f32 untilResults = 4;  // s
    weekend.Player().states.PushState(stateName);
    Complete();
    weekend.callbacks.Schedule(showResultsCall, this, untilResults);
}

void GrandPrix::ShowResults() {
    weekend.Player().states.PopAllStates();
    weekend.ShowResultsTo(weekend.Player());
    weekend.Player().SetViewedCar(weekend.Leader());
}

void GrandPrix::Abandon() {
    weekend.EndReplay();
    if (!PlayersCar().IsRaceOver()) {
        PlayersCar().Disqualify(LeftTheRace);
        ratings.NotePlayerQuit();
    }
    weekend.callbacks.DropAll();
    Complete();
    weekend.ShowMainScreen();
}

void GrandPrix::Complete() {
    if (weekend.results.IsComplete())
        return;
    weekend.CompleteResults();
    if (!weekend.isChampionship)
        return;
    RecordResults();
    if (weekend.isCareer)
        ratings.Record(*world, weekend.results.Entries(), *weekend.championship);
}

// Where nobody has completed a lap, the winner gets the fastest.
void GrandPrix::RecordResults() {
    Championship& standings = *weekend.championship;
    const std::span entries = weekend.results.Entries();
    int position = 0;
    for (const RaceResultEntry& entry : entries)
        standings.AddResult(entry.driver, position++, resultTimeOf(entry, entries[0].laps));

    if (const CarLogic* const fastest = world->GetCar(world->state.fastestLapCar)) {
        standings.SetFastestLap({world->state.fastestLapTime, fastest->driverId});
    } else if (!entries.empty()) {
        const CarLogic& winner = *world->GetCar(i32(entries[0].carNumber));
        standings.SetFastestLap({world->GetFakeLapTime(winner).lap, winner.driverId});
    }
    standings.EndRound();
}

}  // namespace corvanta
