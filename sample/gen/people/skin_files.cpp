#include "sample/gen/people/skin_files.h"

#include <algorithm>
#include <bit>
#include <map>

#include "models/skin/skeleton.h"
#include "models/skin/skin_packets.h"
#include "render/scene/camera.h"

namespace corvanta::samplegen::people {

namespace {

// Joins a surface's triangles into strips that fit one chunk and one table of bones. Greedy: each begins with
// the first triangle that is left, in the direction in which it gets longest.
class StripJoiner {
public:
    explicit StripJoiner(const Surface& surface) : used(surface.triangles.size()) {
        std::map<std::array<f32, 11>, int> known;
        for (const SkinTriangle& triangle : surface.triangles) {
            Corners& corners = triangles.emplace_back();
            for (int k = 0; k < 3; k++) {
                const SkinVertex& v = triangle[k];
                const std::array key{v.position.x, v.position.y, v.position.z, v.normal.x,
                                     v.normal.y,   v.normal.z,   v.s,          v.t,
                                     v.colour.r,   v.colour.g,   v.colour.b};
                corners[k] = known.emplace(key, int(vertices.size())).first->second;
                if (corners[k] == int(vertices.size()))
                    vertices.push_back(v);
            }
            for (int k = 0; k < 3; k++)
                byEdge.emplace(std::minmax(corners[k], corners[(k + 1) % 3]), triangles.size() - 1);
        }
    }

    std::vector<Ring> strips() {
        std::vector<Ring> all;
        for (size_t first = 0; first < triangles.size(); first++) {
            if (used[first])
                continue;
            const Run longest =
                std::max({follow(first, 0), follow(first, 1), follow(first, 2)},
                         [](const Run& a, const Run& b) { return a.corners.size() < b.corners.size(); });
            for (const size_t triangle : longest.triangles)
                used[triangle] = true;
            Ring& strip = all.emplace_back();
            for (const int corner : longest.corners)
                strip.push_back(vertices[corner]);
        }
        return all;
    }

private:
    using Corners = std::array<int, 3>;
    struct Run {
        std::vector<int> corners, bones;
        std::vector<size_t> triangles;
    };

    bool extend(Run& run, int corner) const {
        constexpr size_t mostVertices = 30;
        for (const int bone : {vertices[corner].weights.boneA, vertices[corner].weights.boneB})
            if (!std::ranges::count(run.bones, bone))
                run.bones.push_back(bone);
        if (run.bones.size() > RawSkinPiece::maxBones || run.corners.size() == mostVertices)
            return false;
        run.corners.push_back(corner);
        return true;
    }

    Run follow(size_t first, int turn) const {
        Run run{{}, {}, {first}};
        for (int k = 0; k < 3; k++)
            extend(run, triangles[first][(turn + k) % 3]);
        for (;;) {
            const int a = run.corners.end()[-2], b = run.corners.back();
            const auto [begin, end] = byEdge.equal_range(std::minmax(a, b));
            const auto next = std::find_if(begin, end, [&](const auto& edge) {
                return !used[edge.second] && !std::ranges::count(run.triangles, edge.second);
            });
            if (next == end)
                return run;
            const Corners& corners = triangles[next->second];
            if (!extend(run, corners[0] + corners[1] + corners[2] - a - b))
                return run;
            run.triangles.push_back(next->second);
        }
    }

    std::vector<SkinVertex> vertices;
    std::vector<Corners> triangles;
    std::vector<bool> used;
    std::multimap<std::pair<int, int>, size_t> byEdge;
};

StoredVector stored(v4f v) { return std::bit_cast<StoredVector>(v); }

std::vector<RawJointStrip> jointStrips(const Surface& surface) {
    const auto byte = [](f32 channel) { return u32(std::lround(std::clamp(channel, 0.0f, 1.0f) * 255)); };
    std::vector<RawJointStrip> strips;
    for (const Ring& strip : StripJoiner(surface).strips()) {
        RawJointStrip& raw = strips.emplace_back();
        for (const SkinVertex& v : strip)
            raw.push_back(
                {stored(point(v.position)), stored(v.normal), v.s, 1 - v.t,
                 byte(v.colour.r) | byte(v.colour.g) << 8 | byte(v.colour.b) << 16 | byte(v.colour.a) << 24});
    }
    return strips;
}

RawSkinPiece skinPiece(const Rig& rig, const Ring& strip, int material) {
    RawSkinPiece piece{{}, {{material, {}}}};
    u32 filled = 0;
    const auto entryOf = [&](int bone) {
        const u32 entry = u32(std::find(piece.boneTable.begin(), piece.boneTable.begin() + filled, bone) -
                              piece.boneTable.begin());
        if (entry == filled)
            piece.boneTable.at(filled++) = u32(bone);
        return entry;
    };
    for (const SkinVertex& v : strip) {
        const auto [boneA, boneB, weightA] = v.weights;
        const Matrix intoA = RigidInverse(rig.bones.at(boneA).rest),
                     intoB = RigidInverse(rig.bones.at(boneB).rest);
        piece.strips[0].vertices.push_back(
            {v.s, 1 - v.t, stored(point(v.position + v.overshoot * (2 - 2 * weightA)) * intoA),
             stored(v.normal * intoA), entryOf(boneA), weightA,
             stored(point(v.position - v.overshoot * (2 * weightA)) * intoB), stored(v.normal * intoB),
             entryOf(boneB), ~0u});
    }
    return piece;
}

// Writes the blocks of a model in one of their two forms.
class BlockWriter {
public:
    explicit BlockWriter(const Rig& bones) : rig(bones) {}
    BlockWriter(const Rig& bones, const std::string& textureFolder)
        : rig(bones), packed(true), folder(textureFolder) {}

    std::string joints(const Shape& shape) const {
        std::vector<Finish> finishes;
        for (const Shape::Part& part : shape.parts)
            numberOf(part.surface.finish, finishes);
        std::string bytes = materials(finishes) + (packed ? bytesOf(u32(finishes.size())) : "");
        for (const Finish& finish : finishes) {
            std::map<std::string, Surface> byBone;
            for (const Shape::Part& part : shape.parts)
                if (part.surface.finish == finish)
                    byBone[part.bone].add(part.surface);
            bytes += bytesOf(u32(byBone.size()));
            for (const auto& [bone, surface] : byBone)
                bytes += jointEntry(rig.bones[rig.find(bone)].name, jointStrips(surface), finish);
        }
        return bytes;
    }

    std::string skin(const Shape& shape) const {
        std::vector<Finish> finishes;
        std::vector<RawSkinPiece> pieces;
        for (const Surface& surface : shape.skin)
            for (const Ring& strip : StripJoiner(surface).strips())
                pieces.push_back(skinPiece(rig, strip, numberOf(surface.finish, finishes)));

        std::string bones = bytesOf(u32(rig.bones.size()));
        for (const Rig::Joint& bone : rig.bones)
            bones += packed ? bytesOf(BoneHash(bone.name.c_str())) : storedName(bone.name);
        if (packed)
            return bytesOf(0) + bones + materials(finishes) + batches(pieces);

        std::string bytes = bones + bytesOf(0) + materials(finishes) + bytesOf(u32(pieces.size()));
        for (const RawSkinPiece& piece : pieces)
            bytes +=
                bytesOf(piece.boneTable, 1, piece.strips[0].material) + bytesOfList(piece.strips[0].vertices);
        return bytes;
    }

    std::string oneOfEach(const Shape& shape) const {
        return joints(shape) + (shape.skin.empty() ? bytesOf(0) : bytesOf(1) + skin(shape));
    }

private:
    static int numberOf(const Finish& finish, std::vector<Finish>& finishes) {
        if (!std::ranges::count(finishes, finish))
            finishes.push_back(finish);
        return int(std::ranges::find(finishes, finish) - finishes.begin());
    }

    static std::string sized(const StoredPacket& packet) {
        return bytesOf(packet.size).append(reinterpret_cast<const char*>(packet.data.get()), packet.size);
    }

    std::string materials(const std::vector<Finish>& finishes) const {
        constexpr i32 version = 100, flags = 0;
        const auto path = [this](const std::string& name) {
            return storedName(packed && !name.empty() ? folder + '\\' + name + ".mip" : name);
        };
        std::string bytes = bytesOf(version, u32(finishes.size()));
        for (const Finish& finish : finishes)
            bytes +=
                path(finish.texture) + bytesOf(finish.overlayOpacity) + path(finish.overlay) + bytesOf(flags);
        return bytes;
    }

    std::string jointEntry(const std::string& bone, const std::vector<RawJointStrip>& strips,
                           const Finish& finish) const {
        if (packed)
            return bytesOf(BoneHash(bone.c_str()), 0) +
                   sized(BuildJointMesh(strips, !finish.texture.empty(), finish.overlayOpacity));
        std::string bytes = storedName(bone) + bytesOf(u32(strips.size()));
        for (const RawJointStrip& strip : strips)
            bytes += bytesOfList(strip);
        return bytes;
    }

    static std::string batches(const std::vector<RawSkinPiece>& pieces) {
        const std::vector<SkinBatch> built = BuildSkinBatches(pieces);
        std::string bytes = bytesOf(u32(built.size()));
        for (const SkinBatch& batch : built) {
            bytes += bytesOf(u32(batch.meshes.size()));
            for (const SkinMesh& mesh : batch.meshes)
                bytes += bytesOf(mesh.material, 0) + sized(mesh.packet);
            std::array<u32, SkinBatch::maxBones> palette{};
            std::ranges::copy(batch.bones, palette.begin());
            bytes += bytesOf(u32(batch.bones.size()), palette);
        }
        return bytes;
    }

    const Rig& rig;
    const bool packed = false;
    const std::string folder;
};

}  // namespace

std::string storedName(const std::string& name) { return name + '\0'; }

std::string skeletonFile(const Rig& rig) {
    const std::vector<Matrix> local = rig.inParents(rig.restPose());
    std::string bytes = bytesOf(0, 0, 0, u32(rig.bones.size()));
    for (size_t i = 0; i < local.size(); i++)
        bytes += storedName(rig.bones[i].name) + bytesOf(rig.bones[i].parent, local[i]);
    if (!rig.markers.empty())
        bytes += bytesOf(u32(rig.markers.size()));
    for (const Rig::Marker& marker :
         rig.markers)  // the reader takes the name of a marker's bone as it stands
        bytes += storedName(marker.name) + bytesOf(marker.position) +
                 storedName(std::string(NormaliseBoneName(marker.bone.c_str())));
    return bytes;
}

std::string packedSkeletonFile(const Rig& rig) {
    const std::vector<Matrix> local = rig.inParents(rig.restPose());
    std::string bytes = bytesOf(0, u32(rig.bones.size()));
    for (size_t i = 0; i < local.size(); i++) {
        const std::string rest = bytesOf(Quaternion::FromMatrix(local[i]), local[i].r3);
        bytes += bytesOf(BoneHash(rig.bones[i].name.c_str()), rig.bones[i].parent) + rest + rest +
                 bytesOf(v4f{1, 1, 1, 1});
    }
    return bytes;
}

std::string shapeFile(const Rig& rig, const Shape& shape) {
    return bytesOf(0, 0, 0, 0) + BlockWriter(rig).oneOfEach(shape);
}

std::string packedForSkinnedModel(const Rig& rig, const Shape& shape, const std::string& textureFolder) {
    return BlockWriter(rig, textureFolder).oneOfEach(shape);
}

std::string packedForAnimatedModel(const Rig& rig, std::span<const Shape> blocks,
                                   const std::string& textureFolder) {
    const BlockWriter writer(rig, textureFolder);
    std::string joints, skins;
    u32 jointCount = 0, skinCount = 0;
    for (const Shape& block : blocks) {
        if (!block.parts.empty()) {
            joints += writer.joints(block);
            jointCount++;
        }
        if (!block.skin.empty()) {
            skins += writer.skin(block);
            skinCount++;
        }
    }
    return bytesOf(jointCount) + joints + bytesOf(skinCount) + skins;
}

}  // namespace corvanta::samplegen::people
