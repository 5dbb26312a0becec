#include "render/scene/render_layers.h"

#include <algorithm>
#include <cstdio>

#include "render/renderer.h"
#include "render/scene/scene_view.h"

namespace corvanta {

namespace {

void reportTimeout() {
    static bool reported = false;
    if (!reported)
        std::printf("DMA timeout: Can tell you nothing!\n");
    reported = true;
}

// The list may change during the calls: if the object that was just called has gone, the next one is in its
// place.
template <class Call>
void callEach(const std::vector<SceneObject*>& list, Call call) {
    for (size_t i = 0; i < list.size();) {
        SceneObject* const object = list[i];
        call(object);
        if (i < list.size() && list[i] == object)
            i++;
    }
}

}  // namespace

constinit LayerRecord RenderLayers::records[renderLayers];
bool RenderLayers::hidden[renderLayers];

void LayerRecord::Add(SceneObject* object, int passes) {
    all.push_back(object);
    if (passes & SceneObject::updates)
        updateList.push_back(object);
    if (passes & SceneObject::preUpdates)
        preUpdateList.push_back(object);
    if (passes & SceneObject::renders)
        renderList.push_back(object);
}

void LayerRecord::Remove(SceneObject* object) {
    for (auto* list : {&all, &updateList, &preUpdateList, &renderList})
        std::erase(*list, object);
}

void RenderLayers::Init() { Renderer::SetTimeoutCallback(reportTimeout); }

void RenderLayers::ReserveRecords() {
    const auto reserve = [](LayerRecord& record, size_t objects) {
        for (auto* list : {&record.all, &record.renderList, &record.updateList})
            list->reserve(objects);
    };
    reserve(records[RL_PitCrew], 40);
    reserve(records[RL_HUD], 24);
}

void RenderLayers::AddLayer(RenderLayer layer) {
    if (std::find(layers.begin(), layers.end(), layer) == layers.end())
        layers.push_back(layer);
}

void RenderLayers::Render(SceneView* view) {
    for (size_t position = 0; position < layers.size(); position++) {
        const RenderLayer layer = layers[position];
        const bool detail = layer == RL_OrviksSkins || layer == RL_OrviksToys;
        if (hidden[position] || (detail && view->reducedDetail) || !records[layer].renderEnabled)
            continue;
        callEach(records[layer].renderList, [view](SceneObject* object) { object->Render(view); });
    }
}

void RenderLayers::UpdatePass() {
    for (const RenderLayer layer : layers)
        if (records[layer].updateEnabled)
            callEach(records[layer].updateList,
                     [this](SceneObject* object) { object->Update(&frameContext); });
}

void RenderLayers::PreUpdatePass() {
    for (const RenderLayer layer : layers)
        if (records[layer].updateEnabled)
            callEach(records[layer].preUpdateList,
                     [this](SceneObject* object) { object->PreUpdate(&frameContext); });
}

void RenderLayers::RewindPass() {
    for (const RenderLayer layer : layers)
        callEach(records[layer].all, [this](SceneObject* object) { object->Rewind(&frameContext); });
}

void RenderLayers::ResetAll() {
    for (const RenderLayer layer : layers)
        callEach(records[layer].all, [](SceneObject* object) { object->Reset(); });
}

// An object may destroy others along with itself; objects that stay are passed over.
void RenderLayers::DestroyAll() {
    for (const RenderLayer layer : layers) {
        const std::vector<SceneObject*>& all = records[layer].all;
        for (size_t i = 0; i < all.size();) {
            const size_t before = all.size();
            all[i]->Destroy();
            i = all.size() < before ? 0 : i + 1;
        }
    }
}

void RenderLayers::ToggleLayer(int position) { hidden[position] = !hidden[position]; }

void RenderLayers::ShowAll() { std::fill(std::begin(hidden), std::end(hidden), false); }

}  // namespace corvanta
