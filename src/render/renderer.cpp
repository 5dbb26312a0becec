#include "render/renderer.h"

#include <algorithm>
#include <vector>

#include "platform/clock.h"
#include "platform/display.h"
#include "platform/graphics.h"
#include "platform/gs_values.h"
#include "platform/kernel.h"
#include "render/display.h"
#include "render/packets/debug_console.h"
#include "render/packets/master_chain.h"
#include "render/packets/render_state.h"
#include "render/shaders/shader.h"
#include "render/textures/image.h"
#include "render/textures/texture_cache.h"
#include "render/textures/texture_manager.h"
#include "render/textures/texture_pool.h"
#include "render/textures/vram_manager.h"

namespace corvanta {

namespace {

constexpr u32 uploadQuadwords = 12800;  // of a frame
constexpr u64 lateFramePause = 100;     // microseconds

DebugConsole debugConsole;
constinit std::vector<Quadword> registerValues;
void (*timeoutCallback)() = nullptr;
constinit bool kicked = false;  // the frame's uploads are closed
constinit u32 chainEndStamp = 0;

void reachMark(void*, u32 mark) {
    if (mark == vif::uploadMark)
        Renderer::uploads.RunNext();
    if (mark == vif::frameMark) {
        chainEndStamp = platform::clock::scanLines();
        Renderer::pendingChains--;
    }
}

// Makes all of drawing memory black, with full alpha: one sprite of 1024 x 1024 pixels.
void clearDrawingMemory() {
    GsRegisterPacket packet;
    packet.Begin();
    packet.Set(gs::FRAME_1, gs::frame(0, 1024 / 64, gs::CT32));
    packet.Set(gs::ZBUF_1, gs::zbuf(0, gs::Z24) | gs::zbufMasked);
    packet.Set(gs::XYOFFSET_1, 0);
    packet.Set(gs::SCISSOR_1, gs::scissor(0, 1024, 0, 1024));
    packet.Set(gs::TEST_1, gs::depthAlways);
    packet.Set(gs::PRMODECONT, 1);
    packet.Set(gs::PRIM, gs::sprite);
    packet.Set(gs::RGBAQ, gs::rgbaq(0xFF000000));
    packet.Set(gs::XYZ2, 0);
    packet.Set(gs::XYZ2, gs::xyz2(gs::fixed4(1024), gs::fixed4(1024), 0));
    packet.End();
    packet.Emit();
    RenderState::FlushChain();
}

// Draws the chain that the game has written.
void draw() {
    Renderer::KickDma();
    kicked = false;
    RenderState::FlushChain();
}

void showNext() {
    Renderer::WaitDma();
    Renderer::WaitVBlank();
    Display::Present();
}

}  // namespace

TextureManager* Renderer::textureManager;
constinit UploadList Renderer::uploads;
f32 Renderer::lodScale = 1;
u32 Renderer::frameCounter;
std::atomic<u32> Renderer::pendingChains;
u32 Renderer::frameStartStamp;
u32 Renderer::chainStartStamp;
u16 Renderer::gsFrameTime;

int Renderer::Init(int outputMode, int videoMode, int pixelFormat, int chainBytes) {
    uploads.Alloc(uploadQuadwords);
    registerValues.reserve(32);
    textureManager = new TextureManager;
    RenderState::Init(chainBytes);
    VramManager::Reset();
    Display::Open(outputMode, videoMode, pixelFormat);
    debugConsole.Open();

    Shader::Use(GetDefaultShader());
    RenderState::FlushChain();
    showNext();
    clearDrawingMemory();
    showNext();
    return 1;
}

void Renderer::InitTextureMemory() { textureManager->SetMemory(VramManager::TakeLargest()); }

int Renderer::WaitGsIdle() {
    platform::graphics::awaitChain();
    return pendingChains > 0 ? -1 : 0;
}

void Renderer::WaitDma() {
    WaitGsIdle();
    gsFrameTime = u16(chainEndStamp - chainStartStamp);
}

void Renderer::KickDma() {
    if (kicked)
        return;
    WaitDma();  // the last chain runs the uploads of the frame before
    kicked = true;
    frameCounter++;
    textureManager->Cache().FlushFrame();
    uploads.Kick();
}

void Renderer::Flush() {
    draw();
    frameStartStamp = chainStartStamp;
    if (Display::frameBegun)  // the frame goes on, and so do its texture uploads
        EmitSyncMarker();
}

void Renderer::FinishFrame() {
    WaitDma();
    KickDma();
    if (!platform::clock::isStepped())
        draw();
}

void Renderer::ShowFrame() {
    const bool isStepped = platform::clock::isStepped();
    Display::Present(!isStepped);
    if (isStepped)
        Flush();
    else
        frameStartStamp = platform::clock::scanLines();
}

u32 Renderer::FrameLines() {
    const u32 lines = platform::clock::scanLines() - frameStartStamp;
    return platform::clock::isStepped() ? lines : std::max(lines, u32(gsFrameTime));
}

void Renderer::WaitVBlank() { platform::display::awaitVBlank(); }

void Renderer::FrameDelay() { platform::kernel::sleep(lateFramePause); }

void Renderer::StartChain(u32 firstTag) {
    pendingChains++;
    chainStartStamp = platform::clock::scanLines();
    platform::graphics::startVif1Chain(firstTag, reachMark, nullptr);
}

void Renderer::FlushTextureUploads() { textureManager->Cache().FlushAll(); }

void Renderer::EndTextureFlush() {
    EmitSyncMarker();
    EmitSyncMarker();
}

Texture* Renderer::CaptureFrame(Image& image, const RenderTarget* source) {
    if (image.BytesPerPixel() != 4)
        return nullptr;
    const TextureSettings settings;
    Image pixels(ImageFormat::RGBA8888, image.width, image.height);
    pixels.Fill(0);
    Texture* const texture = textureManager->Pool().CreateFromImage(pixels, settings, true);
    if (!texture)
        return nullptr;

    TextureManager::FillTexture(texture, 0x80000000);  // the copy brings no alpha
    TextureManager::CopyFrameToTexture(texture, source ? *source : Display::DrawTarget());
    const u32 block = texture->gsAddress / gs::blockBytes, width = u32(image.width);
    Flush();
    platform::graphics::readImage(block, gs::bufferWidth64(gs::CT32, width), gs::CT32, 0, 0, width,
                                  u32(image.height), pixels.GetPixels());
    texture->PrepareUpload();
    pixels.CopyTo(image, 0, 0);
    return texture;
}

void Renderer::SetTimeoutCallback(void (*callback)()) { timeoutCallback = callback; }

void Renderer::ReportTimeout() {
    if (timeoutCallback)
        timeoutCallback();
}

void Renderer::AddGsRegister(u32 reg, u64 value) {
    Quadword& pair = registerValues.emplace_back();
    pair.half[0] = value;
    pair.half[1] = reg;
}

void Renderer::FlushGsRegisters() {
    GsChunkWriter chunks;
    for (const Quadword& pair : registerValues)
        chunks.Set(u32(pair.half[1]), pair.half[0]);
    registerValues.clear();
}

void Renderer::SetScissor(int x, int y, int w, int h) {
    AddGsRegister(gs::SCISSOR_1, gs::scissor(x, x + w - 1, y, y + h - 1));
    FlushGsRegisters();
}

void Renderer::SetBlendMode(int fix, Blend mode) {
    FlushGsRegisters();
    SetBlendModeVu(fix, mode);
}

void SetBlendModeVu(int fix, Blend mode) {
    constexpr u64 equations[] = {gs::blendByAlpha, gs::blendByAlpha, gs::alpha(0, 2, 0, 1),
                                 gs::alpha(1, 2, 0, 0)};
    const bool isFixed = mode != Blend::ByAlpha && fix != sourceAlpha;
    EmitGsRegisters({{gs::ALPHA_1, equations[int(mode)] | (isFixed ? gs::alpha(0, 0, 2, 0, u32(fix)) : 0)},
                     {gs::CLAMP_1, 0},
                     {gs::TEST_1, mode == Blend::ByAlpha ? gs::depthGreater : gs::depthGreaterOrEqual}});
}

}  // namespace corvanta
