#include "cameras/messenger.h"

#include "core/data_registry.h"
#include "core/text/string.h"
#include "render/scene/scene_view.h"
#include "ui/draw/screen_2d.h"

namespace corvanta {

Messenger::Messenger(StringRef stateName)
    : SceneObject(RL_HUD, renders | preUpdates),
      name(stateName.hash()),
      sender(String(stateName, ".messenger")) {
    DataRegistry::Subscribe(name, &state);
}

Messenger::~Messenger() { DataRegistry::Unsubscribe(name, &state); }

void Messenger::AddScreen(HString key, std::unique_ptr<OverlayScreen> screen) {
    std::unique_ptr<OverlayScreen>& place = screens[key];
    if (active && active == place.get())
        leave();
    place = std::move(screen);
}

OverlayScreen* Messenger::Find(HString key) const {
    const auto found = screens.find(key);
    return found == screens.end() ? nullptr : found->second.get();
}

// During a pause only the menu is drawn.
void Messenger::Render(SceneView* view) {
    if (!active || active->IsHidden() || (view && view->paused))
        return;
    Begin2D();
    active->Draw(time, 1);
    End2D();
}

void Messenger::PreUpdate(FrameContext*) {
    if (active)
        active->Update(sender);

    const bool restarted = state->time < time;
    if (state->key != currentKey || restarted) {
        leave();
        active = state->key == noName ? nullptr : Find(state->key);
        if (active)
            active->Enter();
    }
    currentKey = state->key;
    time = state->time;
}

void Messenger::leave() {
    if (active)
        active->Exit();
    active = nullptr;
}

}  // namespace corvanta
