#pragma once

#include <array>

#include "ai/line_maths.h"

namespace corvanta {

// The motion of another car relative to the driver's own, in the frame of the line.
struct RelativeMotion {
    MapVector velocity;
    f32 acceleration = 0;  // along the line
};

// The closest point of any car in one zone, or the last one found beside the driver's car. All members except
// `valid` and `threat` keep their values until the zone has a point again.
struct NearbyZoneRecord {
    MapVector point;
    RelativeMotion motion;
    f32 timeToReach = 0;           // s, for a threat; below 0 while it pulls away
    SavedFlag valid = 0;           // the zone has a point in this step
    SavedFlag threat = 0;          // less than ten seconds away
    SavedFlag overlapsLength = 0;  // the point lies beside the driver's car
};

// What a driver sees of the cars ahead of him and beside him, in the frame of the line and relative to his
// own car.
struct NearbyZones {
    enum Zone { Left, AheadLeft, AheadRight, Right, zoneCount };

    void ResetNearbyZones();
    void SampleCarOutline(const std::array<MapVector, 4>& corners, const RelativeMotion& motion);
    void PickNearbyThreat();

    bool HasThreat() const;
    bool IsSound() const;

    std::array<NearbyZoneRecord, zoneCount> records;

private:
    void KeepZonePoint(MapVector point, const RelativeMotion& motion);
    void TestZoneThreat(Zone zone);
};

}  // namespace corvanta
