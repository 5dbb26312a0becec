// Hotseat: the mode as a whole, and the qualifying.

#include "modes/hotseat/hotseat.h"

#include <algorithm>
#include <cstdio>
#include <utility>

#include "database/track.h"
#include "modes/mode_states.h"
#include "modes/rule_words.h"

namespace corvanta {
namespace {

// Leaves one player, so that the session has one view. The others stay in the options' slots and entries.
ServerOptions& useHotseatRules(ServerOptions& options) {
    const u32 brakeHeating = options.brakeHeating;
    options.SetRealism(false);
    options.brakeHeating = brakeHeating;
    options.pitLimiter = options.launchControl = 0;
    options.weatherSteps = 2;
    options.forceClimate = 1;
    options.playerCount = std::min<u8>(options.carCount, 1);
    return options;
}

}  // namespace

constinit const LiveCall<Hotseat> Hotseat::endQualifyingTurnCall(&Hotseat::EndQualifyingTurn),
    Hotseat::raceOverCall(&Hotseat::OnRaceOver);
constinit const BoundCallback<Hotseat> Hotseat::passToNextPlayerCall(&Hotseat::PassToNextPlayer),
    Hotseat::handOverControlCall(&Hotseat::HandOverControl),
    Hotseat::releaseOutgoingPlayerCall(&Hotseat::ReleaseOutgoingPlayer);

Hotseat::Hotseat(ServerOptions& gameOptions, Parameters parameters)
    : Hotseat(gameOptions, parameters, KeepPlayers(gameOptions, ServerOptions::maxPlayers).playerCount) {}

Hotseat::Hotseat(ServerOptions& gameOptions, Parameters parameters, size_t players)
    : LocalMode("Hotseat", useHotseatRules(gameOptions)) {
    if (!FindPlayerCars(players))
        return;
    SetUp();
    SetUpQualifying(parameters);
}

Hotseat::Hotseat(Input& savedReplay) : LocalMode("Hotseat", savedReplay) {
    const auto isPlayers = [](const ServerOptions::Entry& entry) { return entry.playerDrives != 0; };
    if (!FindPlayerCars(size_t(std::ranges::count_if(options.drivers, isPlayers))))
        return;
    SetUp();
    ShowSavedReplay(savedReplay);
}

bool Hotseat::FindPlayerCars(size_t players) {
    if (!IsReady())
        return false;
    for (const u8 slot : options.playerControlled | std::views::take(players)) {
        CarLogic* const car = world->GetCar(slot + 1);
        if (car && FindPlayer(*car) < 0)
            playerCars[playerCount++] = car;
    }
    if (players > 0 && playerCount == players)
        return true;
    std::printf("%s: each player needs a car of his own\n", Name().text);
    Refuse();
    return false;
}

int Hotseat::FindPlayer(const CarLogic& car) const {
    const auto found = std::ranges::find(PlayerCars(), &car);
    return found == PlayerCars().end() ? -1 : int(found - PlayerCars().begin());
}

void Hotseat::SetUp() {
    constexpr f32 startNotice = 4, lapNotice = 3, outNotice = 100;  // s
    AddOwnCalls<Hotseat>({&endQualifyingTurnCall, &passToNextPlayerCall, &raceOverCall, &handOverControlCall,
                          &releaseOutgoingPlayerCall});
    world->SetRuleFlags(CarFilter::AI, ruleWords::yellowOnly);
    world->SetRuleFlags(CarFilter::Players, ruleWords::inSessionsForPlayers);
    world->switches.adjustments = 1;

    PlayerDriver& player = AddPlayer(*playerCars[0]);
    AddState<TurnState>(player, "hotseatQStart");
    AddState<ModeCallbackState>(
        player, "hotseatQRes", [this] { SetUpRace(); }, ModeCallbackState::Buttons::Ignored);
    AddState<TimedState>(player, "hotseatQLap", lapNotice);
    AddState<TimedState>(player, "hotseatRStart", startNotice);
    AddState<TimedState>(player, "hotseatRChange", changeDuration);
    AddState<TimedState>(player, "hotseatPlCon", changeDuration / 2);
    AddState<ModeCallbackState>(player, "raceResults", [this] { AfterRaceResults(); });
    AddState<AnimationState>(player, "Podium", AnimationBlock::Podium, [this] { Finish(); });
    AddState<ReplayViewState>(player, "Replay");
    AddState<TimedState>(player, "retire", outNotice);
    AddState<TimedState>(player, "disqual", outNotice);

    CreateReplay(replayFrames);
    channel = &replay->AddInputChannel();
    CreateRestartSnapshot();
}

// The AI cars wait in their garages, with a time that keeps every player behind them.
void Hotseat::SetUpQualifying(Parameters parameters) {
    constexpr f32 unbeatable = 50;  // s
    world->hotseat.stint = std::min(parameters.stint, FairStint());
    PlacePlayersLast(world->cars);
    for (CarLogic* car : world->cars)
        if (FindPlayer(*car) < 0)
            car->CreditBestLap(unbeatable);
    world->SetSessionKind(SessionKind::FlyingLaps);
    world->state.lapTotal = i32(parameters.qualifyingRounds);
    FollowTurn();
}

// A player's share of the race, without the change that ends his turn, but no shorter than a whole change.
f32 Hotseat::FairStint() const {
    const f32 race = f32(options.laps) * world->track.LapRecord;
    return std::max(race / f32(playerCount) - changeDuration / 2, changeDuration);
}

void Hotseat::PlacePlayersLast(std::span<CarLogic* const> order) {
    std::array<CarLogic*, maxRaceCars> grid;
    const auto isAI = [this](const CarLogic* car) { return FindPlayer(*car) < 0; };
    const auto end = std::ranges::copy(PlayerCars(), std::ranges::copy_if(order, grid.begin(), isAI).out).out;
    world->SetGridOrder({grid.begin(), end});
}

void Hotseat::NumberPlayersByGrid() {
    std::ranges::sort(playerCars | std::views::take(playerCount), {},
                      [](const CarLogic* car) { return car->state.gridSlot; });
    flags.qualifyingIsOver = !IsQualifying();
    FollowTurn();
    Player().SetViewedCar(&CurrentCar());
}

// The player and the recorder aren't components, so no snapshot moves them to the car whose turn it is: this
// does.
void Hotseat::FollowTurn() {
    CarLogic& turnCar = CurrentCar();
    for (CarLogic* car : PlayerCars())
        car->SetInputRecordChannel(car == &turnCar ? channel : nullptr);
    Player().SetControlledCar(&turnCar);
    if (IsLive())
        Player().SetViewedCar(&turnCar);
}

// Gives the turn to the next player who has not finished, if there is one.
void Hotseat::AdvancePlayer() {
    HotseatProgress& turn = world->hotseat;
    for (size_t tried = 0; tried < playerCount; ++tried) {
        turn.turnPlayer = u32((turn.turnPlayer + 1) % playerCount);
        turn.turnCount += turn.turnPlayer == 0;
        if (!CurrentCar().HasFinished())
            break;
    }
    FollowTurn();
}

void Hotseat::Start() {
    LocalMode::Start();
    world->state.startState = StartState::SharedStart;
    Player().states.StartFade(startFadeTime);
    restartSnapshot->Capture();
    StartQualifyingRun();
}

// A replay that starts over may go back to another player's turn.
void Hotseat::Update() {
    if (!IsLive())
        FollowTurn();
    LocalMode::Update();
}

void Hotseat::LeaveReplay() {
    LocalMode::LeaveReplay();
    FollowTurn();
}

void Hotseat::Restart() {
    RestoreStart();
    FollowTurn();
    if (IsQualifying())
        return StartQualifyingRun();
    Player().TakeControl();
    Player().states.PushState("hotseatRStart");
}

bool Hotseat::LoadGame(Input& stream) {
    if (!LoadRace(stream))
        return false;
    NumberPlayersByGrid();
    return true;
}

bool Hotseat::LoadReplay(Input& stream) {
    if (!LocalMode::LoadReplay(stream))
        return false;
    NumberPlayersByGrid();
    return true;
}

bool Hotseat::Offers(ModeEvent event) const {
    switch (event) {
        case ModeEvent::Restart:
            return !IsQualifying();
        case ModeEvent::QuitToFrontend:
            return true;
        case ModeEvent::RestartQualification:
        case ModeEvent::SkipToRace:
            return IsQualifying();
        case ModeEvent::SkipTurn:
            return CanSkipTurn();
        default:
            return LocalMode::Offers(event);
    }
}

void Hotseat::HandleEvent(ModeEvent event) {
    if (event == ModeEvent::RestartQualification)
        LocalMode::HandleEvent(ModeEvent::Restart);
    else if (event == ModeEvent::QuitToFrontend)
        End();
    else if (event == ModeEvent::SkipTurn && OptionEnabled(event))
        SkipTurn();
    else if (event == ModeEvent::SkipToRace && OptionEnabled(event))
        SkipToRace();
    else
        LocalMode::HandleEvent(event);
}

void Hotseat::SkipTurn() {
    if (!IsQualifying())
        return SkipRaceTurn();
    if (IsQualifyingOver())
        return;
    callbacks.DropAll();
    EndQualifyingTurn();
}

void Hotseat::LapRule(CarLogic& car, f32 time) {
    if (!IsQualifying())
        TakeFlag(car, time, LastCarRunning::TakesFlag);
    else if (&car == &CurrentCar())
        CompleteQualifyingLap();
}

void Hotseat::PitStopRule(CarLogic& car) { car.ResetOntoTrack(); }

void Hotseat::OnPitStopBegin(CarLogic& car) {
    if (FindPlayer(car) >= 0)
        RestartReplay();
}

void Hotseat::ShowNotice(const CarLogic& car, StringRef stateName) {
    if (FindPlayer(car) >= 0)
        Player().states.PushState(stateName);
}

// The run begins with a run-up that doesn't count.
void Hotseat::StartQualifyingRun() {
    constexpr i32 runUpPoints = 800;
    world->ResetRaceOrderHistory();
    if (world->state.phase == RacePhase::NotStarted)
        world->SetPhase(RacePhase::Running);
    world->PlaceCarBehindStartLine(CurrentCar(), runUpPoints);
    CurrentCar().BeginRunUp();
    world->hotseat.onRunUp = 1;
    Player().states.PopAllStates();
    Player().TakeControl();
    Player().states.PushState("hotseatQStart");
}

void Hotseat::CompleteQualifyingLap() {
    if (std::exchange(world->hotseat.onRunUp, 0))
        return;
    CurrentCar().SubtractLaps(1);
    CurrentCar().DiscountLap();
}

// The lap after the run-up counts, and the one after that doesn't.
void Hotseat::OnLapCompleted(CarLogic& car) {
    constexpr f32 runOut = 3;  // s
    if (!IsQualifying() || &car != &CurrentCar() || !car.state.currentLap.discounted)
        return;
    Player().states.PushState("hotseatQLap");
    callbacks.Schedule(endQualifyingTurnCall, this, runOut);
}

void Hotseat::EndQualifyingTurn() {
    StopReplay();
    Player().ReleaseControl();
    world->ResetCar(CurrentCar());
    AdvancePlayer();
    if (IsQualifyingOver())
        ShowQualifyingResults();
    else
        StartQualifyingRun();
}

// Players without a time keep their order.
void Hotseat::FillTable(bool withTimes) {
    constexpr f32 noTime = 999999;
    table = HotseatQualifyingTable();
    for (const CarLogic* car : PlayerCars()) {
        const u32 player = table.count++;
        const bool isTimed = withTimes && car->state.bestLap.IsValid();
        table.entries[player] = {isTimed ? car->state.bestLap.lap : noTime + f32(player),
                                 u32(car->state.carNumber), player,
                                 isTimed ? HotseatQualifyingEntry::Timed : HotseatQualifyingEntry::Untimed};
    }
    std::ranges::sort(
        table.entries | std::views::take(table.count), {},
        [](const HotseatQualifyingEntry& entry) { return std::pair(entry.time, entry.player); });
}

void Hotseat::ShowQualifyingResults() {
    FillTable(true);
    Player().states.PopAllStates();
    Player().ReleaseControl();
    Player().SetControlMode(ControlMode::Results);
    Player().states.PushState("hotseatQRes");
}

void Hotseat::SkipToRace() {
    FillTable(false);
    SetUpRace();
}

}  // namespace corvanta
