#include "modes/local_mode.h"

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "core/streams/stored_values.h"
#include "database/track.h"

namespace corvanta {
namespace {

// Whether the saved state is as large as the components' state is today. Its last word is the seed, which is
// never 0, and only zeros may follow.
bool endsWithItsState(Input& saved) {
    const int size = int(ComponentRegistry::instance().GetSaveSize());
    if (saved.remaining() < size)
        return false;
    const int start = saved.seek(0, Seek::Relative);
    saved.seek(size - int(sizeof(u32)), Seek::Relative);
    const u32 seed = ValueReader(saved).get<u32>();
    bool isFilledUp = true;
    u8 bytes[1024];
    while (const int count = saved.read(bytes, sizeof bytes))
        isFilledUp &= std::all_of(bytes, bytes + count, [](u8 byte) { return byte == 0; });
    saved.seek(start, Seek::Absolute);
    return seed != 0 && isFilledUp;
}

}  // namespace

// Options without a player get one, in the first car.
ServerOptions& LocalMode::KeepPlayers(ServerOptions& gameOptions, int count) {
    if (gameOptions.playerCount == 0 && gameOptions.carCount > 0) {
        gameOptions.playerCount = 1;
        gameOptions.playerControlled[0] = 0;
    }
    gameOptions.playerCount = u8(std::min<int>(gameOptions.playerCount, count));
    const std::span slots(gameOptions.playerControlled, gameOptions.playerCount);
    for (u8 slot = 0; slot < ServerOptions::maxEntries; ++slot)
        gameOptions.drivers[slot].playerDrives = std::ranges::count(slots, slot) > 0;
    return gameOptions;
}

bool LocalMode::HasPlayers(int count) {
    if (!IsReady())
        return false;
    const std::span slots(options.playerControlled, options.playerCount);
    const auto isHisOwn = [&](u8 slot) { return std::ranges::count(slots, slot) == 1; };
    if (options.playerCount >= count && std::ranges::all_of(slots, isHisOwn))
        return true;
    std::printf("%s: the game needs %d players with a car each\n", Name().text, count);
    Refuse();
    return false;
}

PlayerDriver& LocalMode::AddPlayer(CarLogic& car, bool arcadeHandling) {
    const int index = int(drivers.size());
    const DrivingAids aids{i32(options.antiLock), options.gearbox[index], arcadeHandling};
    return AddDriver(std::make_unique<PlayerDriver>(String("player", dec(index)), car, aids));
}

// In single precision, where a tenth of 50 laps is 5 and not a little more.
i32 LocalMode::LapsOfDistance() const {
    const f32 laps = f32(world->track.laps) * options.raceDistance;
    return std::max(std::min(platform::truncToInt(std::ceil(laps)), world->track.laps), 1);
}

void LocalMode::CreateRecorder() {
    CreateReplay(replayFrames);
    for (CarLogic* car : world->Cars(CarFilter::Players))
        car->SetInputRecordChannel(&replay->AddInputChannel());
    CreateRestartSnapshot();
}

void LocalMode::ShowSavedReplay(Input& saved) {
    Server::Start();
    if (!LoadReplay(saved)) {
        Refuse();
        return;
    }
    ShowReplay();
    loadedReplay = true;
    if (IsLive()) {
        std::printf("The replay is empty\n");
        Refuse();
    }
}

void LocalMode::GiveControlToPlayers() {
    for (const auto& driver : drivers)
        driver->TakeControl();
}

void LocalMode::MarkStart() {
    restartSnapshot->Capture();
    RequestReplayRestart();
}

void LocalMode::RestoreStart() {
    RestartReplay();
    SetView(ReplayView::Live);
    for (const auto& driver : drivers)
        driver->states.PopAllStates();
    restartSnapshot->Restore();
    results.Reset();
    earnedPodium = false;
}

void LocalMode::UseOtherDraws() {
    Reseed();
    world->RefreshCarAids(CarFilter::All);
}

void LocalMode::Restart() {
    RestoreStart();
    for (const auto& driver : drivers)
        driver->SetViewedCar(driver->ControlledCar());
    GiveControlToPlayers();
}

void LocalMode::Update() {
    if (!IsStepping())
        return;
    StepRace();
    if (IsLive())
        AfterPhysics();
    UpdateDrivers();
    if (IsLive())
        AfterDrivers();
    StepRule();
    TickReplay();
}

void LocalMode::TakeFlag(CarLogic& car, f32 time, LastCarRunning rule) {
    if (car.IsRaceOver())
        return;
    const bool isLastRunning = world->cars.size() > 1 && car.state.laps > 0 && CarsRunning() == 1;
    if (car.state.racePosition == 0 &&
        (car.state.laps >= world->state.lapTotal || (isLastRunning && rule == LastCarRunning::TakesFlag)))
        DeclareRaceOver();
    if (!IsRaceOver())
        return;
    car.SetFinished();
    if (!IsLive())
        return;
    results.AddFinisher(car, time);
    OnFlag(car);
}

void LocalMode::DeclareRaceOver() {
    if (!IsRaceOver())
        world->SetPhase(RacePhase::Over);
}

int LocalMode::CarsRunning() const {
    return int(std::ranges::count(world->cars, false, &CarLogic::IsRaceOver));
}

void LocalMode::CompleteResults() {
    if (IsLive() && !results.IsComplete())
        results.Complete(*world);
}

void LocalMode::ShowResultsTo(PlayerDriver& player) {
    StopReplay();
    world->state.startState = StartState::ResultsShown;
    player.ReleaseControl();
    player.SetControlMode(ControlMode::Results);
    player.states.PushState("raceResults");
}

void LocalMode::ShowPodiumOrFinish() {
    if (earnedPodium)
        Player().states.PushState("Podium");
    else
        Finish();
}

void LocalMode::OnPitStopBegin(CarLogic& car) {
    PlayerDriver* const driver = FindDriverOfCar(car);
    if (!driver || !car.IsPlayerCar())
        return;
    driver->ReleaseControl();
    StopReplay();
}

void LocalMode::OnPitStopEnd(CarLogic& car) {
    PlayerDriver* const driver = FindDriverOfCar(car);
    if (!driver || !car.IsPlayerCar() || car.IsRaceOver())
        return;
    driver->TakeControl();
    if (std::ranges::none_of(world->Cars(CarFilter::Players), &CarLogic::IsInPitSequence))
        RequestReplayRestart();
}

bool LocalMode::OptionEnabled(ModeEvent event) const {
    if (IsLive())
        return Offers(event);
    switch (event) {
        case ModeEvent::Continue:
            return true;
        case ModeEvent::Quit:
            return loadedReplay;
        case ModeEvent::SaveReplay:
            return !loadedReplay && OffersToSaveReplay();
        case ModeEvent::StopReplay:
            return !loadedReplay;
        default:
            return false;
    }
}

bool LocalMode::Offers(ModeEvent event) const {
    switch (event) {
        case ModeEvent::Continue:
        case ModeEvent::Quit:
            return true;
        case ModeEvent::Restart:
            return ReplayEnabled();
        case ModeEvent::Replay:
            return HasReplay() && (drivers.size() == 1 || drivers[0]->paused);
        default:
            return false;
    }
}

void LocalMode::HandleEvent(ModeEvent event) {
    if (event == ModeEvent::Quit)
        End();
    else if (loadedReplay)
        return;
    else if (event == ModeEvent::Restart)
        Restart();
    else if (event == ModeEvent::Replay && IsLive())
        ShowReplay();
    else if (event == ModeEvent::StopReplay && !IsLive())
        LeaveReplay();
}

// No car changes hands here or in LeaveReplay: in a replay the car's recorded channel says who drives it, and
// afterwards the live state does.
void LocalMode::ShowReplay() {
    replay->StartPlayback();
    if (!replay->IsPlaying())
        return;
    for (const auto& driver : drivers)
        driver->states.PushState("Replay");
    SetView(ReplayView::Instant);
}

void LocalMode::LeaveReplay() {
    replay->StartRecording();
    for (const auto& driver : drivers) {
        driver->states.PopState();
        driver->SetViewedCar(driver->ControlledCar());
    }
    SetView(ReplayView::Live);
}

bool LocalMode::SaveReplay(Output& stream) {
    WriteOpening(stream);
    const u32 words[] = {options.framerate, ReplayWord()};
    stream.write(words, sizeof words);
    replay->Save(stream);
    return stream.status() == 0;
}

// If the stream ends within the two words, the recorder refuses it.
bool LocalMode::LoadReplay(Input& stream) {
    ValueReader values(stream);
    values.get<u32>();  // the frame rate, which the options have too
    const u32 word = values.get<u32>();
    if (!replay->Load(stream))
        return false;
    TakeReplayWord(word);
    return true;
}

bool LocalMode::SaveRace(Output& stream) {
    ComponentRegistry::instance().SaveAll(stream);
    return stream.status() == 0;
}

bool LocalMode::LoadRace(Input& stream) {
    if (!endsWithItsState(stream)) {
        std::printf("The saved race is from another version of the game\n");
        return false;
    }
    StateSnapshot before(ComponentRegistry::instance());
    before.Capture();
    if (!ComponentRegistry::instance().LoadAll(stream)) {
        std::printf("The saved race is cut short or damaged\n");
        before.Restore();
        return false;
    }
    RestartReplay();
    return true;
}

}  // namespace corvanta
