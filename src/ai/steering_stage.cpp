#include "ai/ai_driver.h"
#include "ai/racing_field.h"
#include "core/maths/trigonometry.h"

namespace corvanta {
namespace {

constexpr f32 shortestLookAhead = 3;  // points

// Interpolates from the middle one of three points: towards the one before it if the fraction is below 0, and
// towards the one after it if not.
MapVector between(MapVector before, MapVector middle, MapVector after, f32 fraction) {
    return middle + ((fraction < 0 ? before : after) - middle) * std::min(std::abs(fraction), 1.0f);
}

// The edges of the road, but never closer to the line than a car's side.
LateralRange edgesToAimWithin(const GuideLine::Point& point) {
    constexpr f32 margin = AIDriverTuning::lateralMargin;
    return {std::min(point.edges.negative, -margin), std::max(point.edges.positive, margin)};
}

// The point beside the line at `share` of the way to the edge, -1 left to 1 right. The fraction moves it
// along the line.
MapVector aimPoint(const GuideLine& line, int index, f32 fraction, f32 share) {
    const auto beside = [=](const GuideLine::Point& point, MapVector direction) {
        const LateralRange edges = edgesToAimWithin(point);
        return point.position + direction.Right() * (share * (share < 0 ? -edges.negative : edges.positive));
    };
    const GuideLine::Point &before = line[line.Advance(index, -1)], &point = line[index];
    return between(beside(before, before.direction), beside(point, point.chord),
                   beside(line[line.Advance(index, 1)], point.direction), fraction);
}

// The controller turns by the bearing of the aim point, and by half the difference between that and the
// heading of the path. A driver who is far wide of his line sees the path turn away from the aim point, and
// would hardly steer back to it, so the difference is reduced.
f32 pathHeadingFor(f32 pathHeading, f32 aimBearing) {
    constexpr f32 fullBearing = 0.13f;  // radians, at which the bearing has its full effect
    const f32 difference = pathHeading - aimBearing, beyond = std::abs(aimBearing) / fullBearing - 1;
    if (beyond <= 0 || difference * aimBearing >= 0 || std::abs(difference) >= pi)
        return pathHeading;
    return aimBearing + difference * std::max(1 - beyond, 0.0f);
}

}  // namespace

void AIDriver::RacingSteeringStage() {
    constexpr f32 longestLookAhead = 8, walkingLookAhead = 5;
    const GuideLine& line = *work.line;
    const f32 lookAhead =
        std::clamp(LateralLerp(NearestPoint().lookAhead, NormaliseBySign(work.edges, place.lateralOffset)),
                   shortestLookAhead, motion.IsSlow() ? walkingLookAhead : longestLookAhead);
    const int whole = platform::truncToInt(lookAhead), aim = line.Advance(place.nearestIndex, whole);
    const f32 fraction = lookAhead - f32(whole) + place.lineFraction;

    const LateralRange edges = edgesToAimWithin(line[aim]);
    f32 lateral =
        work.room.Clamp(motion.IsSlow() ? lane.lateralTarget : work.speedBand.Clamp(lane.lateralTarget));
    if (!decision.IsBandUnlimited())
        lateral =
            std::clamp(lateral, edges.negative + tuning.lateralMargin, edges.positive - tuning.lateralMargin);
    const f32 share = NormaliseBySign(edges, lateral);
    SetSteering(SteerThrough(aimPoint(line, line.Advance(aim, -1), fraction, share),
                             aimPoint(line, aim, fraction, share), longestLookAhead));
}

// In the pits the driver keeps to the line itself, and may turn the wheel as fast as he likes. When he leaves
// his box he follows the end of its line, because aiming at the distant pit line he wouldn't turn sharply
// enough to clear the next box.
void AIDriver::PitSteeringStage() {
    constexpr int pointsToAimAt = 3;
    if (car.PitPhase() == RaceState::InBox)
        return SetSteering(0);  // so that the mechanics can change the wheels
    if (IsPullingOut()) {
        const GuideLine& boxLine = field.Line(car.BoxEntry());
        const TrackLine::Place there = boxLine.curve.LocateOpen(car.Position());
        if (there.index + pointsToAimAt < boxLine.Count())
            return SteerToPitPath(car.BoxEntry(), there.index, there.t);
    }
    SteerToPitPath(place.line, place.nearestIndex, place.lineFraction);
}

void AIDriver::SteerToPitPath(int entry, int index, f32 fraction) {
    constexpr f32 timeAhead = 0.25f;  // s; with a nearer aim he would swerve into the pits at speed, and spin
    const f32 longestLookAhead = entry == RacingLine::pitLine ? 6 : 4;
    const GuideLine& line = field.Line(entry);
    const f32 lookAhead =
        std::max(std::clamp(line[index].lookAhead.centre, shortestLookAhead, longestLookAhead),
                 timeAhead * motion.forwardSpeed);
    const int aim = line.WithNeighbours(index + int(lookAhead));
    const f32 steering = SteerThrough(aimPoint(line, line.WithNeighbours(aim - 1), fraction, 0),
                                      aimPoint(line, aim, fraction, 0), longestLookAhead);
    outputs.steering = std::clamp(steering, -1.0f, 1.0f);
}

// The steering for a path through two points. Points closer than the full distance have less effect.
f32 AIDriver::SteerThrough(MapVector first, MapVector second, f32 fullDistance) const {
    const MapVector from = work.forward.ToFrame(first - motion.position);
    const MapVector to = work.forward.ToFrame(second - motion.position), path = to - from;
    const auto weight = [=](MapVector point) { return std::min(point.Length() / fullDistance, 1.0f); };
    const f32 aimBearing = atan2f(to.x, to.z) * weight(to);
    return field.fuzzyController.Steer(pathHeadingFor(atan2f(path.x, path.z) * weight(from), aimBearing),
                                       aimBearing);
}

void AIDriver::SetSteering(f32 target) {
    constexpr f32 deadBand = 0.0001f, rate = 0.15f;  // in one step
    if (std::abs(target - outputs.steering) > deadBand)
        outputs.steering = MoveTowards(outputs.steering, target, rate);
    outputs.steering = std::clamp(outputs.steering, -1.0f, 1.0f);
}

}  // namespace corvanta
