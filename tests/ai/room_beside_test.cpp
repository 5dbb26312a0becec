#include "ai/traffic/room_beside.h"

#include <gtest/gtest.h>

#include <optional>

namespace corvanta {
namespace {

constexpr int here = 100;                     // the driver's point
constexpr f32 unbounded = platform::largest;  // no car bounds the room
constexpr LateralRange wide{-6, 6};           // edges, which leave the middle of the car 5.1 m on either side
constexpr f32 tolerance = 0.001f;

// A line with a point each metre, straight or bent to the right, whose edges change a little ahead of the
// driver.
class Road {
public:
    Road(LateralRange edgesAhead, f32 radiansPerMetre) : curve("line", Points(radiansPerMetre)) {
        LineEntry entry;
        entry.line = &curve;
        entry.records.resize(count);
        for (int i = 0; i < count; i++) {
            const LateralRange edges = i < here + 5 ? wide : edgesAhead;
            entry.pointTable.push_back({.positive = edges.positive, .negative = edges.negative});
        }
        line.emplace(entry);
    }

    const GuideLine& Line() const { return *line; }

private:
    static constexpr int count = 300;

    static std::vector<v4f> Points(f32 radiansPerMetre) {
        std::vector<v4f> points(count);
        for (int i = 1; i < count; i++) {
            const f32 angle = radiansPerMetre * f32(i);
            points[i] = points[i - 1] + v4f{std::sin(angle), 0, std::cos(angle), 0};
        }
        return points;
    }

    const TrackLine curve;
    std::optional<GuideLine> line;
};

RoomBeside::Car carAt(f32 distance, f32 lateral, f32 speed) {
    constexpr f32 halfWidth = AIDriverTuning::halfWidth;
    return {.point = here + int(distance),
            .distance = distance,
            .lineSpeed = speed,
            .lateral = lateral,
            .extent = {lateral - halfWidth, lateral + halfWidth}};
}

TEST(RoomBeside, EndsAtACarThatIsOrWillSoonBeBesideHim) {
    constexpr f32 speed = 60, besideIt = 0.9f;
    const struct {
        const char* name;
        f32 distance, lateral, speed;
        bool isInBend;
        f32 now, soon;  // its right end
    } cases[] = {
        {"beside him", 0, 4, speed, true, besideIt, besideIt},
        {"ahead, and he draws level", 12, 4, speed - 10, true, besideIt, besideIt},
        {"ahead, and as fast", 12, 4, speed, true, unbounded, unbounded},
        {"straight ahead of him", 6, 0.5f, speed, true, unbounded, unbounded},
        {"behind, and it draws level", -12, 4, speed + 15, true, besideIt, besideIt},
        {"just behind on a straight", -6, 4, speed, false, unbounded, besideIt},
        {"just behind in a bend", -6, 4, speed, true, unbounded, unbounded},
        {"where its edge comes nearer", 0, 5.5f, speed, true, 2.4f, 2},
    };
    const Road road({-6, 6}, 0);
    for (const auto& row : cases) {
        RoomBeside room(road.Line(), carAt(0, 0, speed), row.isInBend);
        room.KeepClearOf(carAt(row.distance, row.lateral, row.speed));
        EXPECT_NEAR(room.Now().positive, row.now, tolerance) << row.name;
        EXPECT_NEAR(room.Soon().positive, row.soon, tolerance) << row.name;
        EXPECT_EQ(room.Now().negative, -unbounded) << row.name;
    }
}

TEST(RoomBeside, IsTheMiddleBetweenTwoCarsThatLeaveNone) {
    const Road road(wide, 0);
    RoomBeside room(road.Line(), carAt(0, 0, 60), true);
    room.KeepClearOf(carAt(0, -1, 60));
    room.KeepClearOf(2);
    for (const LateralRange range : {room.Now(), room.Soon()}) {
        EXPECT_NEAR(range.negative, 0.5f, tolerance);
        EXPECT_EQ(range.negative, range.positive);
    }
}

TEST(RoomBeside, KeepsHimInsideTheEdgesThatHeWillReach) {
    constexpr f32 straight = 0, rightBend = 0.02f;  // radians per metre
    const struct {
        const char* name;
        LateralRange edgesAhead;
        f32 radiansPerMetre, speed;
        LateralRange room;
    } cases[] = {
        {"an even road", wide, straight, 60, {-5.1f, 5.1f}},
        {"one that closes in", {-6, 3}, straight, 60, {-5.1f, 2.1f}},
        {"one that opens", {-6, 9}, straight, 60, {-5.1f, 5.1f}},
        {"one that opens, at a walk", {-6, 9}, straight, 5, {-5.1f, 8.1f}},
        {"the outside of a bend", wide, rightBend, 60, {-3.3f, 5.1f}},
        {"the line swings to the inside", {-9, 3}, rightBend, 20, {-3.3f, 2.1f}},
        {"the same at speed", {-9, 3}, rightBend, 60, {-3.3f, 4.2f}},
    };
    for (const auto& row : cases) {
        const Road road(row.edgesAhead, row.radiansPerMetre);
        RoomBeside room(road.Line(), carAt(0, 0, row.speed), true);
        Kinematics motion;
        motion.forwardSpeed = motion.lineSpeed = row.speed;
        room.KeepInsideEdges({-5.1f, 5.1f}, motion);
        EXPECT_NEAR(room.Now().negative, row.room.negative, tolerance) << row.name;
        EXPECT_NEAR(room.Now().positive, row.room.positive, tolerance) << row.name;
    }
}

}  // namespace
}  // namespace corvanta
