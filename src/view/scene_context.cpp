#include "view/scene_context.h"

#include <utility>

namespace corvanta {

SceneContext::SceneContext(const ClientOptions& clientOptions) : options(clientOptions) {
    constexpr size_t deletionsInAPass = 64;  // more only cost an allocation
    queuedDeletions.reserve(deletionsInAPass);
    for (int layer = 0; layer < renderLayers; layer++)
        layers.AddLayer(RenderLayer(layer));
    current = this;
}

SceneContext::~SceneContext() {
    if (current == this)
        current = nullptr;
}

CarModel* SceneContext::GetCar(int number) const {
    return number >= 1 && number <= int(cars.size()) ? cars[size_t(number - 1)] : nullptr;
}

void SceneContext::UnregisterQueued() {
    for (const auto& object : queuedDeletions)
        object->Unregister();
}

// By index, since a destructor may queue more.
void SceneContext::DeleteQueued() {
    for (size_t i = 0; i < queuedDeletions.size(); i++)
        std::exchange(queuedDeletions[i], nullptr);
    queuedDeletions.clear();
}

}  // namespace corvanta
