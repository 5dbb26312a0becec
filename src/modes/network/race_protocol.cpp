// NetworkRace: how its games agree on the grid, the start and their master.

#include <algorithm>
#include <bit>
#include <cmath>
#include <cstring>
#include <utility>

#include "modes/network/network_race.h"

namespace corvanta {
namespace {

using Net = NetworkSystem;

constexpr StringRef masterStateName = "masterstate";

// Seconds.
constexpr f32 startDelay = 5, farthestStart = 10;
constexpr f32 slotAskingInterval = 0.5f;
constexpr f32 readyingLimit = 30;  // from the lobby's opening

i32 gridIdOf(u32 client) { return i32(Net::ClientId2GlobalClientId(client)); }
i32 ownGridId() { return gridIdOf(Net::GetMyClientId()); }
u32 allPlayers() { return Net::ClientGroup2GlobalClientId(Net::AllPlayers); }

void sendRaceMessage(u32 receiver, const auto& message) {
    Net::SendMessage(receiver, &message, sizeof message);
}

// Empty if the message has another length.
template <class Message>
std::optional<Message> readRaceMessage(std::span<const u8> bytes) {
    if (bytes.size() != sizeof(Message))
        return {};
    Message message;
    std::memcpy(static_cast<void*>(&message), bytes.data(), sizeof message);
    return message;
}

}  // namespace

// ---- Set-up

bool NetworkRace::ShareObjects() {
    if (!Net::IsCreator()) {
        Net::BroadcastMyCreation();
        Net::RequestClientIdentities();
    }
    streams.emplace(*world);
    if (!gridObject.SetUp(Net::IsCreator()) || !streamsObject.SetUp(Net::IsCreator()))
        return false;
    Net::SetNetHandler(this);
    if (Net::IsMaster())
        PublishGASObject(&receivedMasterState, sizeof receivedMasterState, masterStateName);
    else
        SubscribeGASObject(&receivedMasterState, sizeof receivedMasterState, masterStateName.hash());
    return true;
}

void NetworkRace::SetMasterState(MasterState state) {
    netState.masterState = state;
    stateTime = GameClock::Time();
    if (!Net::IsMaster())
        return;
    receivedMasterState = state;
    GASObjectSendWithPayload(GASObjectId(masterStateName.hash()), &state, sizeof state);
}

bool NetworkRace::HasWaitedTooLong() const { return GameClock::Time() - stateTime > Net::waitLimit; }

void NetworkRace::UpdateSetUp() {
    if (Net::IsMaster() ? PublishMasterStreams() : Net::GetMasterClientId() != noClient)
        EnterLobby(Net::IsMaster() ? LobbyStep::ChoosingSlot : LobbyStep::AwaitingMaster);
    else if (HasWaitedTooLong())
        LoseConnection();
}

// True once, when the master has both locks. It keeps them for as long as it stays.
bool NetworkRace::PublishMasterStreams() {
    const bool hasGrid = gridObject.AcquireLock(), hasStreams = streamsObject.AcquireLock();
    if (!hasGrid || !hasStreams)
        return false;
    streamsObject.Send(streams->PublishAllCars());
    return true;
}

// ---- The lobby

// The master has its slot before anybody else can ask for one.
void NetworkRace::EnterLobby(LobbyStep step) {
    Player().states.PopAllStates();
    Player().states.PushState("InGameLobby");
    SetMasterState(MasterState::Lobby);
    netState.lobbyStep = step;
    netState.electionStep = ElectionStep::None;
    if (Net::IsMaster())
        UpdateLobby();
}

void NetworkRace::UpdateLobby() {
    LobbyStep& step = netState.lobbyStep;
    switch (step) {
        case LobbyStep::None:
        case LobbyStep::AwaitingMaster:
            if (receivedMasterState == MasterState::Lobby)
                step = LobbyStep::ChoosingSlot;
            break;
        case LobbyStep::ChoosingSlot:
            if (const std::optional<int> kept = Grid().SlotOf(ownGridId()))
                TakeSlot(*kept);
            else if (!slotAskedAt || std::abs(GameClock::Time() - *slotAskedAt) >= slotAskingInterval)
                RequestSlot(Grid().FindFreeSlot());
            break;
        case LobbyStep::AwaitingSlot:
            if (Grid().IsHeldBy(ownGridId(), mySlot))
                TakeSlot(mySlot);
            else if (Grid().IsHeld(mySlot))
                step = LobbyStep::ChoosingSlot;
            break;
        case LobbyStep::Seated:
            if (!Net::IsMaster())
                SignalReady();
            else if (options.forceAIControl)
                OnAccept();
            break;
        case LobbyStep::AwaitingReadyBit:
            if (Grid().IsFlagged(mySlot))
                step = LobbyStep::Ready;
            break;
        case LobbyStep::Ready:
            if (!Net::IsMaster())
                break;
            if (HaveAllHadTime())
                LeaveOutTheUnready();
            if (Grid().AllFlagged())
                AnnounceStart();
            break;
    }
}

GridConfig& NetworkRace::ChangeGrid() {
    gridChanged = true;
    return gridObject.body();
}

// However many messages arrive, the master sends the grid only once a step: the server would disconnect it
// for more.
void NetworkRace::FollowGrid() {
    const bool isOwnChange = std::exchange(gridChanged, false);
    const bool hasArrived = std::exchange(gridObject.updated, false);
    if (isOwnChange)
        gridObject.Send();
    if ((isOwnChange || hasArrived) && netState.masterState == MasterState::Lobby)
        PlaceGridCars();
}

void NetworkRace::PlaceGridCars() {
    for (CarLogic* car : world->cars) {
        if (Grid().IsHeld(car->Index()))
            world->PlaceCarOnGridSlot(*car, Grid().GridPosition(car->Index()));
        else
            world->ResetCar(*car);
    }
}

void NetworkRace::RequestSlot(int slot) {
    mySlot = slot;
    slotAskedAt = GameClock::Time();
    netState.lobbyStep = LobbyStep::AwaitingSlot;
    if (Net::IsMaster())
        ChangeGrid().Claim(ownGridId(), slot, std::bit_cast<GridConfig::Choice>(streams->OwnStream()));
    else
        sendRaceMessage(Net::GetMasterClientId(),
                        JoinMessage{.slot = u32(slot), .stream = streams->OwnStream()});
}

void NetworkRace::TakeSlot(int slot) {
    mySlot = slot;
    Player().SetCar(world->cars[size_t(slot)]);
    netState.lobbyStep = LobbyStep::Seated;
}

bool NetworkRace::HaveAllHadTime() const { return GameClock::Time() - stateTime > readyingLimit; }

void NetworkRace::LeaveOutTheUnready() {
    for (int slot = 0; slot < Grid().SlotCount(); ++slot)
        if (Grid().IsHeld(slot) && !Grid().IsFlagged(slot))
            ChangeGrid().Release(Grid().GetClientId(slot));
}

// For a while the master can't start without players who are still loading.
bool NetworkRace::MayStart() const {
    const bool allAreThere = Grid().HeldCount() >= std::min(Net::GetNumberOfClients(), Grid().SlotCount());
    return Net::IsMaster() && netState.masterState == MasterState::Lobby &&
           netState.lobbyStep == LobbyStep::Seated && (allAreThere || HaveAllHadTime());
}

bool NetworkRace::OnAccept() {
    if (!Net::IsMaster())
        return true;
    if (!MayStart())
        return false;
    SignalReady();
    return true;
}

void NetworkRace::SignalReady() {
    if (Net::IsMaster()) {
        ChangeGrid().SetPlayerFlag(ownGridId(), true);
        netState.lobbyStep = LobbyStep::Ready;
    } else {
        sendRaceMessage(Net::GetMasterClientId(), ReadyMessage{.slot = u32(mySlot)});
        netState.lobbyStep = LobbyStep::AwaitingReadyBit;
    }
}

void NetworkRace::AnnounceStart() {
    const StartMessage start{.time = Net::GetSessionTime() + startDelay};
    sendRaceMessage(allPlayers(), start);
    ScheduleStart(start.time);
}

// The start goes by the session's clock, so that all games start together whatever their own clocks say.
void NetworkRace::ScheduleStart(f32 sessionTime) {
    const std::optional<int> slot = Grid().SlotOf(ownGridId());
    if (!slot || !Grid().IsFlagged(*slot)) {
        netState.lobbyStep = LobbyStep::AwaitingMaster;  // too late for this race
        return;
    }
    mySlot = *slot;
    ConnectCarStreams();
    callbacks.Schedule(startCall, this, sessionTime - Net::GetSessionTime());
    clockLead = GameClock::Time() - std::min(sessionTime, Net::GetSessionTime());
    SetMasterState(MasterState::StartScheduled);
}

// The lights go by the game clock, which stands still while the machine makes no step. The cars are held
// until the lights go out, so nothing else is missed.
void NetworkRace::CatchUpWithStart() {
    constexpr f32 largestLag = 0.1f, longestStall = 15;  // s
    const auto lag = [this] { return Net::GetSessionTime() + clockLead - GameClock::Time(); };
    if (lag() < longestStall)
        while (world->state.phase == RacePhase::NotStarted && lag() > largestLag)
            StepClock();
}

// Sends all games back to the lobby, wherever they are. Players keep their slots, but must get ready again.
void NetworkRace::RaceAgain() {
    Net::SendTinyMessage(allPlayers(), u32(RaceMessage::Restart));
    GridConfig& grid = ChangeGrid();
    for (int slot = 0; slot < grid.SlotCount(); ++slot)
        if (grid.IsHeld(slot))
            grid.SetPlayerFlag(grid.GetClientId(slot), false);
    Restart();
    EnterLobby(LobbyStep::ChoosingSlot);
}

// ---- The election. The game that gets the grid's lock becomes master.

void NetworkRace::StartMasterElection() {
    callbacks.Suppress(startCall);
    streams->Disconnect();
    SetMasterState(MasterState::Election);
    netState.electionStep = ElectionStep::Standing;
}

void NetworkRace::UpdateElection() {
    if (Net::IsMaster()) {
        if (std::exchange(netState.electionStep, ElectionStep::MasterKnown) == ElectionStep::Standing)
            Net::SendTinyMessage(allPlayers(), u32(RaceMessage::NewMaster));
        if (PublishMasterStreams())
            return TakeOverLobby();
    } else if (Net::GetMasterClientId() == noClient && gridObject.AcquireLock()) {
        Net::SetAsMaster();
    }
    if (HasWaitedTooLong())
        LoseConnection();
}

// The new master's player must start the race, even if he was ready before.
void NetworkRace::TakeOverLobby() {
    GridConfig& grid = ChangeGrid();
    for (int slot = 0; slot < grid.SlotCount(); ++slot)
        if (!Net::ClientIsValid(u32(grid.GetClientId(slot))))
            grid.Release(grid.GetClientId(slot));
    grid.SetPlayerFlag(ownGridId(), false);
    EnterLobby(LobbyStep::ChoosingSlot);
    FollowGrid();
    Net::SendTinyMessage(allPlayers(), u32(RaceMessage::MasterContinues));
}

// ---- From the session

void NetworkRace::OnClientLeft(u32 client) {
    if (Net::IsMaster())
        ChangeGrid().Release(gridIdOf(client));
    if (client != Net::GetMasterClientId() || IsOver())
        return;
    switch (netState.masterState) {
        case MasterState::Lobby:
        case MasterState::StartScheduled:
            return StartMasterElection();
        case MasterState::Racing:
        case MasterState::Results:
            return LoseConnection();  // only the master had the true state of the race
        case MasterState::SettingUp:
        case MasterState::Election:
            return End();
    }
}

void NetworkRace::OnMessage(u32 sender, const void* data, u32 size) {
    const std::span message(static_cast<const u8*>(data), size);
    const auto type =
        readRaceMessage<RaceMessage>(message.first(std::min(message.size(), sizeof(RaceMessage))));
    if (!type || IsOver() || netState.masterState == MasterState::SettingUp)
        return;
    if (Net::IsMaster())
        OnPlayersMessage(gridIdOf(sender), *type, message);
    else if (sender == Net::GetMasterClientId())
        OnMastersMessage(*type, message);
}

// Once the start is announced, a player can only leave.
void NetworkRace::OnPlayersMessage(i32 sender, RaceMessage type, std::span<const u8> message) {
    if (type == RaceMessage::Leave)
        return ChangeGrid().Release(sender);
    if (netState.masterState != MasterState::Lobby)
        return;

    if (type == RaceMessage::Join) {
        const auto join = readRaceMessage<JoinMessage>(message);
        if (join && join->stream.owner == u32(sender))
            ChangeGrid().Claim(sender, int(join->slot), std::bit_cast<GridConfig::Choice>(join->stream));
    } else if (type == RaceMessage::Ready && readRaceMessage<ReadyMessage>(message)) {
        ChangeGrid().SetPlayerFlag(sender, true);
    } else if (type == RaceMessage::NotReady) {
        ChangeGrid().SetPlayerFlag(sender, false);
    }
}

void NetworkRace::OnMastersMessage(RaceMessage type, std::span<const u8> message) {
    const MasterState state = netState.masterState;
    if (type == RaceMessage::Start && state == MasterState::Lobby) {
        const auto start = readRaceMessage<StartMessage>(message);
        if (start && std::abs(start->time - Net::GetSessionTime()) <= farthestStart)
            ScheduleStart(start->time);
    } else if (type == RaceMessage::Restart) {
        Restart();
        EnterLobby(LobbyStep::ChoosingSlot);
    } else if (type == RaceMessage::NewMaster && state == MasterState::Election) {
        netState.electionStep = ElectionStep::MasterKnown;
    } else if (type == RaceMessage::MasterContinues &&
               (state == MasterState::Election || state == MasterState::Lobby)) {
        EnterLobby(LobbyStep::ChoosingSlot);
    }
}

}  // namespace corvanta
