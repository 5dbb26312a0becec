#include "frontend/graph/fe_graph_manager.h"

#include <utility>

#include "devices/input_device.h"
#include "frontend/graph/frontend_lua.h"
#include "modes/server.h"
#include "session/race_session.h"

namespace corvanta {

FEGraphManager::FEGraphManager() { initLuaHeaps(); }

FEGraphManager* FEGraphManager::get() {
    static FEGraphManager manager;
    return &manager;
}

// In place of a pause menu: start continues, select restarts and triangle quits.
bool FEGraphManager::update(bool) {
    Server* const mode = Server::current;
    const InputDevice* const pad =
        RaceSession::current ? InputDevice::Find(RaceSession::current->PauseDevice()) : nullptr;
    if (!mode || !pad)
        return false;
    const auto pressed = [pad](Button button) {
        return (pad->buttons & ~pad->previousButtons) >> button & 1;
    };
    const bool isPaused = mode->State() == ModeState::Paused || mode->State() == ModeState::Stopped;
    if (mode->State() == ModeState::Finishing && pressed(buttonStart))
        mode->Pause();
    if (!std::exchange(wasPaused, isPaused) || !isPaused)
        return false;

    for (const auto& [button, event] : {std::pair{buttonStart, ModeEvent::Continue},
                                        {buttonSelect, ModeEvent::Restart},
                                        {buttonTriangle, ModeEvent::Quit}})
        if (pressed(button)) {
            mode->HandleEvent(event);
            mode->Resume();
            RaceSession::current->NotifyLayers();
        }
    return false;
}

}  // namespace corvanta
