#include "modes/network/network_race.h"

#include <algorithm>
#include <cstdio>

#include "database/driver.h"
#include "modes/mode_states.h"
#include "modes/rule_words.h"

namespace corvanta {
namespace {

// Lasts until the player presses accept and the mode agrees.
class AcceptState final : public InputState {
public:
    AcceptState(StringRef name, PlayerDriver& player, std::function<bool()> whenPressed)
        : InputState(name, player), agrees(std::move(whenPressed)) {}

private:
    void Run(u32 pressed) override {
        if (pressed & CarControlBlock::Accept && agrees())
            Exit();
    }

    const std::function<bool()> agrees;
};

}  // namespace

constinit const LiveCall<NetworkRace> NetworkRace::startCall(&NetworkRace::StartRace),
    NetworkRace::showResultsCall(&NetworkRace::ShowResults);

// Nothing wears or breaks: only poses and controls are sent, so the games would not agree on wear and damage.
ServerOptions& NetworkRace::AdjustOptions(ServerOptions& gameOptions) {
    gameOptions.SetRealism(false);
    gameOptions.launchControl = 1;
    gameOptions.forceClimate = 1;
    gameOptions.arcade = 0;
    std::ranges::fill(gameOptions.gearbox, 0u);
    gameOptions.BringIntoRange();
    for (u8 slot = 0; slot < gameOptions.carCount; ++slot) {
        ServerOptions::Entry& car = gameOptions.drivers[slot];
        car = {.team = car.team, .driver = car.driver};
        car.NameAfterSlot(slot);
    }
    return KeepPlayers(gameOptions, 1);
}

NetworkRace::NetworkRace(ServerOptions& gameOptions, const CRNetOptions& raceOptions)
    : LocalMode("Custom 1P", AdjustOptions(gameOptions), raceOptions.seed),
      netOptions(raceOptions),
      gridObject("gridconfig", GridConfig(options.carCount),
                 [this](const GridConfig& grid) { return grid.IsSound(options.carCount); }) {
    if (!IsReady())
        return;
    Setup();
    if (!ShareObjects()) {
        std::printf("%s: the session has no such race\n", String(Name()).text);
        Refuse();
    }
}

NetworkRace::~NetworkRace() {
    NetworkSystem::SetNetHandler(nullptr);
    NetworkSystem::ResetClientState();
}

void NetworkRace::Setup() {
    constexpr f32 failureScale = 0.5f;
    AddOwnCalls({&startCall, &showResultsCall});

    PlayerDriver& player = AddPlayer(CarOfPlayer(0));
    player.eventsEnabled = false;  // nobody can stop the others' race
    AddState<AcceptState>(player, "InGameLobby", [this] { return OnAccept(); });
    AddState<AcceptState>(player, "raceResultsNET", [] { return true; });
    AddState<ReplayViewState>(player, "FullReplay");
    AddState<ModeCallbackState>(player, "podium", [this] { Finish(); });

    for (u32 client = 0; client < ClientTable::size; ++client)
        if (NetworkSystem::ClientIsValid(client))
            members.push_back({i32(NetworkSystem::ClientId2GlobalClientId(client)), g_Clients[client].name});
    std::ranges::sort(members, {}, &Member::id);

    world->switches.allAI = false;  // until it is known who simulates
    for (CarLogic* car : world->cars)
        car->MakePlayerCar();
    world->SetRuleFlags(CarFilter::All, ruleWords::yellowOnlyForPlayers);
    world->SetCarsAidLevel(CarFilter::All, failureScale);
    world->ResetAllCars();

    CreateReplay(replayFrames);
    CreateRestartSnapshot();
    restartSnapshot->Capture();
}

void NetworkRace::Start() {
    LocalMode::Start();
    Player().states.StartFade(startFadeTime);
    stateTime = GameClock::Time();
}

void NetworkRace::Restart() {
    streams->Disconnect();
    LocalMode::Restart();
    Player().ReleaseControl();  // until the start, as before the first race
    UseOtherDraws();
    restartSnapshot->Capture();
    topThree = false;
}

bool NetworkRace::Offers(ModeEvent event) const {
    if (event == ModeEvent::SkipToRace)
        return MayStart();
    if (event == ModeEvent::Restart)
        return NetworkSystem::IsMaster() && NetworkSystem::GetNumberOfClients() > 1 &&
               netState.masterState == MasterState::Results;
    return event == ModeEvent::Continue || event == ModeEvent::Quit;
}

void NetworkRace::HandleEvent(ModeEvent event) {
    if (event == ModeEvent::Quit)
        End();
    else if (event == ModeEvent::Restart && OptionEnabled(event))
        RaceAgain();
    else if (event == ModeEvent::SkipToRace)
        OnAccept();
}

void NetworkRace::Update() {
    if (State() != ModeState::Running)
        return;
    if (NetworkSystem::GetConnectionStatus() != NetworkSystem::C_Connected || !NetworkSystem::InSession())
        return LoseConnection();

    StepClock();
    FollowGrid();
    switch (netState.masterState) {
        case MasterState::SettingUp:
            UpdateSetUp();
            break;
        case MasterState::Lobby:
            UpdateLobby();
            break;
        case MasterState::StartScheduled:
            CatchUpWithStart();
            break;
        case MasterState::Racing:
        case MasterState::Results:
            CatchUpWithStart();
            StepNetworkRace();
            break;
        case MasterState::Election:
            UpdateElection();
            break;
    }
    UpdateDrivers();
}

void NetworkRace::ConnectCarStreams() {
    world->ResetAllCars();
    PlaceGridCars();
    Player().SetCar(world->cars[size_t(mySlot)]);
    for (CarLogic* car : world->cars) {
        car->dynamics.SetAutomaticGears(true);
        car->dynamics.SetAntiLock(i32(options.antiLock));
    }
    streams->Connect(Grid(), streamsObject.body(), mySlot, options.forceAIControl);
    NameDriversAfterPlayers();
}

// A player who came too late for a car, or has left, comes last in the results, with a car that nobody has
// taken.
void NetworkRace::NameDriversAfterPlayers() {
    const auto isAbsent = [this](const Member& one) { return !Grid().SlotOf(one.id); };
    auto next = members.begin();
    const auto nextAbsent = [&] {
        next = std::find_if(next, members.end(), isAbsent);
        return next == members.end() ? next : next++;
    };
    for (const CarLogic* car : world->cars) {
        const i32 holder = Grid().GetClientId(car->Index());
        const auto player =
            holder == GridConfig::nobody ? nextAbsent() : std::ranges::find(members, holder, &Member::id);
        Driver* const driver = g_Drivers.Find(car->driverId);
        if (driver && player != members.end())
            names.Give(*driver, player->name);
    }
}

// If all cars are silent, the silent player is the master's: everything comes through the master.
StringRef NetworkRace::SilentPlayer() const {
    const auto isSilent = [this](const CarLogic* car) { return streams->IsSilent(car->Index()); };
    const auto silent = std::ranges::find_if(world->cars, isSilent);
    if (silent == world->cars.end())
        return "";
    const u32 master = NetworkSystem::GetMasterClientId();
    if (!NetworkSystem::IsMaster() && std::ranges::all_of(world->cars, isSilent) && master != noClient)
        return g_Clients[master].name;
    const Driver* const driver = g_Drivers.Find((*silent)->driverId);
    return driver ? StringRef(driver->initname) : "";
}

void NetworkRace::StartRace() {
    constexpr u32 settlingSteps = 80;
    SetMasterState(MasterState::Racing);
    StepPhysics(settlingSteps);
    Reseed(netOptions.seed);
    world->ScheduleStartLights(0);
    Player().TakeControl();
    Player().states.PopAllStates();
}

void NetworkRace::StepNetworkRace() {
    WithdrawAbandonedCars();
    streams->Receive();
    StepWorld();
    streams->Apply();
    streams->Send();
}

// The master frees the slot of a player who leaves, and that is how every game learns of it. Unless he has
// finished, positions are then counted without him.
void NetworkRace::WithdrawAbandonedCars() {
    for (CarLogic* car : world->cars) {
        if (!car->IsPresent() || Grid().IsFlagged(car->Index()))
            continue;
        streams->Drop(car->Index());
        if (!car->IsRaceOver())
            --world->state.carCount;
        car->Retire(LeftTheRace);
        car->SetAutoDrive(false);
        car->SetSolid(false);
        car->dynamics.Hold();
    }
}

// All games started at the same moment, but each sees the race with its own lead.
void NetworkRace::LapRule(CarLogic& car, f32 time) {
    TakeFlag(car, time + streams->Lead(), LastCarRunning::TakesFlag);
}

void NetworkRace::OnFlag(CarLogic& car) {
    results.Sort();
    if (FindDriverOfCar(car)) {
        topThree = car.state.racePosition < podiumPlaces;
        callbacks.Schedule(showResultsCall, this, resultsDelay);
    }
}

void NetworkRace::OnCarRetired(CarLogic& car) {
    if (world->state.phase == RacePhase::NotStarted)
        world->raceStartTime = GameClock::Time();  // so that the car's race time is 0
    results.AddRetired(car);
    results.Sort();
    if (FindDriverOfCar(car))
        callbacks.Schedule(showResultsCall, this, resultsDelay);
}

void NetworkRace::ShowResults() {
    PlayerDriver& player = Player();
    player.ReleaseControl();
    player.SetViewedCar(Leader());
    player.SetControlMode(ControlMode::Results);
    player.states.PushState("raceResultsNET");
    SetMasterState(MasterState::Results);
    world->state.startState = StartState::ResultsShown;
}

}  // namespace corvanta
