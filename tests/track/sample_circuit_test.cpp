#include "tests/support/sample_circuit.h"
#include "database/track.h"

#include <gtest/gtest.h>

#include "core/memory/memory.h"
#include "tests/support/console.h"
#include "tests/support/lapping_cars.h"

namespace corvanta {
namespace {

TEST(SampleCircuit, LoadsWithoutComplaintsAndWithFewSearches) {
    LoadSampleDatabases();
    g_SodMesh->searches = 0;
    Console console;
    const SampleCircuit circuit;
    EXPECT_EQ(console.text(), "Looks like we got 13 points\n");
    EXPECT_LE(g_SodMesh->searches, 100u);
}

TEST(SampleCircuit, IsDividedIntoBendsWithoutGaps) {
    const SampleCircuit circuit;
    const RacingLine& lines = *circuit.track.racingLines;
    const std::vector<BendRecord>& bends = lines.bends;
    ASSERT_EQ(bends.size(), 37u);
    for (size_t i = 0; i < bends.size(); i++) {
        const BendRecord &bend = bends[i], &next = bends[(i + 1) % bends.size()];
        EXPECT_EQ(bend.own.end, next.own.start);
        EXPECT_EQ(bend.inner.end, next.inner.start);
        EXPECT_EQ(bend.outer.end, next.outer.start);
        for (const BendLineBlock* block : {&bend.inner, &bend.outer, &bend.own})
            EXPECT_GT(block->span, 0) << i;
        EXPECT_EQ(lines.FindBendAt(bend.own.start + 1), int(i));
    }
    for (int entry = 0; entry < RacingLine::entryCount; entry++) {
        const TrackLine& side = *lines.entries[entry].line;
        for (int point = 0; point < side.pointCount; point++)
            ASSERT_GE(lines.FindEntryBendAt(entry, point), 0) << side.name.text << ' ' << point;
    }
}

// The game turns an object by the negative of its place's angle.
TEST(SampleCircuit, LampsFaceTheGridAndPodiumsTheRoadWhereverTheStraightLeads) {
    LoadSampleDatabases();
    ASSERT_GT(g_Tracks.size(), 0);
    for (int i = 0; i < g_Tracks.size(); i++) {
        SCOPED_TRACE(g_Tracks[i].name.text);
        const TrackPositions positions(g_Tracks[i].model, SodMesh());
        const std::vector<PositionEntry>& grid = positions.Section("grid").entries;
        const v4f backwards = grid[2].position - grid[0].position,
                  left = v4f{backwards.z, 0, -backwards.x} * (1 / length(backwards));
        const auto facing = [&](const char* place) {
            return v4f{0, 0, 1, 0} * Matrix::RotationY(-positions.Section(place).entries[0].heading);
        };
        EXPECT_GT(dot(facing("startlights"), backwards) / length(backwards), 0.99f);
        EXPECT_GT(dot(facing("podiummarker"), left), 0.99f);
    }
}

// One car goes round in steps of 1.8 m, 2 m to the right of the racing line.
TEST(SampleCircuit, TellsACarWhereItIsWithoutAllocating) {
    const SampleCircuit circuit;
    const TrackData& track = circuit.track;
    const TrackLine& line = *track.racingLine;
    TrackEventHandlers::Get();
    int index = 0, finishes = 0;
    const u64 allocations = Memory::GetAllocationCount();
    for (f32 way = 0; way < f32(line.pointCount); way += 1.8f) {
        const v4f ahead = line.GetDelta(line.Wrap(int(way)), 1);
        const v4f car = line.Interpolate(way) + v4f{ahead.z, 0, -ahead.x, 0} * 2;
        const int last = index;
        index = line.WalkToNearestPoint(car, last);
        const TrackLine::Place place = line.LocateAt(index, car);
        ASSERT_NEAR(place.offset, 2, 0.1f) << way;
        ASSERT_NEAR(f32(place.index) + place.t, way, 0.2f);
        ASSERT_GE(track.racingLines->FindBendAt(index), 0);
        for (int passed = last; passed < index; passed++) {
            track.racingLineEvents->Fire(passed, nullptr, 1);
            finishes += passed == track.finishPoint;
        }
    }
    EXPECT_EQ(Memory::GetAllocationCount(), allocations);
    EXPECT_EQ(finishes, 1);
}

bool isTarmac(i32 surface) { return surface >= 1 && surface <= 8; }

// A car drives from a standing start to the end of each line. Walls in the way, gaps in the ground and turns
// that are too tight for a car all show here.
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
            ASSERT_EQ(car.telemetry.contactKind, NoContact) << follower.Way();
            ASSERT_TRUE(std::ranges::all_of(car.telemetry.surface, isTarmac)) << follower.Way();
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

TEST(SampleCircuit, HasItsLinesAndBendsWhereTheyWerePlanned) {
    const SampleCircuit circuit;
    const TrackData& track = circuit.track;
    EXPECT_NEAR(track.racingLine->pointCount, 4731, 3);
    EXPECT_NEAR(track.finishPoint, 250, 3);
    EXPECT_NEAR(track.split1Point, 1741, 3);
    EXPECT_NEAR(track.split2Point, 3261, 3);
    EXPECT_NEAR(track.pitEntryPoint, 4243, 3);
    EXPECT_NEAR(track.racingLineEvents->FindPointOf({TrackEvent::Pits, TrackEvent::PitExit}), 660, 3);
    i64 bends = 0;
    for (int point = 0; point < track.racingLine->pointCount; point++)
        if (const TrackEvents::List* const events = track.racingLineEvents->Find(point))
            bends += std::ranges::count(*events, TrackEvent::BendStart, &TrackEvent::code);
    EXPECT_EQ(bends, 13);
    EXPECT_EQ(track.racingLines->bends.size(), 37u);
}

TEST(SampleCircuit, IsLappedInGoodTimeAndOnTheRoad) {
    SampleCircuit circuit;
    LappingCars cars(circuit);
    for (int steps = 0; steps < 50 * 600 && !cars.HaveDrivenTheirLaps(); steps++)
        cars.Step();
    for (const auto& entry : cars.entries) {
        for (const auto& [first, second, third] : entry->laps)
            EXPECT_NEAR(first + second + third, 83.5, 4.5);
        EXPECT_FALSE(entry->hasTouched || entry->hasLeftRoad);
        EXPECT_LE(entry->farthest, 2.5f);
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
