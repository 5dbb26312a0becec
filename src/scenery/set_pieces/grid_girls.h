#pragma once

#include "render/scene/scene_object.h"

namespace corvanta {

class AnimatedModel;

// The figures that stand before the cars on the grid. There are none yet.
class GridGirls : public SceneObject {
public:
    GridGirls() : SceneObject(RL_OrviksSkins, renders | updates) {}

    AnimatedModel* GirlOf(int /*carIndex*/) { return nullptr; }
};

}  // namespace corvanta
