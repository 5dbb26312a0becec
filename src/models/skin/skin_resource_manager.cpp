#include "models/skin/skin_resource_manager.h"

#include <algorithm>
#include <cstdio>

#include "core/time.h"
#include "platform/gs_values.h"
#include "render/packets/master_chain.h"
#include "render/textures/texture_manager.h"

namespace corvanta {

SkinResourceManager::SkinResourceManager(TextureManager* textures) : textureManager(textures) {
    g_SkinResourceManager = this;
    const auto build = [](GsRegisterPacket& packet, u32 number, u64 value) {
        packet.Begin();
        packet.Set(number, value);
        packet.End();
    };
    build(normalBlendPacket, gs::ALPHA_1, gs::blendByAlpha);
    build(additiveBlendPacket, gs::ALPHA_1, gs::alpha(0, 2, 0, 1));
    build(alphaTestPacket, gs::TEST_1, gs::depthGreaterOrEqual | gs::depthWhereSolid);
    build(noDepthWritePacket, gs::TEST_1, gs::depthGreaterOrEqual | gs::keepDepth);
}

SkinResourceManager::~SkinResourceManager() {
    resources.clear();  // they release their textures
    g_SkinResourceManager = nullptr;
}

void SkinResourceManager::AddReference(SkinResource* resource) {
    if (resource->refCount++ == 0)
        resources.emplace_back(resource);
}

void SkinResourceManager::Release(SkinResource* resource) {
    if (resource && --resource->refCount == 0)
        std::erase_if(resources, [resource](const auto& held) { return held.get() == resource; });
}

String SkinResourceManager::BuildTexturePath(StringRef name, bool asIs) const {
    if (asIs)
        return name;
    String path(texturePath, texturePath.empty() ? "" : "\\", name);
    if (path.find(".mip") < 0)
        path += ".mip";
    return path;
}

Texture* SkinResourceManager::LoadTexture(StringRef name, bool asIs) {
    if (!textureManager) {
        std::printf("\n\nERROR: SkinResourceManager has no texture manager.\n");
        return nullptr;
    }
    constexpr TextureSettings settings;
    const String path = BuildTexturePath(name, asIs);
    Texture* texture = FindCachedTexture(path, settings.function);
    if (!texture) {
        texture = textureManager->Load(path, &settings);
        CacheTexture(path, texture);
    }
    AddTextureReference(texture);
    return texture;
}

bool SkinResourceManager::ReleaseTexture(Texture* t) {
    if (!ReleaseTextureReference(t))
        return false;
    textureManager->DeleteTexture(t);
    return true;
}

Texture* SkinResourceManager::FindCachedTexture(StringRef path, u32 textureFunction) const {
    const HString hash = path.hash();
    for (const TextureCacheEntry& entry : textureCache)
        if (entry.nameHash == hash && entry.texture->settings.function == textureFunction)
            return entry.texture;
    return nullptr;
}

void SkinResourceManager::CacheTexture(StringRef path, Texture* t) {
    if (t)
        textureCache.insert(textureCache.begin(), {path.hash(), t});
}

void SkinResourceManager::AddTextureReference(Texture* t) {
    for (TextureCacheEntry& entry : textureCache)
        entry.refCount += entry.texture == t;
}

bool SkinResourceManager::ReleaseTextureReference(Texture* t) {
    const auto entry = std::ranges::find(textureCache, t, &TextureCacheEntry::texture);
    if (entry == textureCache.end() || --entry->refCount > 0)
        return false;
    std::erase_if(textureCache, [t](const TextureCacheEntry& other) { return other.texture == t; });
    return true;
}

void SkinResourceManager::Tick(f32 now) {
    constexpr f32 longestStep = 1;  // seconds; a longer one was a pause or a load
    framePhase = 1 - framePhase;
    const f32 step = now - std::exchange(lastTime, now);
    timeStep = step < 0 || step > longestStep ? usualStep : step;
}

void SkinResourceManager::Update(bool paused) {
    Tick(Seconds());
    if (paused)
        timeStep = 0;
}

}  // namespace corvanta
