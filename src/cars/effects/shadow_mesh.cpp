#include "cars/effects/shadow_mesh.h"

#include <cstring>

#include "cars/effects/car_shadows.h"
#include "database/geometry/sod_mesh.h"
#include "render/packets/mesh_builder.h"
#include "render/packets/object_packets.h"
#include "render/shaders/shader.h"

namespace corvanta {
namespace {

constexpr f32 squareSpread = 1.75f;  // of a blob, relative to its piece's box
constexpr f32 groundLift = 0.02f;    // m

}  // namespace

std::unique_ptr<ShadowMesh> ShadowMesh::Create(Kind kind, StringRef texture) {
    return std::unique_ptr<ShadowMesh>(live < capacity ? new ShadowMesh(kind, texture) : nullptr);
}

ShadowMesh::ShadowMesh(Kind shadowKind, StringRef texture) : kind(shadowKind), name(texture) {
    live++;
    g_CarShadows->Add(this);
}

ShadowMesh::~ShadowMesh() {
    g_CarShadows->Remove(this);
    live--;
}

void ShadowMesh::Build(v4f low, v4f high, const Matrix* pieceMatrix, const ShadowMesh* heightFallback,
                       f32 darkness) {
    transform = pieceMatrix;
    fallback = heightFallback;
    strength = darkness;
    visible = true;
    if (kind == Kind::Square) {
        low *= squareSpread;
        high *= squareSpread;
    }
    centre = {(low.x + high.x) / 2, 0, (low.z + high.z) / 2, 1};
    for (int i = 0; i < cornerCount; i++)
        corners[i] = {i / 2 ? high.x : low.x, 0, i % 2 ? high.z : low.z, 1};

    packets = MakePacketBuffer(2 * packetQuadwords);
    for (int index = 0; index < 2; index++) {
        MeshBuilder builder;
        builder.Begin(Packet(index), packetQuadwords * sizeof(Quadword));
        builder.BeginPrimitive(MeshBuilder::TriangleStrip, false, true, true, false, cornerCount);
        for (int i = 0; i < cornerCount; i++) {
            builder.AddVertex(centre);  // the shadow covers nothing before its first update
            builder.AddTexCoord(f32(i / 2), f32(i % 2));
            builder.AddColourFloats(1, 1, 1, 1);
        }
        builder.EndPrimitive(false, 0);
        builder.End();
        positionSlots[index] = builder.GetChunks().front().positions;
    }
}

// Moves the centre. `hint` becomes the triangle under the centre, if there is one.
f32 ShadowMesh::CentreHeight(int& hint) {
    v4f point = centre * *transform;
    if (int under = hint; g_SodMesh->SnapToGround(point, under))
        hint = under;
    else if (fallback)
        point.y = fallback->worldCentre.y;
    else if (g_SodMesh->Knows(hint))
        point.y = g_SodMesh->GroundHeight(point, hint);
    worldCentre = point;
    return point.y;
}

void ShadowMesh::Update(int packetIndex) {
    if (!visible)
        return;
    const bool hasGround = g_SodMesh && g_SodMesh->IsLoaded();
    int hint = groundHint;
    const f32 height = hasGround ? CentreHeight(hint) : 0;
    for (int i = 0; i < cornerCount; i++) {
        v4f corner = corners[i] * *transform;
        if (!hasGround || !g_SodMesh->SnapToGroundFrom(corner, hint))
            corner.y = height;
        corner = {corner.x, corner.y + groundLift, corner.z, 1};
        std::memcpy(positionSlots[packetIndex] + 4 * i, &corner, sizeof corner);
    }
}

v4f ShadowMesh::Corner(int packetIndex, int corner) const {
    const f32* const place = positionSlots[packetIndex] + 4 * corner;
    return {place[0], place[1], place[2], 1};
}

void ShadowMesh::Draw(SpadStream& stream, int packetIndex) const {
    if (!visible || intensity <= 0)
        return;
    Shader& shader = GetDefaultShader();
    shader.ChangeColour({1, 1, 1, intensity * strength});
    EmitPacketToStream(shader, stream, Packet(packetIndex));
}

}  // namespace corvanta
