#pragma once

#include "core/text/string.h"
#include "sound/sound_bank.h"
#include "ui/draw/shared_cache.h"
#include "ui/widgets/fe_font.h"

namespace corvanta {

// The contents of one of the menus' files, by its extension. For other extensions it is empty.
struct FEResource {
    explicit FEResource(StringRef fileName);
    ~FEResource();

    const String name;
    OwnedTexture texture;              // ".mip" and ".tga"
    std::unique_ptr<FEFont> font;      // ".font"
    std::unique_ptr<FileSound> sound;  // ".vag" and ".var"
};

inline std::unique_ptr<FEResource> loadFEResource(StringRef name) {
    return std::make_unique<FEResource>(name);
}

using FEResourceCache = SharedCache<std::unique_ptr<FEResource>, loadFEResource>;

// A resource can be released in the middle of a frame that has drawn with it, so its texture stays until this
// is called.
void freeRetiredTextures();

// One use of a texture of the cache, or of none. A copy is another use.
class FETexture {
public:
    FETexture() = default;
    FETexture(const FETexture& other) { *this = other; }
    FETexture& operator=(const FETexture& other);

    void load(StringRef name) { resource = FEResourceCache::Use(name); }
    Texture* texture() const { return resource ? resource->texture.get() : nullptr; }

private:
    FEResourceCache::Use resource;
};

}  // namespace corvanta
