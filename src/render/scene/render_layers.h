#pragma once

#include <vector>

#include "render/scene/scene_object.h"

namespace corvanta {

// The objects of one layer, whichever scene they belong to.
struct LayerRecord {
    void Add(SceneObject* object, int passes);
    void Remove(SceneObject* object);

    std::vector<SceneObject*> all, updateList, preUpdateList, renderList;
    u32 renderEnabled = 1;
    u32 updateEnabled = 1;  // both update passes
};

// The layers that a scene uses, in drawing order, and its views. During a pass objects may come, go and
// delete themselves.
class RenderLayers {
public:
    static void Init();            // once, at the program's start
    static void ReserveRecords();  // room in the layers with many objects

    void AddLayer(RenderLayer layer);  // ignored for a layer that is already there
    void AddView(SceneView* view) { views.push_back(view); }

    void Render(SceneView* view);
    void UpdatePass();
    void PreUpdatePass();
    void RewindPass();
    void ResetAll();
    void DestroyAll();  // the scene ends

    // These hide and show layers by their position in the scenes' lists. Every new object shows all layers
    // again.
    static void ToggleLayer(int position);
    static void ShowAll();

    static LayerRecord records[renderLayers];

    std::vector<SceneView*> views;
    FrameContext frameContext;

private:
    std::vector<RenderLayer> layers;
    static bool hidden[renderLayers];  // by position
};

}  // namespace corvanta
