#pragma once

#include <array>
#include <vector>

#include "core/subscription.h"
#include "race/car/car_logic_state.h"
#include "race/track_state.h"
#include "render/scene/scene_object.h"
#include "scenery/set_pieces/marshal_figure.h"

namespace corvanta {

std::optional<FlagSignal> SignalForStatus(u32 carStatus);  // the flag that race control shows to a car

// The flag marshals of the current track. Two figures serve all posts: a figure that is out of sight moves on
// to a post in view.
class Marshals : public SceneObject {
public:
    Marshals();

    void Render(SceneView* view) override;
    void Reset() override;
    void Rewind(FrameContext*) override { Reset(); }

    std::vector<MarshalPost> posts;
    std::array<MarshalFigure, 2> figures{MarshalFigure(true), MarshalFigure(false)};

private:
    void Reassign(MarshalFigure& figure, const SceneView& view);
    int NextFreePost(const MarshalFigure& figure) const;
    std::optional<FlagSignal> SignalAt(const MarshalPost& post);
    void Draw();

    const Subscription<TrackState> race;
    std::array<SkinTexture, 5> flagTextures;  // by MarshalFlag
    bool chequered = false;                   // the chequered flag has been called, and stays out
    size_t refreshIndex = 0;
};

}  // namespace corvanta
