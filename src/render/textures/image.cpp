#include "render/textures/image.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <vector>

#include "core/streams/memory_streams.h"
#include "render/textures/tga_file.h"

namespace corvanta {

namespace {

constexpr u32 swapRedAndBlue(u32 colour) {
    return (colour & 0xFF00FF00) | (colour & 255) << 16 | (colour >> 16 & 255);
}

template <int bytes, bool blueFirst>
struct ByteChannels {
    static constexpr int size = bytes;
    static u32 read(const u8* pixel) {
        u32 colour = 0xFF000000;
        std::memcpy(&colour, pixel, bytes);
        return blueFirst ? swapRedAndBlue(colour) : colour;
    }
    static void write(u8* pixel, u32 colour) {
        const u32 stored = blueFirst ? swapRedAndBlue(colour) : colour;
        std::memcpy(pixel, &stored, bytes);
    }
};

// Five bits for red and blue, the given number for green, the first channel on top.
template <int greenBits, bool blueFirst>
struct BitChannels {
    static constexpr int size = 2;
    static constexpr int topShift = 5 + greenBits, greenPlace = 8 - greenBits;

    static u32 read(const u8* pixel) {
        u16 stored;
        std::memcpy(&stored, pixel, 2);
        const u32 top = (stored >> topShift & 31) << 3, low = (stored & 31) << 3;
        const u32 green = u32(stored >> 5 & ((1 << greenBits) - 1)) << greenPlace;
        return 0xFF000000 | (blueFirst ? low | top << 16 : top | low << 16) | green << 8;
    }
    static void write(u8* pixel, u32 colour) {
        const u32 red = colour >> 3 & 31, blue = colour >> 19 & 31, green = (colour >> 8 & 255) >> greenPlace;
        const u16 stored = u16((blueFirst ? blue : red) << topShift | green << 5 | (blueFirst ? red : blue));
        std::memcpy(pixel, &stored, 2);
    }
};

// Calls action with the rules of a format, so that loops over pixels are compiled for each format.
template <class Action>
void withFormat(ImageFormat format, Action&& action) {
    switch (format) {
        case ImageFormat::RGB565:
            return action(BitChannels<6, false>());
        case ImageFormat::RGB888:
            return action(ByteChannels<3, false>());
        case ImageFormat::RGBA8888:
            return action(ByteChannels<4, false>());
        case ImageFormat::BGR565:
            return action(BitChannels<6, true>());
        case ImageFormat::BGR888:
            return action(ByteChannels<3, true>());
        case ImageFormat::BGRA8888:
            return action(ByteChannels<4, true>());
        case ImageFormat::XRGB1555:
            return action(BitChannels<5, false>());
    }
}

constexpr int orderOf(ImageFormat format) { return int(format) & 0x38; }

}  // namespace

Image::Image(ImageFormat pixelFormat, int columns, int rows)
    : width(columns),
      height(rows),
      stride(columns),
      format(pixelFormat),
      owned(std::make_unique_for_overwrite<u8[]>(size_t(columns) * rows * BytesPerPixel())),
      pixels(owned.get()) {}

Image::Image(ImageFormat pixelFormat, int columns, int rows, int rowStride, void* memory)
    : width(columns),
      height(rows),
      stride(rowStride),
      format(pixelFormat),
      pixels(static_cast<u8*>(memory)) {}

u32 Image::GetPixel(int x, int y) const {
    u32 colour;
    ReadRow(&colour, x, y, 1);
    return colour;
}

void Image::SetPixel(int x, int y, u32 colour) { WriteRow(&colour, x, y, 1); }

void Image::ReadRow(u32* out, int x, int y, int count) const {
    withFormat(format, [&, from = GetPixels(x, y)](auto rules) {
        for (int i = 0; i < count; i++)
            out[i] = rules.read(from + i * rules.size);
    });
}

void Image::WriteRow(const u32* in, int x, int y, int count) {
    withFormat(format, [&, to = GetPixels(x, y)](auto rules) {
        for (int i = 0; i < count; i++)
            rules.write(to + i * rules.size, in[i]);
    });
}

void Image::FillRect(int x, int y, int w, int h, u32 colour) {
    withFormat(format, [&](auto rules) {
        for (int row = y; row < y + h; row++) {
            u8* const to = GetPixels(x, row);
            for (int i = 0; i < w; i++)
                rules.write(to + i * rules.size, colour);
        }
    });
}

void Image::FlipHorizontal() {
    const int bytes = BytesPerPixel();
    for (int y = 0; y < height; y++)
        for (int x = 0; x < width / 2; x++)
            std::swap_ranges(GetPixels(x, y), GetPixels(x, y) + bytes, GetPixels(width - 1 - x, y));
}

void Image::FlipVertical() {
    for (int y = 0; y < height / 2; y++)
        std::swap_ranges(GetPixels(0, y), GetPixels(width, y), GetPixels(0, height - 1 - y));
}

void Image::ConvertOrder(int order) {
    if (order == orderOf(format) || order % 8 != 0 || order < RedFirst ||
        order > orderOf(ImageFormat::XRGB1555))
        return;
    ImageFormat target = format;
    if (order <= BlueFirst || BytesPerPixel() != 4)  // beyond, orders 24 and 32 are red first and blue first
        target = ImageFormat((int(format) & ~0x38) | (order % 16 ? RedFirst : BlueFirst));
    if (format == ImageFormat::XRGB1555)
        target = format;
    withFormat(format, [&](auto from) {
        withFormat(target, [&](auto to) {
            if constexpr (from.size == to.size)
                for (int y = 0; y < height; y++)
                    for (u8 *pixel = GetPixels(0, y), *end = GetPixels(width, y); pixel < end;
                         pixel += to.size)
                        to.write(pixel, from.read(pixel));
        });
    });
    format = target;
}

void Image::CopyRectTo(int srcX, int srcY, int w, int h, Image& dst, int dstX, int dstY) const {
    if (w <= 0 || h <= 0)
        return;
    std::vector<u32> colours(dst.format == format ? 0 : w);
    for (int y = 0; y < h; y++) {
        if (dst.format == format) {
            std::memmove(dst.GetPixels(dstX, dstY + y), GetPixels(srcX, srcY + y),
                         size_t(w) * BytesPerPixel());
            continue;
        }
        ReadRow(colours.data(), srcX, srcY + y, w);
        dst.WriteRow(colours.data(), dstX, dstY + y, w);
    }
}

std::unique_ptr<Image> Image::CreateCompatible(int columns, int rows) const {
    return std::make_unique<Image>(format, columns, rows);
}

String Image::Describe() const { return String(dec(width), "x", dec(height), " image"); }

std::unique_ptr<Image> CreateImage(int width, int height, int redBits, int greenBits, int blueBits,
                                   int alphaBits, int order) {
    static constexpr struct {
        int red, green, blue, alpha, order;
        ImageFormat format;
    } formats[] = {
        {8, 8, 8, 8, 0, ImageFormat::RGBA8888}, {8, 8, 8, 8, 1, ImageFormat::BGRA8888},
        {8, 8, 8, 0, 0, ImageFormat::RGB888},   {8, 8, 8, 0, 1, ImageFormat::BGR888},
        {5, 6, 5, 0, 0, ImageFormat::RGB565},   {5, 6, 5, 0, 1, ImageFormat::BGR565},
        {5, 5, 5, 1, 3, ImageFormat::XRGB1555},
    };
    for (const auto& f : formats)
        if (f.red == redBits && f.green == greenBits && f.blue == blueBits && f.alpha == alphaBits &&
            f.order == order)
            return std::make_unique<Image>(f.format, width, height);
    return nullptr;
}

std::unique_ptr<Image> LoadImage(StringRef path) {
    std::unique_ptr<Input> stream = Input::open(path);
    if (!stream || path.afterLast(".") != "tga")
        return nullptr;
    InputMem file(std::move(stream));
    std::unique_ptr<Image> image = ReadTga(file);
    if (!image)
        std::printf("%.*s is damaged or no picture of 16, 24 or 32 bits\n", path.length, path.text);
    return image;
}

}  // namespace corvanta
