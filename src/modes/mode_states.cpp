#include "modes/mode_states.h"

#include "race/player/player_driver.h"
#include "race/race_world.h"

namespace corvanta {

void ModeCallbackState::Update(const MessageQueue::Receiver& messages) {
    InputState::Update(messages);
    if (messages.Receive(key) != 0)
        Exit();
}

void ModeCallbackState::Exit() {
    Abort();
    if (callback)
        callback();
}

void ModeCallbackState::Run(u32 pressed) {
    if (buttons == Buttons::CanPause)
        InputState::Run(pressed);
}

std::optional<Published<AnimationBlock>> AnimationState::current;

void AnimationState::Enter(f32 time) {
    current.emplace(AnimationBlock{number});
    ModeCallbackState::Enter(time);
}

void AnimationState::Exit() {
    current.reset();
    ModeCallbackState::Exit();
}

void TimedState::Update(const MessageQueue::Receiver& messages) {
    GameState::Update(messages);
    if (Elapsed() > duration)
        Exit();
}

void TurnState::Enter(f32 time) {
    GameState::Enter(time);
    lastPressed = 0;
    car = owner.ControlledCar();
    if (car)
        car->IgnorePlayer(true);
}

// `letGo` is longer than the time until the controller is read for this car.
void TurnState::Update(const MessageQueue::Receiver& messages) {
    constexpr f32 letGo = 0.2f;  // s
    constexpr f32 pressedPedal = 0.1f;
    GameState::Update(messages);
    const CarControlBlock controls = owner.Controls();
    if (controls.Throttle() < pressedPedal && !(controls.buttons & CarControlBlock::Accept))
        return;
    if (Elapsed() - lastPressed > letGo)
        Exit();
    lastPressed = Elapsed();
}

void TurnState::Exit() {
    if (car)
        car->IgnorePlayer(false);
    GameState::Exit();
}

void DirectedViewState::Update(const MessageQueue::Receiver& messages) {
    InputState::Update(messages);
    if (messages.Receive(key) != selectCar)
        return;
    if (CarLogic* const car = owner.World().GetCar(messages.Receive(key)); car && followsDirector)
        owner.SetViewedCar(car);
}

void ReplayViewState::Enter(f32 time) {
    InputState::Enter(time);
    modeBefore = owner.GetControlMode();
    owner.SetControlMode(ControlMode::Watching);
}

void ReplayViewState::Exit() {
    InputState::Exit();
    owner.SetControlMode(modeBefore);
}

void ReplayViewState::Run(u32 pressed) {
    owner.CycleViewedCar(pressed);
    InputState::Run(pressed);
}

}  // namespace corvanta
