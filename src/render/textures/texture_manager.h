#pragma once

#include <map>
#include <memory>

#include "core/semaphore.h"
#include "core/text/string.h"
#include "render/textures/texture.h"

namespace corvanta {

class Image;
class Input;
class MipFile;
class TextureCache;
class TexturePool;
struct VramRegion;

// Loads, makes and names textures. Callers own them: Release, then delete (or DeleteTexture). Another thread
// may make textures while one draws; textures that are being drawn go on the drawing thread.
class TextureManager {
public:
    TextureManager();
    ~TextureManager();

    void SetMemory(std::unique_ptr<VramRegion> block);

    // By name: ".pct" before all others, then ".tga" or ".mip". Null when it can't be loaded.
    Texture* Load(StringRef name, const TextureSettings* settings);
    // Without a picture, to be drawn into.
    Texture* Create(int width, int height, int bpp, const TextureSettings* settings, bool pageAligned,
                    bool translucent);
    Texture* CreateFromImage(const MipFile& mip, const TextureSettings* settings);
    Texture* CreateFromResource(Input& stream);
    void Release(Texture* t);
    void DeleteTexture(Texture* t);  // null is ignored

    StringRef GetName(const Texture* t) const;  // "Unknown" without one
    void SetName(const Texture* t, StringRef name);

    // Binds a texture in a drawing context, 0 or 1. A null texture is ignored.
    static void EmitRegisters(Texture* t, int context);

    TexturePool& Pool() { return *pool; }
    TextureCache& Cache() { return *cache; }

private:
    std::unique_ptr<TextureCache> cache;
    std::unique_ptr<TexturePool> pool;
    std::map<const Texture*, String> names;
    const Semaphore lock{Semaphore::Type::Mutex};  // of the names
};

}  // namespace corvanta
