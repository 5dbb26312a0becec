#include "models/crowd_flag_manager.h"

#include <algorithm>

#include "render/packets/object_packets.h"
#include "render/scene/scene_view.h"
#include "render/shaders/shader.h"

namespace corvanta {

namespace {

// A flag grows with its depth in the view, and moves out along its pole as it does.
Matrix enlarged(const Matrix& place, const Matrix& eye, f32 hoistOffset) {
    constexpr f32 nearScale = 1.5f, mostGrowth = 4;
    constexpr f32 growsFrom = 20, growthPerMetre = 0.01f;
    const f32 depth = dot(place.r3 - eye.r3, eye.r2);
    const f32 scale = nearScale + std::clamp((depth - growsFrom) * growthPerMetre, 0.0f, mostGrowth);
    return {place.r0 * scale, place.r1 * scale, place.r2 * scale,
            place.r3 + place.r2 * ((scale - 1) * hoistOffset)};
}

}  // namespace

void CrowdFlagManager::Init() {
    constexpr int columns = 2, rows = 5;
    constexpr f32 width = 1.6f, height = 1.2f;
    entries.clear();
    lastUpdated = 0;
    for (ClothFlag& flag : flags) {
        flag = {};
        flag.Init(columns, rows, width, height);
    }
}

FlagHandle* CrowdFlagManager::AddFlag(OwnedTexture texture) {
    ClothFlag& flag = flags[entries.size() % flagCount];
    flag.texture = texture.get();
    flag.Update();
    return &entries.emplace_back(std::move(texture), FlagHandle{.flag = &flag}).handle;
}

void CrowdFlagManager::Update() {
    lastUpdated = (lastUpdated + 1) % flagCount;
    flags[lastUpdated].Update();
}

void CrowdFlagManager::Draw(const SceneView& view) {
    Shader& shader = GetDefaultShader();
    Shader::Use(shader);
    for (const auto& [texture, handle] : entries) {
        if (!texture || !handle.placement)
            continue;
        Texture::Bind(texture.get());
        const Matrix place = enlarged(*handle.placement, view.camera.transform, handle.flag->hoistOffset);
        SetObjectTransform(shader, default_mode::tinted, place, Shader::clipping, false);
        const f32 grey = handle.brightness / 127;
        shader.SetColour({grey, grey, grey, 1});
        handle.flag->Draw();
    }
    shader.SetColour({1, 1, 1, 1});
}

}  // namespace corvanta
