#include "ui/widgets/fe_view.h"

#include <cmath>
#include <utility>

#include "platform/gs_values.h"
#include "platform/numbers.h"
#include "render/display.h"
#include "render/packets/object_packets.h"
#include "render/packets/primitive_builder.h"
#include "render/packets/render_state.h"
#include "render/shaders/shader.h"
#include "ui/draw/screen_2d.h"
#include "ui/widgets/fe_resource_cache.h"

namespace corvanta {
namespace {

constexpr int bufferQuadwords = 18432;
constexpr size_t usualDepth = 32;  // of the stacks
constexpr f32 eyeZ = -20;
constexpr FERect emptyClip{1, 1, -1, -1};

// An upper limit: a chunk has 72 vertices of three quadwords each, two of them repeated from the chunk
// before, and six quadwords of its own.
int quadwordsOfQuads(size_t quads) {
    const int vertices = 4 * int(quads), chunks = vertices / 70 + 1;
    return 3 * vertices + 12 * chunks;
}

void setClipScissor(const FERect& clip) {
    const auto pixel = [](f32 place) { return std::clamp(platform::truncToInt(place), 0, 2047); };
    const f32 height = f32(Display::height);
    EmitGsRegisters(
        {{gs::SCISSOR_1, gs::scissor(pixel(clip.left()), pixel(clip.right()), pixel(height - clip.top()),
                                     pixel(height - clip.bottom()))}});
}

}  // namespace

// Never destroyed: its viewport and light would outlive the renderer.
FEView* FEView::get() {
    static FEView* const view = new FEView;
    return view;
}

FEView::FEView()
    : buffer(MakePacketBuffer(bufferQuadwords)),
      lastBuffer(MakePacketBuffer(bufferQuadwords)),
      write(buffer.get()) {
    camera.SetClipRange(2, 500);
    viewport.SetCamera(&camera);

    renderStates.reserve(usualDepth);
    regions.reserve(usualDepth);
    fades.reserve(usualDepth);
    pushRenderState(&defaultRenderState);
    pushRegion(&defaultRegion);
    pushFade(&defaultFade);
}

void FEView::beginFrame(bool clear) {
    if (std::exchange(bufferFrame, Display::presented) != Display::presented) {
        swapBuffers();
        freeRetiredTextures();
    }
    Display::BeginFrame(clear);
    bindViewport();
}

void FEView::swapBuffers() {
    std::swap(buffer, lastBuffer);
    write = buffer.get();
}

void FEView::bindViewport() {
    viewport.x = viewport.y = 0;
    viewport.width = Display::width;
    viewport.height = Display::height;
    viewport.target = &Display::DrawTarget();
    camera.fov = std::atan(f32(Display::width / 2) / (pixelPlane - eyeZ));
    camera.aspect = platform::safeDivide(f32(Display::width), f32(Display::height));

    Shader::Use(GetDefaultShader());
    RenderState::SetViewport(&viewport);  // with the identity as the objects' transform
    resendState();
}

void FEView::resendState() {
    sentPlacement.reset();
    sentAlpha.reset();
    sentTest.reset();
}

void FEView::applyState() {
    updateRegion();

    const u64 alpha = renderState().alphaRegister(fade() != 1), test = renderState().testRegister();
    GsChunkWriter registers;
    if (std::exchange(sentAlpha, alpha) != alpha)
        registers.Set(gs::ALPHA_1, alpha);
    if (std::exchange(sentTest, test) != test)
        registers.Set(gs::TEST_1, test);
}

// A region ends at its parent's right and top edge, but may begin left of it and below it.
FEView::Placement FEView::placeRegions() const {
    FERect area{0, 0, f32(Display::width), f32(Display::height)}, clip = area;
    for (const FERegion* const inner : regions) {
        const f32 x = inner->left() + area.x, y = inner->bottom() + area.y;
        area = {x, y, std::min(std::max(x, x + inner->width), area.right()) - x,
                std::min(std::max(y, y + inner->height), area.top()) - y};

        const f32 left = std::max(clip.x, area.x), bottom = std::max(clip.y, area.y);
        clip = {left, bottom, std::min(clip.x + clip.width, area.x + area.width) - left,
                std::min(clip.y + clip.height, area.y + area.height) - bottom};
        if (!(clip.width > 0 && clip.height > 0))
            clip = emptyClip;
    }
    return {area, clip};
}

// The camera moves so that the region's corner becomes the origin.
void FEView::updateRegion() {
    const Placement placement = placeRegions();
    if (std::exchange(sentPlacement, placement) == placement)
        return;
    Matrix eye = Matrix::FromEuler(rotationAngles.x, rotationAngles.y, 0);
    eye.r3 = {f32(Display::width / 2) - placement.area.x, f32(Display::height / 2) - placement.area.y, eyeZ,
              1};
    camera.SetTransform(eye);
    setClipScissor(placement.clip);
}

void FEView::setRotation(v4f angles) {
    rotationAngles = angles;
    sentPlacement.reset();
}

void FEView::drawQuads(std::span<const FEQuad> quads, const CornerColours& colours, bool textured) {
    const int room = int(buffer.get() + bufferQuadwords - write);
    if (quads.empty() || quadwordsOfQuads(quads.size()) > room)
        return;
    applyState();

    PrimStream strips;
    strips.Begin(write, room, PrimStream::Strips, true, textured, renderState().isBlended() || fade() != 1);
    // Pixels are sampled at their top left corner: half a pixel moves that to the middle of a texel.
    const auto add = [&](f32 x, f32 y, f32 u, f32 v, FEColour colour, bool startsStrip) {
        strips.AddVertex({x - 0.5f, y + 0.5f, zPosition, 1}, {u, 1 - v, 1, 0}, faded(colour.packed(), fade()),
                         startsStrip);
    };
    for (const auto& [place, window] : quads) {
        add(place.right, place.top, window.right, window.top, colours.topRight, true);
        add(place.left, place.top, window.left, window.top, colours.topLeft, true);
        add(place.right, place.bottom, window.right, window.bottom, colours.bottomRight, false);
        add(place.left, place.bottom, window.left, window.bottom, colours.bottomLeft, false);
    }
    EmitPacket(GetDefaultShader(), std::exchange(write, strips.End()));
}

void FEView::set3D(bool on) {
    LightSet& lights = LightSet::global;
    if (!on) {
        lights.RemoveLight(&light);
        GetDefaultShader().colour = {1, 1, 1, 1};
        bindViewport();
        return;
    }
    EmitGsRegisters(
        {{gs::TEST_1, gs::depthGreaterOrEqual | gs::Test::atst.put(1)}, {gs::ALPHA_1, gs::blendByAlpha}});
    Shader::Use(GetDefaultShader());
    lights.ambient = ambient;
    lights.Update();
    lights.AddLight(&light);
}

}  // namespace corvanta
