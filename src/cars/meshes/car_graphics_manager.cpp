#include "cars/meshes/car_graphics_manager.h"

#include <algorithm>
#include <map>

#include "cars/meshes/car_cull.h"
#include "models/lod_model.h"
#include "render/renderer.h"
#include "render/scene/scene_view.h"
#include "render/textures/texture_manager.h"

namespace corvanta {
namespace {

// Batches are drawn in the order of their keys: unlit ones first, and those that write no depth late.
struct BatchKey {
    explicit BatchKey(const LodPart& part)
        : order((part.flags & 0xFF) ^ LodPart::unlit), texture(part.texture) {}
    auto operator<=>(const BatchKey&) const = default;
    u32 PacketFlags() const { return order ^ LodPart::unlit; }

    u32 order;
    Texture* texture;
};
using PacketCounts = std::map<BatchKey, int>;

PacketCounts countPackets(const std::vector<LodPart>& level) {
    PacketCounts counts;
    for (const LodPart& part : level) {
        int& count = counts[BatchKey(part)];
        count += int(part.packets.size());
        for (const ShapeGroup& group : part.groups)
            count += int(group.packets.size());
    }
    return counts;
}

// An instance shows one level of one mesh at a time.
PacketCounts mostPackets(const CarMeshInstance& instance) {
    PacketCounts most;
    for (const LodModel* mesh : instance.meshes)
        for (const std::vector<LodPart>& level : mesh->levels)
            for (const auto& [key, count] : countPackets(level))
                most[key] = std::max(most[key], count);
    return most;
}

PacketCounts mostPackets(const CarDrawSet& set) {
    PacketCounts sum;
    for (const CarMeshInstance* instance : set.instances)
        for (const auto& [key, count] : mostPackets(*instance))
            sum[key] += count;
    return sum;
}

}  // namespace

// Never destroyed: its textures would outlive the renderer.
CarGraphicsManager& CarGraphicsManager::Get() {
    static CarGraphicsManager* const manager = new CarGraphicsManager;
    return *manager;
}

void CarGraphicsManager::Init() {
    const TextureSettings smooth;
    envMap = Renderer::textureManager->Load("cars/EnvMaps/Sky.mip", &smooth);
    renderer.Init();
}

void CarGraphicsManager::AddDrawSet(CarDrawSet* set) { drawLists[size_t(set->kind)].push_back(set); }

void CarGraphicsManager::RemoveDrawSet(CarDrawSet* set) {
    std::vector<CarDrawSet*>& list = drawLists[size_t(set->kind)];
    if (const auto found = std::ranges::find(list, set); found != list.end())
        list.erase(found);
}

bool CarGraphicsManager::Contains(const CarDrawSet* set) const {
    return std::ranges::count(drawLists[size_t(set->kind)], set) > 0;
}

template <class Visit>
void CarGraphicsManager::ForEachInstance(Visit visit) const {
    for (const std::vector<CarDrawSet*>& list : drawLists)
        for (const CarDrawSet* set : list)
            for (const CarMeshInstance* instance : set->instances)
                visit(*instance);
}

void CarGraphicsManager::SetupCars(int spareCopies) {
    ReleaseCars();
    PacketCounts capacities, ofLargestSet;
    for (const std::vector<CarDrawSet*>& list : drawLists)
        for (const CarDrawSet* set : list)
            for (const auto& [key, count] : mostPackets(*set)) {
                capacities[key] += count;
                ofLargestSet[key] = std::max(ofLargestSet[key], count);
            }

    std::map<BatchKey, int> indices;
    batches.reserve(capacities.size());
    for (const auto& [key, capacity] : capacities) {
        indices[key] = int(batches.size());
        batches.emplace_back(key.texture, key.PacketFlags(), capacity + spareCopies * ofLargestSet[key]);
    }
    ForEachInstance([&](const CarMeshInstance& instance) {
        for (LodModel* mesh : instance.meshes)
            for (std::vector<LodPart>& level : mesh->levels)
                for (LodPart& part : level)
                    part.material = indices[BatchKey(part)];
    });
}

void CarGraphicsManager::Draw(SceneView* view) {
    for (const CarModelRole role : {CarModelRole::Race, CarModelRole::Ghost, CarModelRole::Garage})
        if (!drawLists[size_t(role)].empty())
            DrawList(role, *view);
}

// Cars that can fade are first drawn into the depth buffer alone, so that only their nearest surfaces show.
void CarGraphicsManager::DrawList(CarModelRole role, const SceneView& view) {
    for (CarBatch& batch : batches)
        batch.Clear();
    CullMeshInstances({drawLists[size_t(role)], role, view.viewport.planes, view.camera.transform.r3,
                       view.viewport.prevZoomInv, batches});

    const bool ghosts = role == CarModelRole::Ghost;
    if (role != CarModelRole::Race)
        renderer.DrawDepth(batches);
    if (!ghosts)
        renderer.DrawColour(batches);
    renderer.DrawReflection(batches, {ghosts ? envMap : MirroredPicture(), altEyePosition, ghosts});
    renderer.Finish();
}

}  // namespace corvanta
