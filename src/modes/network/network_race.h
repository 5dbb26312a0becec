#pragma once

#include <optional>

#include "modes/local_mode.h"
#include "modes/network/car_streams.h"
#include "modes/network/net_state.h"
#include "modes/network/player_names.h"
#include "online/locked_object.h"

namespace corvanta {

// A race between the games of a network session. Each runs the whole world and classifies by what it sees.
// One of them, the master, keeps the grid, sets the time of the start and simulates every car for all.
//
// network_race.cpp has the mode, race_protocol.cpp the lobby, the election of a master and the messages.
class NetworkRace final : public LocalMode, private NetworkSystem::NetworkEventHandler {
public:
    // The game must be in a session. Waits for the session's shared objects, and changes the options to what
    // a network race allows.
    NetworkRace(ServerOptions& gameOptions, const CRNetOptions& raceOptions);
    ~NetworkRace() override;  // leaves the session

    static ServerOptions& AdjustOptions(ServerOptions& gameOptions);

    void Start() override;
    void Update() override;
    void Restart() override;
    void HandleEvent(ModeEvent event) override;

    const GridConfig& Grid() const { return gridObject.body(); }  // slot i has the world's car i
    StringRef SilentPlayer() const;  // in the race: one who has sent nothing for a second, or empty
    bool FinishedInTopThree() const { return topThree; }

private:
    void Setup();
    bool ShareObjects();

    // The race.
    void ConnectCarStreams();
    void NameDriversAfterPlayers();
    void StartRace();
    void StepNetworkRace();
    void WithdrawAbandonedCars();
    void LapRule(CarLogic& car, f32 time) override;
    void OnFlag(CarLogic& car) override;
    void OnCarRetired(CarLogic& car) override;
    void ShowResults();
    bool Offers(ModeEvent event) const override;

    // The lobby.
    void SetMasterState(MasterState state);
    bool HasWaitedTooLong() const;  // in this state
    void UpdateSetUp();
    bool PublishMasterStreams();
    void EnterLobby(LobbyStep step);
    void UpdateLobby();
    void FollowGrid();
    void PlaceGridCars();
    void RaceAgain();
    void RequestSlot(int slot);
    void TakeSlot(int slot);
    bool HaveAllHadTime() const;  // to get ready; the race starts without players who aren't
    void LeaveOutTheUnready();
    bool MayStart() const;  // only the master may
    bool OnAccept();        // in the lobby; false when it is too early
    void SignalReady();
    void AnnounceStart();
    void ScheduleStart(f32 sessionTime);
    void CatchUpWithStart();

    // A master that leaves before the start is replaced.
    void StartMasterElection();
    void UpdateElection();
    void TakeOverLobby();

    // From the session.
    void OnClientLeft(u32 client) override;
    void OnMessage(u32 sender, const void* data, u32 size) override;
    void OnPlayersMessage(i32 sender, RaceMessage type, std::span<const u8> message);
    void OnMastersMessage(RaceMessage type, std::span<const u8> message);
    GridConfig& ChangeGrid();  // by the master; all get it in this step or the next

    static const LiveCall<NetworkRace> startCall, showResultsCall;

    struct Member {
        i32 id;  // as in the grid
        String name;
    };

    const CRNetOptions netOptions;
    std::vector<Member> members;  // of the session, sorted by id; nobody joins once there is a race
    Published<NetState> netState;
    MasterState receivedMasterState = MasterState::SettingUp;  // the shared object "masterstate"
    f32 stateTime = 0;                                         // of the game clock, when the state began
    std::optional<f32> slotAskedAt;                            // of the game clock
    f32 clockLead = 0;  // of the game clock over the session's, when the start was scheduled
    int mySlot = 0;
    bool gridChanged = false;
    bool topThree = false;

    LockedObject<GridConfig> gridObject;
    LockedObject<MasterStreams> streamsObject{"masterstreams"};
    std::optional<CarStreams> streams;  // once there is a world
    PlayerNames names;
};

}  // namespace corvanta
