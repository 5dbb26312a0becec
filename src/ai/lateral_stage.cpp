#include "ai/ai_driver.h"
#include "ai/racing_field.h"
#include "ai/traffic/room_beside.h"
#include "world/game_clock.h"
#include "world/seeded_draw.h"

namespace corvanta {
namespace {

// How far the target offset may move in one step, in metres. Full braking leaves little grip for it.
f32 lateralRate(f32 speed) { return std::max(0.09f - 0.0006f * speed, 0.0f); }
f32 quickLateralRate(f32 speed) { return std::max(0.16f - 0.0008f * speed, 0.0f); }
f32 takenByBrakes(f32 brake, f32 speed) {
    // `from` in m/s: a driver who stands behind a car still looks for a gap
    constexpr f32 most = 0.9f, from = 10;
    return most * brake * std::min(std::abs(speed) / from, 1.0f);
}

// Converts an offset for another place on the track, where it is the same share of the room on its side.
f32 carryOver(f32 lateral, LateralRange from, LateralRange to) {
    return lateral * (lateral < 0 ? to.negative / from.negative : to.positive / from.positive);
}

}  // namespace

// The part of the road where the driver needs a gap: at the next obstacle, at the end of the straight on
// which he passes a player, or else where he is. Until he gets there he keeps his offset from the line, even
// where the line crosses the road.
LateralRange AIDriver::BandToPassIn() const {
    const AIDriver* next = nullptr;
    for (const int index : traffic.followList) {
        const AIDriver& other = field.Drivers()[index];
        if (other.IsOnTrack() && other.IsObstacle() && DistanceTo(other) > 0 &&
            (!next || DistanceTo(other) < DistanceTo(*next)))
            next = &other;
    }
    if (next)
        return next->work.band;
    if (!IsGettingPastPlayer())
        return work.band;

    // On a straight there is often room beside the line that is gone at its end. A driver who pulled out into
    // it would have to move back under braking, into the player.
    constexpr int beforeBend = 20;  // points
    const LateralRange band = work.line->BandAhead(work.exitIndex, -beforeBend);
    return {std::min(band.negative, 0.0f), std::max(band.positive, 0.0f)};
}

// The part of the band that the driver leaves to a car ahead. Past an obstacle he wants more room, since he
// has little distance left to steer round it, but a narrow gap will do. A car that comes backwards gets the
// far side as well, because there is no time to cross in front of it.
LateralRange AIDriver::RoomTakenBy(const AIDriver& other, LateralRange band, const LateralGapSet& gaps,
                                   LateralGapSet::Code previous) const {
    constexpr f32 usualMargin = 2.3f, narrowMargin = 1.4f;
    constexpr f32 moreAtObstacle = 1.2f, moreWhenItReverses = 0.5f;
    constexpr f32 foresight = 0.5f;  // s
    const auto leavesAGap = [&](LateralRange taken) {
        LateralGapSet trial = gaps;
        trial.Subtract(taken);
        trial.Evaluate(place.lateralOffset);
        return trial.ChooseGap(previous) != LateralGapSet::NoGap;
    };
    const AIWorkArea& seen = other.work;
    const bool movesBackwards = other.MovesBackwards();
    const f32 drift = movesBackwards ? foresight * seen.lineVelocity.x : 0;
    const LateralRange body{carryOver(seen.extent.negative + drift, seen.band, band),
                            carryOver(seen.extent.positive + drift, seen.band, band)};
    const f32 margin = usualMargin + variability[AIDriverVariability::GapMargin];
    if (!other.IsObstacle())
        return body.WidenedBy(margin);

    const LateralRange wide = body.WidenedBy(margin + (movesBackwards ? moreWhenItReverses : moreAtObstacle));
    const LateralRange taken = leavesAGap(wide) ? wide : body.WidenedBy(narrowMargin);
    const bool isOnTheRight = place.lateralOffset > (body.negative + body.positive) / 2;
    const LateralRange withFarSide = isOnTheRight ? LateralRange{band.negative, taken.positive}
                                                  : LateralRange{taken.negative, band.positive};
    return movesBackwards && leavesAGap(withFarSide) ? withFarSide : taken;
}

// Takes the room that each car needs out of the driver's band, one car after the other, as long as a gap past
// all of them is left.
void AIDriver::GapStage() {
    const LateralGapSet::Code previous = lane.gapCode;
    lane.gapCode = LateralGapSet::NoGap;
    if (traffic.followList.IsEmpty() || !IsOnTrack() || !car.IsAutoDriven())
        return;

    const LateralRange band = BandToPassIn();
    LateralGapSet working;
    working.Init(band);
    working.Evaluate(place.lateralOffset);
    for (const AIDriver* const other : field.InRaceOrder(traffic.followList, *this, RacingField::Downwards)) {
        if (!other->IsOnTrack() || !working.IsUsable())
            continue;
        working.Subtract(RoomTakenBy(*other, band, working, previous));
        if (!working.IsUsable())  // the gap on the left still counts if it was wide before this car
            break;
        working.Evaluate(place.lateralOffset);
        const LateralGapSet::Code code = working.ChooseGap(previous);
        if (code == LateralGapSet::NoGap)
            break;
        work.gaps = working;
        lane.gapCode = code;
    }
}

// Whether a car comes backwards at the driver. He gets out of its way as fast as he can, even under braking.
bool AIDriver::IsEvading() const {
    for (const int index : traffic.followList)
        if (field.Drivers()[index].MovesBackwards())
            return true;
    return false;
}

bool AIDriver::FollowsObstacle() const {
    for (const int index : traffic.followList)
        if (field.Drivers()[index].IsObstacle())
            return true;
    return false;
}

void AIDriver::LateralStage() {
    const bool hasGap = lane.gapCode != LateralGapSet::NoGap;
    const bool roundsObstacle = car.HasFinished() && hasGap && FollowsObstacle();
    f32 target =
        decision.IgnoresGaps() && !roundsObstacle ? 0 : work.gaps.GapTarget(lane.gapCode, lane.lateralTarget);
    // On his lap home he doesn't pull aside in bends, nor while he goes round a car that is in the way.
    const bool staysInLine = car.HasFinished() && IsInBendSoon();
    if (decision.PullsAside() && !staysInLine && !roundsObstacle)
        target = decision.PullAside(traffic.slot, place.lateralOffset, work.edges);
    const bool keepsSlot = traffic.slotAssigned && KeepBesideNeighbours(target);

    const bool closesLane = ClosesLaneToFirstBend();
    const bool isFree = (!keepsSlot || closesLane) && !hasGap && !decision.PullsAside();
    const f32 speed = motion.forwardSpeed;
    if (isFree && grid.startPhase)
        KeepToGridSide(target, closesLane);
    const bool wanders =
        isFree && !grid.startPhase && decision.IsIdle() && std::abs(target) < lateralRate(speed);
    if (wanders)
        target += variability[AIDriverVariability::Lateral];

    FindRoom();
    target = work.roomSoon.Clamp(target);
    const bool isEvading = IsEvading();
    const f32 rate = keepsSlot || wanders || isEvading ? quickLateralRate(speed) : lateralRate(speed);
    const f32 byBrakes = isEvading ? 0 : takenByBrakes(outputs.brake, speed);
    lane.lateralTarget = MoveTowards(lane.lateralTarget, target, rate * (1 - byBrakes));
    UpdateCarsAheadLimit();
}

// Keeps the target at the driver's slot, or farther from the head of his group. False if no car is beside him
// on the head's side.
bool AIDriver::KeepBesideNeighbours(f32& target) const {
    const bool staysLeft = traffic.slot < 0 && zones.records[NearbyZones::Right].overlapsLength;
    const bool staysRight = traffic.slot > 0 && zones.records[NearbyZones::Left].overlapsLength;
    target = work.band.Clamp(target);
    if (staysLeft)
        target = std::min(target, traffic.slotLateral);
    if (staysRight)
        target = std::max(target, traffic.slotLateral);
    return staysLeft || staysRight;
}

void AIDriver::FindRoom() {
    const auto asSeen = [&](const AIDriver& driver) -> RoomBeside::Car {
        return {.point = driver.place.nearestIndex,
                .distance = DistanceTo(driver),
                .lineSpeed = driver.motion.lineSpeed,
                .lateral = driver.place.lateralOffset,
                .extent = driver.work.extent};
    };
    const bool isInBend = outputs.brake > 0 || SectionSpeed() < tuning.flatOutSpeed;
    RoomBeside room(*work.line, asSeen(*this), isInBend), withoutCars = room;
    for (const int index : traffic.neighbours)
        if (const AIDriver& other = field.Drivers()[index]; other.IsOnTrack())
            room.KeepClearOf(asSeen(other));
    for (const AIDriver* const other : field.Drivers()) {  // cars that turn into the pits or come out of them
        const CarLogic& seen = other->car;
        if (other->IsInPitTraffic() &&
            std::abs(work.line->Distance(place.nearestIndex, seen.state.lineIndex)) < int(RoomBeside::reach))
            room.KeepClearOf(seen.tracking.lineOffset);
    }
    if (!decision.IsBandUnlimited())
        for (RoomBeside* const found : {&room, &withoutCars})
            found->KeepInsideEdges(work.band, motion);
    work.room = room.Now();
    work.roomSoon = room.Soon();
    work.roomWithoutCars = withoutCars.Soon();
}

void AIDriver::KeepToGridSide(f32& target, bool closesLane) {
    // times his random part; spreads the drivers over the whole width that they close
    constexpr f32 spread = 2;
    if (grid.sideChosen) {
        const bool isLeft = grid.offset < 0;
        const f32 squeezed = isLeft ? std::min(work.band.positive + grid.offset, 0.0f)
                                    : std::max(work.band.negative + grid.offset, 0.0f);
        const f32 lateral = grid.offset + squeezed - grid.randomPart;
        grid.gridLateralTarget =
            isLeft ? std::min(lateral, -tuning.carWidth) : std::max(lateral, tuning.carWidth);
    }
    if (closesLane)
        grid.gridLateralTarget =
            (grid.offset < 0 ? work.band.negative : work.band.positive) - spread * grid.randomPart;
    target = grid.gridLateralTarget;
    const bool mayTakeLine = closesLane ? IsInBendSoon() : traffic.IsNobodyAlongside();
    if (mayTakeLine && work.line->Distance(place.nearestIndex, grid.gridEndIndex) <= 0)
        grid.startPhase = false;
}

// Without players, all drivers are soon on the racing line. That would leave a player a free lane up to the
// first bend. So while the players are under way, the column on the side where there is more road at the bend
// stays there.
bool AIDriver::ClosesLaneToFirstBend() const {
    const LateralRange edges = (*work.line)[work.exitIndex].edges;
    return grid.startPhase && grid.sideChosen && (edges.negative + edges.positive) * grid.offset > 0 &&
           field.ArePlayersUnderWay();
}

// Computer drivers have more grip than a player, above all in rain, and would leave him far behind at the
// start. So up to the first bend they accelerate no faster than he can. If a player stays on the grid, they
// need all their grip to get round him.
void AIDriver::GetAwayLikePlayer() {
    constexpr f32 acceleration = 11.5f, firstStep = 1;  // m/s2, m/s
    if (!grid.sideChosen || !IsBeforeEndOfFirstBend() || !field.ArePlayersUnderWay())
        return;
    const f32 grip = BendSpeedShare() * BendSpeedShare(),
              time = GameClock::Time() - field.world.raceStartTime;
    const f32 speed = firstStep + acceleration * grip * time;
    plan.targetSpeed = std::min(plan.targetSpeed, std::max(speed, motion.forwardSpeed));
}

// In his first step on the grid the driver adds his offset to the spread, and in the second he knows his
// side.
void AIDriver::GridStage() {
    outputs.steering = 0;
    plan.targetSpeed = plan.carsAheadLimit = tuning.arcade ? Skill().topSpeed : 0;

    GridSpread& spread = field.gridSpread;
    if (!grid.registered) {
        spread = {std::min(spread.minimum, place.lateralOffset),
                  std::max(spread.maximum, place.lateralOffset)};
        grid.registered = true;
    } else if (!grid.sideChosen) {
        grid.offset = place.lateralOffset - spread.Middle();
        grid.randomPart = SeededDraw() * grid.offset;
        grid.sideChosen = true;
    }

    if (!grid.startPhase) {
        const auto [centre, positive, negative] = NearestPoint().lookAhead;
        lane.lateralTarget = place.lateralOffset;
        grid.gridLateralTarget = place.lateralOffset + grid.offset;
        grid.gridEndIndex =
            work.line->Advance(place.nearestIndex, int(std::max({centre, positive, negative})));
        grid.startPhase = true;
    }
}

}  // namespace corvanta
