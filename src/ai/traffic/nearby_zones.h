#pragma once

#include <array>

#include "ai/line_maths.h"

namespace corvanta {

// How another car moves, less the driver's own motion, in the frame of the line.
struct RelativeMotion {
    MapVector velocity;
    f32 acceleration = 0;  // along the line
};

// The nearest point of any car in one zone. All but `valid` and `threat` stay until the zone has a point
// again.
struct NearbyZoneRecord {
    MapVector point;
    RelativeMotion motion;
    f32 timeToReach = 0;           // of a threat; below 0 while it pulls away
    SavedFlag valid = 0;           // it has a point in this step
    SavedFlag threat = 0;          // less than ten seconds away
    SavedFlag overlapsLength = 0;  // the point lies beside the driver's car
};

// What a driver sees of the cars ahead of him and beside him, in the frame of the line round his own car.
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
