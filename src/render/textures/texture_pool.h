#pragma once

#include <vector>

#include "core/semaphore.h"
#include "core/text/string.h"
#include "render/textures/image_texture.h"

namespace corvanta {

class Image;
class MipFile;
class TextureCache;

// Makes textures and lists them. A texture too large for the texture cache is refused, and named on the
// console. Any thread may make and release textures.
class TexturePool {
public:
    explicit TexturePool(const TextureCache& textureCache) : cache(textureCache) {}

    // The data must outlive the texture, in main memory, unless PrepareUpload is called at once.
    Texture* CreateTexture(const TextureDesc& desc, const TextureData& data, const TextureSettings& settings,
                           ImageTexture::UploadCallback callback = nullptr, void* argument = nullptr,
                           StringRef name = unnamed);
    Texture* CreateFromMip(const MipFile& mip, const TextureSettings& settings, bool pageAligned = false);
    Texture* CreateFromImage(const Image& image, const TextureSettings& settings, bool pageAligned = false,
                             StringRef name = unnamed);
    Texture* CreateFromStream(Input& stream, StringRef name);
    Texture* CreateRenderTexture(const TextureDesc& desc, u32 gsAddress, const TextureSettings& settings);

    void DestroyTexture(const Texture* t);  // takes the texture off the list; its owner deletes it
    size_t Count() const;

    static constexpr StringRef unnamed = "Unknown";

private:
    Texture* add(std::unique_ptr<Texture> t, StringRef name);

    const TextureCache& cache;
    std::vector<const Texture*> textures;
    const Semaphore lock{Semaphore::Type::Mutex};
};

}  // namespace corvanta
