// CarLogic: whose controls drive the car, and what its driver's buttons do.

#include <algorithm>
#include <utility>

#include "race/car/braking_help.h"
#include "race/car/car_logic.h"
#include "race/car/race_control.h"
#include "race/pit/pit_stop_controller.h"
#include "race/race_world.h"
#include "race/replay/replay_recorder.h"

namespace corvanta {
namespace {

constexpr f32 slowestCorner = 5, standingOnGrid = 0.5f;  // m/s

// An index beyond the values that can be chosen selects the last of them.
u32 selectedIndex(u32 index, u32 count) {
    constexpr u32 room = std::extent_v<decltype(DriverSetup::ControlValues::bias)>;
    return std::min(index, std::clamp(count, 1u, room) - 1);
}

void adjust(CarLogic& car, bool up) {
    const DriverSetup::ControlValues& values = car.driving.controlValues;
    ControlOptions options = car.GetControlOptions();
    u32& index = car.driving.adjustsTraction ? options.tractionIndex : options.biasIndex;
    const u32 count = car.driving.adjustsTraction ? values.tractionCount : values.biasCount;
    const u32 present = selectedIndex(index, count);
    index = up ? selectedIndex(present + 1, count) : std::max(present, 1u) - 1;
    car.SetControlOptions(options);
}

void pressButtons(CarLogic& car, u32 pressed) {
    const RaceSwitches& switches = car.world.switches;
    const bool mayAdjust = switches.weekendAdjustments || switches.adjustments;
    if (pressed & CarControlBlock::PitRequest && switches.pitCall)
        PitStopController::OnRequestButton(car);
    else if (pressed & CarControlBlock::OtherAdjustment && mayAdjust)
        car.driving.adjustsTraction = !car.driving.adjustsTraction;
    else if (pressed & (CarControlBlock::AdjustUp | CarControlBlock::AdjustDown) && mayAdjust)
        adjust(car, pressed & CarControlBlock::AdjustUp);
}

}  // namespace

CarDriver CarLogic::FindDriver() const {
    if (channel && channel->IsPlaying())
        return channel->GetFrame().buttons & CarControlBlock::ByAI ? CarDriver::RecordedComputer
                                                                   : CarDriver::RecordedSource;
    const bool isHandedOver = driving.autoDrive || world.switches.allAI || IsInPitSequence();
    return isHandedOver && !ghost ? CarDriver::Computer : CarDriver::InputSource;
}

// A replay knows one driver for each step. So that it sees what the race saw, a change within a step takes
// effect with the next one.
void CarLogic::ChooseDriver() { driverInStep = DrivenBy(); }

CarDriver CarLogic::DrivenBy() const { return driverInStep ? *driverInStep : FindDriver(); }

CarInputSource* CarLogic::SetInputSource(CarInputSource* source) {
    driving.autoDrive = 0;
    return std::exchange(inputSource, source ? source : &defaultInput);
}

void CarLogic::IgnorePlayer(bool on) {
    if (on)
        inputSource = &defaultInput;
    else
        inputSource = &playerInput;
}

void CarLogic::SetControlOptions(ControlOptions options) {
    const DriverSetup::ControlValues& values = driving.controlValues;
    driving.controlOptions = options;
    dynamics.SetBrakeBias(values.bias[selectedIndex(options.biasIndex, values.biasCount)]);
    dynamics.SetTractionLevel(values.traction[selectedIndex(options.tractionIndex, values.tractionCount)]);
}

CarControlBlock CarLogic::ReadControls() const {
    switch (DrivenBy()) {
        case CarDriver::RecordedSource:
        case CarDriver::RecordedComputer:
            return channel->GetFrame();
        case CarDriver::Computer: {
            CarControlBlock block = aiInput.GetControls();
            block.buttons |= CarControlBlock::ByAI;  // even before the AI driver has published anything
            return block;
        }
        case CarDriver::InputSource:
            break;
    }
    // Ghosts and other machines' cars repeat what was driven, with or without help.
    const bool isHelped = world.options.brakeAssistant && inputSource == &playerInput;
    return isHelped ? WithBrakingHelp(*this, inputSource->GetControls()) : inputSource->GetControls();
}

void CarLogic::ForgetControls() {
    driving.controls = {};
    dynamics.SetControls({});
}

void CarLogic::Update() {
    const u32 heldBefore = driving.controls.buttons;
    driving.controls = ReadControls();
    if (channel)
        channel->SetFrame(driving.controls);

    UpdateRaceControl(*this);
    if (!IsAutoDriven())
        pressButtons(*this, driving.controls.buttons & ~heldBefore);
    driverInStep.reset();
    state.cornerReference = std::max(slowestCorner, aiNextSpeed);

    // The hold comes after the controls, which release a car that a player takes over from the AI.
    dynamics.SetControls(driving.controls);
    if (state.zone == Zone::Grid && !dynamics.IsHeld() && Speed() < standingOnGrid)
        dynamics.Hold();
}

}  // namespace corvanta
