#pragma once

#include <array>
#include <span>
#include <vector>

#include "core/maths/vector.h"
#include "render/packets/packet_buffer.h"
#include "render/shaders/crowd_shader.h"
#include "render/textures/owned_texture.h"
#include "scenery/landscape/bit_grid.h"
#include "scenery/landscape/landscape_chunk_pass.h"

namespace corvanta {

// An axis-aligned box, with a word for its user after each corner.
struct LandscapeBox {
    f32 min[3] = {};
    i32 first = 0;
    f32 max[3] = {};
    i32 second = 0;

    v4f Min() const { return {min[0], min[1], min[2], 1}; }
    v4f Max() const { return {max[0], max[1], max[2], 1}; }
    f32 SquaredDistanceTo(v4f point) const;  // 0 inside
};

// A node of the tree that finds the camera's cluster.
struct LandscapeNode {
    struct Child : LandscapeBox {
        bool IsNode() const { return first > 0; }
        size_t Node() const { return size_t(first); }
        size_t Cluster() const { return size_t(~first); }

        void SetNode(size_t index) { first = i32(index); }
        void SetCluster(size_t index) { first = ~i32(index); }
    };
    std::array<Child, 4> children;
};
static_assert(sizeof(LandscapeNode) == 128);

// Packets that lie close together and are culled as one.
struct LandscapeCluster {
    v4f centre;      // w is 1
    v4f halfExtent;  // w is 0
    u32 firstMember = 0, endMember = 0;
    u32 reserved[2] = {};
};
static_assert(sizeof(LandscapeCluster) == 48);

// A packet of a cluster, and the point whose distance decides how far it has faded.
struct ClusterMember {
    f32 x = 0, z = 0, y = 0;
    u16 packet = 0;
    u16 detail = 0;
};
static_assert(sizeof(ClusterMember) == 16);

struct LandscapeDrawRecord {
    enum Kind : u8 { Textured, Untextured, CutOut, Screen, Glossy };  // others are not drawn
    enum Flags : u16 {
        secondOverlay = 1,  // begins that list in files that don't store its range
        unfaded = 2,        // of Textured
        withNormals = 4,    // of Glossy
        daylit = 8,         // darker under clouds
        castShadow = 16,    // fainter under clouds
    };
    enum Highlight : u8 { roadHighlight = 0, barrierHighlight = 4, highlights };

    u8 kind = Textured;
    u8 highlight = roadHighlight;  // of Glossy
    u16 flags = 0;
    std::array<u16, detailClasses> first{}, end{};  // packets
    u32 texture = 0;                                // index of the file's textures

    bool HasFileTexture() const { return kind == Textured || kind == CutOut || kind == Glossy; }
};
static_assert(sizeof(LandscapeDrawRecord) == 24);

struct CrowdBox : LandscapeBox {
    bool MayHostFlare() const { return second != 0; }
    void AllowFlare() { second = 1; }
};
static_assert(sizeof(CrowdBox) == 32);

// A quadrilateral on a crowd, where flares, flags and flashes appear.
struct CrowdFlareSpot {
    std::array<v4f, 4> corners;
    std::array<v4f, 2> reservedA;
    std::array<f32, 4> brightness{};  // at the corners; 127 is full
    v4f reservedB;
};
static_assert(sizeof(CrowdFlareSpot) == 128);

// The order in which draw records are drawn.
enum LandscapeList {
    LL_Distant,  // around the camera
    LL_Opaque,
    LL_CutOut,
    LL_Overlay,
    LL_SecondOverlay,
    LL_RoadHighlights,
    LL_BarrierHighlights,
    LL_MoreRoadHighlights,
    LL_MoreBarrierHighlights,
    landscapeLists
};

// All that a ".trd" file holds.
struct LandscapeFile {
    struct Range {
        u32 first = 0, end = 0;  // draw records
    };
    static constexpr u32 versionWithOverlays = 2;

    bool Read(Input& stream);  // false when the file is cut short or an index is out of range

    size_t FindCell(v4f point) const;  // the cluster of the nearest box
    std::span<const ClusterMember> MembersOf(const LandscapeCluster& cluster) const {
        return std::span(members).subspan(cluster.firstMember, cluster.endMember - cluster.firstMember);
    }

    u32 version = 0;
    PacketBuffer packetData;
    std::vector<const Quadword*> packets;
    std::vector<LandscapeNode> nodes;  // the root first
    BitGrid visibility;                // a cluster's row marks those that may be seen from it
    std::vector<LandscapeCluster> clusters;
    u32 pvsOnlyClusters = 0;  // the first ones: drawn wherever their bit is set
    std::vector<ClusterMember> members;
    std::vector<OwnedTexture> textures;
    std::vector<LandscapeDrawRecord> drawRecords;
    std::vector<CrowdBox> crowdBoxes;
    std::vector<CrowdBlock> crowdBlocks;     // one for each box
    std::vector<CrowdFlareSpot> flareSpots;  // one for each box
    f32 envMapSlope = 0.25f;                 // what rises less steeply from the eye is not mirrored in cars
    std::array<Range, landscapeLists> lists;

private:
    void ReadPackets(ValueReader& file);
    void ReadTextures(ValueReader& file);
    void SplitOverlayLists();
    bool HasSoundTree() const;
    bool HasSoundClusters() const;
    bool HasSoundRecords() const;
};

}  // namespace corvanta
