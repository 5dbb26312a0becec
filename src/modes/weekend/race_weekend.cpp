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
        options.climate = 0;  // the forecast is drawn at random
    }
    return options;
}

}  // namespace

constinit const LiveCall<RaceWeekend> RaceWeekend::showRaceResultsCall(&RaceWeekend::ShowRaceResults),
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
    world->switches.weekendAdjustments = 1;
    progress.strategyAvailable = StrategyEnabled();
    world->state.lapTotal = LapsOfDistance();
    strategy = world->DefaultStrategy();
    progress.overlayMode = OverlayMode::MainScreen;
    StartSession(Session::FridayFirst);
    Enter(Session::FridayTest);
    restartSnapshot->Capture();
}

void RaceWeekend::AddStates() {
    constexpr f32 noticeTime = 10, lapNoticeTime = 4;  // s
    PlayerDriver& player = Player();
    AddState<AnimationState>(player, "GridWalk", AnimationBlock::GridWalk, [this] { BeginRace(); });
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
    BeginForecastWith(Session::Race);
    BeginSession(Session::Race);
}

void RaceWeekend::BeginSession(Session number) {
    constexpr u32 settlingSteps = 100;
    if (IsRoundRecorded())
        return;
    if (number < progress.session)  // the scripts start the weekend with an earlier session
        BeginForecastWith(number);
    EndReplay();
    if (number == Session::Race && progress.session == Session::Qualifying)
        qualifying.FinishRounds();
    ClearWorld();
    StartSession(number);
    StepPhysics(settlingSteps);
    if (session)
        OpenGarages();
    else
        BeginRace();
    restartSnapshot->Capture();
}

void RaceWeekend::OpenGarages() {
    world->state.startState = StartState::SessionBegun;
    world->ScheduleSessionStart();
    Player().SetViewedCar(&PlayersCar());
    SendPlayerToGarage();
    progress.timeRemaining = TimeRemaining();
    session->Begin();
}

void RaceWeekend::SkipSession() {
    if (!session) {
        AbandonRace();
        return End();
    }
    if (progress.overlayMode == OverlayMode::MainScreen)
        return;
    const bool isFirst = ForecastStep(progress.session) == 0;
    if (isFirst && world->state.phase == RacePhase::NotStarted)  // the weekend begins with the next session
        BeginForecastWith(Session(i32(progress.session) + 1));
    EndReplay();
    session->Complete();
    const u32 practiceCount = world->weekend.practiceCount;
    RewindKeepingSetup();
    world->weekend.practiceCount = practiceCount;
    callbacks.DropAll();
    FitTyres(NextSessionsWeather());
    ShowMainScreen();
}

void RaceWeekend::Enter(Session number) {
    progress.session = number;
    if (IsPractice(number))
        session = &practice;
    else if (number == Session::Qualifying)
        session = &qualifying;
    else
        session = nullptr;
}

// Clears what the last session has left: timed calls, times, pressed pedals, results, and a race's lights,
// stops and made-up grid.
void RaceWeekend::ClearWorld() {
    callbacks.DropAll();
    world->SetGridOrder(world->cars);
    for (CarLogic* car : world->cars)
        car->ForgetControls();
    world->state.lightPhase = TrackState::noLights;
    world->switches.pitCall = world->switches.strategies = 0;
    qualifying.ForgetUnfinished();
    results.Reset();
    earnedPodium = pointsFromScripts = false;
}

void RaceWeekend::StartSession(Session number) {
    Enter(number);
    progress.sessionFinished = progress.playerFinished = progress.waitingForPlayer = 0;
    AllowFailures(session ? allFailures : allFailures & ~runEnders);
    world->weather.SetForecastStep(ForecastStep(number), true);
    FitTyres(world->weather.Kind());
    PlayersCar().ChooseTyres(CarRole().tyreChoice);
    if (session)
        session->SetUp();
    else
        SetUpRace();
}

// The forecast has a step for each session of the weekend, from its first to the race. Saved games keep the
// number of steps with the options.
void RaceWeekend::BeginForecastWith(Session first) {
    options.weatherSteps = i32(Session::Race) + 1 - i32(first);
}

i32 RaceWeekend::ForecastStep(Session number) const {
    return std::max(options.weatherSteps - 1 - (i32(Session::Race) - i32(number)), 0);
}

WeatherKind RaceWeekend::NextSessionsWeather() const {
    return world->weather.GetStateAtStep(ForecastStep(Session(i32(progress.session) + 1)));
}

void RaceWeekend::FitTyres(WeatherKind kind) {
    world->FitTyresForWeather(CarFilter::All, kind, PlayersCar().role.tyreChoice);
}

// A session starts a moment after its set-up, and clears all times then. A skip can't wait for that.
void RaceWeekend::StartSessionNow() {
    if (world->state.phase != RacePhase::NotStarted)
        return;
    GameClock::SetTime(std::max(world->sessionStart, GameClock::Time()));
    callbacks.FireDue(GameClock::Time());
}

f32 RaceWeekend::TimeRemaining() const {
    return std::max(world->sessionStart + world->sessionTime - GameClock::Time(), 0.0f);
}

// Behind the main screen the world stands still.
void RaceWeekend::Update() {
    if (progress.overlayMode != OverlayMode::MainScreen)
        return GarageMode::Update();
    if (!IsStepping())
        return;
    GameClock::SetTime(GameClock::ExactTime() + GameClock::Step());
    UpdateDrivers();
    GarageMode::AfterDrivers();
}

void RaceWeekend::StepRule() {
    if (progress.overlayMode == OverlayMode::MainScreen)
        return;
    progress.timeRemaining = TimeRemaining();
    if (isMonitorOn && progress.overlayMode == OverlayMode::SessionMonitor)
        ChooseMonitorsCar();
    if (session)
        session->StepRule();
    if (!IsLive())
        return;
    if (session)
        session->AfterStep();
    else if (isCareer)
        ratings.CountIncidents(*world);
}

void RaceWeekend::LapRule(CarLogic& car, f32 time) {
    if (session)
        session->LapRule(car);
    else
        TakeFlag(car, time, LastCarRunning::TakesFlag);
}

void RaceWeekend::GarageRule(CarLogic& car) {
    if (!session)
        return;
    session->GarageRule(car);
    GarageMode::GarageRule(car);
}

void RaceWeekend::OutRule(CarLogic& car) {
    if (session)
        GarageMode::OutRule(car);
}

void RaceWeekend::OnLapCompleted(CarLogic& car) {
    if (session)
        session->OnLapCompleted(car);
}

void RaceWeekend::OnCarInGarage(CarLogic& car) {
    if (session)
        GarageMode::OnCarInGarage(car);
}

void RaceWeekend::LeaveGarage() {
    if (session && session->BeginPlayersRun())
        GarageMode::LeaveGarage();
}

void RaceWeekend::FetchPlayer() {
    if (session && !IsPlayerInGarage())
        SendPlayerToGarage();
}

void RaceWeekend::AdvanceQuarterHour() {
    constexpr u32 settlingSteps = 80;
    if (session != &practice || !progress.canAdvanceTime)
        return;
    StartSessionNow();
    practice.AdvanceQuarterHour();
    StepPhysics(settlingSteps);
}

void RaceWeekend::SkipQualifyingRuns() {
    if (session == &qualifying)
        qualifying.SkipRuns();
}

void RaceWeekend::ShowMonitor(bool on) {
    isMonitorOn = on;
    if (progress.overlayMode != OverlayMode::None)
        ChooseMonitorsCar();
}

// The television stays with a car until there is a more interesting one. While all cars are parked, the
// player sees his own.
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

void RaceWeekend::ShowMainScreen() {
    progress.sessionFinished = progress.playerFinished = 1;
    progress.canAdvanceTime = progress.waitingForPlayer = 0;
    progress.timeRemaining = 0;
    Player().SetViewedCar(&PlayersCar());
    ShowScreen(OverlayMode::MainScreen);
}

// Two cars may have the same driver, so each entry takes a car that has no place yet.
void RaceWeekend::PlaceCarsByTable(const QualifyingTable& table) {
    std::array<CarLogic*, maxRaceCars> cars;
    const auto end = std::ranges::copy(world->cars, cars.begin()).out;
    auto next = cars.begin();
    for (const QualifyingEntry& entry : table.Entries())
        if (const auto car = std::ranges::find(next, end, entry.driver, &CarLogic::driverId); car != end)
            std::rotate(next++, car, car + 1);
    world->SetGridOrder({cars.begin(), end});
}

// Back to the beginning of the session, but with new random draws.
void RaceWeekend::RewindKeepingSetup() {
    DriverSetup setup;
    Player().GetSetup(setup);
    const i32 tyreChoice = PlayersCar().role.tyreChoice;
    restartSnapshot->Restore();
    Player().ApplySetup(setup);
    PlayersCar().ChooseTyres(tyreChoice);
    UseOtherDraws();
}

void RaceWeekend::Restart() {
    if (IsRoundRecorded())
        return;
    RestoreStart();
    UseOtherDraws();
    ShowDriving();
    if (session) {
        StartSession(progress.session);
        SendPlayerToGarage();
    } else {
        ratings = {};
        Player().TakeControl();
    }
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

bool RaceWeekend::Offers(ModeEvent event) const {
    if (event == ModeEvent::Continue || event == ModeEvent::Replay)
        return GarageMode::Offers(event);
    if (session)
        return session->Offers(event);
    return event == ModeEvent::Quit || (event == ModeEvent::RestartRace && ReplayEnabled()) ||
           (event == ModeEvent::SaveGame && CanSaveGame());
}

void RaceWeekend::HandleEvent(ModeEvent event) {
    using enum ModeEvent;
    if (event == Quit || event == QuitSession)
        return isChampionship ? SkipSession() : End();
    if (event == Replay || event == StopReplay)
        return GarageMode::HandleEvent(event);
    if (event == RestartSession || event == RestartRace)
        return GarageMode::HandleEvent(ModeEvent::Restart);
    if ((event == AbandonQualificationLap || event == JumpToGarage) && IsLive())
        FetchPlayer();
}

bool RaceWeekend::StrategyEnabled() const {
    return options.fuelUsage && options.raceDistance >= shortestWithStops;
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

}  // namespace corvanta
