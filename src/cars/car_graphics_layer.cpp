#include "cars/car_graphics_layer.h"

#include "cars/car_model.h"
#include "cars/meshes/car_graphics_manager.h"
#include "render/scene/scene_view.h"

namespace corvanta {

void CarGraphicsLayer::Render(SceneView* view) {
    if (view->ownCar && view->ownCar->viewIndex >= 0)
        view->ownCar->SetRenderFlags(CarMeshInstance::InView, true);
    CarGraphicsManager::Get().Draw(view);
}

}  // namespace corvanta
