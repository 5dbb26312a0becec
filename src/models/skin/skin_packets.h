#pragma once

#include <array>
#include <span>

#include "models/stored_packet.h"
#include "render/vu/common.h"

// The strips of unpacked model files, and how they become packets for the skin shader.
namespace corvanta {

using StoredVector = std::array<f32, 4>;

// A vertex in the space of its bone. In files v counts from the bottom of the picture, and 255 is full
// colour.
struct RawJointVertex {
    StoredVector position, normal;
    f32 u, v;
    u32 colour;
};
static_assert(sizeof(RawJointVertex) == 44);
using RawJointStrip = std::vector<RawJointVertex>;

// Under an overlay the normals lean away from the bone, so that flat faces reflect more than one colour.
StoredPacket BuildJointMesh(std::vector<RawJointStrip> strips, bool textured, f32 overlayOpacity);

// A vertex that follows two bones, given in the space of each.
struct RawSkinVertex {
    f32 u, v;
    StoredVector positionA, normalA;
    u32 boneA;  // in the piece's table
    f32 weightA;
    StoredVector positionB, normalB;
    u32 boneB;
    u32 colour;  // not drawn
};
static_assert(sizeof(RawSkinVertex) == 88);

struct RawSkinStrip {
    i32 material = 0;
    std::vector<RawSkinVertex> vertices;
};

struct RawSkinPiece {
    static constexpr u32 maxBones = 6;

    std::array<u32, maxBones> boneTable{};  // in the skin's list
    std::vector<RawSkinStrip> strips;
};

struct SkinMesh {
    i32 material = 0;  // negative: none
    StoredPacket packet;
};

// All that is drawn with one palette of bones.
struct SkinBatch {
    static constexpr size_t maxBones = 25;
    static_assert(maxBones <= vu::maxBones);

    std::vector<u32> bones;  // in the skin's list
    std::vector<SkinMesh> meshes;
};

std::vector<SkinBatch> BuildSkinBatches(std::span<const RawSkinPiece> pieces);

}  // namespace corvanta
