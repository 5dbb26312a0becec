#include "ui/draw/font.h"

namespace corvanta {
namespace {

TextureSettings samplingOfLetters(i32 height) {
    constexpr i32 smoothedFrom = 21;  // pixels; smaller letters stay sharp
    const bool smooth = height >= smoothedFrom;
    return {.magFilter = smooth, .minFilter = smooth ? 1u : 2u, .lodMethod = 1, .wrap = 2};
}

}  // namespace

Font::Font(StringRef name)
    : FontMetrics(name), texture(loadPicture(String(name, ".mip"), samplingOfLetters(tallest))) {}

}  // namespace corvanta
