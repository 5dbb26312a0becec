#include "platform/display.h"

#include <emmintrin.h>

#include <algorithm>

#include "platform/clock.h"
#include "platform/gfx/gs_memory.h"
#include "platform/gfx/raster/raster.h"
#include "platform/gfx/register_log.h"
#include "platform/host/recorder.h"
#include "platform/host/window.h"
#include "platform/testing.h"

namespace platform::display {
namespace {

constexpr i32 standardX = 720, standardY = 60;
constexpr u32 screenUnits = 2560;  // of a line, whatever its number of pixels
constexpr u32 colourBits = 0xFFFFFF;

constinit Picture picture;               // the last one shown
constinit HostVector<u32> secondPixels;  // of the second circuit, when it reads another buffer
u64 syncMode;                            // SMODE2, as the last reset left it

// What one circuit reads, and where the picture appears.
struct Circuit {
    bool on;
    u32 page, width64, format, x, y, width, height;
    i32 moveX, moveY;  // pixels

    Circuit(bool enabled, u64 dispfb, u64 display)
        : on(enabled),
          page(bufferPage.of(dispfb)),
          width64(bufferWidth64.of(dispfb)),
          format(bufferFormat.of(dispfb)),
          x(bufferX.of(dispfb)),
          y(bufferY.of(dispfb)),
          width((screenWidth.of(display) + 1) / (magnification.of(display) + 1)),
          height(screenHeight.of(display) + 1),
          moveX((i32(screenX.of(display)) - standardX) / i32(magnification.of(display) + 1)),
          moveY(i32(screenY.of(display)) - standardY) {}

    bool read(HostVector<u32>& pixels) const;  // false when the buffer isn't in drawing memory
    bool isPartOf(const Circuit& other) const {
        return page == other.page && width64 == other.width64 && format == other.format && x == other.x &&
               width == other.width && y >= other.y && y + height <= other.y + other.height;
    }
};

u32 widen(u32 halfword) {
    return (halfword & 0x1F) << 3 | (halfword >> 5 & 0x1F) << 11 | (halfword >> 10 & 0x1F) << 19;
}

bool Circuit::read(HostVector<u32>& pixels) const {
    const gs::PageLayout* const layout = gs::pageLayout(format);
    if (!layout || layout->bits < 16 || width == 0)
        return false;
    const gs::Buffer buffer(*layout, page * gs::pageBlocks, width64);
    if (page * gs::pageBlocks + buffer.blocksTo(x + width - 1, y + height - 1) > gs::memoryBlocks)
        return false;
    pixels.resize(width * height);
    if (layout->bits == 32) {
        gs::readWords(buffer, x, y, width, height, pixels.data(), width);
        return true;
    }
    for (u32 line = 0; line < height; line++) {
        const gs::PixelRow row(buffer, gs::memory(), y + line);
        for (u32 column = 0; column < width; column++)
            pixels[line * width + column] = widen(row[x + column]);
    }
    return true;
}

// (first x weight + second x (255 - weight)) / 255, for each colour of so many pixels.
void mix(u32* first, const u32* second, u32 count, u32 weight) {
    const __m128i zero = _mm_setzero_si128();
    const __m128i ofFirst = _mm_set1_epi16(i16(weight)), ofSecond = _mm_set1_epi16(i16(255 - weight));
    const auto mixHalf = [&](__m128i a, __m128i b) {
        const __m128i sum = _mm_add_epi16(_mm_mullo_epi16(a, ofFirst), _mm_mullo_epi16(b, ofSecond));
        return _mm_srli_epi16(_mm_mulhi_epu16(sum, _mm_set1_epi16(i16(0x8081))), 7);  // / 255
    };
    const auto mixPixels = [&](__m128i a, __m128i b) {
        return _mm_packus_epi16(mixHalf(_mm_unpacklo_epi8(a, zero), _mm_unpacklo_epi8(b, zero)),
                                mixHalf(_mm_unpackhi_epi8(a, zero), _mm_unpackhi_epi8(b, zero)));
    };
    u32 i = 0;
    for (; i + 4 <= count; i += 4) {
        __m128i* const place = reinterpret_cast<__m128i*>(first + i);
        _mm_storeu_si128(place, mixPixels(_mm_loadu_si128(place),
                                          _mm_loadu_si128(reinterpret_cast<const __m128i*>(second + i))));
    }
    for (; i < count; i++)
        first[i] = u32(_mm_cvtsi128_si32(
            mixPixels(_mm_cvtsi32_si128(i32(first[i])), _mm_cvtsi32_si128(i32(second[i])))));
}

// The second circuit may show fewer lines: the others come from the first one alone.
void takePicture(const Readout& r) {
    const Circuit first(enable1.of(r.pmode), r.dispfb1, r.display1);
    const Circuit second(enable2.of(r.pmode), r.dispfb2, r.display2);
    const Circuit& shown = first.on ? first : second;
    picture.width = shown.width;
    picture.height = shown.height;
    picture.moveX = shown.moveX;
    picture.moveY = shown.moveY;
    picture.background = u32(r.bgcolor);

    const bool both = first.on && second.on, shared = both && second.isPartOf(first);
    if (!shown.on || !shown.read(picture.pixels) || (both && !shared && !second.read(secondPixels))) {
        picture.pixels.assign(shown.width * shown.height, picture.background);
        return;
    }
    if (!both)
        return;
    const u32* others = shared ? &picture.pixels[(second.y - first.y) * first.width] : secondPixels.data();
    const u32 columns = std::min(first.width, second.width), lines = std::min(first.height, second.height);
    for (u32 y = 0; y < lines; y++, others += second.width)
        mix(&picture.pixels[y * first.width], others, columns, share.of(r.pmode));
}

}  // namespace

void reset(i32 outputMode, bool interlaced, bool frameRead) {
    clock::setStandard(outputMode == 3   ? clock::Standard::Pal
                       : outputMode == 2 ? clock::Standard::Ntsc
                                         : clock::Standard::Progressive);
    syncMode = u64(interlaced) | u64(frameRead) << 1;
}

Readout defaultReadout(i32 width, i32 height, i32 format) {
    u64 mode = 0, buffer = 0, place = 0;
    enable2.set(mode, 1);
    fixedShare.set(mode, 1);
    share.set(mode, 0x80);
    bufferWidth64.set(buffer, u32(width + 63) / 64);
    bufferFormat.set(buffer, u32(format));
    const u32 unitsOfPixel = screenUnits / u32(width);
    screenX.set(place, standardX);
    screenY.set(place, standardY);
    magnification.set(place, unitsOfPixel - 1);
    screenWidth.set(place, unitsOfPixel * u32(width) - 1);
    screenHeight.set(place, u32(height) - 1);
    return {mode, syncMode, buffer, place, buffer, place, 0};
}

void show(const Readout& readout) {
    raster::finish();
    takePicture(readout);
    register_log::countFrame();
    window::show(picture);
    recorder::record(picture);
}

}  // namespace platform::display

platform::testing::Frame platform::testing::frame() {
    const Picture& shown = display::picture;
    Frame frame{shown.width, shown.height, {shown.pixels.begin(), shown.pixels.end()}};
    for (u32& pixel : frame.pixels)
        pixel &= display::colourBits;
    return frame;
}
