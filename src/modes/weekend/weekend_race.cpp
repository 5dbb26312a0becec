// RaceWeekend: the race, the screens after it, and what the standings learn of it.

#include <algorithm>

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

bool RaceWeekend::StrategyEnabled() const {
    return options.fuelUsage && options.raceDistance >= shortestWithStops;
}

void RaceWeekend::SetStrategy(const PitStrategy& plan) {
    strategy = plan;
    world->weekend.strategyChanged = 1;
}

void RaceWeekend::SetUpRace() {
    using namespace ruleWords;
    constexpr f32 fullRaceTime = 7200;  // s

    if (secondRound.count == 0)
        SimulateQualifying();
    progress.qualificationDone = 1;
    progress.canAdvanceTime = 0;
    RecordQualifying();

    world->SetSessionKind(SessionKind::Race);
    PlaceCarsByTable(secondRound);
    world->state.lapTotal = LapsOfDistance();
    world->state.raceFlag = world->switches.pitCall = 1;
    world->sessionStart = world->raceStartTime = GameClock::Time();  // it may be quit before the lights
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

// Two cars may have one driver: each entry takes a car that has no place yet.
void RaceWeekend::PlaceCarsByTable(const QualifyingTable& table) {
    std::array<CarLogic*, maxRaceCars> cars;
    const auto end = std::ranges::copy(world->cars, cars.begin()).out;
    auto next = cars.begin();
    for (const QualifyingEntry& entry : table.Entries())
        if (const auto car = std::ranges::find(next, end, entry.driver, &CarLogic::driverId); car != end)
            std::rotate(next++, car, car + 1);
    world->SetGridOrder({cars.begin(), end});
}

void RaceWeekend::StartRace() {
    ShowDriving();
    Player().states.StartFade(startFadeTime);
    world->ScheduleStartLights(0);
    Player().TakeControl();
    RequestReplayRestart();
}

void RaceWeekend::OnRaceLap(CarLogic& car) {
    if (!TakeFlag(car, LastCarRunning::TakesFlag) || !IsLive() || &car != &PlayersCar())
        return;
    earnedPodium = car.state.racePosition < podiumPlaces;
    CompleteRound();
    callbacks.Schedule(showRaceResultsCall, this, resultsDelay);
}

void RaceWeekend::OnCarOut(CarLogic& car, const BoundCallback<RaceWeekend>& notice) {
    constexpr f32 delay = 5;  // s
    if (progress.session != Session::Race)
        GarageMode::OnCarRetired(car);
    else if (&car == &PlayersCar())
        callbacks.Schedule(notice, this, delay);
}

void RaceWeekend::ShowNotice(StringRef stateName) {
    constexpr f32 untilResults = 4;  // s
    if (!IsLive())
        return;
    Player().states.PushState(stateName);
    CompleteRound();
    callbacks.Schedule(showRaceResultsCall, this, untilResults);
}

void RaceWeekend::ShowRaceResults() {
    if (!IsLive())
        return;
    Player().states.PopAllStates();
    ShowResultsTo(Player());
    Player().SetViewedCar(Leader());
}

void RaceWeekend::ShowDriverPoints(bool fromScripts) {
    if (!isChampionship)
        return ShowPodiumOrFinish();
    pointsFromScripts = fromScripts;
    Player().states.PushState("driverPoints");
}

void RaceWeekend::ShowTeamPoints(bool fromScripts) {
    pointsFromScripts = fromScripts;
    Player().states.PushState("teamPoints");
}

void RaceWeekend::AbandonRace() {
    EndReplay();
    if (!PlayersCar().IsRaceOver()) {
        PlayersCar().Disqualify(LeftTheRace);
        ratings.NotePlayerQuit();
    }
    callbacks.DropAll();
    CompleteRound();
    ShowMainScreen();
}

void RaceWeekend::CompleteRound() {
    if (results.IsComplete())
        return;
    CompleteResults();
    if (!isChampionship)
        return;
    RecordChampionshipRound();
    if (isCareer)
        ratings.Record(*world, results.Entries(), *championship);
}

// Where nobody has completed a lap, the winner gets the fastest.
void RaceWeekend::RecordChampionshipRound() {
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
