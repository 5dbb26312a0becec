#include "track/track_line.h"

#include <gtest/gtest.h>

#include "tests/track/small_track.h"

namespace corvanta {
namespace {

TEST(TrackLine, WrapsIndicesLikeARemainder) {
    for (const int count : {1, 2, 3, 5, 7, 1000, 4731, 32749, 32767}) {
        const TrackLine line("line", std::vector<v4f>(count));
        for (int x = -2 * count + 1; x < 2 * count; x++)
            ASSERT_EQ(line.Wrap(x), (x + 2 * count) % count) << x << " of " << count;
        for (const int x : {INT32_MIN, INT32_MAX, 123456789}) {
            EXPECT_GE(line.Wrap(x), 0);
            EXPECT_LT(line.Wrap(x), count);
        }
    }
}

TEST(TrackLine, FindsTheNearestPoint) {
    const TrackLine line("bridge", {{0, 0, 0, 0}, {4, 9, 0, 0}, {4, 0, 1, 0}, {0, 0, 2, 0}, {0, 9, 0, 0}});
    const struct {
        const char* name;
        v4f pos;
        int nearest, atHeight;
    } cases[] = {
        {"on the ground", {4, 1, 0.2f, 0}, 1, 2}, {"on the bridge", {3, 8, 0, 0}, 1, 1},
        {"as far from two", {0, 0, 1, 0}, 0, 0},  {"4 m above", {0, 4, 2, 0}, 3, 0},
        {"far above all", {4, 50, 1, 0}, 2, 0},
    };
    for (const auto& [name, pos, nearest, atHeight] : cases) {
        SCOPED_TRACE(name);
        EXPECT_EQ(line.FindNearestPoint(pos), nearest);
        EXPECT_EQ(line.FindNearestPointAtHeight(pos), atHeight);
    }
}

TEST(TrackLine, FollowsWhatMovesOnFromItsLastPoint) {
    const TrackLine line = Ring(1000).line();
    int forwards = 990, backwards = 10;
    for (int i = 0; i < 3000; i++) {
        const v4f ahead = line.Interpolate(f32(line.Wrap(990 + i)) + 0.3f);
        const v4f back = line.Interpolate(f32(line.Wrap(10 - i)) + 0.3f);
        ASSERT_EQ(forwards = line.WalkToNearestPoint(ahead, forwards), line.FindNearestPoint(ahead));
        ASSERT_EQ(backwards = line.WalkToNearestPoint(back, backwards), line.FindNearestPoint(back));
    }
    EXPECT_EQ(line.WalkToNearestPoint(line.points[100], 0), 40);
}

TEST(TrackLine, ProjectsOnASegment) {
    const v4f a{1, 5, 1, 0}, b{1, 5, 5, 0};  // along z
    const struct {
        const char* name;
        v4f pos;
        f32 t, offset;
    } cases[] = {
        {"to the right", {3, 0, 2, 0}, 0.25f, 2},
        {"to the left", {0, 0, 4, 0}, 0.75f, -1},
        {"before it, to the left", {-2, 0, -3, 0}, -1, -5},
        {"beyond it", {4, 0, 9, 0}, 2, 5},
        {"on it", {1, 9, 3, 0}, 0.5f, 0},
    };
    f32 t, offset;
    for (const auto& [name, pos, expectedT, expectedOffset] : cases) {
        SCOPED_TRACE(name);
        TrackLine::ProjectOnSegment(a, b, pos, t, offset);
        EXPECT_FLOAT_EQ(t, expectedT);
        EXPECT_FLOAT_EQ(offset, expectedOffset);
    }
    TrackLine::ProjectOnSegment(a, a, {4, 0, 5, 0}, t, offset);
    EXPECT_EQ(t, 0);
    EXPECT_EQ(std::abs(offset), 5);
}

TEST(TrackLine, TellsThePlaceBesideIt) {
    const TrackLine line = straightLine(5);
    const struct {
        const char* name;
        v4f pos;
        TrackLine::Place closed, open;
    } cases[] = {
        {"past a point", {1, 0, 2.25f, 0}, {2, 0.25f, 1}, {2, 0.25f, 1}},
        {"before a point", {-1, 0, 1.75f, 0}, {2, -0.25f, -1}, {2, -0.25f, -1}},
        {"before the first", {0, 0, -1, 0}, {0, -1, 1}, {0, -1, 1}},
        {"beside the last", {1, 0, 4, 0}, {4, 0, -1}, {4, 1, 1}},
    };
    for (const auto& [name, pos, closed, open] : cases) {
        SCOPED_TRACE(name);
        const TrackLine::Place place = line.Locate(pos), openPlace = line.LocateOpen(pos);
        EXPECT_EQ(openPlace.index, open.index);
        EXPECT_FLOAT_EQ(openPlace.t, open.t);
        EXPECT_FLOAT_EQ(openPlace.offset, open.offset);
        EXPECT_EQ(place.index, closed.index);
        EXPECT_FLOAT_EQ(place.t, closed.t);
        EXPECT_FLOAT_EQ(place.offset, closed.offset);
    }
}

TEST(TrackLine, GivesThePointsInBetween) {
    const TrackLine line = straightLine(4);
    const struct {
        f32 t;
        v4f point;
    } cases[] = {{2.25f, {0, 0, 2.25f, 22.5f}},
                 {3.5f, {0, 0, 1.5f, 15}},
                 {4, {0, 0, 0, 0}},
                 {-0.5f, {0, 0, 1.5f, 15}}};
    for (const auto& [t, point] : cases)
        EXPECT_EQ(line.Interpolate(t), point) << t;
    EXPECT_EQ(line.GetDelta(3, 1), (v4f{0, 0, -3, -30}));
}

TEST(TrackLine, KeepsNeighboursInsideAnOpenLine) {
    const struct {
        int count, index;
        int previous, moved, next;
    } cases[] = {
        {10, 4, 3, 4, 5}, {10, 0, 0, 1, 2},  {10, 9, 7, 8, 9}, {10, 50, 7, 8, 9},
        {3, 2, 0, 1, 2},  {10, -1, 7, 8, 9}, {2, 0, 0, 1, 1},  {1, 0, 0, 0, 0},
    };
    for (const auto& [count, start, previous, moved, next] : cases) {
        int index = start, before = -1, behind = -1;
        EXPECT_EQ(straightLine(count).ClampNeighbours(before, index, behind), moved - start);
        EXPECT_EQ((v4f{f32(before), f32(index), f32(behind), 0}),
                  (v4f{f32(previous), f32(moved), f32(next), 0}))
            << start << " of " << count;
    }
}

TEST(TrackLine, KeepsAWindowInsideAnOpenLine) {
    const struct {
        int count, a, step;
        int movedA, b;
    } cases[] = {
        {10, 3, 5, 3, 8},   {10, 7, 5, 4, 9},  {10, 3, -5, 9, 0}, {10, 7, -5, 7, 2}, {10, 2, 20, 0, 9},
        {10, 20, -5, 9, 9}, {10, -9, 4, 4, 0}, {1, 0, 6, 0, 0},   {1, 0, -6, 0, 0},
    };
    for (const auto& [count, start, step, movedA, expectedB] : cases) {
        int a = start, b = -1;
        EXPECT_EQ(straightLine(count).ClampWindow(a, b, step), movedA - start);
        EXPECT_EQ(std::pair(a, b), std::pair(movedA, expectedB)) << start << " + " << step << " of " << count;
    }
}

}  // namespace
}  // namespace corvanta
