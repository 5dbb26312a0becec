#include "cars/meshes/car_cull.h"

#include <algorithm>

#include "cars/meshes/car_mesh_catalogue.h"
#include "platform/numbers.h"
#include "render/detail_levels.h"
#include "render/scene/visibility.h"
#include "render/textures/texture.h"

namespace corvanta {
namespace {

constexpr int lowerDetailLevel = 3;          // of GetDetail
constexpr f32 lowDetailStretch = 5;          // at detail 0, adds this many times the squared distance
constexpr f32 reflectionFadeStart = 0.001f;  // share of the finest level's range

// A piece in view.
struct VisiblePiece {
    const CarMeshInstance& instance;
    int clipMask;
    int level;
    f32 reflection;
};

u8 toAmount(f32 share) { return u8(platform::truncToInt(share * CarBatchEntry::fullAmount)); }

v4f absolute(v4f v) { return {std::fabs(v.x), std::fabs(v.y), std::fabs(v.z), 0}; }

// The verdict on the upright box around a box of the piece.
int classify(const CarCullPass& pass, v4f centre, v4f halfExtent, const Matrix& m, int mask) {
    const v4f middle = v4f{centre.x, centre.y, centre.z, 1} * m;
    const v4f reach =
        absolute(m.r0) * halfExtent.x + absolute(m.r1) * halfExtent.y + absolute(m.r2) * halfExtent.z;
    v4f corners[8];
    BoxCorners(corners, middle - reach, middle + reach);
    return ClassifyBoxMasked(pass.planes, corners, mask);
}

// The squared distance, enlarged while the frames leave little time for detail, and half as much for wheels.
f32 lodMetric(const CarCullPass& pass, const CarMeshInstance& instance) {
    f32 lack = 1 - GetDetail(lowerDetailLevel);
    if (instance.isWheel)
        lack *= 0.5f;
    const v4f way = instance.worldMatrix.r3 - pass.eyePosition;
    return dot(way, way) * pass.lodScale * (lack * lowDetailStretch + 1);
}

// Returns the number of levels when the piece is too far away for any.
int chooseLevel(const CarCullPass& pass, const CarMeshInstance& instance, f32 metric) {
    if (pass.role != CarModelRole::Race || instance.ownCar)
        return 0;
    const LodModel& mesh = instance.Mesh();
    int level = 0;
    while (level < int(mesh.levels.size()) && !(metric < mesh.lodDistance[level + 1]))
        level++;
    return level;
}

// A reflection has faded out where the finest level ends. A ghost is nothing but its reflection.
f32 reflectionOf(const CarCullPass& pass, const CarMeshInstance& instance, int level, f32 metric) {
    if (pass.role == CarModelRole::Ghost)
        return instance.reflects || instance.isWheel;
    if (!instance.reflects || level > 0)
        return 0;
    const f32* const limits = instance.Mesh().lodDistance;
    const f32 end = limits[1], start = limits[0] + (end - limits[0]) * reflectionFadeStart;
    const f32 faded = end == start ? 0 : std::clamp((metric - start) / (end - start), 0.0f, 1.0f);
    return (1 - faded) * instance.reflectionStrength;
}

CarBatchEntry::Compose composeFor(const CarMeshInstance& instance, const Texture* texture) {
    const u32 marks = texture ? texture->flags : 0;
    if (marks & BrakeLightMark)
        return {.brakeLight = toAmount(instance.rearLight)};
    if (!instance.isWheel)
        return {};
    const auto& wheel = static_cast<const CarWheelInstance&>(instance);
    if (marks & AlloyMark)
        return {.alloy = wheel.alloyBlurred ? wheel.alloyBlurTexture : wheel.alloyTexture};
    if (marks & TreadMark)
        return {.dirt = toAmount(wheel.tyreBlend.dirt),
                .grass = toAmount(wheel.tyreBlend.grass),
                .blisters = toAmount(wheel.tyreBlend.blisters)};
    return {};
}

// A piece at the edge of the view has each packet tested on its own.
void addPackets(const CarCullPass& pass, int clipMask, const std::vector<LodPacket>& packets,
                CarBatchEntry entry, CarBatch& batch) {
    for (const LodPacket& packet : packets) {
        const int verdict =
            clipMask == 0 ? 0
                          : classify(pass, (packet.boundsMin + packet.boundsMax) * 0.5f,
                                     (packet.boundsMax - packet.boundsMin) * 0.5f, *entry.matrix, clipMask);
        if (verdict == culled)
            continue;
        entry.packet = packet.data.get();
        entry.needsClipping = verdict > 0;
        batch.Add(entry);
    }
}

void BucketMeshInstance(const CarCullPass& pass, const VisiblePiece& piece) {
    const CarMeshInstance& instance = piece.instance;
    CarBatchEntry entry;
    entry.alpha = toAmount(std::min(instance.fade, 1.0f));
    entry.reflection = toAmount(piece.reflection);
    entry.intensity = toAmount(instance.enabled ? instance.lightLevel : 1);
    entry.viewerInside = instance.viewerInside;

    for (const LodPart& part : instance.Mesh().levels[size_t(piece.level)]) {
        if (size_t(part.material) >= pass.batches.size())
            continue;  // the part was loaded after the batches were made
        CarBatch& batch = pass.batches[size_t(part.material)];
        entry.compose = composeFor(instance, part.texture);
        entry.matrix = &instance.worldMatrix;
        addPackets(pass, piece.clipMask, part.packets, entry, batch);
        for (const ShapeGroup& group : part.groups) {
            const LodShape& shape = *group.shape;
            entry.matrix =
                shape.hasOwnMatrix ? &instance.auxMatrices[shape.matrixIndex] : &instance.worldMatrix;
            addPackets(pass, piece.clipMask, group.packets, entry, batch);
        }
    }
}

// True when the piece is in view, even if it is too far away to be drawn.
bool cullInstance(const CarCullPass& pass, const CarMeshInstance& instance) {
    if (instance.renderFlags != CarMeshInstance::Shown)
        return false;
    const LodModel& mesh = instance.Mesh();
    const int verdict =
        classify(pass, mesh.boundsCentre, mesh.boundsHalfExtent, instance.worldMatrix, allPlanes);
    if (verdict == culled)
        return false;
    const f32 metric = lodMetric(pass, instance);
    const int level = chooseLevel(pass, instance, metric);
    if (level < int(mesh.levels.size()))
        BucketMeshInstance(pass, {instance, verdict, level, reflectionOf(pass, instance, level, metric)});
    return true;
}

}  // namespace

void CullMeshInstances(const CarCullPass& pass) {
    for (CarDrawSet* set : pass.sets) {
        set->drawn = false;
        for (const CarMeshInstance* instance : set->instances)
            set->drawn |= cullInstance(pass, *instance);
    }
}

}  // namespace corvanta
