#pragma once

#include <functional>
#include <optional>

#include "core/published.h"
#include "race/player/game_state.h"
#include "race/player/player_record.h"

namespace corvanta {

class CarLogic;

// Waits for its screen's answer, any message but 0, and then tells the mode. Popping the state tells the mode
// too, aborting it doesn't.
class ModeCallbackState : public InputState {
public:
    enum class Buttons { Ignored, CanPause };

    ModeCallbackState(StringRef name, PlayerDriver& player, std::function<void()> whenDone,
                      Buttons playersButtons = Buttons::CanPause)
        : InputState(name, player), callback(std::move(whenDone)), buttons(playersButtons) {}

    void Update(const MessageQueue::Receiver& messages) override;
    void Exit() override;
    void Abort() override { InputState::Exit(); }

private:
    void Run(u32 pressed) override;

    const std::function<void()> callback;  // may be empty
    const Buttons buttons;
};

// The ceremony that is under way, published as "Animation".
struct AnimationBlock {
    static constexpr const char* name = "Animation";
    enum Number : i32 { None, GridWalk, Podium };

    Number number = None;
};
static_assert(sizeof(AnimationBlock) == 4);

// A ceremony. After an abort its block stays published until the next ceremony begins or the state is
// deleted.
class AnimationState : public ModeCallbackState {
public:
    AnimationState(StringRef name, PlayerDriver& player, AnimationBlock::Number animation,
                   std::function<void()> whenDone)
        : ModeCallbackState(name, player, std::move(whenDone), Buttons::Ignored), number(animation) {}
    ~AnimationState() override { current.reset(); }

    void Enter(f32 time) override;
    void Exit() override;

private:
    static std::optional<Published<AnimationBlock>> current;

    const AnimationBlock::Number number;
};

// A notice that disappears by itself. The player's buttons do what they did before.
class TimedState : public GameState {
public:
    TimedState(StringRef name, PlayerDriver& player, f32 seconds)
        : GameState(name, player), duration(seconds) {}

    void Update(const MessageQueue::Receiver& messages) override;

private:
    const f32 duration;
};

// The player's turn at a controller that another player may still be holding. The car takes no input until
// the throttle and confirm have been released and one of them is pressed again.
class TurnState : public GameState {
public:
    using GameState::GameState;

    void Enter(f32 time) override;
    void Update(const MessageQueue::Receiver& messages) override;
    void Exit() override;

private:
    CarLogic* car = nullptr;  // by the exit, the player may already have the next car
    f32 lastPressed = 0;      // s after the state was entered
};

// Until it is popped, the player can only pause.
class WaitState : public InputState {
public:
    using InputState::InputState;
};

// Until it is popped, the player can't even pause.
class BlockingState : public InputState {
public:
    using InputState::InputState;

private:
    void Run(u32) override {}
};

// The television director chooses the viewed car.
class DirectedViewState : public InputState {
public:
    static constexpr i32 selectCar = 25;  // a message; the next one is the car's number

    using InputState::InputState;

    void Update(const MessageQueue::Receiver& messages) override;

protected:
    bool followsDirector = true;  // else its requests are dropped
};

// The player watches through the television cameras. His buttons or the director choose the car.
class ReplayViewState : public DirectedViewState {
public:
    using DirectedViewState::DirectedViewState;

    void Enter(f32 time) override;
    void Exit() override;

private:
    void Run(u32 pressed) override;

    ControlMode modeBefore = ControlMode::Driving;
};

}  // namespace corvanta
