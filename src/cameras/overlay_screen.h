#pragma once

#include "core/message_queue.h"

namespace corvanta {

// A screen over the picture of one view, such as the results of a race.
class OverlayScreen {
public:
    explicit OverlayScreen(HString stateKey) : id(stateKey) {}
    virtual ~OverlayScreen() = default;

    virtual void Enter() {}                              // the screen appears
    virtual void Exit() {}                               // the screen disappears
    virtual bool IsHidden() const { return false; }      // then it draws nothing
    virtual void Update(const MessageQueue::Sender&) {}  // each frame while it is shown
    virtual void Draw(f32 time, f32 scale) = 0;          // after Begin2D; `time` is s since the state began

protected:
    static constexpr i32 finished = 1;  // the message that ends a waiting state

    const HString id;  // key of the state that shows the screen and gets its messages
};

}  // namespace corvanta
