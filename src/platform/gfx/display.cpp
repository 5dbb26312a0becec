#include "platform/display.h"

#include <emmintrin.h>

#include <algorithm>
#include <atomic>

#include "platform/clock.h"
#include "platform/gfx/blind.h"
#include "platform/gfx/gs_memory.h"
#include "platform/gfx/help_drawing.h"
#include "platform/gfx/raster/raster.h"
#include "platform/gfx/register_log.h"
#include "platform/gfx/texture_decoder.h"
#include "platform/graphics.h"
#include "platform/host/recorder.h"
#include "platform/host/window.h"
#include "platform/kernel/clock_hooks.h"
#include "platform/testing.h"

namespace platform::display {
namespace {

constexpr i32 standardX = 720, standardY = 60;
constexpr u32 screenUnits = 2560;  // of a line, whatever its number of pixels
constexpr u32 colourBits = 0xFFFFFF;

constexpr u32 sliceLines = 32;     // a row of pages
constexpr u32 pieceColumns = 128;  // of a slice, so that both circuits' pixels stay in the nearest cache

constinit Picture picture;    // the last one shown
constinit Readout due{};      // the next
void (*watcher)() = nullptr;  // a test's
u64 syncMode;                 // SMODE2, as the last reset left it

std::atomic<bool> isTaken = true;  // `due` has become `picture`

// What one circuit reads, and where the picture appears.
struct Circuit {
    bool on = false;
    u32 page = 0, width64 = 0, format = 0, x = 0, y = 0, width = 0, height = 0;
    i32 moveX = 0, moveY = 0;  // pixels

    Circuit() = default;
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

    bool isReadable() const;  // the buffer is inside drawing memory
    void read(u32 column, u32 line, u32 columns, u32 lines, u32* pixels, u32 stride) const;
};

// All threads take the picture together, each a slice at a time.
constinit Circuit first, second;
u32 firstShare;  // of 255, when both are on
std::atomic<u32> nextLine;

bool Circuit::isReadable() const {
    const gs::PageLayout* const layout = gs::pageLayout(format);
    return layout && layout->bits >= 16 && width > 0 &&
           page * gs::pageBlocks + gs::Buffer(*layout, 0, width64).blocksTo(x + width - 1, y + height - 1) <=
               gs::memoryBlocks;
}

void Circuit::read(u32 column, u32 line, u32 columns, u32 lines, u32* pixels, u32 stride) const {
    const gs::PageLayout& layout = *gs::pageLayout(format);
    const gs::Buffer buffer(layout, page * gs::pageBlocks, width64);
    if (layout.bits == 32)
        gs::readWords(buffer, x + column, y + line, columns, lines, pixels, stride);
    else
        gs::decodeTexels(buffer, 0, x + column, y + line, columns, lines, pixels, stride);
}

// (pixels x weight + others x (255 - weight)) / 255, for each colour.
void mix(u32* pixels, const u32* others, u32 count, u32 weight) {
    const __m128i zero = _mm_setzero_si128();
    const __m128i own = _mm_set1_epi16(i16(weight)), other = _mm_set1_epi16(i16(255 - weight));
    const auto mixHalf = [&](__m128i a, __m128i b) {
        const __m128i sum = _mm_add_epi16(_mm_mullo_epi16(a, own), _mm_mullo_epi16(b, other));
        return _mm_srli_epi16(_mm_mulhi_epu16(sum, _mm_set1_epi16(i16(0x8081))), 7);  // / 255
    };
    const auto mixPixels = [&](__m128i a, __m128i b) {
        return _mm_packus_epi16(mixHalf(_mm_unpacklo_epi8(a, zero), _mm_unpacklo_epi8(b, zero)),
                                mixHalf(_mm_unpackhi_epi8(a, zero), _mm_unpackhi_epi8(b, zero)));
    };
    u32 i = 0;
    for (; i + 4 <= count; i += 4) {
        __m128i* const place = reinterpret_cast<__m128i*>(pixels + i);
        _mm_storeu_si128(place, mixPixels(_mm_loadu_si128(place),
                                          _mm_loadu_si128(reinterpret_cast<const __m128i*>(others + i))));
    }
    for (; i < count; i++)
        pixels[i] = u32(_mm_cvtsi128_si32(
            mixPixels(_mm_cvtsi32_si128(i32(pixels[i])), _mm_cvtsi32_si128(i32(others[i])))));
}

// The second circuit may show fewer pixels: the others come from the first one alone.
void takePiece(const Circuit& shown, u32 left, u32 top) {
    const u32 columns = std::min(pieceColumns, shown.width - left),
              lines = std::min(sliceLines, shown.height - top);
    u32* const pixels = &picture.pixels[top * shown.width + left];
    shown.read(left, top, columns, lines, pixels, shown.width);
    if (!first.on || !second.on || top >= second.height || left >= second.width)
        return;
    const u32 across = std::min(columns, second.width - left), down = std::min(lines, second.height - top);
    u32 others[sliceLines * pieceColumns];
    second.read(left, top, across, down, others, pieceColumns);
    for (u32 y = 0; y < down; y++)
        mix(pixels + y * shown.width, others + y * pieceColumns, across, firstShare);
}

void takeSlices() {
    const Circuit& shown = first.on ? first : second;
    for (u32 top; (top = nextLine.fetch_add(sliceLines)) < shown.height;)
        for (u32 left = 0; left < shown.width; left += pieceColumns)
            takePiece(shown, left, top);
}

void readPicture(const Readout& r) {
    first = Circuit(enable1.of(r.pmode), r.dispfb1, r.display1);
    second = Circuit(enable2.of(r.pmode), r.dispfb2, r.display2);
    firstShare = share.of(r.pmode);
    const Circuit& shown = first.on ? first : second;
    picture.width = shown.width;
    picture.height = shown.height;
    picture.moveX = shown.moveX;
    picture.moveY = shown.moveY;
    picture.background = u32(r.bgcolor);
    picture.pixels.resize(shown.width * shown.height);

    if (!shown.on || !shown.isReadable() || (second.on && !second.isReadable())) {
        std::fill(picture.pixels.begin(), picture.pixels.end(), picture.background);
        return;
    }
    nextLine = 0;
    raster::share(takeSlices);
}

void takePicture() {
    const Readout readout = due;
    isTaken = true;
    picture.number++;
    register_log::countFrame();
    if (graphics::blind)
        return;
    readPicture(readout);
    window::show(picture);
    recorder::record(picture);
    if (watcher)
        watcher();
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

void awaitVBlank() {
    const u32 before = clock::vblankCount();
    if (!clock::isStepped())
        graphics::helpDrawing(clock::untilVBlank());
    if (clock::vblankCount() == before)  // the last piece of drawing may have taken longer
        clock::waitVBlank();
}

void show(const Readout& readout) {
    if (!isTaken)  // the last picture still waits for its chain
        graphics::awaitChain();
    due = readout;
    isTaken = false;
    graphics::readBlindSetting();
    graphics::whenDrawn(takePicture);
}

}  // namespace platform::display

platform::u32 platform::testing::pictures() {
    graphics::finishDrawing();
    return display::picture.number;
}

void platform::testing::onPicture(void (*watch)()) { display::watcher = watch; }

platform::testing::Frame platform::testing::frame() {
    graphics::finishDrawing();
    const Picture& shown = display::picture;
    Frame frame{shown.width, shown.height, {shown.pixels.begin(), shown.pixels.end()}};
    for (u32& pixel : frame.pixels)
        pixel &= display::colourBits;
    return frame;
}
