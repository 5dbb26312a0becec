#include "sample/gen/image/prepared_texture.h"

#include <mutex>

#include "core/streams/memory_streams.h"
#include "render/textures/mip_file.h"
#include "render/textures/texture_cache.h"
#include "render/textures/texture_pool.h"

namespace corvanta::samplegen {

// The engine makes a texture of the picture as it would of a ".mip" file, and writes that.
std::string preparedTexture(std::span<const Picture> levels, const Palette& palette) {
    std::vector<std::vector<u8>> texels;
    for (const Picture& level : levels)
        texels.push_back(palette.reduce(level));
    const std::vector<u8> mip = WriteMip(levels[0].width, levels[0].height, 8, palette.entries(), texels);

    static std::mutex oneAtATime;
    const std::scoped_lock hold(oneAtATime);
    const InputMemSource source("picture.mip", mip.data(), int(mip.size()), "picture");
    const MipFile file("picture:picture.mip", true);
    TextureCache cache;
    const std::unique_ptr<Texture> texture(TexturePool(cache).CreateFromMip(file, {}));
    texture->PrepareUpload();
    return static_cast<const ImageTexture&>(*texture).WritePrepared();
}

}  // namespace corvanta::samplegen
