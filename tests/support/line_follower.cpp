#include "tests/support/line_follower.h"

#include <algorithm>
#include <cmath>

namespace corvanta {
namespace {

constexpr i32 usualLookAhead = 8;  // points
constexpr f32 steeringGain = 3;    // for each radian to the point ahead
constexpr f32 steeringStep = 0.15f;
constexpr f32 fullThrottle = 3, fullBrake = 18;  // m/s by which the car is too slow, or too fast
constexpr f32 flatOut = 90;                      // m/s; for this speed the throttle is always open

}  // namespace

LineFollower::LineFollower(const TrackLine& drivenLine, End end, std::span<const BendRecord> lineSections,
                           std::span<const LookAhead> counts)
    : line(drivenLine), isClosed(end == Closed), sections(lineSections), lookAhead(counts) {}

v4f LineFollower::PointAt(f32 place) const {
    if (isClosed)
        return line.Interpolate(place);
    const int from = std::clamp(int(place), 0, line.pointCount - 2);
    return line.points[from] + line.GetDelta(from, 1) * (place - f32(from));
}

void LineFollower::Place(CarDynamics& car, int point, f32 toTheRight) {
    const v4f from = PointAt(f32(point)), along = platform::safeNormalise(PointAt(f32(point) + 1) - from);
    car.PlaceAt(from + v4f{along.z, 0, -along.x, 0} * toTheRight, std::atan2(along.x, along.z));
    nearest = point;
    section = 0;
    isBraking = false;
    steering = 0;
    Locate(car.state.position);
}

void LineFollower::Locate(v4f position) {
    nearest = line.WalkToNearestPoint(position, nearest);
    const TrackLine::Place place =
        isClosed ? line.LocateAt(nearest, position) : line.LocateOpenAt(nearest, position);
    aside = place.offset;
    const bool isAtEnd = !isClosed && nearest == line.pointCount - 1;
    way = f32(isAtEnd ? nearest - 1 : nearest) + place.t;

    for (size_t looked = 0; looked < sections.size() && !IsIn(sections[section].own); ++looked) {
        if (!isClosed && section + 1 == sections.size())
            break;
        section = (section + 1) % sections.size();
        isBraking = false;
    }
}

bool LineFollower::IsIn(const BendLineBlock& block) const {
    return line.Wrap(nearest - block.start) < line.Wrap(block.end - block.start);
}

f32 LineFollower::TargetSpeed(f32 speed) {
    const BendLineBlock& here = sections[section].own;
    const size_t following =
        isClosed ? (section + 1) % sections.size() : std::min(section + 1, sections.size() - 1);
    const auto speedOf = [&](size_t number) {
        return std::min(sections[number].speeds[3] * style.bendShare, style.topSpeed);
    };
    const f32 now = speedOf(section), next = speedOf(following);
    const f32 left = f32(line.Wrap(here.end - nearest)) - (way - f32(nearest));
    isBraking = isBraking || left < (speed * speed - next * next) / (2 * style.braking);
    if (isBraking)
        return next;
    return next > std::max(now, speed) ? std::lerp(next, now, left / f32(line.Wrap(here.end - here.start)))
                                       : now;
}

void LineFollower::Drive(CarDynamics& car) {
    CarControlBlock block = Controls(car);
    block.buttons = CarControlBlock::ByAI;
    car.SetControls(block);
}

CarControlBlock LineFollower::Controls(const CarDynamics& car) {
    Locate(car.state.position);
    const i32 points = lookAhead.empty() ? usualLookAhead : lookAhead[nearest].centre;
    const v4f ahead = car.state.ToBody(PointAt(way + f32(points)) - car.state.position);
    const f32 wanted = std::clamp(steeringGain * std::atan2(ahead.x, ahead.z), -1.0f, 1.0f);
    steering += std::clamp(wanted - steering, -steeringStep, steeringStep);

    const f32 speed = car.state.ForwardSpeed(), target = TargetSpeed(speed), lacking = target - speed;
    const f32 throttle =
        target >= flatOut ? f32(lacking > 0) : std::clamp(lacking / fullThrottle, 0.0f, 1.0f);
    return {.throttle = u8(127 * throttle),
            .brake = u8(127 * std::clamp(-lacking / fullBrake, 0.0f, style.mostBrake)),
            .steering = i16(15000 * steering)};
}

}  // namespace corvanta
