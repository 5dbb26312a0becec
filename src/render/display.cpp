#include "render/display.h"

#include <cstdio>
#include <iterator>
#include <memory>
#include <utility>

#include "core/time.h"
#include "platform/display.h"
#include "platform/graphics.h"
#include "platform/gs_values.h"
#include "render/packets/master_chain.h"
#include "render/textures/vram_manager.h"

namespace corvanta {

namespace display = platform::display;

namespace {

constexpr i32 progressive = 0x50;  // output mode
constexpr u32 black = 0xFF000000;

struct VideoMode {
    i32 width, height;
    enum { Interlaced, HalfPictures, Progressive } scan;
};
constexpr VideoMode videoModes[] = {{512, 512, VideoMode::Interlaced},  {512, 512, VideoMode::HalfPictures},
                                    {640, 480, VideoMode::Interlaced},  {640, 480, VideoMode::HalfPictures},
                                    {640, 448, VideoMode::Interlaced},  {640, 224, VideoMode::HalfPictures},
                                    {640, 512, VideoMode::Interlaced},  {640, 256, VideoMode::HalfPictures},
                                    {640, 448, VideoMode::Progressive}, {640, 480, VideoMode::Progressive}};

// The registers with which drawing starts, before anything sets its own.
constexpr u64 firstRegisters[][2] = {
    {gs::depthAlways, gs::TEST_1},
    {gs::alpha(0, 2, 0, 1), gs::ALPHA_1},
    {0, gs::PABE},
    {0x810000807F, gs::TEXA},
    {0, gs::FBA_1},
    {0, gs::noRegister},
    {gs::tex1(false, 0, 1, 1, 0), gs::TEX1_1},
    {0x8003C80621311A40, gs::TEX0_1},  // 256 x 256 texels at no particular place
    {0, gs::CLAMP_1},
    {0xFFFFFF, gs::FOGCOL}};

std::unique_ptr<VramRegion> colour[2], depth;
display::Readout readouts[2];  // each shows the colour buffer of its number

void sendFirstRegisters() {
    constexpr u32 count = std::size(firstRegisters);
    Quadword packet[1 + count];
    packet[0].half[0] = gif::registersTag(count);
    packet[0].half[1] = gif::addressAndData;
    for (u32 i = 0; i < count; i++) {
        packet[1 + i].half[0] = firstRegisters[i][0];
        packet[1 + i].half[1] = firstRegisters[i][1];
    }
    platform::graphics::sendGif(packet, std::size(packet));
}

// Interlaced pictures would flicker, so the second circuit reads one line lower and the two are mixed.
display::Readout readoutOf(const VramRegion& buffer, bool interlaced) {
    display::Readout r =
        display::defaultReadout(i32(buffer.width), i32(buffer.height), i32(GsFormat(buffer.kind)));
    display::bufferPage.set(r.dispfb1, buffer.start / 8192);
    display::bufferPage.set(r.dispfb2, buffer.start / 8192);
    if (interlaced) {
        display::enable1.set(r.pmode, 1);
        display::bufferY.set(r.dispfb2, 1);
        display::screenX.set(r.display2, display::screenX.of(r.display2) + 2);
        display::screenHeight.set(r.display2, display::screenHeight.of(r.display2) - 1);
    }
    return r;
}

}  // namespace

i32 Display::videoMode = closed;
i32 Display::outputMode;
std::atomic<u32> Display::shown;
u32 Display::presented;
RenderTarget Display::targets[2];
i32 Display::width, Display::height;
u32 Display::frameBegun;

int Display::Open(int output, int mode, int pixelFormat) {
    if (videoMode != closed)
        return 0;
    if (mode < 0 || mode >= int(std::size(videoModes)) || videoModes[mode].scan == VideoMode::HalfPictures) {
        std::printf("Display: video mode %d is not offered\n", mode);
        return 0;
    }
    const VideoMode& chosen = videoModes[mode];
    const bool interlaced = chosen.scan == VideoMode::Interlaced;
    videoMode = mode;
    outputMode = interlaced ? output : progressive;
    g_scanLineRate = outputMode == 3 ? 15625 : outputMode == 2 ? 15734 : 31468;
    width = chosen.width;
    height = chosen.height;
    display::reset(outputMode, interlaced, !interlaced);

    const PixelFormat colourFormat = pixelFormat == 0   ? VRAM_PFCB16
                                     : pixelFormat == 1 ? VRAM_PFCB24
                                                        : VRAM_PFCB32;
    const PixelFormat depthFormat = pixelFormat == 0 ? VRAM_PFZB16 : VRAM_PFZB24;
    for (auto& buffer : colour)
        buffer = VramManager::Allocate(u32(width), u32(height), colourFormat);
    depth = VramManager::Allocate(u32(width), u32(height), depthFormat);
    for (int i = 0; i < 2; i++) {
        readouts[i] = readoutOf(*colour[i], interlaced);
        targets[i].Set(colour[i ^ 1].get(), depth.get());
    }
    sendFirstRegisters();
    shown = presented = 0;
    return 1;
}

void Display::Close() {
    for (int i = 0; i < 2; i++) {
        VramManager::Free(std::move(colour[i]));
        readouts[i] = {};
    }
    VramManager::Free(std::move(depth));
    videoMode = closed;
    shown = 0;
}

void Display::BeginFrame(bool clear) {
    // The other buffer is shown while this frame is drawn.
    RenderTarget& target = DrawTarget();
    target.context.Emit();
    if (clear)
        target.Clear(black);
    if (!frameBegun)
        EmitSyncMarker();
    frameBegun = 1;
}

void Display::Present(bool isBegun) {
    frameBegun = 0;
    presented++;
    if (videoMode == closed)
        return;
    shown = presented & 1;
    display::show(readouts[isBegun ? shown ^ 1 : u32(shown)]);
}

void Display::GetPosition(int* x, int* y) {
    if (videoMode == closed)
        return;
    *x = int(display::screenX.of(readouts[0].display2));
    *y = int(display::screenY.of(readouts[0].display2));
}

void Display::SetPosition(int x, int y) {
    for (display::Readout& readout : readouts)
        for (u64* place : {&readout.display1, &readout.display2}) {
            display::screenX.set(*place, u32(x));
            display::screenY.set(*place, u32(y));
        }
}

}  // namespace corvanta
