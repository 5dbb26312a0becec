#include "view/scene_context.h"

#include <algorithm>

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

void SceneContext::QueueDeletion(SceneObject* object) {
    if (std::ranges::find(queuedDeletions, object) == queuedDeletions.end())
        queuedDeletions.push_back(object);
}

void SceneContext::UnregisterQueued() {
    for (SceneObject* const object : queuedDeletions)
        object->Unregister();
}

// By index, since a destructor may queue more.
void SceneContext::DeleteQueued() {
    for (size_t i = 0; i < queuedDeletions.size(); i++)
        delete queuedDeletions[i];
    queuedDeletions.clear();
}

}  // namespace corvanta
