#include "game/init_task.h"

#include <gtest/gtest.h>

#include "cars/meshes/car_mesh_catalogue.h"
#include "core/memory/memory.h"
#include "database/driver.h"
#include "database/race_strategy.h"
#include "database/track.h"
#include "startup.h"
#include "tests/support/sample_disc.h"

namespace corvanta {
namespace {

TEST(InitTask, LoadsTheDatabasesOnceInLittleMemory) {
    mountSampleDisc();
    CreateGameSingletons();
    const int usedBefore = Memory::GetUsedBytes();
    RunInitTask();
    EXPECT_TRUE(CarMeshCatalogue::Get().UnloadCarMeshes(0));  // the studio's car and the wheels don't count
    EXPECT_LT(Memory::GetUsedBytes() - usedBefore, 512 * 1024);
    EXPECT_EQ(g_Drivers.size(), 22);

    RunInitTask();
    EXPECT_EQ(g_Drivers.size(), 22);

    // The type manager forgot the records, but not how they are read.
    EXPECT_EQ(TypeManager::instance().FindObject(&g_Tracks[0]), nullptr);
    EXPECT_TRUE(TypeManager::instance().HasField(StringRef("racestrategy").hash(), "StratFull_MaxStops"));
    EXPECT_EQ(RaceStrategy("ashdene", 0.5f).plans[1].laps[1], 17);
}

}  // namespace
}  // namespace corvanta
