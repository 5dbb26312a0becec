#include <algorithm>

#include "ai/ai_driver.h"
#include "ai/racing_field.h"

namespace corvanta {
namespace {

constexpr f32 besideWidth = 1.8f;   // m between the middles, when a car has pulled out
constexpr f32 nearlyStraight = 75;  // m/s; a section that allows more is almost a straight
constexpr f32 bendsForLap = 1.8f;   // a lap that is 1 % slower has bends that are 1.8 % slower
constexpr f32 reachForPlayer = 36;  // m; within it a driver tries to outbrake a player

}  // namespace

// Whether the driver turns off at the next pit entry, perhaps across a car beside him.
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

// Whether the driver laps faster than the other one on their present tyres. A cautious driver loses the same
// speed in every bend, however fast the bend is.
bool AIDriver::IsQuickerThan(const AIDriver& other, f32 margin) const {
    constexpr f32 usualBendSpeed = 40;  // m/s
    const auto speedInBends = [](const AIDriver& driver) {
        return driver.Pace() * driver.BendSpeedShare() -
               driver.variability[AIDriverVariability::BendSpeed] / usualBendSpeed;
    };
    return speedInBends(*this) > speedInBends(other) + margin;
}

// By about 0.2 s a lap. If this driver is a player, the best laps of both decide.
bool AIDriver::IsClearlyQuickerThan(const AIDriver& other) const {
    constexpr f32 ofPace = 0.004f, ofLap = 0.0022f;
    if (car.IsAutoDriven())
        return IsQuickerThan(other, ofPace);
    const LapTimes &own = car.state.bestLap, &others = other.car.state.bestLap;
    return own.IsValid() && others.IsValid() && own.lap < others.lap * (1 - ofLap);
}

f32 AIDriver::SectionSpeed() const { return work.currentSection->speeds[BendRecord::firstSimulationSpeed]; }

// The whole field arrives at the first bend at once, and there is no room for attacks.
bool AIDriver::IsBeforeEndOfFirstBend() const { return PointsRaced() < field.endOfFirstBend; }

// Nor is there room for attacks where the field creeps up to a tight bend in lap 1: a driver who pulled out
// there would have to get back in, and stop everybody behind him. One who still arrives at speed may need the
// room beside the car ahead, so he isn't bound to his lane.
bool AIDriver::QueuesForTightBendBehind(const AIDriver& other) const {
    constexpr f32 tight = 20, slow = 25;  // m/s
    return IsInLapOne() && motion.forwardSpeed < slow && other.IsQueueing() &&
           std::min(SectionSpeed(), plan.nextCentreSpeed) < tight;
}

// Whether cars nearby swerve into the pits or come out of them. A driver leaves them room, and has none for a
// move of his own.
bool AIDriver::MeetsPitTraffic() const {
    constexpr int behind = 15, ahead = 120;  // points
    return std::ranges::any_of(field.Drivers(), [&](const AIDriver* other) {
        const CarLogic& seen = other->car;
        if (!other->IsInPitTraffic())
            return false;
        const int distance = work.line->Distance(place.nearestIndex, seen.state.lineIndex);
        return distance > -behind && distance < ahead;
    });
}

// On a straight the driver attacks a car that he will soon have reached. In bends he would only lose time
// beside the line. If he is no quicker than the other driver, and merely has a tow, he attacks only when he
// is much faster. He leaves a player alone until that player has cost him enough time.
bool AIDriver::WantsPast(const AIDriver& other) const {
    constexpr f32 besideDistance = 8;                    // m
    constexpr f32 clearDistance = 3;                     // m, before the driver moves back into line
    constexpr f32 nearDistance = 22, foresight = 1;      // m, s
    constexpr f32 closing = 0.5f, closingOnQuicker = 3;  // m/s
    const f32 distance = DistanceTo(other);
    if (distance < -AIDriverTuning::carLength - clearDistance || !car.IsAutoDriven() || !IsRacing() ||
        car.IsRaceOver() || IsComingIn() || other.IsComingIn() || IsBeforeEndOfFirstBend())
        return false;
    if (distance < besideDistance && OffsetFrom(other) > besideWidth)
        return true;
    if (QueuesForTightBendBehind(other) || (!other.car.IsAutoDriven() && !IsTiredOf(other)))
        return false;

    const bool isQuicker = IsQuickerThan(other);
    const f32 difference = work.lineVelocity.z - other.work.lineVelocity.z;
    const f32 enough = isQuicker ? closing : closingOnQuicker;
    const bool closesUp = difference > enough && distance < nearDistance + foresight * difference &&
                          SectionSpeed() >= nearlyStraight;
    return (closesUp || (isQuicker && GoesForPlayer(other)) || other.LeavesDoorOpenTo(*this)) &&
           !MeetsPitTraffic();
}

f32 AIDriver::NextBendSpeed() const {
    return Skill().Scale(plan.nextCentreSpeed * Pace() * BendSpeedShare());
}

// The speed at which the driver usually comes past this point, as far as the others know him.
f32 AIDriver::UsualSpeed() const {
    const f32 next = NextBendSpeed();
    return std::min(plan.sectionSpeed, std::sqrt(next * next + 2 * Braking() * DistanceToNextSection()));
}

// Learns from a player's driving how early he brakes and how fast he takes the bends. Behind another car he
// isn't judged, because that car sets his speed.
void AIDriver::LearnPlayersStyle() {
    constexpr f32 memoryOfBraking = 3, memoryOfBends = 20;  // s
    constexpr f32 freeDistance = 25, beforeBend = 15;       // m
    constexpr f32 slowing = 0.9f, mostLost = 0.5f;          // as shares of his speed
    constexpr f32 halfThrottle = 0.5f;
    const CarControlBlock& pedals = car.GetControls();
    const f32 speed = work.lineVelocity.z, next = NextBendSpeed(), distance = DistanceToNextSection();
    if (work.distanceInLane < freeDistance)
        return;

    if (pedals.Brake() > 0) {
        const f32 planned = (speed * speed - next * next) / (2 * std::max(distance, beforeBend));
        if (distance > beforeBend && next < slowing * speed)
            shown.braking += (std::clamp(planned, ShownStyle::softestBraking, ShownStyle::hardestBraking) -
                              shown.braking) *
                             field.StepTime() / memoryOfBraking;
    } else if (plan.sectionSpeed < nearlyStraight || pedals.Throttle() < halfThrottle) {
        const f32 lost = 1 - speed / UsualSpeed();
        if (std::abs(lost) < mostLost)  // otherwise he has stopped, spun or cut the track
            shown.pace -= lost * field.StepTime() / memoryOfBends;
    }
}

// Whether the driver has waited long enough behind a player. The distance from the player to the next
// computer driver ahead shows how much time he has cost those behind him since somebody last passed him. A
// driver who is already passing goes on, and one who laps the player doesn't wait. By this rule a slower
// player loses places at the same rate on every circuit.
bool AIDriver::IsTiredOf(const AIDriver& player) const {
    // a share of a lap's time, less `lessForSlower` times the share that the player lacks in bends
    constexpr f32 patience = 0.11f, lessForSlower = 0.25f;
    constexpr f32 usualSpeed = 55;  // m/s
    const CarLogic& his = player.car;
    if (traffic.followList.Has(his.Index()) || car.RaceDistance() > his.RaceDistance())
        return true;
    for (int position = his.state.runningPosition - 1; position >= 0; position--) {
        const CarLogic& ahead = field.world.CarAtPosition(position);
        if (!ahead.IsAutoDriven() || ahead.IsOut())
            continue;
        const f32 speed = (ahead.Speed() + his.Speed()) / 2;
        return f32(ahead.RaceDistance() - his.RaceDistance()) * usualSpeed >
               (patience - lessForSlower * player.PaceDeficit()) * speed;
    }
    return true;
}

// A player makes no room, and is as fast on a straight. So only the driver right behind him tries: he stays
// in the player's tow, and pulls out in time to brake later, if that gets him past in the next bend.
bool AIDriver::GoesForPlayer(const AIDriver& other) const {
    constexpr f32 abreast = 3, intoBend = 60;            // m
    constexpr f32 earlyBraking = 18, timeToPullOut = 2;  // m/s2, s
    constexpr f32 slowBend = 0.85f;                      // as a share of his speed
    const f32 distance = DistanceTo(other), speed = motion.forwardSpeed, next = plan.nextCentreSpeed;
    if (other.car.IsAutoDriven() || distance <= 0 || distance > reachForPlayer ||
        SectionSpeed() < nearlyStraight || next > slowBend * speed ||
        DistanceToNextSection() > (speed * speed - next * next) / (2 * earlyBraking) + timeToPullOut * speed)
        return false;
    return Outbrakes(other, other.DistanceToNextSection() + intoBend) &&
           std::ranges::none_of(field.Drivers(), [&](const AIDriver* between) {
               return between != this && between != &other && between->IsOnTrack() &&
                      DistanceTo(*between) > 0 && DistanceTo(*between) < distance + abreast;
           });
}

bool AIDriver::IsGettingPastPlayer() const {
    for (const int index : traffic.followList) {
        const AIDriver& other = field.Drivers()[index];
        if (!other.car.IsAutoDriven() && DistanceTo(other) > -AIDriverTuning::carLength)
            return SectionSpeed() >= nearlyStraight;
    }
    return false;
}

// Whether the other driver is held up or in trouble. A player who is merely slow isn't, unless he crawls.
bool AIDriver::HasToGetRound(const AIDriver& other) const {
    constexpr f32 crawling = 0.8f;  // as a share of the player's usual speed
    return other.traffic.engaged && (other.car.IsAutoDriven() || other.traffic.impaired ||
                                     other.work.lineVelocity.z < crawling * other.UsualSpeed());
}

// Whether the driver lets a clearly quicker rival past once that rival has reached him on a long enough
// straight. He doesn't while he is getting round a car himself.
bool AIDriver::LeavesDoorOpenTo(const AIDriver& other) const {
    constexpr f32 reach = 30;                      // m
    constexpr f32 closing = 7, deceleration = 16;  // m/s, m/s2
    const f32 distance = other.DistanceTo(*this);
    if (!car.IsAutoDriven() || distance < -AIDriverTuning::carLength || distance > reach ||
        !other.IsClearlyQuickerThan(*this) || lane.gapCode != LateralGapSet::NoGap ||
        SectionSpeed() < tuning.flatOutSpeed)
        return false;
    const f32 speed = motion.forwardSpeed, next = std::min(plan.nextCentreSpeed, speed);
    const f32 straight = f32(work.line->Distance(place.nearestIndex, work.exitIndex)) -
                         (speed * speed - next * next) / (2 * deceleration);
    return straight * closing > (distance + AIDriverTuning::carLength) * speed;
}

void AIDriver::WeighCarsAhead() {
    constexpr f32 wakeFrom = 3, wakeTo = 60;  // m
    // m, and how much the half width grows for each metre
    constexpr f32 wakeHalfWidth = 1.5f, spread = 0.04f;
    constexpr f32 reach = 15, clearWidth = 2;  // m
    work.wake = 0;
    work.outbrakes = work.outbrakesPlayer = false;
    work.distanceInLane = platform::largest;
    for (const int index : traffic.nearAhead | traffic.followList) {
        const AIDriver& other = field.Drivers()[index];
        const f32 distance = DistanceTo(other), offset = OffsetFrom(other);
        if (distance > wakeFrom && distance < wakeTo)
            work.wake = std::max(
                work.wake, (1 - distance / wakeTo) * (1 - offset / (wakeHalfWidth + spread * distance)));
        // if he is about to move in behind that car, he brakes as if he were there already
        const f32 clear = std::min(offset, std::abs(lane.lateralTarget - other.place.lateralOffset));
        if (distance > AIDriverTuning::carLength && clear < clearWidth)
            work.distanceInLane = std::min(work.distanceInLane, distance);
        if (traffic.followList.Has(index) && std::abs(distance) < reach && clear > clearWidth)
            work.outbrakes = true;
    }
    for (const int index : traffic.neighbours) {  // a player whom the driver is passing, or has just passed
        const AIDriver& other = field.Drivers()[index];
        const f32 distance = DistanceTo(other),
                  late = car.state.laps > 0 ? reachForPlayer : AIDriverTuning::carLength;
        if (!other.car.IsAutoDriven() && distance < late && distance > -reach &&
            OffsetFrom(other) > clearWidth && work.lineVelocity.z > other.work.lineVelocity.z)
            work.outbrakes = work.outbrakesPlayer = true;
    }
}

bool AIDriver::IsInBendSoon() const {
    const f32 foresight = car.IsRaceOver() ? 1 : 0.1f;  // s
    const f32 distance = f32(work.line->Distance(place.nearestIndex, work.exitIndex));
    return SectionSpeed() < tuning.flatOutSpeed || distance < foresight * motion.forwardSpeed;
}

// Of two drivers side by side the slower one gives way, no matter whose nose is ahead.
bool AIDriver::GivesWayTo(const AIDriver& other) const {
    constexpr f32 lengthMargin = 1.5f, ownLane = 1.2f;  // m
    const f32 distance = DistanceTo(other);
    return std::abs(distance) < AIDriverTuning::carLength + lengthMargin && OffsetFrom(other) > ownLane &&
           other.IsQuickerThan(*this);
}

// Neither a bend nor the pit entry has room for two cars at full speed. The driver who gives way lifts off,
// so that he can fall in behind. He stays near his planned speed, because several cars side by side in a
// tight bend would otherwise wait for each other. On a straight he gives up only a little speed to a driver
// who has pulled out to pass him.
void AIDriver::GiveWay() {
    constexpr f32 slower = 4, leastShare = 0.8f;  // m/s; as a share of his planned speed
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
                 OffsetFrom(other) > besideWidth && LeavesDoorOpenTo(other))
            plan.targetSpeed =
                std::min(plan.targetSpeed, std::max(other.work.lineVelocity.z - slowerOnStraight, easing));
    }
}

}  // namespace corvanta
