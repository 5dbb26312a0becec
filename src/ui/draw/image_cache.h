#pragma once

#include "render/textures/owned_texture.h"
#include "ui/draw/shared_cache.h"

namespace corvanta {

// Never null: a missing picture is reported on the console and replaced by a small chequered one.
OwnedTexture loadPicture(StringRef name, const TextureSettings& settings);
OwnedTexture loadSmoothPicture(StringRef name);

using ImageCache = SharedCache<OwnedTexture, loadSmoothPicture>;
using SharedImage = ImageCache::Use;

}  // namespace corvanta
