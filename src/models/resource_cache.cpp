#include "models/resource_cache.h"

#include <algorithm>
#include <cstdio>

#include "core/streams/input.h"
#include "render/renderer.h"
#include "render/textures/mip_file.h"
#include "render/textures/texture_manager.h"

namespace corvanta {

namespace {

constexpr int reducedFrom = 129;  // texels; a picture with a shorter side isn't reduced

Texture* load(const String& name, bool reduce) {
    MipFile picture(name, false);
    if (!picture.loaded) {
        if (!Input::open(name))
            std::printf("%s is missing\n", name.text);
        return nullptr;  // a damaged one has been reported
    }
    if (reduce && std::min(picture.width, picture.height) >= reducedFrom)
        picture.DropTopLevel();
    if (!picture.rearranged)
        picture.Rearrange();

    const TextureSettings smooth{.magFilter = 1, .minFilter = 5, .function = 0, .wrap = 3};
    Texture* const texture = Renderer::textureManager->CreateFromImage(picture, &smooth);
    if (texture)
        Renderer::textureManager->SetName(texture, name);
    return texture;
}

}  // namespace

std::map<HString, ResourceCache::Entry> ResourceCache::entries;

Texture* ResourceCache::Add(StringRef name, bool reduceTextures) {
    const HString key = name.hash();
    if (const auto found = entries.find(key); found != entries.end()) {
        found->second.references++;
        return found->second.texture;
    }
    Texture* const texture = load(name, reduceTextures);
    if (texture)
        entries[key] = {texture, 1};
    return texture;
}

void ResourceCache::Remove(Texture* texture) {
    const auto found = std::find_if(entries.begin(), entries.end(),
                                    [&](const auto& entry) { return entry.second.texture == texture; });
    if (found == entries.end() || --found->second.references > 0)
        return;
    Renderer::textureManager->DeleteTexture(texture);
    entries.erase(found);
}

Texture* ResourceCache::Find(HString name) {
    const auto found = entries.find(name);
    return found == entries.end() ? nullptr : found->second.texture;
}

}  // namespace corvanta
