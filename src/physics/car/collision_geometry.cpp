#include "physics/car/collision_geometry.h"

#include <algorithm>

#include "core/records/record.h"
#include "platform/numbers.h"

namespace corvanta {

using platform::largest;

CollisionGeometry::CollisionGeometry(std::vector<v4f> pointList)
    : points(std::move(pointList)),
      min{largest, largest, largest, largest},
      max{-largest, -largest, -largest, -largest} {
    for (const v4f& point : points) {
        min = {std::min(min.x, point.x), std::min(min.y, point.y), std::min(min.z, point.z),
               std::min(min.w, point.w)};
        max = {std::max(max.x, point.x), std::max(max.y, point.y), std::max(max.z, point.z),
               std::max(max.w, point.w)};
    }
}

CarGeometry::CarGeometry(StringRef name) {
    std::vector<v4f> chassis, frontWing, rearWing, nose;
    ReadRecord(
        *this, "geometry", "Dynamics/Geometry/", name,
        {{"ChassisCol", chassis}, {"FrontWingCol", frontWing}, {"RearWingCol", rearWing}, {"NoseCol", nose}});
    TypeManager::instance().RemoveObject(this);

    ChassisCol = CollisionGeometry(std::move(chassis));
    FrontWingCol = CollisionGeometry(std::move(frontWing));
    RearWingCol = CollisionGeometry(std::move(rearWing));
    NoseCol = CollisionGeometry(std::move(nose));

    const auto centre = [](const CollisionGeometry& part) { return (part.min + part.max) * 0.5f; };
    frontWingCentre = centre(FrontWingCol);
    noseCentre = centre(NoseCol);
    rearWingCentre = centre(RearWingCol);
    std::ranges::transform(Parts(), halfExtents.begin(), [](const CollisionGeometry* part) {
        return part->points.empty() ? v4f() : (part->max - part->min) * 0.5f;
    });
}

WheelSet::WheelSet(const CarGeometry* carGeometry, const CollisionGeometry* front,
                   const CollisionGeometry* rear)
    : geometry(carGeometry), frontWheel(front), rearWheel(rear) {
    if (geometry) {
        std::ranges::transform(geometry->Parts(), boxes.begin(), [](const CollisionGeometry* part) {
            return Box{part->min, part->max};
        });
    }
}

}  // namespace corvanta
