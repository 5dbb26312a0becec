#pragma once

#include "core/message_queue.h"

namespace corvanta {

class PlayerDriver;

// What a player's buttons do. Of his handlers only the newest runs, in every step.
class DriverHandler {
public:
    virtual void Run(u32 pressed) = 0;  // the buttons that were not held in the step before

protected:
    ~DriverHandler() = default;
};

// A named state of a player, which his view shows as a screen. His OverlayStateMachine calls it.
class GameState {
public:
    GameState(StringRef name, PlayerDriver& player) : key(name.hash()), owner(player) {}
    virtual ~GameState() = default;
    GameState(const GameState&) = delete;
    GameState& operator=(const GameState&) = delete;

    virtual void Enter(f32 time);
    virtual void Update(const MessageQueue::Receiver& messages);  // each step while it is on top
    virtual void Exit() { finished = true; }
    virtual void Abort() { Exit(); }  // like Exit, but no callback follows

    bool IsFinished() const { return finished; }  // also before it is entered
    f32 Elapsed() const { return elapsed; }       // s

    const HString key;

protected:
    PlayerDriver& owner;

private:
    bool finished = true;
    f32 startTime = 0, elapsed = 0;
};

// A state that has its player's buttons while it is active.
class InputState : public GameState, private DriverHandler {
public:
    using GameState::GameState;

    void Enter(f32 time) override;
    void Exit() override;

protected:
    void Run(u32 pressed) override;  // the player can pause
};

}  // namespace corvanta
