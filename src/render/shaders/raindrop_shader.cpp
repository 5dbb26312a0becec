#include "render/shaders/raindrop_shader.h"

#include <algorithm>
#include <bit>
#include <cstring>

#include "platform/gs_values.h"
#include "platform/memory.h"
#include "render/packets/master_chain.h"
#include "render/vu/catalogue.h"

namespace corvanta {

namespace {

constexpr size_t dropsInChunk = 25;
constexpr gif::RegisterList dropRegisters{0x0535353535353531, 15};  // RGBAQ, seven times UV and XYZ2

platform::memory::DeviceStatic<RaindropShader> raindropShader;

}  // namespace

RaindropShader& GetRaindropShader() { return *raindropShader; }

LensDrop LensDrop::Make(f32 x, f32 y, f32 seed, f32 radius, u8 alpha) {
    return {x, y, seed, (std::bit_cast<u32>(radius) & ~0xFFu) | alpha};
}

RaindropShader::RaindropShader() : VuProgram("RaindropShader", vu::uploadPacket(vu::Program::Raindrop)) {
    constexpr u32 quadwords = sizeof packet.parameters / sizeof(Quadword);
    constexpr u32 prim = gs::triangleFan | gs::gouraud | gs::textured | gs::blended | gs::byUv;
    const auto point = [](f32 x, f32 y) { return Quadword{.real = {x, y}}; };
    packet.tag = dma::tag(dma::ret | (quadwords + 1), 0, vif::stcycl(4, 4),
                          vif::unpackV4_32(quadwords, vu::raindropParameters));
    packet.parameters = {
        .tag = gif::packedTag(prim, dropRegisters, 1),
        .colour = {{127, 127, 127, 127}},
        .fan = {point(0, 0), point(0, 1), point(0.95105654f, 0.309017f), point(0.58778524f, -0.809017f),
                point(-0.58778524f, -0.809017f), point(-0.95105654f, 0.309017f), point(0, 1)}};
    packet.buffers = {{vif::base(12), vif::offset(480)}};
    layoutPacket = &packet.tag;
}

void RaindropShader::ResetState() {
    *MasterChain::Append(1) = dma::tag(dma::cnt, 0, vif::stcycl(4, 4), vif::mscal(vu::raindropEntries[0]));
}

void RaindropShader::EmitDrops(f32 centreX, f32 centreY, std::span<const LensDrop> drops) {
    while (!drops.empty()) {
        const u32 count = u32(std::min(drops.size(), dropsInChunk));
        Quadword* const chunk = MasterChain::Append(count + 3);
        chunk[0] = dma::tag(dma::cnt | (count + 2), 0, vif::stcycl(4, 4),
                            vif::unpackV4_32(count + 1, vif::toBuffer));
        chunk[1] = {{std::bit_cast<u32>(centreX), std::bit_cast<u32>(centreY), 0, count}};
        std::memcpy(chunk + 2, drops.data(), count * sizeof(LensDrop));
        chunk[count + 2] = {{vif::mscnt}};
        drops = drops.subspan(count);
    }
}

}  // namespace corvanta
