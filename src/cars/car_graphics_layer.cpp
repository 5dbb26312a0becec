#include "cars/car_graphics_layer.h"

#include "cars/car_model.h"
#include "cars/car_visual.h"
#include "cars/effects/car_effects_budget.h"
#include "cars/effects/id_symbols.h"
#include "cars/meshes/car_graphics_manager.h"
#include "render/scene/scene_view.h"
#include "render/shaders/shader.h"
#include "view/scene_context.h"

namespace corvanta {

void CarGraphicsLayer::Render(SceneView* view) {
    if (view->ownCar && view->ownCar->viewIndex >= 0)
        view->ownCar->SetRenderFlags(CarMeshInstance::InView, true);
    CarGraphicsManager::Get().Draw(view);
    IdSymbols::Instance().Draw(view->viewport);
    if (budget)
        DrawDrivers(*view);
}

void CarGraphicsLayer::Update(FrameContext*) { IdSymbols::Instance().Update(); }

// Draws the drivers of the nearest visible cars.
void CarGraphicsLayer::DrawDrivers(SceneView& view) const {
    constexpr int drivers = 3, driversFromTrackside = 12;
    int left =
        SceneContext::current && SceneContext::current->tracksideCamera ? driversFromTrackside : drivers;
    for (const CarEffectsBudget::CarRank& rank : budget->RanksOf(view.index))
        if (rank.car->IsDrawn() && left-- > 0)
            rank.car->visual->DrawDriver(view);
    Shader::Use(GetDefaultShader());
}

}  // namespace corvanta
