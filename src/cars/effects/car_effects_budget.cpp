#include "cars/effects/car_effects_budget.h"

#include <algorithm>
#include <utility>

#include "cars/car_model.h"
#include "cars/car_visual.h"
#include "render/scene/scene_view.h"
#include "view/state_sequence.h"

namespace corvanta {

namespace {

constexpr int carsWithEffects = 3, carsWithEffectsOnTelevision = 6;

}  // namespace

CarEffectsBudget::CarEffectsBudget(std::span<CarModel* const> cars, int viewCount)
    : SceneObject(RL_CarGraphics, updates), views(size_t(viewCount)) {
    for (ViewCarList& list : views)
        for (CarModel* car : cars)
            list.entries.push_back({car});
}

void CarEffectsBudget::RefreshView(const SceneView& view) {
    if (size_t(view.index) >= views.size())
        return;
    const CameraMode mode = view.director ? view.director->GetModeId() : CM_None;
    ViewCarList& list = views[size_t(view.index)];
    list.television = mode == CM_Trackside || mode == CM_ReplayEditor || mode == CM_Rail;
    list.eye = view.camera.transform.r3;
    list.fresh = true;
    for (CarRank& rank : list.entries)
        rank.drawn = rank.car->IsDrawn();
}

std::span<const CarEffectsBudget::CarRank> CarEffectsBudget::RanksOf(int view) const {
    return size_t(view) < views.size() ? views[size_t(view)].entries : std::span<const CarRank>();
}

// The views take turns, each with its next nearest car; a car's last turn decides.
void CarEffectsBudget::Update(FrameContext*) {
    size_t shown = 0;  // a full screen leaves out all views but the first
    while (shown < views.size() && std::exchange(views[shown].fresh, false))
        shown++;
    if (shown == 0)
        return;
    const std::span<ViewCarList> used = std::span(views).first(views[0].television ? 1 : shown);
    for (ViewCarList& list : used) {
        for (CarRank& rank : list.entries) {
            const v4f way = rank.car->GetVectorFrom(list.eye);
            rank.key = dot(way, way);
        }
        std::ranges::sort(list.entries, {}, &CarRank::key);
    }

    int budget = views[0].television ? carsWithEffectsOnTelevision : carsWithEffects;
    for (size_t place = 0; place < views[0].entries.size(); place++)
        for (const ViewCarList& list : used) {
            const CarRank& rank = list.entries[place];
            rank.car->visual->effectsEnabled = budget > 0 && rank.drawn;
            budget -= rank.car->visual->effectsEnabled;
        }
}

}  // namespace corvanta
