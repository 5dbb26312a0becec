#include "ai/ai_driver.h"
#include "ai/racing_field.h"
#include "ai/traffic/room_beside.h"
#include "world/game_clock.h"
#include "world/seeded_draw.h"

namespace corvanta {
namespace {

// How far a lateral target may move in one step, m. Under full brakes there is little grip left for it.
f32 lateralRate(f32 speed) { return std::max(0.09f - 0.0006f * speed, 0.0f); }
f32 quickLateralRate(f32 speed) { return std::max(0.16f - 0.0008f * speed, 0.0f); }
f32 takenByBrakes(f32 brake, f32 speed) {
    constexpr f32 most = 0.9f, from = 10;  // the second in m/s: who stands behind a car still looks for a way
    return most * brake * std::min(std::abs(speed) / from, 1.0f);
}

// A lateral offset at another place of the track: it keeps its share of the room on its side.
f32 carryOver(f32 lateral, LateralRange from, LateralRange to) {
    return lateral * (lateral < 0 ? to.negative / from.negative : to.positive / from.positive);
}

}  // namespace

// Where he needs a way past: at the next obstacle, before the bend in which he means to be past a player, or
// else where he is. On his way to it he keeps his distance from the line, also when that crosses the road.
LateralRange AIDriver::BandToPassIn() const {
    const AIDriver* next = nullptr;
    for (const int index : traffic.followList) {
        const AIDriver& other = field.Drivers()[index];
        if (other.IsOnTrack() && other.IsObstacle() && WayTo(other) > 0 &&
            (!next || WayTo(other) < WayTo(*next)))
            next = &other;
    }
    if (next)
        return next->work.band;
    if (!IsGettingPastPlayer())
        return work.band;

    // Outside a bend there is often room on the straight, but none at its end. Who had pulled out there moved
    // back under braking, and ran into the player.
    constexpr int beforeBend = 20;  // points
    const LateralRange band = work.line->BandAhead(work.exitIndex, -beforeBend);
    return {std::min(band.negative, 0.0f), std::max(band.positive, 0.0f)};
}

// The part of the band that he leaves to a car ahead. Past an obstacle he wants more room, since he has
// little way to get there in, but also takes a narrow one. Who comes back at him has the far side too: there
// is no time to cross its way.
LateralRange AIDriver::RoomTakenBy(const AIDriver& other, LateralRange band, const LateralGapSet& gaps,
                                   LateralGapSet::Code previous) const {
    constexpr f32 usualMargin = 2.3f, narrowMargin = 1.4f;
    constexpr f32 moreAtObstacle = 1.2f, moreWhenItComesBack = 0.5f;
    constexpr f32 foresight = 0.5f;  // s
    const auto leavesAWay = [&](LateralRange taken) {
        LateralGapSet trial = gaps;
        trial.Subtract(taken);
        trial.Evaluate(place.lateralOffset);
        return trial.ChooseGap(previous) != LateralGapSet::NoGap;
    };
    const AIWorkArea& seen = other.work;
    const bool comesBack = other.ComesBack();
    const f32 drift = comesBack ? foresight * seen.lineVelocity.x : 0;
    const LateralRange body{carryOver(seen.extent.negative + drift, seen.band, band),
                            carryOver(seen.extent.positive + drift, seen.band, band)};
    const f32 margin = usualMargin + variability[AIDriverVariability::GapMargin];
    if (!other.IsObstacle())
        return body.WidenedBy(margin);

    const LateralRange wide = body.WidenedBy(margin + (comesBack ? moreWhenItComesBack : moreAtObstacle));
    const LateralRange taken = leavesAWay(wide) ? wide : body.WidenedBy(narrowMargin);
    const bool isOnTheRight = place.lateralOffset > (body.negative + body.positive) / 2;
    const LateralRange withFarSide = isOnTheRight ? LateralRange{band.negative, taken.positive}
                                                  : LateralRange{taken.negative, band.positive};
    return comesBack && leavesAWay(withFarSide) ? withFarSide : taken;
}

// Car by car he takes the room that they need out of his band, as long as a way past all of them is left.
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
        if (!working.IsUsable())  // a gap on the left still counts when only this car has made it narrow
            break;
        working.Evaluate(place.lateralOffset);
        const LateralGapSet::Code code = working.ChooseGap(previous);
        if (code == LateralGapSet::NoGap)
            break;
        work.gaps = working;
        lane.gapCode = code;
    }
}

// From who comes back at him he gets away as fast as he can, also under braking.
bool AIDriver::IsEvading() const {
    for (const int index : traffic.followList)
        if (field.Drivers()[index].ComesBack())
            return true;
    return false;
}

void AIDriver::LateralStage() {
    f32 target = decision.IgnoresGaps() ? 0 : work.gaps.GapTarget(lane.gapCode, lane.lateralTarget);
    const bool staysInLine = car.HasFinished() && IsInBendSoon();
    if (decision.PullsAside() && !staysInLine)
        target = decision.PullAside(traffic.slot, place.lateralOffset, work.edges);
    const bool isHeld = traffic.slotAssigned && KeepBesideNeighbours(target);

    const bool closesLane = ClosesLaneToFirstBend();
    const bool isFree =
        (!isHeld || closesLane) && lane.gapCode == LateralGapSet::NoGap && !decision.PullsAside();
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
    const f32 rate = isHeld || wanders || isEvading ? quickLateralRate(speed) : lateralRate(speed);
    const f32 byBrakes = isEvading ? 0 : takenByBrakes(outputs.brake, speed);
    lane.lateralTarget = MoveTowards(lane.lateralTarget, target, rate * (1 - byBrakes));
    UpdateCarsAheadLimit();
}

// He doesn't come nearer to the head of his group than his slot. False when nobody is beside him there.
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
                .way = WayTo(driver),
                .lineSpeed = driver.motion.lineSpeed,
                .lateral = driver.place.lateralOffset,
                .extent = driver.work.extent};
    };
    const bool isInBend = outputs.brake > 0 || SectionSpeed() < tuning.flatOutSpeed;
    RoomBeside room(*work.line, asSeen(*this), isInBend), withoutCars = room;
    for (const int index : traffic.neighbours)
        if (const AIDriver& other = field.Drivers()[index]; other.IsOnTrack())
            room.KeepClearOf(asSeen(other));
    for (const AIDriver* const other : field.Drivers()) {  // who turns into the pits, or comes out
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
    constexpr f32 spread = 2;  // of his random part, so that those who close the lanes cover all of them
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

// Among themselves the drivers are soon all on the racing line. A player who steered beside them gained five
// places before the first bend: so with one on the grid, the column on the side where the road is wider there
// stays on it.
bool AIDriver::ClosesLaneToFirstBend() const {
    const LateralRange edges = (*work.line)[work.exitIndex].edges;
    return grid.startPhase && grid.sideChosen && (edges.negative + edges.positive) * grid.offset > 0 &&
           field.ArePlayersUnderWay();
}

// Drivers have more grip than a player, above all in rain. He lost three places on the way to the first bend,
// and came there among cars that had to brake for him: so with him on the grid they get away like him.
// Without him it makes no difference. Past one who stays there they need all their grip, or else get stuck
// behind him.
void AIDriver::GetAwayLikePlayer() {
    constexpr f32 acceleration = 11.5f, firstStep = 1;  // m/s2, m/s
    if (!grid.sideChosen || !IsBeforeFirstBend() || !field.ArePlayersUnderWay())
        return;
    const f32 grip = GripInBends() * GripInBends(), time = GameClock::Time() - field.world.raceStartTime;
    const f32 speed = firstStep + acceleration * grip * time;
    plan.targetSpeed = std::min(plan.targetSpeed, std::max(speed, motion.forwardSpeed));
}

// In his first step on the grid he says where he stands, and in the second he knows his side.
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
