#include "render/textures/texture_pool.h"

#include <algorithm>
#include <cstdio>

#include "core/streams/input.h"
#include "render/textures/image.h"
#include "render/textures/mip_file.h"
#include "render/textures/texture_cache.h"

namespace corvanta {

Texture* TexturePool::add(std::unique_ptr<Texture> t, StringRef name) {
    if (!t->IsRenderTarget() && !cache.Fits(*t)) {
        std::printf("%.*s: %d x %d texels are too large for the texture memory\n", name.length, name.text,
                    t->desc.width, t->desc.height);
        return nullptr;
    }
    const ScopedLock hold(lock);
    textures.push_back(t.get());
    return t.release();
}

void TexturePool::DestroyTexture(const Texture* t) {
    const ScopedLock hold(lock);
    std::erase(textures, t);
}

size_t TexturePool::Count() const {
    const ScopedLock hold(lock);
    return textures.size();
}

Texture* TexturePool::CreateTexture(const TextureDesc& desc, const TextureData& data,
                                    const TextureSettings& settings, ImageTexture::UploadCallback callback,
                                    void* argument, StringRef name) {
    return add(std::make_unique<ImageTexture>(desc, settings, data, callback, argument), name);
}

Texture* TexturePool::CreateFromMip(const MipFile& mip, const TextureSettings& settings, bool pageAligned) {
    if (!mip.loaded)
        return nullptr;
    TextureDesc desc;
    desc.width = u16(mip.width);
    desc.height = u16(mip.height);
    desc.bpp = u8(mip.bpp);
    desc.maxLevel = u8(mip.levels - 1);
    desc.clutBpp = 32;
    desc.translucent = mip.translucent;
    desc.pageAligned = pageAligned;

    TextureData data;
    data.clut = mip.palette.get();
    for (int i = 0; i < mip.levels; i++) {
        data.level[i] = mip.level[i];
        data.levelBpp[i] = u8(mip.GetLevelTransferBpp(i));
    }
    return CreateTexture(desc, data, settings, nullptr, nullptr, mip.name);
}

Texture* TexturePool::CreateFromImage(const Image& image, const TextureSettings& settings, bool pageAligned,
                                      StringRef name) {
    TextureDesc desc;
    desc.width = u16(image.width);
    desc.height = u16(image.height);
    desc.bpp = u8(image.BytesPerPixel() * 8);
    desc.translucent = desc.bpp == 32;
    desc.pageAligned = pageAligned;
    TextureData data;
    data.level[0] = image.GetPixels();
    return CreateTexture(desc, data, settings, nullptr, nullptr, name);
}

Texture* TexturePool::CreateFromStream(Input& stream, StringRef name) {
    std::unique_ptr<ImageTexture> t = ImageTexture::ReadPrepared(stream);
    if (t)
        return add(std::move(t), name);
    std::printf("%.*s is damaged: it gives no texture\n", name.length, name.text);
    return nullptr;
}

Texture* TexturePool::CreateRenderTexture(const TextureDesc& desc, u32 gsAddress,
                                          const TextureSettings& settings) {
    return add(std::make_unique<RenderTexture>(desc, gsAddress, settings), unnamed);
}

}  // namespace corvanta
