#pragma once

#include "core/subscription.h"
#include "core/text/string.h"
#include "modes/network/net_state.h"
#include "race/track_state.h"
#include "render/scene/scene_object.h"
#include "ui/draw/font.h"

namespace corvanta {

class CarModel;
class ReplayDirector;

// What the master of an online game sees until he starts the race: the watched car's figures, and the players
// who are there.
class TextHUD : public SceneObject {
public:
    explicit TextHUD(const ReplayDirector& viewDirector);

    void Render(SceneView*) override;

private:
    void drawReadouts(const CarModel& car) const;
    void drawNetwork();
    void print(i32 x, i32 y, StringRef text) const;

    const ReplayDirector& director;
    const Subscription<TrackState> race;
    const Subscription<NetState> network;
    const SharedFont font = FontForDisplay("FrontEnd/Fonts/microbus_12pt");
    String clientLine;  // room to put a player's line together
};

}  // namespace corvanta
