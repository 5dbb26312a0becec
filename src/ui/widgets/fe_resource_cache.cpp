#include "ui/widgets/fe_resource_cache.h"

#include <vector>

#include "ui/draw/image_cache.h"

namespace corvanta {
namespace {

std::vector<OwnedTexture>& retiredTextures() {
    static auto& textures = *new std::vector<OwnedTexture>;  // outlives the renderer
    return textures;
}

}  // namespace

FEResource::FEResource(StringRef fileName) : name(fileName) {
    if (name.endsWith(".mip") || name.endsWith(".tga"))
        texture = loadSmoothPicture(name);
    else if (name.endsWith(".font"))
        font = std::make_unique<FEFont>(name.beforeLast("."));
    else if (name.endsWith(".vag") || name.endsWith(".var"))
        sound = std::make_unique<FileSound>(name, 0);
}

FEResource::~FEResource() {
    if (OwnedTexture& drawnWith = font ? font->page : texture)
        retiredTextures().push_back(std::move(drawnWith));
}

void freeRetiredTextures() { retiredTextures() = std::vector<OwnedTexture>(); }

FETexture& FETexture::operator=(const FETexture& other) {
    if (resource != other.resource)
        resource = other.resource ? FEResourceCache::Use(other.resource->name) : FEResourceCache::Use();
    return *this;
}

}  // namespace corvanta
