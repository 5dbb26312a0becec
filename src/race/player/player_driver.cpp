#include "race/player/player_driver.h"

#include <algorithm>
#include <cmath>

#include "race/race_world.h"

namespace corvanta {
namespace {

constexpr i32 strongestAntiLock = 3;

// The car that a view button leads to from this one.
const CarLogic* nextToView(const CarLogic& from, u32 buttons) {
    const RaceWorld& world = from.world;
    if (buttons & CarControlBlock::ViewNext)
        return world.GetCar(from.state.nextOnTrack);
    if (buttons & CarControlBlock::ViewPrevious)
        return world.GetCar(from.state.previousOnTrack);
    if (buttons & CarControlBlock::ViewAhead)
        return world.GetCar(from.state.carAhead ? from.state.carAhead : world.Order().back() + 1);
    if (buttons & CarControlBlock::ViewBehind)
        return world.GetCar(from.state.carBehind ? from.state.carBehind : world.Order().front() + 1);
    return nullptr;
}

bool hasFiniteNumbers(const DriverSetup& setup) {
    const auto areFinite = [](std::span<const f32> numbers) {
        return std::ranges::all_of(numbers, [](f32 number) { return std::isfinite(number); });
    };
    const f32 singles[] = {setup.rideHeight, setup.steeringLock, setup.fuel, setup.fuelCapacity};
    const std::span<const f32> rows[] = {singles,       setup.gearRatios,    setup.wings,
                                         setup.rebound, setup.bump,          setup.antiRoll,
                                         setup.camber,  setup.controls.bias, setup.controls.traction};
    return std::ranges::all_of(rows, areFinite);
}

}  // namespace

constinit const BoundCallback<PlayerDriver> PlayerDriver::takeControlCall(&PlayerDriver::TakeControl),
    PlayerDriver::releaseControlCall(&PlayerDriver::ReleaseControl),
    PlayerDriver::resumeHumanDrivingCall(&PlayerDriver::ResumeHumanDriving),
    PlayerDriver::handCarToAICall(&PlayerDriver::HandCarToAI);

PlayerDriver::PlayerDriver(StringRef playerName, CarLogic& ownCar, DrivingAids drivingAids)
    : name(playerName),
      record(name.hash()),
      states(name),
      aids(drivingAids),
      world(ownCar.world),
      defaultSetup(hashStrings(name, ".defaultSetup")) {
    handlers.reserve(OverlayList::maxStates);
    SetCar(&ownCar);
    FitAids();
    if (aids.arcade)
        car->dynamics.SetTractionLevel(1);
    else
        GetSetup(defaultSetup);
}

void PlayerDriver::Update() {
    const u32 buttons = Controls().buttons & enabledButtons;
    const u32 pressed = buttons & ~heldButtons;
    heldButtons = buttons;
    record.lookBack = bool(buttons & CarControlBlock::LookBack);
    if (buttons & CarControlBlock::ControllerMissing && eventsEnabled) {
        world.mode.Stop();
        return;
    }
    if (handlers.empty())
        HandleEvent(pressed);
    else
        handlers.back()->Run(pressed);
    MeasureGaps();
    states.Update();
}

void PlayerDriver::MeasureGaps() {
    record.gapAhead = record.gapBehind = PlayerRecord::noGap;
    const CarLogic* const viewed = ViewedCar();
    if (!viewed)
        return;
    const int line = viewed->state.splitIndex;
    const f32 crossed = viewed->tracking.lineTime[line];
    if (crossed == never)
        return;
    if (viewed->state.carAhead)
        record.gapAhead = viewed->state.intervalAhead;
    if (const CarLogic* const follower = world.GetCar(viewed->state.carBehind)) {
        const f32 followed = follower->tracking.lineTime[line];
        record.gapBehind = (followed > crossed ? followed : GameClock::Time()) - crossed;
    }
}

void PlayerDriver::TakeControl() {
    record.controlFlag = record.inputEnabled = 1;
    record.controlMode = ControlMode::Driving;
    enabledButtons |= CarControlBlock::LookBack;
    ResumeHumanDriving();
}

void PlayerDriver::ReleaseControl() {
    record.controlFlag = record.inputEnabled = 0;
    enabledButtons &= ~CarControlBlock::LookBack;
    HandCarToAI();
}

void PlayerDriver::FitAids() {
    car->dynamics.SetAntiLock(aids.antiLock);
    car->dynamics.SetAutomaticGears(aids.gears == 0 || aids.arcade);
}

void PlayerDriver::ResumeHumanDriving() {
    if (!car)
        return;
    FitAids();
    car->SetAutoDrive(false);
}

void PlayerDriver::HandCarToAI() {
    if (!car)
        return;
    car->dynamics.SetAntiLock(0);
    car->dynamics.SetAutomaticGears(true);
    car->SetAutoDrive(true);
}

void PlayerDriver::SetAutoControl(bool on) {
    if (car)
        car->SetAutoDrive(on);
}

bool PlayerDriver::IsCarHumanDriven() const { return car && !car->IsAutoDriven(); }

CarLogic* PlayerDriver::ViewedCar() const { return world.GetCar(record.viewedCar); }

void PlayerDriver::SetControlledCar(CarLogic* controlled) {
    if (controlled == car)
        return;
    car = controlled;
    record.controlledCar = car ? car->state.carNumber : 0;
    input.reset();
    if (car)
        input.emplace(hashStrings(car->name, ".playerinput"));
}

void PlayerDriver::SetViewedCar(const CarLogic* viewed) {
    record.viewedCar = viewed ? viewed->state.carNumber : 0;
}

void PlayerDriver::SetCar(CarLogic* both) {
    SetControlledCar(both);
    SetViewedCar(both);
}

void PlayerDriver::CycleViewedCar(u32 buttons, Viewable viewable) {
    const CarLogic* next = ViewedCar();
    for (size_t tried = 1; next && tried < world.cars.size(); ++tried) {
        next = nextToView(*next, buttons);
        if (next && next->state.solid && next->ghost == (viewable == Viewable::Ghosts) &&
            !next->IsInPitSequence()) {
            SetViewedCar(next);
            return;
        }
    }
}

void PlayerDriver::HandleEvent(u32 buttons) {
    if (!eventsEnabled)
        return;
    if (buttons & CarControlBlock::Pause)
        RequestPause();
    if (buttons & CarControlBlock::ControllerMissing)
        world.mode.Stop();
}

void PlayerDriver::RequestPause() {
    if (!pauseAllowed)
        return;
    paused = true;
    world.mode.PauseFromDriver();
}

void PlayerDriver::SchedulePause(f32 delay) {
    paused = true;
    world.mode.SchedulePauseFromDriver(delay);
}

void PlayerDriver::Resume() {
    paused = false;
    heldButtons |= CarControlBlock::Pause;  // the press that chose to go on doesn't pause the mode again
}

void PlayerDriver::GetSetup(DriverSetup& setup) const {
    if (!car)
        return;
    car->dynamics.GetSetup(setup);
    setup.antiLock = aids.antiLock;
    setup.controls = car->driving.controlValues;
    setup.biasIndex = i32(car->GetControlOptions().biasIndex);
}

void PlayerDriver::ApplySetup(const DriverSetup& setup) {
    if (!car || !hasFiniteNumbers(setup))
        return;
    car->dynamics.ApplySetup(setup);
    car->driving.controlValues = setup.controls;
    car->SetControlOptions({u32(setup.biasIndex), setup.controls.tractionIndex});
    compound = setup.compound;
    aids.antiLock = std::clamp(setup.antiLock, 0, strongestAntiLock);
    if (IsCarHumanDriven())
        car->dynamics.SetAntiLock(aids.antiLock);
    defaultSetup = setup;
}

void PlayerDriver::SetCarStrategy(const PitStrategy& strategy) {
    if (car)
        car->SetStrategy(strategy);
}

}  // namespace corvanta
