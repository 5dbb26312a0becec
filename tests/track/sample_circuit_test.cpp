#include "tests/sample_circuit.h"

#include <gtest/gtest.h>

#include "core/memory.h"
#include "tests/lapping_cars.h"

namespace corvanta {
namespace {

bool isTarmac(i32 surface) { return surface >= 1 && surface <= 8; }

// From a standing start to the end of the line. Walls in the way, gaps in the ground and turns that are too
// tight for a car all show here.
TEST(SampleCircuit, HasSideLinesThatACarCanDrive) {
    SampleCircuit circuit;
    CarDynamics car = circuit.NewCar(0);
    for (const LineEntry& side : circuit.track.racingLines->entries) {
        SCOPED_TRACE(side.line->name.text);
        LineFollower follower(*side.line, LineFollower::Open, side.bends, side.records);
        follower.Place(car);
        const f32 end = f32(side.line->pointCount - 1);
        f32 farthest = 0;
        for (int step = 0; step < 100 * 50 && follower.Way() < end; step++) {
            follower.Drive(car);
            circuit.world.Step();
            farthest = std::max(farthest, std::abs(follower.Aside()));
            ASSERT_EQ(car.dynamics.contactKind, NoContact) << follower.Way();
            ASSERT_TRUE(std::ranges::all_of(car.dynamics.surface, isTarmac)) << follower.Way();
        }
        EXPECT_GE(follower.Way(), end);
        EXPECT_LE(farthest, 1.5f);
    }
}

TEST(SampleCircuit, TakesLittleMemoryAndGivesItAllBack) {
    LoadSampleDatabases();
    const Track& record = *g_Tracks.FindByName("ashdene");
    const auto memoryOfALoad = [&record] {
        const int before = Memory::GetUsedBytes();
        TrackData track;
        EXPECT_TRUE(track.Load(record));
        return Memory::GetUsedBytes() - before;
    };
    TrackEventHandlers::Destroy();
    const int before = Memory::GetUsedBytes();
    for (int i = 0; i < 10; i++) {
        EXPECT_LT(memoryOfALoad(), 2'500'000);
        TrackEventHandlers::Destroy();
        EXPECT_EQ(Memory::GetUsedBytes(), before);
    }
}

TEST(SampleCircuit, IsDrivenWithoutAllocations) {
    SampleCircuit circuit;
    LappingCars cars(circuit);
    cars.Step();
    const u64 before = Memory::GetAllocationCount();
    for (int i = 0; i < 50 * 30; i++)
        cars.Step();
    EXPECT_EQ(Memory::GetAllocationCount(), before);
}

}  // namespace
}  // namespace corvanta
