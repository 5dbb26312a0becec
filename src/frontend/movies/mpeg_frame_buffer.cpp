#include "frontend/movies/mpeg_frame_buffer.h"

#include "platform/memory.h"
#include "platform/movie.h"
#include "render/display.h"
#include "render/packets/direct_drawing.h"
#include "render/packets/gs_write_block.h"
#include "render/packets/master_chain.h"
#include "render/textures/vram_manager.h"

namespace corvanta {
namespace {

using platform::movie::macroblockSide;
constexpr u32 macroblockQuadwords = platform::movie::macroblockBytes / sizeof(Quadword);

// The macroblocks of a column are one narrow picture.
void uploadColumn(const VramRegion& buffer, i32 x, i32 y, i32 height, const Quadword* column, u32 quadwords) {
    GsDirectPacket packet;
    GS_WriteBlock& registers = packet.Begin();
    registers.Begin();
    registers.BITBLTBUF(buffer.start / gs::blockBytes, gs::bufferWidth64(gs::CT32, buffer.width), gs::CT32, 0,
                        0, 0);
    registers.TRXPOS(0, u32(x), u32(y), 0, 0);
    registers.TRXREG(macroblockSide, u32(height));
    registers.TRXDIR(0);
    registers.End();
    *MasterChain::Append(1) = {.half = {gif::imageTag(quadwords), 0}};
    packet.End();
    *MasterChain::Append(1) =
        dma::tag(dma::ref | quadwords, platform::memory::toDevice(column), vif::nop, vif::direct(quadwords));
}

// The mean of four pixels, in pairs of channels.
u32 mixed(u32 a, u32 b, u32 c, u32 d) {
    constexpr u32 pair = 0x00FF00FF;
    const auto sum = [&](i32 shift) {
        return (a >> shift & pair) + (b >> shift & pair) + (c >> shift & pair) + (d >> shift & pair);
    };
    return (sum(0) >> 2 & pair) | (sum(8) >> 2 & pair) << 8;
}

void drawFilmFade(const RenderTarget& target, u32 colour) {
    constexpr BlendRegisters byAlpha{.alpha = gs::blendByAlpha, .clamp = 0, .colourClamp = 1};
    DrawSpriteInStrips(target, target.width, target.height,
                       {.x1 = f32(target.width),
                        .y1 = f32(target.height),
                        .colour = colour,
                        .blend = true,
                        .registers = &byAlpha});
}

}  // namespace

MpegFrameBuffer::MpegFrameBuffer()
    : capacity(u32(Display::width / macroblockSide * (Display::height / macroblockSide))),
      pixels(MakePacketBuffer(capacity * macroblockQuadwords)) {}

u8* MpegFrameBuffer::macroblocks() {
    loan.Reclaim();
    return reinterpret_cast<u8*>(pixels.get());
}

void MpegFrameBuffer::narrow(i32 width, i32 height) {
    u32* const picture = reinterpret_cast<u32*>(pixels.get());
    const auto pixel = [&](i32 x, i32 y) -> u32& {
        return picture[(x / macroblockSide * height + y) * macroblockSide + x % macroblockSide];
    };
    for (i32 y = 0; y < height; y++)
        for (i32 from = 0, to = 0; from < width; from += 4, to += 3) {
            const u32 a = pixel(from, y), b = pixel(from + 1, y), c = pixel(from + 2, y),
                      d = pixel(from + 3, y);
            pixel(to, y) = mixed(a, a, a, b);
            pixel(to + 1, y) = mixed(b, b, c, c);
            pixel(to + 2, y) = mixed(c, d, d, d);
        }
}

void MpegFrameBuffer::display(i32 width, i32 height, u32 fadeColour) {
    const RenderTarget& target = Display::DrawTarget();
    const i32 left = (target.width - width) / 2, top = (target.height - height) / 2;
    const u32 columnQuadwords = u32(height / macroblockSide) * macroblockQuadwords;
    EmitVifFlush();
    for (i32 column = 0; column < width / macroblockSide; column++)
        uploadColumn(*target.colour, left + column * macroblockSide, top, height,
                     &pixels[u32(column) * columnQuadwords], columnQuadwords);
    loan.Lend();
    if (fadeColour >> 24)
        drawFilmFade(target, fadeColour);
}

}  // namespace corvanta
