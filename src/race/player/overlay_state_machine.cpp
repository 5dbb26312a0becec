#include "race/player/overlay_state_machine.h"

#include <algorithm>

#include "core/text/string.h"
#include "platform/numbers.h"
#include "world/game_clock.h"

namespace corvanta {

OverlayStateMachine::OverlayStateMachine(StringRef playerName)
    : messages(playerName),
      overlay(hashStrings(playerName, ".overlay")),
      list(hashStrings(playerName, ".overlaylist")) {
    stack.reserve(OverlayList::maxStates);
}

void OverlayStateMachine::AddState(std::unique_ptr<GameState> state) {
    if (list.count == OverlayList::maxStates)
        return;
    list.keys[list.count++] = state->key;
    states.push_back(std::move(state));
}

void OverlayStateMachine::PushState(StringRef name) {
    const auto found = std::ranges::find(states, name.hash(), &GameState::key);
    if (found == states.end())
        return;
    GameState& state = **found;
    if (!state.IsFinished()) {
        if (stack.empty() || stack.back() != &state)
            return;
        state.Abort();
    }
    std::erase(stack, &state);
    messages.Flush();
    stack.push_back(&state);
    state.Enter(GameClock::Time());
    ShowTop();
}

void OverlayStateMachine::PopState() {
    if (stack.empty())
        return;
    if (GameState& state = TakeTop(); !state.IsFinished()) {
        messages.Flush();
        state.Exit();
    }
    ShowTop();
}

void OverlayStateMachine::PopAllStates() {
    while (!stack.empty()) {
        if (GameState& state = TakeTop(); !state.IsFinished()) {
            messages.Flush();
            state.Abort();
        }
    }
    ShowTop();
}

void OverlayStateMachine::StartFade(f32 seconds) {
    constexpr f32 stepsPerSecond = 50;  // at either rate
    overlay.fade = 1;
    fadeStep = platform::safeDivide(1, seconds * stepsPerSecond);
}

void OverlayStateMachine::Update() {
    overlay.fade = std::max(overlay.fade - fadeStep, 0.0f);
    if (!stack.empty() && !stack.back()->IsFinished())
        stack.back()->Update(messages);
    ShowTop();
}

GameState& OverlayStateMachine::TakeTop() {
    GameState& top = *stack.back();
    stack.pop_back();
    return top;
}

// The topmost state that is still active; those above it are taken off.
void OverlayStateMachine::ShowTop() {
    while (!stack.empty() && stack.back()->IsFinished())
        stack.pop_back();
    overlay.key = GetTopKey();
    overlay.time = stack.empty() ? 0 : stack.back()->Elapsed();
}

}  // namespace corvanta
