#include <gtest/gtest.h>

#include "core/memory.h"
#include "startup.h"
#include "tests/booted_iop.h"
#include "track/track_data.h"

// The track of the sample disc, as races use it.
namespace corvanta {
namespace {

struct SampleDisc {
    SampleDisc() {
        bootedIOP();
        MountArchives({});
        g_SodMesh = &ground;
    }
    ~SampleDisc() { g_SodMesh = nullptr; }

    SodMesh ground;
};

class CircuitTrack : public ::testing::Test, protected SampleDisc {
protected:
    CircuitTrack() {
        usedBefore = Memory::GetUsedBytes();
        ::testing::internal::CaptureStdout();
        const bool loaded = data.Load(record);
        console = ::testing::internal::GetCapturedStdout();
        EXPECT_TRUE(loaded);
    }

    const Track record{"ashdene"};
    TrackData data;
    int usedBefore;
    std::string console;
};

TEST_F(CircuitTrack, LoadsWithoutComplaintsIntoLittleMemory) {
    EXPECT_EQ(console, "Looks like we got 13 points\n");
    EXPECT_LT(Memory::GetUsedBytes() - usedBefore, 2'500'000);
}

TEST_F(CircuitTrack, LoadsWithFewSearchesOfTheWholeGround) { EXPECT_LE(ground.searches, 100u); }

TEST_F(CircuitTrack, IsDividedIntoBendsWithoutGaps) {
    const std::vector<BendRecord>& bends = data.racingLines->bends;
    ASSERT_EQ(bends.size(), 37u);
    for (size_t i = 0; i < bends.size(); i++) {
        const BendRecord &bend = bends[i], &next = bends[(i + 1) % bends.size()];
        EXPECT_EQ(bend.own.end, next.own.start);
        EXPECT_EQ(bend.inner.end, next.inner.start);
        EXPECT_EQ(bend.outer.end, next.outer.start);
        for (const BendLineBlock* block : {&bend.inner, &bend.outer, &bend.own})
            EXPECT_GT(block->span, 0) << i;
        EXPECT_EQ(data.racingLines->FindBendAt(bend.own.start + 1), int(i));
    }
    for (int entry = 0; entry < RacingLine::entryCount; entry++) {
        const LineEntry& side = data.racingLines->entries[entry];
        for (int point = 0; point < side.line->pointCount; point++)
            ASSERT_GE(data.racingLines->FindEntryBendAt(entry, point), 0)
                << side.line->name.text << ' ' << point;
    }
}

// One car goes round in steps of 1.8 m, 2 m to the right of the racing line.
TEST_F(CircuitTrack, TellsACarWhereItIsWithoutAllocating) {
    const TrackLine& line = *data.racingLine;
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
        ASSERT_GE(data.racingLines->FindBendAt(index), 0);
        for (int passed = last; passed < index; passed++) {
            data.racingLineEvents->Fire(passed, nullptr, 1);
            finishes += passed == data.finishPoint;
        }
    }
    EXPECT_EQ(Memory::GetAllocationCount(), allocations);
    EXPECT_EQ(finishes, 1);
}

}  // namespace
}  // namespace corvanta
