#include "models/model_drawing.h"

#include "render/renderer.h"
#include "render/shaders/model_shaders.h"

namespace corvanta {

namespace {

template <class DrawParts>
void drawPosed(PosedModel& model, const SkinDrawParams& params, bool switched, DrawParts drawParts) {
    Shader::Use(GetSkinShader());
    model.EnsurePose();
    if (!switched || g_DrawSkinnedModels)
        for (const SkinInstance& skin : model.skins)
            skin.Draw(params);
    if (!switched || g_DrawJointedModels)
        for (const JointInstance& parts : model.jointParts)
            drawParts(parts);
    for (Attachment* attachment : model.attachments)
        attachment->Draw(params.clipFlag);
}

}  // namespace

void Model::DrawSkinned(PosedModel& model, const SkinDrawParams& params) {
    drawPosed(model, params, false, [&params](const JointInstance& parts) { parts.DrawPassB(params); });
}

void Model::DrawSkinnedSwitched(PosedModel& model, bool clipFlag) {
    drawPosed(model, {.clipFlag = clipFlag}, true,
              [clipFlag](const JointInstance& parts) { parts.DrawPassA({.clipFlag = clipFlag}); });
}

void Model::DrawSkinnedSwitched(PosedModel& model, const SkinDrawParams& params) {
    drawPosed(model, params, true, [&params](const JointInstance& parts) { parts.DrawPassB(params); });
}

void Model::DrawCarDriver(AnimatedModel* figure, v4f offset, const Matrix& carMatrix, f32 brightness) {
    constexpr v4f seat{0, 0.15f, 0.05f};
    constexpr f32 shadeOfCockpit = 0.5f;
    if (!figure)
        return;
    g_SkinResourceManager->normalBlendPacket.Emit();
    Renderer::SetBlendMode(0, Blend::ByAlpha);

    Matrix root = carMatrix;
    root.r3 = v4f{offset.x + seat.x, offset.y + seat.y, offset.z + seat.z, 1} * carMatrix;
    root.r3.w = 1;
    figure->SetRootMatrix(root);
    const int verdict = figure->IsVisible();
    if (verdict < 0)
        return;

    SkinDrawParams params{.clipFlag = verdict > 0};
    Matrix& directions = params.lighting.directionMatrix;
    for (v4f* row : {&directions.r0, &directions.r1, &directions.r2})
        *row *= brightness * shadeOfCockpit;
    DrawSkinned(*figure, params);
}

void SceneModel::UpdateAndDraw(PosedModel& model) {
    model.player.Advance();
    model.EvaluatePose();
    if (model.cullMatrixIndex > 0)  // only the bones up to the one that carries the box
        model.UpdateBones(0, model.cullMatrixIndex);
    model.SetChanged(true);
    if (const int verdict = model.IsVisible(); verdict >= 0)
        Model::DrawSkinnedSwitched(model, verdict > 0);
}

}  // namespace corvanta
