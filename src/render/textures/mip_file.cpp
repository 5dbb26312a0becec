#include "render/textures/mip_file.h"

#include <algorithm>
#include <bit>
#include <cstdio>
#include <cstring>

#include "core/streams/input.h"
#include "platform/graphics.h"
#include "platform/packets.h"

namespace corvanta {

namespace gs = platform::gs;

namespace {

struct MipHeader {
    u16 width, height, bpp;
    u8 levels;
    u8 flags;  // bit 0: stored rearranged
    u16 kind;  // 1: six more bytes follow
};
static_assert(sizeof(MipHeader) == 10);

// The sizes that are worth sending as 32-bit pixels: heights of 4 to 512 down, widths across.
constexpr const char* sentAsWords4[] = {"        ", "   x    ", "   x    ", "   xx   ",
                                        "   xxx  ", "    xxxx", "     xxx", "     xxx"};
constexpr const char* sentAsWords8[] = {"  xxxxx ", "  xxxxx ", "  xxxxx ", "  xxxxx ",
                                        "  xxxxxx", "     xxx", "     xxx", "     xx "};

bool isSentAsWords(int width, int height, int bpp) {
    const auto fits = [](int side) { return side >= 4 && side <= 512 && std::has_single_bit(u32(side)); };
    if (!fits(width) || !fits(height))
        return false;
    const auto& table = bpp == 4 ? sentAsWords4 : sentAsWords8;
    return table[std::countr_zero(u32(height)) - 2][std::countr_zero(u32(width)) - 2] == 'x';
}

// Entries 8 to 15 and 16 to 23 of each 32 change places on their way into drawing memory.
u32 palettePlace(u32 index) { return (index & ~0x18u) | (index & 8) << 1 | (index & 16) >> 1; }

}  // namespace

MipFile::MipFile(StringRef fileName, bool rearrange) : name(fileName) {
    const std::unique_ptr<Input> stream = Input::open(name);
    if (!stream)
        return;
    loaded = read(*stream);
    if (!loaded) {
        std::printf("%s is damaged: it gives no texture\n", name.text);
        width = height = levels = 0;
    } else if (rearrange && !rearranged) {
        Rearrange();
    }
}

bool MipFile::read(Input& stream) {
    MipHeader header;
    if (stream.read(&header, sizeof header) != sizeof header)
        return false;
    if (header.kind == 1)
        stream.seek(6, Seek::Relative);
    width = header.width;
    height = header.height;
    bpp = header.bpp;
    rearranged = header.flags & 1;
    if (width < 1 || width > 1024 || height < 1 || height > 1024 || (bpp != 4 && bpp != 8) || !header.levels)
        return false;

    for (levels = 1; levels < std::min<int>(header.levels, maxLevels); levels++)
        if (width >> (levels - 1) == 8 || height >> (levels - 1) == 8)
            break;
    const int colours = 1 << bpp, dataSize = GetDataSize();
    palette = std::make_unique_for_overwrite<u32[]>(colours);
    texels = std::make_unique_for_overwrite<u8[]>(dataSize);
    if (stream.read(palette.get(), colours * 4) != colours * 4 ||
        stream.read(texels.get(), dataSize) != dataSize)
        return false;
    translucent = std::any_of(&palette[0], &palette[colours], [](u32 colour) { return colour >> 24 < 127; });

    u8* next = texels.get();
    for (int i = 0; i < levels; i++) {
        level[i] = next;
        next += levelBytes(i);
    }
    // The smallest level that is used has sides of at least 5.
    while (levels > 1 && std::min(width, height) >> (levels - 1) < 5)
        levels--;
    return true;
}

int MipFile::GetDataSize() const {
    int size = 0;
    for (int i = 0; i < levels; i++)
        size += levelBytes(i);
    return size;
}

int MipFile::GetLevelTransferBpp(int index) const {
    return rearranged && isSentAsWords(width >> index, height >> index, bpp) ? 32 : bpp;
}

// Writes each level into a piece of drawing memory and reads it back as 32-bit pixels.
void MipFile::Rearrange() {
    if (!loaded)
        return;
    rearranged = true;
    const u32 format = bpp == 4 ? gs::T4 : gs::T8;
    std::vector<u8> memory;
    for (int i = 0; i < levels; i++) {
        const int w = width >> i, h = height >> i;
        if (GetLevelTransferBpp(i) != 32)
            continue;
        memory.assign(platform::graphics::footprintBlocks(format, w, h) * 256, 0);
        const u32 width64 = gs::bufferWidth64(format, w);
        for (int y = 0, half = 0; y < h; y++)
            for (int x = 0; x < w; x++, half += bpp / 4) {
                const u32 place = gs::pixelPlace(format, 0, width64, x, y);
                const u32 texel = bpp == 4 ? level[i][half / 2] >> half % 2 * 4 & 15 : level[i][half / 2];
                memory[place / 2] |= u8(texel << place % 2 * 4);
            }
        const PictureSize sent = GetTransferSize(w, h, bpp, 32);
        const u32 sentWidth64 = gs::bufferWidth64(gs::CT32, sent.width);
        u8* to = level[i];
        for (int y = 0; y < sent.height; y++)
            for (int x = 0; x < sent.width; x++, to += 4)
                std::memcpy(to, &memory[gs::pixelPlace(gs::CT32, 0, sentWidth64, x, y) / 2], 4);
    }
}

void MipFile::DropTopLevel() {
    if (levels < 2)
        return;
    std::copy(level + 1, level + levels, level);
    levels--;
    width /= 2;
    height /= 2;
}

std::vector<u8> WriteMip(int width, int height, int bpp, const std::vector<u32>& palette,
                         const std::vector<std::vector<u8>>& levels) {
    const MipHeader header{u16(width), u16(height), u16(bpp), u8(levels.size()), 0, 0};
    std::vector<u32> colours(size_t(1) << bpp);
    for (u32 i = 0; i < palette.size(); i++)
        colours[bpp == 8 ? palettePlace(i) : i] = palette[i];

    std::vector<u8> file(sizeof header + colours.size() * 4);
    std::memcpy(file.data(), &header, sizeof header);
    std::memcpy(file.data() + sizeof header, colours.data(), colours.size() * 4);
    for (const std::vector<u8>& texels : levels) {
        if (bpp == 8)
            file.insert(file.end(), texels.begin(), texels.end());
        else
            for (size_t i = 0; i + 1 < texels.size(); i += 2)
                file.push_back(u8(texels[i] | texels[i + 1] << 4));
    }
    return file;
}

PictureSize GetTransferSize(int width, int height, int imageBpp, int transferBpp) {
    if (imageBpp == 8 && transferBpp == 32)
        return {width / 2, height / 2};
    if (imageBpp == 8 && transferBpp == 16)
        return {width / 2, height};
    if (imageBpp == 4 && transferBpp == 16)
        return {width / 2, height / 2};
    if (imageBpp != 4 || transferBpp != 32 || !isSentAsWords(width, height, 4))
        return {width, height};
    if ((width == 32 && height == 64) || (width == 64 && height == 128))
        return {width, height / 8};
    if (height < width && width < 256)
        return {width / 4, height / 2};
    return {width / 2, height / 4};
}

}  // namespace corvanta
