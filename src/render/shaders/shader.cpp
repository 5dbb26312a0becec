#include "render/shaders/shader.h"

#include <bit>

#include "platform/memory.h"
#include "render/packets/object_packets.h"
#include "render/packets/render_state.h"
#include "render/renderer.h"
#include "render/scene/viewport.h"
#include "render/textures/texture_manager.h"
#include "render/vu/catalogue.h"

namespace corvanta {

namespace dma = platform::dma;
namespace vif = platform::vif;

namespace {

struct DefaultShader : Shader {
    DefaultShader() : Shader("DefaultShader", vu::uploadPacket(vu::Program::Default), vu::defaultEntries) {}
};
struct LineShader : Shader {
    LineShader() : Shader("LineShader", vu::uploadPacket(vu::Program::Line), vu::lineEntries) {}
};
struct BillboardShader : Shader {
    BillboardShader()
        : Shader("BillboardShader", vu::uploadPacket(vu::Program::Billboard), vu::billboardEntries,
                 {20, 502}) {}
};

platform::memory::DeviceStatic<DefaultShader> defaultShader;
platform::memory::DeviceStatic<LineShader> lineShader;
platform::memory::DeviceStatic<BillboardShader> billboardShader;

}  // namespace

Shader& GetDefaultShader() { return *defaultShader; }
Shader& GetLineShader() { return *lineShader; }
Shader& GetBillboardShader() { return *billboardShader; }

void VuProgram::SetTexture(Texture* t) { TextureManager::EmitRegisters(t, 0); }

Shader::Shader(StringRef programName, const Quadword* upload, std::span<const u16> entries,
               InputBuffers buffers)
    : VuProgram(programName, upload) {
    for (size_t i = 0; i < entries.size(); i += 2) {
        const u32 setUp = vif::mscal(entries[i]), loop = vif::mscal(entries[i + 1]);
        u32(&objectCall)[2] = objectCalls[i / 4][i / 2 % 2];
        u32(&variantCall)[2] = variantCalls[i / 4][i / 2 % 2];
        objectCall[0] = setUp;
        objectCall[1] = variantCall[0] = variantCall[1] = loop;
    }

    // The registers hold what packed vertices leave out.
    const u32 one = std::bit_cast<u32>(1.0f);
    layout[0] = dma::tag(dma::ret | 3);
    layout[1] = {{vif::base(buffers.base), vif::offset(buffers.offset), vif::strow, one}};
    layout[2] = {{one, one, one, vif::stcol}};
    layout[3] = {{one, one, one, one}};
    layoutPacket = layout;
}

void Shader::Use(VuProgram& shader) { RenderState::SetShader(&shader); }

void Shader::ResetState() {
    colour = {1, 1, 1, 1};
    mode = noMode;
    variant = 0;
}

void Shader::Begin() {
    Viewport* const viewport = RenderState::currentViewport;
    if (!viewport || !viewport->IsComplete())
        return;
    SendView(*viewport);
    SendTransform(*this, 0, Matrix(), unclipped, false);
    Renderer::SetScissor(viewport->x, viewport->y, viewport->width, viewport->height);
}

void Shader::SendView(Viewport& viewport) { WriteViewportBlock(viewport); }

}  // namespace corvanta
