// Rules beside the driver's plans, for the cases in which these alone let him run into a car ahead. They only
// ever lower his speed.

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

// Beside another car where the road closes. Who reckoned with his speed on the straight was still beside it
// in the bend, where a slow player turned in on him. `AIGuards.NobodyPassesWhereTheRoadClosesOnHim` needs the
// foresight.
constexpr struct {
    f32 passingWidth = 2.3f;    // m between the middles
    f32 foresight = 2;          // s, since a player may make no room
    f32 foresightOfRivals = 1;  // s
    f32 leastDrift = 0.03f;     // m to the side for each metre; less is no move across the road
    f32 slowestDrifting = 10;   // m/s; below it a drift counts less
    f32 besideTheLine = 0.8f;   // of the line's speed
    f32 deceleration = 30;      // m/s2, as late as he can brake
    f32 gapToArriveLater = 10;  // m
} narrowing;

// In which he comes so far, if he brakes as late as he can for the next section, through which he rolls.
f32 timeToDrive(const AIDriver& driver, f32 way, f32 nextSpeed, f32 deceleration) {
    constexpr f32 slowest = 1;  // m/s
    const f32 speed = std::max(driver.motion.forwardSpeed, slowest);
    const f32 next = std::clamp(nextSpeed, slowest, speed), toNext = driver.WayToNextSection();
    const f32 braking = std::min((speed * speed - next * next) / (2 * deceleration), toNext);
    const f32 flatOut = std::min(toNext - braking, way), braked = std::min(toNext, way) - flatOut;
    const f32 share = braked / std::max(braking, slowest);
    const f32 then = std::sqrt(std::lerp(speed * speed, next * next, share));
    return flatOut / speed + 2 * braked / (speed + then) + std::max(way - toNext, 0.0f) / next;
}

// Whether the road soon has no room for him on his side of the other car, which may be moving across, and he
// won't be past it by then. A player may not make any for him.
bool closesOnHim(const AIDriver& driver, const AIDriver& other) {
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
            return timeToDrive(driver, driver.WayTo(other) + carLength + f32(points),
                               narrowing.besideTheLine * driver.plan.nextCentreSpeed,
                               narrowing.deceleration) >
                   timeToDrive(other, f32(points), other.plan.nextCentreSpeed, narrowing.deceleration);
    }
    return false;
}

f32 speedToSlowWithin(f32 way, f32 finalSpeed, f32 deceleration) {
    return std::sqrt(std::max(finalSpeed * finalSpeed + 2 * deceleration * way, 0.0f));
}

// Behind a car in his lane. Measured in races of twenty cars from the grid: without the gap for speed they
// hit each other about ten times in lap 1, and more than fifteen times if nobody brakes with the car ahead.
// Who did so from far off made his own brake lights flicker.
constexpr struct {
    f32 gapAtRest = 3.5f;        // m
    f32 gapTime = 0.08f;         // s, for more at speed
    f32 near = 40, far = 70;     // m to spare, from which on he brakes less with it, and not at all
    f32 gentle = 15, hard = 30;  // m/s2, that he plans for near and far
    f32 reaction = 0.3f;         // s
    f32 timeToFallBack = 0.5f;   // s, when he is too near
    f32 forFullBrakes = 18;      // m/s less, when it brakes as hard as it can
    f32 early = 28;              // m/s2, where he can't get past
} queueing;

// In lap 1 twenty cars in one queue come to a tight bend. There each would brake a little harder than the one
// ahead, until the last ones stand. With a longer gap, and less haste to get it back, that dies out. On the
// grid it would hold up the field, so it grows from the line on.
constexpr struct {
    f32 gapTime = 0.22f;     // s, more than usual
    f32 slow = 15;           // m/s, above which that gap grows no further, and he is in haste again
    f32 wayToGrow = 200;     // points
    f32 timeToFallBack = 1;  // s
} queueingInLapOne;

f32 moreGapInLapOne(const AIDriver& driver) {
    if (!driver.IsInLapOne())
        return 0;
    const f32 share = std::clamp(driver.PointsRaced() / queueingInLapOne.wayToGrow, 0.0f, 1.0f);
    return share * queueingInLapOne.gapTime * std::min(driver.motion.forwardSpeed, queueingInLapOne.slow);
}

f32 wayToSpare(const AIDriver& driver, f32 way) {
    const f32 gap = queueing.gapAtRest + queueing.gapTime * driver.motion.forwardSpeed;
    return way - carLength - gap - moreGapInLapOne(driver);
}

// He closes up while both drive on. Near the car ahead he brakes when it does, and as hard: so a queue slows
// down together and doesn't close up until the last ones stand. Far from it he leaves the braking for later.
f32 speedBehind(const AIDriver& driver, const AIDriver& leader, f32 way) {
    constexpr f32 near = queueing.near, far = queueing.far, reaction = queueing.reaction;
    const f32 spare = wayToSpare(driver, way), ahead = std::max(leader.work.lineVelocity.z, 0.0f);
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

// Where he can't get past, and on his way into the pits, he also slows down early, as if the car ahead stayed
// where it is now.
f32 speedFarBehind(const AIDriver& driver, const AIDriver& leader, f32 way) {
    const f32 ahead = std::max(leader.work.lineVelocity.z, 0.0f);
    return std::min(speedBehind(driver, leader, way),
                    speedToSlowWithin(wayToSpare(driver, way), ahead, queueing.early));
}

// The speed at which he comes to the narrow road after the other car. It falls the more the faster he is,
// since the brakes only follow it.
f32 speedToArriveLater(const AIDriver& driver, const AIDriver& other, f32 way) {
    const f32 speed = other.work.lineVelocity.z + (way - narrowing.gapToArriveLater) / narrowing.foresight;
    return speed - std::max(driver.motion.forwardSpeed - speed, 0.0f);
}

// Who comes backwards at him reaches him where he waits. So he goes no slower than he can still steer well
// at, and is out of its way when they meet. Only where it's too late for that he brakes.
f32 speedPastWhoComesBack(const AIDriver& driver, const AIDriver& other, f32 wayPast) {
    constexpr f32 timeToTurnIn = 0.5f, sideways = 2.5f;  // s, m/s
    constexpr f32 slowest = 15, tooLate = 0.8f;          // m/s, of the other's speed
    const LateralRange own = driver.work.extent, his = other.work.extent;
    const f32 missing =
        wayPast > other.place.lateralOffset ? his.positive - own.negative : own.positive - his.negative;
    const f32 comesAt = -other.work.lineVelocity.z;
    const f32 closing =
        (driver.WayTo(other) - carLength) / (timeToTurnIn + std::max(missing, 0.0f) / sideways);
    return missing > 0 && closing < tooLate * comesAt ? 0 : std::max(closing - comesAt, slowest);
}

// He stops where there is still room to steer round it, and crawls on once he aims past it. With a third of
// that room, or without the crawl, `Racing.ACarInTheWayHoldsNobodyUp` fails. While a car beside him keeps him
// from his way past he waits: closer up he could no longer steer. So he does behind a player who stays on the
// grid, until those beside that one have left and he sees which side is free.
f32 speedBehindObstacle(const AIDriver& driver, const AIDriver& obstacle) {
    constexpr f32 roomToSteer = 16, nearGap = 0.3f;  // m
    constexpr f32 deceleration = 8, crawl = 6;       // m/s2, m/s
    constexpr f32 gridClears = 2.5f;                 // s
    const AIWorkArea& work = driver.work;
    const LaneChoice& lane = driver.lane;
    const f32 way = driver.WayTo(obstacle) - carLength;
    const f32 wayPast = work.roomWithoutCars.Clamp(work.gaps.GapTarget(lane.gapCode, lane.lateralTarget));
    if (obstacle.ComesBack() && lane.gapCode != LateralGapSet::NoGap)
        return speedPastWhoComesBack(driver, obstacle, wayPast);
    const f32 speed =
        speedToSlowWithin(way - roomToSteer, std::max(obstacle.work.lineVelocity.z, 0.0f), deceleration);
    const bool aimsPast =
        lane.gapCode != LateralGapSet::NoGap && std::abs(wayPast - lane.lateralTarget) < nearGap;
    const bool waitsOnGrid = driver.grid.startPhase && !obstacle.car.IsAutoDriven() &&
                             GameClock::Time() < obstacle.car.conduct.slowSince + gridClears;
    return way < 0 || (aimsPast && !waitsOnGrid) ? std::max(speed, crawl) : speed;
}

}  // namespace

// Whether he gets past a player under braking, before that one comes so far.
bool AIDriver::Outbrakes(const AIDriver& player, f32 way) const {
    return timeToDrive(*this, WayTo(player) + way, plan.nextSectionSpeed,
                       tuning.latestBraking * -tuning.braking) <
           timeToDrive(player, way, player.NextBendSpeed(), player.Braking());
}

// Whether somebody is beside the other car on the side on which he would pass it, and leaves no lane between
// them. Past an obstacle he follows who is in his own lane.
bool AIDriver::IsThirdBeside(const AIDriver& other) const {
    const f32 lateral = other.place.lateralOffset, side = place.lateralOffset - lateral;
    for (const int index : traffic.neighbours) {
        const AIDriver& third = field.Drivers()[index];
        const f32 between = third.place.lateralOffset - lateral;
        const bool leadsPast = other.IsObstacle() && shareALane(*this, third);
        if (!leadsPast && &third != &other && third.IsOnTrack() && between * side > 0 &&
            std::abs(between) > std::abs(side) && std::abs(between) < 2 * RoomBeside::clearance &&
            std::abs(WayTo(third) - WayTo(other)) < RoomBeside::reach)
            return true;
    }
    return false;
}

// In lap 1 the whole field comes to the tight bends at once. Who stopped there, to fall in behind a car
// beside him, would stop all that follow: so he does it while both drive on.
f32 AIDriver::SpeedToFallBackAt(const AIDriver& other) const {
    constexpr f32 slower = 4;  // m/s
    if (!IsInLapOne() || IsComingIn() || !other.car.IsAutoDriven())
        return 0;
    return std::max(other.work.lineVelocity.z - slower, 0.0f);
}

// The limit from the cars ahead comes late and hard: left to it, a driver goes from full throttle to full
// brakes and back, and ends up too near a standing car to get round it.
void AIDriver::KeepDistance() {
    constexpr f32 queueMemory = 1.5f;    // s
    constexpr f32 aheadOfPlayer = 3.5f;  // m; he may not see who is beside him, and turns in
    constexpr f32 clearSoon = 0.6f;      // s, in which it's safer to go on than to brake beside a car
    f32 limit = Skill().topSpeed;
    for (const int index : traffic.inStoppingRange | traffic.nearAhead | traffic.followList) {
        const AIDriver& other = field.Drivers()[index];
        const f32 way = WayTo(other);
        const bool isPlayer = !other.car.IsAutoDriven();
        const bool isGettingPast =
            way < carLength &&
            way + carLength < clearSoon * (work.lineVelocity.z - other.work.lineVelocity.z);
        if (!other.IsOnTrack() || isGettingPast || way <= (isPlayer ? -aheadOfPlayer : 0))
            continue;
        const bool isInHisLane = shareALane(*this, other), isThird = !isInHisLane && IsThirdBeside(other);
        if (!isInHisLane && !isThird && !closesOnHim(*this, other))
            continue;
        if (other.IsObstacle())
            limit = std::min(limit, speedBehindObstacle(*this, other));
        else if (isInHisLane && !IsComingIn())
            limit = std::min(limit, speedBehind(*this, other, way));
        else if (isInHisLane)
            limit = std::min(limit, speedFarBehind(*this, other, way));
        else if (isThird || way < carLength)
            limit = std::min(limit, std::max(speedFarBehind(*this, other, way), SpeedToFallBackAt(other)));
        else
            limit =
                std::min(limit, std::max({speedFarBehind(*this, other, way),
                                          speedToArriveLater(*this, other, way), SpeedToFallBackAt(other)}));
    }
    if (std::min(limit, plan.carsAheadLimit) < plan.targetSpeed)
        plan.queueTime = queueMemory;
    plan.targetSpeed = std::min(plan.targetSpeed, limit);
}

// The pit line begins and ends on the road. A damaged car that turns off is much slower there than the
// others.
void AIDriver::KeepDistanceToPitLine() {
    for (const AIDriver* const other : field.Drivers()) {
        if (!other->IsInPitTraffic() ||
            std::abs(place.lateralOffset - other->car.tracking.lineOffset) > PitLane::passingWidth)
            continue;
        const f32 way = f32(work.line->Distance(place.nearestIndex, other->car.state.lineIndex));
        if (way > 0)
            plan.targetSpeed = std::min(plan.targetSpeed, speedBehind(*this, *other, way));
    }
}

// The pit lane's following speed is made for gentle stops within its speed limit. Before and after that cars
// are at racing speed, and share the road with those on the track.
void AIDriver::KeepDistanceOnPitLine() {
    if (place.line != RacingLine::pitLine)
        return;
    for (const AIDriver* const other : field.Drivers()) {
        f32 way = 0;
        if (other->place.line == place.line && shareALane(*this, *other))
            way = WayTo(*other);
        else if (other->IsOnTrack() && !car.dynamics.pitLimitRule &&
                 std::abs(other->place.lateralOffset - car.tracking.lineOffset) < PitLane::passingWidth)
            way = f32(field.lines.racing.Distance(car.state.lineIndex, other->place.nearestIndex));
        if (way > 0 && other->car.IsPresent())
            plan.targetSpeed = std::min(plan.targetSpeed, speedFarBehind(*this, *other, way));
    }
}

}  // namespace corvanta
