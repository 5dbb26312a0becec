#include "race/player/game_state.h"

#include "race/player/player_driver.h"
#include "world/game_clock.h"

namespace corvanta {

void GameState::Enter(f32 time) {
    finished = false;
    startTime = time;
    elapsed = 0;
}

void GameState::Update(const MessageQueue::Receiver&) { elapsed = GameClock::Time() - startTime; }

void InputState::Enter(f32 time) {
    GameState::Enter(time);
    owner.PushHandler(*this);
}

void InputState::Exit() {
    owner.RemoveHandler(*this);
    GameState::Exit();
}

void InputState::Run(u32 pressed) { owner.HandleEvent(pressed); }

}  // namespace corvanta
