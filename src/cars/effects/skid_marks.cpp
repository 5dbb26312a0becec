#include "cars/effects/skid_marks.h"

#include <algorithm>
#include <utility>

#include "effects/time_leap.h"
#include "platform/gs_values.h"
#include "platform/numbers.h"
#include "render/packets/master_chain.h"
#include "render/packets/object_packets.h"
#include "render/shaders/shader.h"

namespace corvanta {

namespace {

constexpr size_t trailsKeptReady = 4;  // for the wheels of one car

SkidKind skidKindOf(int surfaceGroup) {
    constexpr int grass = 3, gravel = 4;
    return surfaceGroup == SkidMarker::water ? SkidKind::Water
           : surfaceGroup == grass           ? SkidKind::Grass
           : surfaceGroup == gravel          ? SkidKind::Gravel
                                             : SkidKind::Rubber;
}

template <class Thing>
Thing* takeLast(std::vector<Thing*>& list) {
    Thing* const last = list.back();
    list.pop_back();
    return last;
}

template <class Thing>
void moveAll(std::vector<Thing*>& from, std::vector<Thing*>& to) {
    to.insert(to.end(), from.begin(), from.end());
    from.clear();
}

bool hasRibbon(const SkidTrail* trail) { return trail->SegmentCount() >= 2; }

void rebuildPacket(SkidTrail& trail) {
    std::swap(trail.blocks[0], trail.blocks[1]);
    trail.BuildPacket(trail.blocks[0]);
}

}  // namespace

SkidMarker::SkidMarker() {
    if (SkidMarkManager::current)
        SkidMarkManager::current->markers.Add(*this);
}

void SkidMarker::Add(v4f point, int surfaceGroup) {
    if (!IsListed())
        return;
    if (!trail) {
        surface = surfaceGroup;
        trail = SkidMarkManager::current->TakeTrail();
        if (!trail)
            return;
        trail->Begin(skidKindOf(surface), SkidMarkManager::current->time);
    }
    if (surface == surfaceGroup)
        Continue(point);
    else
        Stop();
}

void SkidMarker::Continue(v4f point) {
    SkidMarkManager& manager = *SkidMarkManager::current;
    trail->AddPoint(point, manager.time);
    manager.trailDemand += trail->SegmentCount() == SkidTrail::maxSegments - 1;
    if (!trail->IsFull())
        return;
    SkidTrail* const full = std::exchange(trail, manager.TakeTrail());
    full->Close(!trail);
    if (trail)
        trail->ContinueFrom(*full, manager.time);
}

void SkidMarker::Stop() {
    if (IsActive())
        trail->Close(true);
    trail = nullptr;
}

SkidMarkManager::SkidMarkManager()
    : texture(LoadOwnedTexture("cars/textures/allskids.mip", {.wrap = 0})),
      blockMemory(MakePacketBuffer(blockCount * SkidTrail::blockQuadwords)) {
    for (auto* list : {&activeTrails, &finishedTrails, &pendingFreeTrails})
        list->reserve(trailCount);
    returnedBlocks.reserve(blockCount);
    for (SkidTrail& trail : trails)
        freeTrails.push_back(&trail);
    for (size_t i = 0; i < blockCount; i++)
        freeBlocks.push_back(blockMemory.get() + i * SkidTrail::blockQuadwords);
    current = this;
}

SkidMarkManager::~SkidMarkManager() {
    if (current == this)
        current = nullptr;
}

SkidTrail* SkidMarkManager::TakeTrail() {
    if (freeTrails.empty() || freeBlocks.size() < 2) {
        trailDemand++;
        return nullptr;
    }
    SkidTrail* const trail = activeTrails.emplace_back(takeLast(freeTrails));
    trail->blocks = {takeLast(freeBlocks), takeLast(freeBlocks)};
    return trail;
}

void SkidMarkManager::ReturnBlock(Quadword*& block) {
    if (block)
        returnedBlocks.push_back(std::exchange(block, nullptr));
}

void SkidMarkManager::Release(SkidTrail* trail) {
    for (Quadword*& block : trail->blocks)
        ReturnBlock(block);
    pendingFreeTrails.push_back(trail);
}

void SkidMarkManager::BeginFrame(f32 frameTime) {
    moveAll(returnedBlocks, freeBlocks);
    moveAll(pendingFreeTrails, freeTrails);
    if (frameTime < time)
        Rewind(frameTime);
    else if (isTimeLeap(frameTime - time))
        for (SkidMarker& marker : markers)
            marker.Stop();
    time = frameTime;
}

void SkidMarkManager::Rewind(f32 toTime) {
    for (SkidMarker& marker : markers)
        marker.Stop();
    for (auto* list : {&activeTrails, &finishedTrails})
        std::erase_if(*list, [&](SkidTrail* trail) {
            const bool later = trail->creationTime > toTime;
            if (later)
                Release(trail);
            return later;
        });
}

void SkidMarkManager::Reset() { Rewind(-platform::largest); }

void SkidMarkManager::Update() {
    std::erase_if(activeTrails, [this](SkidTrail* trail) {
        if (trail->closed)
            Finish(trail);
        else if (hasRibbon(trail))
            rebuildPacket(*trail);
        return trail->closed;
    });
    Recycle();
}

void SkidMarkManager::Finish(SkidTrail* trail) {
    if (!hasRibbon(trail) || trail->kind == SkidKind::Water)
        return Release(trail);
    rebuildPacket(*trail);
    ReturnBlock(trail->blocks[1]);
    finishedTrails.push_back(trail);
}

// What is released now can be taken in the next frame.
void SkidMarkManager::Recycle() {
    const size_t wanted = std::max(std::exchange(trailDemand, 0), trailsKeptReady);
    while (!finishedTrails.empty() && (FreeTrailCount() < wanted || FreeBlockCount() < 2 * wanted)) {
        Release(finishedTrails.front());
        finishedTrails.erase(finishedTrails.begin());
    }
}

void SkidMarkManager::Draw(const Viewport& viewport) const {
    if (!texture || FreeTrailCount() == trailCount)
        return;
    Shader& shader = GetDefaultShader();
    Shader::Use(shader);
    Texture::Bind(texture.get());
    SetObjectTransform(shader, default_mode::plain, Matrix(), Shader::clipping, false);
    EmitGsRegisters({{gs::ALPHA_1, gs::blendByAlpha}, {gs::TEST_1, gs::depthGreaterOrEqual | gs::keepDepth}});
    for (const auto* list : {&activeTrails, &finishedTrails})
        for (const SkidTrail* trail : *list)
            if (hasRibbon(trail) && trail->IsVisible(viewport))
                EmitPacket(shader, trail->blocks[0]);
}

}  // namespace corvanta
