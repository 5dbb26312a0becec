#pragma once

#include <array>
#include <vector>

#include "cars/effects/skid_trail.h"
#include "effects/roster.h"
#include "render/packets/packet_buffer.h"
#include "render/textures/owned_texture.h"

namespace corvanta {

// Lays the marks of one tyre, trail by trail. It does nothing without a manager, or once its manager is gone.
class SkidMarker : public Listed<SkidMarker> {
public:
    static constexpr int water = -1;  // in place of a surface group

    SkidMarker();
    ~SkidMarker() { Stop(); }

    // To be called in every frame of a mark. Grass is group 3 and gravel 4; a change of group ends the mark.
    void Add(v4f point, int surfaceGroup);
    void Stop();

    bool IsActive() const { return IsListed() && trail; }

private:
    void Continue(v4f point);

    int surface = 1;
    SkidTrail* trail = nullptr;  // being laid
};

// Owns the marks of a race. When trails run short, the oldest marks make room.
class SkidMarkManager {
public:
    static constexpr size_t trailCount = 48, blockCount = 56;
    static inline SkidMarkManager* current = nullptr;  // one exists at a time

    SkidMarkManager();
    ~SkidMarkManager();

    void BeginFrame(f32 frameTime);  // before the markers
    void Update();                   // after them
    void Draw(const Viewport& viewport) const;

    void Rewind(f32 toTime);  // ends all marks, and removes the trails that were begun later
    void Reset();             // removes all trails

    size_t FreeTrailCount() const { return freeTrails.size() + pendingFreeTrails.size(); }
    size_t FreeBlockCount() const { return freeBlocks.size() + returnedBlocks.size(); }
    const std::vector<SkidTrail*>& FinishedTrails() const { return finishedTrails; }  // the oldest first

private:
    friend class SkidMarker;

    SkidTrail* TakeTrail();  // with its blocks; null when there is no room in this frame
    void ReturnBlock(Quadword*& block);
    void Release(SkidTrail* trail);
    void Finish(SkidTrail* trail);
    void Recycle();

    const OwnedTexture texture;  // without it nothing is drawn
    const PacketBuffer blockMemory;
    std::array<SkidTrail, trailCount> trails;
    std::vector<SkidTrail*> freeTrails, activeTrails, finishedTrails;
    std::vector<Quadword*> freeBlocks;
    // These wait for the next frame: the last one may still be drawn from them.
    std::vector<SkidTrail*> pendingFreeTrails;
    std::vector<Quadword*> returnedBlocks;
    Roster<SkidMarker> markers;
    f32 time = 0;
    size_t trailDemand = 0;  // trails that were refused in this frame, or will soon be asked for
};

}  // namespace corvanta
