#pragma once

#include <memory>
#include <vector>

#include "core/subscription.h"
#include "render/scene/scene_object.h"
#include "scenery/landscape/landscape_file.h"
#include "scenery/landscape/landscape_render_states.h"
#include "world/weather_state.h"

namespace corvanta {

class Camera;
class LandscapeView;

// Everything on a track that stands still: ground, buildings, trees, crowds and video screens.
class Landscape : public SceneObject {
public:
    // Null, and a line on the console, when the file is missing or damaged.
    static std::unique_ptr<Landscape> CreateFromFile(StringRef path);
    // An arcade race gets the track's arcade landscape, if there is one.
    static std::unique_ptr<Landscape> CreateForTrack(StringRef model, bool arcade);
    ~Landscape() override;

    void Render(SceneView* view) override;

    // At 0 the stands are empty and the screens black. Without a landscape the mode stays 0.
    static constexpr i32 bareMode = 0, livelyMode = 2;
    static void SetDrawMode(i32 mode);
    static i32 GetDrawMode() { return LandscapePassState::current.drawMode; }

    static inline Landscape* current = nullptr;

private:
    Landscape(LandscapeFile contents, StringRef folder);
    Texture* TextureOf(const LandscapeDrawRecord& record) const;

    void DrawDistant(Camera& camera);
    void DrawMain();
    void DrawCrowd(const LandscapeView& view);
    void DrawHighlights();
    void DrawOverlays();
    void DrawEnvMap();

    bool IsEmpty(LandscapeList list) const { return file.lists[list].first == file.lists[list].end; }
    void DrawList(LandscapeList list, int detail) const;
    void DrawHighlightList(LandscapeList list, int detail, int selection);
    void DrawRecord(size_t index, int detail) const;

    LandscapeFile file;
    std::vector<ChunkSet> chunkSets;  // one for each draw record
    OwnedTexture envMapTexture;       // for everything that cars reflect
    OwnedTexture crowdTexture;
    OwnedTexture screenTexture;
    LandscapeRenderStates states;
    const Subscription<WeatherState> weather;
};

}  // namespace corvanta
