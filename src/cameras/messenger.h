#pragma once

#include <memory>
#include <unordered_map>

#include "cameras/overlay_screen.h"
#include "render/scene/scene_object.h"
#include "world/overlay_state.h"

namespace corvanta {

// Shows the screen that belongs to the state of a published OverlayState.
class Messenger : public SceneObject {
public:
    explicit Messenger(StringRef stateName);  // the name that the state is published under
    ~Messenger() override;

    void AddScreen(HString key, std::unique_ptr<OverlayScreen> screen);  // replaces an earlier one
    OverlayScreen* Find(HString key) const;                              // null when there is none

    int Post(i32 argument) const { return sender.Post(currentKey, argument); }  // to the present state

    bool HasRoomFor(u32 messageCount) const { return sender.HasRoomFor(messageCount); }

    void Render(SceneView* view) override;
    void PreUpdate(FrameContext*) override;

private:
    void leave();

    const HString name;
    const MessageQueue::Sender sender;
    const OverlayState* state = nullptr;
    std::unordered_map<HString, std::unique_ptr<OverlayScreen>> screens;
    OverlayScreen* active = nullptr;

    // As last read from the state.
    HString currentKey = noName;
    f32 time = 0;
};

}  // namespace corvanta
