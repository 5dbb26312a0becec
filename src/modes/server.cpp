#include "modes/server.h"

#include <algorithm>
#include <cstdio>
#include <utility>

#include "ai/racing_field.h"
#include "core/records/type_manager.h"
#include "core/text/text_field.h"
#include "database/team.h"
#include "database/track.h"

namespace corvanta {

constinit const LiveCall<Server> Server::finishCall(&Server::Finish), Server::pauseCall(
                                                                          &Server::PauseFromDriver);

Server::Server(StringRef modeName, const ServerOptions& gameOptions, u32 firstSeed)
    : options(gameOptions), name(modeName), startSeed(firstSeed) {
    if (const char* const fault = options.FindFault())
        std::printf("%s: the options are refused: %s\n", name.text, fault);
    else
        Init();
}

Server::Server(StringRef modeName, Input& saved) : name(modeName) {
    if (!options.ReadFromStream(saved))
        return;
    if (saved.read(&startSeed, sizeof startSeed) != sizeof startSeed)
        std::printf("%s: the saved game is cut short\n", name.text);
    else
        Init();
}

void Server::WriteOpening(Output& stream) const {
    options.WriteToStream(stream);
    stream.write(&startSeed, sizeof startSeed);
}

void Server::Init() {
    if (options.carCount == 0) {
        std::printf("%s: there are no cars on the grid\n", name.text);
        return;
    }
    if (!LoadTrack())
        return;

    current = this;
    seed = startSeed;
    ComponentRegistry::instance().currentSeed = &seed;
    GameClock::SetRate(options.framerate);
    GameClock::SetObserver([](f32 time) { current->block.time = time; });
    block.time = GameClock::Time();

    physics = std::make_unique<PhysicsWorld>(&options);
    physics->MakeCurrent();
    physics->SetRate(options.framerate);

    world = std::make_unique<RaceWorld>(*trackData->track, *trackData, *this, options);
    world->switches.allAI = options.forceAIControl;
    AddCallbackKinds();
    world->Setup(std::make_unique<RacingField>(*world));
    FillInitBlock();
    ready = true;
}

bool Server::LoadTrack() {
    const Track* const track = g_Tracks.Find(options.track);
    if (!track) {
        std::printf("%s: there is no track %s\n", name.text, hash2String(options.track.value).text);
        return false;
    }
    trackData = std::make_unique<TrackData>();
    return trackData->Load(*track);
}

void Server::AddCallbackKinds() {
    AddOwnCalls({&finishCall, &pauseCall});
    world->AddCallbackKinds();
    for (const auto* call : {&PlayerDriver::takeControlCall, &PlayerDriver::releaseControlCall,
                             &PlayerDriver::resumeHumanDrivingCall, &PlayerDriver::handCarToAICall}) {
        callbacks.AddKind(
            *call, [this](i32 index) { return DriverAt(index); },
            [this](const PlayerDriver* driver) { return DriverIndexOf(driver); });
    }
}

void Server::FillInitBlock() {
    initBlock.track = options.track;
    std::ranges::copy(options.drivers, initBlock.cars);
    std::ranges::copy(options.playerControlled, initBlock.playerSlots);
    initBlock.carCount = options.carCount;
    initBlock.playerCount = options.playerCount;
    initBlock.arcade = options.arcade == 1;
}

Server::~Server() {
    restartSnapshot.reset();
    replay.reset();
    drivers.clear();
    world.reset();
    physics.reset();
    trackData.reset();
    TypeManager::instance().ClearDocument();
    TrackEventHandlers::Destroy();
    if (current == this) {
        current = nullptr;
        ComponentRegistry::instance().currentSeed = nullptr;
        GameClock::SetObserver(nullptr);
    }
    if (ready)
        DataRegistry::Report();
}

void Server::SetState(ModeState state, bool physicsPaused) {
    block.state = state;
    physics->paused = physicsPaused;
}

void Server::Start() { SetState(ModeState::Running, false); }

void Server::Pause() {
    if (!IsOver() && State() != ModeState::Stopped)
        SetState(ModeState::Paused, true);
}

void Server::Stop() {
    if (!IsOver())
        SetState(ModeState::Stopped, true);
}

void Server::LoseConnection() {
    if (!IsOver())
        SetState(ModeState::ConnectionLost, true);
}

void Server::PauseFromDriver() { SetState(ModeState::Paused, true); }

void Server::Resume() {
    if (IsOver())
        return;
    SetState(ModeState::Running, false);
    for (const auto& driver : drivers)
        driver->Resume();
}

void Server::End() {
    world->state.startState = StartState::ModeEnded;
    block.state = ModeState::Ended;
}

void Server::ScheduleFinish(f32 delay) { callbacks.Schedule(finishCall, this, delay); }
void Server::SchedulePauseFromDriver(f32 delay) { callbacks.Schedule(pauseCall, this, delay); }

PlayerDriver& Server::AddDriver(std::unique_ptr<PlayerDriver> driver) {
    return *drivers.emplace_back(std::move(driver));
}

CarLogic& Server::AddGhostCar(StringRef carName, HString driver, HString team) {
    CarLogic& car = *world->AddCar(carName, driver, team, CarLogic::GhostCar);
    ServerOptions::Entry& entry = initBlock.cars[initBlock.carCount++];
    entry = {.team = car.team->name.hash(), .driver = car.driverId, .studio = 1};
    setTextField(entry.carName, carName);
    return car;
}

PlayerDriver* Server::DriverAt(i32 index) const {
    return u32(index) < drivers.size() ? drivers[u32(index)].get() : nullptr;
}

PlayerDriver* Server::FindDriverOfCar(const CarLogic& car) const {
    const auto found = std::ranges::find(drivers, &car, &PlayerDriver::ControlledCar);
    return found == drivers.end() ? nullptr : found->get();
}

PlayerDriver* Server::FindDriverByName(StringRef driverName) const {
    const auto found =
        std::ranges::find_if(drivers, [=](const auto& one) { return one->name == driverName; });
    return found == drivers.end() ? nullptr : found->get();
}

i32 Server::DriverIndexOf(const PlayerDriver* driver) const {
    const auto found = std::ranges::find(drivers, driver, &std::unique_ptr<PlayerDriver>::get);
    return found == drivers.end() ? 0 : i32(found - drivers.begin());
}

StringRef Server::GetPausedDriverName() const {
    const auto found = std::ranges::find(drivers, true, &PlayerDriver::paused);
    return found == drivers.end() ? StringRef("none") : StringRef((*found)->name);
}

void Server::ToggleReverseTracking() {
    g_ReverseTracking = !g_ReverseTracking;
    if (current)
        current->RecordFromHere();
}

void Server::RecordFromHere() {
    if (replay && replay->IsRecording())
        replay->Restart();
}

void Server::StepRace() {
    StepClock();
    StepWorld();
}

void Server::StepClock() {
    GameClock::Advance();
    block.time = GameClock::Time();
    callbacks.FireDue(block.time);
}

void Server::StepWorld() {
    world->Update();
    physics->Step();
}

void Server::UpdateDrivers() {
    for (const auto& driver : drivers)
        driver->Update();
}

void Server::TickReplay() {
    if (!replay)
        return;
    if (std::exchange(replayRestartRequested, false)) {
        replay->StartRecording();
        replay->Restart();
    } else {
        replay->Tick();
    }
}

void Server::StepPhysics(u32 steps) {
    for (u32 i = 0; i < steps; ++i)
        physics->Step();
}

bool Server::HasReplay() const {
    constexpr u32 fewestFrames = 61;
    return replay && replay->FrameCount() >= fewestFrames;
}

void Server::CreateReplay(u32 frames) {
    replay = std::make_unique<ReplayRecorder>(ComponentRegistry::instance(), frames);
}

void Server::StopReplay() {
    if (replay)
        replay->Stop();
    replayRestartRequested = false;
}

void Server::RestartReplay() {
    StopReplay();
    RequestReplayRestart();
}

void Server::CreateRestartSnapshot() {
    restartSnapshot = std::make_unique<StateSnapshot>(ComponentRegistry::instance());
}

}  // namespace corvanta
