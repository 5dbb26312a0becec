#include <algorithm>

#include "ai/ai_driver.h"
#include "ai/racing_field.h"

namespace corvanta {
namespace {

constexpr f32 besideWidth = 1.8f;   // m to the side, where a car has pulled out
constexpr f32 nearlyStraight = 75;  // m/s that the section allows
constexpr f32 bendsForLap = 1.8f;   // a lap that is 1 % slower takes 1.8 % of the speed in bends
constexpr f32 reachForPlayer = 36;  // m, from which he tries to get past one under braking

}  // namespace

// He is about to turn off into the pits, across the way of whoever is beside him.
bool AIDriver::IsComingIn() const {
    const PitStopState state = car.state.pitStopState;
    return state == PitStopState::Accepted || state == PitStopState::CalledIn;
}

f32 AIDriver::OwnPace() const {
    return 1 - bendsForLap * (skillLoss + worstDayLoss * variability[AIDriverVariability::Form]);
}

f32 AIDriver::Pace() const { return car.IsAutoDriven() ? OwnPace() : shown.pace; }

f32 AIDriver::Braking() const {
    return car.IsAutoDriven() ? variability[AIDriverVariability::Braking] - tuning.braking : shown.braking;
}

// Who laps faster on the tyres that he has now. A cautious driver takes the same speed off every bend,
// whatever its own speed is.
bool AIDriver::IsQuickerThan(const AIDriver& other, f32 margin) const {
    constexpr f32 usualBendSpeed = 40;  // m/s
    const auto speedInBends = [](const AIDriver& driver) {
        return driver.Pace() * driver.GripInBends() -
               driver.variability[AIDriverVariability::BendSpeed] / usualBendSpeed;
    };
    return speedInBends(*this) > speedInBends(other) + margin;
}

// By about 0.2 s a lap. What a player can do is seen from his best lap.
bool AIDriver::IsClearlyQuickerThan(const AIDriver& other) const {
    constexpr f32 ofPace = 0.004f, ofLap = 0.0022f;
    if (car.IsAutoDriven())
        return IsQuickerThan(other, ofPace);
    const LapTimes &own = car.state.bestLap, &others = other.car.state.bestLap;
    return own.IsValid() && others.IsValid() && own.lap < others.lap * (1 - ofLap);
}

f32 AIDriver::SectionSpeed() const { return work.currentSection->speeds[BendRecord::firstSimulationSpeed]; }

// The whole field comes to it at once, and has no room there for attacks.
bool AIDriver::IsBeforeFirstBend() const { return PointsRaced() < field.endOfFirstBend; }

// Neither has it any in lap 1 where it creeps up to a tight bend. Who pulled out there stopped all that
// followed, because he had to get back in. Who still comes at speed may need the room beside the car ahead:
// bound to his lane he ran into it.
bool AIDriver::QueuesForTightBendBehind(const AIDriver& other) const {
    constexpr f32 tight = 20, slow = 25;  // m/s
    return IsInLapOne() && motion.forwardSpeed < slow && other.IsQueueing() &&
           std::min(SectionSpeed(), plan.nextCentreSpeed) < tight;
}

// He leaves room for who swerves into the pits or comes out of them, and then has none for a move.
bool AIDriver::MeetsPitTraffic() const {
    constexpr int behind = 15, ahead = 120;  // points
    return std::ranges::any_of(field.Drivers(), [&](const AIDriver* other) {
        const CarLogic& seen = other->car;
        if (!other->IsInPitTraffic())
            return false;
        const int way = work.line->Distance(place.nearestIndex, seen.state.lineIndex);
        return way > -behind && way < ahead;
    });
}

// On a straight he goes for a car that he will soon have reached. In bends he would only lose time beside the
// line. Who has just the tow of a quicker driver's car leaves him alone, unless he is much faster. A player
// who hasn't cost him much yet he leaves alone in any case.
bool AIDriver::WantsPast(const AIDriver& other) const {
    constexpr f32 besideWay = 8;                         // m
    constexpr f32 clearWay = 3;                          // m, before he moves back
    constexpr f32 nearestWay = 22, foresight = 1;        // m, s
    constexpr f32 closing = 0.5f, closingOnQuicker = 3;  // m/s
    const f32 way = WayTo(other);
    if (way < -AIDriverTuning::carLength - clearWay || !car.IsAutoDriven() || !IsRacing() ||
        car.IsRaceOver() || IsComingIn() || other.IsComingIn() || IsBeforeFirstBend())
        return false;
    if (way < besideWay && WayBeside(other) > besideWidth)
        return true;
    if (QueuesForTightBendBehind(other) || (!other.car.IsAutoDriven() && !IsTiredOf(other)))
        return false;

    const bool isQuicker = IsQuickerThan(other);
    const f32 difference = work.lineVelocity.z - other.work.lineVelocity.z;
    const f32 enough = isQuicker ? closing : closingOnQuicker;
    const bool closesUp =
        difference > enough && way < nearestWay + foresight * difference && SectionSpeed() >= nearlyStraight;
    return (closesUp || (isQuicker && GoesForPlayer(other)) || other.LeavesDoorOpenTo(*this)) &&
           !MeetsPitTraffic();
}

f32 AIDriver::NextBendSpeed() const { return Skill().Scale(plan.nextCentreSpeed * Pace() * GripInBends()); }

// With which he comes to where he is now, by what the others know of him.
f32 AIDriver::UsualSpeed() const {
    const f32 next = NextBendSpeed();
    return std::min(plan.sectionSpeed, std::sqrt(next * next + 2 * Braking() * WayToNextSection()));
}

// What the others know of a player is what he has shown: how early he brakes, and how fast he takes the
// bends. Behind another car it isn't his doing.
void AIDriver::SeePlayer() {
    constexpr f32 memoryOfBraking = 3, memoryOfBends = 20;  // s
    constexpr f32 freeWay = 25, beforeBend = 15;            // m
    constexpr f32 slowing = 0.9f, mostLost = 0.5f;          // of his speed
    constexpr f32 halfThrottle = 0.5f;
    const CarControlBlock& pedals = car.GetControls();
    const f32 speed = work.lineVelocity.z, next = NextBendSpeed(), way = WayToNextSection();
    if (work.wayInLine < freeWay)
        return;

    if (pedals.Brake() > 0) {
        const f32 planned = (speed * speed - next * next) / (2 * std::max(way, beforeBend));
        if (way > beforeBend && next < slowing * speed)
            shown.braking += (std::clamp(planned, ShownStyle::softestBraking, ShownStyle::hardestBraking) -
                              shown.braking) *
                             field.StepTime() / memoryOfBraking;
    } else if (plan.sectionSpeed < nearlyStraight || pedals.Throttle() < halfThrottle) {
        const f32 lost = 1 - speed / UsualSpeed();
        if (std::abs(lost) < mostLost)  // else he stands, spins or takes a short cut
            shown.pace -= lost * field.StepTime() / memoryOfBends;
    }
}

// Whether the next driver ahead of a player has got away from that one: so much time he has cost those behind
// him since somebody last passed him. Who is on his way past doesn't change his mind, and who laps him
// doesn't wait. So he loses as many places on each circuit: in four laps two when he is 6 % slower, four with
// 10 %, and six with 20 %. Without that it was none on some, and twice as many on others.
bool AIDriver::IsTiredOf(const AIDriver& player) const {
    constexpr f32 patience = 0.11f, lessForSlower = 0.25f;  // of a lap's time; of what he lacks in bends
    constexpr f32 usualSpeed = 55;                          // m/s
    const CarLogic& his = player.car;
    if (traffic.followList.Has(his.Index()) || car.RaceDistance() > his.RaceDistance())
        return true;
    for (int position = his.state.runningPosition - 1; position >= 0; position--) {
        const CarLogic& ahead = field.world.CarAtPosition(position);
        if (!ahead.IsAutoDriven() || ahead.IsOut())
            continue;
        const f32 speed = (ahead.Speed() + his.Speed()) / 2;
        return f32(ahead.RaceDistance() - his.RaceDistance()) * usualSpeed >
               (patience - lessForSlower * player.LacksInBends()) * speed;
    }
    return true;
}

// A player leaves nobody past, and is as fast on a straight. So the one right behind him stays in his tow,
// and pulls out in time to brake later than he does, if that gets him past in the next bend.
bool AIDriver::GoesForPlayer(const AIDriver& other) const {
    constexpr f32 abreast = 3, intoBend = 60;            // m
    constexpr f32 earlyBraking = 18, timeToPullOut = 2;  // m/s2, s
    constexpr f32 slowBend = 0.85f;                      // of his speed
    const f32 way = WayTo(other), speed = motion.forwardSpeed, next = plan.nextCentreSpeed;
    if (other.car.IsAutoDriven() || way <= 0 || way > reachForPlayer || SectionSpeed() < nearlyStraight ||
        next > slowBend * speed ||
        WayToNextSection() > (speed * speed - next * next) / (2 * earlyBraking) + timeToPullOut * speed)
        return false;
    return Outbrakes(other, other.WayToNextSection() + intoBend) &&
           std::ranges::none_of(field.Drivers(), [&](const AIDriver* between) {
               return between != this && between != &other && between->IsOnTrack() && WayTo(*between) > 0 &&
                      WayTo(*between) < way + abreast;
           });
}

bool AIDriver::IsGettingPastPlayer() const {
    for (const int index : traffic.followList) {
        const AIDriver& other = field.Drivers()[index];
        if (!other.car.IsAutoDriven() && WayTo(other) > -AIDriverTuning::carLength)
            return SectionSpeed() >= nearlyStraight;
    }
    return false;
}

// Who is held up or in trouble. A player who is just slow isn't, unless he crawls.
bool AIDriver::HasToGetRound(const AIDriver& other) const {
    constexpr f32 crawling = 0.8f;  // of his usual speed
    return other.traffic.engaged && (other.car.IsAutoDriven() || other.traffic.impaired ||
                                     other.work.lineVelocity.z < crawling * other.UsualSpeed());
}

// To a clearly quicker rival who has reached him, on a straight that is long enough for the pass. Who is
// getting round somebody himself goes on with that.
bool AIDriver::LeavesDoorOpenTo(const AIDriver& other) const {
    constexpr f32 reach = 30;                      // m
    constexpr f32 closing = 7, deceleration = 16;  // m/s, m/s2
    const f32 way = other.WayTo(*this);
    if (!car.IsAutoDriven() || way < -AIDriverTuning::carLength || way > reach ||
        !other.IsClearlyQuickerThan(*this) || lane.gapCode != LateralGapSet::NoGap ||
        SectionSpeed() < tuning.flatOutSpeed)
        return false;
    const f32 speed = motion.forwardSpeed, next = std::min(plan.nextCentreSpeed, speed);
    const f32 straight = f32(work.line->Distance(place.nearestIndex, work.exitIndex)) -
                         (speed * speed - next * next) / (2 * deceleration);
    return straight * closing > (way + AIDriverTuning::carLength) * speed;
}

void AIDriver::WeighCarsAhead() {
    constexpr f32 wakeFrom = 3, wakeTo = 60;             // m
    constexpr f32 wakeHalfWidth = 1.5f, spread = 0.04f;  // m, and more for each metre
    constexpr f32 reach = 15, clearWidth = 2;            // m
    work.wake = 0;
    work.outbrakes = work.outbrakesPlayer = false;
    work.wayInLine = platform::largest;
    for (const int index : traffic.nearAhead | traffic.followList) {
        const AIDriver& other = field.Drivers()[index];
        const f32 way = WayTo(other), beside = WayBeside(other);
        if (way > wakeFrom && way < wakeTo)
            work.wake =
                std::max(work.wake, (1 - way / wakeTo) * (1 - beside / (wakeHalfWidth + spread * way)));
        // Who moves back into line brakes like one who is there.
        const f32 clear = std::min(beside, std::abs(lane.lateralTarget - other.place.lateralOffset));
        if (way > AIDriverTuning::carLength && clear < clearWidth)
            work.wayInLine = std::min(work.wayInLine, way);
        if (traffic.followList.Has(index) && std::abs(way) < reach && clear > clearWidth)
            work.outbrakes = true;
    }
    for (const int index : traffic.neighbours) {  // a player whom he is getting past, or has just passed
        const AIDriver& other = field.Drivers()[index];
        const f32 way = WayTo(other), late = car.state.laps > 0 ? reachForPlayer : AIDriverTuning::carLength;
        if (!other.car.IsAutoDriven() && way < late && way > -reach && WayBeside(other) > clearWidth &&
            work.lineVelocity.z > other.work.lineVelocity.z)
            work.outbrakes = work.outbrakesPlayer = true;
    }
}

bool AIDriver::IsInBendSoon() const {
    const f32 foresight = car.IsRaceOver() ? 1 : 0.1f;  // s
    const f32 way = f32(work.line->Distance(place.nearestIndex, work.exitIndex));
    return SectionSpeed() < tuning.flatOutSpeed || way < foresight * motion.forwardSpeed;
}

// Of two side by side the slower one is beaten, wherever their noses are.
bool AIDriver::GivesWayTo(const AIDriver& other) const {
    constexpr f32 lengthMargin = 1.5f, ownLane = 1.2f;  // m
    const f32 way = WayTo(other);
    return std::abs(way) < AIDriverTuning::carLength + lengthMargin && WayBeside(other) > ownLane &&
           other.IsQuickerThan(*this);
}

// Neither a bend nor the way into the pits has room for two at full speed. The beaten one lifts, so that he
// can fall in behind. He stays near his own pace: several side by side in a tight bend would wait for each
// other. On a straight he only gives up some speed to who has pulled out to pass him.
void AIDriver::GiveWay() {
    constexpr f32 slower = 4, leastShare = 0.8f;  // m/s; of his own pace
    constexpr f32 slowerOnStraight = 3;           // m/s
    constexpr f32 withoutBrakes = 0.3f;           // m/s above his speed
    if (!IsRacing())
        return;
    const bool isInBendSoon = IsInBendSoon();
    const f32 slowest = leastShare * plan.targetSpeed, easing = motion.forwardSpeed + withoutBrakes;
    for (const int index : traffic.neighbours) {
        const AIDriver& other = field.Drivers()[index];
        if (!other.IsOnTrack() || !other.IsRacing() || other.IsObstacle())
            continue;
        const bool isNarrow = isInBendSoon || (IsComingIn() && other.IsComingIn());
        if (isNarrow && GivesWayTo(other))
            plan.targetSpeed =
                std::min(plan.targetSpeed, std::max(other.work.lineVelocity.z - slower, slowest));
        else if ((other.traffic.followList.Has(car.Index()) || !other.car.IsAutoDriven()) &&
                 WayBeside(other) > besideWidth && LeavesDoorOpenTo(other))
            plan.targetSpeed =
                std::min(plan.targetSpeed, std::max(other.work.lineVelocity.z - slowerOnStraight, easing));
    }
}

}  // namespace corvanta
