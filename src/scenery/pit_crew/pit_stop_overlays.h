#pragma once

#include "core/subscription.h"
#include "race/pit/pit_anim_state.h"
#include "render/scene/scene_object.h"
#include "ui/draw/overlay_layout.h"

namespace corvanta {

class PitCrew;

// The player's part in a stop: he chooses his tyres on the way to the box, once the computer drives, and may
// cut the refuelling short.
class PitStopOverlays final : public SceneObject {
public:
    explicit PitStopOverlays(PitCrew& crew);

    bool IsPlayersStop(const CarLogicState& car) const { return service->carNumber == car.carNumber; }

    void Show();  // at the start of a stop
    void Hide();
    void Follow();  // once a frame, after the crew: reads the buttons, and tells it when the service is done

    void Render(SceneView* view) override;

private:
    void FollowFuel(u32 pressed);
    void FollowTyres(u32 pressed);
    void DrawFuelOverlay();
    void DrawTyreOverlay();

    PitCrew& owner;
    const Subscription<ServerPitAnimState> service;
    OverlayLayout tyreLayout, fuelLayout;
    int selected = 0;  // a compound
    bool choiceLocked = false;
    f32 choiceFrom = 0;  // s of the race's clock
    f32 fuelFade = 0, tyreFade = 0;
};

}  // namespace corvanta
