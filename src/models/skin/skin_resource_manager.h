#pragma once

namespace corvanta {

class TextureManager;

// Shared skins, skeletons and animations. None load yet.
class SkinResourceManager {
public:
    explicit SkinResourceManager(TextureManager*) {}
    static void Update(float /*time*/) {}
};

}  // namespace corvanta
