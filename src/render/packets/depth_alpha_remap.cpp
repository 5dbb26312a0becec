#include "render/packets/depth_alpha_remap.h"

#include <initializer_list>
#include <iterator>
#include <utility>

#include "platform/gs_values.h"
#include "platform/memory.h"
#include "render/display.h"
#include "render/packets/master_chain.h"
#include "render/textures/vram_manager.h"

namespace corvanta {

namespace {

constexpr u32 pageWidth = 64, pageHeight = 32;  // pixels
constexpr u32 drawnAt = 1024;                   // both coordinates of the page's corner

void writeRegisters(Quadword* packet, std::initializer_list<std::pair<u32, u64>> registers) {
    packet->half[0] = gif::registersTag(u32(registers.size()));
    packet->half[1] = gif::addressAndData;
    for (const auto& [number, value] : registers) {
        (++packet)->half[0] = value;
        packet->half[1] = number;
    }
}

void emitReference(const Quadword* packet, u32 quadwords) {
    *MasterChain::Append(1) =
        dma::tag(dma::ref | quadwords, platform::memory::toDevice(packet), vif::nop, vif::direct(quadwords));
}

platform::memory::DeviceStatic<DepthAlphaRemap> instance;

}  // namespace

// As bytes, a depth page is a texture of 128 x 64 texels. The byte that counts is in every second group of
// eight texels and every second pair of rows; the wrap mode skips the groups between.
DepthAlphaRemap::DepthAlphaRemap() {
    writeRegisters(state, {{gs::ALPHA_1, gs::alpha(2, 2, 2, 1, 128)},  // the colour stays
                           {gs::CLAMP_1, 0x20F73},
                           {gs::TEST_1, gs::test(0, 1, 0, 1, 0, 0, 1, 1)},
                           {gs::RGBAQ, gs::rgbaq(0x80808080)},
                           {gs::ZBUF_1, gs::zbufMasked},
                           {gs::PRIM, gs::prim(gs::sprite, false, true, false, true, false, true, 0)}});

    sprites[0].half[0] = 0x4400000000008000 | spriteCount;  // UV, XYZ2, UV, XYZ2 for each
    sprites[0].half[1] = 0x5353;
    Quadword* corner = sprites + 1;
    const auto add = [&](u32 texel, u32 x, u32 y, u32 width) {
        // Depth buffers have their blocks in another order: half a page away in both directions.
        const u32 left = gs::fixed4(i32(drawnAt + (x + pageWidth / 2) % pageWidth));
        const u32 top = gs::fixed4(i32(drawnAt + (y + pageHeight / 2) % pageHeight));
        for (const u32 end : {0, 1}) {
            corner->half[0] = gs::uv((texel + end * width) * 16 + 8, (y + end) * 32 + 8);
            corner->half[1] = gs::xyz2(left + end * width * 16, top + end * 32, 0);
            corner++;
        }
    };
    for (u32 y = 0; y < pageHeight; y += 4) {
        for (u32 x = 0; x < pageWidth; x += 16)
            add(2 * x + 8, x, y, 16);
        for (u32 x = 0; x < pageWidth; x += 8)  // here, groups of four have changed places
            add(2 * x + 4, x, y + 2, 8);
    }
}

void DepthAlphaRemap::BuildBlocks(u32 clutAddress) {
    constexpr u32 blocksOfPage = 32;
    const u32 firstBlock = Display::DrawTarget().depth->start / 256;
    for (u32 page = 0; page < std::size(headers); page++) {
        const u32 x = page % pagesAcross * pageWidth, y = page / pagesAcross * pageHeight;
        writeRegisters(
            headers[page],
            {{gs::TEX0_1, gs::tex0(firstBlock + page * blocksOfPage, 2, gs::T8, 10, 10, 0) |
                              gs::Tex0::tableBlock.put(clutAddress / 256) |
                              gs::Tex0::tableLoad.put(page == 0)},
             {gs::XYOFFSET_1, gs::xyoffset(gs::fixed4(i32(drawnAt - x)), gs::fixed4(i32(drawnAt - y)))}});
    }
}

void DepthAlphaRemap::Emit() const {
    emitReference(state, std::size(state));
    for (const Quadword(&header)[3] : headers) {
        emitReference(header, std::size(header));
        emitReference(sprites, std::size(sprites));
    }
}

DepthAlphaRemap& GetDepthAlphaRemap() { return *instance; }

}  // namespace corvanta
