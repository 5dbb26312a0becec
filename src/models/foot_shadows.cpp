#include "models/foot_shadows.h"

#include "database/geometry/sod_mesh.h"
#include "models/skin/skin_packets.h"
#include "platform/gs_values.h"
#include "platform/numbers.h"
#include "render/packets/master_chain.h"
#include "render/packets/object_packets.h"
#include "render/scene/light.h"
#include "render/shaders/model_shaders.h"
#include "render/textures/texture.h"

namespace corvanta {

namespace {

// A square metre of skin: its left edge follows one bone, its right edge another.
struct FootShadowRenderer {
    FootShadowRenderer() {
        constexpr StoredVector up{0, 1, 0, 1};
        RawSkinPiece piece{{0, 1}, {{}}};
        for (const u32 foot : {0u, 1u})
            for (const f32 t : {0.0f, 1.0f}) {
                const StoredVector corner{f32(foot) - 0.5f, 0, t - 0.5f, 1};
                piece.strips[0].vertices.push_back(
                    {f32(foot), 1 - t, corner, up, foot, 1, corner, up, foot, 0});
            }
        mesh = std::move(BuildSkinBatches({&piece, 1})[0].meshes[0].packet);

        registers.Begin();
        registers.Set(gs::ALPHA_1, gs::blendByAlpha);
        registers.Set(gs::TEST_1, gs::depthGreater | gs::depthWhereSolid);
        registers.End();
    }

    static const FootShadowRenderer& Get() {
        static const FootShadowRenderer renderer;
        return renderer;
    }

    void Draw(const Matrix (&feet)[2], Texture* texture, bool clipFlag) const {
        SkinShader& shader = GetSkinShader();
        Shader::Use(shader);
        shader.WriteObjectHeader({}, LightSet::global.directionMatrix, LightSet::global.colourMatrix,
                                 SkinShader::Deformed, clipFlag, false);
        shader.SendMatrices(feet, 2);
        Texture::Bind(texture);
        registers.Emit();
        EmitPacketVariant(shader, mesh.data.get(), clipFlag);
        Shader::Use(GetDefaultShader());
    }

    StoredPacket mesh;
    GsRegisterPacket registers;
};

}  // namespace

void FootShadows::Init() { FootShadowRenderer::Get(); }

FootShadow::FootShadow(SkeletonPose& figure) : texture("skins\\mip\\shadow", false) {
    FootShadows::Init();
    SetFigure(figure);
}

void FootShadow::SetFigure(SkeletonPose& figure) {
    leftFoot = figure.GetBoneMatrixByName("left_foot");
    rightFoot = figure.GetBoneMatrixByName("right_foot");
}

void FootShadow::Draw(bool clipFlag) {
    constexpr f32 lift = 0.01f, leastStance = 1e-4f;  // metres
    constexpr v4f up{0, 1, 0, 0};
    if (!leftFoot || !rightFoot || !texture)
        return;

    v4f middle = (leftFoot->r3 + rightFoot->r3) * 0.5f;
    if (g_SodMesh && g_SodMesh->IsLoaded())
        g_SodMesh->SnapToGround(middle, groundHint);
    else
        middle.y = 0;
    groundHeight = middle.y;

    const auto onGround = [this](const Matrix* foot) {
        return v4f{foot->r3.x, groundHeight + lift, foot->r3.z, 1};
    };
    const v4f left = onGround(leftFoot), right = onGround(rightFoot);
    if (length(right - left) > leastStance)
        across = platform::safeNormalise(right - left);
    const v4f along = cross(across, up);
    FootShadowRenderer::Get().Draw({{across, up, along, left}, {across, up, along, right}}, texture,
                                   clipFlag);
}

}  // namespace corvanta
