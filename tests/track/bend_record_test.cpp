#include "track/bend_record.h"

#include <gtest/gtest.h>

#include "tests/track/small_track.h"

namespace corvanta {
namespace {

TEST(BendRecord, MeasuresTheBendOnAllItsLines) {
    const Ring ring(400);  // radius 63.7
    const TrackLine line = ring.line(), outer = ring.line("outer", -5);
    TrackLine inner = ring.line("inner", 5);
    inner.points[150] = line.points[350] + v4f{0, 9, 0, 0};  // on bridges
    inner.points[250] = line.points[50] + v4f{0, 9, 0, 0};
    const BendRecord bend(3, line, inner, outer, 350, 50, true);
    EXPECT_EQ(bend.number, 3);
    const struct {
        const char* name;
        const BendLineBlock& block;
        f32 radius;
    } cases[] = {{"own", bend.own, 63.66f}, {"inner", bend.inner, 58.66f}, {"outer", bend.outer, 68.66f}};
    for (const auto& [name, block, radius] : cases) {
        SCOPED_TRACE(name);
        EXPECT_NEAR(block.radius, radius, 0.05f);
        EXPECT_NEAR(block.headingChange, 90, 0.1f);
        EXPECT_EQ(block.span, 100);
        EXPECT_EQ(std::tuple(block.start, block.middle, block.end), std::tuple(350, 0, 50));
    }
    EXPECT_EQ(bend.own.startPoint, line.points[350]);
    EXPECT_EQ(bend.own.endPoint, line.points[50]);
    EXPECT_NEAR(BendRecord::HeadingChange(line, 150, 250, true), 90, 0.1f)
        << "past the heading of 180 degrees";
    EXPECT_NEAR(BendRecord::HeadingChange(line, 250, 150, true), -90, 0.1f);
}

TEST(BendRecord, TurnsToTheLeftAreNegative) {
    TrackLine line = Ring(400).line();
    const BendRecord right(0, line, line, line, 10, 60, false);
    for (v4f& point : line.points)
        point.x = -point.x;
    const BendRecord left(0, line, line, line, 10, 60, false);
    EXPECT_NEAR(right.own.headingChange, 45, 0.1f);
    EXPECT_FLOAT_EQ(left.own.headingChange, -right.own.headingChange);
    EXPECT_FLOAT_EQ(left.own.radius, -right.own.radius);
    EXPECT_FLOAT_EQ(left.inner.radius, right.inner.radius);
}

TEST(BendRecord, RunsTheShorterWayRoundARingOnly) {
    const TrackLine ring = Ring(100).line(), open = straightLine(100);
    const struct {
        const TrackLine& line;
        int start, end;
        f32 span;
        int middle;
    } cases[] = {{ring, 90, 10, 20, 0},  {ring, 10, 90, -20, 0}, {ring, 0, 50, -50, 75},
                 {open, 10, 90, 80, 50}, {open, 60, 99, 39, 79}, {open, 7, 7, 0, 7}};
    for (const auto& [line, start, end, span, middle] : cases) {
        SCOPED_TRACE(testing::Message() << line.name.text << ' ' << start);
        const BendLineBlock block(line, start, end, &line == &ring);
        EXPECT_EQ(block.span, span);
        EXPECT_EQ(block.middle, middle);
    }
}

TEST(BendRecord, AStraightHasTheLargestRadiusAndNoTurn) {
    const TrackLine line = straightLine(101);
    const BendRecord straight(0, line, line, line, 0, 100, false);
    EXPECT_EQ(straight.own.radius, BendRecord::straight);
    EXPECT_EQ(straight.own.headingChange, 0);  // also where the line ends
}

}  // namespace
}  // namespace corvanta
