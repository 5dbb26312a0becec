#include "render/render_target.h"

#include "platform/gs_values.h"
#include "render/packets/master_chain.h"
#include "render/textures/vram_manager.h"

namespace corvanta {

namespace {

u32 page(const VramRegion& buffer) { return buffer.start / gs::pageBytes; }

}  // namespace

RenderTarget::RenderTarget(const VramRegion* colourBuffer) { Set(colourBuffer, nullptr); }

void RenderTarget::Set(const VramRegion* colourBuffer, const VramRegion* depthBuffer) {
    colour = colourBuffer;
    depth = depthBuffer;
    width = i32(colour->width);
    height = i32(colour->height);

    context.Begin();
    context.Set(gs::FRAME_1, Frame());
    context.Set(gs::ZBUF_1, Zbuf());
    context.Set(gs::XYOFFSET_1, gs::xyoffset(gs::firstPlace(width), gs::firstPlace(height)));
    context.Set(gs::SCISSOR_1, gs::scissor(0, width - 1, 0, height - 1));
    context.Set(gs::PRMODECONT, 1);
    context.Set(gs::COLCLAMP, 1);
    context.Set(gs::DTHE, 0);
    context.Set(gs::TEST_1, gs::depthGreater);
    if (!depth)
        context.Set(gs::TEXA, 0x8000000080);  // colours without alpha are opaque
    context.End();

    if (!depth)
        return;
    depthClear.Begin();
    depthClear.Set(gs::TEST_1, gs::depthOnly);
    fill(depthClear, 0xFF);
    depthClear.End();
}

u64 RenderTarget::Frame() const {
    const u32 format = GsFormat(colour->kind);
    return gs::frame(page(*colour), gs::bufferWidth64(format, colour->width), format);
}

u64 RenderTarget::Zbuf() const {
    return depth ? gs::zbuf(page(*depth), GsFormat(depth->kind)) : gs::zbufMasked;
}

void RenderTarget::Clear(u32 abgr) {
    GsChunkWriter chunks;
    chunks.Set(gs::TEST_1, gs::depthAlways);
    fill(chunks, (abgr & 0xFFFFFF) | (abgr >> 16 & 0xFF) << 24);
}

// One sprite for each 32 columns: narrow strips suit the pages in which drawing memory is accessed.
template <class Writer>
void RenderTarget::fill(Writer& registers, u32 abgr) const {
    const u32 left = gs::firstPlace(width), top = gs::firstPlace(height);
    registers.Set(gs::PRMODECONT, 1);
    registers.Set(gs::PRIM, gs::sprite);
    for (i32 x = 0; x < width; x += 32) {
        registers.Set(gs::SCISSOR_1, gs::scissor(x, x + 31, 0, height - 1));
        registers.Set(gs::RGBAQ, gs::rgbaq(abgr));
        registers.Set(gs::XYZ2, gs::xyz2(left, top, 0));
        registers.Set(gs::XYZ2, gs::xyz2(left + gs::fixed4(width), top + gs::fixed4(height), 0));
    }
    registers.Set(gs::SCISSOR_1, gs::scissor(0, width - 1, 0, height - 1));
    if (depth)
        registers.Set(gs::TEST_1, gs::depthGreater);
}

}  // namespace corvanta
