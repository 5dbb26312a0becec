#pragma once

#include <memory>
#include <utility>
#include <vector>

#include "core/text/string.h"
#include "render/packets/gs_register_packet.h"

namespace corvanta {

class Texture;
class TextureManager;

// Something that models share: a skeleton, a skin, rigid parts or an animation.
class SkinResource {
public:
    SkinResource() = default;
    SkinResource(const SkinResource&) {}  // a copy is not registered
    SkinResource& operator=(const SkinResource&) = delete;
    virtual ~SkinResource() = default;

    HString nameHash = noName;
    i32 refCount = 0;
};

// Keeps shared resources and their textures as long as anything refers to them, and measures the time by
// which animations advance. Main thread only.
class SkinResourceManager {
public:
    static constexpr f32 usualStep = 1.0f / 60;  // seconds

    explicit SkinResourceManager(TextureManager* textures);  // becomes g_SkinResourceManager
    ~SkinResourceManager();
    SkinResourceManager(const SkinResourceManager&) = delete;
    SkinResourceManager& operator=(const SkinResourceManager&) = delete;

    // Register and Find give the caller one reference. The last Release deletes the resource.
    template <class Kind>
    Kind* Register(std::unique_ptr<Kind> resource, StringRef name) {
        resource->nameHash = name.hash();
        AddReference(resource.get());
        return resource.release();
    }
    template <class Kind>
    Kind* Find(StringRef name) {
        const HString hash = name.hash();
        for (const auto& resource : resources)
            if (Kind* const found =
                    resource->nameHash == hash ? dynamic_cast<Kind*>(resource.get()) : nullptr) {
                AddReference(found);
                return found;
            }
        return nullptr;
    }
    void AddReference(SkinResource* resource);
    void Release(SkinResource* resource);  // null is ignored

    // Unless `asIs` is set, a name is that of a file in the texture folder, and gets the extension ".mip".
    void SetTexturePath(StringRef folder) { texturePath = folder; }
    String BuildTexturePath(StringRef name, bool asIs) const;
    Texture* LoadTexture(StringRef name, bool asIs);  // with one reference; null when it is missing
    bool ReleaseTexture(Texture* t);  // true: that was the last reference, and the texture is deleted
    Texture* FindCachedTexture(StringRef path, u32 textureFunction) const;
    // Takes over a texture that was made elsewhere, as yet without references.
    void CacheTexture(StringRef path, Texture* t);
    void AddTextureReference(Texture* t);      // textures that aren't cached are never counted
    bool ReleaseTextureReference(Texture* t);  // true: that was the last, and the caller owns it now

    // One of these two is called once a frame.
    void Tick(f32 now);
    void Update(bool paused);  // by the system's clock

    i32 framePhase = 0;  // alternately 0 and 1
    f32 timeStep = usualStep;
    Texture* overrideTexture = nullptr;  // the picture that overlays reflect, if a caller has set one

    GsRegisterPacket additiveBlendPacket, normalBlendPacket;
    GsRegisterPacket alphaTestPacket;  // depth is written only where the picture is solid
    GsRegisterPacket noDepthWritePacket;

private:
    struct TextureCacheEntry {
        HString nameHash;
        Texture* texture;
        i32 refCount = 0;
    };

    TextureManager* textureManager;
    std::vector<std::unique_ptr<SkinResource>> resources;
    std::vector<TextureCacheEntry> textureCache;  // the newest first
    String texturePath;
    f32 lastTime = 0;
};

inline SkinResourceManager* g_SkinResourceManager = nullptr;  // the only instance, shared by all figures

// One reference to a texture of the manager, or none.
class SkinTexture {
public:
    SkinTexture() = default;
    SkinTexture(StringRef name, bool asIs) : texture(g_SkinResourceManager->LoadTexture(name, asIs)) {}
    explicit SkinTexture(Texture* t) : texture(t) { g_SkinResourceManager->AddTextureReference(t); }
    SkinTexture(const SkinTexture& other) : SkinTexture(other.texture) {}
    SkinTexture& operator=(SkinTexture other) {
        std::swap(texture, other.texture);
        return *this;
    }
    ~SkinTexture() {
        if (texture)
            g_SkinResourceManager->ReleaseTexture(texture);
    }

    operator Texture*() const { return texture; }

private:
    Texture* texture = nullptr;
};

}  // namespace corvanta
