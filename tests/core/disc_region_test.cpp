#include "core/disc_region.h"

#include <gtest/gtest.h>

#include "platform/system.h"
#include "platform/testing.h"

namespace corvanta {

TEST(DiscRegion, FollowsFromTheBootPathOfEachRegionsDisc) {
    for (const auto& [name, region] : {std::pair{"japan", 2}, {"america", 1}, {"europe", 0}}) {
        platform::testing::set(platform::settings::Key::Region, name);
        DetectDiscRegion(platform::system::bootPath());
        EXPECT_EQ(g_region, region) << name;
    }
    g_region = 2;
    DetectDiscRegion("host0:corvanta");
    EXPECT_EQ(g_region, 2) << "it tells nothing";
}

}  // namespace corvanta
