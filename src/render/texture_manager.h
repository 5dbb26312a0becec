#pragma once

#include <memory>

#include "core/string.h"
#include "render/texture.h"

namespace corvanta {

class Image;
class Input;
class MipFile;
class TextureCache;
class TexturePool;
struct VramRegion;

// Loads, makes and names textures. Callers own them: Release, then delete (or DeleteTexture).
class TextureManager {
public:
    TextureManager();
    ~TextureManager();

    void SetMemory(std::unique_ptr<VramRegion> block);

    // By name: ".pct" before all others, then ".tga" or ".mip". Null when it can't be loaded.
    Texture* Load(StringRef name, const TextureSettings* settings);
    Texture* Create(int width, int height, int bpp, const TextureSettings* settings, bool pageAligned,
                    bool translucent);
    Texture* CreateFromImage(MipFile& mip, const TextureSettings* settings);
    Texture* CreateFromResource(Input& stream);
    void Release(Texture* t);

    StringRef GetName(const Texture* t) const;  // "Unknown" without one
    void SetName(const Texture* t, StringRef name);

    TexturePool& Pool() { return *pool; }
    TextureCache& Cache() { return *cache; }

private:
    std::unique_ptr<TexturePool> pool;
    std::unique_ptr<TextureCache> cache;
};

}  // namespace corvanta
