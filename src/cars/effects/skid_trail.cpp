#include "cars/effects/skid_trail.h"

#include "platform/numbers.h"
#include "render/packets/primitive_builder.h"
#include "render/scene/visibility.h"

namespace corvanta {

namespace {

constexpr f32 segmentInterval = 0.05f;  // seconds
constexpr f32 staysWet = 0.9f;          // share of a wet track's alpha, from frame to frame

// Where each kind begins in the texture, and how much of it a segment covers.
constexpr struct {
    f32 s, t;
} skidQuadrants[] = {{0.01f, 0.01f}, {0.49f, 0.01f}, {0.01f, 0.51f}, {0.51f, 0.51f}};
constexpr f32 quadrantWidth = 0.5f, quadrantHeight = 0.48f;

}  // namespace

void SkidTrail::Begin(SkidKind markKind, f32 time) {
    kind = markKind;
    creationTime = time;
    count = 0;
    closed = hasHead = ended = false;
    freshStart = true;
    lastPointTime = -platform::largest;
    bounds = {};
}

void SkidTrail::ContinueFrom(const SkidTrail& full, f32 time) {
    Begin(full.kind, time);
    freshStart = false;
    segments[count++] = full.segments.back();
    bounds.Include(segments[0].position);
}

void SkidTrail::AddPoint(v4f point, f32 time) {
    SkidSegment& next = segments[count] = {point};
    bounds.Include(point);
    hasHead = time - lastPointTime < segmentInterval;
    if (count > 0) {
        SkidSegment& last = segments[count - 1];
        const v4f across = platform::safeNormalise(cross(point - last.position, {0, 1, 0, 0}));
        next.side = across == v4f{} ? last.side : across * halfWidth;
        // The edge that is shared with the previous trail stays as it is there.
        if (!hasHead && (count > 1 || freshStart))
            last.side = count == 1 ? next.side : (last.side + next.side) * 0.5f;
    }
    if (hasHead)
        return;
    count++;
    lastPointTime = time;
}

void SkidTrail::Close(bool endsMark) {
    closed = true;
    ended = endsMark;
}

bool SkidTrail::IsVisible(const Viewport& viewport) const {
    const v4f margin{halfWidth, 0, halfWidth, 0};
    v4f corners[8];
    BoxCorners(corners, bounds.min - margin, bounds.max + margin);
    return ClassifyBox(viewport.planes, corners) != culled;
}

// The texture runs to and fro, so that its rows join.
void SkidTrail::BuildPacket(Quadword* block) {
    const auto [s, t] = skidQuadrants[int(kind)];
    const size_t pairs = count + hasHead;
    PrimStream strip;
    strip.Begin(block, blockQuadwords, PrimStream::Strips, true, true, true);
    for (size_t i = 0; i < pairs; i++) {
        SkidSegment& segment = segments[i];
        if (kind == SkidKind::Water && i < count)
            segment.alpha *= staysWet;
        const bool fadesAway = (i == 0 && freshStart) || (i == pairs - 1 && ended);
        const u32 colour = 0x7F7F7F | (fadesAway ? 0 : u32(segment.alpha)) << 24;
        const f32 row = t + f32(i % 2) * quadrantHeight;
        strip.AddVertex(segment.position - segment.side, {s, row, 1}, colour, false);
        strip.AddVertex(segment.position + segment.side, {s + quadrantWidth, row, 1}, colour, false);
    }
    strip.End();
}

}  // namespace corvanta
