#include "online/grid_config.h"

#include <gtest/gtest.h>

#include <bit>

namespace corvanta {
namespace {

using GridBytes = std::array<u8, sizeof(GridConfig)>;
GridBytes bytesOfGrid(const GridConfig& grid) { return std::bit_cast<GridBytes>(grid); }

TEST(GridTable, TravelsInItsWireLayout) {
    GridConfig grid(3);
    grid.Claim(0x102, 1, {0x0A, 0x0B});
    grid.SetPlayerFlag(0x102, true);

    const auto words = std::bit_cast<std::array<u32, 82>>(grid);
    const std::vector<u32> first = {~0u, ~0u, 0, 0, 0x102, 0x0A, 0x0B, 0x81, ~0u, ~0u, 0, 2, ~0u, ~0u, 0, 0};
    EXPECT_EQ(std::vector(words.begin(), words.begin() + 16), first);
    EXPECT_EQ(words[80], 0x010103u);
    EXPECT_EQ(std::bit_cast<f32>(words[81]), 500);
}

TEST(GridTable, IsReadyWhenAllWhoHoldASlotAre) {
    GridConfig grid(3);
    EXPECT_FALSE(grid.AllFlagged());
    grid.Claim(300, 0, {});
    grid.Claim(301, grid.FindFreeSlot(), {});
    grid.SetPlayerFlag(300, true);
    grid.SetPlayerFlag(300, true);
    EXPECT_FALSE(grid.AllFlagged());
    grid.SetPlayerFlag(301, true);
    EXPECT_TRUE(grid.AllFlagged());

    grid.Claim(300, 2, {});  // the player moves, and must say again that he is ready
    EXPECT_FALSE(grid.AllFlagged());
    EXPECT_EQ(grid.HeldCount(), 2);
    EXPECT_EQ(grid.FindFreeSlot(), 0);

    grid.Claim(300, 1, {}, true);
    EXPECT_EQ(grid.SlotOf(301), std::nullopt);
    grid.SetPlayerFlag(300, true);
    EXPECT_TRUE(grid.AllFlagged());
    grid.Release(300);
    EXPECT_EQ(bytesOfGrid(grid), bytesOfGrid(GridConfig(3)));
}

TEST(GridTable, IgnoresWhatItCannotDo) {
    GridConfig grid(2);
    grid.Claim(300, 0, {});
    const GridBytes before = bytesOfGrid(grid);
    for (const int slot : {0, 2, 20, -1, 1 << 30})
        grid.Claim(301, slot, {});
    grid.Claim(GridConfig::nobody, 1, {});
    for (const i32 stranger : {301, GridConfig::nobody}) {
        grid.SetPlayerFlag(stranger, true);
        grid.Release(stranger);
    }
    EXPECT_EQ(bytesOfGrid(grid), before);
    EXPECT_EQ(grid.GetClientId(200), GridConfig::nobody);
}

TEST(GridTable, RefusesTablesThatDoNotFitTheRace) {
    GridConfig grid(2);
    grid.Claim(1, 0, {});
    grid.Claim(2, 1, {});
    EXPECT_TRUE(grid.IsSound(2));
    const struct {
        const char* what;
        size_t offset;
        u8 value;
    } faults[] = {{"more slots than cars", 320, 3},
                  {"a position beyond the cars", 28, 2},
                  {"a false held count", 321, 1},
                  {"a false ready count", 322, 2},
                  {"two slots in one hand", 16, 1}};
    for (const auto& fault : faults) {
        GridBytes bytes = bytesOfGrid(grid);
        bytes[fault.offset] = fault.value;
        EXPECT_FALSE(std::bit_cast<GridConfig>(bytes).IsSound(2)) << fault.what;
    }
}

}  // namespace
}  // namespace corvanta
