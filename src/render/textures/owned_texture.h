#pragma once

#include <memory>

#include "render/renderer.h"
#include "render/textures/texture_manager.h"

namespace corvanta {

struct ReleaseTexture {
    void operator()(Texture* t) const { Renderer::textureManager->DeleteTexture(t); }
};

// A texture of the renderer's manager that is deleted with its owner.
using OwnedTexture = std::unique_ptr<Texture, ReleaseTexture>;

// Null when it can't be loaded.
inline OwnedTexture LoadOwnedTexture(StringRef name, const TextureSettings& settings = {}) {
    return OwnedTexture(Renderer::textureManager->Load(name, &settings));
}

}  // namespace corvanta
