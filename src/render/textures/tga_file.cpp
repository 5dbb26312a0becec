#include "render/textures/tga_file.h"

#include <algorithm>
#include <cstring>

#include "core/streams/input.h"
#include "render/textures/image.h"

namespace corvanta {

namespace {

#pragma pack(push, 1)
struct TgaHeader {
    u8 idLength;
    u8 colourMapType;
    u8 imageType;
    u16 colourMapFirst, colourMapLength;
    u8 colourMapBits;
    u16 x, y, width, height;
    u8 depth;
    u8 descriptor;  // bit 4: from right to left, bit 5: from top to bottom
};
#pragma pack(pop)
static_assert(sizeof(TgaHeader) == 18);

bool readRuns(Input& stream, u8* to, int size, int pixelBytes) {
    const u8* const end = to + size;
    while (to < end) {
        u8 packet;
        if (stream.read(&packet, 1) != 1)
            return false;
        const int bytes = std::min<int>(((packet & 127) + 1) * pixelBytes, int(end - to));
        const int stored = packet & 128 ? pixelBytes : bytes;
        if (stream.read(to, stored) != stored)
            return false;
        for (int i = stored; i < bytes; i++)
            to[i] = to[i - pixelBytes];
        to += bytes;
    }
    return true;
}

}  // namespace

std::unique_ptr<Image> ReadTga(Input& stream) {
    TgaHeader header;
    if (stream.read(&header, sizeof header) != sizeof header || header.colourMapType > 1)
        return nullptr;
    int skipped = header.idLength;
    if (header.colourMapType == 1)
        skipped += header.colourMapLength * std::max<int>(header.colourMapBits, 16) / 8;
    stream.seek(skipped, Seek::Relative);

    const int encoding = header.imageType & 0xF8, pixelBytes = header.depth / 8;
    if ((encoding != 0 && encoding != 8) ||
        (header.depth != 16 && header.depth != 24 && header.depth != 32) || header.width < 1 ||
        header.width > 1024 || header.height < 1 || header.height > 1024)
        return nullptr;

    static constexpr ImageFormat formats[] = {ImageFormat::XRGB1555, ImageFormat::BGR888,
                                              ImageFormat::BGRA8888};
    auto image = std::make_unique<Image>(formats[pixelBytes - 2], header.width, header.height);
    const int size = header.width * header.height * pixelBytes;
    const bool complete = encoding ? readRuns(stream, image->GetPixels(), size, pixelBytes)
                                   : stream.read(image->GetPixels(), size) == size;
    if (!complete)
        return nullptr;
    if (header.descriptor & 0x10)
        image->FlipHorizontal();
    if (!(header.descriptor & 0x20))
        image->FlipVertical();
    return image;
}

}  // namespace corvanta
