#include "ai/traffic/nearby_zones.h"

#include "ai/ai_driver_tuning.h"

namespace corvanta {
namespace {

bool isBesideTheCar(f32 along) {
    return along > -AIDriverTuning::rearOverhang && along < AIDriverTuning::frontOverhang;
}

}  // namespace

void NearbyZones::ResetNearbyZones() {
    for (NearbyZoneRecord& record : records)
        record.valid = record.threat = 0;
}

// Samples nine points on the two sides that face the driver.
void NearbyZones::SampleCarOutline(const std::array<MapVector, 4>& corners, const RelativeMotion& motion) {
    const auto farthest =
        std::ranges::max_element(corners, {}, [](MapVector c) { return c.Dot(c); }) - corners.begin();
    const MapVector first = corners[(farthest + 1) % 4], nearest = corners[(farthest + 2) % 4],
                    last = corners[(farthest + 3) % 4];
    const MapVector toFirst = (first - nearest) * 0.25f, toLast = (last - nearest) * 0.25f;
    for (const MapVector point :
         {first, nearest, last, nearest + toFirst * 2, nearest + toLast * 2, nearest + toFirst * 3,
          nearest + toFirst, nearest + toLast, nearest + toLast * 3})
        KeepZonePoint(point, motion);
}

void NearbyZones::KeepZonePoint(MapVector point, const RelativeMotion& motion) {
    if (point.z <= -AIDriverTuning::rearOverhang)
        return;
    const bool isAhead = std::abs(point.x) < AIDriverTuning::halfWidth && point.z > 0;
    const bool overlaps = !isAhead && isBesideTheCar(point.z);
    NearbyZoneRecord& record =
        records[point.x < 0 ? (isAhead ? AheadLeft : Left) : (isAhead ? AheadRight : Right)];
    if (!record.valid || (record.overlapsLength && overlaps) ||
        point.Dot(point) < record.point.Dot(record.point))
        record = {.point = point, .motion = motion, .valid = true, .overlapsLength = overlaps};
}

void NearbyZones::PickNearbyThreat() {
    for (const Zone zone : {Left, AheadLeft, AheadRight, Right})
        if (records[zone].valid)
            TestZoneThreat(zone);
}

// A car to one side is a threat if it will have moved across by the time the driver gets there.
void NearbyZones::TestZoneThreat(Zone zone) {
    constexpr f32 horizon = 10;  // s
    NearbyZoneRecord& record = records[zone];
    const MapVector point = record.point, velocity = record.motion.velocity;
    if (!(std::abs(point.z) < horizon * std::abs(velocity.z)))
        return;
    record.timeToReach = point.z / -velocity.z;
    if (zone == AheadLeft || zone == AheadRight) {
        record.threat = true;
    } else if (record.timeToReach > 0 && point.z > AIDriverTuning::frontOverhang && velocity.x != 0) {
        const f32 offset = zone == Left ? std::min(point.x + AIDriverTuning::halfWidth, 0.0f)
                                        : std::max(point.x - AIDriverTuning::halfWidth, 0.0f);
        record.threat = isBesideTheCar(point.z + velocity.z * (offset / -velocity.x));
    }
}

bool NearbyZones::HasThreat() const {
    return std::ranges::any_of(records, [](const NearbyZoneRecord& record) { return record.threat; });
}

bool NearbyZones::IsSound() const {
    return std::ranges::all_of(records, [](const NearbyZoneRecord& r) {
        return AreSound({r.point.x, r.point.z, r.motion.velocity.x, r.motion.velocity.z,
                         r.motion.acceleration, r.timeToReach});
    });
}

}  // namespace corvanta
