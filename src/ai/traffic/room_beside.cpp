#include "ai/traffic/room_beside.h"

namespace corvanta {
namespace {

constexpr f32 aMoment = 0.7f;  // s; without this foresight cars touch in one race out of four

}  // namespace

// On a straight the driver also makes some room for a car just behind him.
void RoomBeside::KeepClearOf(const Car& other) {
    constexpr f32 carLength = AIDriverTuning::carLength;
    const f32 distanceNow = other.distance,
              distanceSoon = distanceNow + aMoment * (other.lineSpeed - own.lineSpeed);
    const bool isInLane = std::abs(distanceNow) > carLength && RoomBetween(own.extent, other.extent) < 0;
    const bool staysBehind = std::max(distanceNow, distanceSoon) < -carLength;
    if (std::min(distanceNow, distanceSoon) > reach || std::max(distanceNow, distanceSoon) < -reach ||
        isInLane || (staysBehind && isInBend))
        return;

    if (!staysBehind)
        KeepClearOf(other.lateral, other.lateral, now);
    // Where the line swings over to the edge on the other car's side, that car has to move across. Without
    // this foresight cars touch in `AIGuards.KeepCarsApartAndOnTheRoad`.
    for (const f32 seconds : {0.5f, 1.0f, 1.5f}) {
        const LateralRange band = line.BandAhead(other.point, PointsWithin(seconds, other.lineSpeed));
        KeepClearOf(other.lateral, band.Clamp(other.lateral), soon);
    }
}

void RoomBeside::KeepClearOf(f32 lateral) {
    for (LateralRange* const room : {&now, &soon})
        KeepClearOf(lateral, lateral, *room);
}

void RoomBeside::KeepClearOf(f32 lateral, f32 soonLateral, LateralRange& room) const {
    if (lateral > own.lateral)
        room.positive = std::min(room.positive, std::min(lateral, soonLateral) - clearance);
    else
        room.negative = std::max(room.negative, std::max(lateral, soonLateral) + clearance);
}

// Between two cars that leave the driver no room he keeps to the middle.
LateralRange RoomBeside::MiddleIfEmpty(LateralRange room) {
    if (room.negative > room.positive)
        room.negative = room.positive = (room.negative + room.positive) / 2;
    return room;
}

void RoomBeside::KeepInsideEdges(LateralRange band, const Kinematics& motion) {
    if (motion.IsSlow()) {           // a slow car can steer at once into road that opens up
        constexpr int foreseen = 8;  // points
        const LateralRange ahead = line.BandAhead(own.point, foreseen);
        band = {std::min(band.negative, ahead.negative), std::max(band.positive, ahead.positive)};
    }
    const LateralRange road = motion.IsSlow() ? band : RoomInsideEdges(band, motion);
    for (LateralRange* const room : {&now, &soon}) {
        *room = MiddleIfEmpty(*room);
        *room = {band.Clamp(room->negative), band.Clamp(room->positive)};
        *room = {room->Clamp(road.negative), room->Clamp(road.positive)};
    }
}

// The driver steers only in proportion to how far he is from the target offset, so in a bend he runs wide of
// it. On the outside he therefore stays farther from the edge. The inside edge comes closer mostly because
// the line swings over to it. At speed he ignores most of that: if he made room for all of it at once, he
// would swerve into a car on the line. Without these two rules cars collide in
// `Racing.ADriverWhoLeavesThePitsKeepsToHisSideOfTheFirstBend`.
LateralRange RoomBeside::RoomInsideEdges(LateralRange band, const Kinematics& motion) const {
    constexpr int bendPoints = 25;                           // behind the driver and ahead of him
    constexpr f32 driftPerRadian = 8, mostDrift = 1.8f;      // m
    constexpr f32 mostIgnored = 0.7f, slow = 20, fast = 50;  // a share of the line's swing to the inside; m/s
    const MapVector behind = line[line.Advance(own.point, -bendPoints)].direction;
    const MapVector ahead = line[line.Advance(own.point, bendPoints)].direction;
    const f32 drift = std::clamp(driftPerRadian * behind.Cross(ahead), -mostDrift, mostDrift);
    LateralRange soonOnRoad = line.BandAhead(own.point, PointsWithin(aMoment, motion.lineSpeed));
    const f32 atNegative = band.negative - soonOnRoad.negative;
    const f32 atPositive = band.positive - soonOnRoad.positive;
    const f32 swing = std::clamp(0.0f, std::min(atNegative, atPositive), std::max(atNegative, atPositive));
    const f32 ignored = std::clamp((motion.forwardSpeed - slow) / (fast - slow), 0.0f, mostIgnored);
    if (swing * drift > 0)
        (swing > 0 ? soonOnRoad.positive : soonOnRoad.negative) += ignored * swing;
    return {std::min(std::max(band.negative, soonOnRoad.negative) + std::max(drift, 0.0f), 0.0f),
            std::max(std::min(band.positive, soonOnRoad.positive) + std::min(drift, 0.0f), 0.0f)};
}

}  // namespace corvanta
