#include "cars/effects/car_effects_budget.h"

#include <algorithm>
#include <utility>

#include "cars/car_model.h"
#include "cars/car_visual.h"
#include "cars/effects/car_effects.h"
#include "render/scene/scene_view.h"
#include "render/scene/visibility.h"
#include "view/state_sequence.h"

namespace corvanta {

namespace {

constexpr int carsWithEffects = 3, carsWithEffectsOnTelevision = 6;

bool isOnTelevision(const SceneView& view) {
    const CameraMode mode = view.director ? view.director->GetModeId() : CM_None;
    return mode == CM_Trackside || mode == CM_ReplayEditor || mode == CM_Rail;
}

bool isInSight(v4f car, const SceneView& view) {
    constexpr v4f reach{2.5f, 2.5f, 2.5f, 0};  // m
    v4f corners[8];
    BoxCorners(corners, car - reach, car + reach);
    return ClassifyBox(view.viewport.planes, corners) != culled;
}

}  // namespace

CarEffectsBudget::CarEffectsBudget(std::span<CarModel* const> cars, const Views& sceneViews)
    : SceneObject(RL_CarLogic, updates), views(sceneViews) {
    for (ViewCarList& list : lists)
        for (CarModel* car : cars)
            list.entries.push_back({car});
}

std::span<const CarEffectsBudget::CarRank> CarEffectsBudget::RanksOf(int view) const {
    return lists[size_t(view)].entries;
}

void CarEffectsBudget::ViewCarList::Follow(const SceneView& view) {
    constexpr f32 cutDistance = 10;  // m that a camera moves in one frame
    const v4f lastEye = std::exchange(eye, view.camera.transform.r3);
    hasCut = length(eye - lastEye) > cutDistance;
    for (CarRank& rank : entries) {
        const v4f way = rank.car->GetVectorFrom(eye);
        rank.key = dot(way, way);
        rank.inSight = rank.car->logic->solid && isInSight(rank.car->RigidBody().position, view);
    }
    std::ranges::sort(entries, {}, &CarRank::key);
}

// The views take turns to spend the budget, each on its next nearest car if it sees that one.
void CarEffectsBudget::Update(FrameContext*) {
    if (views.empty())
        return;
    const bool television = isOnTelevision(*views[0]);
    const std::span used = std::span(lists).first(television ? 1 : views.size());
    for (size_t i = 0; i < used.size(); i++)
        used[i].Follow(*views[i]);

    int budget = television ? carsWithEffectsOnTelevision : carsWithEffects;
    for (const CarRank& rank : used[0].entries)
        rank.car->visual->effectsEnabled = false;
    for (size_t place = 0; place < used[0].entries.size(); place++)
        for (const ViewCarList& list : used) {
            const CarRank& rank = list.entries[place];
            bool& isEnabled = rank.car->visual->effectsEnabled;
            if (budget == 0 || !rank.inSight || isEnabled)
                continue;
            isEnabled = true;
            budget--;
        }

    // After a cut, the particles of cars out of sight make room for those of the new picture.
    if (std::ranges::any_of(used, &ViewCarList::hasCut))
        for (const CarRank& rank : used[0].entries)
            if (!rank.inSight && !rank.car->visual->effectsEnabled)
                rank.car->visual->effects->Reset();
}

}  // namespace corvanta
