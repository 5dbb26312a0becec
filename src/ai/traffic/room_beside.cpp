#include "ai/traffic/room_beside.h"

namespace corvanta {
namespace {

constexpr f32 aMoment = 0.7f;  // s; with none there is a hit in one race of four

}  // namespace

// On a straight he also makes some room for who is just behind him.
void RoomBeside::KeepClearOf(const Car& other) {
    constexpr f32 carLength = AIDriverTuning::carLength;
    const f32 wayNow = other.way, waySoon = wayNow + aMoment * (other.lineSpeed - own.lineSpeed);
    const bool isInLine = std::abs(wayNow) > carLength && RoomBetween(own.extent, other.extent) < 0;
    const bool staysBehind = std::max(wayNow, waySoon) < -carLength;
    if (std::min(wayNow, waySoon) > reach || std::max(wayNow, waySoon) < -reach || isInLine ||
        (staysBehind && isInBend))
        return;

    if (!staysBehind)
        KeepClearOf(other.lateral, other.lateral, now);
    // Where the line swings over to his edge, the other has to come across. Unforeseen, that is a touch in
    // `AIGuards.KeepCarsApartAndOnTheRoad`.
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

// Between two who leave him no room he keeps to the middle.
LateralRange RoomBeside::MiddleOfNone(LateralRange room) {
    if (room.negative > room.positive)
        room.negative = room.positive = (room.negative + room.positive) / 2;
    return room;
}

void RoomBeside::KeepInsideEdges(LateralRange band, const Kinematics& motion) {
    if (motion.IsWalking()) {        // the steering keeps him inside an edge that draws away from him
        constexpr int foreseen = 8;  // points
        const LateralRange ahead = line.BandAhead(own.point, foreseen);
        band = {std::min(band.negative, ahead.negative), std::max(band.positive, ahead.positive)};
    }
    const LateralRange road = motion.IsWalking() ? band : RoomInsideEdges(band, motion);
    for (LateralRange* const room : {&now, &soon}) {
        *room = MiddleOfNone(*room);
        *room = {band.Clamp(room->negative), band.Clamp(room->positive)};
        *room = {room->Clamp(road.negative), room->Clamp(road.positive)};
    }
}

// He steers only as far as he is off his aim, so in a bend he runs wide of it. On the outside he aims that
// much farther from the edge. At speed the edge on the inside mostly seems to come nearer because the line
// swings over to it: who made way for that at once would swerve into the car on the line. Without either,
// two hit each other in `Racing.WhoLeavesThePitsKeepsToHisSideOfTheFirstBend`.
LateralRange RoomBeside::RoomInsideEdges(LateralRange band, const Kinematics& motion) const {
    constexpr int bendPoints = 25;                           // before and behind him
    constexpr f32 driftPerRadian = 8, mostDrift = 1.8f;      // m
    constexpr f32 mostSeeming = 0.7f, slow = 20, fast = 50;  // of the line's swing to the inside; m/s
    const MapVector behind = line[line.Advance(own.point, -bendPoints)].direction;
    const MapVector ahead = line[line.Advance(own.point, bendPoints)].direction;
    const f32 drift = std::clamp(driftPerRadian * behind.Cross(ahead), -mostDrift, mostDrift);
    LateralRange soonOnRoad = line.BandAhead(own.point, PointsWithin(aMoment, motion.lineSpeed));
    const f32 atNegative = band.negative - soonOnRoad.negative;
    const f32 atPositive = band.positive - soonOnRoad.positive;
    const f32 swing = std::clamp(0.0f, std::min(atNegative, atPositive), std::max(atNegative, atPositive));
    const f32 seeming = std::clamp((motion.forwardSpeed - slow) / (fast - slow), 0.0f, mostSeeming);
    if (swing * drift > 0)
        (swing > 0 ? soonOnRoad.positive : soonOnRoad.negative) += seeming * swing;
    return {std::min(std::max(band.negative, soonOnRoad.negative) + std::max(drift, 0.0f), 0.0f),
            std::max(std::min(band.positive, soonOnRoad.positive) + std::min(drift, 0.0f), 0.0f)};
}

}  // namespace corvanta
