#pragma once

#include <memory>
#include <vector>

#include "core/text/string.h"

namespace corvanta {

class Input;

// A palettized picture with its smaller levels, read from a ".mip" file. It is needed only until a texture
// has been made of it.
class MipFile {
public:
    static constexpr int maxLevels = 7;

    // Rearranged, levels are sent faster: as 32-bit pixels that put the same bytes into drawing memory.
    MipFile(StringRef fileName, bool rearrange);

    int GetDataSize() const;                   // bytes of all levels
    int GetLevelTransferBpp(int index) const;  // 32 when the level is rearranged
    void Rearrange();
    void DropTopLevel();  // halves the picture unless it has no other level

    i32 width = 0, height = 0;  // texels
    i32 bpp = 0;                // 4 or 8; 4-bit texels are two to a byte, the first one low
    i32 levels = 0;
    std::unique_ptr<u32[]> palette;  // R, G, B, A bytes in the order in which they are sent
    u8* level[maxLevels] = {};
    bool translucent = false;
    bool loaded = false;
    bool rearranged = false;
    const String name;

private:
    bool read(Input& stream);
    int levelBytes(int index) const { return (width >> index) * (height >> index) * bpp / 8; }

    std::unique_ptr<u8[]> texels;  // of all levels
};

// The bytes of a ".mip" file. Palettes are in the order of their indices, levels have a byte for each texel.
std::vector<u8> WriteMip(int width, int height, int bpp, const std::vector<u32>& palette,
                         const std::vector<std::vector<u8>>& levels);

struct PictureSize {
    int width, height;
};

// The size of the rectangle in which a picture is sent as pixels of `transferBpp` bits.
PictureSize GetTransferSize(int width, int height, int imageBpp, int transferBpp);

}  // namespace corvanta
