#include "cars/cockpit/helmet_inside.h"

#include "cars/cockpit/dirt_layer.h"
#include "render/textures/texture.h"
#include "ui/draw/debug_printer.h"

namespace corvanta {

namespace {

bool isClearWithin(const Image& image, Rect area) {
    if (area.left < 0 || area.top < 0 || area.right > image.width || area.bottom > image.height)
        return false;
    for (int y = area.top; y < area.bottom; y++)
        for (int x = area.left; x < area.right; x++)
            if (image.GetPixel(x, y) >> 24 != 0)
                return false;
    return true;
}

// The window grows from the middle, for as long as the texels along its edges are clear.
Rect clearWindowOf(const Image& image) {
    Rect w{image.width / 2, image.height / 2, image.width / 2, image.height / 2};
    for (Rect before{}; std::exchange(before, w) != w;) {
        w.left -= isClearWithin(image, {w.left - 1, w.top, w.left, w.bottom});
        w.top -= isClearWithin(image, {w.left, w.top - 1, w.right, w.top});
        w.right += isClearWithin(image, {w.right, w.top, w.right + 1, w.bottom});
        w.bottom += isClearWithin(image, {w.left, w.bottom, w.right, w.bottom + 1});
    }
    return w;
}

}  // namespace

HelmetInside::HelmetInside(StringRef path) : texture(path, true) {
    if (const std::unique_ptr<Image> image = texture ? LoadImage(path) : nullptr)
        window = clearWindowOf(*image);
}

void HelmetInside::Draw(int x, int y) const {
    Texture* const picture = texture;
    if (!picture)
        return;
    const int width = picture->desc.width, height = picture->desc.height;
    Texture::Bind(picture);
    for (const Rect strip : {Rect{0, 0, width, window.top},
                             {0, window.top, window.left, window.bottom},
                             {window.right, window.top, width, window.bottom},
                             {0, window.bottom, width, height}})
        drawQuad({x + strip.left * visorWidth / width, y + strip.top * visorHeight / height,
                  x + strip.right * visorWidth / width, y + strip.bottom * visorHeight / height},
                 strip, rgba(255, 255, 255, 255));
}

}  // namespace corvanta
