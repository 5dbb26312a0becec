#include "tests/physics/line_follower.h"

#include <algorithm>
#include <cmath>

namespace corvanta {
namespace {

constexpr f32 lookAhead = 8;        // m
constexpr f32 steeringGain = 2.7f;  // for each radian to the point ahead
constexpr f32 steeringStep = 0.15f;
constexpr f32 braking = 30;   // m/s2, planned with a reserve
constexpr f32 fullPedal = 3;  // m/s that the car lacks, or has too many

// What cars hold in bends.
constexpr struct {
    f32 radius, speed;
} bendSpeeds[] = {{0, 0}, {12, 12}, {25, 19}, {60, 32}, {120, 54}, {250, 93}};

f32 speedInBend(f32 radius) {
    for (size_t i = 1; i < std::size(bendSpeeds); ++i) {
        const auto &tight = bendSpeeds[i - 1], &wide = bendSpeeds[i];
        if (radius < wide.radius)
            return std::lerp(tight.speed, wide.speed, (radius - tight.radius) / (wide.radius - tight.radius));
    }
    return platform::largest;
}

f32 distance(v4f a, v4f b) { return std::hypot(b.x - a.x, b.z - a.z); }

// Of the circle through three points.
f32 radiusThrough(v4f a, v4f b, v4f c) {
    const f32 area = std::abs((b.x - a.x) * (c.z - b.z) - (b.z - a.z) * (c.x - b.x));  // of two triangles
    return area > 0 ? distance(a, b) * distance(b, c) * distance(a, c) / (2 * area) : platform::largest;
}

}  // namespace

LineFollower::LineFollower(std::span<const v4f> points, End end, f32 topSpeed) : isClosed(end == Closed) {
    const size_t edges = isClosed ? points.size() : points.size() - 1;
    f32 way = 0;  // of the next point, from the edge's beginning
    for (size_t i = 0; i < edges; ++i) {
        const v4f from = points[i], to = points[(i + 1) % points.size()];
        const f32 length = distance(from, to);
        for (; way < length; ++way)
            line.push_back({from + (to - from) * (way / length)});
        way -= length;
    }
    PlanSpeeds(topSpeed);
}

void LineFollower::PlanSpeeds(f32 topSpeed) {
    constexpr i64 span = 4;
    const i64 count = i64(line.size());
    for (i64 i = 0; i < count; ++i) {
        const f32 radius =
            radiusThrough(line[Index(i - span)].place, line[i].place, line[Index(i + span)].place);
        line[i].speed = std::min(speedInBend(radius), topSpeed);
    }
    // Backwards, and twice round: a bend behind the beginning counts before the end.
    for (i64 i = 2 * count - 1; i >= 0; --i) {
        const f32 next = line[Index(i % count + 1)].speed;
        f32& speed = line[i % count].speed;
        speed = std::min(speed, std::sqrt(next * next + 2 * braking));
    }
}

size_t LineFollower::Index(i64 place) const {
    const i64 count = i64(line.size());
    return size_t(isClosed ? (place + count) % count : std::clamp<i64>(place, 0, count - 1));
}

v4f LineFollower::PlaceAt(f32 way) const {
    const i64 i = i64(way);
    const v4f from = line[Index(i)].place;
    return from + (line[Index(i + 1)].place - from) * (way - f32(i));
}

v4f LineFollower::DirectionAt(f32 way) const {
    return platform::safeNormalise(PlaceAt(way + 0.5f) - PlaceAt(std::max(way - 0.5f, 0.0f)));
}

void LineFollower::Place(CarDynamics& car, f32 toTheRight) {
    const v4f along = DirectionAt(0);
    car.PlaceAt(PlaceAt(0) + v4f{along.z, 0, -along.x, 0} * toTheRight, std::atan2(along.x, along.z));
    driven = steering = 0;
    aside = toTheRight;
}

void LineFollower::Drive(CarDynamics& car) {
    const v4f position = car.state.position, along = DirectionAt(driven), way = position - PlaceAt(driven);
    driven += way.x * along.x + way.z * along.z;
    aside = way.x * along.z - way.z * along.x;

    const v4f ahead = car.state.ToBody(PlaceAt(driven + lookAhead) - position);
    const f32 wanted = std::clamp(steeringGain * std::atan2(ahead.x, ahead.z), -1.0f, 1.0f);
    steering += std::clamp(wanted - steering, -steeringStep, steeringStep);

    const f32 lacking = line[Index(i64(driven))].speed - car.state.ForwardSpeed();
    const f32 pedal = std::clamp(lacking / fullPedal, -1.0f, 1.0f);
    car.SetControls({.throttle = u8(127 * std::max(pedal, 0.0f)),
                     .brake = u8(127 * std::max(-pedal, 0.0f)),
                     .steering = i16(15000 * steering),
                     .buttons = CarControlBlock::ByAI});
}

}  // namespace corvanta
