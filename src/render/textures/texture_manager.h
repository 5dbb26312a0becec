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
struct RenderTarget;
struct VramRegion;

// Loads, makes and names textures. Callers own them, and end them with Release and delete, or with
// DeleteTexture. Another thread may make textures while one draws; textures that are being drawn must be
// deleted on the drawing thread.
class TextureManager {
public:
    TextureManager();
    ~TextureManager();

    void SetMemory(std::unique_ptr<VramRegion> block);

    // Loads a texture by name: a ".pct" file is preferred to the ".tga" or ".mip" file. Null when it can't be
    // loaded.
    Texture* Load(StringRef name, const TextureSettings* settings);
    // Makes a texture without a picture, to be drawn into.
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

    // Drawing into textures, which are made resident; what is drawn lasts until the cache leaves the
    // texture's half. Nothing is drawn into a texture that isn't drawable, and a null source copies nothing.
    // Display buffer 1 is the one being drawn, 0 holds the previous frame. Colours have red in the low byte,
    // and 128 is full.
    static bool BeginDrawToTexture(Texture* t, int context);  // 2048 is its middle; false: nothing will show
    static void RestoreDrawTarget(int select, int context);
    static void BindFrameBuffer(int select, int context);

    // These use the second context, and leave it on the texture.
    static constexpr u32 frameTint = 0x7F7F7F7F;
    static void FillTexture(Texture* t, u32 colour);  // blended by the colour's alpha
    // The corners are in sixteenths of texels.
    static void DrawIntoTexture(Texture* t, u32 colour, int x0, int y0, int x1, int y1);
    static void CopyFrameToTexture(Texture* t, int select = 0, u32 colour = frameTint);  // the alpha stays
    static void CopyFrameToTexture(Texture* t, const RenderTarget& frame, u32 colour = frameTint);
    static void CopyTextureToPacket(Texture* destination, Texture* source);  // stretched over all of it
    static void CopyTextureToStream(SpadStream& stream, Texture* destination, Texture* source);
    static void CopyTexture(Texture* destination, SpadStream& stream, Texture* source) {
        CopyTextureToStream(stream, destination, source);
    }
    // Blends the source in by its alpha times `alpha`; the destination's alpha stays.
    static void CopyTextureToStreamWithMode(SpadStream& stream, Texture* destination, Texture* source,
                                            u8 alpha);

    TexturePool& Pool() { return *pool; }
    TextureCache& Cache() { return *cache; }

private:
    std::unique_ptr<TextureCache> cache;
    std::unique_ptr<TexturePool> pool;
    std::map<const Texture*, String> names;
    const Semaphore lock{Semaphore::Type::Mutex};  // of the names
};

}  // namespace corvanta
