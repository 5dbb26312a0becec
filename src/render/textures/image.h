#pragma once

#include <memory>

#include "core/text/string.h"

namespace corvanta {

// Bits 0 to 2 are the bytes of a pixel, bits 3 to 5 the order of its channels.
enum class ImageFormat : u8 {
    RGB565 = 0x4A,  // red on top
    RGB888 = 0x4B,
    RGBA8888 = 0x4C,  // red first in memory
    BGR565 = 0x52,
    BGR888 = 0x53,
    BGRA8888 = 0x54,
    XRGB1555 = 0x62
};

// A rectangle of pixels in main memory. Colours are passed as R, G, B, A bytes, with red the lowest; formats
// without alpha read as 255. Coordinates must be inside the image.
class Image {
public:
    Image(ImageFormat pixelFormat, int columns, int rows);  // the pixels are undefined
    // Uses the caller's pixels; the stride is in pixels.
    Image(ImageFormat pixelFormat, int columns, int rows, int rowStride, void* memory);

    u32 GetPixel(int x, int y) const;
    void SetPixel(int x, int y, u32 colour);
    void ReadRow(u32* out, int x, int y, int count) const;
    void WriteRow(const u32* in, int x, int y, int count);

    void Fill(u32 colour) { FillRect(0, 0, width, height, colour); }
    void FillRect(int x, int y, int w, int h, u32 colour);
    void FlipHorizontal();
    void FlipVertical();

    enum Order { RedFirst = 8, BlueFirst = 16 };
    void ConvertOrder(int order);  // in place; 16-bit pixels of five bits a channel keep their order

    void CopyRectTo(int srcX, int srcY, int w, int h, Image& dst, int dstX, int dstY) const;
    void CopyTo(Image& dst, int dstX, int dstY) const { CopyRectTo(0, 0, width, height, dst, dstX, dstY); }
    std::unique_ptr<Image> CreateCompatible(int columns, int rows) const;

    ImageFormat Format() const { return format; }
    int BytesPerPixel() const { return int(format) & 7; }
    u8* GetPixels(int x = 0, int y = 0) const { return pixels + (stride * y + x) * BytesPerPixel(); }
    String Describe() const;

    const int width, height;

private:
    const int stride;  // pixels from one row to the next
    ImageFormat format;
    std::unique_ptr<u8[]> owned;
    u8* const pixels;
};

// Null for bits and orders without a format. Order 0 is red first, 1 blue first, and 3 goes with 5, 5, 5 and
// 1 bits.
std::unique_ptr<Image> CreateImage(int width, int height, int redBits, int greenBits, int blueBits,
                                   int alphaBits, int order);

std::unique_ptr<Image> LoadImage(StringRef path);  // reads a ".tga" file; null when it can't be read

}  // namespace corvanta
