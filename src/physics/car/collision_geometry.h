#pragma once

#include <array>
#include <vector>

#include "core/maths/vector.h"

namespace corvanta {

// A cloud of points and its box.
struct CollisionGeometry {
    CollisionGeometry() = default;
    explicit CollisionGeometry(std::vector<v4f> pointList);  // without points its box is empty

    std::vector<v4f> points;
    v4f min, max;
};

// The shape of a chassis, in the frame of the car's body, whose origin is the centre of mass.
struct CarGeometry {
    CarGeometry() = default;
    explicit CarGeometry(StringRef name);

    std::array<const CollisionGeometry*, 4> Parts() const {
        return {&ChassisCol, &FrontWingCol, &RearWingCol, &NoseCol};
    }

    CollisionGeometry ChassisCol, FrontWingCol, RearWingCol, NoseCol;

    // Of the parts' boxes; 0 for a part without points.
    v4f frontWingCentre, noseCentre, rearWingCentre;
    std::array<v4f, 4> halfExtents;
};

// A car's collision shapes. They belong to the database, and any of them may be missing.
struct WheelSet {
    struct Box {
        v4f min, max;
    };

    WheelSet() = default;
    WheelSet(const CarGeometry* carGeometry, const CollisionGeometry* front, const CollisionGeometry* rear);

    const CarGeometry* geometry = nullptr;
    const CollisionGeometry* frontWheel = nullptr;
    const CollisionGeometry* rearWheel = nullptr;
    std::array<Box, 4> boxes;  // of the geometry's parts
};

}  // namespace corvanta
