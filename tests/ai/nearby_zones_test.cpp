#include "ai/traffic/nearby_zones.h"

#include <gtest/gtest.h>

#include "ai/ai_driver_tuning.h"

namespace corvanta {
namespace {

void see(NearbyZones& zones, MapVector place, MapVector velocity) {
    std::array<MapVector, 4> corners;
    std::ranges::transform(AIDriverTuning::footprint, corners.begin(),
                           [=](MapVector c) { return c + place; });
    zones.ResetNearbyZones();
    zones.SampleCarOutline(corners, {velocity});
    zones.PickNearbyThreat();
}

TEST(NearbyZones, FindThreatsAmongCarsThatWillBeInTheWay) {
    const struct {
        const char* name;
        MapVector place, velocity;
        bool isThreat;
    } cases[] = {
        {"ahead, five seconds away", {0, 52}, {0, -10}, true},
        {"ahead, fifteen seconds away", {0, 152}, {0, -10}, false},
        {"ahead and pulling away", {0, 12}, {0, 2}, true},
        {"ahead at the same speed", {0, 6}, {0, 0}, false},
        {"one wheel in the lane", {1.7f, 20}, {0, -10}, true},
        {"in the next lane", {2.5f, 20}, {0, -10}, false},
        {"coming across in time", {-3.8f, 22}, {1, -10}, true},
        {"coming across too late", {-3.8f, 22}, {0.2f, -10}, false},
        {"behind", {0, -8}, {0, 10}, false},
    };
    for (const auto& [name, place, velocity, isThreat] : cases) {
        NearbyZones zones;
        see(zones, place, velocity);
        EXPECT_EQ(zones.HasThreat(), isThreat) << name;
    }
}

TEST(NearbyZones, RememberACarAlongsideAfterItHasGone) {
    NearbyZones zones;
    see(zones, {3, 1}, {});
    see(zones, {3, -20}, {});
    EXPECT_FALSE(zones.records[NearbyZones::Right].valid);
    EXPECT_TRUE(zones.records[NearbyZones::Right].overlapsLength);
    EXPECT_FALSE(zones.records[NearbyZones::Left].overlapsLength);
}

}  // namespace
}  // namespace corvanta
