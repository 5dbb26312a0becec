#pragma once

#include "hud/screens/caption_screen.h"
#include "modes/mode_states.h"

namespace corvanta {

// Has the session run the ceremony that the mode has published, until it finishes or the player confirms.
class AnimationScreen : public ConfirmedScreen {
public:
    using ConfirmedScreen::ConfirmedScreen;

    void Enter() override;
    void Exit() override;
    void Update(const MessageQueue::Sender& sender) override;
    void Draw(f32, f32) override {}

private:
    AnimationBlock::Number started = AnimationBlock::None;  // the block is gone before the screen is left
};

}  // namespace corvanta
