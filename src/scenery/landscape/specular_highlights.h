#pragma once

#include "core/maths/vector.h"
#include "render/scene/scene_object.h"
#include "render/textures/owned_texture.h"
#include "scenery/landscape/landscape_file.h"

namespace corvanta {

// How the sun glints on a track's road and barriers. The landscape draws the pass.
class SpecularHighlights : public SceneObject {
public:
    explicit SpecularHighlights(StringRef folder);  // of the track; the sun is the first global light
    ~SpecularHighlights() override;

    void BeginPass();
    void Select(int newSelection);  // a draw record's highlight
    void EndPass();

    v4f Direction(int ofSelection) const;  // towards the glint's source

    static inline SpecularHighlights* current = nullptr;

private:
    static constexpr int none = -1;

    OwnedTexture highlightTextures[LandscapeDrawRecord::highlights];
    const v4f direction;
    int selection = none;
};

}  // namespace corvanta
