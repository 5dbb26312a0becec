#pragma once

#include <memory>
#include <vector>

#include "core/published.h"
#include "race/player/game_state.h"
#include "world/overlay_state.h"

namespace corvanta {

// A player's stack of states. The one on top decides which screen his view shows and what his buttons do.
// A state may push and pop others from within any of its calls.
class OverlayStateMachine {
public:
    explicit OverlayStateMachine(StringRef playerName);

    // All states are added before the player's view is built. More than OverlayList::maxStates don't fit.
    void AddState(std::unique_ptr<GameState> state);

    // Does nothing for an unknown name or a state that is active below the top. The top state starts again.
    void PushState(StringRef name);
    void PopState();      // calls its Exit
    void PopAllStates();  // calls their Abort: no callback follows
    HString GetTopKey() const { return stack.empty() ? noName : stack.back()->key; }

    void StartFade(f32 seconds);  // from black
    void Update();                // once a step

private:
    GameState& TakeTop();
    void ShowTop();

    std::vector<std::unique_ptr<GameState>> states;
    std::vector<GameState*> stack;  // a finished state waits in it until those above it are gone
    const MessageQueue::Receiver messages;
    f32 fadeStep = 0;

    Published<OverlayState> overlay;
    Published<OverlayList> list;
};

}  // namespace corvanta
