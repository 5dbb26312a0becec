#include "physics/car/collision_geometry.h"

#include <gtest/gtest.h>

#include "core/records/type_manager.h"
#include "platform/numbers.h"
#include "tests/support/text_files.h"

namespace corvanta {
namespace {

TEST(CarGeometry, HasTheBoxesOfItsParts) {
    const TextFiles files{{"Dynamics/Geometry/mk1.xml",
                           "<geometry name=\"mk1\">\n"
                           "<ChassisCol>-1,0,2,1 : 1,0.5,-2,1</ChassisCol>\n"
                           "<FrontWingCol>-0.7,-0.2,2.4,1 : 0.7,0,2.8,1</FrontWingCol>\n"
                           "<NoseCol>0,0,1,1 : 0.25,0.5,2,1 : 0.5,0.25,3,1</NoseCol>\n"
                           "</geometry>\n"}};
    const CarGeometry geometry("mk1");

    EXPECT_EQ(TypeManager::instance().FindObject(&geometry), nullptr) << "it may be freed";
    EXPECT_EQ(geometry.ChassisCol.points, (std::vector<v4f>{{-1, 0, 2, 1}, {1, 0.5, -2, 1}}));
    EXPECT_EQ(geometry.ChassisCol.min, (v4f{-1, 0, -2, 1}));
    EXPECT_EQ(geometry.ChassisCol.max, (v4f{1, 0.5, 2, 1}));
    EXPECT_EQ(geometry.noseCentre, (v4f{0.25, 0.25, 2, 1}));
    EXPECT_EQ(geometry.halfExtents[3], (v4f{0.25, 0.25, 1, 0}));
    EXPECT_EQ(geometry.halfExtents[0], (v4f{1, 0.25, 2, 0}));

    // The rear wing has no points.
    EXPECT_EQ(geometry.rearWingCentre, v4f());
    EXPECT_EQ(geometry.halfExtents[2], v4f());
    EXPECT_EQ(geometry.RearWingCol.min.x, platform::largest);

    const CollisionGeometry wheel({{0.1, 0.3, 0.3, 1}});
    const WheelSet wheels(&geometry, &wheel, nullptr);
    EXPECT_EQ(wheels.frontWheel, &wheel);
    EXPECT_EQ(wheels.boxes[3].max, geometry.NoseCol.max);
    EXPECT_EQ(WheelSet(nullptr, nullptr, nullptr).boxes[0].max, v4f());
}

}  // namespace
}  // namespace corvanta
