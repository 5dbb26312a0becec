#include "tests/support/test_race_mode.h"

#include <algorithm>

#include "core/streams/memory_streams.h"
#include "core/streams/stored_values.h"
#include "modes/mode_states.h"
#include "modes/rule_words.h"
#include "tests/support/sample_circuit.h"
#include "world/state_snapshot.h"

namespace corvanta {
namespace {

// The options and the seed, with which a saved game begins.
std::unique_ptr<Input> openingOf(const TestRaceSettings& settings) {
    LoadSampleDatabases();
    GameClock::SetTime(settings.clock);
    ServerOptions options("sample.options");
    options.laps = u16(settings.laps);
    options.carCount = u8(std::clamp<int>(settings.cars, 0, options.carCount));
    options.climate = settings.climate;
    options.framerate = settings.rate & 63;
    options.aiDifficulty = settings.level & 15;
    options.difficulty = 3;
    options.pitLimiter = options.launchControl = 0;
    options.fuelUsage = options.tyreWear = options.tyreHeating = options.brakeWear = options.brakeHeating = 1;
    options.engineHeating = options.rules = options.rulesRetire = options.damage = options.damageRetire = 1;
    options.playerCount = settings.playerCar >= 0;
    if (options.playerCount) {
        options.playerControlled[0] = u8(settings.playerCar);
        options.drivers[settings.playerCar].playerDrives = 1;
    }
    if (settings.change)
        settings.change(options);
    const std::string bytes = bytesOf(options, settings.seed);
    return std::make_unique<InputMem>(std::make_unique<InputMem>(bytes.data(), int(bytes.size())));
}

}  // namespace

TestRaceMode::TestRaceMode(const TestRaceSettings& settings) : LocalMode("Test race", *openingOf(settings)) {
    if (!IsReady())
        return;
    SetUp();
    if (settings.reverse)
        world->SetGridOrder(std::vector(world->cars.rbegin(), world->cars.rend()));
    if (settings.stopLap > 0)
        PlanStops(settings.stopLap);
}

TestRaceMode::TestRaceMode(Input& savedReplay) : LocalMode("Test race", savedReplay) {
    if (!IsReady())
        return;
    SetUp();
    ShowSavedReplay(savedReplay);
}

void TestRaceMode::SetUp() {
    if (options.playerCount > 0)
        AddState<ReplayViewState>(AddPlayer(CarOfPlayer(0)), "Replay");
    CreateRecorder();
    world->switches.pitStops = world->switches.pitCall = 1;
    world->switches.adjustments = 1;
    world->SetRuleFlags(CarFilter::AI, ruleWords::full);
    world->SetRuleFlags(CarFilter::Players, ruleWords::fullForPlayers);
}

void TestRaceMode::PlanStops(int lap) {
    world->switches.strategies = 1;
    for (CarLogic* car : world->cars) {
        const CarLogic* const mate = car->GetTeamMate();
        const bool isSecond = mate && mate->Index() < car->Index();
        car->SetStrategy({.stopCount = 1, .stopLaps = {lap + isSecond}});
    }
}

void TestRaceMode::Start() {
    constexpr u32 settlingSteps = 80;
    LocalMode::Start();
    StepPhysics(settlingSteps);
    world->ScheduleStartLights(0);
    GiveControlToPlayers();
    MarkStart();
}

void TestRaceMode::AfterDrivers() {
    if (CarsRunning() == 0)
        CompleteResults();
}

void TestRaceMode::Run(int steps) {
    for (int i = 0; i < steps; ++i)
        Update();
}

bool TestRaceMode::RunUntil(const std::function<bool()>& isDone, f32 seconds) {
    for (int left = int(seconds / GameClock::Step()); left > 0 && !isDone(); --left)
        Update();
    return isDone();
}

bool TestRaceMode::ReplayEndsAsLive() {
    const std::string live = raceBytes();
    ShowReplay();
    if (IsLive())
        return false;
    Run(int(replay->FrameCount()) - 1);
    StepRace();  // without the recorder, which would begin again
    const bool same = raceBytes() == live;
    LeaveReplay();
    return same;
}

bool TestRaceMode::NextStepRepeats() {
    StateSnapshot state(ComponentRegistry::instance());
    const auto step = [&] {
        state.Restore();
        StepRace();
        return raceBytes();
    };
    state.Capture();
    const std::string once = step();
    for (int further = 0; further < 10; further++)
        StepRace();
    const bool repeats = step() == once;
    state.Restore();
    return repeats;
}

std::string raceBytes() {
    const ComponentRegistry& registry = ComponentRegistry::instance();
    std::string bytes(registry.GetSaveSize(), '\0');
    OutputMem stream(bytes.data(), int(bytes.size()));
    for (const ComponentRegistry::Entry& entry : registry.Components())
        entry.component->Save(stream);
    return bytes + bytesOf(GameClock::ExactTime(), *registry.currentSeed);
}

}  // namespace corvanta
