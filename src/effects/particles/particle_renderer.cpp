#include "effects/particles/particle_renderer.h"

#include <algorithm>
#include <cmath>
#include <ranges>

#include "effects/particles/particle_system.h"
#include "platform/numbers.h"
#include "render/packets/object_packets.h"
#include "render/scene/visibility.h"
#include "render/shaders/shader.h"
#include "render/textures/texture.h"

namespace corvanta {

namespace {

// The side of a billboard, as a share of the view's width.
constexpr f32 fadesFromSide = 0.45f, goneAtSide = 0.95f;

constexpr f32 reachOfScale = 2;  // metres from a billboard's middle to its corners, at scale 1
constexpr v4f brightest{255, 255, 255, 255};

// The share of a billboard's alpha that this view leaves.
f32 opacityBeforeLens(const Viewport& viewport, v4f place, f32 scale) {
    const f32 depth = viewport.GetViewDepth(place);
    if (!(depth > 0))
        return 0;
    const f32 side =
        2 * std::abs(scale) * viewport.zoom * viewport.screenScale.x / (depth * f32(viewport.width));
    return std::clamp(platform::saturate((goneAtSide - side) / (goneAtSide - fadesFromSide)), 0.0f, 1.0f);
}

bool reachesIntoView(const ParticleSystem& system, const Viewport& viewport) {
    f32 reach = 0;
    for (const Particle* particle : system.Particles())
        reach = std::max(reach, reachOfScale * particle->scale);
    const v4f margin{reach, reach, reach, 0};
    v4f corners[8];
    BoxCorners(corners, system.BoxCorners()[6] - margin, system.BoxCorners()[0] + margin);
    return ClassifyBox(viewport.planes, corners) != culled;
}

}  // namespace

void ParticleRenderer::Draw(const ParticleSystem& system, const Viewport& viewport) {
    if (system.Particles().empty())
        return;
    if (system.Desc().renderMode == ParticleSystemDesc::RenderMode::Billboards)
        DrawBillboards(system, viewport);
    else if (system.Desc().renderMode == ParticleSystemDesc::RenderMode::Points)
        DrawPoints(system, viewport);
}

void ParticleRenderer::DrawBillboards(const ParticleSystem& system, const Viewport& viewport) {
    const ParticleSystemDesc& desc = system.Desc();
    const std::span<Quadword> room = packets.Room();
    const bool fits = ParticlePacket::QuadwordsFor(int(system.Particles().size())) <= int(room.size());
    if (!desc.texture || !fits || !reachesIntoView(system, viewport))
        return;

    const Matrix toWorld = system.ToWorld();
    billboards.SetTextureSize(desc.texture->desc.width);
    billboards.Begin(room.data(), int(room.size()));
    for (const Particle* particle : system.Particles()) {
        v4f colour = lowest(brightest, particle->colour);
        colour.w *= opacityBeforeLens(viewport, particle->position * toWorld, particle->scale);
        if (colour.w >= 1)
            billboards.AddParticle(particle->position, colour, particle->scale, particle->angle);
    }
    packets.Keep(billboards.End());

    Shader& shader = GetBillboardShader();
    Shader::Use(shader);
    desc.Apply();
    SendTransform(shader, 0, toWorld, Shader::clipping, false);
    EmitPacket(shader, room.data());
}

// Nothing clips points: one behind the camera would show on the other side of the picture.
void ParticleRenderer::DrawPoints(const ParticleSystem& system, const Viewport& viewport) {
    const Matrix toWorld = system.ToWorld();
    const auto isInFront = [&](const Particle* particle) {
        return viewport.GetViewDepth(particle->position * toWorld) > 0;
    };
    const std::span<Quadword> room = packets.Room();
    const int count = int(std::ranges::count_if(system.Particles(), isInFront));
    if (room.empty() || count == 0)
        return;
    points.Begin(room.data(), int(room.size_bytes()));
    points.BeginPrimitive(MeshBuilder::Point, false, false, true, false, count);
    for (const Particle* particle : system.Particles() | std::views::filter(isInFront)) {
        using platform::truncToInt;
        const v4f colour = lowest(brightest, particle->colour);
        points.AddColourBytes(truncToInt(colour.x), truncToInt(colour.y), truncToInt(colour.z),
                              truncToInt(colour.w));
        points.AddVertex(particle->position);
    }
    points.EndPrimitive(false, 0);
    packets.Keep(static_cast<Quadword*>(points.End()));

    Shader& shader = GetLineShader();
    Shader::Use(shader);
    SendTransform(shader, 0, toWorld, Shader::unclipped, false);
    EmitPacket(shader, room.data());
}

}  // namespace corvanta
