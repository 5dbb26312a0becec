#include "render/shaders/crowd_shader.h"

#include <cstring>

#include "core/maths/random.h"
#include "platform/gs_values.h"
#include "platform/memory.h"
#include "render/packets/master_chain.h"
#include "render/packets/object_packets.h"
#include "render/textures/texture.h"
#include "render/vu/catalogue.h"
#include "render/vu/programs.h"

namespace corvanta {

namespace {

constexpr u32 crowdBlockQuadwords = sizeof(CrowdBlock) / sizeof(Quadword);

constexpr Quadword crowdBlockTag(u32 kind) {
    return dma::tag(kind | (crowdBlockQuadwords - 1), 0, vif::stcycl(4, 4),
                    vif::unpackV4_32(crowdBlockQuadwords - 2, vif::toBuffer));
}

platform::memory::DeviceStatic<CrowdShader> crowdShader;

}  // namespace

CrowdShader& GetCrowdShader() { return *crowdShader; }

CrowdBlock CrowdBlock::Make(const Rows& stand, u32 seed) {
    return {.tag = crowdBlockTag(dma::ret),
            .tagWords = {u32(gif::Tag::last.put(1)), 0},
            .figuresInRow = u32(stand.figuresInRow),
            .rows = u32(stand.rows),
            .corner = stand.corner,
            .figureStep = stand.figureStep,
            .rowStep = stand.rowStep,
            .seed = seed,
            .height = stand.height,
            .lean = stand.lean,
            .alpha = 128,
            .start = {{vif::mscnt}}};
}

void SetCrowdSeed(CrowdBlock& crowd) { crowd.seed = RandomU32(); }

CrowdShader::CrowdShader()
    : Shader("CrowdShader", vu::uploadPacket(vu::Program::Crowd), vu::crowdEntries, {91, 461}) {}

void CrowdShader::ResetState() {
    Shader::ResetState();
    constexpr u32 flags = gs::gouraud | gs::textured | gs::blended;
    const vu::CrowdParameters parameters{
        .spare = {},
        .cellSize = {.real = {0.25f, 0.25f, 4, 4}},
        .stripTag = gif::packedTag(gs::triangleStrip | flags, gif::vertexRegisters, 0),
        .fanTag = gif::packedTag(gs::triangleFan | flags, gif::vertexRegisters, 0)};
    UnpackInline(&parameters, sizeof parameters / sizeof(Quadword), vu::crowdParameters);
}

void CrowdShader::BeginDraw() {
    constexpr u32 greater = 6;
    constexpr u64 alphaAboveZero = gs::Test::ate.put(1) | gs::Test::atst.put(greater);
    Texture::Bind(texture);
    EmitGsRegisters({{gs::ALPHA_1, gs::blendByAlpha}, {gs::TEST_1, gs::depthGreater | alphaAboveZero}});
}

// The block may come from a file, so its tag and its last quadword are replaced by valid ones.
void CrowdShader::EmitBlock(const CrowdBlock& block, int newVariant) {
    SelectVariant(*this, newVariant);
    Quadword* const copy = MasterChain::Append(crowdBlockQuadwords);
    std::memcpy(copy, &block, sizeof block);
    copy[0] = crowdBlockTag(dma::cnt);
    copy[crowdBlockQuadwords - 1] = {{vif::mscnt}};
}

}  // namespace corvanta
