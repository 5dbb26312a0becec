// Rules beside the driver's plans, for the cases in which these alone let cars run into each other. A guard
// only ever lowers a speed, widens a gap or stops a move to the side.

#include "ai/ai_driver.h"
#include "ai/racing_field.h"

namespace corvanta {
namespace {

constexpr f32 carLength = AIDriverTuning::carLength;

// Metres of road between two stretches across it; below 0 when they overlap.
f32 roomBetween(LateralRange a, LateralRange b) {
    return std::max(a.negative - b.positive, b.negative - a.positive);
}

int pointsAhead(const AIDriver& driver, f32 seconds) {
    constexpr f32 farthest = 200;
    return platform::truncToInt(std::clamp(seconds * driver.motion.lineSpeed, 0.0f, farthest));
}

// What a car's middle may use of the road, some points ahead of a driver.
LateralRange roadAhead(const AIDriver& driver, int points) {
    constexpr f32 margin = AIDriverTuning::lateralMargin;
    const GuideLine& line = *driver.work.line;
    const LateralRange edges = line[line.Advance(driver.place.nearestIndex, points)].edges;
    return {edges.negative + margin, edges.positive - margin};
}

bool shareALane(const AIDriver& a, const AIDriver& b) {
    constexpr f32 margin = 0.3f;
    return roomBetween(a.work.extent, b.work.extent) <= margin;
}

constexpr f32 foresightForRoom = 2;  // s

// In which he comes so far, if he brakes for the next section as late as he can.
f32 timeToDrive(const AIDriver& driver, f32 way, f32 nextSpeed) {
    constexpr f32 deceleration = 30, slowest = 1;  // m/s2, m/s
    const f32 speed = std::max(driver.motion.forwardSpeed, slowest), next = std::max(nextSpeed, slowest);
    const f32 toNext =
        f32(std::max(driver.work.line->Distance(driver.place.nearestIndex, driver.work.exitIndex), 0));
    if (way < toNext || next > speed)
        return way / speed;
    const f32 braking = (speed * speed - next * next) / (2 * deceleration);
    const f32 toBend = braking > toNext ? 2 * toNext / (speed + next)
                                        : (toNext - braking) / speed + (speed - next) / deceleration;
    return toBend + (way - toNext) / next;
}

// Whether the road soon has no room for him on his side of the other car, which may be moving across, and he
// won't be past it by then. A player may not make any for him.
bool closesOnHim(const AIDriver& driver, const AIDriver& other) {
    constexpr f32 slowest = 10;          // m/s
    constexpr f32 leastDrift = 0.03f;    // m to the side for each metre; less is no move across the road
    constexpr f32 passingWidth = 2.3f;   // m between the middles
    constexpr f32 besideTheLine = 0.8f;  // of the line's speed
    constexpr int step = 4;              // points
    const bool isOnTheRight = driver.place.lateralOffset > other.place.lateralOffset;
    const f32 sideways = other.work.lineVelocity.x / std::max(other.work.lineVelocity.z, slowest);
    const f32 drift = std::abs(sideways) > leastDrift ? sideways : 0;
    const int end = pointsAhead(other, other.car.IsAutoDriven() ? 1 : foresightForRoom);
    for (int points = 0; points <= end; points += step) {
        const f32 lateral = other.place.lateralOffset + drift * f32(points);
        const LateralRange road = roadAhead(other, points);
        const bool isNarrow =
            (isOnTheRight ? road.positive - lateral : lateral - road.negative) < passingWidth;
        if (isNarrow)
            return timeToDrive(driver, driver.WayTo(other) + carLength + f32(points),
                               besideTheLine * driver.plan.nextCentreSpeed) >
                   timeToDrive(other, f32(points), other.plan.nextCentreSpeed);
    }
    return false;
}

f32 speedToSlowWithin(f32 way, f32 finalSpeed, f32 deceleration) {
    return std::sqrt(std::max(finalSpeed * finalSpeed + 2 * deceleration * way, 0.0f));
}

f32 wayToSpare(const AIDriver& driver, f32 way) {
    constexpr f32 gapAtRest = 3.5f, gapTime = 0.08f;  // m, s
    return way - carLength - gapAtRest - gapTime * driver.motion.forwardSpeed;
}

// He closes up while both drive on. Near the car ahead he brakes when it does, and as hard: so a queue slows
// down together and doesn't close up until the last ones stand. Far from it he leaves the braking for later.
f32 speedBehind(const AIDriver& driver, const AIDriver& leader, f32 way) {
    constexpr f32 near = 40, far = 70;                     // m to spare
    constexpr f32 gentle = 15, hard = 30;                  // m/s2, for these two
    constexpr f32 reaction = 0.3f, timeToFallBack = 0.5f;  // s
    constexpr f32 forFullBrakes = 18;                      // m/s less
    const f32 spare = wayToSpare(driver, way), ahead = std::max(leader.work.lineVelocity.z, 0.0f);
    const f32 nearness = std::clamp((far - spare) / (far - near), 0.0f, 1.0f);
    const f32 deceleration = std::lerp(hard, gentle, nearness);
    const f32 braking = nearness * std::min(ahead, forFullBrakes) * leader.car.GetControls().Brake();
    const f32 closing =
        spare > 0 ? deceleration * (std::sqrt(reaction * reaction + 2 * spare / deceleration) - reaction)
                  : spare / timeToFallBack;
    return std::max(ahead + closing - braking, 0.0f);
}

// Where he can't get past, and on his way into the pits, he also slows down early, as if the car ahead stayed
// where it is now.
f32 speedFarBehind(const AIDriver& driver, const AIDriver& leader, f32 way) {
    constexpr f32 deceleration = 28;  // m/s2
    const f32 ahead = std::max(leader.work.lineVelocity.z, 0.0f);
    return std::min(speedBehind(driver, leader, way),
                    speedToSlowWithin(wayToSpare(driver, way), ahead, deceleration));
}

// The speed at which he comes to the narrow road after the other car. It falls the more the faster he is,
// since the brakes only follow it.
f32 speedToArriveLater(const AIDriver& driver, const AIDriver& other, f32 way) {
    constexpr f32 gap = 10;  // m
    const f32 speed = other.work.lineVelocity.z + (way - gap) / foresightForRoom;
    return speed - std::max(driver.motion.forwardSpeed - speed, 0.0f);
}

// He stops where there is still room to steer round it, and crawls on once he aims past it.
f32 speedBehindObstacle(const AIDriver& driver, const AIDriver& obstacle) {
    constexpr f32 roomToSteer = 16, nearGap = 0.3f;  // m
    constexpr f32 deceleration = 8, crawl = 6;       // m/s2, m/s
    const f32 speed = speedToSlowWithin(driver.WayTo(obstacle) - carLength - roomToSteer,
                                        std::max(obstacle.work.lineVelocity.z, 0.0f), deceleration);
    const AIWorkArea& work = driver.work;
    const LaneChoice& lane = driver.lane;
    const f32 wayPast = work.roomSoon.Clamp(work.gaps.GapTarget(lane.gapCode, lane.lateralTarget));
    const bool aimsPast =
        lane.gapCode != LateralGapSet::NoGap && std::abs(wayPast - lane.lateralTarget) < nearGap;
    return aimsPast ? std::max(speed, crawl) : speed;
}

}  // namespace

// Whether somebody is beside the other car on the side on which he would pass it, and leaves no lane between
// them.
bool AIDriver::IsThirdBeside(const AIDriver& other) const {
    constexpr f32 laneWidth = 3.1f, lengthMargin = 2;  // m
    const f32 lateral = other.place.lateralOffset, side = place.lateralOffset - lateral;
    for (const int index : traffic.neighbours) {
        const AIDriver& third = field.Drivers()[index];
        const f32 between = third.place.lateralOffset - lateral;
        if (&third != &other && third.IsOnTrack() && between * side > 0 &&
            std::abs(between) > std::abs(side) && std::abs(between) < 2 * laneWidth &&
            std::abs(WayTo(third) - WayTo(other)) < carLength + lengthMargin)
            return true;
    }
    return false;
}

// In lap 1 the whole field comes to the tight bends at once. Who stopped there, to fall in behind a car
// beside him, would stop all that follow: so he does it while both drive on.
f32 AIDriver::SpeedToFallBackAt(const AIDriver& other) const {
    constexpr f32 slower = 4;  // m/s
    if (car.state.laps > 0 || IsComingIn() || !other.car.IsAutoDriven())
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

// After a spin he turns round at a walk. If the road is too narrow for that, he soon counts as stuck.
void AIDriver::TurnRoundSlowly() {
    constexpr f32 alongTheLine = 0.7f;  // cosine of his angle to it
    constexpr f32 walk = 4.5f;          // m/s
    if (work.heading.z < alongTheLine)
        plan.targetSpeed = std::min(plan.targetSpeed, walk);
}

// The pit lane's following speed is made for gentle stops within its speed limit. Before and after that cars
// are at racing speed, and share the road with those on the track.
void AIDriver::KeepDistanceOnPitLine() {
    constexpr f32 laneWidth = 2.4f;
    if (place.line != RacingLine::pitLine)
        return;
    for (const AIDriver* const other : field.Drivers()) {
        f32 way = 0;
        if (other->place.line == place.line && shareALane(*this, *other))
            way = WayTo(*other);
        else if (other->IsOnTrack() && !car.dynamics.pitLimitRule &&
                 std::abs(other->place.lateralOffset - car.tracking.lineOffset) < laneWidth)
            way = f32(field.lines.racing.Distance(car.state.lineIndex, other->place.nearestIndex));
        if (way > 0 && other->car.IsPresent())
            plan.targetSpeed = std::min(plan.targetSpeed, speedFarBehind(*this, *other, way));
    }
}

// Slots bind only the cars that give way, and only once the bodies overlap. So nobody steers towards a car
// that is beside him, or about to be, just because an edge comes nearer. He aims for the room that these will
// leave in a moment, and on a straight also makes some for who is just behind him.
void AIDriver::FindRoom() {
    constexpr f32 clearance = 3.1f, lengthMargin = 2;  // m; the first between the cars' middles
    constexpr f32 foresight = 0.7f;                    // s
    constexpr f32 reach = carLength + lengthMargin;
    constexpr LateralRange everywhere{-platform::largest, platform::largest};
    work.room = work.roomSoon = everywhere;
    const auto keepClearOf = [&](f32 lateral, f32 soonLateral, LateralRange& room) {
        if (lateral > place.lateralOffset)
            room.positive = std::min(room.positive, std::min(lateral, soonLateral) - clearance);
        else
            room.negative = std::max(room.negative, std::max(lateral, soonLateral) + clearance);
    };
    const bool isInBend = outputs.brake > 0 || SectionSpeed() < tuning.flatOutSpeed;
    for (const int index : traffic.neighbours) {
        const AIDriver& other = field.Drivers()[index];
        if (!other.IsOnTrack())
            continue;
        const f32 now = WayTo(other), soon = now + foresight * (other.motion.lineSpeed - motion.lineSpeed);
        const bool isInLine = std::abs(now) > carLength && roomBetween(work.extent, other.work.extent) < 0;
        const bool staysBehind = std::max(now, soon) < -carLength;
        if (std::min(now, soon) > reach || std::max(now, soon) < -reach || isInLine ||
            (staysBehind && isInBend))
            continue;

        const f32 lateral = other.place.lateralOffset;
        if (!staysBehind)
            keepClearOf(lateral, lateral, work.room);
        // Where the line swings over to his edge, the other has to come across.
        for (const f32 seconds : {0.5f, 1.0f, 1.5f})
            keepClearOf(lateral, roadAhead(other, pointsAhead(other, seconds)).Clamp(lateral), work.roomSoon);
    }
    for (const AIDriver* const other : field.Drivers()) {  // who turns into the pits, or comes out
        const CarLogic& seen = other->car;
        const f32 lateral = seen.tracking.lineOffset;
        if (other->place.line == RacingLine::pitLine && !seen.dynamics.pitLimitRule && seen.IsPresent() &&
            std::abs(work.line->Distance(place.nearestIndex, seen.state.lineIndex)) < int(reach))
            for (LateralRange* const room : {&work.room, &work.roomSoon})
                keepClearOf(lateral, lateral, *room);
    }

    LateralRange band = work.band;
    if (IsWalking()) {               // the steering keeps him inside an edge that draws away from him
        constexpr int foreseen = 8;  // points
        const LateralRange ahead = roadAhead(*this, foreseen);
        band = {std::min(band.negative, ahead.negative), std::max(band.positive, ahead.positive)};
    }
    const LateralRange road = IsWalking() ? band : RoomInsideEdges();
    for (LateralRange* const room : {&work.room, &work.roomSoon}) {
        if (room->negative > room->positive)
            room->negative = room->positive = (room->negative + room->positive) / 2;
        if (decision.IsBandUnlimited())
            continue;
        *room = {band.Clamp(room->negative), band.Clamp(room->positive)};
        *room = {room->Clamp(road.negative), room->Clamp(road.positive)};
    }
}

// He steers only as far as he is off his aim, so in a bend he runs wide of it. On the outside he aims that
// much farther from the edge. At speed the edge on the inside mostly seems to come nearer because the line
// swings over to it: who made way for that at once would swerve into the car on the line.
LateralRange AIDriver::RoomInsideEdges() const {
    constexpr int bendPoints = 25;                           // before and behind him
    constexpr f32 driftPerRadian = 8, mostDrift = 1.8f;      // m
    constexpr f32 foresight = 0.7f;                          // s, where an edge comes nearer
    constexpr f32 mostSeeming = 0.7f, slow = 20, fast = 50;  // of the line's swing to the inside; m/s
    const GuideLine& line = *work.line;
    const MapVector behind = line[line.Advance(place.nearestIndex, -bendPoints)].direction;
    const MapVector ahead = line[line.Advance(place.nearestIndex, bendPoints)].direction;
    const f32 drift = std::clamp(driftPerRadian * behind.Cross(ahead), -mostDrift, mostDrift);
    LateralRange soon = roadAhead(*this, pointsAhead(*this, foresight));
    const f32 atNegative = work.band.negative - soon.negative;
    const f32 atPositive = work.band.positive - soon.positive;
    const f32 swing = std::clamp(0.0f, std::min(atNegative, atPositive), std::max(atNegative, atPositive));
    const f32 seeming = std::clamp((motion.forwardSpeed - slow) / (fast - slow), 0.0f, mostSeeming);
    if (swing * drift > 0)
        (swing > 0 ? soon.positive : soon.negative) += seeming * swing;
    return {std::min(std::max(work.band.negative, soon.negative) + std::max(drift, 0.0f), 0.0f),
            std::max(std::min(work.band.positive, soon.positive) + std::min(drift, 0.0f), 0.0f)};
}

}  // namespace corvanta
