#pragma once

#include <array>
#include <memory>
#include <span>
#include <vector>

#include "core/maths/vector.h"
#include "render/scene/scene_object.h"
#include "world/client_options.h"

namespace corvanta {

class CarModel;

// Particles are expensive: only the nearest few of the cars that are in sight may have them.
class CarEffectsBudget : public SceneObject {
public:
    using Views = std::vector<std::unique_ptr<SceneView>>;
    struct CarRank {
        CarModel* car;
        f32 key = 0;  // squared metres from the camera
        bool inSight = false;
    };

    CarEffectsBudget(std::span<CarModel* const> cars, const Views& sceneViews);

    void Update(FrameContext*) override;  // between the cameras and the cars' effects

    std::span<const CarRank> RanksOf(int view) const;  // the nearest first

private:
    struct ViewCarList {
        void Follow(const SceneView& view);

        std::vector<CarRank> entries;
        v4f eye;
        bool hasCut = false;
    };

    const Views& views;
    std::array<ViewCarList, ClientOptions::maxPlayers> lists;  // of each view
};

}  // namespace corvanta
