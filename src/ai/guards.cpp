// Rules that apply after the driver has planned his speed, where the plan alone would let him run into a car
// ahead. They only ever lower his speed.

#include "ai/ai_driver.h"
#include "ai/racing_field.h"
#include "ai/traffic/room_beside.h"

namespace corvanta {
namespace {

constexpr f32 carLength = AIDriverTuning::carLength;

bool shareALane(const AIDriver& a, const AIDriver& b) {
    constexpr f32 margin = 0.3f;
    return RoomBetween(a.work.extent, b.work.extent) <= margin;
}

// For a driver beside another car where the road gets narrower. He looks ahead, because a pass that begins on
// a straight can end in the bend, where a slow player turns in on him.
// `AIGuards.NobodyPassesWhereTheRoadClosesOnHim` fails without the foresight.
constexpr struct {
    f32 passingWidth = 2.3f;         // m, between the middles of the two cars
    f32 foresight = 2;               // s, beside a player, who may leave no room
    f32 foresightOfRivals = 1;       // s, beside another computer driver
    f32 leastDrift = 0.03f;          // m to the side for each metre ahead; below it a car isn't moving across
    f32 slowestDrifting = 10;        // m/s; a slower car's drift counts less
    f32 besideTheLine = 0.8f;        // of the speed on the line
    f32 deceleration = 30;           // m/s2, for both drivers
    f32 distanceToArriveLater = 10;  // m behind the other car at the narrow part
} narrowing;

// The time in seconds that the driver needs for a distance, if he brakes as late as he can for the next
// section and then keeps to that section's speed.
f32 timeToDrive(const AIDriver& driver, f32 distance, f32 nextSpeed, f32 deceleration) {
    constexpr f32 slowest = 1;  // m/s
    const f32 speed = std::max(driver.motion.forwardSpeed, slowest);
    const f32 next = std::clamp(nextSpeed, slowest, speed), toNext = driver.DistanceToNextSection();
    const f32 braking = std::min((speed * speed - next * next) / (2 * deceleration), toNext);
    const f32 flatOut = std::min(toNext - braking, distance), braked = std::min(toNext, distance) - flatOut;
    const f32 share = braked / std::max(braking, slowest);
    const f32 then = std::sqrt(std::lerp(speed * speed, next * next, share));
    return flatOut / speed + 2 * braked / (speed + then) + std::max(distance - toNext, 0.0f) / next;
}

// Whether the road will soon be too narrow for the driver beside the other car, and he can't be past it by
// then. The other car may be moving across.
bool roadClosesOn(const AIDriver& driver, const AIDriver& other) {
    constexpr int step = 4;  // points
    const bool isOnTheRight = driver.place.lateralOffset > other.place.lateralOffset;
    const f32 sideways =
        other.work.lineVelocity.x / std::max(other.work.lineVelocity.z, narrowing.slowestDrifting);
    const f32 drift = std::abs(sideways) > narrowing.leastDrift ? sideways : 0;
    const int end = PointsWithin(other.car.IsAutoDriven() ? narrowing.foresightOfRivals : narrowing.foresight,
                                 other.motion.lineSpeed);
    for (int points = 0; points <= end; points += step) {
        const f32 lateral = other.place.lateralOffset + drift * f32(points);
        const LateralRange road = other.work.line->BandAhead(other.place.nearestIndex, points);
        const bool isNarrow =
            (isOnTheRight ? road.positive - lateral : lateral - road.negative) < narrowing.passingWidth;
        if (isNarrow && !other.car.IsAutoDriven())
            return !driver.Outbrakes(other, f32(points));
        if (isNarrow)
            return timeToDrive(driver, driver.DistanceTo(other) + carLength + f32(points),
                               narrowing.besideTheLine * driver.plan.nextCentreSpeed,
                               narrowing.deceleration) >
                   timeToDrive(other, f32(points), other.plan.nextCentreSpeed, narrowing.deceleration);
    }
    return false;
}

f32 speedToSlowWithin(f32 distance, f32 finalSpeed, f32 deceleration) {
    return std::sqrt(std::max(finalSpeed * finalSpeed + 2 * deceleration * distance, 0.0f));
}

// For a driver behind a car in his lane. Without the headway that grows with speed, or if nobody braked
// together with the car ahead, cars would run into each other in lap 1. Far away from the car ahead, braking
// with it would only make brake lights flicker.
constexpr struct {
    f32 distanceAtRest = 3.5f;   // m
    f32 headwayTime = 0.08f;     // s, so that the distance grows with speed
    f32 near = 40, far = 70;     // m to spare; between them he brakes with the car ahead less and less
    f32 gentle = 15, hard = 30;  // m/s2, the deceleration that he plans up to `near` and beyond `far`
    f32 reaction = 0.3f;         // s
    f32 timeToFallBack = 0.5f;   // s, to get back to his distance when he is too close
    f32 forFullBrakes = 18;      // m/s that he slows down below the other car's speed while it brakes fully
    f32 early = 28;              // m/s2, for early braking where he can't pass
} queueing;

// In lap 1 twenty cars arrive at a tight bend in one queue. If each driver braked a little harder than the
// one ahead, the last ones would come to a stop. A longer headway, and more time to restore it, dampen that.
// On the grid it would hold up the field, so it grows with the distance from the start.
constexpr struct {
    f32 headwayTime = 0.22f;  // s, on top of the usual headway
    f32 slow = 15;  // m/s; above it the headway grows no further, and the usual time to fall back applies
    f32 growthDistance = 200;  // points
    f32 timeToFallBack = 1;    // s
} queueingInLapOne;

f32 extraHeadwayInLapOne(const AIDriver& driver) {
    if (!driver.IsInLapOne())
        return 0;
    const f32 share = std::clamp(driver.PointsRaced() / queueingInLapOne.growthDistance, 0.0f, 1.0f);
    return share * queueingInLapOne.headwayTime * std::min(driver.motion.forwardSpeed, queueingInLapOne.slow);
}

f32 distanceToSpare(const AIDriver& driver, f32 distance) {
    const f32 headway = queueing.distanceAtRest + queueing.headwayTime * driver.motion.forwardSpeed;
    return distance - carLength - headway - extraHeadwayInLapOne(driver);
}

// The driver closes up until only his headway is left. Near the car ahead he brakes when it brakes, and as
// hard, so that a queue slows down as one. Far from it he brakes later.
f32 speedBehind(const AIDriver& driver, const AIDriver& leader, f32 distance) {
    constexpr f32 near = queueing.near, far = queueing.far, reaction = queueing.reaction;
    const f32 spare = distanceToSpare(driver, distance), ahead = std::max(leader.work.lineVelocity.z, 0.0f);
    const f32 nearness = std::clamp((far - spare) / (far - near), 0.0f, 1.0f);
    const f32 deceleration = std::lerp(queueing.hard, queueing.gentle, nearness);
    const f32 braking = nearness * std::min(ahead, queueing.forFullBrakes) * leader.car.GetControls().Brake();
    const bool creepsInLapOne = driver.IsInLapOne() && driver.motion.forwardSpeed < queueingInLapOne.slow;
    const f32 timeToFallBack = creepsInLapOne ? queueingInLapOne.timeToFallBack : queueing.timeToFallBack;
    const f32 closing =
        spare > 0 ? deceleration * (std::sqrt(reaction * reaction + 2 * spare / deceleration) - reaction)
                  : spare / timeToFallBack;
    return std::max(ahead + closing - braking, 0.0f);
}

// A driver who can't pass, or is on his way into the pits, also slows down early, as if the car ahead stayed
// where it is now.
f32 speedFarBehind(const AIDriver& driver, const AIDriver& leader, f32 distance) {
    const f32 ahead = std::max(leader.work.lineVelocity.z, 0.0f);
    return std::min(speedBehind(driver, leader, distance),
                    speedToSlowWithin(distanceToSpare(driver, distance), ahead, queueing.early));
}

// The speed at which the driver reaches the narrow part of the road after the other car. While he is faster
// than that, the result is lower still, because the brakes take time to act.
f32 speedToArriveLater(const AIDriver& driver, const AIDriver& other, f32 distance) {
    const f32 speed =
        other.work.lineVelocity.z + (distance - narrowing.distanceToArriveLater) / narrowing.foresight;
    return speed - std::max(driver.motion.forwardSpeed - speed, 0.0f);
}

// A car that comes backwards at the driver would hit him if he waited. So he keeps enough speed to steer well
// and to be out of its way when they meet, and brakes only if it is too late for that.
f32 speedPastReversingCar(const AIDriver& driver, const AIDriver& other, f32 passingOffset) {
    constexpr f32 timeToTurnIn = 0.5f, sideways = 2.5f;  // s, m/s
    constexpr f32 slowest = 15, tooLate = 0.8f;          // m/s; as a share of the other car's speed
    const LateralRange own = driver.work.extent, his = other.work.extent;
    const f32 missing =
        passingOffset > other.place.lateralOffset ? his.positive - own.negative : own.positive - his.negative;
    const f32 comesAt = -other.work.lineVelocity.z;
    const f32 closing =
        (driver.DistanceTo(other) - carLength) / (timeToTurnIn + std::max(missing, 0.0f) / sideways);
    return missing > 0 && closing < tooLate * comesAt ? 0 : std::max(closing - comesAt, slowest);
}

// The driver stops where there is still room to steer round the obstacle, and crawls on as soon as he aims
// past it. `Racing.ACarInTheWayHoldsNobodyUp` fails with a third of that room, and without the crawl. While a
// car beside him blocks the gap he waits, because closer up he could no longer steer round. Behind a player
// who stays on the grid he also waits until the cars beside that player have left, and then sees which side
// is free.
f32 speedBehindObstacle(const AIDriver& driver, const AIDriver& obstacle) {
    constexpr f32 roomToSteer = 16, nearOffset = 0.3f;  // m
    constexpr f32 deceleration = 8, crawl = 6;          // m/s2, m/s
    constexpr f32 gridClears = 2.5f;                    // s, after which the cars beside the player have left
    const AIWorkArea& work = driver.work;
    const LaneChoice& lane = driver.lane;
    const f32 distance = driver.DistanceTo(obstacle) - carLength;
    const f32 passingOffset =
        work.roomWithoutCars.Clamp(work.gaps.GapTarget(lane.gapCode, lane.lateralTarget));
    if (obstacle.MovesBackwards() && lane.gapCode != LateralGapSet::NoGap)
        return speedPastReversingCar(driver, obstacle, passingOffset);
    const f32 speed =
        speedToSlowWithin(distance - roomToSteer, std::max(obstacle.work.lineVelocity.z, 0.0f), deceleration);
    const bool aimsPast =
        lane.gapCode != LateralGapSet::NoGap && std::abs(passingOffset - lane.lateralTarget) < nearOffset;
    const bool waitsOnGrid = driver.grid.startPhase && !obstacle.car.IsAutoDriven() &&
                             GameClock::Time() < obstacle.car.conduct.slowSince + gridClears;
    return distance < 0 || (aimsPast && !waitsOnGrid) ? std::max(speed, crawl) : speed;
}

}  // namespace

// Whether the driver, braking late, gets past the player before that player has covered `distance`.
bool AIDriver::Outbrakes(const AIDriver& player, f32 distance) const {
    return timeToDrive(*this, DistanceTo(player) + distance, plan.nextSectionSpeed,
                       tuning.latestBraking * -tuning.braking) <
           timeToDrive(player, distance, player.NextBendSpeed(), player.Braking());
}

// Whether a third car is beside the other one, on the side where the driver would pass, and leaves no lane
// between them. Past an obstacle he may follow a third car that is in his own lane.
bool AIDriver::IsThirdBeside(const AIDriver& other) const {
    const f32 lateral = other.place.lateralOffset, side = place.lateralOffset - lateral;
    for (const int index : traffic.neighbours) {
        const AIDriver& third = field.Drivers()[index];
        const f32 between = third.place.lateralOffset - lateral;
        const bool leadsPast = other.IsObstacle() && shareALane(*this, third);
        if (!leadsPast && &third != &other && third.IsOnTrack() && between * side > 0 &&
            std::abs(between) > std::abs(side) && std::abs(between) < 2 * RoomBeside::clearance &&
            std::abs(DistanceTo(third) - DistanceTo(other)) < RoomBeside::reach)
            return true;
    }
    return false;
}

// In lap 1 the whole field arrives at a tight bend at once. If a driver stopped to fall in behind a car
// beside him, everybody behind him would have to stop too, so he does it while both keep moving.
f32 AIDriver::SpeedToFallBackAt(const AIDriver& other) const {
    constexpr f32 slower = 4;  // m/s
    if (!IsInLapOne() || IsComingIn() || !other.car.IsAutoDriven())
        return 0;
    return std::max(other.work.lineVelocity.z - slower, 0.0f);
}

// The limit that the cars ahead set comes late and is harsh. With it alone a driver would switch between full
// throttle and full brakes, and stop too close to a standing car to get round it.
void AIDriver::KeepDistance() {
    constexpr f32 queueMemory = 1.5f;    // s
    constexpr f32 aheadOfPlayer = 3.5f;  // m; the player may not see a car beside him, and turn in
    constexpr f32 clearSoon = 0.6f;      // s; if he is past the car by then, braking would be more dangerous
    f32 limit = Skill().topSpeed;
    for (const int index : traffic.inStoppingRange | traffic.nearAhead | traffic.followList) {
        const AIDriver& other = field.Drivers()[index];
        const f32 distance = DistanceTo(other);
        const bool isPlayer = !other.car.IsAutoDriven();
        const bool isGettingPast =
            distance < carLength &&
            distance + carLength < clearSoon * (work.lineVelocity.z - other.work.lineVelocity.z);
        if (!other.IsOnTrack() || isGettingPast || distance <= (isPlayer ? -aheadOfPlayer : 0))
            continue;
        const bool isInHisLane = shareALane(*this, other), isThird = !isInHisLane && IsThirdBeside(other);
        if (!isInHisLane && !isThird && !roadClosesOn(*this, other))
            continue;
        if (other.IsObstacle())
            limit = std::min(limit, speedBehindObstacle(*this, other));
        else if (isInHisLane && !IsComingIn())
            limit = std::min(limit, speedBehind(*this, other, distance));
        else if (isInHisLane)
            limit = std::min(limit, speedFarBehind(*this, other, distance));
        else if (isThird || distance < carLength)
            limit =
                std::min(limit, std::max(speedFarBehind(*this, other, distance), SpeedToFallBackAt(other)));
        else
            limit = std::min(
                limit, std::max({speedFarBehind(*this, other, distance),
                                 speedToArriveLater(*this, other, distance), SpeedToFallBackAt(other)}));
    }
    if (std::min(limit, plan.carsAheadLimit) < plan.targetSpeed)
        plan.queueTime = queueMemory;
    plan.targetSpeed = std::min(plan.targetSpeed, limit);
}

// The pit line begins and ends on the road, where a damaged car that turns off is much slower than the
// others.
void AIDriver::KeepDistanceToPitLine() {
    for (const AIDriver* const other : field.Drivers()) {
        if (!other->IsInPitTraffic() ||
            std::abs(place.lateralOffset - other->car.tracking.lineOffset) > PitLane::passingWidth)
            continue;
        const f32 distance = f32(work.line->Distance(place.nearestIndex, other->car.state.lineIndex));
        if (distance > 0)
            plan.targetSpeed = std::min(plan.targetSpeed, speedBehind(*this, *other, distance));
    }
}

// `PitLane::GetFollowingSpeed` is made for gentle stops within the lane's speed limit. Before and after the
// lane, cars are at racing speed and share the road with those on the track.
void AIDriver::KeepDistanceOnPitLine() {
    if (place.line != RacingLine::pitLine)
        return;
    for (const AIDriver* const other : field.Drivers()) {
        f32 distance = 0;
        if (other->place.line == place.line && shareALane(*this, *other))
            distance = DistanceTo(*other);
        else if (other->IsOnTrack() && !car.dynamics.pitLimitRule &&
                 std::abs(other->place.lateralOffset - car.tracking.lineOffset) < PitLane::passingWidth)
            distance = f32(field.lines.racing.Distance(car.state.lineIndex, other->place.nearestIndex));
        if (distance > 0 && other->car.IsPresent())
            plan.targetSpeed = std::min(plan.targetSpeed, speedFarBehind(*this, *other, distance));
    }
}

}  // namespace corvanta
