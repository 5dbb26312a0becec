#include "render/textures/texture_manager.h"

#include "core/streams/input.h"
#include "render/packets/master_chain.h"
#include "render/renderer.h"
#include "render/textures/image.h"
#include "render/textures/mip_file.h"
#include "render/textures/texture_cache.h"
#include "render/textures/texture_pool.h"

namespace corvanta {

namespace {

// In drawing memory the lowest five bits are red; in files they are blue.
void exchangeRedAndBlue(Image& image) {
    for (int y = 0; y < image.height; y++)
        for (int x = 0; x < image.width; x++) {
            u8* const bytes = image.GetPixels(x, y);
            const u32 pixel = bytes[0] | bytes[1] << 8;
            const u32 turned = (pixel & 0x83E0) | (pixel & 31) << 10 | (pixel >> 10 & 31);
            bytes[0] = u8(turned);
            bytes[1] = u8(turned >> 8);
        }
}

Texture* prepared(Texture* t) {
    if (t)
        t->PrepareUpload();
    return t;
}

}  // namespace

TextureManager::TextureManager()
    : cache(std::make_unique<TextureCache>()), pool(std::make_unique<TexturePool>(*cache)) {}

TextureManager::~TextureManager() = default;

void TextureManager::SetMemory(std::unique_ptr<VramRegion> block) { cache->SetMemory(std::move(block)); }

Texture* TextureManager::Load(StringRef name, const TextureSettings* settings) {
    if (const std::unique_ptr<Input> file = Input::open(String(name.beforeLast("."), ".pct")))
        return pool->CreateFromStream(*file, name);
    if (name.endsWith(".mip"))
        return CreateFromImage(MipFile(name, true), settings);
    if (!name.endsWith(".tga"))
        return nullptr;

    const std::unique_ptr<Image> image = LoadImage(name);
    if (!image)
        return nullptr;
    image->ConvertOrder(Image::RedFirst);
    if (image->Format() == ImageFormat::XRGB1555)
        exchangeRedAndBlue(*image);
    TextureSettings smooth = *settings;
    smooth.magFilter = smooth.minFilter = 1;
    smooth.lodMethod = 0;
    return prepared(pool->CreateFromImage(*image, smooth, false, name));
}

Texture* TextureManager::Create(int width, int height, int bpp, const TextureSettings* settings,
                                bool pageAligned, bool translucent) {
    TextureDesc desc;
    desc.width = u16(width);
    desc.height = u16(height);
    desc.bpp = u8(bpp);
    desc.maxLevel = 1;
    desc.empty = 1;
    desc.translucent = translucent;
    desc.pageAligned = pageAligned;
    return pool->CreateTexture(desc, {}, *settings);
}

Texture* TextureManager::CreateFromImage(const MipFile& mip, const TextureSettings* settings) {
    return prepared(pool->CreateFromMip(mip, *settings));
}

Texture* TextureManager::CreateFromResource(Input& stream) {
    return pool->CreateFromStream(stream, stream.describe());
}

void TextureManager::Release(Texture* t) {
    if (t && t->gsAddress != Texture::notResident)
        cache->Forget(*t);
    pool->DestroyTexture(t);
    const ScopedLock hold(lock);
    names.erase(t);
}

void TextureManager::DeleteTexture(Texture* t) {
    Release(t);
    delete t;
}

StringRef TextureManager::GetName(const Texture* t) const {
    const ScopedLock hold(lock);
    const auto entry = names.find(t);
    return entry == names.end() ? TexturePool::unnamed : entry->second;
}

void TextureManager::SetName(const Texture* t, StringRef name) {
    const ScopedLock hold(lock);
    names[t] = name;
}

void TextureManager::EmitRegisters(Texture* t, int context) {
    if (!t)
        return;
    if (t->gsAddress == Texture::notResident)
        Renderer::textureManager->Cache().MakeResident(t);
    t->WriteRegisters(MasterChain::Append(8), u32(context));
}

}  // namespace corvanta
