// RaceWeekend: its set-up, the way from one session to the next, and the pause menu.

#include "modes/weekend/race_weekend.h"

#include <algorithm>
#include <utility>

#include "database/team.h"
#include "physics/car/failures.h"
#include "race/player/screen_states.h"

namespace corvanta {
namespace {

ServerOptions& useWeekendRules(ServerOptions& options, bool career) {
    options.weatherSteps = i32(Session::Race) + 1;
    options.laps = 3;
    options.launchControl = 1;
    options.arcade = 0;
    if (career) {
        options.difficulty = options.aiDifficulty = 3;
        options.SetRealism(true);
        options.brakeAssistant = options.pitLimiter = 0;
        options.raceDistance = 0.2f;
        options.climate = 0;  // the forecast is drawn
    }
    return options;
}

}  // namespace

constinit const BoundCallback<RaceWeekend> RaceWeekend::showRaceResultsCall(&RaceWeekend::ShowRaceResults),
    RaceWeekend::showRetiredCall(&RaceWeekend::ShowRetired),
    RaceWeekend::showDisqualifiedCall(&RaceWeekend::ShowDisqualified),
    RaceWeekend::sendPlayerToGarageCall(&RaceWeekend::SendPlayerToGarage);

RaceWeekend::RaceWeekend(ServerOptions& gameOptions, Championship* standings, bool career)
    : GarageMode("RaceWeekend", KeepPlayers(useWeekendRules(gameOptions, career), 1)),
      championship(standings),
      isChampionship(standings),
      isCareer(career) {
    if (!IsReady())
        return;
    SetUp();
    if (isChampionship)
        EnterChampionship();
}

void RaceWeekend::SetUp() {
    AddOwnCalls({&showRaceResultsCall, &showRetiredCall, &showDisqualifiedCall, &sendPlayerToGarageCall});
    AddPlayerWith<RaceWeekendScreenState>(*this);
    AddStates();
    world->switches.commandA = world->switches.commandB = 1;
    progress.strategyAvailable = StrategyEnabled();
    world->state.lapTotal = LapsOfDistance();
    strategy = world->DefaultStrategy();
    progress.overlayMode = OverlayMode::MainScreen;
    StartSession(Session::FridayFirst);
    progress.session = Session::FridayTest;
    restartSnapshot->Capture();
}

void RaceWeekend::AddStates() {
    constexpr f32 noticeTime = 10, lapNoticeTime = 4;  // s
    PlayerDriver& player = Player();
    AddState<AnimationState>(player, "GridWalk", AnimationBlock::GridWalk, [this] { StartRace(); });
    AddState<AnimationState>(player, "Podium", AnimationBlock::Podium, [this] { Finish(); });
    player.states.AddState(std::make_unique<PitMenuState>(player));
    AddState<TimedState>(player, "retire", noticeTime);
    AddState<TimedState>(player, "disqual", noticeTime);
    AddState<TimedState>(player, "FlyingComplete", lapNoticeTime);
    AddState<ModeCallbackState>(player, "raceResults", [this] { ShowDriverPoints(false); });
    AddState<ModeCallbackState>(player, "driverPoints", [this] {
        if (!std::exchange(pointsFromScripts, false))
            ShowTeamPoints(false);
    });
    AddState<ModeCallbackState>(player, "teamPoints", [this] {
        if (!std::exchange(pointsFromScripts, false))
            ShowPodiumOrFinish();
    });
}

void RaceWeekend::EnterChampionship() {
    std::array<ChampionshipEntry, maxRaceCars> entries;
    for (const CarLogic* car : world->cars)
        entries[car->Index()] = {car->driverId, car->team->name.hash()};
    championship->SetRoundEntries(std::span(entries).first(world->cars.size()));
}

void RaceWeekend::Start() {
    GarageMode::Start();
    BeginSession(Session::Race);
}

void RaceWeekend::BeginSession(Session session) {
    constexpr u32 settlingSteps = 100;
    if (IsRoundRecorded())
        return;
    EndReplay();
    if (session == Session::Race && progress.session == Session::Qualifying)
        FinishQualifyingRounds();
    ClearWorld();
    StartSession(session);
    StepPhysics(settlingSteps);

    if (session == Session::Race) {
        StartRace();
    } else {
        world->state.startState = StartState::SessionBegun;
        world->ScheduleSessionStart();
        Player().SetViewedCar(&PlayersCar());
        SendPlayerToGarage();
        if (IsPractice(session))
            ScheduleRuns(session == Session::FridayTest);
        progress.timeRemaining = TimeRemaining();
    }
    restartSnapshot->Capture();
}

// Of all that the last session has left: timed calls, times, pressed pedals, results, and a race's lights,
// stops and made-up grid.
void RaceWeekend::ClearWorld() {
    callbacks.DropAll();
    world->SetGridOrder(world->cars);
    for (CarLogic* car : world->cars) {
        car->driving.controls = {};
        car->dynamics.SetControls({});
    }
    world->state.lightPhase = TrackState::noLights;
    world->switches.pitCall = world->switches.strategies = 0;
    if (progress.roundsComplete < qualifyingRounds)
        secondRound = QualifyingTable();
    results.Reset();
    earnedPodium = pointsFromScripts = false;
    ratings = {};
}

void RaceWeekend::StartSession(Session session) {
    progress.session = session;
    progress.sessionFinished = progress.playerFinished = progress.waitingForPlayer = 0;
    AllowFailures(session == Session::Race ? allFailures & ~runEnders : allFailures);
    world->weather.SetForecastStep(i32(session), true);
    FitTyres(world->weather.Kind());
    PlayersCar().role.tyreChoice = CarRole().tyreChoice;

    if (session == Session::Race)
        SetUpRace();
    else if (session == Session::Qualifying)
        SetUpQualifying();
    else
        SetUpPractice();
}

void RaceWeekend::FitTyres(WeatherKind kind) {
    world->FitTyresForWeather(CarFilter::All, kind, PlayersCar().role.tyreChoice);
}

// A session starts a moment after its set-up, and forgets all times then. A skip can't wait for that.
void RaceWeekend::StartSessionNow() {
    if (world->state.phase != RacePhase::NotStarted)
        return;
    GameClock::SetTime(std::max(world->sessionStart, GameClock::Time()));
    callbacks.FireDue(GameClock::Time());
}

f32 RaceWeekend::TimeRemaining() const {
    return std::max(world->sessionStart + world->sessionTime - GameClock::Time(), 0.0f);
}

// Under the main screen the world stands still.
void RaceWeekend::Update() {
    if (progress.overlayMode != OverlayMode::MainScreen)
        return GarageMode::Update();
    if (!IsStepping())
        return;
    GameClock::SetTime(GameClock::ExactTime() + GameClock::Step());
    UpdateDrivers();
    GarageMode::AfterDrivers();
}

void RaceWeekend::AfterDrivers() {
    GarageMode::AfterDrivers();
    if (progress.overlayMode == OverlayMode::MainScreen)
        return;
    progress.timeRemaining = TimeRemaining();
    if (isMonitorOn && progress.overlayMode == OverlayMode::SessionMonitor)
        ChooseMonitorsCar();
    if (progress.session == Session::Qualifying)
        UpdateQualifying();
    else if (IsPractice(progress.session))
        UpdatePractice();
    else if (isCareer && IsLive())
        ratings.CountIncidents(*world);
}

void RaceWeekend::LeaveGarage() {
    if (progress.session == Session::Qualifying && progress.waitingForPlayer)
        StartPlayerRun();
    else if (IsPractice(progress.session) && !progress.playerFinished)
        GarageMode::LeaveGarage();
}

void RaceWeekend::ShowMonitor(bool on) {
    isMonitorOn = on;
    if (progress.overlayMode != OverlayMode::None)
        ChooseMonitorsCar();
}

// The television stays with a car until a better one is to be seen. Without any, the player sees his own.
void RaceWeekend::ChooseMonitorsCar() {
    enum Interest { Parked, InPitLane, OnTrack, OnFlyingLap };
    const auto interest = [](const CarLogic* car) {
        if (car->IsInPitSequence())
            return car->state.zone == Zone::Garage ? Parked : InPitLane;
        return car->state.sessionPhase == SessionPhase::FlyingLap ? OnFlyingLap : OnTrack;
    };
    const CarLogic* const best = *std::ranges::max_element(world->cars, {}, interest);
    const bool watches = isMonitorOn && interest(best) != Parked;
    Player().SetControlMode(watches ? ControlMode::Watching : ControlMode::MonitorStopped);
    if (!watches)
        Player().SetViewedCar(&PlayersCar());
    else if (interest(best) > interest(Player().ViewedCar()))
        Player().SetViewedCar(best);
}

void RaceWeekend::SkipSession() {
    if (progress.session == Session::Race) {
        AbandonRace();
        return End();
    }
    if (progress.overlayMode == OverlayMode::MainScreen)
        return;
    EndReplay();
    u32 practiceCount = world->weekend.practiceCount;
    if (progress.session == Session::Qualifying) {
        FinishQualifyingRounds();
        RecordQualifying();
    } else if (PlayersCar().state.bestLap.IsValid()) {
        ++practiceCount;
    }
    RewindKeepingSetup();
    world->weekend.practiceCount = practiceCount;
    callbacks.DropAll();
    FitTyres(world->weather.GetStateAtStep(i32(progress.session) + 1));
    ShowMainScreen();
}

void RaceWeekend::ShowMainScreen() {
    progress.sessionFinished = progress.playerFinished = 1;
    progress.canAdvanceTime = progress.waitingForPlayer = 0;
    progress.timeRemaining = 0;
    Player().SetViewedCar(&PlayersCar());
    ShowScreen(OverlayMode::MainScreen);
}

// To the beginning of the session, with other draws.
void RaceWeekend::RewindKeepingSetup() {
    DriverSetup setup;
    Player().GetSetup(setup);
    const i32 tyreChoice = PlayersCar().role.tyreChoice;
    restartSnapshot->Restore();
    Player().ApplySetup(setup);
    PlayersCar().role.tyreChoice = tyreChoice;
    Reseed();
    world->RefreshCarAids(CarFilter::All);
}

void RaceWeekend::Restart() {
    if (IsRoundRecorded())
        return;
    RestoreStart();
    Reseed();
    world->RefreshCarAids(CarFilter::All);
    ratings = {};
    ShowDriving();
    if (progress.session == Session::Race)
        return Player().TakeControl();
    StartSession(progress.session);
    SendPlayerToGarage();
}

void RaceWeekend::End() {
    if (isChampionship && !results.IsComplete()) {
        if (progress.session < Session::Qualifying)
            BeginSession(Session::Qualifying);
        if (progress.session < Session::Race)
            BeginSession(Session::Race);
        AbandonRace();
    }
    GarageMode::End();
}

bool RaceWeekend::OptionEnabled(ModeEvent event) const {
    using enum ModeEvent;
    if (!IsLive())
        return event != SaveReplay && GarageMode::OptionEnabled(event);

    const CarLogic& car = PlayersCar();
    const bool inRace = progress.session == Session::Race;
    const bool isOut = !inRace && !car.IsInPitSequence();
    const bool isQualifying = progress.session == Session::Qualifying && car.state.laps < lapsAfterFlyingLap;
    switch (event) {
        case Continue:
        case Replay:
            return GarageMode::OptionEnabled(event);
        case Quit:
            return inRace;
        case RestartRace:
            return inRace && ReplayEnabled();
        case SaveGame:
            return CanSaveGame();
        case RestartSession:
            return !inRace && ReplayEnabled();
        case AbandonQualificationLap:
            return isOut && isQualifying;
        case JumpToGarage:
            return isOut && !isQualifying;
        default:
            return false;
    }
}

void RaceWeekend::HandleEvent(ModeEvent event) {
    using enum ModeEvent;
    if (event == Quit || event == QuitSession)
        return isChampionship ? SkipSession() : End();
    if (event == Replay || event == StopReplay)
        return GarageMode::HandleEvent(event);
    if (event == RestartSession || event == RestartRace)
        return GarageMode::HandleEvent(ModeEvent::Restart);
    if ((event == AbandonQualificationLap || event == JumpToGarage) && IsLive() &&
        progress.session != Session::Race && !IsPlayerInGarage())
        SendPlayerToGarage();
}

void RaceWeekend::OnLapCompleted(CarLogic& car) {
    if (progress.session == Session::Race)
        OnRaceLap(car);
    else if (progress.session == Session::Qualifying)
        OnQualifyingLap(car);
    else
        OnPracticeLap(car);
}

void RaceWeekend::OnPitStopBegin(CarLogic& car) {
    GarageMode::OnPitStopBegin(car);
    if (IsLive() && &car == &PlayersCar() && progress.session == Session::Race && !car.IsRaceOver())
        Player().states.PushState("pitMenu");
}

void RaceWeekend::OnCarInGarage(CarLogic& car) {
    if (progress.session == Session::Race)
        return;
    if (progress.session == Session::Qualifying)
        OnQualifyingRunOver(car);
    else
        OnPracticeRunOver(car);
    GarageMode::OnCarInGarage(car);
}

}  // namespace corvanta
