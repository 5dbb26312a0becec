#include "render/packets/render_state.h"

#include "render/display.h"
#include "render/packets/master_chain.h"
#include "render/render_target.h"
#include "render/renderer.h"
#include "render/scene/viewport.h"
#include "render/shaders/shader.h"

namespace corvanta {

Viewport* RenderState::currentViewport;
VuProgram* RenderState::currentShader;

void RenderState::Init(int chainBytes) {
    currentViewport = nullptr;
    currentShader = nullptr;
    MasterChain::Alloc(chainBytes);
}

void RenderState::FlushChain() {
    Renderer::WaitDma();  // the last chain begins at the same tag as this one
    MasterChain::Close();
    Renderer::StartChain(MasterChain::HeadAddress());
}

void RenderState::SetViewport(Viewport* viewport) {
    if (currentViewport && viewport != currentViewport)
        currentViewport->active = 0;
    currentViewport = viewport;
    if (!viewport)
        return;
    viewport->active = 1;
    viewport->target = Display::Current(viewport->target);
    viewport->Update(false);
    if (currentShader)
        currentShader->Begin();
}

void RenderState::SetShader(VuProgram* shader) {
    if (shader == currentShader)
        return;
    if (currentShader)
        currentShader->current = 0;
    currentShader = shader;
    shader->current = 1;

    EmitVifFlushA();  // waits until the old program has drawn everything
    EmitDmaCall(shader->codePacket);
    if (shader->layoutPacket)
        EmitDmaCall(shader->layoutPacket);
    *MasterChain::Append(1) = dma::tag(dma::cnt, 0, vif::mscal(0), vif::nop);
    shader->ResetState();
    shader->Begin();
}

void RenderState::ApplyViewportTarget() {
    if (!currentViewport || !currentViewport->target)
        return;
    const Viewport& view = *currentViewport;
    CurrentTarget().context.Emit();
    Renderer::SetScissor(view.x, view.y, view.width, view.height);
}

const RenderTarget& RenderState::CurrentTarget() {
    const bool viewHasOne = currentViewport && currentViewport->target;
    return viewHasOne ? *Display::Current(currentViewport->target) : Display::DrawTarget();
}

v4f RenderState::ProjectToScreen(v4f point) {
    return currentViewport ? currentViewport->ProjectToScreen(point) : v4f{0, 0, 0, 1};
}

}  // namespace corvanta
