#include "ui/draw/image_cache.h"

#include <cstdio>

#include "render/renderer.h"
#include "render/textures/image.h"
#include "render/textures/texture_manager.h"
#include "render/textures/texture_pool.h"
#include "ui/draw/screen_2d.h"

namespace corvanta {
namespace {

Texture* makePlaceholder(const TextureSettings& settings) {
    constexpr int side = 8;
    Image image(ImageFormat::RGBA8888, side, side);
    for (int y = 0; y < side; y++)
        for (int x = 0; x < side; x++)
            image.SetPixel(x, y, (x / 4 + y / 4) % 2 ? rgba(255, 0, 255, 128) : rgba(255, 255, 255, 128));
    Texture* const texture = Renderer::textureManager->Pool().CreateFromImage(image, settings);
    texture->PrepareUpload();
    return texture;
}

}  // namespace

OwnedTexture loadPicture(StringRef name, const TextureSettings& settings) {
    if (OwnedTexture texture = LoadOwnedTexture(name, settings))
        return texture;
    std::printf("%.*s is missing\n", name.length, name.text);
    return OwnedTexture(makePlaceholder(settings));
}

OwnedTexture loadSmoothPicture(StringRef name) { return loadPicture(name, {}); }

}  // namespace corvanta
