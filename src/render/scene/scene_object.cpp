#include "render/scene/scene_object.h"

#include "render/scene/render_layers.h"
#include "render/scene/scene_group.h"

namespace corvanta {

SceneObject::SceneObject(RenderLayer ownLayer, int passes) : layer(ownLayer) {
    RenderLayers::records[layer].Add(this, passes);
    RenderLayers::ShowAll();
}

SceneObject::~SceneObject() { SceneObject::Unregister(); }

void SceneObject::Unregister() { RenderLayers::records[layer].Remove(this); }

void SceneObject::Destroy() {
    if (ownerGroup)
        ownerGroup->End(*this);
}

void SceneObject::Reregister(int passes) {
    Unregister();
    RenderLayers::records[layer].Add(this, passes);
}

}  // namespace corvanta
