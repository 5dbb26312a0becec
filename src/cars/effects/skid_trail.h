#pragma once

#include <array>

#include "render/scene/box.h"

namespace corvanta {

class Viewport;

// The quadrants of the marks' texture, row by row.
enum class SkidKind { Rubber, Gravel, Grass, Water };

// One stretch of a tyre's mark: a ribbon of a few segments, whose head follows the wheel until the next
// segment is added.
class SkidTrail {
public:
    static constexpr size_t maxSegments = 14;
    static constexpr int blockQuadwords = 128;  // enough for the packet of the longest trail

    void Begin(SkidKind markKind, f32 time);  // a new mark, which fades in
    void ContinueFrom(const SkidTrail& full, f32 time);
    void AddPoint(v4f point, f32 time);  // while it isn't full
    void Close(bool endsMark);           // the end fades out if the mark ends there

    size_t SegmentCount() const { return count; }
    bool IsFull() const { return count == maxSegments; }
    bool IsVisible(const Viewport& viewport) const;

    // Needs two segments or more. Wet tracks dry a little with each call.
    void BuildPacket(Quadword* block);

    SkidKind kind = SkidKind::Water;
    f32 creationTime = 0;
    bool closed = false;
    // Borrowed from the manager. The first holds the packet; the second, while the trail is being laid, the
    // previous frame's.
    std::array<Quadword*, 2> blocks = {};

private:
    static constexpr f32 halfWidth = 0.3f;  // m
    static constexpr f32 fullAlpha = 64;

    struct SkidSegment {
        v4f position;
        v4f side{halfWidth, 0, 0, 0};  // from the middle to one edge
        f32 alpha = fullAlpha;
    };

    std::array<SkidSegment, maxSegments> segments;  // the head comes after those that count
    size_t count = 0;
    bool hasHead = false;
    bool freshStart = false, ended = false;
    f32 lastPointTime = 0;
    Bounds bounds;
};

}  // namespace corvanta
