#pragma once

#include <array>
#include <deque>

#include "models/cloth_flag.h"
#include "render/textures/owned_texture.h"

namespace corvanta {

struct SceneView;

// One flag in the crowd. Its user sets `placement` and `brightness`.
struct FlagHandle {
    const Matrix* placement = nullptr;  // null: it isn't drawn
    ClothFlag* flag = nullptr;          // shared with other handles
    f32 brightness = 0;                 // 127 is full
};

// The flags of the crowd: three cloths serve them all.
class CrowdFlagManager {
public:
    static constexpr size_t flagCount = 3;

    CrowdFlagManager() { Init(); }
    void Init();  // forgets all handles

    // The handle is valid until the next Init. A flag whose texture is missing isn't drawn.
    FlagHandle* AddFlag(StringRef textureName) { return AddFlag(LoadOwnedTexture(textureName)); }
    FlagHandle* AddFlag(OwnedTexture texture);

    void Update();                     // steps one of the cloths, which take turns
    void Draw(const SceneView& view);  // far flags are drawn larger, so that they can be made out

    std::array<ClothFlag, flagCount> flags;

private:
    struct Entry {
        OwnedTexture texture;
        FlagHandle handle;
    };

    std::deque<Entry> entries;
    size_t lastUpdated = 0;
};

}  // namespace corvanta
