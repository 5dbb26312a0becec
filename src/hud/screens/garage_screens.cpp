#include "hud/screens/garage_screens.h"

#include "cameras/replay_director.h"
#include "view/scene_context.h"

namespace corvanta {

bool GarageScreen::IsActive(StringRef stateName) {
    const ReplayDirector* const director = ReplayDirector::OfView(0);
    const auto* const screen =
        director ? dynamic_cast<GarageScreen*>(director->FindScreen(stateName.hash())) : nullptr;
    return screen && screen->active;
}

void RaceWeekendScreen::Exit() {
    GarageScreen::Exit();
    SceneContext::current->NotifyLayers();
}

}  // namespace corvanta
