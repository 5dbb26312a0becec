#pragma once

#include <memory>
#include <span>
#include <vector>

#include "core/published.h"
#include "core/time.h"
#include "modes/mode_event.h"
#include "physics/physics_world.h"
#include "race/player/player_driver.h"
#include "race/race_world.h"
#include "race/replay/replay_recorder.h"
#include "world/server_blocks.h"

namespace corvanta {

// A timed call on a game mode that is a hook: it is made only in the live game. A plain BoundCallback is a
// rule, and is called in replays too.
template <class Target>
class LiveCall final : public BoundCallback<Target> {
public:
    explicit constexpr LiveCall(void (Target::*memberFunction)()) : BoundCallback<Target>(memberFunction) {}
    void Invoke(void* target) const override;
};

// The base of every game mode. It owns all that a race needs below the mode's rules: track, worlds, players,
// timed calls, recorder and snapshot. Code that shows the race follows it through the blocks "Server" and
// "ServerInit". There is one mode at a time.
class Server : public ModeHooks {
public:
    static inline Server* current = nullptr;  // while there is a mode with a race

    virtual ~Server();
    Server(const Server&) = delete;
    Server& operator=(const Server&) = delete;

    // False when options, track or saved data were refused, with a line on the console. The mode can only be
    // deleted then.
    bool IsReady() const { return ready; }

    virtual void Update() {}  // one game step
    virtual void Idle() {}    // called instead of Update while the mode is paused or stopped

    // The mode's state.
    ModeState State() const { return block.state; }
    virtual void Start();
    virtual void Pause();  // not when it has stopped. Pause, Stop and Resume do nothing when the mode is over
    void Stop() override;
    virtual void Resume();
    void PauseFromDriver() override;
    void LoseConnection();  // a network game can then only end
    bool IsOver() const { return State() == ModeState::Ended || State() == ModeState::ConnectionLost; }
    virtual void Restart() {}
    virtual void Finish() { block.state = ModeState::Finishing; }
    virtual void End();
    void ScheduleFinish(f32 delay);
    void SchedulePauseFromDriver(f32 delay) override;

    // The pause menu.
    virtual bool OptionEnabled(ModeEvent) const { return false; }
    virtual void HandleEvent(ModeEvent) {}

    // Replays.
    ReplayView View() const { return block.replayView; }
    bool IsLive() const override { return View() == ReplayView::Live; }
    virtual bool HasReplay() const;  // of more than 60 frames
    virtual bool ReplayEnabled() const { return replay != nullptr; }
    virtual void ShowReplay() {}
    virtual void LeaveReplay() {}
    virtual void ShowFullReplay() {}
    virtual void LeaveFullReplay() {}

    // Saved forms. False when the mode has none, or when it could not be written or read whole.
    virtual bool CanSaveGame() const { return false; }
    virtual bool SaveGame(Output&) { return false; }
    virtual bool LoadGame(Input&) { return false; }
    virtual bool SaveReplay(Output&) { return false; }
    virtual bool LoadReplay(Input&) { return false; }
    virtual i32 PlayersGhostSlot() const { return 0; }  // of the player whose turn it is
    virtual bool WriteGhostSlot(Output&, StringRef /*profile*/, StringRef /*name*/, i32 /*slot*/) {
        return false;
    }
    virtual bool LoadGhostSlot(Input&, i32 /*slot*/) { return false; }

    // The players.
    std::span<const std::unique_ptr<PlayerDriver>> Drivers() const { return drivers; }
    PlayerDriver* DriverAt(i32 index) const;                     // null when there is none
    PlayerDriver* FindDriverOfCar(const CarLogic& car) const;    // null for a rival's
    PlayerDriver* FindDriverByName(StringRef driverName) const;  // null if unknown
    i32 DriverIndexOf(const PlayerDriver* driver) const;         // 0 if unknown
    StringRef GetPausedDriverName() const;                       // the first who has paused, or "none"

    // Cheats for the car of the player with this name. They do nothing if there is no such player, or in a
    // replay.
    void ToggleAIControl(StringRef player) { Cheat(player, &PlayerDriver::ToggleAIControl); }
    void AdvanceOneLap(StringRef player) { Cheat(player, &PlayerDriver::AdvanceOneLap); }
    void GotoLastLap(StringRef player) { Cheat(player, &PlayerDriver::GotoLastLap); }
    void SendToLastLap(StringRef player) { Cheat(player, &PlayerDriver::SendToLastLap); }
    void MakeCarPit(StringRef player) { Cheat(player, &PlayerDriver::MakeCarPit); }
    void RetireDriver(StringRef player) { Cheat(player, &PlayerDriver::RetireDriver); }
    void RecoverCarToRacingLine(StringRef player) { Cheat(player, &PlayerDriver::RecoverCarToRacingLine); }
    void RepairFailures(StringRef player) { Cheat(player, &PlayerDriver::RepairFailures); }
    void ApplyFailure(StringRef player, u32 mask) { Cheat(player, &PlayerDriver::ApplyFailure, mask); }
    void DetachPieces(StringRef player, u32 mask) { Cheat(player, &PlayerDriver::DetachPieces, mask); }
    void AttachPieces(StringRef player, u32 mask) { Cheat(player, &PlayerDriver::AttachPieces, mask); }
    static void ToggleReverseTracking();

    StringRef Name() const { return name; }
    const ServerOptions& Options() const { return options; }
    void CopyOptions(ServerOptions& copy) const { copy = options; }
    RaceWorld& World() const { return *world; }
    ServerCallbackQueue& Callbacks() override { return callbacks; }

protected:
    Server(StringRef modeName, const ServerOptions& gameOptions, u32 firstSeed = Now());
    Server(StringRef modeName, Input& saved);  // reads what WriteOpening has written
    void WriteOpening(Output& stream) const;   // the options and the seed, which begin all saved forms
    void Refuse() { ready = false; }

    PlayerDriver& AddDriver(std::unique_ptr<PlayerDriver> driver);
    CarLogic& AddGhostCar(StringRef carName, HString driver, HString team);  // the race must have room for it

    // Timed calls on the mode. The order of the kinds is part of the saved forms.
    template <class Mode>
    void AddOwnCalls(std::initializer_list<const BoundCallback<Mode>*> calls) {
        for (const BoundCallback<Mode>* call : calls)
            callbacks.AddKind(
                *call, [this](i32) { return static_cast<Mode*>(this); }, [](const Mode*) { return 0; });
    }

    // The parts of a step, in their order.
    void StepRace();   // StepClock and StepWorld
    void StepClock();  // with the timed calls
    void StepWorld();  // the race first, then the physics
    void UpdateDrivers();
    void TickReplay();

    void StepPhysics(u32 steps);
    void Reseed(u32 newSeed = Now()) { seed = newSeed; }
    void SetView(ReplayView view) { block.replayView = view; }

    // The recorder; without one these do nothing.
    void CreateReplay(u32 frames);
    void StopReplay();
    void RequestReplayRestart() { replayRestartRequested = true; }  // at the end of this step or the next
    void RestartReplay();
    void CreateRestartSnapshot();

    ServerOptions options;
    ServerCallbackQueue callbacks;
    std::unique_ptr<TrackData> trackData;
    std::unique_ptr<PhysicsWorld> physics;
    std::unique_ptr<RaceWorld> world;
    std::vector<std::unique_ptr<PlayerDriver>> drivers;
    std::unique_ptr<ReplayRecorder> replay;
    std::unique_ptr<StateSnapshot> restartSnapshot;

private:
    void Init();
    bool LoadTrack();
    void AddCallbackKinds();
    void FillInitBlock();
    void SetState(ModeState state, bool physicsPaused);
    template <class... Arguments>
    void Cheat(StringRef player, void (PlayerDriver::*cheat)(Arguments...), Arguments... arguments) {
        PlayerDriver* const driver = FindDriverByName(player);
        if (!driver || !driver->ControlledCar() || !IsLive())
            return;
        (driver->*cheat)(arguments...);
        RecordFromHere();
    }
    void RecordFromHere();  // after a change that replaying the recorded controls wouldn't repeat

    static const LiveCall<Server> finishCall, pauseCall;

    const String name;
    Published<ServerBlock> block;
    Published<ServerInitBlock> initBlock;
    u32 startSeed = 0;
    u32 seed = 0;  // changes with each of the race's random draws
    bool ready = false;
    bool replayRestartRequested = false;
};

template <class Target>
void LiveCall<Target>::Invoke(void* target) const {
    if (Server::current->IsLive())
        BoundCallback<Target>::Invoke(target);
}

}  // namespace corvanta
