#include "models/skin/skin_packets.h"

#include <algorithm>
#include <bit>

#include "platform/numbers.h"
#include "render/packets/mesh_builder.h"
#include "render/packets/strip_mesh.h"

namespace corvanta {

namespace {

v4f toVector(const StoredVector& stored) { return std::bit_cast<v4f>(stored); }

// First fit: calls `use` with groups of strips, each of which has at most `most` vertices or is one strip.
template <class Strip, class Use>
void forEachGroup(std::span<const Strip> strips, size_t most, Use use) {
    std::vector<bool> consumed(strips.size());
    std::vector<const Strip*> group;
    for (size_t first = 0; first < strips.size(); first++) {
        size_t total = 0;
        group.clear();
        for (size_t i = first; i < strips.size() && (i == first || !group.empty()); i++)
            if (!consumed[i] && (group.empty() || total + strips[i].size() <= most)) {
                consumed[i] = true;
                total += strips[i].size();
                group.push_back(&strips[i]);
            }
        if (total > 0)
            use(group, int(total));
    }
}

// Quadwords that are enough for a packet of these strips.
template <class Strip>
size_t roomFor(std::span<const Strip> strips) {
    constexpr size_t perStrip = 8, perVertex = 6;
    size_t quadwords = 1;
    for (const Strip& strip : strips)
        quadwords += perStrip + perVertex * strip.size();
    return quadwords;
}

// A strip of a skin, or as much of it as fits into a chunk.
struct SkinStripRef {
    size_t size() const { return vertices.size(); }
    u32 boneA(const RawSkinVertex& v) const { return piece->boneTable[v.boneA]; }
    u32 boneB(const RawSkinVertex& v) const { return v.weightA >= 1 ? boneA(v) : piece->boneTable[v.boneB]; }

    const RawSkinPiece* piece;
    i32 material;
    std::span<const RawSkinVertex> vertices;
};

// Cuts are at even places, where the triangles of the rest keep their winding.
std::vector<SkinStripRef> cutStrips(std::span<const RawSkinPiece> pieces) {
    constexpr size_t longest = 34, repeated = 2;
    std::vector<SkinStripRef> cut;
    for (const RawSkinPiece& piece : pieces)
        for (const RawSkinStrip& strip : piece.strips) {
            std::span<const RawSkinVertex> rest = strip.vertices;
            for (; rest.size() > longest; rest = rest.subspan(longest - repeated))
                cut.push_back({&piece, strip.material, rest.first(longest)});
            if (!rest.empty())
                cut.push_back({&piece, strip.material, rest});
        }
    return cut;
}

// Fills a batch with the strips that bring the fewest new bones.
class BatchBuilder {
public:
    SkinBatch TakeFrom(std::vector<SkinStripRef>& waiting) {
        for (size_t allowance = 0; allowance <= RawSkinPiece::maxBones && hasRoom(allowance);) {
            const size_t added = std::erase_if(waiting, [&](const SkinStripRef& strip) {
                return hasRoom(allowance) && tryAddStrip(strip, allowance);
            });
            allowance = added > 0 ? 0 : allowance + 1;
        }
        for (size_t i = 0; i < batch.meshes.size(); i++)
            batch.meshes[i].packet = buildPacket(stripsOfMesh[i]);
        return std::move(batch);
    }

private:
    static constexpr size_t mostBones = 24, chunkVertices = 30;

    bool hasRoom(size_t allowance) const { return batch.bones.size() + allowance <= mostBones; }
    size_t slotOf(u32 bone) const {
        return size_t(std::ranges::find(batch.bones, bone) - batch.bones.begin());
    }

    bool tryAddStrip(const SkinStripRef& strip, size_t allowance) {
        const size_t before = batch.bones.size();
        for (const RawSkinVertex& vertex : strip.vertices)
            for (const u32 bone : {strip.boneA(vertex), strip.boneB(vertex)})
                if (slotOf(bone) == batch.bones.size())
                    batch.bones.push_back(bone);
        if (batch.bones.size() > before + allowance) {
            batch.bones.resize(before);
            return false;
        }
        const size_t mesh = size_t(std::ranges::find(batch.meshes, strip.material, &SkinMesh::material) -
                                   batch.meshes.begin());
        if (mesh == batch.meshes.size()) {
            batch.meshes.push_back({strip.material, {}});
            stripsOfMesh.emplace_back();
        }
        stripsOfMesh[mesh].push_back(strip);
        return true;
    }

    StoredPacket buildPacket(std::span<const SkinStripRef> strips) const {
        const size_t room = roomFor(strips);
        const PacketBuffer scratch = MakePacketBuffer(room);
        StripMesh mesh;
        mesh.Clear(scratch.get(), int(room));
        forEachGroup(strips, chunkVertices, [&](const auto& group, int vertices) {
            mesh.Reset(vertices, true);
            for (const SkinStripRef* strip : group)
                for (size_t k = 0; k < strip->size(); k++)
                    addVertex(mesh, *strip, strip->vertices[k], strip != group[0] && k < 2);
            mesh.Build();
        });
        return StoredPacket::CopyOf(scratch.get(), mesh.End());
    }

    void addVertex(StripMesh& mesh, const SkinStripRef& strip, const RawSkinVertex& v,
                   bool beginsStrip) const {
        constexpr u32 white = 0x7F7F7F7F;
        v4f position = toVector(v.positionA);
        position.w = beginsStrip ? vu::completesNothing : 0;
        mesh.AddPosition(position);
        mesh.AddBlendPosition(toVector(v.weightA >= 1 ? v.positionA : v.positionB));
        mesh.AddVertexNormal(toVector(v.normalA));
        mesh.AddBlendNormal(toVector(v.normalB));
        mesh.AddPackedColour(white);
        mesh.AddUV(v.u, 1 - v.v);
        mesh.SetBoneWeights(int(slotOf(strip.boneA(v))), int(slotOf(strip.boneB(v))), v.weightA,
                            1 - v.weightA);
    }

    SkinBatch batch;
    std::vector<std::vector<SkinStripRef>> stripsOfMesh;
};

}  // namespace

StoredPacket BuildJointMesh(std::vector<RawJointStrip> strips, bool textured, f32 overlayOpacity) {
    constexpr int primitiveVertices = 20, chunkVertices = 30;
    const v4f lean = overlayOpacity > 0.01f ? v4f{1, 0.1f, 1} : v4f{};
    std::ranges::stable_sort(strips, std::greater(), &RawJointStrip::size);

    const size_t room = roomFor<RawJointStrip>(strips);
    const PacketBuffer scratch = MakePacketBuffer(room);
    MeshBuilder mesh;
    mesh.Begin(scratch.get(), int(room * sizeof(Quadword)));
    mesh.flagged = true;
    forEachGroup<RawJointStrip>(strips, primitiveVertices, [&](const auto& group, int vertices) {
        mesh.BeginPrimitive(MeshBuilder::TriangleStrip, true, textured, true, false, vertices);
        for (const RawJointStrip* strip : group)
            for (size_t k = 0; k < strip->size(); k++) {
                const RawJointVertex& v = (*strip)[k];
                const v4f p = toVector(v.position);
                mesh.AddVertex(p);
                mesh.AddNormal(platform::safeNormalise(toVector(v.normal) +
                                                       v4f{p.x * lean.x, p.y * lean.y, p.z * lean.z}));
                mesh.AddColour(v.colour >> 1 & 0x7F7F7F7F);
                mesh.AddTexCoord(v.u, 1 - v.v);
                mesh.AddVertexFlag(strip != group[0] && k < 2);
            }
        mesh.EndPrimitive(true, chunkVertices);
    });
    return StoredPacket::CopyOf(scratch.get(), mesh.End());
}

std::vector<SkinBatch> BuildSkinBatches(std::span<const RawSkinPiece> pieces) {
    std::vector<SkinBatch> batches;
    for (std::vector<SkinStripRef> waiting = cutStrips(pieces); !waiting.empty();)
        batches.push_back(BatchBuilder().TakeFrom(waiting));
    return batches;
}

}  // namespace corvanta
