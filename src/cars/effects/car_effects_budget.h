#pragma once

#include <span>
#include <vector>

#include "core/maths/vector.h"
#include "render/scene/scene_object.h"

namespace corvanta {

class CarModel;

// Particles are dear: only the nearest few of the cars that are seen may have them.
class CarEffectsBudget : public SceneObject {
public:
    struct CarRank {
        CarModel* car;
        f32 key = 0;         // squared metres from the camera
        bool drawn = false;  // in the view's last picture
    };

    CarEffectsBudget(std::span<CarModel* const> cars, int viewCount);

    void RefreshView(const SceneView& view);  // when its cars have been drawn
    void Update(FrameContext*) override;

    std::span<const CarRank> RanksOf(int view) const;  // the nearest first

private:
    struct ViewCarList {
        std::vector<CarRank> entries;
        v4f eye;
        bool television = false;  // it watches from beside the track
        bool fresh = false;       // it has been drawn since the last update
    };

    std::vector<ViewCarList> views;
};

}  // namespace corvanta
